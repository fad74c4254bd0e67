// Extremes over a run. The caller keeps them, with the day on which each occurred, and calls after every step
// with its end in hours. Nothing happens for a time of 0 or less. In ft and lb.
#pragma once

#include "Solver/src/Engine/SolverEngineResults.h"

namespace surface::solverengine {

// Highest and lowest water level of the internal cells.
void updatesolvermaxwaterlevel_r(const solverenginetype& engine, float timestependhrs,
                                 View1<float> cellhminvalue, View1<float> cellhmintime,
                                 View1<float> cellhmaxvalue, View1<float> cellhmaxtime);
// The greatest and the smallest velocity along the normal of each face, whatever its sign, which is kept. A
// maximum below -1e34 has no value yet: the first velocity makes it 0.
void updatesolverminmaxfacevel_r(solverenginetype& engine, const solvercontroltype& control,
                                 const hydraulicsetuptype& setup, float timestependhrs,
                                 View1<float> facevelminvalue, View1<float> facevelmintime,
                                 View1<float> facevelmaxvalue, View1<float> facevelmaxtime);
// The greatest shear stress at each face, with its sign.
void updatesolvermaxshear_r(solverenginetype& engine, const solvercontroltype& control,
                            const hydraulicsetuptype& setup, float timestependhrs,
                            View1<float> faceshearmaxvalue, View1<float> faceshearmaxtime);

// The greatest Courant number of each face or internal cell; also the greatest one of this step, and where.
void computefacecourant_r(solverenginetype& engine, const solvercontroltype& control,
                          const hydraulicsetuptype& setup, float timestependhrs, View1<float> facecourantmax,
                          View1<float> facecouranttime, float& courantmaxvalue, int& courantmaxface);
void computecellcourant_r(solverenginetype& engine, const solvercontroltype& control,
                          const hydraulicsetuptype& setup, float timestependhrs, View1<float> cellcourantmax,
                          View1<float> cellcouranttime, float& courantmaxvalue, int& courantmaxcell);

} // namespace surface::solverengine
