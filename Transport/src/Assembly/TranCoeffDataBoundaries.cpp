#include "Transport/src/Assembly/TranCoeffDataBoundaries.h"

#include "Solver/src/Mesh/BdryGeometry.h"
#include "Solver/src/Setup/HydraulicSetup.h"
#include "Transport/src/Assembly/TranCoeffDataRows.h"
#include "Transport/src/Settings/TranControl.h"
#include "Transport/src/Setup/TranSetup.h"

namespace surface::transportcoeffdata {

using namespace transportsetup;

namespace {

// One state at one listed boundary cell. That is the right cell of its face, so flows are positive outwards.
struct passage {
  trancellkind kind;
  int cell, inner, face, state;
  double value; // of the list
  double flow, advflow;
  double distance;    // from the inner cell, ft
  double equilibrium; // of the inner cell

  bool isinflow() const { return flow < 0; }

  // The state beyond the face, where the inner cell has this one.
  double outside(double inside) const
  {
    if (kind == stategradientcell) return inside - distance * value;
    return isinflow() ? entering() : inside;
  }
  // That of water which comes in, at the kinds that don't look at the inner state.
  double entering() const
  {
    return kind == equilibriumcell ? equilibrium * value : kind == loadcell ? -(value / flow) : value;
  }
  // That of the water which is reported to pass.
  double passing(double inside) const
  {
    const bool leaves = kind == loadcell ? !isinflow() : flow > 0;
    return leaves || kind == stategradientcell ? inside : entering();
  }
  double flux(double inside) const
  {
    return kind == loadcell && isinflow() ? -value : advflow * passing(inside);
  }
};

// What the step took of the inner cell, whose state may have changed since: a moving bed changes its volume.
// Where water leaves, the boundary cell keeps the state of the solve.
double takenfrominside(const passage& at, const trancontroltype& trancontrol, const transetuptype& transetup,
                       View2<const double> cellstate)
{
  const int keeper = at.kind == stategradientcell ? at.inner : at.cell;
  return transportcontrol::stateofstep(trancontrol, transetup.cellstateini(at.inner, at.state),
                                       cellstate(keeper, at.state));
}

void foreachpassage(const trancoeffdatatype& trancoeffdata, const transetuptype& transetup, const auto& work)
{
  const bdrygeomtype& bdrygeom = *trancoeffdata.bdrygeom;
  const auto walk = [&](const trancellbdrytype& list, trancellkind kind) {
    for (int row = 1; row <= list.numbdrycells; ++row) {
      const int cell = list.bdrycells(row);
      if (cell <= trancoeffdata.numcellsint || rowinlist(transetup, list, kind, cell) != row) continue;
      const int inner = bdrygeom.cellbdryicell(cell), face = bdrygeom.facefrombdrycell(cell);
      for (int s = 1; s <= trancoeffdata.numstates; ++s)
        work(passage{kind, cell, inner, face, s, list.bdryvals(row, s), trancoeffdata.faceflow(face),
                     advectiveflow(trancoeffdata, face, s), bdrygeom.cellbdrydn(cell),
                     computetrancoeffdataeqstatecellstate(trancoeffdata, inner, s)});
    }
  };
  walk(transetup.cellbdryexteqstate, equilibriumcell);
  walk(transetup.cellbdryextstate, statecell);
  walk(transetup.cellbdryextflux, loadcell);
  walk(transetup.cellbdryextgrad, stategradientcell);
}

// Every passage after a solve, with the equilibria that the rows were given.
void foreachpassed(const trancoeffdatatype& trancoeffdata, const transetuptype& transetup, const auto& work)
{
  foreachpassage(trancoeffdata, transetup, [&](passage at) {
    if (trancoeffdata.haseqstate0) at.equilibrium = trancoeffdata.eqstate0(at.cell, at.state);
    work(at);
  });
}

// A cell gains `gain`, and loses `loss` times its state.
struct exchange {
  double gain = 0, loss = 0;
};

exchange exchangeof(const passage& at, const trancoeffdatatype& trancoeffdata,
                    const trancontroltype& trancontrol)
{
  const double a = trancontrol.coeffscheme(diffusionterm(trancoeffdata, at.face, at.state), at.advflow);
  if (at.kind == stategradientcell) return {-a * at.distance * at.value, at.advflow};
  if (!at.isinflow()) return {0, at.advflow};
  if (at.kind == loadcell) return {at.value, 0};
  return {a * at.entering(), a + at.advflow};
}

} // namespace

void computetranmatrixbdry(trancoeffdatatype& trancoeffdata, const trancontroltype& trancontrol,
                           const transetuptype& transetup, View1<dmatrix> coeff)
{
  const auto add = [&](int j, int s, exchange with) {
    if (hasdryrow(trancoeffdata, trancontrol, j, s)) return;
    trancoeffdata.rhs0(j, s) +=
        with.gain - trancontrol.cncomplement * with.loss * transetup.cellstateini(j, s);
    matrices::addtodiagentry(coeff(s), j, trancontrol.cn * with.loss);
  };

  const trancellbdrytype& list = transetup.cellbdryintstate;
  for (int row = 1; row <= list.numbdrycells; ++row) {
    const hydraulicsetuptype& setup = *transetup.setup;
    const int j = list.bdrycells(row);
    if (rowinlist(transetup, list, innerstatecell, j) != row ||
        setup.cellbdrytype(j) != hydraulicsetup::innerflowcell)
      continue;
    const double flow = setup.cellintbdryflowval(setup.cellbdryidx(j));
    for (int s = 1; s <= trancoeffdata.numstates; ++s)
      add(j, s, {atleast(-flow, 0.0) * list.bdryvals(row, s), atleast(flow, 0.0)});
  }
  foreachpassage(trancoeffdata, transetup, [&](passage at) {
    // Water enters with no more of all states together than it may hold of one.
    const double largest = trancontrol.maxstate(at.state);
    const double together = computetrancoeffdataeqstatecell(trancoeffdata, at.inner);
    if (together > largest) at.equilibrium *= largest / together;
    add(at.inner, at.state, exchangeof(at, trancoeffdata, trancontrol));
    trancoeffdata.eqstate0(at.cell, at.state) = at.equilibrium;
  });
  trancoeffdata.haseqstate0 = true;
}

void computetranbdrycells(const trancoeffdatatype& trancoeffdata, const trancontroltype&,
                          const transetuptype& transetup, View2<double> cellstate)
{
  foreachpassed(trancoeffdata, transetup, [&](const passage& at) {
    cellstate(at.cell, at.state) = at.outside(cellstate(at.inner, at.state));
  });
}

// An equilibrium boundary keeps its ratio whichever way the water goes.
void overridetrancoeffeqbdry(const trancoeffdatatype& trancoeffdata, const transetuptype& transetup,
                             View2<double> celleqstate, View2<double> faceeqflux)
{
  foreachpassage(trancoeffdata, transetup, [&](const passage& at) {
    const double state = at.kind == equilibriumcell ? at.entering() : at.outside(at.equilibrium);
    celleqstate(at.cell, at.state) = state;
    faceeqflux(at.face, at.state) = at.advflow * state;
  });
}

void postprocestranbdrycellflux(const trancoeffdatatype& trancoeffdata, const trancontroltype& trancontrol,
                                const transetuptype& transetup, View2<const double> cellstate,
                                View2<double> cellbdryflux)
{
  foreachpassed(trancoeffdata, transetup, [&](const passage& at) {
    cellbdryflux(at.cell, at.state) += at.flux(takenfrominside(at, trancontrol, transetup, cellstate));
  });
}

void postprocestranbdrycellfluxsum(const trancoeffdatatype& trancoeffdata, const trancontroltype& trancontrol,
                                   const transetuptype& transetup, View2<const double> cellstate,
                                   View1<double> cellbdryflux)
{
  foreachpassed(trancoeffdata, transetup, [&](const passage& at) {
    cellbdryflux(at.cell) += at.flux(takenfrominside(at, trancontrol, transetup, cellstate));
  });
}

void postprocestranbdrycellstatesum(const trancoeffdatatype& trancoeffdata, const trancontroltype&,
                                    const transetuptype& transetup, View2<const double> cellstate,
                                    View1<double> cellbdrystatesum)
{
  foreachpassed(trancoeffdata, transetup, [&](const passage& at) {
    cellbdrystatesum(at.cell) += at.passing(cellstate(at.inner, at.state));
  });
}

} // namespace surface::transportcoeffdata
