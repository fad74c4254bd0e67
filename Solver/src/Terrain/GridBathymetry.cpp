/*
 * Runs the table lookups of single cells and faces over whole arrays. The caller's state arrays go
 * in with the last levels or volumes asked and come out renewed, so they must stay with the same
 * tables between calls.
 */
#include "Solver/src/Terrain/GridBathymetry.h"

#include "Solver/src/Terrain/GridBathymetryFaces.h"

namespace surface::gridbathymetry {

void updatecellwselall(bathymetry& bathy, View1<const double> cellwsel, View1<double> cbathh,
                       View1<double> cbatharea, View1<double> cbathvol)
{
  // The state array's size sets the number of cells, so cellwsel may be longer.
  foreachitem(cbathh.size(), [&](int j) {
    fetchahead(bathy.bathcells, j);
    updatecellwsel(bathy, cellwsel, cbathh, cbatharea, cbathvol, j);
  });
}

void updatecellwselnall(bathymetry& bathy, View1<const double> cellwsel, View1<double> cbathhn,
                        View1<double> cbatharean, View1<double> cbathvoln)
{
  // Without split tables the second-column arrays keep their old contents, and
  // gridbathstate::cellvolume doesn't read them.
  if (!bathy.hasbathcellsnp) return;
  foreachitem(cbathhn.size(),
              [&](int j) { updatecellwseln(bathy, cellwsel, cbathhn, cbatharean, cbathvoln, j); });
}

void updatecellvolall(bathymetry& bathy, View1<const double> cellvol, View1<double> cbathvol,
                      View1<double> cbatharea, View1<double> cbathh)
{
  foreachitem(cbathvol.size(), [&](int j) { updatecellvol(bathy, cellvol, cbathvol, cbatharea, cbathh, j); });
}

void updatefacewselall(bathymetry& bathy, int method, View1<const double> cellwsel,
                       View1<const double> facevel, View1<double> fbathh, View1<double> fbatharea,
                       View1<double> fbathhydrad, View1<double> fbathmanning)
{
  updatefaces(bathy, method, cellwsel, facevel, fbathh, fbatharea, fbathhydrad, fbathmanning,
              [](int, bool) {});
}

double computefacewsel(bathymetry& bathy, int method, View1<const double> cellwsel,
                       View1<const double> facevel, int k)
{
  // Some level methods read the mean depth upstream, which updatefaces renews for all cells but a
  // single face must renew itself. Boundary cells, numbered beyond the array, have none.
  for (const int j : {bathy.facelcell(k), bathy.facercell(k)})
    if (j <= bathy.cellmeandepth.size()) updatemeandepth(bathy, cellwsel, j);
  return withfacemethod(method, [&](auto facelevel) { return facelevel(bathy, cellwsel, facevel, k); });
}

void setbathfacemanningall(bathymetry& bathy, View1<const double> fbathmanning)
{
  foreachitem(bathy.bathfaces.size(),
              [&](int k) { gridbathface::setbathfacemanningvalue(bathy.bathfaces(k), fbathmanning(k)); });
  // Levels haven't moved, so only this count tells holders of looked-up states that their
  // Manning's n is outdated.
  ++bathy.tablechanges;
}

} // namespace surface::gridbathymetry
