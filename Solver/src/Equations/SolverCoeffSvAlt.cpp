/*
 * Forms the explicit side of the face momentum equations: depths, upwind advection, the old
 * levels' share of the slope, and Coriolis. preprocesssvalt first turns the face velocities into
 * the cell velocities celliniu and celliniv. precoeffsvalt then serves each outer iteration; the
 * first one sets facehbar, facefactor, faceiniarea and facefu, and later ones reuse them while
 * friction and boundaries change. For advection, findinflow gathers what enters a cell,
 * findexchange weighs the two cells of a face, and boundedadvection limits the result.
 * postcoeffsvalt derives the new face velocities and their components from the solved levels.
 */
#include "Solver/src/Equations/SolverCoeffSvAlt.h"

#include "Common/src/Log.h"
#include "Solver/src/Mesh/FaceLoops.h"
#include "Solver/src/Mesh/GridGeometryInterpolation.h"

#include <algorithm>
#include <cmath>

namespace surface::solvercoeffsvalt {

using namespace solvercoeff;

namespace {

// A dry face keeps area and depth 0 and factor 1. On a wet inner face the factor later scales the
// slope by the face's own depth over the mean: 0.5 ft against 2 ft gives 0.25, while 3 ft against
// 1 ft is cut from 3 to 2. At a mean of dzminadv or less it stays 1, so that a film isn't a
// divisor.
void computefacedepthsone(coeffsvaltdata& coeffdata, double dzminadv, int k)
{
  const bathstatetype& state = coeffdata.facebathstate;
  coeffdata.facehbar(k) = coeffdata.faceiniarea(k) = 0;
  coeffdata.facefactor(k) = 1;
  if (!iswet(state, k)) return;
  const double area = coeffdata.faceiniarea(k) = state.faceareastate(k);
  const double depth = area / gridbathface::bathfacegetwidth(state.bathy->bathfaces(k), state.facehstate(k));
  const bool isinner = coeffdata.bdrycellfromface(k) == 0;
  const double mean = coeffdata.facehbar(k) = isinner ? sv::meandepth(coeffdata, k) : depth;
  if (isinner && mean > dzminadv) coeffdata.facefactor(k) = atleast(atmost(depth / mean, 2.0), 0.0);
}

// Flows are negative because outward is positive: 10 ft2 at an outward -2 ft/s give -20 ft3/s, and
// a neighbour with u = 3 ft/s then adds -60 to sum.u. faceiniarea and the cell velocities must
// already be set for the step.
cellinflow findinflow(const coeffsvaltdata& coeffdata, View1<const double> faceinivel, int j)
{
  const gridgeomtype& gridgeom = *coeffdata.gridgeom;
  const auto faces = gridgeometry::getccwfacesaroundcell(gridgeom, j);
  const auto cells = gridgeometry::getccwcellsaroundcell(gridgeom, j);
  const auto orientations = gridgeometry::getccwfaceoriensaroundcell(gridgeom, j);
  cellinflow sum;
  for (int i = 1; i <= faces.size(); ++i) {
    const double outward = orientations(i) * faceinivel(faces(i));
    // Cells above mi are boundary cells without an entry in celliniu, so they have to be skipped
    // before it is read.
    if (cells(i) > gridgeom.mi || !(outward < 0)) continue;
    const double flow = coeffdata.faceiniarea(faces(i)) * outward;
    sum.flow += flow;
    sum.u += flow * coeffdata.celliniu(cells(i));
    sum.v += flow * coeffdata.celliniv(cells(i));
  }
  return sum;
}

// Water that enters the face's two cells brings its own velocity in place of the face's.
struct exchange {
  double taken = 0; // from the face's velocity, ft/s2
  double rate = 0;  // how often that is replaced, 1/s
};

// Flow q that arrives with normal velocity u counts as q * (u - velocity). With q = -20, u = 3 and
// velocity = 1 that is -60 + 20 = -40: negative, so that faster water adds speed when the caller
// subtracts the result. rate turns the sign of the flows, so that inflow counts as positive.
template <class Inflow>
exchange findexchange(const coeffsvaltdata& coeffdata, double velocity, double dzminadv, int jl, int jr,
                      int k, const Inflow& inflowof)
{
  const double depth = coeffdata.facehbar(k);
  // This has to come before the cells are looked up: at the boundary jr lies beyond the mi cells
  // that inflows holds.
  if (depth < dzminadv || coeffdata.bdrycellfromface(k) > 0) return {};
  const gridgeomtype& gridgeom = *coeffdata.gridgeom;
  // inflowof is either the stored array or a function that sums anew; in the second case these
  // references keep the returned temporaries alive.
  const cellinflow &left = inflowof(jl), &right = inflowof(jr);
  const double leftweight = gridgeom.facealphacellainv(1, k), rightweight = gridgeom.facealphacellainv(2, k);
  const auto change = [&](const cellinflow& inflow) {
    return inflow.u * gridgeom.facenormx(k) + inflow.v * gridgeom.facenormy(k) - inflow.flow * velocity;
  };
  return {(leftweight * change(left) + rightweight * change(right)) / depth,
          -(leftweight * left.flow + rightweight * right.flow) / depth};
}

// How many cells the water of face k crosses in the step.
double courant(const coeffsvaltdata& coeffdata, const solvercontroltype& control,
               View1<const double> faceinivel, int k)
{
  return control.dt * std::abs(faceinivel(k)) * coeffdata.gridgeom->facedistcentinv(k);
}

// Water that runs through a nearly empty cell would replace a velocity many times in a short step, and the
// velocity would swing and grow. It does so once at most, or as often as the face's water crosses a cell.
template <class Inflow>
double boundedadvection(const coeffsvaltdata& coeffdata, const solvercontroltype& control,
                        View1<const double> faceinivel, int k, const Inflow& inflowof)
{
  const gridgeomtype& gridgeom = *coeffdata.gridgeom;
  const exchange whole = findexchange(coeffdata, faceinivel(k), control.dzminadv, gridgeom.facelcell(k),
                                      gridgeom.facercell(k), k, inflowof);
  // With dt = 10 s and a rate of 0.5 per second the velocity would be replaced 5 times. If the
  // water crosses 0.4 cells, most is 1 and taken is divided by 5, which brings the face just to
  // the velocity of the incoming water. If it crosses 3, the divisor is 5 / 3. A weak exchange has
  // the divisor 1 and stays whole.
  const double most = atleast(courant(coeffdata, control, faceinivel, k), 1.0);
  return whole.taken / atleast(control.dt * whole.rate / most, 1.0);
}

// Of a wet face.
double computefunoadvface(const coeffsvaltdata& coeffdata, const solvercontroltype& control,
                          View1<const double> faceinivel, View1<const double> cellinih, int k)
{
  const gridgeomtype& gridgeom = *coeffdata.gridgeom;
  // Right level minus left level: a surface that falls to the right makes step negative and adds
  // to a positive velocity.
  const double step = cellinih(gridgeom.facercell(k)) - cellinih(gridgeom.facelcell(k));
  return faceinivel(k) -
         coeffdata.facefactor(k) * control.gravdtcncomplement * step * gridgeom.facedistcentinv(k);
}

double computefuadvface(const coeffsvaltdata& coeffdata, const solvercontroltype& control,
                        View1<const double> faceinivel, View1<const double> cellinih, int k)
{
  return computefunoadvface(coeffdata, control, faceinivel, cellinih, k) -
         control.dt * boundedadvection(coeffdata, control, faceinivel, k, coeffdata.inflows);
}

// Such steps can spoil a steep flow without any sign of instability. The boundary bears them.
void warnoflongsteps(coeffsvaltdata& coeffdata, const solvercontroltype& control,
                     View1<const double> faceinivel)
{
  constexpr double highest = 2;
  const auto istoofast = [&](int k) {
    return coeffdata.bdrycellfromface(k) == 0 && courant(coeffdata, control, faceinivel, k) > highest;
  };
  // haswarned is tested first, so the faces aren't searched again after a warning.
  if (coeffdata.haswarned || !anyitem(coeffdata.gridgeom->e, istoofast)) return;
  coeffdata.haswarned = true;
  printline("WARNING: Water crosses more than ", highest, " cells in a step of ", control.dt,
            " s, and the flow can become wrong: region: ", control.name.trim());
}

// The water that leaves over a stage comes with the velocity of its cell. Without this it would run ever
// faster down to a low stage, until its friction holds it. This is as implicit as friction, so that steps of
// any length settle at the same flow.
void carrytoedges(coeffsvaltdata& coeffdata, const solvercontroltype& control,
                  const hydraulicsetuptype& setup, const gridprtgeomtype* prtgrid)
{
  const gridgeomtype& gridgeom = *coeffdata.gridgeom;
  for (const int b : setup.cellextbdryhcell) {
    // The left cell of a boundary face is the inner one, so a positive velocity leaves the grid.
    const int k = coeffdata.facefrombdrycell(b), j = gridgeom.facelcell(k);
    if (!(setup.faceinivel(k) > 0) || !iscellinpartialgrid(prtgrid, j)) continue;
    const double crossed = courant(coeffdata, control, setup.faceinivel, k);
    const double inside =
        gridgeom.facenormx(k) * coeffdata.celliniu(j) + gridgeom.facenormy(k) * coeffdata.celliniv(j);
    // The new velocity V is drawn towards inside by crossed * (inside - V). The known part joins
    // facebterm; the part with V adds crossed to the reciprocal of facefrictcoeff. With a
    // coefficient of 0.5 and crossed = 1 the result is 0.5 / 1.5 = 1/3, so the reciprocal goes
    // from 2 to 3.
    coeffdata.facebterm(k) += crossed * inside;
    coeffdata.facefrictcoeff(k) /= 1 + crossed * coeffdata.facefrictcoeff(k);
  }
}

// These terms hold for the whole step. The depths come first, since advection reads faceiniarea
// and facehbar, the slope reads facefactor, and mixing is given both area and depth.
void computestartterms(coeffsvaltdata& coeffdata, const solvercontroltype& control,
                       const hydraulicsetuptype& setup, const outeriteration& iteration)
{
  const gridprtgeomtype* prtgrid = iteration.prtgrid;
  // The loops below visit the faces of the partial grid alone, so the others would keep values of
  // an earlier step.
  if (prtgrid) // all around it is dry
    foreachitem(coeffdata.gridgeom->e, [&](int k) {
      coeffdata.facefu(k) = coeffdata.faceiniarea(k) = 0;
      coeffdata.facefactor(k) = 1;
    });
  computefacedepths(coeffdata, control, iteration.cellinivol, setup.cellinih, prtgrid, prtgrid);
  if (control.useadvection) warnoflongsteps(coeffdata, control, setup.faceinivel);
  const auto computefu = control.useadvection ? computefuadv : computefunoadv;
  computefu(coeffdata, control, setup.faceinivel, setup.cellinih, prtgrid, prtgrid);
  if (control.usemixing) sv::computemixing(coeffdata, control, coeffdata.faceiniarea, iteration);
}

} // namespace

void initcoeffsvaltdata(coeffsvaltdata& coeffdata, geom2dtype& geom2d, const bathstatetype& cellbathstate)
{
  const gridgeomtype& gridgeom = geom2d.gridgeom;
  allocatecoeffsvaltdata(coeffdata, gridgeom.m, gridgeom.mi, gridgeom.n, gridgeom.e);
  sv::initcommon(coeffdata, geom2d, cellbathstate);
  // The common part reads this to order the friction steps and to choose the share of the slope in
  // limitweirs.
  coeffdata.iseulerian = true;
}

void allocatecoeffsvaltdata(coeffsvaltdata& coeffdata, int mm, int mi, int, int ee)
{
  deallocatecoeffsvaltdata(coeffdata, false);
  sv::allocatecommon(coeffdata, mm, mi, ee);
  // facefactor is a member of the common part; it is allocated here but released by
  // sv::deallocatecommon.
  coeffdata.facefactor.allocate(ee, 1);
  coeffdata.facefu.allocate(ee);
  coeffdata.faceiniarea.allocate(ee);
  coeffdata.inflows.allocate(mi);
}

void deallocatecoeffsvaltdata(coeffsvaltdata& coeffdata, bool inclhardpntrs)
{
  sv::deallocatecommon(coeffdata, inclhardpntrs);
  coeffdata.facefu.release();
  coeffdata.faceiniarea.release();
  coeffdata.inflows.release();
}

// Has to run before precoeffsvalt: advection and Coriolis read these cell velocities, and
// precoeffsvalt renews the face states whose areas two of the methods use.
void preprocesssvalt(coeffsvaltdata& coeffdata, const solvercontroltype& control,
                     View1<const double> faceinivel, View2<const double> faceulr, View2<const double> facevlr,
                     View1<const double> cellinivol, View1<const double> celliniarea)
{
  sv::preprocesscommon(coeffdata, control, faceinivel, faceulr, facevlr);
  switch (control.cellvelmethod) {
  case solvercontrol::perot: return computecellvelocityperot(coeffdata, faceinivel, false, nullptr);
  case solvercontrol::perotbydepth:
    return computecellvelocityperotuh(coeffdata, faceinivel, cellinivol, celliniarea);
  case solvercontrol::leastsquares: return computecellvelocitywls(coeffdata, faceinivel);
  }
}

// Averages flow per width and then divides by the cell's mean depth. A unit flow of 6 ft2/s in a
// cell with 200 ft3 over 100 ft2 gives 6 * 100 / 200 = 3 ft/s, and shallow faces count for less
// than deep ones.
void computecellvelocityperotuh(coeffsvaltdata& coeffdata, View1<const double> faceinivel,
                                View1<const double> cellinivol, View1<const double> celliniarea)
{
  constexpr double leastdepth = 1.0e-6; // ft
  const gridgeomtype& gridgeom = *coeffdata.gridgeom;
  const View1<double> unitflow = coeffdata.facerhs; // free until the rows are formed
  foreachitem(gridgeom.e, [&](int k) {
    unitflow(k) = coeffdata.facebathstate.faceareastate(k) * faceinivel(k) * gridgeom.facelengthinv(k);
  });
  computecellvelocityperot(coeffdata, unitflow, false, nullptr);
  foreachitem(gridgeom.mi, [&](int j) {
    const double area = celliniarea(j);
    // An empty cell gets velocity 0, and the depth counts as at least leastdepth, so that a tiny
    // volume can't blow up the quotient.
    const double perdepth = cellinivol(j) > 0 ? area / std::max(cellinivol(j), leastdepth * area) : 0;
    coeffdata.celliniu(j) *= perdepth;
    coeffdata.celliniv(j) *= perdepth;
  });
}

void computecellvelocitywls(coeffsvaltdata& coeffdata, View1<const double> faceinivel)
{
  cellinterp::computecellinterp2dvectorwlsall(*coeffdata.gridgeom, coeffdata.gridgeom->mi,
                                              coeffdata.facebathstate.faceareastate, faceinivel,
                                              coeffdata.celliniu, coeffdata.celliniv);
}

// Up to centrex the water runs in +x below centrey and in -x above it. Beyond centrex it runs at
// right angles to the radius: (0, 1) straight to the right of the centre, and close to (1, 0) just
// past the point below it, so the parts join smoothly. The speed doesn't depend on the radius.
void createinitvelocityfield(const coeffsvaltdata& coeffdata, double& vmag, View1<double> faceinivel)
{
  constexpr double metre = 3.28083, centrex = metre, centrey = 1.2 * metre;
  const gridgeomtype& gridgeom = *coeffdata.gridgeom;
  faceinivel.fill(0);
  // Changes the caller's variable, so a second call with it would convert it twice.
  vmag *= metre;
  for (int k = 1; k <= gridgeom.e; ++k) {
    double x, y;
    gridgeometry::computefacecoordinate(gridgeom, k, x, y);
    double alongx = y < centrey ? 1 : -1, alongy = 0;
    if (x > centrex) {
      const double radius = std::hypot(x - centrex, y - centrey);
      alongx = (centrey - y) / radius;
      alongy = (x - centrex) / radius;
    }
    faceinivel(k) = vmag * (gridgeom.facenormx(k) * alongx + gridgeom.facenormy(k) * alongy);
  }
}

// beginprestep comes first because it renews the face states from which the start terms are
// formed. computefacebtermall assigns facebterm anew from the kept facefu, so carrytoedges has to
// add its part after it; it also waits for endprestep, which still works on the friction
// coefficient.
void precoeffsvalt(coeffsvaltdata& coeffdata, const solvercontroltype& control, hydraulicsetuptype& setup,
                   const outeriteration& iteration)
{
  sv::beginprestep(coeffdata, control, setup, iteration);
  if (!iteration.updateinterp) computestartterms(coeffdata, control, setup, iteration);
  computefacebtermall(coeffdata, control, setup, iteration.prtgrid, iteration.prtgrid);
  sv::endprestep(coeffdata, control, setup, iteration);
  if (control.useadvection) carrytoedges(coeffdata, control, setup, iteration.prtgrid);
}

void computefacedepths(coeffsvaltdata& coeffdata, const solvercontroltype& control,
                       View1<const double> cellinivol, View1<const double> cellinih, bool useprt,
                       const gridprtgeomtype* prtgrid)
{
  sv::computecellinidepth(coeffdata, cellinivol, cellinih, useprt ? prtgrid : nullptr);
  foreachface(*coeffdata.gridgeom, useprt, prtgrid,
              [&](int k) { computefacedepthsone(coeffdata, control.dzminadv, k); });
}

void computefunoadv(coeffsvaltdata& coeffdata, const solvercontroltype& control,
                    View1<const double> faceinivel, View1<const double> cellinih, bool useprt,
                    const gridprtgeomtype* prtgrid)
{
  foreachface(*coeffdata.gridgeom, useprt, prtgrid, [&](int k) {
    coeffdata.facefu(k) = iswet(coeffdata.facebathstate, k)
                              ? computefunoadvface(coeffdata, control, faceinivel, cellinih, k)
                              : 0;
  });
}

void computefuadv(coeffsvaltdata& coeffdata, const solvercontroltype& control, View1<const double> faceinivel,
                  View1<const double> cellinih, bool useprt, const gridprtgeomtype* prtgrid)
{
  // A face needs the sums of both its cells, so the cells are finished before the first face. Each
  // sum is formed once and shared by the cell's faces.
  foreachinternalcell(*coeffdata.gridgeom, useprt, prtgrid,
                      [&](int j) { coeffdata.inflows(j) = findinflow(coeffdata, faceinivel, j); });
  foreachface(*coeffdata.gridgeom, useprt, prtgrid, [&](int k) {
    coeffdata.facefu(k) =
        iswet(coeffdata.facebathstate, k) ? computefuadvface(coeffdata, control, faceinivel, cellinih, k) : 0;
  });
}

double computeadvectionface(const coeffsvaltdata& coeffdata, View1<const double> faceinivel, double dzminadv,
                            int jl, int jr, int k)
{
  return findexchange(coeffdata, faceinivel(k), dzminadv, jl, jr, k,
                      [&](int j) { return findinflow(coeffdata, faceinivel, j); })
      .taken;
}

void computefacebtermall(coeffsvaltdata& coeffdata, const solvercontroltype& control,
                         const hydraulicsetuptype& setup, bool useprt, const gridprtgeomtype* prtgrid)
{
  foreachface(*coeffdata.gridgeom, useprt, prtgrid, [&](int k) {
    const double coriolis =
        control.flat == 0 ? 0 : control.flat * computefaceut(coeffdata, setup.faceinivel(k), k);
    coeffdata.facebterm(k) =
        coeffdata.facefu(k) + control.dt * (coriolis + sv::faceacceleration(coeffdata, control, setup, k));
  });
}

// The component 90 degrees to the left of the normal: v for the normal (1, 0), -u for (0, 1). At
// exactly 0 the left cell counts as upstream. The boundary is tested first, since its outer cell
// has no entry in celliniu.
double computefaceut(const coeffsvaltdata& coeffdata, double faceun, int k)
{
  if (coeffdata.bdrycellfromface(k) > 0) return 0;
  const gridgeomtype& gridgeom = *coeffdata.gridgeom;
  const int j = faceun >= 0 ? gridgeom.facelcell(k) : gridgeom.facercell(k);
  return gridgeom.facenormx(k) * coeffdata.celliniv(j) - gridgeom.facenormy(k) * coeffdata.celliniu(j);
}

void postcoeffsvalt(coeffsvaltdata& coeffdata, const solvercontroltype& control,
                    const hydraulicsetuptype& setup, View1<double> facevel, View2<double> faceulr,
                    View2<double> facevlr, View1<const double> cellhrise, bool useprt,
                    const gridprtgeomtype* prtgrid)
{
  computecoeffsvaltfacevel(coeffdata, control, setup, facevel, cellhrise, useprt, prtgrid);
  computeuvsvalt(coeffdata, facevel, faceulr, facevlr, useprt, prtgrid);
}

void computefaceadvectiontermsvalt(const coeffsvaltdata& coeffdata, const solvercontroltype& control,
                                   const hydraulicsetuptype& setup, View1<float> term)
{
  // Sums anew, since computefuadv fills coeffdata.inflows when advection is on, and on a partial
  // grid for that grid's cells alone.
  const auto inflowof = [&](int j) { return findinflow(coeffdata, setup.faceinivel, j); };
  foreachitem(coeffdata.gridgeom->e, [&](int k) {
    term(k) = float(boundedadvection(coeffdata, control, setup.faceinivel, k, inflowof));
  });
}

void computefacecoriolistermsvalt(const coeffsvaltdata& coeffdata, const solvercontroltype& control,
                                  const hydraulicsetuptype& setup, View1<float> term)
{
  foreachitem(coeffdata.gridgeom->e, [&](int k) {
    term(k) = float(control.flat * computefaceut(coeffdata, setup.faceinivel(k), k));
  });
}

} // namespace surface::solvercoeffsvalt
