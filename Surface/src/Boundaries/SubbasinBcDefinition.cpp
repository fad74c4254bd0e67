// How boundaries are defined.
#include "Common/src/Copies.h"
#include "Common/src/Log.h"
#include "Surface/src/Boundaries/SubbasinBc.h"
#include "Surface/src/Registry/ModQ2d.h"

#include <algorithm>
#include <cmath>
#include <functional>

namespace surface::subbasinbcmodule {

namespace {

// Every array of the boundary gets a 0 for each face.
void allocatebc(bctype& bc, int numfaces, int numgrains)
{
  // The count covers all listed faces, also those that get no outer cell, so loops over k stay in
  // step with boundaryfaces. Defining a boundary again therefore also clears its summed volumes
  // and loads.
  bc.numboundarycells = numfaces;
  for (Array1<int>* cells : {&bc.boundarycells, &bc.boundaryinternalcells}) cells->allocate(numfaces);
  for (Array1<double>* values : {&bc.boundarycumvolumes, &bc.boundarystages, &bc.boundaryconveyances})
    values->allocate(numfaces);
  for (Array2<double> bctype::*table : loadtables) (bc.*table).allocate(numfaces, numgrains);
}

// A face that is listed twice counts once.
void computeboundarycellsfromfaces(bctype& bc, const gridgeomtype& mesh)
{
  // A reference to the array that the loop fills: the search sees the cells entered so far and
  // zeros after them, so allocatebc must have run just before.
  const Array1<int>& cells = bc.boundarycells;
  for (int k = 1; k <= bc.numboundarycells; ++k) {
    const int beyond = mesh.facercell(bc.boundaryfaces(k));
    const bool islisted = std::find(cells.begin(), cells.end(), beyond) != cells.end();
    bc.boundaryinternalcells(k) = mesh.facelcell(bc.boundaryfaces(k));
    // Cells up to mesh.mi are inside the mesh. With mi = 100, faces whose right cells are 101, 57
    // and 101 get 101, 0 and 0: the second is inside, the third is a repeat. The zeros make
    // foreachoutercell skip these faces, so that their flow isn't counted, or counted twice.
    bc.boundarycells(k) = beyond > mesh.mi && !islisted ? beyond : 0;
  }
}

// The first face of a boundary that is defined again at wholly other faces of the same mesh, or 0.
int abandonedface(const bctype& bc, View1<const int> newfaces, const gridgeomtype& mesh)
{
  int first = 0;
  bool stays = false;
  // Goes through the old faces that led out. One of them is enough to say that the boundary stays:
  // because its number is beyond the present mesh, because the mesh now has another cell behind
  // it, or because the new list has it too. The first two mean that the mesh itself has changed,
  // so nothing can be said about moving. The test against mesh.e comes first, as it guards the
  // look-up of the face's cell.
  foreachoutercell(bc, [&](int cell, int face, int) {
    if (first == 0) first = face;
    stays |= face > mesh.e || mesh.facercell(face) != cell ||
             std::find(newfaces.begin(), newfaces.end(), face) != newfaces.end();
  });
  // Old faces 4 and 5 with new faces 9 and 10 give 4; with new faces 5 and 9 they give 0. A
  // boundary that had no outer faces gives 0 too.
  return stays ? 0 : first;
}

// The one line about a boundary that does nothing, or not at all of its faces. One that has left a face may
// have been meant as a second one: names are cut, and then long ones can be the same.
void warnofidlefaces(const bctype& bc, int abandoned, const gridgeomtype& mesh)
{
  // Each of the first two reasons returns at once, so a boundary gets one line at most, with the
  // gravest reason first.
  const auto warn = [&bc](const auto&... reason) {
    printline("WARNING: Boundary ", bc.boundaryname.trim(), " of subbasin ", bc.subbasinname.trim(),
              " has no effect ", reason...);
  };
  if (bc.boundaryfaces.empty()) return warn("without faces");
  for (const int face : bc.boundaryfaces)
    if (mesh.facercell(face) <= mesh.mi)
      return warn("at face ", face, ", counted from 1, which lies inside the mesh");
  if (abandoned > 0)
    warn("any more at face ", abandoned, ", counted from 1, since it has been defined again elsewhere");
}

// Tables hold finite numbers, and are read along their first column, which must not fall. Tells the first
// fault.
bool issoundtable(std::string_view subbasinname, std::string_view boundaryname, View1<const double> column,
                  View1<const double> values)
{
  // The numbers are checked before the order, since a comparison with NaN is false and would let
  // it slip through the search below.
  for (const View1<const double>& numbers : {column, values})
    for (const double number : numbers)
      if (!isfinitevalue(subbasinname, boundaryname, number)) return false;
  // Finds the first neighbours where the column falls. Equal neighbours pass, so a jump can be
  // given as two rows: 0, 5, 5, 3 is refused for going from 5 to 3, not for the repeated 5. An
  // empty table passes.
  const double* row = std::adjacent_find(column.begin(), column.end(), std::greater<>());
  if (row == column.end()) return true;
  printline("ERROR: The table of boundary ", trimmed(boundaryname), " of subbasin ", trimmed(subbasinname),
            " goes from ", row[0], " to ", row[1]);
  return false;
}

// The start of a boundary whose stage and flow depend on each other.
void beginwithcurve(bctype& bc, double slope)
{
  bc.stage = bc.flow = 0;
  // Must be set before the curve is computed, because computeboundaryratingcurve is handed nothing
  // but the boundary.
  bc.slope = slope;
  computeboundaryratingcurve(bc);
}

// Called before the arguments are checked, so that the log also shows the input of a definition
// that is then refused.
void printdefinition(std::string_view procedure, std::string_view subbasinname, std::string_view boundaryname,
                     int numboundaryfaces, double slope)
{
  printline("DEBUG: ", procedure, ": subbasinName: ", trimmed(subbasinname));
  printline("DEBUG: ", procedure, ": boundaryName: ", trimmed(boundaryname));
  printline("DEBUG: ", procedure, ": numBoundaryFaces: ", numboundaryfaces);
  printline("DEBUG: ", procedure, ": slope: ", slope);
}

} // namespace

bool isfinitevalue(std::string_view subbasinname, std::string_view boundaryname, double value)
{
  // Refuses NaN and both infinities. The caller has to return on false; nothing is stopped here.
  if (std::isfinite(value)) return true;
  printline("ERROR: Boundary ", trimmed(boundaryname), " of subbasin ", trimmed(subbasinname), " is given ",
            value, ", which isn't a finite number");
  return false;
}

// The common part of all definitions. Everything that can be refused is tested before the first
// change, so a null result means that neither the list of boundaries nor a boundary already
// defined was touched. Callers check their own slopes and tables beforehand for the same reason,
// and add them to the returned boundary afterwards.
bctype* preparebc(std::string_view subbasinname, std::string_view boundaryname, int boundarytype,
                  int sedboundarytype, View1<const int> boundaryfaces, View1<const double> boundaryfractions)
{
  const solverregiontype* solverregion = mod_q2d::getsolverregion(subbasinname);
  subbasinbctype* subbasinbc = getsubbasinbc(subbasinname);
  if (!solverregion || !subbasinbc) {
    printline("ERROR: PREPAREBC: Could not find subbasin: ", trimmed(subbasinname));
    return nullptr;
  }
  // With a size of 0 any listed face is refused, while an empty list still gets through and leads
  // to a boundary without faces.
  const int numfaces = solverregion->geom2d.bathygeom.bathfaces.size(); // 0 before the tables came
  for (const int face : boundaryfaces)
    if (face < 1 || face > numfaces) {
      printline("ERROR: PREPAREBC: Boundary ", trimmed(boundaryname), " of subbasin ", trimmed(subbasinname),
                " has face ", face, " of ", numfaces, ", counted from 1");
      return nullptr;
    }

  const gridgeomtype& mesh = solverregion->geom2d.gridgeom;
  bctype* known = getsubbasinbcboundary(subbasinname, boundaryname);
  // Has to be asked before the boundary is filled anew, as it needs the old faces and cells.
  const int abandoned = known ? abandonedface(*known, boundaryfaces, mesh) : 0;
  // A known boundary keeps its place in bcarray, and thus its position. A new one goes to the end
  // of the deque, which leaves pointers to the others valid.
  bctype& bc = known ? *known : subbasinbc->bcarray.emplace_back();
  bc.subbasinname = subbasinname;
  bc.boundaryname = boundaryname;
  if (boundarytype > 0) bc.boundarytype = boundarytype;
  // The flow definitions below pass noboundary here, so a sediment kind that was set earlier
  // outlives a new definition of the flow.
  if (sedboundarytype > 0) bc.sedboundarytype = sedboundarytype;
  bc.boundaryfaces = copyof(boundaryfaces);
  bc.boundaryfractions = copyof(boundaryfractions);
  // Sets the number of faces and the zeros that the next call relies on, so these two can't change
  // places.
  allocatebc(bc, boundaryfaces.size(), subbasinbc->numgrains);
  computeboundarycellsfromfaces(bc, mesh);
  // Comes after the kinds are set, because the lists are sorted by them.
  updatesubbasinbclist(*subbasinbc);
  computeboundaryminmaxfaceelev(bc, *solverregion);
  // An initial state, which gives no kind, would repeat the line.
  if (boundarytype > 0 || sedboundarytype > 0) warnofidlefaces(bc, abandoned, mesh);
  return &bc;
}

void initsubbasinbcnormaldepth(std::string_view subbasinname, std::string_view boundaryname,
                               View1<const int> boundaryfaces, View1<const double> boundaryfractions,
                               double slope)
{
  printdefinition("INITSubbasinBCNormalDepth", subbasinname, boundaryname, boundaryfaces.size(), slope);
  if (!isfinitevalue(subbasinname, boundaryname, slope)) return;
  // Stricter than for the other kinds with a slope, which accept any finite one. NaN has to be
  // refused before this line, as it isn't <= 0.
  if (slope <= 0)
    return printline("ERROR: Boundary ", trimmed(boundaryname), " of subbasin ", trimmed(subbasinname),
                     " needs a slope above 0, not ", slope);
  bctype* bc =
      preparebc(subbasinname, boundaryname, normaldepth, noboundary, boundaryfaces, boundaryfractions);
  if (!bc) return;
  const subbasinbctype& subbasinbc = *getsubbasinbc(subbasinname);
  // Looks for the boundary by its address, for the log alone. The loop ends because preparebc
  // returned an element of this very bcarray.
  int idx = 1;
  while (&subbasinbc.bc(idx) != bc) ++idx;
  printline("DEBUG: INITSubbasinBCNormalDepth: numBC: ", subbasinbc.numbc());
  printline("DEBUG: INITSubbasinBCNormalDepth: idx: ", idx);
  // Unlike the stage and flow kinds, this one computes no curve here and leaves stage and flow as
  // they are.
  bc->slope = slope;
}

void initsubbasinbcstage(std::string_view subbasinname, std::string_view boundaryname,
                         View1<const int> boundaryfaces, View1<const double> boundaryfractions, double slope)
{
  printdefinition("INITSubbasinBCStage", subbasinname, boundaryname, boundaryfaces.size(), slope);
  if (!isfinitevalue(subbasinname, boundaryname, slope)) return;
  bctype* bc =
      preparebc(subbasinname, boundaryname, stageboundary, noboundary, boundaryfaces, boundaryfractions);
  // The stage itself comes later from the host; until then it is 0.
  if (bc) beginwithcurve(*bc, slope);
}

void initsubbasinbcflow(std::string_view subbasinname, std::string_view boundaryname,
                        View1<const int> boundaryfaces, View1<const double> boundaryfractions, double slope)
{
  printdefinition("INITSubbasinBCFlow", subbasinname, boundaryname, boundaryfaces.size(), slope);
  if (!isfinitevalue(subbasinname, boundaryname, slope)) return;
  bctype* bc =
      preparebc(subbasinname, boundaryname, flowboundary, noboundary, boundaryfaces, boundaryfractions);
  if (bc) beginwithcurve(*bc, slope);
}

void initsubbasinbcratingcurve(std::string_view subbasinname, std::string_view boundaryname,
                               View1<const int> boundaryfaces, View1<const double> boundaryfractions,
                               View1<const double> stagevalues, View1<const double> stageflows)
{
  printline("DEBUG: INITSubbasinBCRatingCurve: subbasinName: ", trimmed(subbasinname));
  printline("DEBUG: INITSubbasinBCRatingCurve: boundaryName: ", trimmed(boundaryname));
  // Tested before preparebc, so a bad table leaves an earlier boundary of this name with its old
  // kind and table.
  if (!issoundtable(subbasinname, boundaryname, stagevalues, stageflows)) return;
  // A flow of 0 is accepted, as in the row where the water just begins to run.
  for (const double flow : stageflows)
    if (flow < 0)
      return printline("ERROR: Boundary ", trimmed(boundaryname), " of subbasin ", trimmed(subbasinname),
                       " needs a rating curve with flows of 0 or more, not ", flow);
  bctype* bc =
      preparebc(subbasinname, boundaryname, flowratingcurve, noboundary, boundaryfaces, boundaryfractions);
  if (!bc) return;
  // The given table is stored as it is, in the fields that uniformly computed curves would
  // otherwise use.
  bc->stagevalues = copyof(stagevalues);
  bc->stageflows = copyof(stageflows);
  printline("DEBUG: INITSubbasinBCRatingCurve: Pass");
}

void initsubbasinstagehydrographbc(std::string_view subbasinname, std::string_view boundaryname,
                                   View1<const int> boundaryfaces, View1<const double> boundaryfractions,
                                   View1<const double> timehours, View1<const double> timestages,
                                   double slope)
{
  printline("DEBUG: SETSubbasinBCStageHydrographBC: subbasinName: ", trimmed(subbasinname));
  // Both checks precede preparebc, so a refused slope or series changes nothing. The times may
  // repeat but not fall, since the series is read along them.
  if (!isfinitevalue(subbasinname, boundaryname, slope) ||
      !issoundtable(subbasinname, boundaryname, timehours, timestages))
    return;
  bctype* bc =
      preparebc(subbasinname, boundaryname, stagehydrograph, noboundary, boundaryfaces, boundaryfractions);
  if (!bc) return;
  bc->timehours = copyof(timehours);
  bc->timestages = copyof(timestages);
  // Last, since it sets the stage back to 0 and builds the curve from the faces that preparebc has
  // just entered.
  beginwithcurve(*bc, slope);
}

void initsubbasinflowhydrographbc(std::string_view subbasinname, std::string_view boundaryname,
                                  View1<const int> boundaryfaces, View1<const double> boundaryfractions,
                                  View1<const double> timehours, View1<const double> timeflows)
{
  if (!issoundtable(subbasinname, boundaryname, timehours, timeflows)) return;
  bctype* bc =
      preparebc(subbasinname, boundaryname, flowhydrograph, noboundary, boundaryfaces, boundaryfractions);
  if (!bc) return;
  bc->timehours = copyof(timehours);
  bc->timeflows = copyof(timeflows);
  // No curve is made for this kind. One left from an earlier definition under the same name would
  // belong to other faces or another slope, so it goes.
  bc->stagevalues.release();
  bc->stageflows.release();
}

void initsubbasinbcpreciphyetograph(std::string_view subbasinname, View1<const double> times,
                                    View1<const double> percumdepths)
{
  printline("DEBUG: INITSubbasinBCPrecipHyetograph: subbasinName: ", trimmed(subbasinname));
  subbasinbctype* subbasinbc = getsubbasinbc(subbasinname);
  if (!subbasinbc) return;
  excesststype& series = subbasinbc->excessts;
  series.times = copyof(times);
  series.cumdepths.allocate(times.size());
  // Turns depths per interval into a running sum. Depths 9, 0.2 and 0.3 give 0, 0.2 and 0.5: the
  // first is never read, as no interval lies before the first time. getsubbasinexcessdepth takes
  // differences of these sums, so where they start doesn't matter.
  for (int i = 2; i <= times.size(); ++i) series.cumdepths(i) = series.cumdepths(i - 1) + percumdepths(i);
}

} // namespace surface::subbasinbcmodule
