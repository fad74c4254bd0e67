// The neighbourhoods of all nodes of a mesh.
#pragma once

#include "Common/src/Arrays.h"

#include <cstdint>

namespace surface {

// All lists run counter-clockwise, boundary cells included. Face k lies between cell k and cell k + 1. Around
// an inner node there are as many faces as cells; a boundary node has more cells than faces.
struct nodedatatype {
  Lists<int> ccwfaces;
  Lists<int> ccwcells;

  // One item for each item of ccwfaces: 1 or -1 as the host gives it, and the same as a side, 1 or 2.
  Array1<std::int8_t> ccwfaceoriens;
  Array1<std::int8_t> ccwfaceleftright;
};

namespace gridnodedata {

// Room for nodes with so many faces and cells each.
void allocatenodedata(nodedatatype& nodedata, View1<const int> numfaces, View1<const int> numcells);
void deallocatenodedata(nodedatatype& nodedata);

} // namespace gridnodedata
} // namespace surface
