/*
 * Keeps one set of boundaries per subbasin in a single program-wide array and finds sets and
 * boundaries by name. The array must be sized first; until then look-ups by name yield nothing.
 * They go through getsubbasinbcindex, which uses the subbasin's control index as the place in the
 * array, so the sets must stand in the order of the control entries. The position lists hold plain
 * indices into bcarray, so updatesubbasinbclist has to run again whenever a boundary is added or
 * changes its kind.
 */
#include "Surface/src/Boundaries/SubbasinBc.h"

#include "Common/src/Interpolation.h"
#include "Common/src/Log.h"
#include "Common/src/Process.h"
#include "Surface/src/Registry/SubbasinControl.h"

#include <algorithm>
#include <cmath>

namespace surface::subbasinbcmodule {

namespace {

// Ties one kind to the field that holds it and to the list that collects it. The flow and the
// sediment kind are separate fields, so one boundary can stand in two lists.
struct kindlist {
  int bctype::*field;
  boundarykind kind;
  Array1<int> subbasinbctype::*positions;
};

constexpr kindlist kindlists[] = {
    {&bctype::boundarytype, normaldepth, &subbasinbctype::indexnormaldepthbc},
    {&bctype::boundarytype, stageboundary, &subbasinbctype::indexstagebc},
    {&bctype::boundarytype, flowboundary, &subbasinbctype::indexflowbc},
    {&bctype::boundarytype, flowhydrograph, &subbasinbctype::indexflowtsbc},
    {&bctype::boundarytype, stagehydrograph, &subbasinbctype::indexstagetsbc},
    {&bctype::boundarytype, flowratingcurve, &subbasinbctype::indexratingcurvebc},
    {&bctype::sedboundarytype, equilibriumload, &subbasinbctype::indexeqbc},
    {&bctype::sedboundarytype, loadboundary, &subbasinbctype::indexloadbc},
    {&bctype::sedboundarytype, loadratingcurve, &subbasinbctype::indexloadratingcurvebc}};

} // namespace

Array1<subbasinbctype>& subbasinbcarray()
{
  // Allocated once and never deleted, so references to it stay good even while other static
  // objects are destroyed at exit.
  static auto& only = *new Array1<subbasinbctype>;
  return only;
}

void initsubbasinbcarray(int numsubbasins, std::string_view subbasinnames, int length)
{
  allocatesubbasinbcarray(numsubbasins);
  for (int i = 1; i <= numsubbasins; ++i) {
    // Fields are cut by position: with a length of 32, subbasin 2 starts at offset 32. The text
    // must reach the start of the last field, or substr throws.
    const std::string_view name = subbasinnames.substr(std::size_t(i - 1) * length, length);
    subbasinbcarray()(i).idx = i;
    subbasinbcarray()(i).name = subbasincontrolmodule::registeredname(name);
  }
}

void allocatesubbasinbcarray(int numsubbasins) { subbasinbcarray().allocate(numsubbasins); }

void deallocatesubbasinbcarray() { subbasinbcarray().release(); }

void updatesubbasinbclist(subbasinbctype& subbasinbc)
{
  const auto& boundaries = subbasinbc.bcarray;
  for (const kindlist& list : kindlists) {
    const auto belongs = [&list](const bctype& bc) { return bc.*list.field == list.kind; };
    Array1<int>& positions = subbasinbc.*list.positions;
    // Counts first, since the list is allocated at its exact size, then fills it in a second pass.
    // Boundaries of kinds 3, 1, 3 give indexflowbc 1, 3 and indexnormaldepthbc 2.
    positions.allocate(int(std::count_if(boundaries.begin(), boundaries.end(), belongs)));
    for (int i = 1, place = 0; i <= subbasinbc.numbc(); ++i)
      if (belongs(subbasinbc.bc(i))) positions(++place) = i;
  }
}

int getsubbasinbcindex(std::string_view subbasinname)
{
  const int idx = subbasincontrolmodule::getsubbasincontrolindex(subbasinname);
  // A subbasin can have a control entry beyond the end of this array; it counts as not found.
  return idx <= subbasinbcarray().size() ? idx : 0;
}

subbasinbctype* getsubbasinbc(std::string_view subbasinname)
{
  const int idx = getsubbasinbcindex(subbasinname);
  if (idx > 0) return &subbasinbcarray()(idx);
  logline(logunit, "ERROR: GETSubbasinBC: Invalid subbasin name: ", trimmed(subbasinname));
  return nullptr;
}

bctype* getsubbasinbcboundary(std::string_view subbasinname, std::string_view boundaryname)
{
  const int idx = getsubbasinbcindex(subbasinname);
  if (idx == 0) return nullptr;
  for (bctype& bc : subbasinbcarray()(idx).bcarray)
    if (bc.boundaryname == boundaryname) return &bc;
  return nullptr;
}

std::string_view computeboundarytypename(int boundarytype)
{
  static constexpr std::string_view names[] = {"None",
                                               "Normal Depth",
                                               "Stage",
                                               "Flow",
                                               "Flow Hydrograph",
                                               "Stage Hydrograph",
                                               "Flow Rating Curve",
                                               "Equilibrium Load",
                                               "Load",
                                               "Load Rating Curve"};
  // Catches a kind added without a name, but not two names in the wrong order: the kind is the
  // index.
  static_assert(std::size(names) == loadratingcurve + 1);
  if (boundarytype >= 0 && boundarytype < int(std::size(names))) return names[boundarytype];
  printline("ERROR: Invalid Boundary Type ID: ", boundarytype);
  stopprocess();
}

double getsubbasinexcessdepth(std::string_view subbasinname, double timebeg, double dt)
{
  subbasinbctype* subbasinbc = getsubbasinbc(subbasinname);
  // No such subbasin and no series both mean that nothing runs off.
  if (!subbasinbc || subbasinbc->excessts.times.empty()) return 0;
  excesststype& series = subbasinbc->excessts;
  const auto fallen = [&series](double time) {
    return interpolationmodule::computeinterp1dlinearsingle(series.times, series.cumdepths, series.inc, time);
  };
  const double before = fallen(timebeg);
  // The series is cumulative, so a step's depth is a difference: 0.2 at timebeg and 0.5 at the end
  // give 0.3. The sum timebeg + dt needs both in the unit of the series' times.
  const double depth = fallen(timebeg + dt) - before;
  // Subtracting two nearly equal sums leaves rounding noise, which must not count as rain.
  return std::abs(depth) < 1e-13 ? 0 : depth;
}

} // namespace surface::subbasinbcmodule

surface::subbasinbctype* GETSubbasinBC(const char* subbasinname, std::int64_t length)
{
  // The text comes with its length and needs no closing zero; characters after the 32nd are
  // ignored, as names are kept in Text<32>.
  return surface::subbasinbcmodule::getsubbasinbc(
      {subbasinname, std::size_t(std::min<std::int64_t>(length, 32))});
}
