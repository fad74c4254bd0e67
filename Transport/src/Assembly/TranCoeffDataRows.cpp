/*
 * Builds the linear system of a transport step in two stages. Once in a step, the matrices and
 * rhs0 are filled from storage, sinks, face flows and boundaries, together with the share of the
 * corrections that belongs to the start of the step. Then each outer iteration makes a new
 * right-hand side from rhs0, so the sources and the latest corrections replace those of the
 * iteration before and don't pile up. The settings choose the time scheme and the face
 * coefficients, which are template arguments of one row routine.
 */
#include "Transport/src/Assembly/TranCoeffDataRows.h"

#include "Transport/src/Assembly/TranCoeffDataCorrections.h"
#include "Transport/src/Settings/TranControl.h"
#include "Transport/src/Settings/TranSchemes.h"
#include "Transport/src/Setup/TranSetup.h"

namespace surface::transportcoeffdata {

using namespace gridgeometry;
using namespace transportstencil;

namespace {

// Once: the pattern follows from the mesh alone.
void findpositions(trancoeffdatatype& trancoeffdata, View1<const dmatrix> coeff)
{
  // The table is kept once it is allocated, so a record that gets another mesh must have it
  // released first. It gives, for each face of a cell, where the neighbour's entry lies in the
  // matrix values, which saves a search in each step.
  if (trancoeffdata.ccwpositions.allocated()) return;
  const celldatatype& celldata = trancoeffdata.gridgeom->celldata;
  const Array1<int>& start = celldata.ccwfaces.start;
  trancoeffdata.ccwpositions.allocate(celldata.ccwcells.size());
  foreachitem(trancoeffdata.numcellsint, [&](int j) {
    for (int i = start(j); i < start(j + 1); ++i)
      trancoeffdata.ccwpositions(i) =
          matrices::getidxrowcol(coeff(1).ia, coeff(1).ja, j, celldata.ccwcells(i));
  });
}

void setdryrow(dmatrix& coeff, double& rhs, int j)
{
  // The row then reads 1 c = 0, whatever the faces and the storage have put there before.
  matrices::zeromatrixrow(coeff, j);
  matrices::setdiagentry(coeff, j, 1);
  rhs = 0;
}

// With the share theta of a flux at the end of the step and the rest at its start, cell j has the balance
//   S1 c - S0 c0 = source + sinkcoeff c + sum over faces of (a c(neighbour) - (a + outflow) c).
// Two faces to one neighbour add up in one entry.
template <Euler euler, Faces faces>
void setrows(trancoeffdatatype& trancoeffdata, const trancontroltype& trancontrol,
             const transetuptype& transetup, View1<dmatrix> coeff, int j)
{
  const gridgeomtype& gridgeom = *trancoeffdata.gridgeom;
  const View1<const int> ccwfaces = getccwfacesaroundcell(gridgeom, j),
                         ccwcells = getccwcellsaroundcell(gridgeom, j);
  const View1<const std::int8_t> orientations = getccwfaceoriensaroundcell(gridgeom, j);
  const View1<const int> positions = besidelist(trancoeffdata.ccwpositions, gridgeom.celldata.ccwfaces, j);
  // The share of the end of the step: 1 puts all fluxes into the matrix, 0 puts them all on the
  // right-hand side, and cn divides them.
  const double theta = euler == Euler::weighted ? trancontrol.cn : euler == Euler::backward ? 1 : 0;
  const bool isdry = isdrycell(trancoeffdata, j);
  // The places come from the first matrix and serve for all states, so all the matrices must have
  // the same pattern.
  const int first = coeff(1).ia(j), last = coeff(1).ia(j + 1) - 1, diagonal = coeff(1).idiag(j);

  for (int s = 1; s <= trancoeffdata.numstates; ++s) {
    double& rhs = trancoeffdata.rhs0(j, s);
    // Whether the cell is dry holds for all states, but the outflow may differ between them, so
    // one state can get the dry row while another keeps its balance.
    if (isdry && hasdryrow(trancoeffdata, trancontrol, j, s)) {
      setdryrow(coeff(s), rhs, j);
      continue;
    }
    const View1<const double> before = transetup.cellstateini.column(s);
    const View1<double> entries = coeff(s).a;
    // The neighbours' entries are summed up below, so what the last step left must go first.
    entries.part(first, last).fill(0);
    double loss = -trancoeffdata.cellsinkcoeff(j, s); // for each unit of the cell's state
    double gain = 0;                                  // from the neighbours' states at the start
    for (int i = 1; faces != Faces::none && i <= ccwfaces.size(); ++i) {
      // A neighbour without an entry in the pattern is passed over here; what crosses the boundary
      // is added by computetranmatrixbdry.
      if (positions(i) == 0) continue;
      const double outflow = orientations(i) * advectiveflow(trancoeffdata, ccwfaces(i), s);
      const double a = faces == Faces::upwind
                           ? transportschemes::coef_upwind_adv(0, outflow)
                           : trancontrol.coeffscheme(diffusionterm(trancoeffdata, ccwfaces(i), s), outflow);
      // By upwinding, an outflow of 3 gives a = 0 and a loss of 3, while an outflow of -2 gives a
      // = 2 and a loss of 0. So water that enters carries the neighbour's state, and water that
      // leaves carries the cell's own.
      loss += a + outflow;
      if (euler != Euler::forward) entries(positions(i)) -= theta * a;
      if (euler != Euler::backward) gain += a * before(ccwcells(i));
    }
    // Take those two faces with no sink, both storage terms 10 and theta 0.5. The diagonal is 10 +
    // 0.5 * 3 = 11.5, and the entry of the inflow's neighbour is -0.5 * 2 = -1. With 4 in the cell
    // and 7 in that neighbour at the start, the right-hand side is 40 + 0.5 * (14 - 12) = 41.
    entries(diagonal) = trancoeffdata.cellvolbetadtinv(j, s) + theta * loss;
    rhs = trancoeffdata.cellvolbetadtinvini(j, s) * before(j);
    if (euler != Euler::backward) rhs += (1 - theta) * (gain - loss * before(j));
    // Only explicit rows take the source here. For the others it is added in each iteration, and
    // would count twice if it were also in rhs0.
    if (euler == Euler::forward) rhs += trancoeffdata.cellsource(j, s);
  }
}

// A dry cell's water may leave where no state can follow, as through a boundary without a condition.
void dryrowswithoutdiagonal(trancoeffdatatype& trancoeffdata, View1<dmatrix> coeff)
{
  // This needs the boundary terms in place, since they may still change a diagonal. Written as a
  // negation, the test catches a diagonal of NaN as well as one that is zero or negative.
  foreachitem(trancoeffdata.numcellsint, [&](int j) {
    for (int s = 1; s <= trancoeffdata.numstates; ++s)
      if (!(matrices::getdiagentry(coeff(s), j) > 0)) setdryrow(coeff(s), trancoeffdata.rhs0(j, s), j);
  });
}

// Those that are switched on, from the states of one time level.
void addcorrections(trancoeffdatatype& trancoeffdata, const trancontroltype& trancontrol,
                    const transetuptype& transetup, View2<const double> cellstate,
                    View2<const double> cellgradx, View2<const double> cellgrady, View2<double> faceadvdefcor,
                    View2<double> facediffdefcor, View2<double> rhs, double weight)
{
  if (trancontrol.advdefcor)
    computetranfacedefcoradv(trancoeffdata, trancontrol, transetup, cellstate, cellgradx, cellgrady,
                             faceadvdefcor, rhs, weight);
  if (trancontrol.diffdefcor)
    computetranfacedefcordiff(trancoeffdata, trancontrol, transetup, cellstate, facediffdefcor, rhs, weight);
}

} // namespace

template <Euler euler, Faces faces>
void cellrows<euler, faces>::operator()(trancoeffdatatype& trancoeffdata, const trancontroltype& trancontrol,
                                        const transetuptype& transetup, View1<dmatrix> coeff) const
{
  // The positions must be complete before the loop, since all rows read them.
  findpositions(trancoeffdata, coeff);
  foreachitem(trancoeffdata.numcellsint,
              [&](int j) { setrows<euler, faces>(trancoeffdata, trancontrol, transetup, coeff, j); });
}

template <Euler euler, Faces faces>
void cellrows<euler, faces>::operator()(trancoeffdatatype& trancoeffdata, const trancontroltype& trancontrol,
                                        const transetuptype& transetup, View1<dmatrix> coeff, int j) const
{
  findpositions(trancoeffdata, coeff);
  setrows<euler, faces>(trancoeffdata, trancontrol, transetup, coeff, j);
}

// The bodies are in this source file, so a combination that is missing from this list would not
// link elsewhere.
template struct cellrows<Euler::backward, Faces::none>;
template struct cellrows<Euler::backward, Faces::upwind>;
template struct cellrows<Euler::backward, Faces::scheme>;
template struct cellrows<Euler::weighted, Faces::upwind>;
template struct cellrows<Euler::weighted, Faces::scheme>;
template struct cellrows<Euler::forward, Faces::upwind>;
template struct cellrows<Euler::forward, Faces::scheme>;

void computetranmatrix(trancoeffdatatype& trancoeffdata, const trancontroltype& trancontrol,
                       const transetuptype& transetup, View1<dmatrix> coeff)
{
  computetranmatrixcoeffrhs(trancoeffdata, trancontrol, transetup, coeff);
  computetranmatrixbdry(trancoeffdata, trancontrol, transetup, coeff);
  // Comes before the corrections because it sets the right-hand side of a replaced row to 0, which
  // would wipe out what they had added.
  dryrowswithoutdiagonal(trancoeffdata, coeff);
  // Backward Euler gives the start of the step no weight, so its corrections come only with the
  // iterations.
  if (trancontrol.isbackeuler) return;
  addcorrections(trancoeffdata, trancontrol, transetup, transetup.cellstateini, transetup.cellgradinix,
                 transetup.cellgradiniy, trancoeffdata.faceadvdefcorini, trancoeffdata.facediffdefcorini,
                 trancoeffdata.rhs0, trancontrol.cncomplement);
}

// The three schemes differ in what they make of advection that is switched off.
void computetranmatrixcoeffrhs(trancoeffdatatype& trancoeffdata, const trancontroltype& trancontrol,
                               const transetuptype& transetup, View1<dmatrix> coeff)
{
  // Without a matrix there is no first one to read the pattern from.
  if (coeff.empty()) return;
  const auto build = [&](const auto& rows) { rows(trancoeffdata, trancontrol, transetup, coeff); };
  if (trancontrol.isbackeuler) {
    // No face enters these rows, so storage and sinks are all that this part gives them. The
    // weighted scheme below doesn't ask about advection and goes by diffusion alone.
    if (!trancontrol.calcadv) return build(computetranmatrixcoeffrhsbackeuler);
    if (!trancontrol.calcdiff) return build(computetranmatrixcoeffrhsbackeuleradv);
    return build(computetranmatrixcoeffrhsbackeuleradvdiff);
  }
  if (trancontrol.isforweuler) {
    if (trancontrol.calcadv && !trancontrol.calcdiff) return build(computetranmatrixcoeffrhsforeuleradv);
    return build(computetranmatrixcoeffrhsforeuleradvdiff);
  }
  if (!trancontrol.calcdiff) return build(computetranmatrixcoeffrhsgeneuleradv);
  build(computetranmatrixcoeffrhsgeneuleradvdiff);
}

void computetranmatrixcoeffrhsdry(int numstates, View1<dmatrix> coeff, View2<double> rhs, int cell)
{
  for (int s = 1; s <= numstates; ++s) setdryrow(coeff(s), rhs(cell, s), cell);
}

bool hasdryrow(const trancoeffdatatype& trancoeffdata, const trancontroltype& trancontrol, int j, int state)
{
  if (!isdrycell(trancoeffdata, j)) return false;
  if (trancontrol.isforweuler) return true;
  double outflow = 0;
  foreachneighbour(*trancoeffdata.gridgeom, j, [&](int face, int, int orientation) {
    // Inflow doesn't offset outflow: a cell with 3 going out and 3 coming in has an outflow of 3,
    // not 0, and so keeps its balance.
    outflow += atleast(orientation * advectiveflow(trancoeffdata, face, state), 0.0);
  });
  return outflow <= nowater;
}

void updatetranmatrixrhs(trancoeffdatatype& trancoeffdata, const trancontroltype& trancontrol,
                         const transetuptype& transetup, View2<double> rhs, View2<const double> cellstate,
                         View2<const double> cellgradx, View2<const double> cellgrady)
{
  updatetranmatrixsource(trancoeffdata, trancontrol, transetup, rhs);
  // An explicit step has its corrections in rhs0 already, from the states at the start, and no
  // later states enter it.
  if (trancontrol.isforweuler) return;
  addcorrections(trancoeffdata, trancontrol, transetup, cellstate, cellgradx, cellgrady,
                 trancoeffdata.faceadvdefcor, trancoeffdata.facediffdefcor, rhs, trancontrol.cn);
}

// Explicit rows hold their sources already.
void updatetranmatrixsource(const trancoeffdatatype& trancoeffdata, const trancontroltype& trancontrol,
                            const transetuptype&, View2<double> rhs)
{
  // The copy leaves rhs0 untouched, so whatever is later added to the right-hand side is gone at
  // the next call.
  if (trancontrol.isforweuler)
    return transporttables::copyrows(trancoeffdata.numcellsint, trancoeffdata.rhs0, rhs);
  foreachitem(trancoeffdata.numcellsint, [&](int j) {
    for (int s = 1; s <= rhs.columns(); ++s)
      rhs(j, s) = trancoeffdata.rhs0(j, s) + trancoeffdata.cellsource(j, s);
  });
}

} // namespace surface::transportcoeffdata
