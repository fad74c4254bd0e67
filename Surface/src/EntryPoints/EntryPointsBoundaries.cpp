// A subbasin's boundaries, and their values for the next period.
#include "Common/src/Log.h"
#include "Surface/src/Boundaries/SubbasinBcSediment.h"
#include "Surface/src/EntryPoints/EntryPoints.h"
#include "Surface/src/EntryPoints/Subbasin.h"

using namespace surface;

namespace {

// Converts the face indices in the host's own array and returns a view of that same memory. The
// host's array is therefore changed after the call, and passing it a second time would convert it
// twice.
View1<int> countfromone(std::int32_t* first, std::int32_t count)
{
  const View1<int> indices = hostarray(first, count);
  for (int& index : indices) index = countedfromone(index);
  return indices;
}

// All kinds are defined by names, faces and fractions, and then by their own values.
template <class Definition, class... Values>
void define(Definition definition, const char* subbasinname, const char* boundaryname,
            std::int32_t numboundaryfaces, std::int32_t* boundaryfaces, const double* boundaryfractions,
            const Values&... values)
{
  // The one count serves both the faces and the fractions, so the host must give a fraction for
  // each face. The kind's own values follow in the order in which the entry point lists them, and
  // that order must match the parameters of the definition.
  definition(namefield(subbasinname), namefield(boundaryname), countfromone(boundaryfaces, numboundaryfaces),
             hostarray(boundaryfractions, numboundaryfaces), values...);
}

} // namespace

// The two unnamed integers at the end are the text lengths that a Fortran caller adds. They aren't
// needed, since namefield works from the pointer alone. The other entry points with names do the
// same.
void INITBOUNDARYNORMALDEPTH(const char* subbasinname, const char* boundaryname,
                             const std::int32_t* numboundaryfaces, std::int32_t* boundaryfaces,
                             const double* boundaryfractions, const double* slope, std::int64_t, std::int64_t)
{
  define(subbasinbcmodule::initsubbasinbcnormaldepth, subbasinname, boundaryname, *numboundaryfaces,
         boundaryfaces, boundaryfractions, *slope);
}

// Takes the same arguments as the normal depth boundary, slope included. The kinds differ in the
// definition that is handed to define, so a new kind with these arguments needs no more than
// another such call.
void INITBOUNDARYSTAGE(const char* subbasinname, const char* boundaryname,
                       const std::int32_t* numboundaryfaces, std::int32_t* boundaryfaces,
                       const double* boundaryfractions, const double* slope, std::int64_t, std::int64_t)
{
  define(subbasinbcmodule::initsubbasinbcstage, subbasinname, boundaryname, *numboundaryfaces, boundaryfaces,
         boundaryfractions, *slope);
}

// Here too a slope goes along with the definition. The flow itself isn't among the arguments; it
// comes separately through SETBOUNDARYVALUEFLOW, under the same two names.
void INITBOUNDARYFLOW(const char* subbasinname, const char* boundaryname,
                      const std::int32_t* numboundaryfaces, std::int32_t* boundaryfaces,
                      const double* boundaryfractions, const double* slope, std::int64_t, std::int64_t)
{
  define(subbasinbcmodule::initsubbasinbcflow, subbasinname, boundaryname, *numboundaryfaces, boundaryfaces,
         boundaryfractions, *slope);
}

// Stages and flows are the two columns of one table and share numstages: the flow at position k
// belongs to the stage at position k. Both arrays must have at least that many entries.
void INITBOUNDARYRATINGCURVE(const char* subbasinname, const char* boundaryname,
                             const std::int32_t* numboundaryfaces, std::int32_t* boundaryfaces,
                             const double* boundaryfractions, const std::int32_t* numstages,
                             const double* stages, const double* flows, std::int64_t, std::int64_t)
{
  define(subbasinbcmodule::initsubbasinbcratingcurve, subbasinname, boundaryname, *numboundaryfaces,
         boundaryfaces, boundaryfractions, hostarray(stages, *numstages), hostarray(flows, *numstages));
}

// This kind has no values of its own, so define passes on nothing after the fractions.
void INITBOUNDARYEQUILIBRIUMLOAD(const char* subbasinname, const char* boundaryname,
                                 const std::int32_t* numboundaryfaces, std::int32_t* boundaryfaces,
                                 const double* boundaryfractions, std::int64_t, std::int64_t)
{
  define(subbasinbcmodule::initsubbasinbceqload, subbasinname, boundaryname, *numboundaryfaces, boundaryfaces,
         boundaryfractions);
}

// As with the equilibrium load, the definition holds just the names, faces and fractions. A load
// isn't known at this point and is given later, by the names used here.
void INITBOUNDARYTOTALLOAD(const char* subbasinname, const char* boundaryname,
                           const std::int32_t* numboundaryfaces, std::int32_t* boundaryfaces,
                           const double* boundaryfractions, std::int64_t, std::int64_t)
{
  define(subbasinbcmodule::initsubbasinbctotalload, subbasinname, boundaryname, *numboundaryfaces,
         boundaryfaces, boundaryfractions);
}

// The faces are const here and go on as the host gives them, without the conversion that define
// applies through countfromone. Moving this function over to define would therefore change the
// indices that arrive. Times, in hours, and stages are pairs and share numtimestages.
void INITSubbasinStageHydrographBC(const char* subbasinname, const char* boundaryname,
                                   const std::int32_t* numboundaryfaces, const std::int32_t* boundaryfaces,
                                   const double* boundaryfractions, const std::int32_t* numtimestages,
                                   const double* timehours, const double* timestages, const double* slope,
                                   std::int64_t, std::int64_t)
{
  subbasinbcmodule::initsubbasinstagehydrographbc(
      namefield(subbasinname), namefield(boundaryname), hostarray(boundaryfaces, *numboundaryfaces),
      hostarray(boundaryfractions, *numboundaryfaces), hostarray(timehours, *numtimestages),
      hostarray(timestages, *numtimestages), *slope);
}

// Like the stage hydrograph it passes the faces unconverted, and its times and flows are pairs
// that share numtimeflows. It takes no slope.
void INITSubbasinFlowHydrographBC(const char* subbasinname, const char* boundaryname,
                                  const std::int32_t* numboundaryfaces, const std::int32_t* boundaryfaces,
                                  const double* boundaryfractions, const std::int32_t* numtimeflows,
                                  const double* timehours, const double* timeflows, std::int64_t,
                                  std::int64_t)
{
  subbasinbcmodule::initsubbasinflowhydrographbc(
      namefield(subbasinname), namefield(boundaryname), hostarray(boundaryfaces, *numboundaryfaces),
      hostarray(boundaryfractions, *numboundaryfaces), hostarray(timehours, *numtimeflows),
      hostarray(timeflows, *numtimeflows));
}

// Rain belongs to the subbasin as a whole, so there is no boundary name and there are no faces.
// Times and depths are pairs under one count.
void INITSubbasinBCPrecipHyetograph(const char* subbasinname, const std::int32_t* numtimes,
                                    const double* times, const double* percumdepths, std::int64_t)
{
  subbasinbcmodule::initsubbasinbcpreciphyetograph(namefield(subbasinname), hostarray(times, *numtimes),
                                                   hostarray(percumdepths, *numtimes));
}

// The boundary is found by the pair of names, not by an index, so both must be those of its
// definition. The value has to be in place before the period is solved, because the solving entry
// points take no boundary values.
void SETBOUNDARYVALUEFLOW(const char* subbasinname, const char* boundaryname, const double* flow,
                          std::int64_t, std::int64_t)
{
  subbasinbcmodule::setsubbasinflowbc(namefield(subbasinname), namefield(boundaryname), *flow);
}

// The counterpart of SETBOUNDARYVALUEFLOW for a stage, found by the same pair of names.
void SETBOUNDARYVALUESTAGE(const char* subbasinname, const char* boundaryname, const double* stage,
                           std::int64_t, std::int64_t)
{
  subbasinbcmodule::setsubbasinstagebc(namefield(subbasinname), namefield(boundaryname), *stage);
}

void SETBOUNDARYVALUETOTALLOAD(const char* subbasinname, const char* boundaryname, const double* totalload,
                               std::int64_t, std::int64_t)
{
  printline("WARNING: SETBoundaryValueTotalLoad not implemented yet");
  subbasinbcmodule::updatesubbasintotalloadbc(namefield(subbasinname), namefield(boundaryname), *totalload);
}

// Gives the load of one grain class, where the function above gives one value for the boundary.
// The grain index goes on as the host passes it, without a conversion here.
void SETBOUNDARYVALUETOTALLOADGRAIN(const char* subbasinname, const char* boundaryname, const double* load,
                                    const std::int32_t* grainindex, std::int64_t, std::int64_t)
{
  subbasinbcmodule::updatesubbasintotalloadgrainbc(namefield(subbasinname), namefield(boundaryname), *load,
                                                   *grainindex);
}
