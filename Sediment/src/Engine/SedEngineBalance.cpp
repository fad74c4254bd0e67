/*
 * Runs the balance routines of the transport module over the loads that foreachtransport hands
 * out, each with its own coefficients, control, setup and concentrations. The two discharge
 * methods that replace their output clear the array once and let the loads add up in it, while the
 * adding method leaves the clearing to its caller. The mass check goes through the same loads and
 * fills no array here.
 */
#include "Sediment/src/Engine/SedEngineBalance.h"

#include "Sediment/src/Engine/SedEngineTransports.h"
#include "Transport/src/Assembly/TranCoeffDataBalances.h"
#include "Transport/src/Assembly/TranCoeffDataBoundaries.h"

namespace surface::sedenginemodule {

void postprocesssedenginebdrydischargetot(sedenginetype& sedengine, sedcontroltype& sedcontrol,
                                          sedsetuptype& sedsetup, View2<double> cellbdryflux)
{
  // Cleared here and not in the loop, where each load would wipe out what the one before it had
  // added.
  cellbdryflux.fill(0);
  addsedenginebdrydischarge(sedengine, sedcontrol, sedsetup, cellbdryflux);
}

void addsedenginebdrydischarge(sedenginetype& sedengine, sedcontroltype& sedcontrol, sedsetuptype& sedsetup,
                               View2<double> cellbdryflux)
{
  foreachtransport(sedengine, sedcontrol, sedsetup, [&](const transport& load) {
    transportcoeffdata::postprocestranbdrycellflux(load.coeffdata, load.control, load.setup,
                                                   load.engine.cellstate, cellbdryflux);
  });
}

void postprocesssedenginebdrydischargetotsum(sedenginetype& sedengine, sedcontroltype& sedcontrol,
                                             sedsetuptype& sedsetup, View1<double> cellbdryflux)
{
  cellbdryflux.fill(0);
  foreachtransport(sedengine, sedcontrol, sedsetup, [&](const transport& load) {
    transportcoeffdata::postprocestranbdrycellfluxsum(load.coeffdata, load.control, load.setup,
                                                      load.engine.cellstate, cellbdryflux);
  });
}

void checksedmassbalance(sedenginetype& sedengine, sedcontroltype& sedcontrol, sedsetuptype& sedsetup)
{
  foreachtransport(sedengine, sedcontrol, sedsetup, [](const transport& load) {
    transportcoeffdata::checktranstatebalance(load.coeffdata, load.control, load.setup,
                                              load.engine.cellstate);
  });
}

} // namespace surface::sedenginemodule
