/*
 * Computes the correction factors beta of bed, suspended and total load for each cell and class.
 * Bed load takes them from its velocity, suspended load from a concentration profile, and the
 * total from both, weighted by the suspended fraction. The total must therefore come last. Active
 * cells are computed, while inactive ones get the least factor of their load, so that no stale
 * value remains in them.
 */
#include "Sediment/src/Processes/SedCoeffDataCorFac.h"

#include "Sediment/src/Processes/SedCoeffDataClasses.h"
#include "Sediment/src/Processes/SedCoeffDataFracSus.h"
#include "Sediment/src/Processes/SedCoeffDataSpeeds.h"
#include "Sediment/src/Setup/SedMessenger.h"

namespace surface::sedcoeffdatamodule {

namespace {

constexpr double slowestsuspension = 0.4;
// The value for slack water equals the lower bound of the profiles and the factor of inactive
// cells, so suspended load has one least factor throughout.
constexpr slackwater slack = {.vel = 1e-3, .depth = 1e-4, .value = slowestsuspension};

// Cells without water get the least factor of their load.
void setinactivecells(const sedcoeffdatatype& sedcoeffdata, View2<double> beta, double least)
{
  foreachinactivecell(sedcoeffdata, [&](int j) { beta.row(j).fill(least); });
}

void computesedcoeffdatacorfacbedvel(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains)
{
  const View2<double> beta = sedcoeffdata.trancoeffdatabed.cellbeta;
  setactivecells(sedcoeffdata, beta, allclasses(sedgrains),
                 [&](int j, int k) { return bedloadratio(sedcoeffdata, sedcoeffdata.sedhydro, j, k); });
  setinactivecells(sedcoeffdata, beta, slowestbedload);
}

template <concentrationprofile& profile>
double bounded(double zap, double depth, double ustar, double ws)
{
  // A profile result of 0.25 is raised to 0.4, while 0.7 passes unchanged.
  return atleast(profile(zap, depth, ustar, ws), slowestsuspension);
}

template <auto& buildtable, concentrationprofile& profile>
void fillbyprofile(sedcoeffdatatype& sedcoeffdata, const sedcontroltype& sedcontrol)
{
  // The profile's table is built before the pass that evaluates the profile. Pairing both as
  // template arguments keeps a profile from running with another's table.
  buildtable();
  const View2<double> beta = sedcoeffdata.trancoeffdatasus.cellbeta;
  foreachactivecell(sedcoeffdata, [&](int j) {
    // Handles all classes of a cell in one call, with the cell's fall velocities as input and its
    // row of beta as output.
    fillsuspendedratios<bounded<profile>>(sedcoeffdata.sedhydro, *sedcontrol.grav, slack, j,
                                          sedcoeffdata.fallvel.column(j), beta.row(j));
  });
  setinactivecells(sedcoeffdata, beta, slowestsuspension);
}
constexpr auto& computesedcoeffdatacorfacsusexponential =
    fillbyprofile<sedadvcoeffmodule::initsedadvcoeffsusexponential, exponentialprofile>;
constexpr auto& computesedcoeffdatacorfacsusrouse =
    fillbyprofile<sedadvcoeffmodule::initsedadvcoeffsusrouse, rouseprofile>;

void computesedcoeffdatacorfactotweighted(sedcoeffdatatype& sedcoeffdata, const sedcontroltype& sedcontrol)
{
  // Brings the suspended fractions up to date before they serve as weights.
  const View2<const double> fracsus = updatesedcoeffdatacellfracsus(sedcoeffdata, sedcontrol);
  const View2<const double> bed = sedcoeffdata.trancoeffdatabed.cellbeta.view();
  const View2<const double> sus = sedcoeffdata.trancoeffdatasus.cellbeta.view();
  const View2<double> beta = sedcoeffdata.trancoeffdatatot.cellbeta;
  setactivecells(sedcoeffdata, beta, {1, sedcoeffdata.numgrains}, [&](int j, int k) {
    // The bound is that of bed load, which is also what inactive cells get below.
    return totalloadratio(fracsus(j, k), sus(j, k), bed(j, k), slowestbedload);
  });
  setinactivecells(sedcoeffdata, beta, slowestbedload);
}

} // namespace

void computesedcoeffdatacorfacbed(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                  const sedcontroltype& sedcontrol)
{
  // Under any other method beta is left alone, which preserves values given by class.
  if (sedcontrol.corfacbedmethodid != corfac::bedloadvelocity) return;
  // The ratios are formed from the bed-load velocities, so these are updated first.
  updatesedcoeffdatabedloadvel(sedcoeffdata, sedgrains, sedcontrol);
  computesedcoeffdatacorfacbedvel(sedcoeffdata, sedgrains);
}

void computesedcoeffdatacorfacsus(sedcoeffdatatype& sedcoeffdata, const sedcontroltype& sedcontrol)
{
  switch (sedcontrol.corfacsusmethodid) {
  // Nothing to compute: values given by class were stored by the check and must not be
  // overwritten.
  case corfac::none:
  case corfac::grain: return;
  case corfac::exponential: return computesedcoeffdatacorfacsusexponential(sedcoeffdata, sedcontrol);
  case corfac::rouse: return computesedcoeffdatacorfacsusrouse(sedcoeffdata, sedcontrol);
  default:
    sedmessengermodule::errorsedmsggen(
        "COMPUTESedCoeffDataCorFacSus: Invalid Suspended-load Correction Factor Method");
  }
}

void computesedcoeffdatacorfactot(sedcoeffdatatype& sedcoeffdata, const sedcontroltype& sedcontrol)
{
  switch (const int method = sedcontrol.corfactotmethodid) {
  case corfac::none:
  case corfac::grain: return;
  // Reads the beta of both bed and suspended load, so their factors must already be current.
  case corfac::weighted: return computesedcoeffdatacorfactotweighted(sedcoeffdata, sedcontrol);
  default:
    sedmessengermodule::errorsedmsgint1(
        "COMPUTESedCoeffDataCorFacTot: Invalid Total-load Correction Factor Method ID: ", method);
  }
}

} // namespace surface::sedcoeffdatamodule
