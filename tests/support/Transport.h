// One transport system for tests, on volumes and flows that the test gives.
#pragma once

#include "Solver/src/Setup/Geometry2d.h"
#include "Solver/src/Setup/HydraulicSetup.h"
#include "Transport/src/Assembly/TranCoeffDataBoundaries.h"
#include "Transport/src/Assembly/TranCoeffDataRows.h"
#include "Transport/src/Engine/TranEngine.h"
#include "Transport/src/Settings/TranControl.h"
#include "Transport/src/Settings/TranConv.h"
#include "Transport/src/Setup/TranSetup.h"
#include "tests/support/Meshes.h"

#include <gtest/gtest.h>

#include <cmath>
#include <vector>

namespace surface::transports {

// Backward Euler and upwind, with one outer iteration, steps of 10 s and no bounds. Cells hold 100 ft3, faces
// have an area of 1 ft2, nothing flows and all edges are closed.
struct System {
  geom2dtype geom2d;
  const gridgeomtype& mesh = geom2d.gridgeom;
  hydraulicsetuptype flowsetup;
  Array1<double> startvolumes, volumes, flows, areas;

  trancontroltype control;
  transetuptype setup;
  tranconvtype conv;
  trancoeffdatatype data;
  tranenginetype engine;
  int iteration = 0;

  explicit System(meshes::hostarrays arrays, int numstates = 1, int normalgradient = 1)
  {
    gridgeometry::countfromone(arrays.views());
    EXPECT_TRUE(geometry2d::initgeometry2d(geom2d, arrays.views(), "Elm Creek"));
    flowsetup.cellbdrytype.allocate(mesh.m, hydraulicsetup::closedcell);
    flowsetup.cellbdrytype.view().part(1, mesh.mi).fill(hydraulicsetup::innercell);
    flowsetup.cellbdryidx.allocate(mesh.m);
    startvolumes = volumes = Array1<double>(mesh.mi, 100);
    flows.allocate(mesh.e);
    areas.allocate(mesh.e, 1);

    transportcontrol::inittrancontrol(control, numstates, 10, 1, 1, 1, 1e-14, 1e-14, 1, 2, false, 0, 0, 2,
                                      normalgradient, 1);
    transportsetup::inittransetup(setup, flowsetup, geom2d.bdrygeom.iscellbdry, mesh.m, mesh.mi, mesh.e,
                                  numstates);
    transportconvergence::inittranconv(conv, control, 1, "Elm Creek", Array1<std::string>(numstates, "Clay"),
                                       mesh.m, mesh.mi, iteration);
    transportcoeffdata::inittrancoeffdata(data, control, geom2d, numstates);
    transportcoeffdata::linktrancoeffdata(data, geom2d, startvolumes, volumes, flows, areas);
    transportengine::inittranengine2d(engine, control, "Elm Creek", 1, geom2d);
  }

  // The linear solver that a host gets.
  void solveashost()
  {
    using namespace slscontrolmodule;
    constexpr double tolerance = 1.94e-9;
    setslscontrolmatrixsolvername(control.slscontrol, "FGMRES");
    setslscontrolpreconditionername(control.slscontrol, "SOR");
    setslscontrolsoriterationsmax(control.slscontrol, int(1.2 * std::pow(mesh.mi, 0.21)) + 1);
    setslscontroliterationsmininner(control.slscontrol, int(0.22 * std::pow(mesh.mi, 0.25)) + 1);
    setslscontroliterationsmaxinner(control.slscontrol, int(0.2 * std::pow(mesh.mi, 0.38)) + 5);
    setslscontrolresidualrmstolerance(control.slscontrol, tolerance * 1e-8);
    setslscontrolresidualrmsrelativechange(control.slscontrol, tolerance * 1e-10);
    setslscontrolresidualrmsdivergence(control.slscontrol, tolerance * 10);
  }

  void diffuse(double coefficient)
  {
    transportcontrol::settrancontroldiffcalc(control, true);
    transportcoeffdata::settrancoeffdatafacediffcoeffconst(data, coefficient);
  }

  // The flow through each face is the rise of stream(x, y) along it, so that no cell gains or loses water.
  void flowalong(const auto& stream)
  {
    const auto at = [&](int node) { return stream(mesh.nodex(node), mesh.nodey(node)); };
    for (int k = 1; k <= mesh.e; ++k) {
      const int tail = mesh.facetnode(k), head = mesh.facehnode(k);
      const double turn = mesh.facenormx(k) * (mesh.nodey(head) - mesh.nodey(tail)) -
                          mesh.facenormy(k) * (mesh.nodex(head) - mesh.nodex(tail));
      flows(k) = (turn > 0 ? 1 : -1) * (at(head) - at(tail));
    }
  }
  // So much for each foot of width.
  void floweast(double flow)
  {
    flowalong([&](double, double y) { return flow * y; });
  }

  // The boundary cells on the side that this direction points to.
  Array1<int> edge(double x, double y = 0) const
  {
    Array1<int> cells(0);
    for (int j = mesh.mi + 1; j <= mesh.m; ++j)
      if (x * mesh.facenormx(face(j)) + y * mesh.facenormy(face(j)) > 0.99) cells.resize(cells.size() + 1, j);
    return cells;
  }
  int west() const { return edge(-1)(1); }
  int east() const { return edge(1)(1); }
  int face(int boundarycell) const { return geom2d.bdrygeom.facefrombdrycell(boundarycell); }
  int face(int cell, int other) const { return gridgeometry::getfacenexttocells(mesh, cell, other); }
  // As the flow would; the check then makes equilibrium boundaries of them.
  void openeastandwest()
  {
    for (const double side : {-1, 1})
      for (const int j : edge(side)) flowsetup.cellbdrytype(j) = hydraulicsetup::stagecell;
  }

  void start(const std::vector<double>& states, int s = 1)
  {
    std::copy(states.begin(), states.end(), setup.cellstateini.column(s).begin());
    control.inittype = transportcontrol::firststep;
  }

  void step()
  {
    transportcontrol::checktrancontrol(control);
    transportsetup::checktransetup(setup);
    transportconvergence::checktranconv(conv, control);

    transportengine::preprocestranengineini(engine, control, setup);
    transportcoeffdata::preprocesstrancoeffdataini(data, control);
    transportcoeffdata::preprocesstrancoeffdata(data, control, setup);
    transportcoeffdata::precoefftrancoeffdata(data, control, setup);
    transportcoeffdata::computetranmatrix(data, control, setup, engine.coeff);
    transportengine::preparetranenginematrix(engine, control);
    transportconvergence::resettranconv(conv, control, engine.cellstate);
    for (iteration = 0; conv.statusouterall == transportconvergence::outeriterating;) {
      ++iteration;
      transportengine::updatetranenginematrixrhs(engine, data, control, setup);
      transportengine::solvetranenginematrix(engine, conv, control);
      transportconvergence::computetranconv(conv, control, engine.cellstate, data.cellvol);
    }
    transportcoeffdata::postprocesstran(data, control, setup, engine.cellstate);
    control.inittype = transportcontrol::nextstep;
  }

  std::vector<double> states(int s = 1) const
  {
    const double* first = engine.cellstate.column(s).begin();
    return {first, first + mesh.mi};
  }
  double mass(int s = 1) const
  {
    double sum = 0;
    for (int j = 1; j <= mesh.mi; ++j) sum += volumes(j) * engine.cellstate(j, s);
    return sum;
  }
  // Out of the region, through one boundary cell or through all.
  double reported(int boundarycell = 0, int s = 1) const
  {
    Array2<double> fluxes(mesh.m, control.numstates);
    transportcoeffdata::postprocestranbdrycellflux(data, control, setup, engine.cellstate, fluxes);
    double sum = 0;
    for (const double flux : fluxes.column(s)) sum += flux;
    return boundarycell ? fluxes(boundarycell, s) : sum;
  }
  void expectstates(const std::vector<double>& expected, double tolerance = 1e-6, int s = 1) const
  {
    for (int j = 1; j <= int(expected.size()); ++j)
      EXPECT_NEAR(engine.cellstate(j, s), expected[j - 1], tolerance) << "cell " << j;
  }
};

// Cells of 1 ft in a row from west to east, open at both ends, with a flow of 4 ft3/s.
struct Channel : System {
  explicit Channel(int cells, int numstates = 1) : Channel(meshes::rectangle(cells, 1), numstates) {}
  explicit Channel(meshes::hostarrays arrays, int numstates = 1) : System(std::move(arrays), numstates)
  {
    openeastandwest();
    floweast(4);
  }
};

// What the action writes to standard output.
inline std::string output(const auto& action)
{
  testing::internal::CaptureStdout();
  action();
  return testing::internal::GetCapturedStdout();
}

} // namespace surface::transports
