/*
 * Computes deferred corrections: what a better face value adds to the upwind advective flux, and
 * what the full normal gradient adds to the diffusive flux between two cells. Each correction is
 * first written to its face's row, one value for each state, and then added with opposite signs to
 * the right-hand sides of the cells beside the face, either by a sum over each cell's faces or
 * face by face. Right-hand sides accumulate, so the caller must start them. The extrapolated and
 * virtual upwind values read cell gradients, which must match the states by then; stored
 * corrections can be added again without computing them anew.
 */
#include "Transport/src/Assembly/TranCoeffDataCorrections.h"

#include "Common/src/Refresh.h"
#include "Transport/src/Operators/TranCellGradLimiters.h"
#include "Transport/src/Settings/TranControl.h"
#include "Transport/src/Setup/TranSetup.h"

#include <cmath>

namespace surface::transportcoeffdata {

using namespace gridgeometry;
using namespace transportcellgradient;
using namespace transportfacenormalgradient;
using namespace transportstencil;

namespace {

// Below this the extrapolated value and the diffusive correction treat a face as still; the other
// face values already do so below nowater.
constexpr double leastflow = 1e-20;

// What a face's left cell gains of a correction.
constexpr int advectivesense = -1, diffusivesense = 1;

// Orientation is 1 where j is the face's left cell and -1 where it is the right one. An advective
// correction of 2 thus takes 2 from the left cell and gives 2 to the right, so nothing is created
// between them. Only row j is written, which makes the cells independent of each other.
void gather(const trancoeffdatatype& trancoeffdata, View2<const double> facedefcor, int sense,
            View2<double> rhs, int j)
{
  for (int s = 1; s <= trancoeffdata.numstates; ++s) {
    double sum = 0;
    foreachneighbour(*trancoeffdata.gridgeom, j,
                     [&](int face, int, int orientation) { sum += orientation * facedefcor(face, s); });
    rhs(j, s) += sense * sum;
  }
}

void gather(const trancoeffdatatype& trancoeffdata, View2<const double> facedefcor, int sense,
            View2<double> rhs)
{
  foreachitem(trancoeffdata.numcellsint, [&](int j) { gather(trancoeffdata, facedefcor, sense, rhs, j); });
}

// The same exchange as in gather, seen from one face. It writes to the rows of two cells, so faces
// that share a cell must not run at the same time. Only the right cell can lie outside the region;
// the left one is taken to be an interior cell without a test.
void scatter(const trancoeffdatatype& trancoeffdata, View2<const double> facedefcor, int sense,
             View2<double> rhs, int k)
{
  const int left = trancoeffdata.gridgeom->facelcell(k), right = trancoeffdata.gridgeom->facercell(k);
  for (int s = 1; s <= trancoeffdata.numstates; ++s) {
    rhs(left, s) += sense * facedefcor(k, s);
    if (right <= trancoeffdata.numcellsint) rhs(right, s) -= sense * facedefcor(k, s);
  }
}

// The fields that a correction is made from, and the factor that scales it. With a weight for
// each, a caller can add the shares of an old and a new time level to the same right-hand side.
struct timelevel {
  View2<const double> state, gradx, grady;
  double weight;
};

// A face between two wet cells, and the way of its water.
struct upwindface {
  // Both references must outlive the object, which therefore stays local to the work on one face.
  const trancoeffdatatype& trancoeffdata;
  const timelevel& level;
  int k, upwind, downwind;
  // Set only for the second upwind value; at 0 they name no face or cell, so gradientfrom must not
  // be given them.
  int secondface = 0, secondcell = 0;

  const gridgeomtype& mesh() const { return *trancoeffdata.gridgeom; }
  double difference(int s) const { return level.state(downwind, s) - level.state(upwind, s); }
  // What the upwind cell's gradient makes of that difference.
  double extrapolation(int s) const
  {
    // Covers the whole way between the two centroids; excess takes half of it to reach the face.
    return level.gradx(upwind, s) * (mesh().cellcentroidx(downwind) - mesh().cellcentroidx(upwind)) +
           level.grady(upwind, s) * (mesh().cellcentroidy(downwind) - mesh().cellcentroidy(upwind));
  }
  double gradientfrom(int face, int cell, int s) const
  {
    // Positive where the state rises on the way from that cell into the upwind cell, the same
    // sense as difference, so the ratio of both is positive in a steady rise.
    return (level.state(upwind, s) - level.state(cell, s)) * mesh().facedistcentinv(face);
  }
  double gradientofinflows(int s) const
  {
    // Mean of the gradients behind the upwind cell, weighted by the inflows: inflows of 3 and 1
    // with gradients 2 and 6 give (6 + 6) / 4 = 3. Without any inflow the sum is 0 and the floor
    // of the divisor makes the result 0.
    double inflows = 0, weighted = 0;
    foreachneighbour(mesh(), upwind, [&](int face, int cell, int orientation) {
      const double inflow = -orientation * advectiveflow(trancoeffdata, face, s);
      if (face == k || !(inflow > 0)) return;
      inflows += inflow;
      weighted += inflow * gradientfrom(face, cell, s);
    });
    return weighted / std::max(inflows, 1e-10);
  }
};

// Compares the gradient behind the upwind cell with the one across the face; 1 means an even
// slope. It divides by the difference of the two states, so excess must first rule out a vanishing
// one.
template <Facevalue method>
double ratioofgradients(const upwindface& face, const trancontroltype& trancontrol, int s)
{
  // Invents a state as far behind the upwind cell as the downwind cell lies ahead. With 4 upwind,
  // 6 downwind and an extrapolation of 2 it is 6 - 4 = 2, and the ratio is (4 - 2) / 2 = 1. The
  // bounds stop a steep gradient from inventing an inadmissible state: with a least state of 3 the
  // ratio falls to 0.5.
  if (method == Facevalue::virtualupwind) {
    const double mirrored = face.level.state(face.downwind, s) - 2 * face.extrapolation(s);
    const double bounded = std::max(std::min(mirrored, trancontrol.maxstate(s)), trancontrol.minstate(s));
    return (face.level.state(face.upwind, s) - bounded) / face.difference(s);
  }
  const double behind = method == Facevalue::inflows ? face.gradientofinflows(s)
                                                     : face.gradientfrom(face.secondface, face.secondcell, s);
  return behind / (face.difference(s) * face.mesh().facedistcentinv(face.k));
}

// Of the value on the face over that of the upwind cell.
template <Facevalue method>
double excess(const upwindface& face, const trancontroltype& trancontrol, int s)
{
  const double difference = face.difference(s);
  if (method == Facevalue::extrapolated) {
    // The water must not take more than the upwind cell has.
    const double most = std::min(difference, face.level.state(face.upwind, s) - trancontrol.minstate(s));
    // Keeps the face value between the states of the two cells. With 4 upwind, 6 downwind and a
    // least state of 0, an extrapolation of 6 gives 3, cut to 2; one of -2 gives -1, raised to 0.
    return std::max(std::min(0.5 * face.extrapolation(s), std::max(most, 0.0)), std::min(difference, 0.0));
  }
  if (std::abs(difference) < 1e-20) return 0;
  // Some limiters go above 2, where the face would pass by the state of the downwind cell.
  const double limiter = trancontrol.fluxlimscheme(ratioofgradients<method>(face, trancontrol, s));
  // A limiter of 0 leaves the upwind value, 1 gives the mean of both cells and 2 the downwind
  // value. With 4 upwind and 6 downwind, 1 adds 1, so the face has 5.
  return 0.5 * atmost(limiter, 2.0) * difference;
}

// Overwrites the face's whole row. Where no correction applies it must still write zeros, since
// gather sums the rows of all faces and would pick up old values.
template <Facevalue method>
void setadvective(const trancoeffdatatype& trancoeffdata, const trancontroltype& trancontrol,
                  const timelevel& level, TableColumn<double> corrections, int k)
{
  const int left = trancoeffdata.gridgeom->facelcell(k), right = trancoeffdata.gridgeom->facercell(k);
  const double flow = trancoeffdata.faceflow(k);
  const bool isstill = std::abs(flow) < (method == Facevalue::extrapolated ? leastflow : nowater);
  if (isstill || right > trancoeffdata.numcellsint || isbesidedrycell(trancoeffdata, k))
    return corrections.fill(0);

  // A positive flow runs from the left cell to the right one.
  upwindface face{trancoeffdata, level, k, flow > 0 ? left : right, flow > 0 ? right : left};
  if (method == Facevalue::secondupwind) {
    // When no second cell is found, the search returns the upwind cell itself and face 0. The test
    // of the cell must therefore stand before the one that reads the flow of that face.
    computetrancoeffdatasecondupwind(trancoeffdata, k, face.upwind, face.secondface, face.secondcell);
    // Behind a wall there is no water, and the 0 of its cell is no state.
    if (face.secondcell == face.upwind || std::abs(trancoeffdata.faceflow(face.secondface)) < nowater)
      return corrections.fill(0);
  }
  // The sign follows the flow, not the upwind side: a flow of 3, an excess of 1 and a weight of
  // 0.5 give 1.5, which the left cell loses.
  for (int s = 1; s <= trancoeffdata.numstates; ++s)
    corrections(s) = level.weight * advectiveflow(trancoeffdata, k, s) * excess<method>(face, trancontrol, s);
}

// Builds the coefficients of the normal gradient on first use and keeps them. It must run before
// the faces are worked on, because setdiffusive only reads them.
void neednormalgradient(trancoeffdatatype& trancoeffdata)
{
  if (!trancoeffdata.tranfacengrad.coeff.ia.allocated())
    inittranfacengradcoeff(trancoeffdata.tranfacengrad, *trancoeffdata.gridgeom, *trancoeffdata.bdrygeom);
}

// The flux of the full normal gradient less that of the difference between the two cells.
void setdiffusive(const trancoeffdatatype& trancoeffdata, const transetuptype& transetup,
                  View2<const double> cellstate, double weight, TableColumn<double> corrections, int k)
{
  const gridgeomtype& gridgeom = *trancoeffdata.gridgeom;
  const int left = gridgeom.facelcell(k), right = gridgeom.facercell(k);
  // A plain boundary cell marks a closed edge, through which nothing diffuses.
  const bool isclosed = transetup.cellbdrytype(right) == transportsetup::plainboundarycell;
  if (isclosed || std::abs(trancoeffdata.faceflow(k)) < leastflow || isbesidedrycell(trancoeffdata, k))
    return corrections.fill(0);
  for (int s = 1; s <= trancoeffdata.numstates; ++s) {
    const View1<const double> state = cellstate.column(s);
    // The distance turns the gradient into a difference that can be compared with that of the two
    // cells. A gradient of 0.3 over 10 makes 3; if the states differ by 2, the remaining 1 is
    // corrected.
    const double full =
        gridgeom.facedistcentroids(k) * computetranfacengradface(trancoeffdata.tranfacengrad, state, k);
    corrections(s) = weight * diffusionterm(trancoeffdata, k, s) * (full - (state(right) - state(left)));
  }
}

} // namespace

void computetranfacedefcoradv(const trancoeffdatatype& trancoeffdata, const trancontroltype& trancontrol,
                              const transetuptype&, View2<const double> cellstatet,
                              View2<const double> cellgradtx, View2<const double> cellgradty,
                              View2<double> faceadvdefcort, View2<double> rhst, double cnt)
{
  // Without a limiter function the choice falls back to the extrapolated value, the only one of
  // the three that doesn't call it.
  const int sweby = trancontrol.fluxlimscheme ? trancontrol.advswebyid : transportcontrol::nosweby;
  const auto set = sweby == transportcontrol::sanchezsweby   ? setadvective<Facevalue::secondupwind>
                   : sweby == transportcontrol::darwishsweby ? setadvective<Facevalue::virtualupwind>
                                                             : setadvective<Facevalue::extrapolated>;
  const timelevel level{cellstatet, cellgradtx, cellgradty, cnt};
  foreachitem(trancoeffdata.numfaces,
              [&](int k) { set(trancoeffdata, trancontrol, level, faceadvdefcort.row(k), k); });
  // Must wait until all faces are set, as each cell reads the rows of all its faces. The face rows
  // are replaced by each call, whereas rhst is added to.
  gather(trancoeffdata, faceadvdefcort, advectivesense, rhst);
}

void computetranfacedefcordiff(trancoeffdatatype& trancoeffdata, const trancontroltype& trancontrol,
                               const transetuptype& transetup, View2<const double> cellstatet,
                               View2<double> facediffdefcort, View2<double> rhst, double cnt)
{
  neednormalgradient(trancoeffdata);
  // The blending factor scales only the diffusive correction; at 0 the plain difference between
  // the cells remains.
  const double weight = cnt * trancontrol.diffblendfac;
  foreachitem(trancoeffdata.numfaces, [&](int k) {
    setdiffusive(trancoeffdata, transetup, cellstatet, weight, facediffdefcort.row(k), k);
  });
  gather(trancoeffdata, facediffdefcort, diffusivesense, rhst);
}

void computetranfacedefcoradvdiff(trancoeffdatatype& trancoeffdata, const trancontroltype& trancontrol,
                                  const transetuptype& transetup, View2<const double> cellstatet,
                                  View2<const double> cellgradtx, View2<const double> cellgradty,
                                  View2<double> faceadvdefcort, View2<double> facediffdefcort,
                                  View2<double> rhst, double cnt)
{
  computetranfacedefcoradv(trancoeffdata, trancontrol, transetup, cellstatet, cellgradtx, cellgradty,
                           faceadvdefcort, rhst, cnt);
  computetranfacedefcordiff(trancoeffdata, trancontrol, transetup, cellstatet, facediffdefcort, rhst, cnt);
}

// Corrects a single face and passes the change on at once. A second call for the same face
// replaces its row but adds to the right-hand side again.
template <Facevalue method>
void correctface<method>::operator()(const trancoeffdatatype& trancoeffdata,
                                     const trancontroltype& trancontrol, View2<const double> cellstatet,
                                     View2<const double> cellgradtx, View2<const double> cellgradty,
                                     View2<double> faceadvdefcort, View2<double> rhst, double cnt,
                                     int k) const
{
  setadvective<method>(trancoeffdata, trancontrol, {cellstatet, cellgradtx, cellgradty, cnt},
                       faceadvdefcort.row(k), k);
  scatter(trancoeffdata, faceadvdefcort, advectivesense, rhst, k);
}

// The body stands in this source file, so a face value that is used elsewhere needs its own line
// here, or the program won't link.
template struct correctface<Facevalue::secondupwind>;
template struct correctface<Facevalue::inflows>;
template struct correctface<Facevalue::virtualupwind>;
template struct correctface<Facevalue::extrapolated>;

void computetranfacedefcordiffface(trancoeffdatatype& trancoeffdata, const trancontroltype& trancontrol,
                                   const transetuptype& transetup, View2<const double> cellstatet,
                                   View2<double> facediffdefcort, View2<double> rhst, double cnt, int k)
{
  // The first call may build shared coefficients, so it must not run at the same time as others.
  neednormalgradient(trancoeffdata);
  setdiffusive(trancoeffdata, transetup, cellstatet, cnt * trancontrol.diffblendfac, facediffdefcort.row(k),
               k);
  scatter(trancoeffdata, facediffdefcort, diffusivesense, rhst, k);
}

// Finds the face ku and the cell ju that lie behind cell jc as seen from its face k, which must be
// one of the faces of jc.
void computetrancoeffdatasecondupwind(const trancoeffdatatype& trancoeffdata, int k, int jc, int& ku, int& ju)
{
  const gridgeomtype& gridgeom = *trancoeffdata.gridgeom;
  const View1<const int> faces = getccwfacesaroundcell(gridgeom, jc);
  if (const int count = faces.size(); count == 4 || count == 6) {
    // With an even ring of faces the opposite one is half a turn on. Of 4 faces, the first leads
    // to (0 + 2) % 4 + 1 = 3 and the last to (3 + 2) % 4 + 1 = 2. The lists of faces and cells run
    // in step, so one position serves both.
    const int opposite =
        int(std::find(faces.begin(), faces.end(), k) - faces.begin() + count / 2) % count + 1;
    ku = faces(opposite);
    ju = getccwcellsaroundcell(gridgeom, jc)(opposite);
    return;
  }
  // Stays so when no water enters from the far side, and callers must test for it before they use
  // ku.
  ku = 0;
  ju = jc;
  // Turns the normal of k out of jc, as orientation does for the other faces, so that a cosine of
  // -1 means exactly opposite.
  const int outward = gridgeom.facelcell(k) == jc ? 1 : -1;
  double most = 0;
  foreachneighbour(gridgeom, jc, [&](int face, int cell, int orientation) {
    const double cosine =
        outward * orientation *
        (gridgeom.facenormx(k) * gridgeom.facenormx(face) + gridgeom.facenormy(k) * gridgeom.facenormy(face));
    // Weighs the inflow by how squarely the face lies opposite: 4 at a cosine of -0.5 counts as 1
    // and loses to 2 at a cosine of -1. Outflows come out negative and never pass the start value
    // of 0.
    const double inflow = cosine * cosine * -orientation * trancoeffdata.faceflow(face);
    if (!(cosine < 0 && inflow > most)) return;
    most = inflow;
    ku = face;
    ju = cell;
  });
}

template <bool advective, bool diffusive>
void addstored<advective, diffusive>::operator()(const trancoeffdatatype& trancoeffdata,
                                                 View2<double> rhs) const
{
  foreachitem(trancoeffdata.numcellsint, [&](int j) { (*this)(trancoeffdata, rhs, j); });
}

template <bool advective, bool diffusive>
void addstored<advective, diffusive>::operator()(const trancoeffdatatype& trancoeffdata, View2<double> rhs,
                                                 int j) const
{
  // Reads the corrections kept in trancoeffdata, which must have been set before; nothing is
  // computed anew here.
  if (advective) gather(trancoeffdata, trancoeffdata.faceadvdefcor, advectivesense, rhs, j);
  if (diffusive) gather(trancoeffdata, trancoeffdata.facediffdefcor, diffusivesense, rhs, j);
}

template struct addstored<true, false>;
template struct addstored<false, true>;
template struct addstored<true, true>;

void updatetrancoeffdatacellgrad(trancoeffdatatype& trancoeffdata, const trancontroltype&,
                                 View2<const double> cellstate, View2<double> cellgradx,
                                 View2<double> cellgrady, bool& isuptodatecellgrad)
{
  refresh(isuptodatecellgrad, [&] {
    computewetgradients(trancoeffdata, trancoeffdata.trancellgrad.gradmethodid, cellstate, cellgradx,
                        cellgrady);
    // Has to follow the gradients, which it limits in place. Only the columns of the transported
    // states are passed as states, even if cellstate has more.
    computetrancellgradslopelimiterfield(trancoeffdata.trancellgrad, *trancoeffdata.gridgeom,
                                         *trancoeffdata.bdrygeom, cellstate.part(1, trancoeffdata.numstates),
                                         cellgradx, cellgrady);
  });
}

// Gives gradients without limits. The method must be set first, then the wet cells brought up to
// the present volumes and face areas, because the last call sees these only through trancellgrad.
void computewetgradients(trancoeffdatatype& trancoeffdata, int gradmethodid, View2<const double> cellstate,
                         View2<double> cellgradx, View2<double> cellgrady)
{
  trancellgradtype& trancellgrad = trancoeffdata.trancellgrad;
  settrancellgradcellgradmethodid(trancellgrad, gradmethodid, *trancoeffdata.gridgeom,
                                  *trancoeffdata.bdrygeom);
  updatetrancellgradwet(trancellgrad, *trancoeffdata.gridgeom, *trancoeffdata.bdrygeom, trancoeffdata.cellvol,
                        trancoeffdata.facearea);
  computetrancellgradwetfieldall(trancellgrad, cellstate, cellgradx, cellgrady);
}

} // namespace surface::transportcoeffdata
