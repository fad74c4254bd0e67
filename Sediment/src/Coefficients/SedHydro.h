// The water as the sediment sees it: links to the flow's state, and the velocity, roughness and bed shear
// that only the sediment needs. Feet, seconds, slugs and pounds; Manning's n in s/ft^(1/3).
#pragma once

#include "Common/src/WaterAndGrain.h"
#include "Sediment/src/Setup/SedSubregions.h"

#include <cmath>
#include <cstdint>

namespace surface {

struct bathymetrycell;
struct geom2dtype;
struct sedbathycelltype;
struct sedbathytype;
struct sedcontroltype;

// A face with no more hydraulic radius than this is dry, ft.
inline constexpr double dryfaceradius = 1e-20;

// The sub-regions of one cell, from the lowest up.
struct sedhydrocelltype {
  int numsubregions = 0;
  View1<const int> idx; // positions in the flat results, which leave room for the most that a cell may have
  View1<double> subcelldepth, subcellvel;
  TableColumn<const double> subcellmanningtotal, subcellmanningskin; // all are the cell's own
  View1<double> subcellsheartotal, subcellshearskin;
};

// Arrays of cells cover the internal ones.
struct sedhydrotype {
  int numcells = 0, numcellsint = 0, numfaces = 0;
  int numwater = 0;

  // The flow's own
  const geom2dtype* geom2d = nullptr;
  View1<const double> cellvolstate, cellinivol; // ft3: now, and at the start of the flow's step
  View1<const double> cellh, cellareawet, cellux, celluy;
  View1<double> celldepth, cellhydrad;
  View1<const double> faceh, facearea, facehydrad, facedepth, facevel, facevelmag, facemanning, faceflow;
  View1<const double> faceeddyvis;                     // a single 0 for a flow that has none
  View1<double> watertemp, waterdensity, waterkinvisc; // see waterindex
  const std::int64_t* waterstateid = nullptr;

  // To be set by whoever lets the flow go on without the sediment, or restores the sediment from a file. The
  // next step then brings what it takes from the last one to the present flow.
  bool hasmissedflow = false;
  Array1<double> cellvolcor; // the volume that the engine's depth correction began with
  Array1<double> cellvx, cellvy, cellvm;
  Array1<double> celldeepening; // how much deeper the water runs than its cell's mean depth, ft; or less
  View1<double> cellu, cellv, cellvel; // other names of cellvx, cellvy and cellvm
  bool uptodatecellunitflow = false;
  Array1<double> cellq, faceq;                        // ft2/s
  Array1<double> cellbedsheartotal, cellbedshearskin; // lb/ft2
  Array1<double> cellmanningtotal, cellmanningskin, cellmanningbedform, cellmanningflow;
  bool ismanningflowgiven = false; // by a caller, and not by the faces
  bool uptodatefaceperimeter = false;
  Array1<double> faceperimeter;

  // A sediment step that spans several steps of the flow. The face arrays hold sums while it is open.
  int periodcounter = 0;
  double periodelapsed = 0;
  Array1<double> faceflowperavg, faceareaperavg, cellvoliniper;

  // By sub-region number; only the sub-cell methods that read them have them computed.
  View1<const int> subregionstart;
  Array1<int> idx;
  Array1<double> subcelldepth, subcellvel, subcellsheartotal, subcellshearskin;

  [[gnu::always_inline]] sedhydrocelltype cells(int j) const
  {
    const subregionrange own(subregionstart, j);
    return {own.count,
            own.of(idx),
            own.of(subcelldepth),
            own.of(subcellvel),
            {&cellmanningtotal(j), 0, own.count, 0},
            {&cellmanningskin(j), 0, own.count, 0},
            own.of(subcellsheartotal),
            own.of(subcellshearskin)};
  }
};

// What a formula needs of the flow over a cell, or over one of its sub-regions.
struct sedflow {
  double depth = 0, hydrad = 0, vel = 0;
  double sheartotal = 0, shearskin = 0;
  double manningtotal = 0, manningskin = 0;
};

// That at which the water runs through. On a slope the cell's mean depth can be that of a pool, ft.
inline double flowdepthofcell(const sedhydrotype& sedhydro, int j)
{
  return sedhydro.celldepth(j) + sedhydro.celldeepening(j);
}

// Until a step has its shear, that is the last one's.
[[gnu::always_inline]] inline sedflow flowofcell(const sedhydrotype& sedhydro, int j)
{
  const double mean = sedhydro.celldepth(j), depth = flowdepthofcell(sedhydro, j);
  return {depth,
          mean > 0 ? sedhydro.cellhydrad(j) * (depth / mean) : 0,
          sedhydro.cellvm(j),
          sedhydro.cellbedsheartotal(j),
          sedhydro.cellbedshearskin(j),
          sedhydro.cellmanningtotal(j),
          sedhydro.cellmanningskin(j)};
}

// Its depth is its hydraulic radius too.
[[gnu::always_inline]] inline sedflow flowofsubregion(const sedhydrotype& sedhydro, int j, int s)
{
  const sedhydrocelltype cell = sedhydro.cells(j);
  return {cell.subcelldepth(s),       cell.subcelldepth(s),     cell.subcellvel(s),
          cell.subcellsheartotal(s),  cell.subcellshearskin(s), sedhydro.cellmanningtotal(j),
          sedhydro.cellmanningskin(j)};
}

// Which of the waters fills cell j.
inline int waterindex(const sedhydrotype& sedhydro, int j) { return std::min(j, sedhydro.numwater); }

inline sedwater waterofcell(const sedhydrotype& sedhydro, double grav, int j)
{
  const int w = waterindex(sedhydro, j);
  return {grav, sedhydro.waterdensity(w), sedhydro.waterkinvisc(w)};
}

// Of the total shear, ft/s.
inline double shearvelocityofcell(const sedhydrotype& sedhydro, int j)
{
  return std::sqrt(sedhydro.cellbedsheartotal(j) / sedhydro.waterdensity(waterindex(sedhydro, j)));
}

namespace sedhydromodule {

// The record keeps the address of the water's id, and the view of the starts.
void initsedhydro(sedhydrotype& sedhydro, const geom2dtype& geom2d, int numwater,
                  const std::int64_t& waterstateid, View1<const int> subregionstart,
                  View1<const int> cellmaxsedsubregions);
void allocatesedhydro(sedhydrotype& sedhydro, int numcells, int numcellsint, int numfaces,
                      View1<const int> subregionstart);
// Counts, the period's counters and the flags of what is up to date stay.
void deallocatesedhydro(sedhydrotype& sedhydro);
// The flow's cellu and cellv become cellux and celluy, and its speed is not kept. No step brings them up to
// date: the record's own come from the faces.
void linksedhydro(sedhydrotype& sedhydro, const geom2dtype& geom2d, View1<const double> cellvolstate,
                  View1<const double> cellinivol, View1<const double> cellh, View1<double> celldepth,
                  View1<double> cellhydrad, View1<const double> cellareawet, View1<const double> cellvel,
                  View1<const double> cellu, View1<const double> cellv, View1<const double> faceh,
                  View1<const double> facearea, View1<const double> facehydrad, View1<const double> facedepth,
                  View1<const double> facevel, View1<const double> facevelmag, View1<const double> faceflow,
                  View1<const double> facemanning, View1<double> watertemp, View1<double> waterdensity,
                  View1<double> waterkinvisc);
void linksedhydrofaceeddyvis(sedhydrotype& sedhydro, View1<const double> faceeddyvis);
// A new step: unit flows and perimeters are out of date.
void preprocesssedhydro(sedhydrotype& sedhydro);

// Velocity, depth and unit flow of the active cells; zeros for the others.
void computesedhydrocellflow(sedhydrotype& sedhydro, View1<const int> indexcellactive,
                             View1<const int> indexcellinactive);
// Their shear, after their flow if that is still the last step's.
void computesedhydrocellbedshear(sedhydrotype& sedhydro, double grav, View1<const int> indexcellactive,
                                 View1<const int> indexcellinactive);
void computesedhydrocellbedshearcell(sedhydrotype& sedhydro, double grav, int j);
// u1, held between half and twice u2; 0 if they point apart.
double computevelocitylimiter(double u1, double u2);

// Computed at most once in a step. They answer the record's array.
View1<const double> updatesedhydrocellunitflow(sedhydrotype& sedhydro);
View1<const double> updatesedhydrofaceperimeter(sedhydrotype& sedhydro);
// Per area of a rill's bed, lb/(ft s), from slope, unit flow, and the rills' spacing and width.
void computesedhydrostreampowerrill(View1<double> omega, double waterunitweight, View1<const double> s,
                                    View1<const double> q, View1<const double> rsp, View1<const double> w,
                                    int numcellsint);

// Depth, velocity and shear of every sub-region, or the depth alone.
void computesedhydrosubcellall(sedhydrotype& sedhydro, const sedbathytype& sedbathy,
                               View1<const int> indexcellactive, View1<const int> indexcellinactive);
void computesedhydrosubcelldepth(sedhydrotype& sedhydro, const sedbathytype& sedbathy,
                                 View1<const int> indexcellactive, View1<const int> indexcellinactive);
// From the cell's level, speed, mean depth, and total and skin shear.
void computesedhydrocellsubcellall(const sedhydrocelltype& sedhydrocell, const sedbathycelltype& sedbathycell,
                                   const bathymetrycell& bathcell, double eta, double vel, double depth,
                                   double taused, double tauskin);
void computesedhydrocellsubcelldepth(const sedhydrocelltype& sedhydrocell,
                                     const sedbathycelltype& sedbathycell, const bathymetrycell& bathcell,
                                     double eta);

// These take n in s/m^(1/3). One value that is not above 1e-5 makes them do nothing.
void setsedhydrocellmanningtotalconst(sedhydrotype& sedhydro, double cellmansedconst);
void setsedhydrocellmanningskinconst(sedhydrotype& sedhydro, double cellmanskinconst);
void setsedhydrocellmanningtotalvar_d(sedhydrotype& sedhydro, View1<const double> cellmansed);
// Sets the flow's n as well.
void setsedhydrocellmanningtotalvar_r(sedhydrotype& sedhydro, View1<const float> cellmansed);
void setsedhydrocellmanningskinvar(sedhydrotype& sedhydro, View1<const double> cellmanskin);
// The mean n of the faces around each cell that has none yet.
void computesedhydrocellmanningflow(sedhydrotype& sedhydro);
void computesedhydrocellmanningflowcell(sedhydrotype& sedhydro, int j);
// That of the present flow, unless a caller has given it.
void followsedhydrocellmanningflow(sedhydrotype& sedhydro, View1<const int> indexcellactive);
// Scaled by the settings' factor, but never below the skin's n.
void computesedhydrocellmanningtotalfromflow(sedhydrotype& sedhydro, const sedcontroltype& sedcontrol);
// Scaled by the settings' factor.
void computesedhydrocellmanningtotalfromgrain(sedhydrotype& sedhydro, const sedcontroltype& sedcontrol);

// To be called after each step of the flow. When a sediment step is due, the means are ready and the settings
// hold its length.
void computesedhydrperiodaverage(sedhydrotype& sedhydro, sedcontroltype& sedcontrol, bool isinwarmup,
                                 bool isendwarmup, bool& isendofperiod);

} // namespace sedhydromodule
} // namespace surface
