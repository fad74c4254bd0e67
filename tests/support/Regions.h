// Small flow regions for tests, built and driven through the same calls as the entry points use.
#pragma once

#include "Solver/src/Engine/SolverEngineResults.h"
#include "Solver/src/Regions/SolverRegion2d.h"
#include "tests/support/Meshes.h"
#include "tests/support/Tables.h"

#include <cmath>
#include <limits>
#include <memory>
#include <vector>

namespace regions {

using surface::solverregiontype;

// Starts anew from these water levels of all cells.
inline void start(solverregiontype& region, const surface::Array1<double>& levels)
{
  region.setup.cellinih = levels;
  region.solver.cellh = levels;
  region.solver.uptodatecellbath = false;
  surface::solvercontrol::initsolvercontrolinittype(region.control, surface::solvercontrol::firststep);
  surface::solverregion2d::presolveregion(region);
  surface::solverengine::updatesolverbathstate(region.solver, region.control, region.setup);
  surface::solverregion2d::getinivelregion(region);
}

// Starts anew from the levels of the internal cells; boundary cells take that of the cell beside them.
inline void start(solverregiontype& region, const std::vector<double>& levels)
{
  surface::Array1<double> all(region.geom2d.gridgeom.m);
  for (int j = 1; j <= all.size(); ++j) {
    const int inner = region.geom2d.bdrygeom.cellbdryicell(j);
    all(j) = levels[(inner > 0 ? inner : j) - 1];
  }
  start(region, all);
}

// Makes the region dry, with closed edges. Cells keep their numbers, counted from 1.
inline void build(solverregiontype& region, meshes::hostarrays mesh, const tables::hostarrays& rows,
                  double theta = 1, double tolerance = 1.0e-5)
{
  surface::solverregion2d::allocatesolverregion(region);
  surface::gridgeometry::countfromone(mesh.views());
  surface::geometry2d::initgeometry2d(region.geom2d, mesh.views(), region.name);
  tables::build(region.geom2d.bathygeom, region.geom2d.gridgeom, region.geom2d.bdrygeom, rows);
  surface::solverregion2d::initregionsolver(region, region.idx);

  surface::solvercontroltype& control = region.control;
  surface::solvercontrol::initsolvercontrolcn(control, theta);
  surface::solvercontrol::initsolvercontrolusepartialgrid(control, false);
  surface::solvercontrol::initsolvercontroltolinnerresmaxconv(control, tolerance);
  surface::solvercontrol::initsolvercontroltoloutercormaxconv(control, tolerance);
  start(region, region.geom2d.bathygeom.cellz);
}

// A region of its own with flat beds, one for each internal cell.
inline std::unique_ptr<solverregiontype> flat(const meshes::hostarrays& mesh, const std::vector<double>& beds,
                                              double theta = 1, double manning = 0.03)
{
  auto region = std::make_unique<solverregiontype>();
  region->name = "Elm Creek";
  build(*region, mesh, tables::flat(mesh, beds, manning), theta);
  return region;
}

// Time steps of dt seconds.
inline void step(solverregiontype& region, double dt, int steps = 1)
{
  for (int i = 1; i <= steps; ++i) {
    surface::solvercontrol::initsolvercontroldt(region.control, dt);
    surface::solverregion2d::solveregion(region);
    surface::solvercontrol::initsolvercontrolinittype(region.control, surface::solvercontrol::nextstep);
  }
}

// Water that comes into an internal cell from now on, ft3/s.
inline void inflow(solverregiontype& region, int cell, double flow)
{
  surface::hydraulicsetup::gethydraulicsintbdryflow(region.setup)(cell) = -flow;
}

// The boundary cell nearest to a point.
inline int edgecell(const solverregiontype& region, double x, double y)
{
  const surface::gridgeomtype& gridgeom = region.geom2d.gridgeom;
  int nearest = 0;
  double least = std::numeric_limits<double>::infinity();
  for (int j = gridgeom.mi + 1; j <= gridgeom.m; ++j) {
    const double distance = std::hypot(gridgeom.cellx(j) - x, gridgeom.celly(j) - y);
    if (distance < least) {
      least = distance;
      nearest = j;
    }
  }
  return nearest;
}

} // namespace regions
