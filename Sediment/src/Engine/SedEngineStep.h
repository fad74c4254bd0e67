// The time step of a sediment region. For every class the bed loses what the water gains.
#pragma once

#include "Sediment/src/Engine/SedEngine.h"

namespace surface::sedenginemodule {

// Follows a step of the flow, whose results must be current. A step that doesn't converge is accepted, and
// only sedconv tells.
void solvesedtimestep(sedenginetype& sedengine, sedcontroltype& sedcontrol, sedsetuptype& sedsetup,
                      sedconvtype& sedconv);
// In place of a step: the total load becomes what the flow can carry, and the bed stays.
void solvesedenginecapacity(sedenginetype& sedengine, sedcontroltype& sedcontrol, sedsetuptype& sedsetup);

// The coefficients of a step.
void preprocesssedengine(sedenginetype& sedengine, sedcontroltype& sedcontrol, sedsetuptype& sedsetup);
// All that follows from them.
void completesedtimestep(sedenginetype& sedengine, sedcontroltype& sedcontrol, sedsetuptype& sedsetup,
                         sedconvtype& sedconv);

// Before the outer iterations, in this order.
void precoeffsedengine(sedenginetype& sedengine, sedcontroltype& sedcontrol, sedsetuptype& sedsetup);
void computesedenginematrix(sedenginetype& sedengine, sedcontroltype& sedcontrol, sedsetuptype& sedsetup);
void preparesedenginematrix(sedenginetype& sedengine, sedcontroltype& sedcontrol);
void resetsedengineconv(sedenginetype& sedengine, sedconvtype& sedconv, sedcontroltype& sedcontrol);

// Of the preprocessing. With the start type 2 the present state becomes that of the step's start; with any
// other, that state is put back.
void preprocesssedengineini(sedenginetype& sedengine, sedcontroltype& sedcontrol, sedsetuptype& sedsetup);
void preprocesssedengineinitran(sedenginetype& sedengine, sedcontroltype& sedcontrol, sedsetuptype& sedsetup);
void preprocesssedenginetransport(sedenginetype& sedengine, sedcontroltype& sedcontrol,
                                  sedsetuptype& sedsetup);
// Makes the present bed that of the step's start, with all its arrays, whatever the settings.
void savesedenginebed(sedenginetype& sedengine, sedsetuptype& sedsetup);

// From the second outer iteration on: new rates of erosion, and the sources that follow.
void updatesedengine(sedenginetype& sedengine, sedcontroltype& sedcontrol, sedsetuptype& sedsetup);
void computesedengineerosrate(sedenginetype& sedengine, sedcontroltype& sedcontrol, sedsetuptype& sedsetup);

// In each outer iteration.
void updatesedmatrixrhs(sedenginetype& sedengine, sedcontroltype& sedcontrol, sedsetuptype& sedsetup);
void solvesedenginematrix(sedenginetype& sedengine, sedconvtype& sedconv, sedcontroltype& sedcontrol);
void computesedenginedeporate(sedenginetype& sedengine, sedcontroltype& sedcontrol, sedsetuptype& sedsetup);
void computesedengineconv(sedenginetype& sedengine, sedconvtype& sedconv, sedcontroltype& sedcontrol);

// Gives the boundary cells their concentrations, and the bed of dry cells what their water left behind.
void postprocesssedengine(sedenginetype& sedengine, sedcontroltype& sedcontrol, sedsetuptype& sedsetup);

} // namespace surface::sedenginemodule
