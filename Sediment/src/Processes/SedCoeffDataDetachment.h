// What the laws of Foster (1982) and Al-Hamdan et al. (2012) know of a place: the flow detaches grains until
// it carries its capacity. They differ only in what detaches.
#pragma once

#include "Sediment/src/Formulas/SedimentLibraryErosion.h"
#include "Sediment/src/Formulas/SedimentLibraryStreamPower.h"
#include "Sediment/src/Processes/SedCoeffDataPlaces.h"

namespace surface::sedcoeffdatamodule {

enum class detachment { byshear, bystreampower };

// Above its capacity a load settles with this share of the fall velocity.
inline constexpr double fosteralpha = 0.5;

// Of one class; detachment and transport as if the bed held nothing else.
struct capacities {
  double q;         // ft2/s
  double detaching; // slug/(ft2 s)
  double tranpot;   // slug/(ft s)
  double fraction;  // of the active layer
};

// Brings up to date what the laws read, and answers a function of the place (j, s) that answers the
// capacities as a function of the class.
inline auto capacitiesofplaces(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                               const sedcontroltype& sedcontrol, detachment law, bool bysubregion)
{
  using namespace sedimentlibrarymodule;
  sedhydromodule::updatesedhydrocellunitflow(sedcoeffdata.sedhydro);
  const auto fractionsof = fractionsofplaces(sedcoeffdata, sedgrains, bysubregion);
  return [&data = sedcoeffdata, &sedcontrol, law, fractionsof](int j, int s) {
    const sedhydrotype& sedhydro = data.sedhydro;
    const sedflow flow = flowofplace(sedhydro, j, s);
    const double q = unitflowofplace(sedhydro, j, s);
    const sedwater water = waterofcell(sedhydro, *sedcontrol.grav, j);
    const double power = law == detachment::bystreampower
                             ? streampower3(water.g, water.rho, flow.manningtotal, flow.vel, q, flow.hydrad)
                             : 0;
    const bool iscorrected = s != wetpart && sedcontrol.calccritshearcor;

    return [=, &data, fractions = fractionsof(j, s)](int k) -> capacities {
      const double taucr =
          iscorrected ? data.cells(j).critshearcor(s, k) : data.taucr(k, waterindex(data.sedhydro, j));
      const double detaching = law == detachment::byshear
                                   ? sed_detach_pot_foster(data.komega(j), flow.sheartotal, taucr)
                                   : sed_detach_pot_alhamdan_const(data.komega(j), power);
      const seddataloadcelltype load = data.seddatatot.cells(j);
      const sedbathycelltype terrain = data.sedbathy->cells(j);
      const double tranpot =
          s != wetpart
              ? load.tranpotwet(k, s)
              : seddataloadmodule::meantranpotwet(load, terrain.numsubregionswet, terrain.subcelldiffareawet,
                                                  data.sedbathy->cellareawet(j), k);
      return {q, detaching, tranpot, fractions(k)};
    };
  };
}

} // namespace surface::sedcoeffdatamodule
