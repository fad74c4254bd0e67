#include "Sediment/src/Bed/SedBedGradation.h"

#include "Sediment/src/Bed/SedBedStack.h"
#include "Sediment/src/Terrain/SedBathy.h"

namespace surface::sedbedmodule {

namespace {

constexpr int active = 1, stratum = 2, beneath = 3; // layers

constexpr double rocktolerance = 1e-6; // ft: an active layer whose floor is nearer lies on the hard bottom
constexpr int mostrefills = 100;

// What a step has done to a stack, and the limits of its layers.
struct stackchange {
  View1<const double> dblini;
  double dbmin, dbmax;
  double dbdz;
  View1<const double> exchange; // the composition of what crossed the floor of the active layer
  double surface;               // elevation after the step
  double zbhard;
};

// The sorting draws on the stratum as if it had no end. A height of that really came from layer l.
void correctsupply(const layerstack& stack, const stackchange& change, int l, double height)
{
  if (stack.isempty(active)) return;
  const View1<double> own = stack.composition(active);
  const View1<const double> supplied = stack.composition(l);
  for (int k = 1; k <= own.size(); ++k)
    own(k) += (supplied(k) - change.exchange(k)) * height / stack.thickness(active);
}

// The active layer has swallowed all the others. If it is thick enough, its lower half becomes the stratum.
void restonrock(const layerstack& stack, const stackchange& change)
{
  bool iscorrected = false;
  for (int l = beneath; l <= stack.size(); ++l) {
    if (stack.isempty(l)) continue;
    correctsupply(stack, change, l, stack.thickness(l));
    stack.empty(l);
    iscorrected = !stack.isempty(active);
  }
  if (iscorrected) stack.settle(active);
  if (!(stack.thickness(active) > 2 * change.dbmin)) return stack.empty(stratum);
  stack.thickness(active) *= 0.5;
  stack.copy(active, stratum);
}

// The step's deposit, or else the upper half, stays the stratum. The two lowest layers merge to make room.
void splitstratum(const layerstack& stack, const stackchange& change)
{
  const bool isdeposit = change.dbdz > change.dbmin;
  const double upper = isdeposit ? change.dbdz : 0.5 * stack.thickness(stratum);
  stack.thickness(stratum) = isdeposit ? change.dblini(stratum) : upper;

  const int bottom = stack.size();
  if (stack.mix(bottom, stack.composition(bottom - 1), stack.thickness(bottom - 1)) && stack.hasmasses())
    stack.settle(bottom);
  stack.movedown(stratum, bottom - 1);
  stack.thickness(stratum) = upper;
}

// Layer l, whose top lies at this height above the hard bottom, becomes the last one and reaches down to it.
void endatrock(const layerstack& stack, int l, double height)
{
  const bool isleft = height >= leastthickness;
  if (isleft && stack.isempty(l)) stack.copymakeup(l - 1, l);
  stack.thickness(l) = height;
  const int first = isleft ? l + 1 : l;
  if (stack.hasmasses())
    stack.emptyfrom(first);
  else
    stack.thickness.part(first, stack.size()).fill(0);
}

// A refill has left a copy of the lowest layer. It gives way to the half of a thick layer, or to the rock.
void closestack(const layerstack& stack, const stackchange& change)
{
  double top = change.surface - stack.thickness(active) - stack.thickness(stratum);
  for (int l = beneath; l <= stack.size(); ++l) {
    if (stack.thickness(l) > change.dbmax && l < stack.size()) return stack.divide(l, 2);
    const double floor = top - stack.thickness(l);
    if (ishardbottom(change.zbhard) && (floor < change.zbhard || stack.isempty(l)))
      return endatrock(stack, l, top - change.zbhard);
    top = floor;
  }
}

// The stratum takes in the layer beneath it. If it is overdrawn, that layer pays the debt first.
void refillstratum(const layerstack& stack, const stackchange& change)
{
  const double debt = -stack.thickness(stratum);
  if (debt > 0) {
    correctsupply(stack, change, beneath, std::min(debt, stack.thickness(beneath)));
    stack.copy(beneath, stratum);
    stack.thickness(stratum) -= debt;
  } else if (stack.mix(stratum, stack.composition(beneath), stack.thickness(beneath))) {
    stack.settle(stratum);
  }
  stack.moveup(beneath);
  double& repeated = stack.thickness(stack.size());
  repeated = std::min(repeated, change.dbmax);
  closestack(stack, change);
}

// With nothing left beneath it, the stratum goes to the active layer, and so does its debt.
bool absorbstratum(const layerstack& stack, const stackchange& change)
{
  const double height = stack.thickness(stratum);
  const View1<const double> own = stack.composition(stratum);
  const bool ischanged = stack.mix(active, height < 0 ? change.exchange : own, height);
  stack.empty(stratum);
  return ischanged;
}

void thickenstratum(const layerstack& stack, const stackchange& change)
{
  bool isactivechanged = stack.thickness(stratum) < 0 && !stack.isempty(active);
  for (int refill = 1; refill <= mostrefills && stack.thickness(stratum) < change.dbmin; ++refill) {
    if (stack.isempty(beneath)) {
      isactivechanged |= absorbstratum(stack, change);
      break;
    }
    refillstratum(stack, change);
  }
  for (const int l : {active, stratum}) stack.thickness(l) = std::max(stack.thickness(l), 0.0);
  if (isactivechanged) stack.settle(active);
}

void grade(const layerstack& stack, const stackchange& change)
{
  if (std::abs(change.surface - stack.thickness(active) - change.zbhard) < rocktolerance)
    return restonrock(stack, change);

  stack.thickness(stratum) = change.dblini(stratum);
  if (stack.mix(stratum, change.exchange, change.dbdz)) stack.settle(stratum);

  const bool isthin = stack.thickness(stratum) < change.dbmin;
  if (!isthin || !stack.isempty(beneath))
    for (int l = beneath; l <= stack.size(); ++l) stack.thickness(l) = change.dblini(l);
  if (stack.thickness(stratum) > change.dbmax)
    splitstratum(stack, change);
  else if (isthin)
    thickenstratum(stack, change);
}

} // namespace

void computesedbedlayergradationconstdenssubregion(View1<double> dbl, View1<const double> dblini,
                                                   double dbmin, double dbmax, double dbdz, View2<double> fkl,
                                                   View1<const double> fks, double zb, double dzb,
                                                   double zbhard)
{
  grade({dbl, fkl}, {dblini, dbmin, dbmax, dbdz, fks, zb + dzb, zbhard});
}

void computesedbedlayergradationvardenssubregion(View1<double> dbl, View1<const double> dblini, double dbmin,
                                                 double dbmax, double dbdz, View1<double> rdl,
                                                 View2<double> fkl, View2<double> mkl,
                                                 View1<const double> mks, double zb, double dzb,
                                                 double zbhard)
{
  grade({dbl, fkl, rdl, mkl}, {dblini, dbmin, dbmax, dbdz, mks, zb + dzb, zbhard});
}

} // namespace surface::sedbedmodule
