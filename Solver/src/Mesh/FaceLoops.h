// Loops over the faces, cells and nodes of a mesh or of its partial grid.
#pragma once

#include "Common/src/Loops.h"
#include "Solver/src/Mesh/GridGeometry.h"
#include "Solver/src/Mesh/GridPartialGeometry.h"

namespace surface {

// Does the work of every face, side by side with others.
template <class Work>
void foreachface(const gridgeomtype& gridgeom, bool useprt, const gridprtgeomtype* prtgrid, const Work& work)
{
  if (useprt)
    foreachlisted(prtgrid->facefromprtface.view().part(1, prtgrid->prte), work);
  else
    foreachitem(gridgeom.e, work);
}

template <class Work>
void foreachcell(const gridgeomtype& gridgeom, bool useprt, const gridprtgeomtype* prtgrid, const Work& work)
{
  if (useprt)
    foreachlisted(prtgrid->cellfromprtcell.view().part(1, prtgrid->prtm), work);
  else
    foreachitem(gridgeom.m, work);
}

template <class Work>
void foreachinternalcell(const gridgeomtype& gridgeom, bool useprt, const gridprtgeomtype* prtgrid,
                         const Work& work)
{
  if (useprt)
    foreachlisted(prtgrid->cellfromprtcell.view().part(1, prtgrid->prtmi), work);
  else
    foreachitem(gridgeom.mi, work);
}

template <class Work>
void foreachnode(const gridgeomtype& gridgeom, bool useprt, const gridprtgeomtype* prtgrid, const Work& work)
{
  if (useprt)
    foreachlisted(prtgrid->nodefromprtnode.view().part(1, prtgrid->prtn), work);
  else
    foreachitem(gridgeom.n, work);
}

} // namespace surface
