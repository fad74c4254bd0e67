// The share of each class's load that travels in suspension, 0 to 1.
#pragma once

#include "Common/src/Arrays.h"

namespace surface {

struct sedcoeffdatatype;
struct sedcontroltype;

namespace sedcoeffdatamodule {

// At most once in a step: the active cells, or all faces. They answer the record's array.
View2<double> updatesedcoeffdatacellfracsus(sedcoeffdatatype& sedcoeffdata, const sedcontroltype& sedcontrol);
View2<double> updatesedcoeffdatafacefracsus(sedcoeffdatatype& sedcoeffdata, const sedcontroltype& sedcontrol);

// One cell, unless all are up to date.
void updatesedcoeffdatacellfracsuscell(sedcoeffdatatype& sedcoeffdata, const sedcontroltype& sedcontrol,
                                       int cell);
// The mean of the cells with water beside a face; 0 without any, and on a dry face.
void updatesedcoeffdatafacefracsusface(sedcoeffdatatype& sedcoeffdata, int k);
// Renews the cells beside a face, then its fractions.
void postprocesssedcoeffdatafacefracsusface(sedcoeffdatatype& sedcoeffdata, const sedcontroltype& sedcontrol,
                                            int k);

} // namespace sedcoeffdatamodule
} // namespace surface
