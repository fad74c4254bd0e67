/*
 * Holds the record behind the friction of mud and debris: its links to the mesh and face state,
 * its arrays, and the slopes of the bed at the faces. initcoeffdatann only stores links, and
 * allocatecoeffdatann needs the one to the mesh before it can size anything. The bed slopes are
 * computed for the faces asked for and then corrected in place near the boundary. The two limiters
 * combine a pair of slopes into one and share no state with the rest.
 */
#include "Solver/src/Equations/SolverCoeffNn.h"

#include "Solver/src/Mesh/FaceLoops.h"

#include <cmath>

namespace surface::solvercoeffnn {

namespace {

// allocatecoeffdatann sizes just what these lists name, so a new array of the record has to join
// the one that fits its length.
constexpr Array1<double> coeffdatanntype::*cellarrays[] = {
    &coeffdatanntype::cellconcvol, &coeffdatanntype::cellmixdensity, &coeffdatanntype::cellgraindensity,
    &coeffdatanntype::cellgraindiam};
constexpr Array1<double> coeffdatanntype::*facearrays[] = {
    &coeffdatanntype::facestresstotal, &coeffdatanntype::facestressyield,
    &coeffdatanntype::facestressvisc,  &coeffdatanntype::facestressturb,
    &coeffdatanntype::facestressdisp,  &coeffdatanntype::facestrainrate,
    &coeffdatanntype::faceconcvol,     &coeffdatanntype::facegraindensity,
    &coeffdatanntype::facegraindiam,   &coeffdatanntype::facewetdensity,
    &coeffdatanntype::facedzbdt,       &coeffdatanntype::facemixdensity,
    &coeffdatanntype::facemixdynvisc,  &coeffdatanntype::faceconsistencyfactor,
    &coeffdatanntype::facefriccoeffnn, &coeffdatanntype::facegradzn,
    &coeffdatanntype::facegradzt,      &coeffdatanntype::faceslopez};
// These hold cosines, and 1 is that of a level slope.
constexpr Array1<double> coeffdatanntype::*cosinearrays[] = {&coeffdatanntype::facecosslopehz,
                                                             &coeffdatanntype::facecosslopevel,
                                                             &coeffdatanntype::facebedslopecoeffinv};
constexpr Array1<double> coeffdatanntype::*surfacearrays[] = {&coeffdatanntype::facedhdn,
                                                              &coeffdatanntype::facedhdt};

} // namespace

void initcoeffdatann(coeffdatanntype& coeffdatann, const gridgeomtype& gridgeom, const bathymetry& bathy,
                     const bathstatetype& cellbathstate, bathstatetype& facebathstate,
                     const facegradtype& facegrad, View1<const std::uint8_t> isnodebdry,
                     View1<const double> facegradhn, View1<const double> facegradht)
{
  coeffdatann.gridgeom = &gridgeom;
  coeffdatann.bathy = &bathy;
  coeffdatann.cellbathstate = &cellbathstate;
  coeffdatann.facebathstate = &facebathstate;
  coeffdatann.facegrad = &facegrad;
  coeffdatann.isnodebdry = isnodebdry;
  coeffdatann.facegradhn = facegradhn;
  coeffdatann.facegradht = facegradht;
}

void allocatecoeffdatann(coeffdatanntype& coeffdatann, bool allocgradh)
{
  const gridgeomtype& gridgeom = *coeffdatann.gridgeom;
  // On a mesh with the same counts nothing is touched, so allocgradh matters only when the arrays
  // are sized anew.
  if (coeffdatann.numfaces == gridgeom.e && coeffdatann.numcells == gridgeom.m &&
      coeffdatann.numcellsint == gridgeom.mi)
    return;
  coeffdatann.numcells = gridgeom.m;
  coeffdatann.numcellsint = gridgeom.mi;
  coeffdatann.numfaces = gridgeom.e;
  for (const auto array : cellarrays) (coeffdatann.*array).allocate(gridgeom.m);
  for (const auto array : facearrays) (coeffdatann.*array).allocate(gridgeom.e);
  for (const auto array : cosinearrays) (coeffdatann.*array).allocate(gridgeom.e, 1);
  for (const auto array : surfacearrays)
    if (allocgradh)
      (coeffdatann.*array).allocate(gridgeom.e);
    else
      (coeffdatann.*array).release();
}

// The fresh record has lost its links as well and has 0 faces, so it needs initcoeffdatann before
// it can be allocated again.
void deallocatecoeffdatann(coeffdatanntype& coeffdatann) { coeffdatann = coeffdatanntype(); }

void computecoeffnnbedslopes(coeffdatanntype& coeffdatann, bool useprt, const gridprtgeomtype* prtgrid)
{
  // The raw slopes must be there first, since computecoeffnnbedslopeface changes them where they
  // stand.
  facegradient::computefacegradauxall(*coeffdatann.facegrad, coeffdatann.bathy->cellz, coeffdatann.facegradzn,
                                      coeffdatann.facegradzt, useprt, prtgrid);
  foreachface(*coeffdatann.gridgeom, useprt, prtgrid,
              [&](int k) { computecoeffnnbedslopeface(coeffdatann, k); });
}

void computecoeffnnbedslopeface(coeffdatanntype& coeffdatann, int k)
{
  const gridgeomtype& gridgeom = *coeffdatann.gridgeom;
  double &normal = coeffdatann.facegradzn(k), &tangential = coeffdatann.facegradzt(k);
  const bool boundary = gridgeom.facercell(k) > gridgeom.mi;
  if (boundary) normal = 0;
  // Slopes of 0.3 along the normal and 0.4 along the face make 0.5 inside the mesh, but 0.3 once
  // either end node lies on the boundary.
  if (boundary || coeffdatann.isnodebdry(gridgeom.facetnode(k)) ||
      coeffdatann.isnodebdry(gridgeom.facehnode(k))) {
    tangential = 0;
    coeffdatann.faceslopez(k) = normal;
  } else
    coeffdatann.faceslopez(k) = std::sqrt(normal * normal + tangential * tangential);
  // A slope of 0.75 along the normal gives 1 / 1.25 = 0.8.
  coeffdatann.facebedslopecoeffinv(k) = 1 / std::sqrt(normal * normal + 1);
}

double computeslopelimiterminmod(double s1, double s2)
{
  if (s1 * s2 < 0) return 0;
  // Slopes of -0.02 and -0.05 give -0.02: the size comes from the smaller, the sign from s1, which
  // both share here.
  const double size = std::fmin(std::abs(s1), std::abs(s2));
  return s1 < 0 ? -size : size;
}

double computeslopelimitervanleer(double s1, double s2)
{
  // Slopes of 0.02 and 0.06 give 0.0024 / 0.08 = 0.03. The threshold also keeps the sum from being
  // 0, as a positive product means that neither slope is 0 and both have the same sign.
  return s1 * s2 < 1.0e-20 ? 0 : 2 * s1 * s2 / (s1 + s2);
}

} // namespace surface::solvercoeffnn
