#include "Solver/src/Mesh/GridPartialGeometry.h"

#include "Common/src/Loops.h"

#include <algorithm>
#include <atomic>

namespace surface::gridpartialgeometry {
namespace {

// While the grid grows, the maps from the mesh hold stages. A cell inside has 1 to 8 as long as its faces
// wait, and more once they are in; a face inside 1 or 2 as long as its cells wait. 0 is outside, and so is
// -1, a face that stays at the edge. Neighbours share entries, hence the atomic access.
constexpr int cellsdone = 8;
constexpr int facesdone = 2;

int load(int& stage) { return std::atomic_ref(stage).load(std::memory_order_relaxed); }
void store(int& stage, int value) { std::atomic_ref(stage).store(value, std::memory_order_relaxed); }
void raise(int& stage) { std::atomic_ref(stage).fetch_add(1, std::memory_order_relaxed); }

int countinside(View1<const int> stages)
{
  return int(std::count_if(stages.begin(), stages.end(), [](int stage) { return stage > 0; }));
}

// The faces of the cells that came in last.
void initprtdynamicfaceboolean(gridprtgeomtype& gridprtgeom, const gridgeomtype& gridgeom)
{
  foreachitem(gridgeom.m, [&](int j) {
    int& cell = gridprtgeom.prtcellfromcell(j);
    if (cell < 1 || cell > cellsdone) return;
    for (int face : gridgeometry::getccwfacesaroundcell(gridgeom, j))
      raise(gridprtgeom.prtfacefromface(face));
    cell += cellsdone;
  });
}

// The cells on both sides of the faces that came in last.
void initprtdynamiccellboolean(gridprtgeomtype& gridprtgeom, const gridgeomtype& gridgeom)
{
  foreachitem(gridgeom.e, [&](int k) {
    int& face = gridprtgeom.prtfacefromface(k);
    if (face < 1 || face > facesdone) return;
    raise(gridprtgeom.prtcellfromcell(gridgeom.facelcell(k)));
    raise(gridprtgeom.prtcellfromcell(gridgeom.facercell(k)));
    face += facesdone;
  });
}

// The outermost cells take in their boundary faces, with the cells behind them, but no other face.
void initprtdynamicbdryboolean(gridprtgeomtype& gridprtgeom, const gridgeomtype& gridgeom,
                               View1<const std::uint8_t> iscellbdry)
{
  foreachitem(gridgeom.m, [&](int j) {
    const int cell = load(gridprtgeom.prtcellfromcell(j));
    if (cell < 1 || cell > cellsdone) return;
    for (int face : gridgeometry::getccwfacesaroundcell(gridgeom, j)) {
      int& stage = gridprtgeom.prtfacefromface(face);
      if (load(stage) > 0) continue;
      const int right = gridgeom.facercell(face);
      store(stage, iscellbdry(right) ? facesdone : -1);
      if (iscellbdry(right)) store(gridprtgeom.prtcellfromcell(right), cellsdone);
    }
  });
}

void initprtdynamicnodeboolean(gridprtgeomtype& gridprtgeom, const gridgeomtype& gridgeom)
{
  foreachitem(gridgeom.e, [&](int k) {
    if (gridprtgeom.prtfacefromface(k) <= 0) return;
    store(gridprtgeom.prtnodefromnode(gridgeom.facetnode(k)), 1);
    store(gridprtgeom.prtnodefromnode(gridgeom.facehnode(k)), 1);
  });
}

// Numbers the members in the order of the mesh, and lists them.
int initidxfromprtidx(Array1<int>& idxfrompidx, Array1<int>& pidxfromidx)
{
  idxfrompidx.allocate(countinside(pidxfromidx));
  int prtidx = 0;
  for (int idx = 1; idx <= pidxfromidx.size(); ++idx) {
    if (pidxfromidx(idx) <= 0) continue;
    pidxfromidx(idx) = ++prtidx;
    idxfrompidx(prtidx) = idx;
  }
  return prtidx;
}

void initprtdynamicindices(gridprtgeomtype& gridprtgeom, const gridgeomtype& gridgeom)
{
  gridprtgeom.prtm = initidxfromprtidx(gridprtgeom.cellfromprtcell, gridprtgeom.prtcellfromcell);
  gridprtgeom.prtn = initidxfromprtidx(gridprtgeom.nodefromprtnode, gridprtgeom.prtnodefromnode);
  gridprtgeom.prte = initidxfromprtidx(gridprtgeom.facefromprtface, gridprtgeom.prtfacefromface);
  const Array1<int>& cells = gridprtgeom.cellfromprtcell;
  gridprtgeom.prtmi = int(std::upper_bound(cells.begin(), cells.end(), gridgeom.mi) - cells.begin());
}

} // namespace

void allocategridprtgeometry(gridprtgeomtype& gridprtgeom, int mm, int nn, int ee)
{
  deallocategridprtgeometry(gridprtgeom);
  gridprtgeom.prtcellfromcell.allocate(mm);
  gridprtgeom.prtnodefromnode.allocate(nn);
  gridprtgeom.prtfacefromface.allocate(ee);
}

void deallocategridprtgeometry(gridprtgeomtype& gridprtgeom) { gridprtgeom = {}; }

bool initprtdynamic(gridprtgeomtype& gridprtgeom, const gridgeomtype& gridgeom,
                    View1<const std::uint8_t> iscellbdry, int bufferiterations, int maxprtcellsallowed)
{
  if (countinside(gridprtgeom.prtcellfromcell) > maxprtcellsallowed) return false;
  gridprtgeom.prtnodefromnode.fill(0);
  gridprtgeom.prtfacefromface.fill(0);
  for (int layer = 1; layer <= bufferiterations; ++layer) {
    initprtdynamicfaceboolean(gridprtgeom, gridgeom);
    initprtdynamiccellboolean(gridprtgeom, gridgeom);
    if (layer == bufferiterations) initprtdynamicbdryboolean(gridprtgeom, gridgeom, iscellbdry);
    if (countinside(gridprtgeom.prtcellfromcell) > maxprtcellsallowed) return false;
  }
  initprtdynamicnodeboolean(gridprtgeom, gridgeom);
  initprtdynamicindices(gridprtgeom, gridgeom);
  return true;
}

} // namespace surface::gridpartialgeometry
