/*
 * Measures how far the inner solves and outer iterations of a time step still move the water
 * levels, and keeps the latest numbers along with a log of them. The caller sets the counters
 * iter, iterouter and iterinner; the measuring functions reduce an array over its mask, store the
 * result in the record and log it at the place those counters give. initsolverconvergence comes
 * first in a step, and the outer maximum has to be measured before its trimmed form, which reads
 * the cell found. The mapping functions then flatten the logs into arrays for output.
 */
#include "Solver/src/Engine/SolverConvergence.h"

#include "Common/src/Factors.h"
#include "Common/src/Sums.h"

#include <algorithm>
#include <cmath>

namespace surface::solverconvergence {

namespace {

// Measures run past the logs when the host allows more iterations than they hold.
template <class T>
void log(solverconvergencetype& conv, innerlog<T>& entries, T value)
{
  // iterinner may be 0, the state before the first solve, because each row has 51 places, while
  // outer iterations count from 1. A measure at iterinner 51 or iterouter 51 is dropped from the
  // log and stays only in the record's latest value.
  if (conv.iterinner > loggediterations || conv.iterouter < 1 || conv.iterouter > loggediterations) return;
  entries(conv.iterinner, conv.iterouter) = value;
  // loggedouter must cover every row written, since clear goes no further; an entry beyond it
  // would survive into the next step.
  conv.loggedouter = std::max(conv.loggedouter, conv.iterouter);
}

template <class T>
void log(solverconvergencetype& conv, outerlog<T>& entries, T value)
{
  if (conv.iterouter < 1 || conv.iterouter > loggediterations) return;
  entries(conv.iterouter) = value;
  conv.loggedouter = std::max(conv.loggedouter, conv.iterouter);
}

// Only what has been written needs clearing.
template <class T>
void clear(const solverconvergencetype& conv, innerlog<T>& entries)
{
  // A row is wiped whole, because loggedouter doesn't tell how many solves were logged in it.
  for (int j = 0; j < conv.loggedouter; ++j) std::ranges::fill(entries.entries[j], T());
}
template <class T>
void clear(const solverconvergencetype& conv, outerlog<T>& entries)
{
  std::fill_n(entries.entries, conv.loggedouter, T());
}

constexpr auto ismasked = [](std::uint8_t flag) { return flag != 0; };

// The first masked entry of the greatest size; 0 when none is masked. A NaN wins only at the first place.
int largestentry(View1<const double> values, View1<const std::uint8_t> mask)
{
  // Positions count from 1, so with nothing masked this becomes mask.size() + 1, which the next
  // line catches.
  const int first = int(std::find_if(mask.begin(), mask.end(), ismasked) - mask.begin()) + 1;
  if (first > mask.size()) return 0;
  const auto larger = [&](int k, int other) { return std::abs(values(k)) > std::abs(values(other)); };
  int ofblocks[fixedblocks];
  // Each block starts from the same first masked entry, so a block with nothing masked still
  // offers a valid index. The strict comparison keeps the earlier of equals, here and in the merge
  // below: masked values 2, -5 and 5 give entry 2.
  foreachblock(values.size(), [&](int block, int from, int to) {
    int largest = first;
    for (int k = from; k <= to; ++k)
      if (mask(k) && larger(k, largest)) largest = k;
    ofblocks[block - 1] = largest;
  });
  int largest = first;
  for (const int k : ofblocks)
    if (larger(k, largest)) largest = k;
  return largest;
}

// The greatest masked size and its cell; answers whether any entry was masked.
bool measuremax(View1<const double> values, View1<const std::uint8_t> mask, View1<const int> map,
                double& maximum, int& cell)
{
  const int k = largestentry(values, mask);
  maximum = k == 0 ? 0 : std::abs(values(k));
  // Without a map the position itself is the cell. With the map 4, 7, 9 and the greatest size at
  // entry 2, the cell is 7.
  cell = k == 0 || map.empty() ? k : map(k);
  return k != 0;
}

double rootmeansquare(View1<const double> values, View1<const std::uint8_t> mask)
{
  const auto count = std::count_if(mask.begin(), mask.end(), ismasked);
  // Unmasked entries add 0 and aren't counted either: 3, 4 and an unmasked 100 give sqrt(25 / 2),
  // about 3.54. Testing the count first makes an empty mask yield 0 instead of 0 / 0.
  const auto square = [&](int k) { return mask(k) ? values(k) * values(k) : 0; };
  return count == 0 ? 0 : std::sqrt(orderedsum(values.size(), square) / double(count));
}

void scale(View1<float> lengths, bool ismetric)
{
  if (!ismetric) return;
  for (float& length : lengths) length *= float(metresperfoot);
}

template <class T, class U>
void mapouter(const solverconvergencetype& conv, const outerlog<T>& var, View1<U> array, U none)
{
  array.fill(none);
  // The limits are the iterations done, the room of the log and the room of the caller's array;
  // places beyond the smallest keep the filler.
  const int last = std::min({conv.iterouter, loggediterations, array.size()});
  for (int j = 1; j <= last; ++j) array(j) = U(var(j));
}

template <class T, class U>
void mapouterinner(const solverconvergencetype& conv, const innerlog<T>& var, View1<U> array, U none)
{
  array.fill(none);
  // Going up in j matters where places coincide: solve 50 of outer iteration 1 and the start of
  // outer iteration 2 both land at 51, and the later write wins. An outer iteration whose count is
  // still 0 in inneriternum shows only its start.
  for (int j = 1; j <= std::min(conv.iterouter, loggediterations); ++j)
    for (int i = 0; i <= std::min(conv.inneriternum(j), loggediterations); ++i)
      if (innerouterindex(i, j) <= array.size()) array(innerouterindex(i, j)) = U(var(i, j));
}

} // namespace

void initsolverconvergence(solverconvergencetype& conv, const solvercontroltype& control,
                           std::string_view name)
{
  conv.name = name;
  conv.maxiterdiverge = conv.bestsolused = conv.negelevtrimmed = false;
  conv.bestsoliter = conv.iter = conv.iterouter = conv.iterinner = conv.iterinnerinner = 0;
  conv.outercormaxcell = conv.innerresmaxcell = conv.innercormaxcell = 0;
  // The largest number keeps a value that wasn't measured from passing as a small one.
  conv.outercormax = conv.outercormaxtrimmed = conv.outercorrms = largestnumber;
  conv.innerresmax = conv.innerresmaxtrimmed = conv.innerresrms = largestnumber;
  conv.innercormax = conv.innercormaxtrimmed = conv.innercorrms = largestnumber;

  // Clearing relies on loggedouter as the previous step left it, so that is set back to 0 only
  // after the last log. A log added to the record needs a line here too, or its old entries stay.
  clear(conv, conv.inneriterresmax);
  clear(conv, conv.inneriterresmaxcell);
  clear(conv, conv.inneriterresrms);
  clear(conv, conv.inneritercormax);
  clear(conv, conv.inneritercormaxcell);
  clear(conv, conv.inneritercorrms);
  clear(conv, conv.inneriterstatus);
  clear(conv, conv.inneriternum);
  clear(conv, conv.outeritercormax);
  clear(conv, conv.outeritercormaxtrimmed);
  clear(conv, conv.outeritercormaxcell);
  clear(conv, conv.outeritercorrms);
  clear(conv, conv.outeriterstatus);
  conv.loggedouter = 0;

  slsconvergencemodule::initslsconv(conv.slsconv, control.slscontrol, 0, name);
}

// Copies field by field and so spares the large logs. convto keeps its own loggedouter, which must
// go on describing its own logs, and also its own outercorrms and slsconv.
void copysolverconvergence(const solverconvergencetype& convfrom, solverconvergencetype& convto)
{
  convto.maxiterdiverge = convfrom.maxiterdiverge;
  convto.bestsolused = convfrom.bestsolused;
  convto.bestsoliter = convfrom.bestsoliter;
  convto.negelevtrimmed = convfrom.negelevtrimmed;
  convto.iter = convfrom.iter;
  convto.iterouter = convfrom.iterouter;
  convto.outercormaxcell = convfrom.outercormaxcell;
  convto.outercormax = convfrom.outercormax;
  convto.outercormaxtrimmed = convfrom.outercormaxtrimmed;
  convto.iterinner = convfrom.iterinner;
  convto.innerresmaxcell = convfrom.innerresmaxcell;
  convto.innerresmax = convfrom.innerresmax;
  convto.innerresmaxtrimmed = convfrom.innerresmaxtrimmed;
  convto.innerresrms = convfrom.innerresrms;
  convto.iterinnerinner = convfrom.iterinnerinner;
}

void computeinnerresidualmax(solverconvergencetype& conv, View1<const double> residualarray,
                             View1<const std::uint8_t> maskarray, View1<const int> idxmaparray)
{
  // With nothing masked, the maximum and its cell are already 0 on return, but the log keeps what
  // it had at this place.
  if (!measuremax(residualarray, maskarray, idxmaparray, conv.innerresmax, conv.innerresmaxcell)) return;
  log(conv, conv.inneriterresmax, conv.innerresmax);
  log(conv, conv.inneriterresmaxcell, conv.innerresmaxcell);
}

void computeinnerresidualrms(solverconvergencetype& conv, View1<const double> residualarray,
                             View1<const std::uint8_t> maskarray)
{
  // Unlike the maximum, an empty mask does leave an entry here, namely 0.
  conv.innerresrms = rootmeansquare(residualarray, maskarray);
  log(conv, conv.inneriterresrms, conv.innerresrms);
}

void computeinnercorrectionmax(solverconvergencetype& conv, View1<const double> correctionarray,
                               View1<const std::uint8_t> maskarray, View1<const int> idxmaparray)
{
  if (!measuremax(correctionarray, maskarray, idxmaparray, conv.innercormax, conv.innercormaxcell)) return;
  log(conv, conv.inneritercormax, conv.innercormax);
  log(conv, conv.inneritercormaxcell, conv.innercormaxcell);
}

void computeinnercorrectionrms(solverconvergencetype& conv, View1<const double> correctionarray,
                               View1<const std::uint8_t> maskarray)
{
  conv.innercorrms = rootmeansquare(correctionarray, maskarray);
  log(conv, conv.inneritercorrms, conv.innercorrms);
}

void computeoutercorrectionmax(solverconvergencetype& conv, View1<const double> correctionarray,
                               View1<const std::uint8_t> maskarray, View1<const int> idxmaparray)
{
  if (!measuremax(correctionarray, maskarray, idxmaparray, conv.outercormax, conv.outercormaxcell)) {
    // Set along with the maximum, so that no trimmed value of an earlier iteration remains beside
    // it.
    conv.outercormaxtrimmed = 0;
    return;
  }
  log(conv, conv.outeritercormax, conv.outercormax);
  log(conv, conv.outeritercormaxcell, conv.outercormaxcell);
}

void computeoutercorrectionrms(solverconvergencetype& conv, View1<const double> correctionarray,
                               View1<const std::uint8_t> maskarray)
{
  conv.outercorrms = rootmeansquare(correctionarray, maskarray);
  log(conv, conv.outeritercorrms, conv.outercorrms);
}

void computeoutercorrectionmaxtrimmed(solverconvergencetype& conv, View1<const double> cellh,
                                      View1<const double> cellhguess, View1<const double> cellz)
{
  const int cell = conv.outercormaxcell;
  // Cell 0 means that no greatest correction was found, so there is no level to look up and the
  // plain maximum is passed on.
  if (cell == 0) {
    conv.outercormaxtrimmed = conv.outercormax;
    conv.negelevtrimmed = false;
    return;
  }
  const double bed = cellz(cell);
  // With the bed at 10, a level of 9.5 and a guess of 10.25, the full correction is 0.75 but only
  // 0.25 of it lies above the bed, so negelevtrimmed becomes true.
  conv.outercormaxtrimmed = std::abs(atleast(cellh(cell), bed) - atleast(cellhguess(cell), bed));
  conv.negelevtrimmed = conv.outercormaxtrimmed != conv.outercormax;
  log(conv, conv.outeritercormaxtrimmed, conv.outercormaxtrimmed);
}

// Stores the count as it stands, even above 50, so it belongs after the last solve of an outer
// iteration. mapouterinner caps the count, whereas the sum takes it whole.
void loginneriternumber(solverconvergencetype& conv) { log(conv, conv.inneriternum, conv.iterinner); }

void postprocesssolverconvergencelogarray(const solverconvergencetype& conv, View1<float> arrayr,
                                          bool ismetric)
{
  // The max keeps a step without iterations from giving -1. After 7 solves in 3 outer iterations
  // the first three numbers are 6, 2 and 4. The array needs at least seven places.
  arrayr(1) = float(std::max(conv.iter, 1) - 1);
  arrayr(2) = float(std::max(conv.iterouter, 1) - 1);
  arrayr(3) = float(conv.iter - conv.iterouter);
  arrayr(4) = float(conv.outercormax);
  arrayr(5) = float(conv.outercormaxcell);
  arrayr(6) = float(conv.innerresmax);
  arrayr(7) = float(conv.innerresmaxcell);
  // Only places 4 and 6 hold lengths; the cell number between them must not be scaled.
  scale(arrayr.part(4, 4), ismetric);
  scale(arrayr.part(6, 6), ismetric);
}

void mapoutertorealarray(const solverconvergencetype& conv, const outerlog<double>& var, View1<float> arrayr,
                         bool ismetric)
{
  mapouter(conv, var, arrayr, 0.0f);
  scale(arrayr, ismetric);
}
void mapoutertointegerarray(const solverconvergencetype& conv, const outerlog<int>& var, View1<int> arrayi)
{
  // The filler is -1 because 0 can itself be a logged count.
  mapouter(conv, var, arrayi, -1);
}
void mapouterinnertorealarray(const solverconvergencetype& conv, const innerlog<double>& var,
                              View1<float> arrayr, bool ismetric)
{
  mapouterinner(conv, var, arrayr, 0.0f);
  scale(arrayr, ismetric);
}
void mapouterinnertointegerarray(const solverconvergencetype& conv, const innerlog<int>& var,
                                 View1<int> arrayi)
{
  mapouterinner(conv, var, arrayi, -1);
}

int getsolverconvergenceinneritersum(const solverconvergencetype& conv)
{
  int sum = 0;
  // Outer iterations past the log's room are left out, so the sum can be less than conv.iter.
  for (int j = 1; j <= std::min(conv.iterouter, loggediterations); ++j) sum += conv.inneriternum(j);
  return sum;
}

} // namespace surface::solverconvergence
