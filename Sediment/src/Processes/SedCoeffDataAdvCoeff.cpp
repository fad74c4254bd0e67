/*
 * Works out how fast bed load, suspended load and both together move relative to the water, by
 * interior cell and grain class. computesedcoeffdataadvcoefftot runs the chain for the weighted
 * method: the suspended fractions, then the ratios of the bed load, then those of the suspension
 * from a tabulated profile, and last the combined ratio into seddatatot.
 * computesedcoeffdataadvcoefftotbdry carries that result to the boundary cells and so needs the
 * finished total. Methods that compute nothing leave their arrays as they are.
 */
#include "Sediment/src/Processes/SedCoeffDataAdvCoeff.h"

#include "Sediment/src/Processes/SedCoeffDataFracSus.h"
#include "Sediment/src/Processes/SedCoeffDataSpeeds.h"
#include "Sediment/src/Setup/SedGrains.h"
#include "Sediment/src/Setup/SedMessenger.h"

namespace surface::sedcoeffdatamodule {

namespace {

constexpr slackwater slack = {.vel = 1e-4, .depth = 1e-5, .value = 1};

// Grains that can flocculate don't travel as bed load.
void computesedcoeffdataadvcoeffbedvel(sedcoeffdatatype& sedcoeffdata, seddataloadtype& seddatabed,
                                       const sedhydrotype& sedhydro, const sedgrainstype& sedgrains,
                                       const sedcontroltype& sedcontrol)
{
  updatesedcoeffdatabedloadvel(sedcoeffdata, sedgrains, sedcontrol);
  foreachitem(sedcoeffdata.numcellsint, [&](int j) {
    // Classes are numbered from 1, and the first numfloccable are those that can flocculate; their
    // exact 0 is what computesedcoeffdataadvcoefftotweighted looks for.
    for (int k = 1; k <= sedgrains.numgrains; ++k)
      seddatabed.celladvcoeff(j, k) =
          k <= sedgrains.numfloccable ? 0 : bedloadratio(sedcoeffdata, sedhydro, j, k);
  });
}

// The table has to belong to the profile, which is why both are template arguments, paired once
// below.
template <auto& buildtable, concentrationprofile& profile>
void fillbyprofile(const sedcoeffdatatype& sedcoeffdata, seddataloadtype& seddatasus,
                   const sedhydrotype& sedhydro, const sedcontroltype& sedcontrol)
{
  buildtable();
  foreachitem(sedcoeffdata.numcellsint, [&](int j) {
    // The fall velocities come by waterindex, not by cell, while the result is the cell's own row
    // with one ratio per class.
    fillsuspendedratios<profile>(sedhydro, *sedcontrol.grav, slack, j,
                                 sedcoeffdata.fallvelgrain.column(waterindex(sedhydro, j)),
                                 seddatasus.celladvcoeff.row(j));
  });
}
constexpr auto& computesedcoeffdataadvcoeffsusexp =
    fillbyprofile<sedadvcoeffmodule::initsedadvcoeffsusexponential, exponentialprofile>;
constexpr auto& computesedcoeffdataadvcoeffsusrouse =
    fillbyprofile<sedadvcoeffmodule::initsedadvcoeffsusrouse, rouseprofile>;

// Flocs that are no bed load go with the suspension.
void computesedcoeffdataadvcoefftotweighted(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains)
{
  foreachitem(sedcoeffdata.numcellsint, [&](int j) {
    for (int k = 1; k <= sedgrains.numgrains; ++k) {
      const double bed = sedcoeffdata.seddatabed.celladvcoeff(j, k),
                   sus = sedcoeffdata.seddatasus.celladvcoeff(j, k);
      // A floc without bed load takes the suspended ratio whatever its suspended fraction, but no
      // more than the water's speed: 0.8 stays 0.8 and 1.2 becomes 1. A floccable class whose bed
      // ratio isn't 0 is weighted like the rest.
      const bool isfloc = k <= sedgrains.numfloccable && bed == 0;
      sedcoeffdata.seddatatot.celladvcoeff(j, k) =
          isfloc ? atmost(sus, 1.0) : totalloadratio(sedcoeffdata.cellfracsus(j, k), sus, bed, 0);
    }
  });
}

} // namespace

void computesedcoeffdataadvcoeffbed(sedcoeffdatatype& sedcoeffdata, seddataloadtype& seddatabed,
                                    const sedhydrotype& sedhydro, const sedgrainstype& sedgrains,
                                    const sedcontroltype& sedcontrol)
{
  // Any other method leaves the bed load's celladvcoeff untouched, without an error.
  if (sedcontrol.advcoeffbedmethodid == advcoeff::bedloadvelocity)
    computesedcoeffdataadvcoeffbedvel(sedcoeffdata, seddatabed, sedhydro, sedgrains, sedcontrol);
}

void computesedcoeffdataadvcoeffsus(sedcoeffdatatype& sedcoeffdata, seddataloadtype& seddatasus,
                                    const sedhydrotype& sedhydro, const sedcontroltype& sedcontrol)
{
  switch (sedcontrol.advcoeffsusmethodid) {
  case advcoeff::none:
  case advcoeff::grain: return;
  case advcoeff::exponential:
    return computesedcoeffdataadvcoeffsusexp(sedcoeffdata, seddatasus, sedhydro, sedcontrol);
  case advcoeff::rouse:
    return computesedcoeffdataadvcoeffsusrouse(sedcoeffdata, seddatasus, sedhydro, sedcontrol);
  default:
    sedmessengermodule::errorsedmsggen(
        "COMPUTESedCoeffDataAdvCoeffSus: Invalid Suspended-load Advection Coefficient Method");
  }
}

void computesedcoeffdataadvcoefftot(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                    const sedcontroltype& sedcontrol)
{
  const int method = sedcontrol.advcoefftotmethodid;
  if (method == advcoeff::none || method == advcoeff::grain) return;
  if (method != advcoeff::weighted)
    sedmessengermodule::errorsedmsgint1("Invalid total-load Advection Coefficient Method: ", method);
  // The weighting reads cellfracsus and both arrays of ratios, so all three are renewed before it.
  updatesedcoeffdatacellfracsus(sedcoeffdata, sedcontrol);
  computesedcoeffdataadvcoeffbed(sedcoeffdata, sedcoeffdata.seddatabed, sedcoeffdata.sedhydro, sedgrains,
                                 sedcontrol);
  computesedcoeffdataadvcoeffsus(sedcoeffdata, sedcoeffdata.seddatasus, sedcoeffdata.sedhydro, sedcontrol);
  computesedcoeffdataadvcoefftotweighted(sedcoeffdata, sedgrains);
}

void sedcoeffdataadvcoeffmodule::computesedcoeffdataadvcoefftotbdry(sedcoeffdatatype& sedcoeffdata,
                                                                    const sedsetuptype& sedsetup)
{
  computesedcoeffdatacopytobdry2(sedcoeffdata, sedsetup, sedcoeffdata.seddatatot.celladvcoeff, 0.0);
}

} // namespace surface::sedcoeffdatamodule
