// Gradation: at the end of a step the stratum takes up what crossed the floor of the active layer, and layers
// are split or merged so that it stays between dbmin and dbmax. Without a hard bottom the bed has no end: its
// lowest layer repeats.
#pragma once

#include "Common/src/Arrays.h"

namespace surface::sedbedmodule {

// One stack of at least three layers, after its sorting: thicknesses dbl (dblini at the start of the step),
// fractions fkl (class, layer), and fks of what crossed the floor, which rose by dbdz. The bed goes from zb
// to zb + dzb.
void computesedbedlayergradationconstdenssubregion(View1<double> dbl, View1<const double> dblini,
                                                   double dbmin, double dbmax, double dbdz, View2<double> fkl,
                                                   View1<const double> fks, double zb, double dzb,
                                                   double zbhard);
// A stack with class masses mkl and mks, from which the dry densities rdl and the fractions follow.
void computesedbedlayergradationvardenssubregion(View1<double> dbl, View1<const double> dblini, double dbmin,
                                                 double dbmax, double dbdz, View1<double> rdl,
                                                 View2<double> fkl, View2<double> mkl,
                                                 View1<const double> mks, double zb, double dzb,
                                                 double zbhard);

} // namespace surface::sedbedmodule
