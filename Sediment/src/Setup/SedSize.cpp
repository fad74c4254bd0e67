/*
 * Works out how finely the bed and faces of a region are divided, from the rows of the flow's
 * tables and the maxima asked for. initsedsize allocates the arrays, sets the plain counts, then
 * has the cells counted and after them the faces. The cell pass also numbers the sub-regions
 * through the region, which other records use to find a cell's share of their arrays. Totals are
 * derived from the arrays, so they hold only until a count changes; those of the faces can be
 * renewed separately.
 */
#include "Sediment/src/Setup/SedSize.h"

#include "Sediment/src/Setup/SedMessenger.h"
#include "Solver/src/Setup/Geometry2d.h"

#include <algorithm>
#include <numeric>

namespace surface::sedsizemodule {

namespace {

// The bed and the restart records count sub-regions and layers in one byte.
constexpr int largestcount = 127;

// An empty view adds up to 0. The sum is kept in an int.
int total(View1<const int> counts) { return std::accumulate(counts.begin(), counts.end(), 0); }
// With no entries max_element returns the end, which must not be dereferenced, hence the 0.
int largest(View1<const int> counts) { return counts.empty() ? 0 : *std::ranges::max_element(counts); }

// The rows go into the smallest groups that keep within the maximum. Only whole groups count.
int countsubregions(int rows, int maximum)
{
  // The inner division rounds up to give the rows per group. Ten rows with a maximum of 4 need
  // groups of 3, which gives 10 / 3 = 3 sub-regions and leaves one row over. The maximum must be
  // at least 1, as the caller's clamp ensures.
  return rows <= maximum ? rows : rows / ((rows + maximum - 1) / maximum);
}

// Both maxima need an entry for each internal cell.
void countcells(sedsizetype& sedsize, const bathymetry& bathy, View1<const int> cellmaxbedlayer,
                View1<const int> cellmaxsedsubregions)
{
  // These two are summed in the loop, so they restart from 0 when the counts are computed again.
  sedsize.numbedlayertotal = sedsize.maxbedlayerstotal = 0;
  for (int j = 1; j <= sedsize.numcellsint; ++j) {
    // A request of 0 becomes 1 and one of 200 becomes 127, so the count is positive and fits in a
    // signed byte.
    const int layers = std::clamp(cellmaxbedlayer(j), 1, largestcount);
    const int maximum = std::clamp(cellmaxsedsubregions(j), 1, largestcount);
    const int subregions = countsubregions(bathy.bathcells(j).num, maximum);
    sedsize.cellnumflowsubregions(j) = bathy.bathcells(j).num;
    sedsize.cellmaxbedlayer(j) = sedsize.cellnumbedlayer(j) = layers;
    sedsize.cellmaxsedsubregions(j) = maximum;
    sedsize.cellnumsedsubregions(j) = subregions;
    // A running sum from the 1 set at allocation: cells with 3 and 2 sub-regions start at 1 and 4,
    // and the entry after the last cell is 6. The difference of two neighbouring entries is a
    // cell's count.
    sedsize.subregionstart(j + 1) = sedsize.subregionstart(j) + subregions;
    // Every sub-region of a cell has the same number of layers, so 3 layers in 2 sub-regions add
    // 6.
    sedsize.numbedlayertotal += layers * subregions;
    sedsize.maxbedlayerstotal += layers * maximum;
  }
  sedsize.maxsedsubcells = largest(sedsize.cellmaxsedsubregions);
  sedsize.maxsedbedlayers = largest(sedsize.cellmaxbedlayer);
  sedsize.numflowsubcelltotal = total(sedsize.cellnumflowsubregions);
  sedsize.numsedsubcelltotal = total(sedsize.cellnumsedsubregions);
  sedsize.maxsedsubcelltotal = total(sedsize.cellmaxsedsubregions);
  // Widened before the multiplication, so the product of classes and layers is formed in 64 bits.
  sedsize.numbedfractionstotal = std::int64_t(sedsize.numgrains) * sedsize.numbedlayertotal;
  sedsize.maxbedfractionstotal = std::int64_t(sedsize.numgrains) * sedsize.maxbedlayerstotal;
}

// Where no cell was given a sub-region, the faces aren't divided either.
void countfaces(sedsizetype& sedsize, const bathymetry& bathy, View1<const int> maxima, bool isdivided)
{
  for (int k = 1; k <= sedsize.numfaces; ++k) {
    const int rows = bathy.bathfaces(k).num;
    // Given maxima are taken as they are. Without them a divided face may use all its rows, and an
    // undivided one is allowed 0.
    const int maximum = !maxima.empty() ? maxima(k) : isdivided ? rows : 0;
    sedsize.facenumflowsubsegments(k) = rows;
    sedsize.facemaxsedsubsegments(k) = maximum;
    // Faces are capped, not grouped as cells are: 10 rows with a maximum of 4 give 4 sub-segments.
    // An undivided face still counts as one.
    sedsize.facenumsedsubsegments(k) = isdivided ? std::min(rows, maximum) : 1;
  }
  sedsize.numflowsubfacetotal = total(sedsize.facenumflowsubsegments);
  computesedsizefacetotals(sedsize);
}

// Allocation and release both walk these lists, so an array added here gets both. subregionstart
// is handled apart because it has one entry more.
constexpr Array1<int> sedsizetype::*cellarrays[] = {
    &sedsizetype::cellmaxsedsubregions, &sedsizetype::cellmaxbedlayer, &sedsizetype::cellnumsedsubregions,
    &sedsizetype::cellnumbedlayer, &sedsizetype::cellnumflowsubregions};
constexpr Array1<int> sedsizetype::*facearrays[] = {&sedsizetype::facemaxsedsubsegments,
                                                    &sedsizetype::facenumsedsubsegments,
                                                    &sedsizetype::facenumflowsubsegments};

} // namespace

void initsedsize(sedsizetype& sedsize, int idx, std::string_view name, const geom2dtype& geom2d,
                 int numgrains, View1<const int> cellmaxbedlayer, View1<const int> cellmaxsedsubregions,
                 View1<const int> facemaxsedsubsegments)
{
  // Cells whose boundary flag is 0 are the internal ones. Allocation resets the counts, so
  // numcells and numgrains have to be set after it.
  allocatesedsize(sedsize, int(std::ranges::count(geom2d.bdrygeom.iscellbdry, 0)), geom2d.gridgeom.e);
  sedsize.idx = idx;
  sedsize.name = name;
  sedsize.numcells = geom2d.gridgeom.m;
  sedsize.numgrains = numgrains;
  // Comes last because the totals of bed fractions use numgrains.
  computesedsizenumsubgrid(sedsize, geom2d, cellmaxbedlayer, cellmaxsedsubregions, facemaxsedsubsegments);
}

void allocatesedsize(sedsizetype& sedsize, int numcellsint, int numfaces)
{
  deallocatesedsize(sedsize);
  sedsize.numcellsint = numcellsint;
  sedsize.numfaces = numfaces;
  for (const auto array : cellarrays) (sedsize.*array).allocate(numcellsint);
  for (const auto array : facearrays) (sedsize.*array).allocate(numfaces);
  // The extra entry closes the last cell's range, and the initial 1 is the start for cell 1. The
  // max leaves that one entry even for a negative count.
  sedsize.subregionstart.allocate(std::max(numcellsint, 0) + 1, 1);
}

void computesedsizenumsubgrid(sedsizetype& sedsize, const geom2dtype& geom2d,
                              View1<const int> cellmaxbedlayer, View1<const int> cellmaxsedsubregions,
                              View1<const int> facemaxsedsubsegments)
{
  // Judged on the maxima as given. After countcells they are clamped to at least 1, and a region
  // without any sub-regions asked for could no longer be told apart.
  const bool isdivided = largest(cellmaxsedsubregions) >= 1;
  countcells(sedsize, geom2d.bathygeom, cellmaxbedlayer, cellmaxsedsubregions);
  countfaces(sedsize, geom2d.bathygeom, facemaxsedsubsegments, isdivided);
}

// Needed again after any change to the face counts or maxima. The total of the flow's own
// sub-segments is not renewed here.
void computesedsizefacetotals(sedsizetype& sedsize)
{
  sedsize.maxsedsubfaces = largest(sedsize.facenumsedsubsegments);
  sedsize.numsedsubfacetotal = total(sedsize.facenumsedsubsegments);
  sedsize.maxsedsubfacetotal = total(sedsize.facemaxsedsubsegments);
}

void deallocatesedsize(sedsizetype& sedsize)
{
  sedsize.numcells = sedsize.numcellsint = sedsize.numfaces = sedsize.numgrains = 0;
  for (const auto array : cellarrays) (sedsize.*array).release();
  for (const auto array : facearrays) (sedsize.*array).release();
  sedsize.subregionstart.release();
}

void deallocatesedsizearray(Array1<sedsizetype>& sedsizearray) { sedsizearray.release(); }

void printsedsize(const sedsizetype& sedsize)
{
  using namespace sedmessengermodule;
  messagesedmsggen("    Sediment Problem Size:");
  messagesedmsgint2("      Number of grain classes:  ", std::int16_t(sedsize.numgrains));
  messagesedmsgint4("      Number of water elements: ", sedsize.numwater);
  messagesedmsgint4("      Number of cells:          ", sedsize.numcells);
  messagesedmsgint4("      Number of internal cells: ", sedsize.numcellsint);
  messagesedmsgint4("      Number of faces:          ", sedsize.numfaces);
  messagesedmsggen("      Sediment Subgrid:");
  // The narrowing to one byte loses nothing, because countcells takes this maximum, and that of
  // the layers, from values held to 127.
  messagesedmsgint1("        Specified maximum number of cell subregions: ",
                    std::int8_t(sedsize.maxsedsubcells));
  messagesedmsgint1("        Specified maximum number of bed layers:      ",
                    std::int8_t(sedsize.maxsedbedlayers));
  messagesedmsgint4("        Computed total number of cell subregions:    ", sedsize.numsedsubcelltotal);
  // Layers are counted once for each sub-region, so this is the number of separate bed layers in
  // the region, not a depth.
  messagesedmsgint4("        Computed total number of bed layers:         ", sedsize.numbedlayertotal);
  messagesedmsgint4("        Computed total number of face subsegments:   ", sedsize.numsedsubfacetotal);
  messagesedmsgint4("        Maximum total number of cell subregions:     ", sedsize.maxsedsubcelltotal);
  messagesedmsgint4("        Maximum total number of bed layers:          ", sedsize.maxbedlayerstotal);
  messagesedmsgint4("        Maximum total number of face subsegments:    ", sedsize.maxsedsubfacetotal);
  messagesedmsggen("      Flow Subgrid:");
  messagesedmsgint4("        Specified number of cell subregions:         ", sedsize.numflowsubcelltotal);
  messagesedmsgint4("        Specified number of face subsegments:        ", sedsize.numflowsubfacetotal);
}

} // namespace surface::sedsizemodule
