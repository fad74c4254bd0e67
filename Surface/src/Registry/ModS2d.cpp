/*
 * Keeps the sediment regions, their size records and the shared grain classes in one registry, and
 * hands out a region by its subbasin's name. A lookup goes through the control records, whose
 * index is also the position of the region and of its size record. The rest releases these records
 * and gives a bed or a linear solver its starting settings.
 */
#include "Surface/src/Registry/ModS2d.h"

#include "Common/src/Log.h"
#include "Sediment/src/Bed/SedBedSetters.h"
#include "Surface/src/Registry/SubbasinControl.h"

#include <cmath>
#include <memory>

namespace surface::mod_s2d {

namespace {

struct registry {
  sedmultitype sedmulti;
  Array1<sedsizetype> sedsizearray;
  sedgrainstype sedgrains;
  Array1<double> grainproperties;
};

registry& records()
{
  // Never destroyed, so references to its parts stay good until the process ends.
  static auto& only = *new registry;
  return only;
}

int findregion(std::string_view caller, std::string_view subbasinname)
{
  const int idx = subbasincontrolmodule::getsubbasincontrolindex(subbasinname);
  // The range is tested first, because a basin without sediment has no region to ask.
  if (idx > 0 && idx <= numsedregions() && sedregionmodule::isinitialised(sedmulti().sedregionarray(idx)))
    return idx;
  logline(logunit, caller, ": Failed to find sediment region for name: ", trimmed(subbasinname));
  return 0;
}

} // namespace

constinit bool is_s2d = false;

sedmultitype& sedmulti() { return records().sedmulti; }
Array1<sedsizetype>& sedsizearray() { return records().sedsizearray; }
sedgrainstype& sedgrains() { return records().sedgrains; }
Array1<double>& grainproperties() { return records().grainproperties; }

int getsedregionindex(std::string_view subbasinname) { return findregion("GETSedRegionIndex", subbasinname); }

sedregiontype* getsedregion(std::string_view subbasinname)
{
  const int idx = findregion("GETSedRegion", subbasinname);
  return idx > 0 ? &sedmulti().sedregionarray(idx) : nullptr;
}

sedregiontype* getcheckedsedregion(std::string_view subbasinname)
{
  // A missing region leaves a line in the log, but one that is merely unchecked gives null
  // silently.
  sedregiontype* sedregion = getsedregion(subbasinname);
  return sedregion && sedregion->sedcontrol.calcsed ? sedregion : nullptr;
}

void releasesedregion(int idx)
{
  if (idx > numsedregions()) return;
  // A region never moves, and its own release would keep its settings.
  sedregiontype* sedregion = &sedmulti().sedregionarray(idx);
  // Rebuilding in place keeps the address, so pointers to the region remain usable.
  std::destroy_at(sedregion);
  std::construct_at(sedregion);
  sedsizearray()(idx) = {};
}

void releasesedregions()
{
  // The regions go first, since they may point into the size records.
  sedmultimodule::deallocatesedmulti(sedmulti());
  sedsizemodule::deallocatesedsizearray(sedsizearray());
  sedmulti().calc = is_s2d = false;
}

void releasesedgrains()
{
  sedgrains() = {};
  grainproperties().release();
  // The default weights live outside the registry and need their own reset.
  sedgrainsmodule::restoredryweightdefaults();
}

void laybed(sedbedtype& sedbed, View1<const double> fractions, const sedgrainstype& sedgrains)
{
  sedbedmodule::setsedbedlayerthicknessconst(sedbed, 1);
  // Volumes add up, not densities: halves by weight with dry densities 60 and 30 give 1 / (0.5/60
  // + 0.5/30) = 40.
  sedbedmodule::setsedbeddrydensityconst(sedbed,
                                         1 / sedimentlibrarymodule::dotinverse(fractions, sedgrains.rhodry));
}

void chooselinearsolver(sedcontroltype& sedcontrol, int cells)
{
  using namespace slscontrolmodule;
  slscontroltype& solver = sedcontrol.trancontroltot.slscontrol;
  setslscontrolmatrixsolvername(solver, "FGMRES");
  setslscontrolpreconditionername(solver, "SOR");
  setslscontrolsorrelaxationexplicit(solver, 1.3);
  // The limits grow slowly with the mesh: 10000 cells give 9 sweeps here, and at least 3 and at
  // most 11 inner iterations below.
  setslscontrolsoriterationsmax(solver, int(1.2 * std::pow(cells, 0.21)) + 1);
  setslscontroliterationsmininner(solver, int(0.22 * std::pow(cells, 0.25)) + 1);
  setslscontroliterationsmaxinner(solver, int(0.2 * std::pow(cells, 0.38)) + 5);
  setslscontrolissymmetricpositivedefinite(solver, false);
  // The three limits are computed from the concentration tolerance now, so it must be set before
  // this call.
  setslscontrolresidualrmstolerance(solver, sedcontrol.tolconccorrms * 1e-8);
  setslscontrolresidualrmsrelativechange(solver, sedcontrol.tolconccorrms * 1e-10);
  setslscontrolresidualrmsdivergence(solver, sedcontrol.tolconccorrms * 10);
}

} // namespace surface::mod_s2d
