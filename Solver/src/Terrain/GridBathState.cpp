/*
 * Holds what the elevation tables answer for each cell and face at the level last asked: areas,
 * volumes, hydraulic radii, roughness, and on request conveyances and depths. A state is first
 * allocated and tied to a bathymetry, then the update functions pass its arrays to the lookups,
 * which skip entries whose level or volume hasn't changed. That only works while the tables stay
 * the same, so change counters are compared before each pass over the arrays. Flags tell which
 * formula the stored conveyances follow and whether the depths still fit the levels.
 */
#include "Solver/src/Terrain/GridBathState.h"

#include "Common/src/Numbers.h"
#include "Common/src/Roots.h"
#include "Solver/src/Terrain/GridBathymetryFaces.h"

#include <cmath>

namespace surface::gridbathstate {

namespace {

// Conveyance over flow area by Manning's formula: the velocity at a slope of 1. A dry face has none, nor has
// a wall whose table tells no roughness for the water above it.
double manningconvbyarea(const bathstatetype& bathstate, int k)
{
  const double hydrad = bathstate.facehydradstate(k), manning = bathstate.facemanningstate(k);
  // Hydraulic radius to the power 2/3 over n, written as the radius times its inverse cube root:
  // radius 8 and n 0.04 give 8 * 0.5 / 0.04 = 100. The test for zero comes first because both
  // values are divisors here.
  return hydrad == 0 || manning == 0 ? 0.0 : hydrad * inversecuberoot(hydrad) / manning;
}

// Each array exists only when its flag is set. The face's area must already be that of the new
// level, as the conveyance is multiplied by it.
void storeconveyance(bathstatetype& bathstate, int k, double convbyarea)
{
  if (bathstate.computefaceconvbyarea) bathstate.faceconvbyareastate(k) = convbyarea;
  if (bathstate.computefaceconveyance)
    bathstate.faceconveyancestate(k) = convbyarea * bathstate.faceareastate(k);
}

void updateconveyance(bathstatetype& bathstate, int k)
{
  // Saves the cube root when neither array is kept; the getters then work it out when asked.
  if (bathstate.computefaceconvbyarea || bathstate.computefaceconveyance)
    storeconveyance(bathstate, k, manningconvbyarea(bathstate, k));
}

double facedepth(const bathstatetype& bathstate, int k)
{
  const double area = bathstate.faceareastate(k);
  // The width is read in the interval of the table's last lookup, so that lookup must have been
  // for this face's stored level. Area 30 and width 12 give a depth of 2.5.
  const double width = gridbathface::bathfacegetwidth(bathstate.bathy->bathfaces(k), bathstate.facehstate(k));
  return area == 0 || width == 0 ? 0.0 : area / width;
}

// A lookup skips what it was asked last time. Once the tables have changed, it must not.
void forgetifchanged(const bathstatetype& bathstate, int& tablechanges, View1<double> asked)
{
  if (tablechanges == bathstate.bathy->tablechanges) return;
  tablechanges = bathstate.bathy->tablechanges;
  // With the remembered keys unset, the next pass looks every entry up again, even where the level
  // is the same as before.
  asked.fill(unsetnumber);
}

template <class After>
void updatefaces(bathstatetype& bathstate, int method, View1<const double> cellwsel,
                 View1<const double> facevel, After after)
{
  // Cleared before the lookups, since new levels make the depths stale. A caller that wants
  // mudconveyances set has to do so after this call.
  bathstate.uptodatefacedepth = bathstate.mudconveyances = false;
  forgetifchanged(bathstate, bathstate.facetablechanges, bathstate.facehstate);
  gridbathymetry::updatefaces(*bathstate.bathy, method, cellwsel, facevel, bathstate.facehstate,
                              bathstate.faceareastate, bathstate.facehydradstate, bathstate.facemanningstate,
                              after);
}

} // namespace

void initbathstatecells(bathstatetype& bathstate, bathymetry& bathy, int numcell)
{
  allocatebathstate(bathstate, numcell, 0, bathy.hasbathcellsnp, false, false);
  // Only the address is kept, so the bathymetry must outlive its use through this state.
  bathstate.bathy = &bathy;
}

void initbathstatefaces(bathstatetype& bathstate, bathymetry& bathy, int numface, bool computefconvbyarea,
                        bool computefconveyance)
{
  // Zero cells releases any cell arrays, so a state set up here holds faces only. In the same way
  // initbathstatecells drops the faces.
  allocatebathstate(bathstate, 0, numface, bathy.hasbathcellsnp, computefconvbyarea, computefconveyance);
  bathstate.bathy = &bathy;
}

void allocatebathstate(bathstatetype& bathstate, int numcell, int numface, bool computecvoldecomp,
                       bool computefconvbyarea, bool computefconveyance)
{
  allocatebathstatecells(bathstate, numcell, computecvoldecomp);
  allocatebathstatefaces(bathstate, numface, computefconvbyarea, computefconveyance);
}

void allocatebathstatecells(bathstatetype& bathstate, int num, bool computecvoldecomp)
{
  deallocatebathstatecells(bathstate);
  bathstate.cellhstate.allocate(num, unsetnumber);
  bathstate.cellareastate.allocate(num);
  // Level and volume both start unset because either can be the key: updatecellstate compares
  // levels, updatecellstatevol volumes.
  bathstate.cellvolstate.allocate(num, unsetnumber);
  // Without the split the second arrays stay empty, and updatecellnstate has nothing to fill.
  if (!computecvoldecomp) return;
  bathstate.cellhnstate.allocate(num, unsetnumber);
  bathstate.cellareanstate.allocate(num);
  bathstate.cellvolnstate.allocate(num);
}

void allocatebathstatefaces(bathstatetype& bathstate, int num, bool computefconvbyarea,
                            bool computefconveyance)
{
  deallocatebathstatefaces(bathstate);
  bathstate.facehstate.allocate(num, unsetnumber);
  bathstate.faceareastate.allocate(num);
  bathstate.facehydradstate.allocate(num);
  bathstate.facemanningstate.allocate(num);
  bathstate.facedepthstate.allocate(num);
  bathstate.computefaceconvbyarea = computefconvbyarea;
  if (computefconvbyarea) bathstate.faceconvbyareastate.allocate(num);
  bathstate.computefaceconveyance = computefconveyance;
  if (computefconveyance) bathstate.faceconveyancestate.allocate(num);
  // Depths for single faces are off after each allocation, so a caller that wants them from
  // setbathfacewsel has to set this afterwards.
  bathstate.computefacedepth = false;
}

void deallocatebathstate(bathstatetype& bathstate)
{
  deallocatebathstatecells(bathstate);
  deallocatebathstatefaces(bathstate);
  bathstate.bathy = nullptr;
}

void deallocatebathstatecells(bathstatetype& bathstate)
{
  for (Array1<double>* array : {&bathstate.cellhstate, &bathstate.cellareastate, &bathstate.cellvolstate,
                                &bathstate.cellhnstate, &bathstate.cellareanstate, &bathstate.cellvolnstate})
    array->release();
}

void deallocatebathstatefaces(bathstatetype& bathstate)
{
  for (Array1<double>* array : {&bathstate.facehstate, &bathstate.faceareastate, &bathstate.facehydradstate,
                                &bathstate.facemanningstate, &bathstate.facedepthstate,
                                &bathstate.faceconvbyareastate, &bathstate.faceconveyancestate})
    array->release();
  // The flags must fall with the arrays, or storeconveyance would write into released ones and the
  // getters would read them.
  bathstate.computefaceconvbyarea = false;
  bathstate.computefaceconveyance = false;
  bathstate.manningconveyances = bathstate.mudconveyances = false;
  bathstate.uptodatefacedepth = false;
}

void updatecellstate(bathstatetype& bathstate, View1<const double> cellwsel)
{
  forgetifchanged(bathstate, bathstate.celltablechanges, bathstate.cellhstate);
  gridbathymetry::updatecellwselall(*bathstate.bathy, cellwsel, bathstate.cellhstate, bathstate.cellareastate,
                                    bathstate.cellvolstate);
}

void updatecellstatevol(bathstatetype& bathstate, View1<const double> cellvol)
{
  // Shares its counter with updatecellstate. Whichever runs first after a change of the tables
  // forgets its own key and renews level, area and volume together.
  forgetifchanged(bathstate, bathstate.celltablechanges, bathstate.cellvolstate);
  gridbathymetry::updatecellvolall(*bathstate.bathy, cellvol, bathstate.cellvolstate, bathstate.cellareastate,
                                   bathstate.cellhstate);
}

void updatecellnstate(bathstatetype& bathstate, View1<const double> cellwsel)
{
  // The second columns have a counter of their own, since the first ones may have caught up with
  // the tables already.
  forgetifchanged(bathstate, bathstate.cellntablechanges, bathstate.cellhnstate);
  gridbathymetry::updatecellwselnall(*bathstate.bathy, cellwsel, bathstate.cellhnstate,
                                     bathstate.cellareanstate, bathstate.cellvolnstate);
}

void updatefacestate(bathstatetype& bathstate, int method, View1<const double> cellwsel,
                     View1<const double> facevel)
{
  // Stored conveyances may come from another formula or not be filled yet. Then faces whose level
  // stays need a new value too, not just those that the lookup reports.
  const bool all = !bathstate.manningconveyances;
  updatefaces(bathstate, method, cellwsel, facevel, [&, all](int k, bool moves) {
    if (moves || all) updateconveyance(bathstate, k);
  });
  bathstate.manningconveyances = true;
}

void updatefacestategamma(bathstatetype& bathstate, int method, View1<const double> cellwsel,
                          View1<const double> facevel, View1<const double> faceveln, double grav,
                          double gamma)
{
  // Conveyance over area is here the root of grav / gamma times faceveln: with 9.8, 0.2 and 4 it
  // is 7 * 2 = 14. gamma must not be 0.
  const double factor = std::sqrt(grav / gamma);
  updatefaces(bathstate, method, cellwsel, facevel,
              [&](int k, bool) { storeconveyance(bathstate, k, factor * std::sqrt(faceveln(k) + 1e-20)); });
  // Makes the next updatefacestate replace the values of all faces.
  bathstate.manningconveyances = false;
}

void updatefacestatennwsel(bathstatetype& bathstate, int method, View1<const double> cellwsel,
                           View1<const double> facevel)
{
  updatefaces(bathstate, method, cellwsel, facevel, [](int, bool) {});
  bathstate.manningconveyances = false;
  // Conveyances are left alone here, and this flag keeps setbathfacewsel from writing Manning's
  // values over them. It is set after updatefaces, which clears it.
  bathstate.mudconveyances = true;
  updatefacedepthall(bathstate);
}

void updatefacedepthall(bathstatetype& bathstate)
{
  // Repeated calls cost nothing until the next updatefaces clears the flag.
  if (bathstate.uptodatefacedepth) return;
  foreachitem(bathstate.facehstate.size(),
              [&](int k) { bathstate.facedepthstate(k) = facedepth(bathstate, k); });
  bathstate.uptodatefacedepth = true;
}

double getfaceconveyancestate(const bathstatetype& bathstate, int k)
{
  if (bathstate.computefaceconveyance) return bathstate.faceconveyancestate(k);
  // Works without either array: the ratio is then computed from the stored radius and roughness
  // and multiplied by the stored area.
  return getfaceconvbyareastate(bathstate, k) * bathstate.faceareastate(k);
}

double getfaceconvbyareastate(const bathstatetype& bathstate, int k)
{
  return bathstate.computefaceconvbyarea ? bathstate.faceconvbyareastate(k) : manningconvbyarea(bathstate, k);
}

double getfacehstate(const bathstatetype& bathstate, int k) { return bathstate.facehstate(k); }

// Sets the level of one face, independent of the cells' levels. It doesn't compare the table
// counters, so after a change of the tables one of the updates of all faces has to run first.
void setbathfacewsel(bathstatetype& bathstate, double fwsel, int k)
{
  bathymetry& bathy = *bathstate.bathy;
  gridbathface::updatebathface(bathy.bathfaces(k), fwsel, bathy.facelength(k), bathstate.facehstate(k),
                               bathstate.faceareastate(k), bathstate.facehydradstate(k),
                               bathstate.facemanningstate(k));
  // Comes after the lookup, whose area, radius and roughness it uses.
  if (!bathstate.mudconveyances) updateconveyance(bathstate, k);
  if (bathstate.computefacedepth) bathstate.facedepthstate(k) = facedepth(bathstate, k);
}

} // namespace surface::gridbathstate
