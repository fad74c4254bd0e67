// The highest and lowest value that each internal cell has had, and the day on which it first had it.
#pragma once

#include "Common/src/Arrays.h"

namespace surface {

struct sedenginetype;

namespace sedenginemodule {

// The caller keeps the arrays, and gives them their first values. Times before 0 don't count.

// The total load of all classes, slug/ft3. The other transport models leave the arrays alone.
void updatesedenginemaxminconctot_r(sedenginetype& sedengine, float timestependhrs,
                                    View1<float> cellconcvaluemax, View1<float> cellconcvaluemin,
                                    View1<float> cellconctimemax, View1<float> cellconctimemin);
// The bed of the lowest sub-region, ft.
void updatesedenginemaxminbedelev_r(const sedenginetype& sedengine, float timestependhrs,
                                    View1<float> cellbedelevvaluemax, View1<float> cellbedelevvaluemin,
                                    View1<float> cellbedelevtimemax, View1<float> cellbedelevtimemin);

} // namespace sedenginemodule
} // namespace surface
