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

// A place, and what its classes share.
struct detachmentplace {
  int j, s;
  double q;                      // ft2/s
  double shear;                  // lb/ft2
  double power;                  // of the stream, lb/(ft s); 0 if the law doesn't read it
  View1<const double> fractions; // of the active layer
};

// Unit flows and fractions must be up to date.
template <detachment law>
detachmentplace placeof(const sedcoeffdatatype& sedcoeffdata, const sedcontroltype& sedcontrol, int j, int s)
{
  const sedhydrotype& sedhydro = sedcoeffdata.sedhydro;
  const sedflow flow = flowofplace(sedhydro, j, s);
  const double q = unitflowofplace(sedhydro, j, s);
  const sedwater water = waterofcell(sedhydro, *sedcontrol.grav, j);
  const double power = law == detachment::bystreampower
                           ? sedimentlibrarymodule::streampower3(water.g, water.rho, flow.manningtotal,
                                                                 flow.vel, q, flow.hydrad)
                           : 0;
  return {j, s, q, flow.sheartotal, power, fractionsofplace(sedcoeffdata, j, s)};
}

// What the flow would detach of class k if the bed held nothing else, slug/(ft2 s).
template <detachment law>
double detachmentcapacity(const sedcoeffdatatype& sedcoeffdata, const sedcontroltype& sedcontrol,
                          const detachmentplace& place, int k)
{
  const int j = place.j, s = place.s;
  if (law == detachment::bystreampower)
    return sedimentlibrarymodule::sed_detach_pot_alhamdan_const(sedcoeffdata.komega(j), place.power);
  const double critical = s != wetpart && sedcontrol.calccritshearcor
                              ? sedcoeffdata.cells(j).critshearcor(s, k)
                              : sedcoeffdata.taucr(k, waterindex(sedcoeffdata.sedhydro, j));
  return sedimentlibrarymodule::sed_detach_pot_foster(sedcoeffdata.komega(j), place.shear, critical);
}

// What it would carry then, slug/(ft s).
inline double transportcapacity(const sedcoeffdatatype& sedcoeffdata, const detachmentplace& place, int k)
{
  const seddataloadcelltype load = sedcoeffdata.seddatatot.cells(place.j);
  if (place.s != wetpart) return load.tranpotwet(k, place.s);
  const sedbathycelltype terrain = sedcoeffdata.sedbathy->cells(place.j);
  return seddataloadmodule::meantranpotwet(load, terrain.numsubregionswet, terrain.subcelldiffareawet,
                                           sedcoeffdata.sedbathy->cellareawet(place.j), k);
}

} // namespace surface::sedcoeffdatamodule
