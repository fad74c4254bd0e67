// The first layering: the active layer gets its thickness, and thick layers beneath it are divided. What that
// pushes off the bottom of the stack is lost.
#pragma once

#include "Sediment/src/Bed/SedBed.h"

namespace surface {

struct sedbathycelltype;

namespace sedbedmodule {

// A bed of one class stays as it is.
void initsedbedlayering(sedbedtype& sedbed, const sedbathytype& sedbathy, const sedcontroltype& sedcontrol,
                        const sedgrainstype& sedgrains);
void initsedbedlayeringcell(const sedbedcelltype& sedbedcell, const sedbathycelltype& sedbathycell,
                            const sedcontroltype& sedcontrol, const sedgrainstype& sedgrains);
// One stack of fractions fkl, dry densities rdl and thicknesses dbl; its class masses mkl follow. The active
// layer becomes db1ini thick, the stratum takes in a layer if it is below dbmin, and the others aim at dbini.
void initsedbedlayeringsubregion(View2<double> fkl, View2<double> mkl, View1<double> rdl, View1<double> dbl,
                                 double db1ini, double dbini, double dbmin);

} // namespace sedbedmodule
} // namespace surface
