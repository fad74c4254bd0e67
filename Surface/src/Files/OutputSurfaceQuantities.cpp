/*
 * Takes a table of quantities through one pass for the mesh or for a boundary. Each quantity is
 * looked up by name among the variables, tested for whether it gets a row, computed, converted and
 * appended to its file. The computing functions fill a view whose length the pass decides.
 */
#include "Surface/src/Files/OutputSurfaceQuantities.h"

#include "Sediment/src/Regions/SedRegion.h"
#include "Surface/src/Boundaries/SubbasinBc.h"
#include "Surface/src/EntryPoints/Subbasin.h"
#include "Surface/src/Files/OutputSurfaceFiles.h"
#include "Surface/src/Registry/ModQ2d.h"

namespace surface::outputsurfacemodule {

namespace {

// A variable for which the region has no values never gets a row, and says so once.
bool getsrow(outvartype* variable, const quantity& wanted, const source& from)
{
  if (!variable || !variable->iswrite) return false;
  const auto lacks = [variable](const auto&... what) {
    if (!std::exchange(variable->iswarned, true))
      printline("WARNING: WRITEOutSurfaceSediment: Subbasin ", variable->subbasinname.trim(), " has no ",
                what..., " for the file ", variable->filename);
    return false;
  };
  // Each pointer is read only if the quantity needs it, so a source without sediment works for
  // rows with neither sums nor a class.
  if (wanted.issummed && !from.subbasinbc->hassedimentsums()) return lacks("sums of a host's periods");
  if (wanted.grain > 0 && wanted.grain > from.sediment->sedsize->numgrains)
    return lacks("grain class ", wanted.grain);
  return true;
}

// The source is a copy, so the class set here doesn't carry over to the next quantity.
void evaluate(const quantity& wanted, source from, View1<double> values)
{
  from.grain = wanted.grain;
  wanted.fill(from, values);
  const double factor = mod_q2d::is_metric ? wanted.factors.metric : wanted.factors.customary;
  // The sum takes the sign from a zero, such as the concentration of clear water that flows in.
  for (double& value : values) value = std::clamp(value * factor, -wanted.limit, wanted.limit) + 0.0;
}

} // namespace

void writemaps(std::span<const quantity> table, outsurfacetype& outsurface, const gridgeomtype& mesh,
               const source& from)
{
  // The lengths follow the mesh at each pass, and the counts kept in the set with them.
  outsurface.cellvar.resize(outsurface.numcellsint = mesh.mi);
  outsurface.facevar.resize(outsurface.numfaces = mesh.e);
  for (const quantity& wanted : table) {
    outvartype* variable = getoutvarbyname(outsurface, wanted.name);
    if (!getsrow(variable, wanted, from)) continue;
    // A view of the set's own array, which the next quantity of the same kind overwrites. The row
    // must be written before then.
    const View1<double> values = wanted.item == per::face ? outsurface.facevar : outsurface.cellvar;
    evaluate(wanted, from, values);
    writeoutvar(*variable, values);
  }
}

void writeboundary(std::string_view procedure, std::span<const quantity> table, outbctype& outbc, double dt,
                   double timehrs, source from)
{
  // Looked up at each pass because the boundary may have moved. Without it, neither the time nor
  // any row is written.
  from.bc = describedboundary(outbc, *from.subbasinbc);
  if (!from.bc)
    return refuse(procedure, outbc.subbasinname, "Boundary ", outbc.boundaryname.trim(),
                  " is no longer at position ", outbc.idx);
  outbc.dt = dt;
  outbc.timehrs = timehrs;
  for (const quantity& wanted : table) {
    outvarbctype* variable = getoutbcvarbyname(outbc, wanted.name);
    if (!getsrow(variable, wanted, from)) continue;
    // The count of boundary cells also serves as that of boundary faces.
    Array1<double> values(wanted.item == per::face ? from.bc->numboundarycells : 1);
    evaluate(wanted, from, values);
    if (wanted.item == per::face)
      writeoutvarbcarray(*variable, from.bc->boundaryfaces, values);
    else
      writeoutvarbcscalar(*variable, values(1));
  }
}

} // namespace surface::outputsurfacemodule
