// The sediment's maps and boundary series. Concentrations are in mg/L and discharges in tons per day, in both
// systems of units.
#include "Sediment/src/Coefficients/SedHydroResults.h"
#include "Sediment/src/Processes/SedCoeffDataIncipMotion.h"
#include "Sediment/src/Results/SedEngineResultsBed.h"
#include "Sediment/src/Results/SedEngineResultsCells.h"
#include "Surface/src/Boundaries/SubbasinBcSediment.h"
#include "Surface/src/Files/OutputSurfaceLogs.h"
#include "Surface/src/Files/OutputSurfaceQuantities.h"
#include "Surface/src/Registry/ModQ2d.h"
#include "Surface/src/Registry/ModS2d.h"

namespace surface::outputsurfacemodule {

namespace {

using namespace sedenginemodule;
using namespace sedhydromodule;
using namespace subbasinbcmodule;

// The first four classes go by these names, whatever their sizes.
enum : int { allclasses, clay, silt, sand, gravel };

// Gives the bare flag at the end of a table row a readable name.
constexpr bool summed = true;

constexpr conversion rainrate{1097280, 43200}; // ft/s to mm/h, and to in/h

// The template argument picks the array of the subbasin's record. The rates are sums, so a row
// that uses this has to be marked as summed to be passed over when there are none.
template <auto rates>
void rain(const source& from, View1<double> values)
{
  copyfirst(from.subbasinbc->*rates, values);
}

// Class 0 stands for the total, which has a procedure of its own. Any other number is passed on as
// the class.
void capacities(const source& from, View1<double> values)
{
  if (from.grain)
    postprocesssedenginecellcapacitytotgrain_d(from.sediment->sedengine, values, from.grain, true);
  else
    postprocesssedenginecellcapacitytotsum_d(from.sediment->sedengine, values, true);
}

// Chosen by class in the same way as the capacities.
void concentrations(const source& from, View1<double> values)
{
  if (from.grain)
    postprocesssedenginecellconctotgrain_d(from.sediment->sedengine, values, from.grain, true);
  else
    postprocesssedenginecellconctotsum_d(from.sediment->sedengine, values, true);
}

// This and the next come in the units of the output.
void criticalshears(const source& from, View1<double> values)
{
  // The grains come from the registry and the other records from the region. As the unit flag is
  // passed along, the table rows keep their factors at 1; a length or other factor there would
  // convert a second time.
  sedcoeffdatamodule::postprocesssedcoeffdatacellcritshear_d(from.sediment->sedengine.sedcoeffdata,
                                                             mod_s2d::sedgrains(), from.sediment->sedcontrol,
                                                             from.grain, values, mod_q2d::is_metric);
}

// Taken as a reference to a function, so that each procedure gives a fill function of its own for
// the table. These too receive the unit flag, and their rows must stay unconverted.
template <const auto& postprocess>
void hydraulics(const source& from, View1<double> values)
{
  postprocess(sedregionmodule::getsedregionsedhydro(*from.sediment), values, mod_q2d::is_metric);
}

void bedchanges(const source& from, View1<double> values)
{
  const subbasinbctype& sums = *from.subbasinbc;
  // The classes are the columns of one array and the total is an array by itself. For silt, class
  // 2, this copies column 2 from its first cell on.
  copyfirst(from.grain ? sums.cellbedchange.column(from.grain) : sums.cellbedchangetotal, values);
}

// Has no branch for a total, so its rows must name a class.
void fractions(const source& from, View1<double> values)
{
  postprocesssedenginecellactivefractionsgrain_d(from.sediment->sedengine, values, from.grain);
}

// The entries go by position: name, item, function, factors, class, summed. That is why asgiven is
// spelled out wherever a class follows. In a region with two classes, the clay and silt variables
// get rows, while those for sand and gravel get none and warn once each. Rows marked as summed are
// likewise passed over when there are no sums.
constexpr quantity maps[] = {
    {"Cell Precip Rate", per::cell, rain<&subbasinbctype::cellprecip>, rainrate, allclasses, summed},
    {"Cell Excess Rate", per::cell, rain<&subbasinbctype::cellexcess>, rainrate, allclasses, summed},
    {"Cell Capacity-Total", per::cell, capacities},
    {"Cell Capacity-Clay", per::cell, capacities, asgiven, clay},
    {"Cell Capacity-Silt", per::cell, capacities, asgiven, silt},
    {"Cell Capacity-Sand", per::cell, capacities, asgiven, sand},
    {"Cell Capacity-Gravel", per::cell, capacities, asgiven, gravel},
    {"Cell Concentration-Total", per::cell, concentrations},
    {"Cell Concentration-Clay", per::cell, concentrations, asgiven, clay},
    {"Cell Concentration-Silt", per::cell, concentrations, asgiven, silt},
    {"Cell Concentration-Sand", per::cell, concentrations, asgiven, sand},
    {"Cell Concentration-Gravel", per::cell, concentrations, asgiven, gravel},
    {"Cell Critical Shear-Clay", per::cell, criticalshears, asgiven, clay},
    {"Cell Critical Shear-Silt", per::cell, criticalshears, asgiven, silt},
    {"Cell Critical Shear-Sand", per::cell, criticalshears, asgiven, sand},
    {"Cell Critical Shear-Gravel", per::cell, criticalshears, asgiven, gravel},
    {"Cell Velocity-Sed", per::cell, hydraulics<postprocesssedhydrocellvelocity_d>},
    {"Cell Shear-Total", per::cell, hydraulics<postprocesssedhydrocellbedshearstresstotal_d>},
    {"Cell Shear-Grain", per::cell, hydraulics<postprocesssedhydrocellbedshearstressskin_d>},
    {"Cell Bed Change-Total", per::cell, bedchanges, length, allclasses, summed},
    {"Cell Bed Change-Clay", per::cell, bedchanges, length, clay, summed},
    {"Cell Bed Change-Silt", per::cell, bedchanges, length, silt, summed},
    {"Cell Bed Change-Sand", per::cell, bedchanges, length, sand, summed},
    {"Cell Bed Change-Gravel", per::cell, bedchanges, length, gravel, summed},
    {"Cell Fraction-Clay", per::cell, fractions, asgiven, clay},
    {"Cell Fraction-Silt", per::cell, fractions, asgiven, silt},
    {"Cell Fraction-Sand", per::cell, fractions, asgiven, sand},
    {"Cell Fraction-Gravel", per::cell, fractions, asgiven, gravel},
};

// One value for the whole boundary, from the sums alone. There is no choice by class, so a row
// with a class would still show the total.
void discharge(const source& from, View1<double> values)
{
  values(1) = computeboundarysedimentdischargetotal(*from.bc, *from.subbasinbc);
}

// The same total split over the boundary's faces, one value for each in the order of
// boundaryfaces, which the writer puts beside them.
void facedischarges(const source& from, View1<double> values)
{
  computeboundaryfacesedimentdischargetotal(*from.bc, *from.subbasinbc, values);
}

void concentration(const source& from, View1<double> values)
{
  // The class was put into the source by evaluate just before the call, so one function serves the
  // total and the four classes.
  values(1) = from.grain ? computeboundarysedimentconcentrationgrain(*from.bc, *from.subbasinbc, from.grain)
                         : computeboundarysedimentconcentrationtotal(*from.bc, *from.subbasinbc);
}

// Follows the same choice by class, but the procedures fill the whole array, whose length is the
// count of boundary faces.
void faceconcentrations(const source& from, View1<double> values)
{
  if (from.grain)
    computeboundaryfacesedimentconcentrationgrain(*from.bc, *from.subbasinbc, from.grain, values);
  else
    computeboundaryfacesedimentconcentrationtotal(*from.bc, *from.subbasinbc, values);
}

// An inflow has a negative discharge, and a positive concentration.
constexpr quantity series[] = {
    {"Discharge-Total", per::boundary, discharge, asgiven, allclasses, summed},
    {"Face Discharge-Total", per::face, facedischarges, asgiven, allclasses, summed},
    {"Concentration-Total", per::boundary, concentration, asgiven, allclasses, summed},
    {"Concentration-Clay", per::boundary, concentration, asgiven, clay, summed},
    {"Concentration-Silt", per::boundary, concentration, asgiven, silt, summed},
    {"Concentration-Sand", per::boundary, concentration, asgiven, sand, summed},
    {"Concentration-Gravel", per::boundary, concentration, asgiven, gravel, summed},
    {"Face Concentration-Total", per::face, faceconcentrations, asgiven, allclasses, summed},
    {"Face Concentration-Clay", per::face, faceconcentrations, asgiven, clay, summed},
    {"Face Concentration-Silt", per::face, faceconcentrations, asgiven, silt, summed},
    {"Face Concentration-Sand", per::face, faceconcentrations, asgiven, sand, summed},
    {"Face Concentration-Gravel", per::face, faceconcentrations, asgiven, gravel, summed},
};

} // namespace

// The counterpart of the flow's writer, to be called when the set's step and time are current. The
// log goes by its own interval, so it can skip a step in which maps or boundaries are written, and
// the other way round.
void writeoutsurfacesediment(outsurfacetype& outsurface, sedregiontype& sedregion,
                             const subbasinbctype& subbasinbc)
{
  writeoutsurfacesedimentlog(outsurface);
  writeoutsurfacesedimentbc(outsurface, sedregion, subbasinbc);
  writeoutsurfacesedimentmap(outsurface, sedregion, subbasinbc);
}

void writeoutsurfacesedimentbc(outsurfacetype& outsurface, sedregiontype& sedregion,
                               const subbasinbctype& subbasinbc)
{
  // Each boundary is handled by itself: one that is refused for its position doesn't stop those
  // after it.
  for (outbctype& outbc : outsurface.outbc)
    writeoutbcsediment(outbc, outsurface.dt, outsurface.timehrs, sedregion, subbasinbc);
}

void writeoutbcsediment(outbctype& outbc, double dt, double timehrs, sedregiontype& sedregion,
                        const subbasinbctype& subbasinbc)
{
  // The series read only the boundary and the sums, yet the sediment is needed: getsrow compares a
  // row's class with the region's class count. The flow stays null, so no function of this table
  // may use it.
  writeboundary("WRITEOutBCSediment", series, outbc, dt, timehrs,
                {.sediment = &sedregion, .subbasinbc = &subbasinbc});
}

void writeoutsurfacesedimentmap(outsurfacetype& outsurface, sedregiontype& sedregion,
                                const subbasinbctype& subbasinbc)
{
  // The mesh comes from the sediment region here, through a pointer that must be set. Its counts
  // decide how many values a row has, so the arrays that are copied must hold at least as many.
  writemaps(maps, outsurface, sedregion.geom2d->gridgeom,
            {.sediment = &sedregion, .subbasinbc = &subbasinbc});
}

} // namespace surface::outputsurfacemodule
