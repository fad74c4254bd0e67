// Loops over the faces of a mesh or of its partial grid.
#pragma once

#include "Common/src/Numbers.h"
#include "Solver/src/GridGeometry.h"
#include "Solver/src/GridPartialGeometry.h"

namespace surface {

// Does the work of every face, side by side with others.
template <class Work>
void foreachface(const gridgeomtype& gridgeom, bool useprt, const gridprtgeomtype* prtgrid, const Work& work)
{
  if (useprt) {
    const View1<const int> faces = prtgrid->facefromprtface;
    const int count = prtgrid->prte;
#pragma omp parallel for schedule(static) if (count > serialitems)
    for (int i = 1; i <= count; ++i) work(faces(i));
  } else {
#pragma omp parallel for schedule(static) if (gridgeom.e > serialitems)
    for (int k = 1; k <= gridgeom.e; ++k) work(k);
  }
}

} // namespace surface
