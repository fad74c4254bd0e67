// Closed cells whose water is set by hand, for the processes that work cell by cell.
#pragma once

#include "Sediment/src/Processes/SedCoeffDataExchangeResults.h"
#include "Sediment/src/Processes/SedCoeffDataStep.h"
#include "tests/Sediment/Terrain/Terrains.h"

namespace pools {

using namespace terrains;

// Cells of 300 ft2 in a row, whose beds have three steps of 100 ft2. Not yet checked.
inline std::unique_ptr<sediment::basin> build(const sediment::options& given, int cells = 1)
{
  const meshes::hostarrays mesh = meshes::rectangle(cells, 1, 30, 10);
  const auto cell = [](int) { return cellrows{{0, 0}, {1, 100}, {2, 300}}; };
  const auto face = [](int) { return facerows{{0, 0, 0, 0.03}, {10, 100, 10, 0.03}}; };
  auto basin = sediment::build(flowover(mesh, cell, face), given);
  watermodule::setwaterdensityconst_d(basin->flow->solver.cellwater, 1.94);
  basin->flow->solver.cellwater.viscosity.fill(1.2937e-5);
  return basin;
}

struct water {
  double wetarea = 300, depth = 1, vel = 0.5, shear = 0.1;
};

// A step of 10 s begins with this water in every cell, and all faces 2 ft deep.
inline void fill(sediment::basin& basin, water given = {})
{
  solverenginetype& flow = basin.flow->solver;
  sedcoeffdatatype& coeff = basin.coeff;
  sedhydrotype& hydro = coeff.sedhydro;
  flow.cellareawet.fill(given.wetarea);
  flow.cellbathstate.cellvolstate.fill(given.wetarea * given.depth);
  coeff.facebathstate->faceareastate.fill(20);
  coeff.facebathstate->facehydradstate.fill(2);
  hydro.celldepth.fill(given.depth);
  hydro.cellhydrad.fill(given.depth);
  hydro.cellvm.fill(given.vel);
  hydro.cellbedsheartotal.fill(given.shear);
  hydro.cellbedshearskin.fill(given.shear);
  basin.control.dtmorphinv = 0.1;
  coeff.uptodatecellfracsus = coeff.uptodatefacefracsus = coeff.uptodatebedloadvel = false;
  sedhydromodule::preprocesssedhydro(hydro);
  sedbathymodule::preprocesssedbathy(basin.bathy);
  sedcoeffdatamodule::computesedcoeffdataactive(coeff);
}

inline void setfallvelocity(sediment::basin& basin, double velocity)
{
  basin.coeff.fallvelgrain.fill(velocity);
  basin.coeff.fallvel.fill(velocity);
}

inline Array2<double>& concentrations(sediment::basin& basin)
{
  return basin.setup.transetuptot.cellstateini;
}

// To the seven digits that the expected values have.
inline void expectclose(double value, double expected, double share = 1e-6)
{
  EXPECT_NEAR(value, expected, share * std::abs(expected));
}

} // namespace pools
