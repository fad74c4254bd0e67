/*
 * Keeps one control record for each subbasin, finds it by name, limits its settings to their
 * ranges, and chooses the next time step from them. The records are allocated and named first,
 * then the setters fill them, and the initialisation of the state hands the solver's share to the
 * flow region. The index of a record is the position of the subbasin's region elsewhere, so it
 * must not change while regions exist. Choosing a step reads the record and the face velocities of
 * the region, and changes neither.
 */
#include "Surface/src/Registry/SubbasinControl.h"

#include "Common/src/Log.h"
#include "Common/src/Numbers.h"
#include "Solver/src/Regions/SolverRegion2d.h"
#include "Surface/src/Registry/ModQ2d.h"

#include <algorithm>
#include <cmath>
#include <string>

namespace surface::subbasincontrolmodule {

namespace {

// Time steps that a Courant limit may choose, s.
constexpr double dtseclist[] = {0.001, 0.002, 0.003, 0.004, 0.005, 0.006, 0.008, 0.01, 0.02, 0.03, 0.04, 0.05,
                                0.06,  0.08,  0.1,   0.2,   0.3,   0.4,   0.5,   0.6,  0.8,  1,    2,    3,
                                4,     5,     6,     10,    12,    15,    20,    30,   60,   120,  180,  240,
                                300,   360,   480,   600,   720,   900,   1200,  1800, 3600};

// Keeps still water from dividing by zero: over 100 ft and with a Courant number of 1, the longest
// step from a face is 10000 s.
constexpr double leastspeed = 0.01; // ft/s, of a face in the Courant limit

// What isn't a number changes nothing.
template <class T>
void setwithin(T& setting, T value, T least, T most)
{
  // The test is needed because clamping would let a NaN through into the setting.
  if (!std::isnan(value)) setting = std::clamp(value, least, most);
}

// Takes the setter for one subbasin, so that the basin-wide calls keep the same ranges. Records
// allocated later aren't reached.
template <class T>
void setall(void (*setter)(subbasincontroltype&, T), T value)
{
  for (subbasincontroltype& control : subbasincontrolarray()) setter(control, value);
}

// Stores the value as it is, for fields that have no range.
template <class T>
void setall(T subbasincontroltype::*field, T value)
{
  for (subbasincontroltype& control : subbasincontrolarray()) control.*field = value;
}

// The greatest admissible time step that isn't above the given one.
double listedtimestep(double dtsec)
{
  double listed = dtseclist[0];
  for (const double candidate : dtseclist) {
    // The margin lets a step that rounding has put just below a listed one count as that one. A
    // step of 0.0075 passes 0.006 and stops at 0.008, so the answer is 0.006.
    if (dtsec <= candidate - 1e-10) return listed;
    listed = candidate;
  }
  // From 3600 s on, the end of the list, the value itself is the answer.
  return dtsec;
}

// How long the water of any inner face needs for its share of the way to the next cell, s.
double couranttimestep(double courantmax, const solverregiontype& solverregion)
{
  const gridgeomtype& mesh = solverregion.geom2d.gridgeom;
  const View1<const double> facevel = solverregion.solver.facevel;
  // Velocities are read as they stand. While there are none the loop is empty, and the answer is
  // largestnumber, which limits nothing.
  const int numfaces = std::min(mesh.e, facevel.size());
  double shortest = largestnumber;
#pragma omp parallel for schedule(static) reduction(min : shortest) if (numfaces > serialitems)
  for (int i = 1; i <= numfaces; ++i) {
    // A right cell beyond the inner ones is a boundary cell, and its face doesn't count.
    if (mesh.facercell(i) > mesh.mi) continue;
    const double speed = atleast(std::abs(facevel(i)), leastspeed);
    // With a Courant number of 0.5, 100 ft between centroids and 2 ft/s, this is 25 s.
    shortest = std::min(shortest, courantmax * mesh.facedistcentroids(i) / speed);
  }
  return shortest;
}

} // namespace

Array1<subbasincontroltype>& subbasincontrolarray()
{
  // Allocated once and never destroyed; the records themselves can be released and allocated anew.
  static auto& only = *new Array1<subbasincontroltype>;
  return only;
}

void initsubbasincontrolarray(int numsubbasins, std::string_view subbasinnames, int length)
{
  allocatesubbasincontrolarray(numsubbasins);
  for (int i = 1; i <= numsubbasins; ++i) {
    // The names come as one string of fields of equal width: at width 32 the third begins at
    // offset 64.
    subbasincontrolarray()(i).idx = i;
    subbasincontrolarray()(i).name =
        registeredname(subbasinnames.substr(std::size_t(i - 1) * length, length));
  }
}

void allocatesubbasincontrolarray(int numsubbasins) { subbasincontrolarray().allocate(numsubbasins); }

void deallocatesubbasincontrolarray() { subbasincontrolarray().release(); }

// Registration and lookup both pass through here, so a name padded with zero bytes or tabs matches
// one padded with blanks. The cast matters where char is signed: bytes above 127 would otherwise
// be negative and turn into blanks.
Text<32> registeredname(std::string_view name)
{
  std::string clean(name);
  for (char& character : clean)
    if (static_cast<unsigned char>(character) < ' ') character = ' ';
  return Text<32>(clean);
}

int getsubbasincontrolindex(std::string_view subbasinname)
{
  const Text<32> name = registeredname(subbasinname);
  // The first match wins if two subbasins have the same name.
  for (const subbasincontroltype& control : subbasincontrolarray())
    if (control.name == name.trim()) return control.idx;
  return 0;
}

subbasincontroltype* getsubbasincontrol(std::string_view subbasinname)
{
  const int idx = getsubbasincontrolindex(subbasinname);
  if (idx > 0) return &subbasincontrolarray()(idx);
  printline("ERROR: GETSubbasinBC: Invalid subbasin name: ", trimmed(subbasinname));
  return nullptr;
}

// Unlike the lookup above, it says nothing when the name is unknown. The pointer leads into the
// record, so what is written through it bypasses the range of the setter, and it is invalid once
// the records are released.
double* getsubbasinsubbasincontroltimestepmax(std::string_view subbasinname)
{
  const int idx = getsubbasincontrolindex(subbasinname);
  return idx > 0 ? &subbasincontrolarray()(idx).timestepmaxsec : nullptr;
}

void setsubbasincontrolnumberthreads(subbasincontroltype& control, int numthreads)
{
  control.numthreads = atleast(numthreads, 1);
}

void setsubbasincontrolimplicitfactor(subbasincontroltype& control, double theta)
{
  setwithin(control.theta, theta, 0.5, 1.0);
}

void setsubbasincontrolmaximumcourant(subbasincontroltype& control, double courantmax)
{
  // A negative number turns the Courant limit off and is kept as given; 0 is not negative and
  // becomes 1e-6. A NaN fails this test and then changes nothing.
  if (courantmax < 0)
    control.courantmax = courantmax;
  else
    setwithin(control.courantmax, courantmax, 1e-6, 1e5);
}

void setsubbasincontrolmaximumtimestep(subbasincontroltype& control, double timestepmaxsec)
{
  // The same ends as those of the listed time steps.
  setwithin(control.timestepmaxsec, timestepmaxsec, 0.001, 3600.0);
}

void setsubbasincontroltoleranceinner(subbasincontroltype& control, double toleranceinner)
{
  setwithin(control.toleranceinner, toleranceinner, 1e-5, 0.01);
}

void setsubbasincontroltolerance(subbasincontroltype& control, double tolerance)
{
  setwithin(control.tolerance, tolerance, 1e-5, 0.01);
}

void setsubbasincontrolmaximumiterations(subbasincontroltype& control, int maxiterations)
{
  setwithin(control.maxiterations, maxiterations, 5, 100);
}

void setsubbasinscontrolmaximumcourant(double courantmax)
{
  setall(setsubbasincontrolmaximumcourant, courantmax);
}
void setsubbasinscontrolmaximumtimestep(double timestepmaxsec)
{
  setall(setsubbasincontrolmaximumtimestep, timestepmaxsec);
}
void setsubbasinscontroltoleranceinner(double toleranceinner)
{
  setall(setsubbasincontroltoleranceinner, toleranceinner);
}
void setsubbasinscontroltolerance(double tolerance) { setall(setsubbasincontroltolerance, tolerance); }
void setsubbasinscontrolmaximumiterations(int maxiterations)
{
  setall(setsubbasincontrolmaximumiterations, maxiterations);
}
void setsubbasinscontrolcalcsediment(bool calcsediment)
{
  setall(&subbasincontroltype::calcsediment, calcsediment);
}
void setsubbasinscontroltimesedstarthrs(double timesedstarthrs)
{
  setall(&subbasincontroltype::timesedstarthrs, timesedstarthrs);
}
void setsubbasinscontrolstatusincrement(int incstatus) { setall(&subbasincontroltype::incstatus, incstatus); }

void initsubbasincontrolstate(std::string_view subbasinname)
{
  printline("DEBUG: INITSubbasinControlState: subbasinName: ", trimmed(subbasinname));
  subbasincontroltype* run = getsubbasincontrol(subbasinname);
  solverregiontype* solverregion = mod_q2d::getsolverregion(subbasinname);
  // Both lookups have run by now, so each one that fails has left its own message.
  if (!run || !solverregion) return;

  run->step = 1;
  solvercontroltype& control = solverregion->control;
  solvercontrol::initsolvercontrolsolvertype(control, solvercontrol::diffusionwave);
  solvercontrol::initsolvercontrolinittype(control, solvercontrol::firststep);
  // From here on the settings are taken as they stand, so they should be set before this call.
  solvercontrol::initsolvercontrolcn(control, run->theta);
  solvercontrol::initsolvercontrolcheckouterconv(control, true);
  solvercontrol::initsolvercontrolusepartialgrid(control, false);
  solvercontrol::initsolvercontroltolinnerresmaxconv(control, run->toleranceinner);
  solvercontrol::initsolvercontroltoloutercormaxconv(control, run->tolerance);
  solvercontrol::initsolvercontrolmaxiter(control, run->maxiterations);
  // Makes the status report due at every step, replacing an increment set earlier; another one has
  // to be set after this call.
  run->incstatus = 1;
  printline("DEBUG: INITSubbasinControlState: Pass: ");
}

double computesubbasintimestep(const subbasincontroltype& control, const solverregiontype& solverregion,
                               double timeremainingsec, double dtprecipdepthsec)
{
  const double dtsec = std::min(control.timestepmaxsec, dtprecipdepthsec);
  // Without a Courant limit the step needn't be a listed one.
  if (control.courantmax < 0) return std::min(dtsec, timeremainingsec);
  const double courant = std::min(dtsec, couranttimestep(control.courantmax, solverregion));
  // The remaining time is applied last, so that the step ends exactly with the period even if that
  // isn't a listed value. With a maximum of 60 s, a Courant step of 25 s and 13 s left, the list
  // gives 20 and the answer is 13.
  return std::min(listedtimestep(atleast(courant, dtseclist[0])), timeremainingsec);
}

// Neither the flow nor the remaining time has a say here.
double computesubbasintimestepexcess(const subbasincontroltype& control) { return control.timestepmaxsec; }

} // namespace surface::subbasincontrolmodule
