// Regions under any equation set, and what tests of their flows do with them.
#pragma once

#include "tests/support/Regions.h"

#include <functional>

namespace flows {

using namespace surface;
using region = std::unique_ptr<solverregiontype>;
using field = std::function<double(double x, double y)>;

inline constexpr int lagrangian = solvercontrol::shallowwaterlagrangian;
inline constexpr int eulerian = solvercontrol::shallowwatereulerian;
inline constexpr int bothsets[] = {lagrangian, eulerian};
inline constexpr double nofriction = 1.0e-6; // Manning's n

inline field everywhere(double value)
{
  return [value](double, double) { return value; };
}

// At the points of the internal cells.
inline std::vector<double> sample(const meshes::hostarrays& mesh, const field& values)
{
  std::vector<double> result;
  for (int j = 0; j < mesh.numcellsint; ++j)
    result.push_back(values(mesh.cellcoord[2 * j], mesh.cellcoord[2 * j + 1]));
  return result;
}

struct basin {
  meshes::hostarrays mesh;
  field bed = everywhere(0);
  field level = nullptr; // dry without one, and where it lies below the bed
  double manning = 0.03;
  double theta = 1;
  double tolerance = 1.0e-5;
};

inline region make(int set, const basin& given, const tables::hostarrays& rows)
{
  auto made = std::make_unique<solverregiontype>();
  made->name = "Elm Creek";
  solvercontrol::initsolvercontrolsolvertype(made->control, set);
  regions::build(*made, given.mesh, rows, given.theta, given.tolerance);
  if (given.level) {
    const auto wet = [&](double x, double y) { return std::max(given.bed(x, y), given.level(x, y)); };
    regions::start(*made, sample(given.mesh, wet));
  }
  return made;
}

inline region make(int set, const basin& given)
{
  return make(set, given, tables::flat(given.mesh, sample(given.mesh, given.bed), given.manning));
}

// The boundary cells of the edge at x, between two values of y.
inline Array1<int> edge(const solverregiontype& of, double x, double ylow = -1e30, double yhigh = 1e30)
{
  const gridgeomtype& gridgeom = of.geom2d.gridgeom;
  Array1<int> cells;
  for (int j = gridgeom.mi + 1; j <= gridgeom.m; ++j)
    if (gridgeom.cellx(j) == x && gridgeom.celly(j) > ylow && gridgeom.celly(j) < yhigh)
      cells.resize(cells.size() + 1, j);
  return cells;
}

// Through each of the cells, ft3/s.
inline void letin(solverregiontype& of, const Array1<int>& cells, double flow)
{
  hydraulicsetup::sethydraulicsextbdryflow(of.setup, cells);
  of.setup.cellextbdryflowval.fill(-flow);
}

inline void normaldepth(solverregiontype& of, const Array1<int>& cells, double slope)
{
  hydraulicsetup::sethydraulicsextbdryfgrad(of.setup, cells);
  of.setup.cellextbdryfgradval.fill(-slope);
}

inline double depth(const solverregiontype& of, int j) { return of.solver.cellh(j) - of.solver.cellz(j); }

inline double fastest(const solverregiontype& of)
{
  double speed = 0;
  for (const double velocity : of.solver.facevel)
    if (!(std::abs(velocity) <= speed)) speed = std::abs(velocity);
  return speed;
}

// Keeps account of the water from step to step, as the results tell it.
struct ledger {
  solverregiontype& of;
  double volume = solverengine::getvolume(of.solver); // what there should be, ft3
  double inflow = 0;
  double worstcell = 0; // the greatest change of a cell in a step that its flows don't explain, ft
  int bestused = 0;     // steps that went back to an earlier outer iteration

  void step(double dt, int steps = 1)
  {
    for (int i = 1; i <= steps; ++i) {
      regions::step(of, dt);
      book(dt);
    }
  }
  double missing() const { return std::abs(volume - solverengine::getvolume(of.solver)); }

private:
  void book(double dt)
  {
    const gridgeomtype& gridgeom = of.geom2d.gridgeom;
    solverenginetype& engine = of.solver;
    Array1<double> out(gridgeom.m);
    solverregion2d::postprocessregionbcvol(of, out);
    solverengine::postprocessfaceflow(engine, of.control, of.setup);
    for (int j = 1; j <= gridgeom.mi; ++j) {
      out(j) += dt * of.setup.cellintbdryflow(j) + engine.cellvolimbalance(j);
      double gain = solverengine::getcellvolume(engine, j) - engine.cellinivol(j) + out(j);
      for (const int k : gridgeometry::getccwfacesaroundcell(gridgeom, j))
        gain += (gridgeom.facelcell(k) == j ? dt : -dt) * engine.faceflow(k);
      worstcell = std::max(std::abs(gain) / gridgeom.cellbatha(j), worstcell);
    }
    for (const double left : out) {
      volume -= left;
      inflow += std::max(-left, 0.0);
    }
    bestused += of.convergence.bestsolused && of.convergence.maxiterdiverge;
  }
};

} // namespace flows
