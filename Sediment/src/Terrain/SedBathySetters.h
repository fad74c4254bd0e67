// Elevations, hard bottoms and pass-through cells from a caller. A wrong number or length stops the run. The
// means keep their values for the rest of the step.
#pragma once

#include "Sediment/src/Terrain/SedBathy.h"

namespace surface::sedbathymodule {

void setsedbathysubcellbedelevationcellsubregion(sedbathytype& sedbathy, double subcellzb, int cell,
                                                 int subregion);
void setsedbathycellsubbedelevationsubregion(const sedbathycelltype& sedbathycell, double subcellzb,
                                             int subregion);
void setsedbathysubcellbedelevationcell(sedbathytype& sedbathy, View1<const double> subcellzb, int cell);
void setsedbathycellsubbedelevation(const sedbathycelltype& sedbathycell, View1<const double> subcellzb);
// Arrays of the whole region, in which each cell and face finds its values by idx.
void setsedbathysubcellbedelevationarray_r(sedbathytype& sedbathy, View1<const float> subcellzbarray);
void setsedbathysubfacebedelevationarray_r(sedbathytype& sedbathy, View1<const float> subfacezbarray);
// New elevations for all rows of the flow's cell tables. Sub-regions and water levels stay.
void setsedbathybathcellbedelevationarray_r(sedbathytype& sedbathy, View1<const float> bathcellbedchange);

void setsedbathypassthroughcells(sedbathytype& sedbathy, int numpass, View1<const int> idpasscell);

// Hard bottoms take effect with the next checksedbathy. This one goes to all cells and faces, whatever it is.
void setsedbathyhardbottomelevationconst(sedbathytype& sedbathy, double zbhard);
// The others pass over a cell or face for which they are given no hard bottom.
void setsedbathycellhardbottomelevationall(sedbathytype& sedbathy, View1<const double> cellhardzb);
void setsedbathycellhardbottomelevationsubcell(sedbathytype& sedbathy, int cell,
                                               View1<const double> subcellhardzb);
void setsedbathycellhardbottomelevationcell(sedbathytype& sedbathy, int cell, double zbhard);
void setsedbathycellhardbottomsurface(sedbathytype& sedbathy, int cell);
void setsedbathycellhardbottomdepth(sedbathytype& sedbathy, int cell, double depth);

void setsedbathyfacehardbottomelevationall(sedbathytype& sedbathy, View1<const double> facehardzb);
void setsedbathyfacehardbottomelevationsubface(sedbathytype& sedbathy, int face,
                                               View1<const double> subfacehardzb);
void setsedbathyfacehardbottomelevationface(sedbathytype& sedbathy, int face, double zbhard);
void setsedbathyfacehardbottomsurface(sedbathytype& sedbathy, int face);
void setsedbathyfacehardbottomdepth(sedbathytype& sedbathy, int face, double depth);

} // namespace surface::sedbathymodule
