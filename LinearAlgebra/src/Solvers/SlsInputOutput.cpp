/*
 * Writes a linear system to a text file, reads one back, and draws the pattern of a matrix as
 * PostScript. The text form puts a label and then one value per line, block after block. The
 * reader goes by the order of the blocks and skips the labels, so writer and reader must keep the
 * same sequence. Output is collected in memory and written at once; a failure there only warns,
 * while a failure in reading ends the run.
 */
#include "LinearAlgebra/src/Solvers/SlsInputOutput.h"

#include "Common/src/Copies.h"
#include "Common/src/Log.h"
#include "Common/src/Text.h"
#include "InputOutput/src/InputLibraryFields.h"
#include "LinearAlgebra/src/Settings/SlsMessenger.h"

#include <cerrno>
#include <charconv>
#include <limits>
#include <vector>

namespace surface::slsinputoutputmodule {

using namespace slsmessengermodule;

namespace {

constexpr int unitmatrix = 948;

// A diagnosis that can't be written is no reason to end a run.
void writefile(std::string_view file, std::string_view text)
{
  // Keeps the first error and closes the unit in any case, since the same unit number serves every
  // file here.
  int ierr = connectunit(unitmatrix, file, Opening::overwrite);
  if (ierr == 0) ierr = writeline(unitmatrix, text);
  disconnectunit(unitmatrix);
  if (ierr) warningslsmsgstr("WRITESLS: Problem writing file: ", file);
}

std::string field(int value) { return integer(value, 7); }
std::string field(double value) { return scientific(value, 10, 3); }

template <class T>
void addblock(std::string& text, std::string_view label, View1<const T> values)
{
  text.append("\n").append(label);
  for (const T value : values) text.append("\n").append(field(value));
}

// The first number of the line, as on a card. But the letter of a long exponent may be missing (1.000+100),
// and the number need not be finite.
template <class T>
bool readnumber(std::string line, T& value)
{
  // Starts at the first digit, so a leading sign is passed over. 1.000+100 becomes 1.000E+100,
  // while in 1.0E+05 the sign follows a letter and the line stays as it is.
  const auto sign = line.find_first_of("+-", line.find_first_of("0123456789"));
  if (sign != line.npos && line[sign - 1] >= '0' && line[sign - 1] <= '9') line.insert(sign, 1, 'E');
  inputlibrary::linefields fields;
  fields.line = std::move(line);
  if (inputlibrary::nextnumber(fields, value)) return true;
  const std::string& text = fields.text;
  // Only these spellings get a second chance. For an integer the conversion still fails, so they
  // pass for real values alone.
  return islisted("NaN,Infinity,-Infinity", text) &&
         std::from_chars(text.data(), text.data() + text.size(), value).ec == std::errc();
}

[[noreturn]] void fail(std::string_view label, std::string_view file)
{
  errorslsmsgstr(std::string("READSLS: Problem reading ").append(label) + " in SLS File: ", trimmed(file));
}

// Memory grows with the values that are there, whatever the file says of their number.
template <class T>
Array1<T> readblock(std::string_view label, std::int64_t count, std::string_view file)
{
  std::string line;
  // The first line read is the label, whose text is not compared. The count is 64 bits wide so
  // that the number of rows plus 1 can't overflow before this test.
  if (!readline(unitmatrix, line) || count > std::numeric_limits<int>::max()) fail(label, file);
  std::vector<T> values;
  while (std::ssize(values) < count)
    if (!readline(unitmatrix, line) || !readnumber(line, values.emplace_back())) fail(label, file);
  return copyof<T>({values.data(), int(count)});
}

// Into the present memory, if that has the size.
void readvector(std::string_view label, int count, std::string_view file, Array1<double>& vector)
{
  const Array1<double> values = readblock<double>(label, count, file);
  vector = values;
}

int readcount(std::string_view label, std::string_view file)
{
  const int count = readblock<int>(label, 1, file)(1);
  if (count < 0) fail(label, file);
  return count;
}

void checkpattern(const dmatrix& mat, std::string_view file)
{
  // Starts at 1, never falls and ends at most one past the capacity: together these keep each
  // row's range inside jA. The capacity may exceed the entries in use, and the sum is taken in 64
  // bits.
  if (mat.ia(1) != 1 || mat.ia(mat.n + 1) > std::int64_t(mat.m) + 1) fail("iA", file);
  for (int i = 1; i <= mat.n; ++i)
    if (mat.ia(i + 1) < mat.ia(i)) fail("iA", file);
  // Runs after the tests of iA, which make its bound valid. Places beyond the last row are not
  // looked at.
  for (int k = 1; k < mat.ia(mat.n + 1); ++k)
    if (mat.ja(k) < 1 || mat.ja(k) > mat.n) fail("jA", file);
}

} // namespace

void writesls(std::string_view filematrix, const dmatrix& mat, View1<const double> rhs,
              View1<const double> x0)
{
  const int numrows = mat.ia.size() - 1;
  std::string text = "numRows:\n" + field(numrows) + "\nNZcapacity:\n" + field(mat.ja.size());
  addblock<int>(text, "iA:", mat.ia);
  addblock<int>(text, "jA:", mat.ja);
  addblock<double>(text, "A:", mat.a);
  // A vector without memory is left out with its label; a longer one is cut to the number of rows.
  if (rhs.data()) addblock<double>(text, "RHS:", rhs.part(1, numrows));
  if (x0.data()) addblock<double>(text, "x0:", x0.part(1, numrows));
  writefile(filematrix, text);
}

void readsls(std::string_view filematrix, dmatrix& mat, Array1<double>& rhs, Array1<double>* x0)
{
  const int ierr = connectunit(unitmatrix, filematrix, Opening::read);
  if (ierr == ENOENT) errorslsmsgstr("READSLS: File not found: ", trimmed(filematrix));
  if (ierr) errorslsmsgstr("READSLS: Problem opening SLS File: ", trimmed(filematrix));
  const int numrows = readcount("numRows", filematrix);
  const int nzcapacity = readcount("NZcapacity", filematrix);
  const Array1<int> ia = readblock<int>("iA", std::int64_t(numrows) + 1, filematrix);
  const Array1<int> ja = readblock<int>("jA", nzcapacity, filematrix);
  // The pattern is checked before any values are read into the matrix.
  matrices::hardbuildmatrix(mat, ia, ja);
  checkpattern(mat, filematrix);
  readvector("A", nzcapacity, filematrix, mat.a);
  readvector("rhs", numrows, filematrix, rhs);
  if (x0) readvector("x0", numrows, filematrix, *x0);
  disconnectunit(unitmatrix);
}

void plotmatrix(std::string_view fileplot, const dmatrix& mat)
{
  const int n = mat.ia.size() - 1;
  // The page gives 504 points to n + 2 units, so 10 rows make a unit of 42 points. The frame takes
  // n + 1 units, which leaves one unit between it and the centres of the outermost marks.
  const double delta = 504.0 / (n + 2.0);
  std::string text;
  const auto line = [&text](const auto&... items) { text.append(freeline(items...)).append("\n"); };
  line("%!PS");
  line(" gsave 50 50 translate");
  line(delta, " ", delta, " scale");
  line(" 0.25 setlinewidth");
  line(" 2 35 translate");
  line(" newpath");
  line(0, " ", 0, " moveto");
  line(n + 1, " ", 0, " lineto");
  line(n + 1, " ", n + 1, " lineto");
  line(0, " ", n + 1, " lineto");
  line(" closepath stroke");
  line(" 1 1 translate");
  line(" 0.5 setlinewidth");
  // p draws an upright stroke half a unit long and half a unit wide, which shows as a square
  // centred on the entry.
  line(" /p {moveto 0 -.25 rmoveto ");
  line("            0  .50 rlineto stroke} def");
  // PostScript counts upwards, so the row is turned over to put row 1 at the top. With 3 rows, the
  // entry in row 1, column 3 lands at 2 2.
  for (int i = 1; i <= n; ++i)
    for (int k = mat.ia(i); k < mat.ia(i + 1); ++k) line(mat.ja(k) - 1, " ", n - i, " p");
  text.append(freeline(" showpage grestore"));
  writefile(fileplot, text);
}

} // namespace surface::slsinputoutputmodule
