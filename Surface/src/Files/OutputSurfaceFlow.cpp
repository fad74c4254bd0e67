// The flow's maps and boundary series.
#include "Solver/src/Engine/SolverEngineResults.h"
#include "Solver/src/Regions/SolverRegion2d.h"
#include "Surface/src/Boundaries/SubbasinBc.h"
#include "Surface/src/Files/OutputSurfaceLogs.h"
#include "Surface/src/Files/OutputSurfaceQuantities.h"

namespace surface::outputsurfacemodule {

namespace {

using namespace solverengine;
using namespace subbasinbcmodule;

// Copies the solver's levels as they stand, the one cell map here with no procedure to run first.
// The row holds internal cells only, so what the solver's array has beyond them is left out.
void celllevels(const source& from, View1<double> values) { copyfirst(from.flow->solver.cellh, values); }

// Stands apart from ondemand because its procedure takes the solver alone, not the control and the
// setup as well.
void celldepths(const source& from, View1<double> values)
{
  postprocesscelldepth(from.flow->solver);
  copyfirst(from.flow->solver.celldepth, values);
}

// An array of the engine, and the procedure that brings it up to date.
template <auto result, auto postprocess>
void ondemand(const source& from, View1<double> values)
{
  // Has to come before the copy, which would otherwise give the array as it was last computed,
  // perhaps for an earlier step.
  postprocess(from.flow->solver, from.flow->control, from.flow->setup);
  copyfirst(from.flow->solver.*result, values);
}
// Each instance is a plain function with the signature of quantity::fill, since array and
// procedure are fixed as template arguments. The table can therefore hold its address.
constexpr auto cellvelocities = ondemand<&solverenginetype::cellvel, postprocesscellvelocity>;
constexpr auto facevelocities = ondemand<&solverenginetype::facevel, postprocessfacevel>;
constexpr auto faceflows = ondemand<&solverenginetype::faceflow, postprocessfaceflow>;

// Written out because this procedure takes two arguments, where ondemand passes three.
void facedepths(const source& from, View1<double> values)
{
  postprocessfacedepth(from.flow->solver, from.flow->control);
  copyfirst(from.flow->solver.facedepth, values);
}

void faceareas(const source& from, View1<double> values)
{
  // The state can be null. The row is then zeros, so that it still has one value for each face of
  // the header.
  const bathstatetype* facebathstate = getsolverfacebathstate(from.flow->solver, from.flow->control);
  if (!facebathstate) return values.fill(0);
  for (int k = 1; k <= values.size(); ++k) values(k) = facebathstate->faceareastate(k);
}

// The names are the keys by which writemaps looks up a set's variables, so a changed name no
// longer finds its variable. The limit on Face Velocity applies after the conversion: 40000 ft/s
// becomes 12192 m/s in metric output and is written as 10000, and as 10000 in customary output
// too.
constexpr quantity maps[] = {
    {"Cell Water Level", per::cell, celllevels, length},
    {"Cell Hydraulic Depth", per::cell, celldepths, length},
    {"Cell Velocity", per::cell, cellvelocities, length},
    {.name = "Face Velocity", .item = per::face, .fill = facevelocities, .factors = length, .limit = 10000},
    {"Face Hydraulic Depth", per::face, facedepths, length},
    {"Face Flow", per::face, faceflows, flowrate},
    {"Face Area", per::face, faceareas, area},
};

// For quantities with one value for the boundary. The pass hands over an array of length 1 for
// these, so only values(1) may be set.
template <auto compute>
void whole(const source& from, View1<double> values)
{
  values(1) = compute(*from.bc, *from.flow);
}

// For procedures that fill one value for each boundary face themselves. The length of values is
// the boundary's count, set by the pass.
template <auto compute>
void byface(const source& from, View1<double> values)
{
  compute(*from.bc, *from.flow, values);
}

void boundaryvelocities(const source& from, View1<double> values)
{
  // The boundaries are written before the maps, and a map may not be wanted at all, so this can't
  // rely on the map pass to have refreshed the face velocities.
  postprocessfacevel(from.flow->solver, from.flow->control, from.flow->setup);
  computeboundaryfacevelocity(*from.bc, *from.flow, values);
}

void boundarydepths(const source& from, View1<double> values)
{
  postprocessfacedepth(from.flow->solver, from.flow->control);
  // Here k is a position along the boundary, and boundaryfaces turns it into a face number of the
  // mesh. With boundary faces 12, 13 and 20, values(3) is the depth of face 20.
  for (int k = 1; k <= values.size(); ++k) values(k) = from.flow->solver.facedepth(from.bc->boundaryfaces(k));
}

// Flows and velocities are positive out of the mesh.
constexpr quantity series[] = {
    {"Velocity", per::boundary, whole<computeboundaryaveragevelocity>, length},
    {"Area", per::boundary, whole<computeboundarytotalarea>, area},
    {"Width", per::boundary, whole<computeboundarytotalwidth>, length},
    {"Flow", per::boundary, whole<computeboundarytotalflow>, flowrate},
    {"Hydraulic Depth", per::boundary, whole<computeboundaryhydraulicdepth>, length},
    {"Stage", per::boundary, whole<computeboundaryminstage>, length},
    {"Face Velocity", per::face, boundaryvelocities, length},
    {"Face Hydraulic Depth", per::face, boundarydepths, length},
    {"Face Flow", per::face, byface<computeboundaryfaceflow>, flowrate},
    {"Face Area", per::face, byface<computeboundaryfacearea>, area},
    {"Face Width", per::face, byface<computeboundaryfacewidth>, length},
    {"Face Water Level", per::face, byface<computeboundaryfacestage>, length},
};

} // namespace

// The set's dt and timehrs must already describe the step, as the log and the boundaries read them
// from the set.
void writeoutsurfaceflow(outsurfacetype& outsurface, solverregiontype& solverregion,
                         const subbasinbctype& subbasinbc)
{
  writeoutsurfaceflowlog(outsurface);
  writeoutsurfaceflowbc(outsurface, solverregion, subbasinbc);
  writeoutsurfaceflowmap(outsurface, solverregion);
}

void writeoutsurfaceflowbc(outsurfacetype& outsurface, solverregiontype& solverregion,
                           const subbasinbctype& subbasinbc)
{
  // The set's step and time are handed to each boundary, where the pass stores them before it
  // writes any row.
  for (outbctype& outbc : outsurface.outbc)
    writeoutbcflow(outbc, outsurface.dt, outsurface.timehrs, solverregion, subbasinbc);
}

void writeoutbcflow(outbctype& outbc, double dt, double timehrs, solverregiontype& solverregion,
                    const subbasinbctype& subbasinbc)
{
  // The boundary is left out because the pass looks it up. The sediment stays null, which holds
  // only while no row of the series names a grain class: getsrow would read the class count
  // through it.
  writeboundary("WRITEOutBCFlow", series, outbc, dt, timehrs,
                {.flow = &solverregion, .subbasinbc = &subbasinbc});
}

void writeoutsurfaceflowmap(outsurfacetype& outsurface, solverregiontype& solverregion)
{
  // With only the flow given, no row of the maps may be marked as summed or have a grain class,
  // since getsrow would follow a null pointer for either.
  writemaps(maps, outsurface, solverregion.geom2d.gridgeom, {.flow = &solverregion});
}

} // namespace surface::outputsurfacemodule
