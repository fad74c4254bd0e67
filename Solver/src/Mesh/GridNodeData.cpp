/*
 * Sizes the neighbour lists of all nodes from counts for each node.
 */
#include "Solver/src/Mesh/GridNodeData.h"

namespace surface::gridnodedata {

void allocatenodedata(nodedatatype& nodedata, View1<const int> numfaces, View1<const int> numcells)
{
  deallocatenodedata(nodedata);
  nodedata.ccwfaces = Lists<int>(numfaces);
  // The orientation arrays take their size from the face list, so that must be laid out first.
  nodedata.ccwfaceoriens.allocate(nodedata.ccwfaces.items.size());
  nodedata.ccwfaceleftright.allocate(nodedata.ccwfaces.items.size());
  nodedata.ccwcells = Lists<int>(numcells);
}

void deallocatenodedata(nodedatatype& nodedata) { nodedata = {}; }

} // namespace surface::gridnodedata
