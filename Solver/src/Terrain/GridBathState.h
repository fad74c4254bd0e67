// Hydraulic state: what the bathymetry gives at the current water levels of all cells or all faces.
#pragma once

#include "Solver/src/Terrain/GridBathymetry.h"

namespace surface {

// A record holds cells or faces. The levels are those at which the other entries were looked up last.
struct bathstatetype {
  Array1<double> cellhstate;
  Array1<double> cellareastate; // wet area
  Array1<double> cellvolstate;
  // From the second columns of split tables, see bathymetrycell
  Array1<double> cellhnstate;
  Array1<double> cellareanstate;
  Array1<double> cellvolnstate;

  Array1<double> facehstate;
  Array1<double> faceareastate; // flow area
  Array1<double> facehydradstate;
  Array1<double> facemanningstate;
  bool computefaceconvbyarea = false;
  Array1<double> faceconvbyareastate; // conveyance over flow area
  bool computefaceconveyance = false;
  Array1<double> faceconveyancestate;
  bool manningconveyances = false; // the conveyances follow Manning's formula from the other entries
  bool mudconveyances = false;     // the friction of mud and debris writes the conveyances, and nobody else
  bool computefacedepth = false;   // setting the level of one face renews its depth too
  bool uptodatefacedepth = false;
  Array1<double> facedepthstate; // flow area over top width

  bathymetry* bathy = nullptr; // the region's; lookups leave their interval in its tables
  // The bathymetry's tablechanges when the levels of each kind were last forgotten
  int celltablechanges = 0;
  int cellntablechanges = 0;
  int facetablechanges = 0;
};

namespace gridbathstate {

void initbathstatecells(bathstatetype& bathstate, bathymetry& bathy, int numcell);
void initbathstatefaces(bathstatetype& bathstate, bathymetry& bathy, int numface, bool computefconvbyarea,
                        bool computefconveyance);

void allocatebathstate(bathstatetype& bathstate, int numcell, int numface, bool computecvoldecomp,
                       bool computefconvbyarea, bool computefconveyance);
void allocatebathstatecells(bathstatetype& bathstate, int num, bool computecvoldecomp);
void allocatebathstatefaces(bathstatetype& bathstate, int num, bool computefconvbyarea,
                            bool computefconveyance);
void deallocatebathstate(bathstatetype& bathstate);
void deallocatebathstatecells(bathstatetype& bathstate);
void deallocatebathstatefaces(bathstatetype& bathstate);

void updatecellstate(bathstatetype& bathstate, View1<const double> cellwsel);
void updatecellstatevol(bathstatetype& bathstate, View1<const double> cellvol);
void updatecellnstate(bathstatetype& bathstate, View1<const double> cellwsel);

// State of all faces from the levels of all cells, boundary cells included; for the methods see
// gridbathymetry::facemethod.

// With conveyances from Manning's formula.
void updatefacestate(bathstatetype& bathstate, int method, View1<const double> cellwsel,
                     View1<const double> facevel);
// With conveyances from a friction that grows with the velocity (faceveln, not negative).
void updatefacestategamma(bathstatetype& bathstate, int method, View1<const double> cellwsel,
                          View1<const double> facevel, View1<const double> faceveln, double grav,
                          double gamma);
// With face depths in place of conveyances.
void updatefacestatennwsel(bathstatetype& bathstate, int method, View1<const double> cellwsel,
                           View1<const double> facevel);
void updatefacedepthall(bathstatetype& bathstate);

// The water in a cell, also where its table is split.
inline double cellvolume(const bathstatetype& bathstate, int j)
{
  const double rising = bathstate.cellvolstate(j);
  return bathstate.bathy->hasbathcellsnp ? rising - bathstate.cellvolnstate(j) : rising;
}

double getfaceconveyancestate(const bathstatetype& bathstate, int k);
double getfaceconvbyareastate(const bathstatetype& bathstate, int k);
double getfacehstate(const bathstatetype& bathstate, int k);

// Gives face k the water level fwsel.
void setbathfacewsel(bathstatetype& bathstate, double fwsel, int k);

} // namespace gridbathstate
} // namespace surface
