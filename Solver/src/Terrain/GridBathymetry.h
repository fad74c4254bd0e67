// The sub-grid bathymetry of a region: an elevation table for every cell and face.
#pragma once

#include "Solver/src/Terrain/GridBathCell.h"
#include "Solver/src/Terrain/GridBathFace.h"

#include <cstdint>
#include <string_view>

namespace surface {

struct gridgeomtype;
struct bdrygeomtype;

struct groundpoint {
  double x = 0;
  double y = 0;
  double z = 0;
};

struct bathymetry {
  Array1<double> cellz;    // lowest elevation of each cell; of a boundary cell, that of its face
  Array1<double> facez;    // lowest elevation (invert) of each face
  Array1<double> facedz;   // step of the bed across each face, from its left to its right cell
  Array1<double> facefall; // height by which the ground falls along each face, if it slopes evenly
  Array1<double> facetilt; // share of that which the land around falls by too: 1 on a hillside, 0 in a valley
  Array1<double> facecrest; // height of a crest that lies on each face, above the ground on both sides
  Array1<double> cellfall;  // by which the ground falls within each cell, if it slopes evenly; of a boundary
                            // cell, the bed on the way to its outlet
  Array1<groundpoint> nodeground; // mean of the internal cells around each node
  Array1<bathymetrycell> bathcells;
  Array1<bathymetryface> bathfaces;
  Array1<double> cellmeandepth; // over the internal cells' plan area, at the last levels of the faces
  bool hasbathcellsnp = false;  // the cell tables are split, see bathymetrycell
  int tablechanges = 0; // whoever changes a table counts it here, and all levels are then looked up again

  // The mesh's own arrays
  View1<const int> facelcell;
  View1<const int> facercell;
  View1<const double> facelength;
  View1<const double> cellbatha;
  View1<const std::uint8_t> iscellbdry;

  // The numbers of all tables, table after table
  TableArena cellmemory;
  TableArena facememory;
};

namespace gridbathymetry {

// Builds all tables from the host's, whose starts count from 1: a column (start, rows) for each cell and
// face, (elevation, volume) for each row of a cell and (elevation, flow area, wetted perimeter, Manning's n)
// for each row of a face. Faulty tables leave one line with the subbasin's name and the first fault, and an
// empty bathymetry: the answer is false.
bool initbathymetry(bathymetry& bathy, const gridgeomtype& gridgeom, const bdrygeomtype& bdrygeom,
                    View2<const int> cellvolelevinfo, View2<const double> cellvolelevval,
                    View2<const int> faceareaelevinfo, View2<const double> faceareaelevval,
                    std::string_view subbasinname);
void initbathcellinfo(bathymetry& bathy, const gridgeomtype& gridgeom, View2<const int> cellvolelevinfo,
                      View2<const double> cellvolelevval);
void initbathfaceinfo(bathymetry& bathy, const gridgeomtype& gridgeom, View2<const int> faceareaelevinfo,
                      View2<const double> faceareaelevval);

// Lowest elevation of face k and the step of the bed across it, from its table and its cells. A boundary cell
// lies as low as its face, and the step to it goes down from the top of the cell inside. A wall stands on the
// higher of its two cells.
void setfacebed(bathymetry& bathy, int k);

// How the ground slopes within the cells and along and beside the faces (cellfall, facefall, facetilt,
// facecrest). Whoever moves it calls it again.
void findslopes(bathymetry& bathy, const gridgeomtype& gridgeom);
// The bed before the outlet at face k falls as its slope tells, and not as the banks beside it.
void setoutletbed(bathymetry& bathy, const gridgeomtype& gridgeom, double slope, int k);

// Tables without rows.
void allocatebathymetry(bathymetry& bathy, int numcell, int numnode, int numface);
void allocatebathcells(bathymetry& bathy, int num);
void allocatebathfaces(bathymetry& bathy, int num);
void deallocatebath(bathymetry& bathy);
void deallocatebathcells(bathymetry& bathy);
void deallocatebathfaces(bathymetry& bathy);
void rescalebath(bathymetry& bathy, double lengthmultiplier);

// Splits all cell tables when the area of one falls somewhere.
void preprocessbathcellsnp(bathymetry& bathy);
// Splits all tables when one of the first so many cells narrows by more than Newton's method can bear.
void splitnarrowingcells(bathymetry& bathy, int numinternal);

// Area and volume of cells at their water levels. The array of levels (cbathh) keeps what was asked last.
void updatecellwselall(bathymetry& bathy, View1<const double> cellwsel, View1<double> cbathh,
                       View1<double> cbatharea, View1<double> cbathvol);
inline void updatecellwsel(bathymetry& bathy, View1<const double> cellwsel, View1<double> cbathh,
                           View1<double> cbatharea, View1<double> cbathvol, int j)
{
  gridbathcell::updatebathcell(bathy.bathcells(j), cellwsel(j), cbathh(j), cbatharea(j), cbathvol(j));
}
// Area and volume in the second columns of split tables.
void updatecellwselnall(bathymetry& bathy, View1<const double> cellwsel, View1<double> cbathhn,
                        View1<double> cbatharean, View1<double> cbathvoln);
inline void updatecellwseln(bathymetry& bathy, View1<const double> cellwsel, View1<double> cbathhn,
                            View1<double> cbatharean, View1<double> cbathvoln, int j)
{
  gridbathcell::updatebathcelln(bathy.bathcells(j), cellwsel(j), cbathhn(j), cbatharean(j), cbathvoln(j));
}
// Water level and area of cells at their volumes; here the volumes keep what was asked last.
void updatecellvolall(bathymetry& bathy, View1<const double> cellvol, View1<double> cbathvol,
                      View1<double> cbatharea, View1<double> cbathh);
inline void updatecellvol(bathymetry& bathy, View1<const double> cellvol, View1<double> cbathvol,
                          View1<double> cbatharea, View1<double> cbathh, int j)
{
  gridbathcell::updatebathcellvol(bathy.bathcells(j), cellvol(j), cbathvol(j), cbatharea(j), cbathh(j));
}

// Ways to take a face's water level from its two cells.
enum facemethod { average = 1, highest = 2, upwind = 3, verlim = 4, palori = 5, verlimaverage = 6 };

// Water level of every face, and flow area, hydraulic radius and Manning's n at that level.
void updatefacewselall(bathymetry& bathy, int method, View1<const double> cellwsel,
                       View1<const double> facevel, View1<double> fbathh, View1<double> fbatharea,
                       View1<double> fbathhydrad, View1<double> fbathmanning);
// Water level of face k.
double computefacewsel(bathymetry& bathy, int method, View1<const double> cellwsel,
                       View1<const double> facevel, int k);

// One Manning n for each face.
void setbathfacemanningall(bathymetry& bathy, View1<const double> fbathmanning);

} // namespace gridbathymetry
} // namespace surface
