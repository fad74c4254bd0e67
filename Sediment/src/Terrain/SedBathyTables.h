// Between the flow's elevation tables and the sub-regions and sub-segments. From one row of a table to the
// next, the wet area of a cell and the wet length of a face are those of the lower row.
#pragma once

#include "Common/src/Loops.h"
#include "Sediment/src/Terrain/SedBathy.h"

namespace surface {

struct bathymetry;

namespace sedbathymodule {

// No bed on earth lies further from the datum, ft.
inline constexpr double highestelevation = 1.0e6;

// Water over one sub-region at the level eta, ft³.
inline double computesedbathycellsubregionvolume(const sedbathycelltype& sedbathycell,
                                                 const bathymetrycell& bathcell, int subregion, double eta)
{
  const int first = sedbathycell.subflowstart(subregion), last = sedbathycell.subflowend(subregion);
  double volume = 0, below = first > 1 ? rowarea(bathcell, first - 1) : 0.0;
  for (int p = first; p <= last && !(eta < bathcell.cellh(p)); ++p) {
    const double area = rowarea(bathcell, p);
    volume += (area - below) * (eta - bathcell.cellh(p));
    below = area;
  }
  return volume;
}

// Wet area at a level, on the line through the two rows that the table's last lookup found.
double getsedbathwetareacell(const bathymetrycell& bathcell, double wsel);

// In a mean every area counts a little, so that there is a mean of none.
inline double weightofarea(double area, double planarea) { return atleast(area, 1.0e-12 * planarea); }

// Calls work(p, plan area up to row p, the row's weight). The areas of a host's table are quotients of
// volumes, and may fall or pass that of the cell; these do neither.
template <class Work>
void foreachrow(const bathymetrycell& table, const Work& work)
{
  const double plan = rowarea(table, table.num);
  double below = 0;
  for (int p = 1; p <= table.num; ++p) {
    const double area = atmost(atleast(rowarea(table, p), below), plan);
    work(p, area, weightofarea(area - below, plan));
    below = area;
  }
}

// Gives neighbours that are out of order their weighted mean, until none is (Ayer et al., 1955). Each move is
// told to moved(i, by).
template <class Weight, class Moved>
void poolascending(TableColumn<double> values, const Weight& weight, const Moved& moved)
{
  for (int last = 2; last <= values.size(); ++last) {
    if (!(values(last - 1) > values(last))) continue;
    double mean = values(last), total = weight(last);
    int first = last;
    while (first > 1 && values(first - 1) > mean) {
      --first;
      total += weight(first);
      mean += (values(first) - mean) * (weight(first) / total);
    }
    for (int i = first; i <= last; ++i) {
      moved(i, mean - values(i));
      values(i) = mean;
    }
  }
}

// From the tables: the sub-regions of all cells, cellzb and facezb.
void computesedbathyfromgeom(sedbathytype& sedbathy);
// Each sub-region has the same number of rows, and the last one the rest.
void computesedbathyfromgeomcell(const sedbathycelltype& sedbathycell, const bathymetrycell& bathcell);
void computesedbathyfromgeomface(const sedbathyfacetype& sedbathyface, const bathymetryface& bathface);
// The top of the table less the mean depth there. The face must have rows.
double computebathycellaveragebedelevation(const bathymetrycell& bathcell);
double computebathyfaceaveragebedelevation(const bathymetryface& bathface, double flengthinv);

void computesedbathyfacelength(const bathymetryface& bathface, View1<double> subfacelength);
// What each entry adds to the one before.
void computeincrements(View1<const double> totals, View1<double> increments);
inline constexpr auto& computesedbathycelldiffarea = computeincrements;
inline constexpr auto& computesedbathyfacedifflength = computeincrements;
void computesedbathyfaceshapefactor(const bathymetryface& bathface, View1<const double> subfacedifflength,
                                    View1<double> subfaceshapefactor);

// Back into the tables: the columns that follow from the elevations, each from 0 at the first row.
void computesedbathycellvol(TableColumn<const double> cellh, TableColumn<const double> cellarea,
                            TableColumn<double> cellvol);
// A face's flow area grows with its wet length as a cell's volume does with its wet area.
inline constexpr auto& computesedbathyfacearea = computesedbathycellvol;
void computesedbathyfacehydrad(bathymetryface& bathface, View1<const double> subfacedifflength,
                               View1<const double> subfaceshapefactor);
void updatebathcellvol(bathymetrycell& bathcell);

// The higher of the cells beside a face, at its lowest. An outer face has only one.
double higherbed(const bathymetry& bathygeom, int k);
// After a table's elevations have moved: puts them in order, and renews all that follows from them. No face
// lies below its cells, so these come first.
void finishcelltable(bathymetry& bathygeom, const sedbathytype& sedbathy, int j);
void finishfacetable(bathymetry& bathygeom, const sedbathytype& sedbathy, int k);
// Answers whether any value was another.
bool replacecolumn(TableColumn<double> column, TableColumn<const double> values);
// Gives cell j's table these elevations, if it has others; its faces are stale then. For serial code.
void replacecellelevations(sedbathytype& sedbathy, int j, View1<const double> elevations);
void markfacesofcell(sedbathytype& sedbathy, int j);
// Hands rebuild() every stale face, side by side; then none is stale.
template <class Rebuild>
void foreachstaleface(sedbathytype& sedbathy, const Rebuild& rebuild)
{
  foreachitem(sedbathy.numfaces, [&](int k) {
    if (!sedbathy.isfacestale(k)) return;
    rebuild(k);
    sedbathy.isfacestale(k) = false;
  });
}
// Has the flow look up all its tables again.
void announcetablechange(bathymetry& bathygeom, sedbathytype& sedbathy);

} // namespace sedbathymodule
} // namespace surface
