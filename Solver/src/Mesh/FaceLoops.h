// Loops over the faces of a mesh or of its partial grid.
#pragma once

#include "Common/src/Loops.h"
#include "Solver/src/Mesh/GridGeometry.h"
#include "Solver/src/Mesh/GridPartialGeometry.h"

namespace surface {

// Does the work of every face, side by side with others.
template <class Work>
void foreachface(const gridgeomtype& gridgeom, bool useprt, const gridprtgeomtype* prtgrid, const Work& work)
{
  if (useprt) {
    const View1<const int> faces = prtgrid->facefromprtface;
    foreachitem(prtgrid->prte, [&](int i) { work(faces(i)); });
  } else
    foreachitem(gridgeom.e, work);
}

} // namespace surface
