/*
 * Fills the adaptation coefficients of the total load, by cell and grain class, with the method
 * that the settings choose. computesedcoeffdataadaptcoefftot is the way in; for the two methods
 * that combine the loads it first renews the bed load's lengths and the suspended load's
 * coefficients, which then serve as input. Many methods only supply a length or a formula, and
 * setbylength or setbyshear runs it over cells and classes and bounds the result. A cap by the
 * bed's dry density can follow as the last step.
 */
#include "Sediment/src/Processes/SedCoeffDataAdaptCoeff.h"

#include "Sediment/src/Coefficients/SedDataLoadAccess.h"
#include "Sediment/src/Formulas/SedimentLibrarySuspension.h"
#include "Sediment/src/Processes/SedCoeffDataClasses.h"
#include "Sediment/src/Processes/SedCoeffDataFracSus.h"
#include "Sediment/src/Setup/SedMessenger.h"
#include "Sediment/src/Setup/SedSetupGetters.h"

namespace surface::sedcoeffdatamodule {

using namespace sedimentlibrarymodule;
using sedmessengermodule::errorsedmsgint1;
using sedsetupmodule::getsedsetupcontotinicellgrain;

namespace sedcoeffdataadaptcoeffmodule {

namespace {

// What isn't a number adapts at once.
double bounded(double coefficient) { return atleast(atmost(coefficient, 100.0), 0.01); }

// The unit flow must be up to date.
double coefficientoflength(const sedcoeffdatatype& sedcoeffdata, double length, int j, int k)
{
  // A long way to adapt means a small coefficient: a unit flow of 2, a length of 100 and a fall
  // velocity of 0.01 give 2. A length of 0 under flowing water gives infinity, which bounded turns
  // into 100. The fall velocities are indexed by class first, the coefficients by cell first.
  return sedcoeffdata.sedhydro.cellq(j) / (length * sedcoeffdata.fallvel(k, j));
}

// Of a class in the last step, slug/s: erosion is never quite 0, and deposition not positive.
struct exchange {
  double erosion, deposition;

  // Taken from the source and sink that trancoeffdatatot still holds, so it has to be built before
  // those are renewed for the step. The 1e-6 keeps the divisor in meanlength above 0 where nothing
  // erodes or settles.
  exchange(const sedcoeffdatatype& sedcoeffdata, const sedsetuptype& sedsetup, int j, int k)
      : erosion(sedcoeffdata.trancoeffdatatot.cellsource(j, k) + 1e-6),
        deposition(sedcoeffdata.trancoeffdatatot.cellsinkcoeff(j, k) *
                   getsedsetupcontotinicellgrain(sedsetup, j, k))
  {
  }
  double meanlength(double oferosion, double ofdeposition) const
  {
    // Deposition carries a minus sign, so subtracting it adds its size as a weight. Erosion 3 and
    // deposition -1 with lengths of 10 and 50 give (30 + 50) / 4 = 20. Where nothing settles, the
    // erosion length comes out unchanged.
    return (erosion * oferosion - deposition * ofdeposition) / (erosion - deposition);
  }
};

// From length(j, k).
template <class Length>
void setbylength(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains, View2<double> coefficients,
                 const Length& length)
{
  // coefficientoflength reads cellq, so the unit flow is renewed before the first cell.
  sedhydromodule::updatesedhydrocellunitflow(sedcoeffdata.sedhydro);
  setactivecells(sedcoeffdata, coefficients, noncohesive(sedgrains), [&](int j, int k) {
    return bounded(coefficientoflength(sedcoeffdata, length(j, k), j, k));
  });
}

// The suspended load's, from formula(j, k, fall velocity, shear velocity).
template <class Formula>
void setbyshear(sedcoeffdatatype& sedcoeffdata, classrange classes, const Formula& formula)
{
  foreachactivecell(sedcoeffdata, [&](int j) {
    const double ustar = shearvelocityofcell(sedcoeffdata.sedhydro, j);
    for (int k = classes.first; k <= classes.last; ++k)
      sedcoeffdata.celladaptcoeffsus(j, k) = bounded(formula(j, k, sedcoeffdata.fallvel(k, j), ustar));
  });
}

// The coefficient is the concentration near the bed over the mean one, concentration(j, k); the water there
// holds no more than the bed itself.
template <class Concentration>
void limittodrydensity(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                       View2<double> coefficients, const Concentration& concentration)
{
  // Lowers a coefficient that is already there, so its method has to run first. A dry density of
  // 3, a concentration of 0.5 and a coefficient of 10 give 6, since 6 * 0.5 is the bed's own 3. In
  // clear water the floor of 1e-10 prevents a division by 0 and leaves a cap too high to matter.
  setactivecells(sedcoeffdata, coefficients, noncohesive(sedgrains), [&](int j, int k) {
    return atmost(coefficients(j, k), sedgrains.rhodry(k) / atleast(concentration(j, k), 1e-10));
  });
}

// Leaves lengths, not coefficients, so neither the unit flow nor bounded is needed;
// computesedadaptcoefftotmaxlen turns them into coefficients later.
void computesedadaptcoeffbederosdepolen(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                        const sedcontroltype& sedcontrol, const sedsetuptype& sedsetup)
{
  setactivecells(sedcoeffdata, sedcoeffdata.celladaptlengthbed, noncohesive(sedgrains), [&](int j, int k) {
    return exchange(sedcoeffdata, sedsetup, j, k)
        .meanlength(sedcontrol.adapteroslengthbed, sedcontrol.adaptdepolengthbed);
  });
}

void computesedadaptcoeffbeddepthdependent(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                           const sedcontroltype& sedcontrol)
{
  // The noncohesive classes in a cell share one length, as only the depth counts: a factor of 5 in
  // water 2 deep gives 10.
  setactivecells(sedcoeffdata, sedcoeffdata.celladaptlengthbed, noncohesive(sedgrains), [&](int j, int) {
    return sedcontrol.adaptdepthfactorbed * flowdepthofcell(sedcoeffdata.sedhydro, j);
  });
}

// Even with one length for the whole grid the coefficients differ, because the unit flow varies by
// cell and the fall velocity by class.
void computesedadaptcoeffsuslength(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                   const sedcontroltype& sedcontrol)
{
  setbylength(sedcoeffdata, sedgrains, sedcoeffdata.celladaptcoeffsus,
              [&](int, int) { return sedcontrol.adaptlengthsus; });
}

void computesedadaptcoeffsusarmaninidisilvio(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains)
{
  setbyshear(sedcoeffdata, noncohesive(sedgrains), [&](int j, int k, double ws, double ustar) {
    return sed_adapt_coeff_sus_armanini_disilvio(flowdepthofcell(sedcoeffdata.sedhydro, j), sedgrains.diam(k),
                                                 ws, ustar);
  });
}

void computesedadaptcoeffsuslin(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains)
{
  setbyshear(sedcoeffdata, noncohesive(sedgrains),
             [](int, int, double ws, double ustar) { return sed_adapt_coeff_sus_lin(ws, ustar); });
}

// Takes in the cohesive classes too, unlike the other formulas that go through setbyshear. The
// formula gets erosion and deposition, so the source and sink of the last step still have to be
// there.
void computesedadaptcoeffsuszhoulin(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                    const sedsetuptype& sedsetup)
{
  setbyshear(sedcoeffdata, allclasses(sedgrains), [&](int j, int k, double ws, double ustar) {
    const exchange last(sedcoeffdata, sedsetup, j, k);
    return sed_adapt_coeff_sus_zhou(ws, ustar, last.erosion, last.deposition);
  });
}

void computesedcoeffdataadaptcoeffsuslim(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                         const sedcontroltype& sedcontrol, const sedsetuptype& sedsetup)
{
  // The fractions are renewed before the cap reads them. Only this share of the total
  // concentration is suspended, so a fraction of 0.25 makes the cap four times as high as for the
  // whole load.
  const View2<const double> fracsus = updatesedcoeffdatacellfracsus(sedcoeffdata, sedcontrol);
  limittodrydensity(sedcoeffdata, sedgrains, sedcoeffdata.celladaptcoeffsus, [&](int j, int k) {
    return fracsus(j, k) * getsedsetupcontotinicellgrain(sedsetup, j, k);
  });
}

void computesedadaptcoefftotlength(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                   const sedcontroltype& sedcontrol)
{
  setbylength(sedcoeffdata, sedgrains, sedcoeffdata.seddatatot.celladaptcoeff,
              [&](int, int) { return sedcontrol.adaptlengthtot; });
}

void computesedadaptcoefftotalpha(sedcoeffdatatype& sedcoeffdata, const sedcontroltype& sedcontrol)
{
  // The constant goes in as given, without bounded, and for all classes, cohesive ones included.
  setactivecells(sedcoeffdata, sedcoeffdata.seddatatot.celladaptcoeff, {1, sedcoeffdata.numgrains},
                 [&](int, int) { return sedcontrol.adaptcoefftot; });
}

void computesedadaptcoefftoterosdepolen(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                        const sedcontroltype& sedcontrol, const sedsetuptype& sedsetup)
{
  setbylength(sedcoeffdata, sedgrains, sedcoeffdata.seddatatot.celladaptcoeff, [&](int j, int k) {
    return exchange(sedcoeffdata, sedsetup, j, k)
        .meanlength(sedcontrol.adapteroslengthtot, sedcontrol.adaptdepolengthtot);
  });
}

// The load that adapts more slowly decides.
void computesedadaptcoefftotmaxlen(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains)
{
  sedhydromodule::updatesedhydrocellunitflow(sedcoeffdata.sedhydro);
  setactivecells(
      sedcoeffdata, sedcoeffdata.seddatatot.celladaptcoeff, noncohesive(sedgrains), [&](int j, int k) {
        // A longer adaptation length means a smaller coefficient, so the slower load is the
        // smaller of the two: a bed value of 2 beside a suspended value of 0.5 gives 0.5. The
        // bed's lengths and the suspended coefficients have to be in place by now.
        return atmost(coefficientoflength(sedcoeffdata, sedcoeffdata.celladaptlengthbed(j, k), j, k),
                      sedcoeffdata.celladaptcoeffsus(j, k));
      });
}

// With the bed load's constant length, whatever its method.
void computesedadaptcoefftotwghtlen(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                    const sedcontroltype& sedcontrol)
{
  sedhydromodule::updatesedhydrocellunitflow(sedcoeffdata.sedhydro);
  const View2<const double> fracsus = updatesedcoeffdatacellfracsus(sedcoeffdata, sedcontrol);
  setactivecells(sedcoeffdata, sedcoeffdata.seddatatot.celladaptcoeff, noncohesive(sedgrains),
                 [&](int j, int k) {
                   const double bed = coefficientoflength(sedcoeffdata, sedcontrol.adaptlengthbed, j, k);
                   // A suspended fraction of 0.25 with coefficients of 4 and 2 gives 0.25 * 4 +
                   // 0.75 * 2 = 2.5. The coefficients are averaged, not the lengths.
                   return fracsus(j, k) * sedcoeffdata.celladaptcoeffsus(j, k) + (1 - fracsus(j, k)) * bed;
                 });
}

void computesedcoeffdataadaptcoefftotlim(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                         const sedsetuptype& sedsetup)
{
  limittodrydensity(sedcoeffdata, sedgrains, sedcoeffdata.seddatatot.celladaptcoeff,
                    [&](int j, int k) { return getsedsetupcontotinicellgrain(sedsetup, j, k); });
}

} // namespace

// A constant length or coefficient stands in its array from the check on.
void computesedcoeffdataadaptcoeffbed(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                      const sedcontroltype& sedcontrol, const sedsetuptype& sedsetup)
{
  // Only the two methods whose lengths change from step to step compute anything. The three that
  // return leave celladaptlengthbed as it was.
  switch (const int method = sedcontrol.adaptbedmethodid) {
  case adaptbed::none:
  case adaptbed::length:
  case adaptbed::time: return;
  case adaptbed::erosdepolength:
    return computesedadaptcoeffbederosdepolen(sedcoeffdata, sedgrains, sedcontrol, sedsetup);
  case adaptbed::depthdependentlength:
    return computesedadaptcoeffbeddepthdependent(sedcoeffdata, sedgrains, sedcontrol);
  default:
    errorsedmsgint1("COMPUTESedCoeffDataAdaptCoeffBed: Invalid Adaptation Method for Bed-Load", method);
  }
}

void computesedcoeffdataadaptcoeffsus(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                      const sedcontroltype& sedcontrol, const sedsetuptype& sedsetup)
{
  // The cases break instead of returning, so the cap below is reached after every valid method,
  // also after one that computes nothing here.
  switch (const int method = sedcontrol.adaptsusmethodid) {
  case adaptsus::none:
  case adaptsus::time:
  case adaptsus::coefficient:
  case adaptsus::erosdepolength:
  case adaptsus::gallappatti: break;
  case adaptsus::length: computesedadaptcoeffsuslength(sedcoeffdata, sedgrains, sedcontrol); break;
  case adaptsus::armaninidisilvio: computesedadaptcoeffsusarmaninidisilvio(sedcoeffdata, sedgrains); break;
  case adaptsus::lin: computesedadaptcoeffsuslin(sedcoeffdata, sedgrains); break;
  case adaptsus::zhoulin: computesedadaptcoeffsuszhoulin(sedcoeffdata, sedgrains, sedsetup); break;
  default:
    errorsedmsgint1("COMPUTESedCoeffDataAdaptCoeffSus: Invalid Adaptation Method for Suspended-Load", method);
  }
  if (sedcontrol.adaptcoefflim)
    computesedcoeffdataadaptcoeffsuslim(sedcoeffdata, sedgrains, sedcontrol, sedsetup);
}

} // namespace sedcoeffdataadaptcoeffmodule

void computesedcoeffdataadaptcoefftot(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                      const sedcontroltype& sedcontrol, const sedsetuptype& sedsetup)
{
  using namespace sedcoeffdataadaptcoeffmodule;
  const int method = sedcontrol.adapttotmethodid;
  // Only these two methods read the arrays of the separate loads, so the others skip that work. It
  // has to come before the switch, which uses both arrays.
  if (method == adapttot::maxbedsuslength || method == adapttot::weighted) {
    computesedcoeffdataadaptcoeffbed(sedcoeffdata, sedgrains, sedcontrol, sedsetup);
    computesedcoeffdataadaptcoeffsus(sedcoeffdata, sedgrains, sedcontrol, sedsetup);
  }
  switch (method) {
  case adapttot::none:
  case adapttot::time: break;
  case adapttot::length: computesedadaptcoefftotlength(sedcoeffdata, sedgrains, sedcontrol); break;
  case adapttot::coefficient: computesedadaptcoefftotalpha(sedcoeffdata, sedcontrol); break;
  case adapttot::erosdepolength:
    computesedadaptcoefftoterosdepolen(sedcoeffdata, sedgrains, sedcontrol, sedsetup);
    break;
  case adapttot::maxbedsuslength: computesedadaptcoefftotmaxlen(sedcoeffdata, sedgrains); break;
  case adapttot::weighted: computesedadaptcoefftotwghtlen(sedcoeffdata, sedgrains, sedcontrol); break;
  default:
    errorsedmsgint1("COMPUTESedCoeffDataAdaptCoeffTot: Invalid Adaptation Method for Total Load", method);
  }
  // Last, so that it acts on the coefficient the switch left, a constant one included.
  if (sedcontrol.adaptcoefflim) computesedcoeffdataadaptcoefftotlim(sedcoeffdata, sedgrains, sedsetup);
}

void setsedcoeffdataadaptcoefftotconst(sedcoeffdatatype& sedcoeffdata, double adaptcoefconst)
{
  seddataloadmodule::setseddataloadadaptcoeffconst(sedcoeffdata.seddatatot, adaptcoefconst);
}

void setsedcoeffdataadaptcoefftotclass(sedcoeffdatatype& sedcoeffdata, View1<const double> celladaptcoeff)
{
  seddataloadmodule::setseddataloadadaptcoeffgrain(sedcoeffdata.seddatatot, celladaptcoeff);
}

} // namespace surface::sedcoeffdatamodule
