// Boundary conditions of each subbasin: named boundaries, what they bring in each time step, and what passed
// through them.
#pragma once

#include "Common/src/Arrays.h"
#include "Common/src/Numbers.h"
#include "Common/src/Text.h"

#include <algorithm>
#include <cstdint>
#include <deque>
#include <string_view>

namespace surface {

struct solverregiontype;

// What a run begins anew with. Flow and stage boundaries go from the begin to the end value over the period.
struct bcruntype {
  double time = 0; // end of the current time step
  double timebeg = 0;
  double stagebeg = unsetnumber;
  double flowbeg = 0;
  double timeend = 0;
  double stageend = unsetnumber;
  double flowend = 0;
  bool israised = false; // by raiseinlets, since the last step
};

// One boundary. Its faces, cells and the values for each of them stand in the same order. The host's flows
// are positive into the mesh; volumes and discharges are positive out of it. Feet, seconds, and hours for
// times.
struct bctype : bcruntype {
  Text<32> subbasinname;
  Text<32> boundaryname;
  int boundarytype = 0;    // see subbasinbcmodule::boundarykind
  int sedboundarytype = 0; // likewise

  int numboundarycells = 0;
  Array1<int> boundarycells;         // cell beyond the face; 0 where the face lies inside the mesh
  Array1<int> boundaryinternalcells; // cell before the face
  Array1<int> boundaryfaces;
  Array1<double> boundaryfractions;  // as the host gives them; the flow is shared by conveyance
  Array1<double> boundarycumvolumes; // since the start of the period
  Array1<double> boundarystages;
  Array1<double> boundaryconveyances; // at stageconv

  // Boundary cells x grain classes: discharges in tons per day, loads in tons since the start of the period
  Array2<double> boundarytotaldischarges;
  Array2<double> boundarycumtotalloads;
  Array2<double> boundarysuspendeddischarges;
  Array2<double> boundarycumsuspendedloads;
  Array2<double> boundarybeddischarges;
  Array2<double> boundarycumbedloads;

  double slope = 0;                      // of the energy line
  int minfaceelevloc = 0;                // place of the lowest face
  double minfaceelevval = largestnumber; // its bottom
  int maxfaceelevloc = 0;
  double maxfaceelevval = unsetnumber; // highest table row
  double stage = 0;                    // current value, or the host's for the end of the next period
  double stagemin = 0;                 // lowest water level at the faces, before raiseinlets
  double stageconv = 0;                // where the conveyances are taken
  double stagerc = 0;                  // from the rating curve
  double flow = 0;                     // like stage
  double conveyance = 0;

  Array1<double> totalloads; // of each grain class, lb in the period
  bool haslostload = false;  // for want of inflow, in this period
  Array1<double> suspendedloads;
  Array1<double> bedloads;

  int inc = 1; // place of the last look-up in the series
  Array1<double> timehours;
  Array1<double> timeflows;
  Array1<double> timestages;

  Array1<double> stagevalues; // rating curve
  Array1<double> stageflows;
  Array1<double> stagevals; // load rating curve
  Array2<double> stageloads;
};

// Rain that runs off, as a depth that adds up over time.
struct excesststype {
  int inc = 0;
  Array1<double> times;
  Array1<double> cumdepths;
};

struct subbasinbctype {
  int idx = 0;
  Text<32> name;
  int numcells = 0;
  int numcellsint = 0;
  int numgrains = 0;
  double periodbeg = 0; // h
  double periodend = 0;
  double timeperiodsec = 0; // solved of the period so far
  excesststype excessts;
  std::deque<bctype> bcarray; // in the order of their definition; none ever moves

  // Positions in bcarray, from 1, of the boundaries of each kind
  Array1<int> indexnormaldepthbc;
  Array1<int> indexstagebc;
  Array1<int> indexflowbc;
  Array1<int> indexflowtsbc;
  Array1<int> indexstagetsbc;
  Array1<int> indexratingcurvebc;
  Array1<int> indexeqbc;
  Array1<int> indexloadbc;
  Array1<int> indexloadratingcurvebc;

  Array1<double> cellbcflow; // of the last time step, out of the mesh
  // Sums and rates of the host's periods, for the sediment's cells and grain classes
  Array2<double> cellseddischarge;
  Array1<double> cellbedchangetotal;
  Array2<double> cellbedchange;
  Array1<double> cellprecip;
  Array1<double> cellexcess;

  // Not when cards have set up the sediment.
  bool hassedimentsums() const { return !cellbedchangetotal.empty(); }
  int numbc() const { return int(bcarray.size()); }
  bctype& bc(int i) { return bcarray[i - 1]; }
  const bctype& bc(int i) const { return bcarray[i - 1]; }
};

namespace subbasinbcmodule {

enum boundarykind {
  noboundary,
  normaldepth,
  stageboundary,
  flowboundary,
  flowhydrograph,
  stagehydrograph,
  flowratingcurve,
  equilibriumload,
  loadboundary,
  loadratingcurve
};

inline constexpr Array2<double> bctype::*loadtables[] = {
    &bctype::boundarytotaldischarges,   &bctype::boundarycumtotalloads, &bctype::boundarysuspendeddischarges,
    &bctype::boundarycumsuspendedloads, &bctype::boundarybeddischarges, &bctype::boundarycumbedloads};

// Calls action(cell, face, k) for each face k of the boundary that leads out of the mesh.
template <class Action>
void foreachoutercell(const bctype& bc, Action action)
{
  for (int k = 1; k <= bc.numboundarycells; ++k)
    if (bc.boundarycells(k) > 0) action(bc.boundarycells(k), bc.boundaryfaces(k), k);
}
// The least value(cell, face) of these.
template <class Value>
double leastofoutercells(const bctype& bc, Value value)
{
  double least = largestnumber;
  foreachoutercell(bc, [&](int cell, int face, int) { least = std::min(least, value(cell, face)); });
  return least;
}

Array1<subbasinbctype>& subbasinbcarray();
// The names stand one after the other in fields of the given length.
void initsubbasinbcarray(int numsubbasins, std::string_view subbasinnames, int length);
void allocatesubbasinbcarray(int numsubbasins);
void deallocatesubbasinbcarray();
void updatesubbasinbclist(subbasinbctype& subbasinbc);

// Position of the subbasin's set, or 0.
int getsubbasinbcindex(std::string_view subbasinname);
// None, after a line in the log, when no subbasin has the name.
subbasinbctype* getsubbasinbc(std::string_view subbasinname);
// None when the subbasin doesn't have the boundary.
bctype* getsubbasinbcboundary(std::string_view subbasinname, std::string_view boundaryname);
// An unknown kind ends the process.
std::string_view computeboundarytypename(int boundarytype);
// What runs off in the time after timebeg.
double getsubbasinexcessdepth(std::string_view subbasinname, double timebeg, double dt);

// Says so when a number that the host gives to a boundary isn't finite; the boundary then stays as it is.
bool isfinitevalue(std::string_view subbasinname, std::string_view boundaryname, double value);
// Defines a boundary, or defines it anew under its name. A kind of 0 leaves the boundary's kind as it is.
// None, after a message, when there is no such subbasin or its mesh lacks a face.
bctype* preparebc(std::string_view subbasinname, std::string_view boundaryname, int boundarytype,
                  int sedboundarytype, View1<const int> boundaryfaces, View1<const double> boundaryfractions);
void initsubbasinbcnormaldepth(std::string_view subbasinname, std::string_view boundaryname,
                               View1<const int> boundaryfaces, View1<const double> boundaryfractions,
                               double slope);
void initsubbasinbcstage(std::string_view subbasinname, std::string_view boundaryname,
                         View1<const int> boundaryfaces, View1<const double> boundaryfractions, double slope);
void initsubbasinbcflow(std::string_view subbasinname, std::string_view boundaryname,
                        View1<const int> boundaryfaces, View1<const double> boundaryfractions, double slope);
void initsubbasinbcratingcurve(std::string_view subbasinname, std::string_view boundaryname,
                               View1<const int> boundaryfaces, View1<const double> boundaryfractions,
                               View1<const double> stagevalues, View1<const double> stageflows);
void initsubbasinstagehydrographbc(std::string_view subbasinname, std::string_view boundaryname,
                                   View1<const int> boundaryfaces, View1<const double> boundaryfractions,
                                   View1<const double> timehours, View1<const double> timestages,
                                   double slope);
void initsubbasinflowhydrographbc(std::string_view subbasinname, std::string_view boundaryname,
                                  View1<const int> boundaryfaces, View1<const double> boundaryfractions,
                                  View1<const double> timehours, View1<const double> timeflows);
// Depth i falls between times i - 1 and i.
void initsubbasinbcpreciphyetograph(std::string_view subbasinname, View1<const double> times,
                                    View1<const double> percumdepths);

void computeboundaryminmaxfaceelev(bctype& bc, const solverregiontype& solverregion);
// Stage-flow table of uniform flow through the boundary's faces.
void computeboundaryratingcurve(bctype& bc);
void computeboundaryconveyances(bctype& bc, solverregiontype& solverregion);

// Hands the boundaries to the flow solver, as they are before the first period.
void initsubbasinbcstate(std::string_view subbasinname);
void printsubbasinbc(std::string_view subbasinname);

// Initial water levels: the last stage boundary's wherever the bed lies lower,
void initsubbasinbcwarmupstage(const subbasinbctype& subbasinbc, solverregiontype& solverregion);
void initsubbasinbcwarmupstagesimple(const subbasinbctype& subbasinbc, solverregiontype& solverregion);
// or only where the water of a stage boundary gets to.
void initsubbasinbcwarmupstagefront(const subbasinbctype& subbasinbc, solverregiontype& solverregion);
void setupsubbasinbcflowinitcond(solverregiontype& solverregion);

// The host's value for the end of the next period.
void setsubbasinflowbc(std::string_view subbasinname, std::string_view boundaryname, double flow);
void setsubbasinstagebc(std::string_view subbasinname, std::string_view boundaryname, double stage);
// Starts a period; its times are in hours.
void resetsubbasinbc(subbasinbctype& subbasinbc, double timebeg, double timeend);
// There is no water, and none comes in during the period.
bool issubbasinhiatus(const subbasinbctype& subbasinbc, const solverregiontype& solverregion,
                      View1<const double> cellflow);
bool issubbassinanyinflow(const subbasinbctype& subbasinbc);
bool issubbassinopenstage(const subbasinbctype& subbasinbc, const solverregiontype& solverregion);

// Boundary values of the time step that ends at timehrs; factorwarmup scales the flows.
void setupsubbasinbcflow(subbasinbctype& subbasinbc, solverregiontype& solverregion,
                         View1<const double> cellflow, double timehrs, double factorwarmup);
void setupsubbasinbcflowinternal(solverregiontype& solverregion, View1<const double> cellflow,
                                 double factorwarmup);
void setupsubbasinbcflowexternal(subbasinbctype& subbasinbc, solverregiontype& solverregion,
                                 double timeendstep, double factorwarmup);
// After a step. On a slope the pool before an inlet lies lower than the water comes in, and its faces have
// their levels from the pool. They get that of the uniform flow.
void raiseinlets(subbasinbctype& subbasinbc, solverregiontype& solverregion);
// Counts what passed through the boundaries in the last time step.
void postprocesssubbasinbcvolumes(subbasinbctype& subbasinbc, solverregiontype& solverregion);

double computestagebcstage(bctype& bc);
double computeflowbcflow(bctype& bc);
// Stage at which the boundary's flow is uniform. A flow above the table ends the process.
double uniformstage(const bctype& bc);
void computeratingcurvebcstage(bctype& bc);
void computeflowbcstageconv(bctype& bc, const solverregiontype& solverregion);
double computeratingcurvebcflow(bctype& bc, const solverregiontype& solverregion);

// Results over a boundary's faces.
double computeboundaryaverageflow(const bctype& bc, double timeperiodsec);
double computeboundarytotalflow(const bctype& bc, solverregiontype& solverregion);
double computeboundarytotalarea(const bctype& bc, const solverregiontype& solverregion);
double computeboundarytotalwidth(const bctype& bc, const solverregiontype& solverregion);
double computeboundaryaveragevelocity(const bctype& bc, solverregiontype& solverregion);
double computeboundaryhydraulicdepth(const bctype& bc, const solverregiontype& solverregion);
double computeboundaryminstage(const bctype& bc, const solverregiontype& solverregion);
void computeboundaryminstageold(bctype& bc, const solverregiontype& solverregion);
double computeboundaryaveragestage(const bctype& bc, const solverregiontype& solverregion);
void computeboundaryfacevelocity(const bctype& bc, const solverregiontype& solverregion,
                                 View1<double> facevelocity);
void computeboundaryfaceflow(const bctype& bc, solverregiontype& solverregion, View1<double> faceflow);
void computeboundaryfacearea(const bctype& bc, const solverregiontype& solverregion, View1<double> facearea);
void computeboundaryfacewidth(const bctype& bc, const solverregiontype& solverregion,
                              View1<double> facewidth);
void computeboundaryfacestage(const bctype& bc, const solverregiontype& solverregion,
                              View1<double> facestage);

} // namespace subbasinbcmodule
} // namespace surface

// For callers outside: the set, or null.
extern "C" surface::subbasinbctype* GETSubbasinBC(const char* subbasinname, std::int64_t length);
// Hands the flow solver the boundaries' cells alone: no slopes, no rating curves.
extern "C" void initsubbasinbc(const char* subbasinname, std::int64_t length);
extern "C" void initsubbasinbc_(const char* subbasinname, std::int64_t length);
