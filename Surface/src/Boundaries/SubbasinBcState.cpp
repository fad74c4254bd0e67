// How the boundaries are handed to the flow solver.
#include "Common/src/Log.h"
#include "Surface/src/Boundaries/SubbasinBc.h"
#include "Surface/src/Registry/ModQ2d.h"

#include <vector>

namespace surface::subbasinbcmodule {

namespace {

// Gives a kind to the outer cells of the boundaries in these lists, in their order. Until the initial state
// looks them up again, the cells of a boundary may be those of an earlier mesh.
void registerkind(const subbasinbctype& subbasinbc, solverregiontype& solverregion,
                  const hydraulicsetup::cellsetter& setkind, std::initializer_list<View1<const int>> lists)
{
  const gridgeomtype& mesh = solverregion.geom2d.gridgeom;
  std::vector<int> cells;
  for (const View1<const int>& positions : lists)
    for (const int i : positions)
      for (const int cell : subbasinbc.bc(i).boundarycells)
        if (cell > mesh.mi && cell <= mesh.m) cells.push_back(cell);
  setkind(solverregion.setup, {cells.data(), int(cells.size())});
}

// Registers the boundary cells by kind: friction slopes, flows, stages.
void registercells(const subbasinbctype& subbasinbc, solverregiontype& solverregion,
                   View1<const int> ratingcurves)
{
  hydraulicsetuptype& setup = solverregion.setup;
  // A cell keeps only its latest kind, so all groups are emptied before any is filled.
  hydraulicsetup::sethydraulicsextbdryfgrad(setup);
  hydraulicsetup::sethydraulicsextbdryflow(setup);
  hydraulicsetup::sethydraulicsextbdryh(setup);
  registerkind(subbasinbc, solverregion, hydraulicsetup::sethydraulicsextbdryfgrad,
               {subbasinbc.indexnormaldepthbc});
  registerkind(subbasinbc, solverregion, hydraulicsetup::sethydraulicsextbdryflow,
               {subbasinbc.indexflowbc, subbasinbc.indexflowtsbc, ratingcurves});
  registerkind(subbasinbc, solverregion, hydraulicsetup::sethydraulicsextbdryh,
               {subbasinbc.indexstagebc, subbasinbc.indexstagetsbc});
  setup.cellintbdryflow.fill(0);
}

// A boundary cell serves one boundary, and any other has no flow there. Names the first that two want.
void reportsharedcell(const subbasinbctype& subbasinbc, int numcells)
{
  Array1<int> owner(numcells);
  bool isreported = false;
  for (int i = 1; i <= subbasinbc.numbc(); ++i) {
    const bctype& bc = subbasinbc.bc(i);
    if (bc.boundarytype == noboundary) continue;
    foreachoutercell(bc, [&](int cell, int face, int) {
      if (owner(cell) > 0 && !isreported) {
        printline("ERROR: Boundaries ", subbasinbc.bc(owner(cell)).boundaryname.trim(), " and ",
                  bc.boundaryname.trim(), " of subbasin ", subbasinbc.name.trim(), " share face ", face,
                  ", counted from 1");
        isreported = true;
      }
      owner(cell) = i;
    });
  }
}

// Where no period has been yet. Mesh and tables may be others than when the boundary was defined; a boundary
// with faces that the mesh doesn't have loses them all.
void startanew(bctype& bc)
{
  const Array1<int> faces = bc.boundaryfaces;
  const Array1<double> fractions = bc.boundaryfractions;
  if (!preparebc(bc.subbasinname, bc.boundaryname, noboundary, noboundary, faces, fractions))
    preparebc(bc.subbasinname, bc.boundaryname, noboundary, noboundary, {}, {});
  if (bc.boundarytype == stageboundary || bc.boundarytype == flowboundary ||
      bc.boundarytype == stagehydrograph)
    computeboundaryratingcurve(bc);
  static_cast<bcruntype&>(bc) = {};
}

} // namespace

void initsubbasinbcstate(std::string_view subbasinname)
{
  subbasinbctype* subbasinbc = getsubbasinbc(subbasinname);
  solverregiontype* solverregion = mod_q2d::getsolverregion(subbasinname);
  if (!subbasinbc || !solverregion) return;
  for (bctype& bc : subbasinbc->bcarray) startanew(bc);
  subbasinbc->periodbeg = subbasinbc->periodend = subbasinbc->timeperiodsec = 0;

  hydraulicsetuptype& setup = solverregion->setup;
  registercells(*subbasinbc, *solverregion, subbasinbc->indexratingcurvebc);
  reportsharedcell(*subbasinbc, solverregion->geom2d.gridgeom.m);
  for (const int i : subbasinbc->indexnormaldepthbc) {
    const bctype& bc = subbasinbc->bc(i);
    foreachoutercell(bc, [&](int cell, int, int) {
      if (setup.cellbdrytype(cell) == hydraulicsetup::frictionslopecell)
        setup.cellextbdryfgradval(setup.cellbdryidx(cell)) = -bc.slope; // along the outward normal
    });
  }
  setup.hasintbdryflow = true;
  subbasinbc->numcells = solverregion->geom2d.gridgeom.m;
  subbasinbc->numcellsint = solverregion->geom2d.gridgeom.mi;
  subbasinbc->cellbcflow.allocate(subbasinbc->numcells);
}

} // namespace surface::subbasinbcmodule

void initsubbasinbc(const char* subbasinname, std::int64_t)
{
  using namespace surface;
  solverregiontype* solverregion = mod_q2d::getsolverregion({subbasinname, 32});
  const subbasinbctype* subbasinbc = subbasinbcmodule::getsubbasinbc({subbasinname, 32});
  if (subbasinbc && solverregion && !solverregion->setup.cellbdrytype.empty())
    subbasinbcmodule::registercells(*subbasinbc, *solverregion, {});
}

void initsubbasinbc_(const char* subbasinname, std::int64_t length) { initsubbasinbc(subbasinname, length); }
