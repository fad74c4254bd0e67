/*
 * Computes the Courant numbers of faces and internal cells on demand and keeps them in the engine.
 * A flag for each array lets repeated requests return at once, so it has to be cleared whenever
 * the velocities, flows or volumes change. Each postprocess function first brings the results it
 * reads up to date, then fills its array.
 */
#include "Solver/src/Results/SolverEngineCourant.h"

#include "Common/src/Loops.h"
#include "Solver/src/Engine/SolverEngine.h"

#include <cmath>

namespace surface::solverengine {

void postprocessfacecourant(solverenginetype& engine, const solvercontroltype& control,
                            const hydraulicsetuptype& setup)
{
  if (engine.uptodatefacecourant) return;
  postprocessfacevel(engine, control, setup);
  const gridgeomtype& gridgeom = *engine.gridgeom;
  // The diffusion wave knows no velocity at the start of the step; shallow water takes the mean of both.
  const bool hasinivel = engine.solvertype > solvercontrol::diffusionwave;
  foreachitem(gridgeom.e, [&](int k) {
    const double velocity = hasinivel ? 0.5 * (engine.facevel(k) + setup.faceinivel(k)) : engine.facevel(k);
    // With 3 ft/s now and 1 ft/s at the start, a step of 10 s and cells 100 ft apart, this is 2 *
    // 10 * 0.01 = 0.2.
    engine.facecourant(k) = std::abs(velocity) * control.dt * gridgeom.facedistcentinv(k);
  });
  engine.uptodatefacecourant = true;
}

void postprocesscellcourant(solverenginetype& engine, const solvercontroltype& control,
                            const hydraulicsetuptype& setup)
{
  if (engine.uptodatecellcourant) return;
  postprocessfaceflow(engine, control, setup);
  updatesolvercellstate(engine);
  foreachitem(engine.gridgeom->mi, [&](int j) {
    engine.cellcourant(j) = computecellcourantcell(*engine.gridgeom, control.dt, getcellvolume(engine, j),
                                                   engine.cellinivol(j), engine.faceflow, j);
  });
  engine.uptodatecellcourant = true;
}

double computecellcourantcell(const gridgeomtype& gridgeom, double dt, double cellvol, double cellinivol,
                              View1<const double> faceflow, int j)
{
  const auto faces = gridgeometry::getccwfacesaroundcell(gridgeom, j);
  const auto orientations = gridgeometry::getccwfaceoriensaroundcell(gridgeom, j);
  double outflow = 0;
  // Orientation times flow is positive where water leaves, and inflow counts as 0: products of 30,
  // -50 and 10 ft3/s give 40.
  for (int i = 1; i <= faces.size(); ++i) outflow += atleast(orientations(i) * faceflow(faces(i)), 0.0);
  // Over 5 s those 40 ft3/s make 200 ft3; with volumes of 400 and 100 ft3 the larger one counts,
  // and the result is 0.5. The floor of 1e-7 ft3 keeps a dry cell from dividing by 0.
  return atmost(outflow * dt / atleast(atleast(cellvol, cellinivol), 1.0e-7), 100.0);
}

} // namespace surface::solverengine
