// The writers of one output call. Each knows a list of variables, and writes those that are due. The regions
// must have their initial state; results that they compute on demand are brought up to date.
#pragma once

#include "Surface/src/Files/OutputSurface.h"

namespace surface {

struct bctype;
struct sedregiontype;
struct solverregiontype;

namespace outputsurfacemodule {

// The step log, the boundaries and the maps, in this order.
void writeoutsurfaceflow(outsurfacetype& outsurface, solverregiontype& solverregion,
                         const subbasinbctype& subbasinbc);
void writeoutsurfaceflowbc(outsurfacetype& outsurface, solverregiontype& solverregion,
                           const subbasinbctype& subbasinbc);
void writeoutbcflow(outbctype& outbc, double dt, double timehrs, solverregiontype& solverregion,
                    const subbasinbctype& subbasinbc);
void writeoutsurfaceflowmap(outsurfacetype& outsurface, solverregiontype& solverregion);

// The sediment's step log, boundaries and maps, in this order.
void writeoutsurfacesediment(outsurfacetype& outsurface, sedregiontype& sedregion,
                             const subbasinbctype& subbasinbc);
void writeoutsurfacesedimentbc(outsurfacetype& outsurface, sedregiontype& sedregion,
                               const subbasinbctype& subbasinbc);
void writeoutbcsediment(outbctype& outbc, double dt, double timehrs, sedregiontype& sedregion,
                        const subbasinbctype& subbasinbc);
void writeoutsurfacesedimentmap(outsurfacetype& outsurface, sedregiontype& sedregion,
                                const subbasinbctype& subbasinbc);

// None when the output boundary's position no longer holds a boundary of its name.
const bctype* describedboundary(const outbctype& outbc, const subbasinbctype& subbasinbc);
// None, after the procedure's refusal, unless the subbasin's sediment has been checked.
sedregiontype* findsediment(std::string_view procedure, std::string_view subbasinname);

} // namespace outputsurfacemodule
} // namespace surface
