/*
 * Computes how turbulence spreads horizontal momentum, and leaves it as an acceleration along the
 * face normals or as Laplacians at faces and nodes. preprocessturbulence drives a step: velocity
 * gradients where needed, then the viscosities of the faces, then Laplacians in a conservative or
 * a non-conservative form. The conservative form sends fluxes through the faces, sums them in the
 * cells and averages the sums back to the faces, with the viscosity already inside; the other
 * multiplies by the viscosity at the end. The state lives in turbulencetype, which initturbulence
 * must fill first.
 */
#include "Solver/src/Equations/Turbulence.h"

#include "Solver/src/Mesh/FaceLoops.h"
#include "Solver/src/Operators/GridGradient.h"
#include "Solver/src/Operators/NodeInterp.h"
#include "Solver/src/Setup/SolverControl.h"

#include <cmath>

namespace surface::turbulence {

namespace {

constexpr double shallowest = 0.001;         // ft; less water doesn't mix
// Caps the division by depth at a factor of 100. Faces with 0.001 to 0.01 ft of water do mix, but
// are divided by 0.01.
constexpr double leastdivisor = 0.01;        // ft, of a depth
// The same limit decides in preprocessturbulence whether the gradients are computed and in
// computeturbeddyvislt whether they are read, so the two tests have to agree.
constexpr double leastsmagorinsky = 1.0e-20; // a smaller coefficient is none

bool isinner(const turbulencetype& turb, int k) { return turb.bdrycellfromface(k) < 1; }

bool mixes(const turbulencetype& turb, View1<const double> facehbar, int k)
{
  return !(facehbar(k) < shallowest) && isinner(turb, k);
}

// Each cell weighs by its own share of the distance; a boundary cell has no value.
double atface(const gridgeomtype& gridgeom, View1<const double> cellvalues, int k)
{
  const int left = gridgeom.facelcell(k), right = gridgeom.facercell(k);
  // The gradient arrays end at mi, so a right cell beyond it would be read past the end. The left
  // cell is taken to be internal.
  if (right > gridgeom.mi) return cellvalues(left);
  return gridgeom.facealpha(1, k) * cellvalues(left) + gridgeom.facealpha(2, k) * cellvalues(right);
}

double strainrate(const turbulencetype& turb, int k)
{
  const gridgeomtype& gridgeom = *turb.gridgeom;
  const double ux = atface(gridgeom, turb.cellugradx, k), vy = atface(gridgeom, turb.cellvgrady, k);
  const double shear = atface(gridgeom, turb.cellugrady, k) + atface(gridgeom, turb.cellvgradx, k);
  // Magnitude of the strain rate: ux = 1 and vy = -1 without shear give sqrt(2 + 2) = 2. Pure
  // rotation, where the two parts of shear cancel, gives 0.
  return std::sqrt(2 * ux * ux + 2 * vy * vy + shear * shear);
}

double alongnormal(const gridgeomtype& gridgeom, double u, double v, int k)
{
  return gridgeom.facenormx(k) * u + gridgeom.facenormy(k) * v;
}

// Needed with a partial grid, because values of an earlier step would otherwise stay around it.
// The cell arrays borrowed from facelaplace are cleared too, since a face of the partial grid may
// average over a cell outside it.
void clearterms(turbulencetype& turb)
{
  for (Array1<double>* values :
       {&turb.nodelaplu, &turb.nodelaplv, &turb.facelaplu, &turb.facelaplv, &turb.faceeddyvis,
        &turb.faceeddydiff, &turb.facelaplace.cellgradx, &turb.facelaplace.cellgrady})
    values->fill(0);
}

} // namespace

void initturbulence(turbulencetype& turb, const gridgeomtype& gridgeom, const bdrygeomtype& bdrygeom,
                    const fitinterptype& velinterpnode)
{
  // Must come first: it resets the whole structure and would wipe the Laplace data, the mesh
  // pointer and the boundary index set below.
  allocateturbulence(turb, gridgeom.mi, gridgeom.n, gridgeom.e);
  facelaplace::initfacelaplace(turb.facelaplace, gridgeom, velinterpnode);
  turb.gridgeom = &gridgeom;
  turb.bdrycellfromface = bdrygeom.bdrycellfromface;
}

void allocateturbulence(turbulencetype& turb, int mmi, int nn, int ee)
{
  deallocateturbulence(turb);
  for (Array1<double>* cells : {&turb.cellugradx, &turb.cellugrady, &turb.cellvgradx, &turb.cellvgrady})
    cells->allocate(mmi);
  for (Array1<double>* nodes : {&turb.nodelaplu, &turb.nodelaplv}) nodes->allocate(nn);
  for (Array1<double>* faces : {&turb.facelaplu, &turb.facelaplv, &turb.faceeddyvis, &turb.faceeddydiff})
    faces->allocate(ee);
  turb.faceeddyvislt.allocate(2, ee);
}

void preprocessturbulence(turbulencetype& turb, const solvercontroltype& control, View2<const double> faceulr,
                          View2<const double> facevlr, View1<const double> faceu, View1<const double> facev,
                          View1<const double> faceshearflux, View1<const double> facehbar,
                          View1<const double> faceharea, View1<const double> cellinivol,
                          View1<const double> cellu, View1<const double> cellv, bool useprt,
                          const gridprtgeomtype* prtgrid)
{
  // A repeated step starts from the same velocities, so the terms of the first attempt still hold.
  if (control.inittype == solvercontrol::repeatedstep || !control.usemixing) return;
  const gridgeomtype& gridgeom = *turb.gridgeom;
  const bool eulerian = control.solvertype == solvercontrol::shallowwatereulerian;
  const bool tracked = control.useadvection && !eulerian;
  if (useprt) clearterms(turb);
  // Both Smagorinsky's viscosity and the non-conservative Laplacian read these gradients; without
  // either, the arrays keep old values that aren't read.
  if (control.horizmixcoeff >= leastsmagorinsky || !control.useconservativemixing)
    gridgradient::computecellgraddoubleall(gridgeom, faceulr, facevlr, cellinivol, turb.cellugradx,
                                           turb.cellugrady, turb.cellvgradx, turb.cellvgrady, useprt,
                                           prtgrid);
  // The viscosity comes before the Laplacians are used: the conservative fluxes contain it, and
  // computenonconsnontrackeddydiffall multiplies by it.
  computeturbeddyvisall(turb, control, faceu, facev, faceshearflux, facehbar, useprt, prtgrid);

  if (control.useconservativemixing || eulerian) {
    // The gradient arrays of facelaplace lend their room for the cell sums; the Laplacian that
    // they belong to is computed in the other branch. The Eulerian form comes this way whatever
    // the control says.
    computeturbconslaplacianall(turb, cellu, cellv, facehbar, faceharea, turb.facelaplace.cellgradx,
                                turb.facelaplace.cellgrady, turb.facelaplu, turb.facelaplv, useprt, prtgrid);
    // With tracking, faceeddydiff is left to the tracks, and the face values are carried to the
    // nodes; otherwise the acceleration is finished here.
    if (tracked)
      nodeinterp::computenodeinterpfromfacesimple(gridgeom, turb.facelaplu, turb.facelaplv, turb.nodelaplu,
                                                  turb.nodelaplv, useprt, prtgrid);
    else
      computeturbconsnontrackeddydiffall(turb, useprt, prtgrid);
  } else {
    facelaplace::computelaplaciandoubleall(turb.facelaplace, faceulr, facevlr, turb.cellugradx,
                                           turb.cellugrady, turb.cellvgradx, turb.cellvgrady, turb.facelaplu,
                                           turb.facelaplv, turb.nodelaplu, turb.nodelaplv, useprt, prtgrid);
    if (!tracked) computenonconsnontrackeddydiffall(turb, useprt, prtgrid);
  }
}

void computeturbeddyvisall(turbulencetype& turb, const solvercontroltype& control, View1<const double> faceu,
                           View1<const double> facev, View1<const double> faceshearflux,
                           View1<const double> facehbar, bool useprt, const gridprtgeomtype* prtgrid)
{
  foreachface(*turb.gridgeom, useprt, prtgrid,
              [&](int k) { computeturbeddyvisone(turb, control, faceu, facev, faceshearflux, facehbar, k); });
}

void computeturbeddyvisone(turbulencetype& turb, const solvercontroltype& control, View1<const double> faceu,
                           View1<const double> facev, View1<const double> faceshearflux,
                           View1<const double> facehbar, int k)
{
  // The zeros matter beyond this function: computeturbnonconseddydiffone tests for boundaries but
  // not for depth, so the zero viscosity is what silences a shallow face there.
  if (!mixes(turb, facehbar, k)) {
    turb.faceeddyvislt(1, k) = turb.faceeddyvislt(2, k) = turb.faceeddyvis(k) = 0;
    return;
  }
  computeturbeddyvislt(turb, faceshearflux(k), control.baseeddyvis, control.longmixcoeff,
                       control.tranmixcoeff, control.horizmixcoeff, k);
  computeturbeddyvisnormal(turb, faceu(k), facev(k), turb.faceeddyvislt(1, k), turb.faceeddyvislt(2, k), k);
}

void computeturbeddyvislt(turbulencetype& turb, double faceshearflux, double baseeddyvis, double longmixcoeff,
                          double tranmixcoeff, double horizmixcoeff, int k)
{
  const gridgeomtype& gridgeom = *turb.gridgeom;
  // Coefficient times cell area times strain rate: 0.1 * 100 ft2 * 0.02 1/s = 0.2 ft2/s. The area
  // stands for the square of a length scale.
  const double smagorinsky = horizmixcoeff >= leastsmagorinsky
                                 ? horizmixcoeff * atface(gridgeom, gridgeom.cella, k) * strainrate(turb, k)
                                 : 0;
  turb.faceeddyvislt(1, k) = baseeddyvis + longmixcoeff * faceshearflux + smagorinsky;
  turb.faceeddyvislt(2, k) = baseeddyvis + tranmixcoeff * faceshearflux + smagorinsky;
}

void computeturbeddyvisnormal(turbulencetype& turb, double faceu, double facev, double faceeddyvisl,
                              double faceeddyvist, int k)
{
  const double normal = alongnormal(*turb.gridgeom, faceu, facev, k);
  // Squared cosine of the angle between flow and normal. The floor under the divisor makes it 0 in
  // still water, which then gets the value across the flow.
  const double cosine2 = normal * normal / atleast(faceu * faceu + facev * facev, 1.0e-20);
  // Flow along the normal gives the value along the flow, flow parallel to the face the one
  // across. At 45 degrees, 3 and 1 give 1 + 2 * 0.5 = 2.
  turb.faceeddyvis(k) = faceeddyvist + (faceeddyvisl - faceeddyvist) * cosine2;
}

// Until the last pass, facelaplu and facelaplv hold the fluxes.
void computeturbconslaplacianall(const turbulencetype& turb, View1<const double> cellu,
                                 View1<const double> cellv, View1<const double> facehbar,
                                 View1<const double> faceharea, View1<double> celldifftermu,
                                 View1<double> celldifftermv, View1<double> facelaplu,
                                 View1<double> facelaplv, bool useprt, const gridprtgeomtype* prtgrid)
{
  // Three separate passes: a cell needs the fluxes of its faces complete, and the last pass
  // overwrites those fluxes, so the cell sums must be finished before it starts.
  foreachface(*turb.gridgeom, useprt, prtgrid, [&](int k) {
    computeturbconsdifffluxface(turb, faceharea, facehbar, cellu, cellv, facelaplu, facelaplv, k);
  });
  foreachinternalcell(*turb.gridgeom, useprt, prtgrid, [&](int j) {
    computeturbconslaplaciantermcell(turb, facelaplu, facelaplv, celldifftermu, celldifftermv, j);
  });
  foreachface(*turb.gridgeom, useprt, prtgrid, [&](int k) {
    computeturbconslaplacianinterpface(turb, facehbar, celldifftermu, celldifftermv, facelaplu, facelaplv, k);
  });
}

// From the right cell into the left one.
void computeturbconsdifffluxface(const turbulencetype& turb, View1<const double> faceharea,
                                 View1<const double> facehbar, View1<const double> cellu,
                                 View1<const double> cellv, View1<double> facedifffluxu,
                                 View1<double> facedifffluxv, int k)
{
  facedifffluxu(k) = facedifffluxv(k) = 0;
  if (!mixes(turb, facehbar, k)) return;
  const gridgeomtype& gridgeom = *turb.gridgeom;
  const int left = gridgeom.facelcell(k), right = gridgeom.facercell(k);
  // With 10 ft2, 0.5 ft2/s and 10 ft between the centres the conductance is 0.5 ft3/s; a right
  // cell faster by 2 ft/s then sends 1 ft4/s2 to the left one.
  const double conductance = faceharea(k) * turb.faceeddyvis(k) * gridgeom.facedistcentinv(k);
  facedifffluxu(k) = conductance * (cellu(right) - cellu(left));
  facedifffluxv(k) = conductance * (cellv(right) - cellv(left));
}

void computeturbconsdifffluxtestface(const turbulencetype& turb, View1<const double> facehbar,
                                     View1<const double> cellu, View1<const double> cellv,
                                     View1<double> facedifffluxu, View1<double> facedifffluxv, int k)
{
  // The length in place of the area amounts to a depth of 1 ft.
  computeturbconsdifffluxface(turb, turb.gridgeom->facelength, facehbar, cellu, cellv, facedifffluxu,
                              facedifffluxv, k);
}

void computeturbconslaplaciantermcell(const turbulencetype& turb, View1<const double> facedifffluxu,
                                      View1<const double> facedifffluxv, View1<double> celldifftermu,
                                      View1<double> celldifftermv, int j)
{
  const auto faces = gridgeometry::getccwfacesaroundcell(*turb.gridgeom, j);
  const auto orientations = gridgeometry::getccwfaceoriensaroundcell(*turb.gridgeom, j);
  double u = 0, v = 0;
  for (int i = 1; i <= faces.size(); ++i) {
    if (!isinner(turb, faces(i))) continue;
    // The orientation gives a shared face opposite signs in its two cells, so what one gains the
    // other loses.
    u += orientations(i) * facedifffluxu(faces(i));
    v += orientations(i) * facedifffluxv(faces(i));
  }
  celldifftermu(j) = u * turb.gridgeom->cellainv(j);
  celldifftermv(j) = v * turb.gridgeom->cellainv(j);
}

void computeturbconslaplacianinterpface(const turbulencetype& turb, View1<const double> facehbar,
                                        View1<const double> celldifftermu, View1<const double> celldifftermv,
                                        View1<double> facelaplu, View1<double> facelaplv, int k)
{
  computeturbconslaplacianinterptestface(turb, facehbar, celldifftermu, celldifftermv, facelaplu, facelaplv,
                                         k);
  // The cell sums are depth times acceleration, so the depth of the face is divided out here.
  const double perdepth = 1 / atleast(facehbar(k), leastdivisor);
  facelaplu(k) *= perdepth;
  facelaplv(k) *= perdepth;
}

void computeturbconslaplacianinterptestface(const turbulencetype& turb, View1<const double> facehbar,
                                            View1<const double> celldifftermu,
                                            View1<const double> celldifftermv, View1<double> facelaplu,
                                            View1<double> facelaplv, int k)
{
  const bool active = mixes(turb, facehbar, k);
  facelaplu(k) = active ? atface(*turb.gridgeom, celldifftermu, k) : 0;
  facelaplv(k) = active ? atface(*turb.gridgeom, celldifftermv, k) : 0;
}

void computeturbconseddydiffadvone(turbulencetype& turb, double facelapluadv, double facelaplvadv, int k)
{
  // The conservative Laplacian already holds the viscosity, so its part along the normal is the
  // acceleration.
  turb.faceeddydiff(k) = isinner(turb, k) ? alongnormal(*turb.gridgeom, facelapluadv, facelaplvadv, k) : 0;
}

void computeturbnonconseddydiffone(turbulencetype& turb, double facelaplu, double facelaplv, int k)
{
  computeturbconseddydiffadvone(turb, facelaplu, facelaplv, k);
  // The viscosity is that of face k even when the Laplacians come from elsewhere, so
  // computeturbeddyvisone must have run for it.
  turb.faceeddydiff(k) *= turb.faceeddyvis(k);
}

void computeturbconsnontrackeddydiffall(turbulencetype& turb, bool useprt, const gridprtgeomtype* prtgrid)
{
  foreachface(*turb.gridgeom, useprt, prtgrid,
              [&](int k) { computeturbconseddydiffadvone(turb, turb.facelaplu(k), turb.facelaplv(k), k); });
}

void computenonconsnontrackeddydiffall(turbulencetype& turb, bool useprt, const gridprtgeomtype* prtgrid)
{
  foreachface(*turb.gridgeom, useprt, prtgrid,
              [&](int k) { computeturbnonconseddydiffone(turb, turb.facelaplu(k), turb.facelaplv(k), k); });
}

} // namespace surface::turbulence
