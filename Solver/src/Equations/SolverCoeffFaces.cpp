/*
 * Sets up the record that the equation sets share, gives the outflow boundaries their levels, and
 * derives velocities, shear and the push of gravity from the state of the faces. initcoeffdata
 * comes first, since all else reads the links and the face state that it puts into the record.
 * computefaceuv then turns normal velocities into vectors on both sides of each face, and
 * computenodeuv takes those on to the nodes. Shear and the gravity term give 0 at a face whose
 * hydraulic radius is no more than dryhydraulicradius.
 */
#include "Solver/src/Equations/SolverCoeffFaces.h"

#include "Common/src/Loops.h"
#include "Solver/src/Operators/NodeInterp.h"

#include <cmath>

namespace surface::solvercoeff {

void initcoeffdata(coeffdatatype& coeffdata, geom2dtype& geom2d, const bathstatetype& cellbathstate,
                   bool keepsconveyances, View1<const double> facegradhn, View1<const double> facegradht)
{
  const gridgeomtype& gridgeom = geom2d.gridgeom;
  const bdrygeomtype& bdrygeom = geom2d.bdrygeom;
  faceinterp::initinterpfaces(coeffdata.velfaceinterp, gridgeom);
  gridbathstate::initbathstatefaces(coeffdata.facebathstate, geom2d.bathygeom, gridgeom.e, keepsconveyances,
                                    keepsconveyances);
  ratingcurvestate::initratcstate(coeffdata.rcstate, geom2d.ratingcurves);
  facegradient::initfacegrad(coeffdata.facegrad, gridgeom, bdrygeom, geom2d.gridnormaltol, false,
                             &coeffdata.velfaceinterp);
  // This one keeps the addresses of facebathstate and facegrad, which lie inside coeffdata. After
  // this call the record must not move in memory, or the friction of mud would read the old place.
  solvercoeffnn::initcoeffdatann(coeffdata.coeffdatann, gridgeom, geom2d.bathygeom, cellbathstate,
                                 coeffdata.facebathstate, coeffdata.facegrad, bdrygeom.isnodebdry, facegradhn,
                                 facegradht);
  // Both are sized for the boundary cells too, because imposeboundarylevels reads velocityhead by
  // the number of a boundary cell.
  coeffdata.outletrate.allocate(gridgeom.m);
  coeffdata.velocityhead.allocate(gridgeom.m);
  coeffdata.gridgeom = &gridgeom;
  coeffdata.cellbathstate = &cellbathstate;
  coeffdata.bdrycellfromface = bdrygeom.bdrycellfromface;
  coeffdata.facefrombdrycell = bdrygeom.facefrombdrycell;
  coeffdata.isnodebdry = bdrygeom.isnodebdry;
}

void deallocatecoeffdata(coeffdatatype& coeffdata, bool inclhardpntrs)
{
  // It points into facebathstate and facegrad, so its links go before what they point to.
  solvercoeffnn::deallocatecoeffdatann(coeffdata.coeffdatann);
  faceinterp::deallocateinterpfaces(coeffdata.velfaceinterp, inclhardpntrs);
  gridbathstate::deallocatebathstate(coeffdata.facebathstate);
  ratingcurvestate::deallocateratcstate(coeffdata.rcstate);
  facegradient::deallocatefacegrad(coeffdata.facegrad, true, inclhardpntrs);
  coeffdata.outletrate.release();
  coeffdata.velocityhead.release();
  coeffdata.gridgeom = nullptr;
  coeffdata.bdrycellfromface = {};
  coeffdata.facefrombdrycell = {};
  coeffdata.isnodebdry = {};
}

void imposeboundarylevels(coeffdatatype& coeffdata, hydraulicsetuptype& setup, View1<double> cellh,
                          View1<const double> cellz, View1<const double> lastfaceflow)
{
  bathstatetype& state = coeffdata.facebathstate;
  hydraulicsetup::overridehydraulicsbdryh(setup, state, cellh, cellz);
  for (const int b : setup.cellextbdryhcell) {
    const int k = coeffdata.facefrombdrycell(b);
    // A positive flow leaves the mesh. The negated comparison also takes a flow that is not a
    // number for no outflow.
    if (!lastfaceflow.empty() && !(lastfaceflow(k) > 0)) {
      setup.cellinih(b) = cellh(b); // where the first iteration left the critical level
      continue;
    }
    const double height = heightbefore(coeffdata, cellh, coeffdata.gridgeom->facelcell(k), k);
    // With the invert at 100 ft, water 3 ft above it and a velocity head of 0.6 ft, the edge depth
    // is 3.6 * 2 / 3 = 2.4 ft, and a stage of 101 ft is raised to 102.4 ft.
    const double critical = state.bathy->facez(k) + edgedepth(height, coeffdata.velocityhead(b));
    // Nothing is raised for a dry cell, nor where the stage already stands at or above the
    // critical level.
    if (!(height > 0 && critical > cellh(b))) continue;
    cellh(b) = critical;
    // The state of the face has to follow the raised level, or its area would still belong to the
    // lower stage.
    gridbathstate::setbathfacewsel(state, critical, k);
  }
}

void computefaceuv(const coeffdatatype& coeffdata, View1<const double> facevel, View2<double> faceulr,
                   View2<double> facevlr, bool useprt, const gridprtgeomtype* prtgrid)
{
  faceinterp::computeinterpwetfaces(coeffdata.velfaceinterp, *coeffdata.gridgeom,
                                    coeffdata.facebathstate.faceareastate, coeffdata.bdrycellfromface,
                                    facevel, faceulr, facevlr, useprt, prtgrid);
}

void computenodeuv(const coeffdatatype& coeffdata, View2<const double> faceulr, View2<const double> facevlr,
                   View2<double> nodeu, View2<double> nodev, bool useprt, const gridprtgeomtype* prtgrid)
{
  nodeinterp::computeinterpwetnodes(*coeffdata.gridgeom, coeffdata.facebathstate.faceareastate,
                                    coeffdata.isnodebdry, faceulr, facevlr, nodeu, nodev, useprt, prtgrid);
}

void computefaceshear(const coeffdatatype& coeffdata, double grav, View1<const double> facevelmag,
                      View1<const double> facevel, View1<const double> waterdensity, View1<double> faceshear)
{
  const bathstatetype& state = coeffdata.facebathstate;
  foreachitem(coeffdata.gridgeom->e, [&](int k) {
    computefaceshearface(grav, waterdensity(std::min(k, waterdensity.size())), state.facemanningstate,
                         state.facehydradstate, facevelmag, facevel, faceshear, k);
  });
}

double computefaceshearface(double grav, double waterdensity, View1<const double> facemanning,
                            View1<const double> facehydrad, View1<const double> facevelmag,
                            View1<const double> facevel, View1<double> faceshear, int k)
{
  if (!(facehydrad(k) > dryhydraulicradius)) return faceshear(k) = 0;
  // A grav of 32, a roughness of 0.03 and a radius of 8 give 32 * 0.0009 / 2 = 0.0144. The shear
  // takes the magnitude once and the signed velocity once, so it points the way of the flow.
  const double friction = grav * facemanning(k) * facemanning(k) / std::cbrt(facehydrad(k));
  return faceshear(k) = waterdensity * friction * facevelmag(k) * facevel(k);
}

void computefacepresgradterm(const coeffdatatype& coeffdata, const solvercontroltype& control,
                             const hydraulicsetuptype& setup, View1<const double> cellh, View1<float> term)
{
  const gridgeomtype& gridgeom = *coeffdata.gridgeom;
  foreachitem(gridgeom.e, [&](int k) {
    const int left = gridgeom.facelcell(k), right = gridgeom.facercell(k);
    // The step between the cells is weighted between the start of the time step and now. It is
    // positive where the water stands higher on the right.
    const double difference = control.gravdtcncomplement * (setup.cellinih(right) - setup.cellinih(left)) +
                              control.gravdtcn * (cellh(right) - cellh(left));
    term(k) = iswet(coeffdata.facebathstate, k) ? float(difference * gridgeom.facedistcentinv(k)) : 0;
  });
}

} // namespace surface::solvercoeff
