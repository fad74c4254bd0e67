// The step logs of flow and sediment: a file for each subbasin, with a row about the latest time step
// whenever the interval is full.
#pragma once

#include "Surface/src/Files/OutputSurface.h"

namespace surface::outputsurfacemodule {

// A new file with its header, for all sets or one; intervals in s. After a second set-up the row numbers go
// on. A log whose file can't be made is refused, and has no rows.
void initoutputsurfacearraylogflow(double outintlogflow);
void initoutputsurfacelogflow(outsurfacetype& outsurface, double outintlogflow);
void initoutputsurfacearraylogsediment(double outintlogsed);
void initoutputsurfacelogsediment(outsurfacetype& outsurface, double outintlogsed);

// A row that can't be written is reported and lost, and the run goes on.
void writeoutsurfaceflowlog(outsurfacetype& outsurface);
void writeoutsurfacesedimentlog(outsurfacetype& outsurface);

} // namespace surface::outputsurfacemodule
