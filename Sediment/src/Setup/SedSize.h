// The size of a region's sediment problem: its cells, faces, grain classes, sub-regions and bed layers.
#pragma once

#include "Common/src/Arrays.h"
#include "Common/src/Text.h"

#include <cstdint>

namespace surface {

struct geom2dtype;

// The rows of a cell's table are grouped into sub-regions, each with a bed of its own; those of a face's
// table into sub-segments. Arrays by cell cover the internal cells.
struct sedsizetype {
  int idx = 0;
  Text<16> name;
  int numgrains = 0;
  int numwater = 1; // 1: all cells share the water's properties
  int numfaces = 0;
  int numcells = 0;
  int numcellsint = 0;
  int maxsedbedlayers = 0; // the largest of any cell or face
  int maxsedsubcells = 0;
  int maxsedsubfaces = 0;
  Array1<int> cellmaxsedsubregions;
  Array1<int> cellmaxbedlayer;
  Array1<int> cellnumsedsubregions;
  Array1<int> cellnumbedlayer; // of each of its sub-regions
  Array1<int> facemaxsedsubsegments;
  Array1<int> facenumsedsubsegments;
  // Sub-region s of cell j has the number subregionstart(j) + s - 1, in every record of the region.
  Array1<int> subregionstart;

  int numsedsubcelltotal = 0; // in use
  int numbedlayertotal = 0;
  std::int64_t numbedfractionstotal = 0;
  int numsedsubfacetotal = 0;
  int maxsedsubcelltotal = 0; // allowed
  int maxbedlayerstotal = 0;
  std::int64_t maxbedfractionstotal = 0;
  int maxsedsubfacetotal = 0;

  Array1<int> cellnumflowsubregions; // rows of the flow's tables
  Array1<int> facenumflowsubsegments;
  int numflowsubcelltotal = 0;
  int numflowsubfacetotal = 0;
};

namespace sedsizemodule {

// The maxima of the cells are held to 1 to 127. Without maxima of its own a face has a sub-segment for each
// row.
void initsedsize(sedsizetype& sedsize, int idx, std::string_view name, const geom2dtype& geom2d,
                 int numgrains, View1<const int> cellmaxbedlayer, View1<const int> cellmaxsedsubregions,
                 View1<const int> facemaxsedsubsegments = {});
void allocatesedsize(sedsizetype& sedsize, int numcellsint, int numfaces);
void computesedsizenumsubgrid(sedsizetype& sedsize, const geom2dtype& geom2d,
                              View1<const int> cellmaxbedlayer, View1<const int> cellmaxsedsubregions,
                              View1<const int> facemaxsedsubsegments = {});
// The largest count and the totals, from the counts and maxima of the faces.
void computesedsizefacetotals(sedsizetype& sedsize);
// The totals and maxima keep their values.
void deallocatesedsize(sedsizetype& sedsize);
void deallocatesedsizearray(Array1<sedsizetype>& sedsizearray);
void printsedsize(const sedsizetype& sedsize);

} // namespace sedsizemodule
} // namespace surface
