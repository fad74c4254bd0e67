/*
 * Pins down how the sparse matrix routines store entries in compressed rows: ia holds the 1-based
 * row starts plus the position after the last entry, ja the columns, a the coefficients and idiag
 * the positions of the diagonal. The cases build small matrices, edit them through the matrices
 * functions and compare the raw arrays, so a change of layout shows even where values read back
 * the same. Soft copies share the structure with their owner, hard copies have their own, and
 * computediag has to run again after new entries.
 */
#include "LinearAlgebra/src/Matrices/MatricesTwins.h"
#include "tests/support/Matrices.h"

#include <gtest/gtest.h>

#include <cmath>

using namespace surface;
using sparse::list;
using ints = std::vector<int>;
using doubles = std::vector<double>;

namespace {

// Entries are set out of order and (1, 2) ends at -1 - 0.5 = -1.5, giving the rows {4, -1.5}, {3},
// {2, 5} and an empty fourth. A capacity of 5 leaves the matrix full.
dmatrix fiveentries(int capacity)
{
  dmatrix a;
  matrices::hardallocatematrix(a, 4, capacity);
  matrices::setentry(a, 3, 3, 5);
  matrices::setentry(a, 1, 2, -1);
  matrices::setentry(a, 1, 1, 4);
  matrices::setentry(a, 3, 1, 2);
  matrices::setentry(a, 2, 2, 3);
  matrices::addtoentry(a, 1, 2, -0.5);
  return a;
}

} // namespace

TEST(MatrixEntries, ComeInTheOrderOfTheirColumns)
{
  dmatrix a = fiveentries(10);
  EXPECT_EQ(list(a.ia.view()), (ints{1, 3, 4, 6, 6}));
  EXPECT_EQ(list(a.ja.view()), (ints{1, 2, 2, 1, 3, 0, 0, 0, 0, 0}));
  EXPECT_EQ(list(a.a.view().part(1, 5)), (doubles{4, -1.5, 3, 2, 5}));
  EXPECT_EQ(matrices::numrows(a), 3);
  EXPECT_EQ(matrices::numnz(a), 5);
  EXPECT_EQ(matrices::numcols(a), 3);
  EXPECT_EQ(matrices::getentry(a, 3, 2), 0);
  EXPECT_EQ(matrices::computediag(a), 0);
  EXPECT_EQ(list(a.idiag.view()), (ints{1, 3, 5}));

  // The new column 1 goes before column 2 of its row, at position 3. What follows moves by one, so
  // the diagonals of rows 2 and 3 go from 3 and 5 to 4 and 6.
  matrices::setentry(a, 2, 1, 7);
  EXPECT_EQ(list(a.ia.view()), (ints{1, 3, 5, 7, 7}));
  EXPECT_EQ(list(a.ja.view().part(1, 6)), (ints{1, 2, 1, 2, 1, 3}));
  matrices::computediag(a);
  EXPECT_EQ(list(a.idiag.view()), (ints{1, 4, 6}));
}

TEST(MatrixEntries, EnlargeAFullMatrixAndItsDiagonal)
{
  dmatrix a = fiveentries(5), sharer;
  matrices::computediag(a);
  matrices::softcopystr(sharer, a);
  // A sixth entry exceeds the five positions. Until computediag runs again, row 4 has no known
  // diagonal position and reads as 0.
  matrices::setentry(a, 4, 4, 9);
  EXPECT_EQ(matrices::getdiagentry(a, 4), 0);
  EXPECT_EQ(matrices::computediag(a), 0);
  EXPECT_EQ(list(a.idiag.view()), (ints{1, 3, 5, 6}));
  EXPECT_EQ(sharer.idiag(4), 6);
  EXPECT_EQ(list(a.a.view().part(1, 6)), (doubles{4, -1.5, 3, 2, 5, 9}));
  EXPECT_EQ(a.m, a.ja.size());
  matrices::setentry(sharer, 4, 2, 3);
  EXPECT_EQ(matrices::getentry(sharer, 4, 2), 3);
}

TEST(MatrixEntries, MissingDiagonalReadsAsZeroAndIgnoresWrites)
{
  dmatrix a = sparse::fromfull({{2, 1}, {3, 0}});
  // Zero marks a row without a stored diagonal, so both writes of 8 to row 2 vanish while row 1
  // goes from 2 to 10.
  EXPECT_EQ(list(a.idiag.view()), (ints{1, 0}));
  matrices::setdiagentry(a, 2, 8);
  matrices::addtodiagentry(a, 2, 8);
  matrices::addtodiagentry(a, 1, 8);
  EXPECT_EQ(matrices::getdiagentry(a, 2), 0);
  EXPECT_EQ(list(a.a.view()), (doubles{10, 1, 3}));
}

TEST(MatrixRows, CanBeReplacedAndExtended)
{
  const auto start = [] { return sparse::fromrows<int>({{{1, 10}, {3, 30}}, {{2, 20}}}); };
  struct edit {
    const char* what;
    void (*apply)(imatrix&);
    ints ia, ja, a;
  };
  // Columns are stored as given, unsorted and with duplicates. Values without columns shorten the
  // row to the number of values, and the column that survives is the last one, 3.
  const edit edits[] = {
      {"longer than the capacity",
       [](imatrix& a) {
         matrices::setrow(a, 1, Array1<int>{4, 1, 4}, Array1<int>{7, 8, 9});
       },
       {1, 4, 5},
       {4, 1, 4, 2},
       {7, 8, 9, 20}},
      {"emptied",
       [](imatrix& a) { matrices::setrow(a, 1, Array1<int>(0)); },
       {1, 1, 2},
       {2, 0, 0},
       {20, 0, 0}},
      {"values alone",
       [](imatrix& a) { matrices::setrow(a, 1, {}, Array1<int>{7}); },
       {1, 2, 3},
       {3, 2, 0},
       {7, 20, 0}},
      {"neither", [](imatrix& a) { matrices::setrow(a, 1, {}); }, {1, 3, 4}, {1, 3, 2}, {10, 30, 20}},
      {"extended",
       [](imatrix& a) { matrices::app2row(a, 1, 1, 5); },
       {1, 4, 5},
       {1, 3, 1, 2},
       {10, 30, 5, 20}},
  };
  for (const edit& e : edits) {
    SCOPED_TRACE(e.what);
    imatrix a = start();
    e.apply(a);
    EXPECT_EQ(list(a.ia.view()), e.ia);
    EXPECT_EQ(list(a.ja.view()), e.ja);
    EXPECT_EQ(list(a.a.view()), e.a);
  }
}

TEST(MatrixSearches, FindColumnsAndFreePositions)
{
  const Array1<int> ja{1, 4, 6, 0, 6};
  EXPECT_EQ(matrices::getidxeqval(ja, 1, 3, 4), 2);
  EXPECT_EQ(matrices::getidxeqval(ja, 1, 3, 5), 0);
  EXPECT_EQ(matrices::getidxeqval(ja, 3, 2, 6), 0);
  EXPECT_EQ(matrices::getidxgeval(ja, 1, 3, 5), 3);
  // When no value is large enough the result is one past the range, 3 + 1 = 4, and for the empty
  // range from 5 to 2 it is 2 + 1 = 3. The searches for an equal value return 0 instead.
  EXPECT_EQ(matrices::getidxgeval(ja, 1, 3, 7), 4);
  EXPECT_EQ(matrices::getidxgeval(ja, 5, 2, 1), 3);
  EXPECT_EQ(matrices::getidxzevalunsorted(ja, 1, 5), 4);
  EXPECT_EQ(matrices::getidxeqvalunsorted(ja, 4, 5, 6), 5);
  EXPECT_EQ(matrices::getidxzeoreqvalunsorted(ja, 1, 5, 6), 3);
  EXPECT_EQ(matrices::getidxzeoreqvalunsorted(ja, 1, 2, 6), 0);
  EXPECT_EQ(list(matrices::getidxeqvals(ja, 1, 3, Array1<int>{1, 6}).view()), (ints{1, 3}));
}

TEST(MatrixSorting, ReversesEqualKeysAndPutsNaNFirst)
{
  Array1<int> keys{3, 1, 3}, companions{10, 20, 30};
  // Equal keys come out in reverse order, so the companion 30 precedes 10. The ranking below
  // agrees: the first 5 gets rank 4 and the later one rank 3.
  matrices::sortarray_ii(keys, companions);
  EXPECT_EQ(list(keys.view()), (ints{1, 3, 3}));
  EXPECT_EQ(list(companions.view()), (ints{20, 30, 10}));

  Array1<double> numbers{2, std::nan(""), 1};
  matrices::sortarray_d(numbers);
  EXPECT_EQ(numbers(1), 1);
  EXPECT_TRUE(std::isnan(numbers(2)));

  Array1<int> rank(4);
  matrices::rankarray_i(Array1<int>{5, 2, 5, 1}, rank);
  EXPECT_EQ(list(rank.view()), (ints{4, 2, 3, 1}));
}

TEST(MatrixSharing, CopiesFollowTheOwnerAndOutliveIt)
{
  dmatrix owner = fiveentries(10), early, late, hard;
  matrices::softcopy(early, owner);
  EXPECT_EQ(matrices::computediag(early), -1);
  matrices::computediag(owner);
  matrices::softcopystr(late, owner);
  matrices::hardcopy(hard, owner);
  matrices::packmatrix(owner);
  EXPECT_EQ(owner.m, 5);
  EXPECT_EQ(early.ja.size(), 5);
  EXPECT_EQ(hard.ja.size(), 10);

  // A change of the shared columns reaches early, but a change of the owner's coefficients does
  // not: early still reads 4 at (1, 1).
  owner.ja(5) = 4;
  matrices::setentry(owner, 1, 1, 0);
  EXPECT_EQ(list(matrices::getrowidx(early, 3)), (ints{1, 4}));
  EXPECT_EQ(list(matrices::getrowidx(hard, 3)), (ints{1, 3}));
  EXPECT_EQ(matrices::getentry(early, 1, 1), 4);
  EXPECT_EQ(matrices::getdiagentry(hard, 1), 4);

  matrices::harddeallocatematrix(owner);
  EXPECT_EQ(list(late.idiag.view()), (ints{1, 3, 5}));
  matrices::softdeallocatematrix(late);
  matrices::softdeallocatematrix(late);
  EXPECT_EQ(matrices::numnz(late), 0);
}

TEST(MatrixCheck, NamesTheFirstWrongSize)
{
  struct sizes {
    int a, ja, ia, lastia, code;
  };
  for (const sizes& s : {sizes{3, 3, 3, 4, 0},
                         {2, 3, 3, 4, -1},
                         {3, 2, 3, 4, -2},
                         {3, 3, 2, 4, -3},
                         {3, 3, 3, 6, -4},
                         {3, 5, 3, 6, -5}}) {
    // A last ia of 6 claims 6 - 1 = 5 entries, which a ja of size 3 cannot hold (-4); once ja has
    // 5 places, a falls short (-5).
    Array1<int> ia{1, 3, s.lastia}, ja(s.ja);
    ia.resize(s.ia);
    dmatrix a;
    matrices::softbuildmatrix(a, ia, ja, Array1<double>(s.a));
    a.n = 2;
    a.m = 3;
    EXPECT_EQ(matrices::checkmatrix(a), s.code);
  }
}
