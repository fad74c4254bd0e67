// The thickness of the active layer. Only active cells get a new one: the layers of the others rest.
#pragma once

#include "Sediment/src/Bed/SedBed.h"

namespace surface {

struct sedbathycelltype;

namespace sedbedmodule {

// The bed needs no preparation for a step.
inline void preprocesssedbed(sedbedtype&, const sedbathytype&, const sedcontroltype&) {}

// By the method of the settings, if they name one, and then limited by the hard bottom.
void computesedbedactivelayerthickness(sedbedtype& sedbed, const sedbathytype& sedbathy,
                                       const sedcontroltype& sedcontrol);

// The layer is at least as thick as the step's deposit; only the method `d90` keeps to db1max even then.
void computesedbedactivelayerthicknessconstant(sedbedtype& sedbed, const sedbathytype& sedbathy,
                                               const sedcontroltype& sedcontrol);
void computesedbedactivelayerthicknessd90(sedbedtype& sedbed, const sedbathytype& sedbathy,
                                          const sedcontroltype& sedcontrol);
void computesedbedactivelayerthicknessd90bedform(sedbedtype& sedbed, const sedbathytype& sedbathy,
                                                 const sedcontroltype& sedcontrol);

// No thicker than what lies on the hard bottom, and all of that where hardly any stratum is left.
void computesedbedactivelayerhardbottom(sedbedtype& sedbed, const sedbathytype& sedbathy,
                                        const sedcontroltype& sedcontrol);
void computesedbedactivelayerhardbottomcell(const sedbedcelltype& sedbedcell,
                                            const sedbathycelltype& sedbathycell,
                                            const sedcontroltype& sedcontrol);

} // namespace sedbedmodule
} // namespace surface
