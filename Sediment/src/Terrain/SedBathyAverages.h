// Means of the bed over cells and faces, and its slope. Each update computes once in a step; for serial code.
#pragma once

#include "Common/src/Copies.h"
#include "Sediment/src/Terrain/SedBathy.h"

namespace surface::sedbathymodule {

void updatesedbathycellaveragebedelevation(sedbathytype& sedbathy); // cellzb
// Answers cellzbwet. A cell without wet area has the elevation of its lowest sub-region.
View1<double> updatesedbathycellaveragebedelevationwet(sedbathytype& sedbathy);
void updatesedbathycellaveragebedchange(sedbathytype& sedbathy);   // celldeltazb
void updatesedbathycellgrainmorphchange(sedbathytype& sedbathy);   // celldelzbk
void updatesedbathyfaceaveragemorphchange(sedbathytype& sedbathy); // facezb
void updatesedbathyfacegrainmorphchange(sedbathytype& sedbathy);   // facedelzbk
void updatesedbathycellbedslopewet(sedbathytype& sedbathy);        // cellbedslopewet, and its x and y

// These compute the mean of one cell or face, whatever the flags say.
void computesedbathycellaveragebedelevationcell(sedbathytype& sedbathy, View1<const double> cellbathainv,
                                                int j);
void computesedbathycellaveragebedelevationwetcell(sedbathytype& sedbathy, int j);
void computesedbathycellaveragebedchangecell(sedbathytype& sedbathy, View1<const double> cellbathainv, int j);
void computesedbathycellgrainmorphchangecell(sedbathytype& sedbathy, View1<const double> cellbathainv, int j);
void computesedbathyfacegrainmorphchangeface(sedbathytype& sedbathy, View1<const double> facelengthinv,
                                             int k);

// These store nothing.
double computesedbathycellaveragebedelevation(const sedbathytype& sedbathy, int cell);
// Since the start.
double computesedbathycellaveragebedelevationchange(const sedbathytype& sedbathy, int cell);
double computesedbathyfaceaveragebedelevation(const sedbathyfacetype& sedbathyface, double flengthinv);
// In this step, over the whole face.
double computesedbathyfaceaveragebedchange(const sedbathyfacetype& sedbathyface);
double computesedbathybedchangewetface(sedbathytype& sedbathy, int face);

// Copies of the slopes as they were computed last.
template <class T, Array1<double> sedbathytype::*slope>
void copyslope(const sedbathytype& sedbathy, View1<T> result)
{
  copyresult(sedbathy.numcellsint, sedbathy.*slope, result);
}
inline constexpr auto& postprocesssedbathybedslopewet_d = copyslope<double, &sedbathytype::cellbedslopewet>;
inline constexpr auto& postprocesssedbathybedslopewet_r = copyslope<float, &sedbathytype::cellbedslopewet>;
inline constexpr auto& postprocesssedbathybedslopewetx_d = copyslope<double, &sedbathytype::cellbedslopewetx>;
inline constexpr auto& postprocesssedbathybedslopewetx_r = copyslope<float, &sedbathytype::cellbedslopewetx>;
inline constexpr auto& postprocesssedbathybedslopewety_d = copyslope<double, &sedbathytype::cellbedslopewety>;
inline constexpr auto& postprocesssedbathybedslopewety_r = copyslope<float, &sedbathytype::cellbedslopewety>;

} // namespace surface::sedbathymodule
