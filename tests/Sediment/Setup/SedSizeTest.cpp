/*
 * Checks how table rows, layers and classes become the sizes of the bed, and how these sizes are
 * divided among threads. sized() builds a bare geometry that carries little more than row counts
 * and passes it to initsedsize; divided() partitions the result for a given number of threads.
 * Expected lists can be worked out from the small counts in each test.
 */
#include "Solver/src/Setup/Geometry2d.h"
#include "tests/Sediment/Setup/Settings.h"

using namespace surface;
using namespace surface::sedparallelmodule;

namespace {

using counts = Array1<int>;

void expectcounts(const counts& found, const counts& expected)
{
  // Copied into vectors so that a difference in length fails too and both lists are printed.
  EXPECT_EQ(std::vector(found.begin(), found.end()), std::vector(expected.begin(), expected.end()));
}

// Three classes on cells and faces whose tables have so many rows.
sedsizetype sized(const counts& cellrows, const counts& facerows, const counts& layers, const counts& maxima,
                  const counts& facemaxima = {})
{
  geom2dtype geom2d;
  geom2d.gridgeom.m = cellrows.size();
  geom2d.gridgeom.e = facerows.size();
  geom2d.bdrygeom.iscellbdry.allocate(cellrows.size());
  geom2d.bathygeom.bathcells.allocate(cellrows.size());
  geom2d.bathygeom.bathfaces.allocate(facerows.size());
  for (int j = 1; j <= cellrows.size(); ++j) geom2d.bathygeom.bathcells(j).num = cellrows(j);
  for (int k = 1; k <= facerows.size(); ++k) geom2d.bathygeom.bathfaces(k).num = facerows(k);
  sedsizetype size;
  sedsizemodule::initsedsize(size, 1, "Elm Creek", geom2d, 3, layers, maxima, facemaxima);
  return size;
}

// A partition among so many threads, whatever the machine has.
sedparalleltype divided(const sedsizetype& size, int threads)
{
  sedparalleltype parallel;
  initsedparallel(parallel, size, 1);
  // The thread count has to be fixed before the partition is computed, because the blocks are laid
  // out for it.
  allocatesedparallel(parallel, threads);
  computesedparallelfull(parallel);
  return parallel;
}

} // namespace

TEST(SedSize, RowsAreGroupedWithinTheMaximum)
{
  const sedsizetype size = sized({7, 6, 2}, {200, 0}, {5, 2, 5}, {3, 4, 3});
  // Seven rows under a maximum of 3 make 2 sub-regions, and six under 4 make 3, which fits whole
  // groups of 3 and of 2 rows.
  expectcounts(size.cellnumsedsubregions, {2, 3, 2});
  expectcounts(size.subregionstart, {1, 3, 6, 8});
  // Layers add up over sub-regions, 2 * 5 + 3 * 2 + 2 * 5 = 26, and times three classes that is
  // 78. The maxima use 3, 4 and 3 instead: 15 + 8 + 15 = 38, and 114.
  expectcounts({size.numsedsubcelltotal, size.numbedlayertotal, int(size.numbedfractionstotal)}, {7, 26, 78});
  expectcounts({size.maxsedsubcelltotal, size.maxbedlayerstotal, int(size.maxbedfractionstotal)},
               {10, 38, 114});
  EXPECT_EQ(size.maxsedsubfaces, 200);
}

TEST(SedSize, MaximaAreHeldToWhatTheBedCanTake)
{
  // Out-of-range wishes are pulled in: no layers become 1 and 500 become 127, no sub-regions
  // become 1 and 300 become 100. A face gets at most as many sub-segments as it has rows, so 20
  // falls to 12.
  const sedsizetype size = sized({7, 6, 300}, {12, 12}, {0, 2, 500}, {3, 0, 300}, {5, 20});
  expectcounts(size.cellnumsedsubregions, {2, 1, 100});
  expectcounts(size.cellnumbedlayer, {1, 2, 127});
  expectcounts(size.facenumsedsubsegments, {5, 12});

  const sedsizetype plain = sized({7, 6}, {12, 0}, {5, 5}, {0, -1});
  expectcounts(plain.cellmaxsedsubregions, {1, 1});
  expectcounts(plain.facenumsedsubsegments, {1, 1});
  EXPECT_EQ(plain.maxsedsubfacetotal, 0);
}

TEST(SedParallel, BlocksAreEqualOrBalanced)
{
  const sedsizetype size = sized({4, 4, 1, 1, 1, 1, 1, 1, 1, 1}, {2, 2, 2, 2, 2, 2, 1, 1, 1, 1, 1, 1},
                                 counts(10, 5), counts(10, 4));
  const sedparalleltype parallel = divided(size, 3);
  // Cells are split by number alone, but sub-regions by weight: the first two cells hold 4 each
  // and fill a block on their own. Faces weigh 2 or 1, so blocks of 3, 3 and 6 faces weigh 6 each.
  expectcounts(parallel.cellend, {3, 6, 10});
  expectcounts(parallel.subcellstart, {1, 3, 8});
  expectcounts(parallel.facestart, {1, 5, 9});
  expectcounts(parallel.subfaceend, {3, 6, 12});
  expectcounts(parallel.waterend, {1, 0, 0});
  expectlines(screen([&] { printsedparallel(parallel); }),
              {"           1        1       3        1       4"});

  const sedsizetype lopsided = sized({1, 1, 10}, {1}, counts(3, 5), counts(3, 10));
  // The weight sits in the last cell, so the first thread takes all three. The others get empty
  // blocks, whose start of 4 lies past their end of 3.
  expectcounts(divided(lopsided, 4).subcellstart, {1, 4, 4, 4});
  expectcounts(divided(lopsided, 4).subcellend, {3, 3, 3, 3});
}
