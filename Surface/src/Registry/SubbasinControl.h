// Run control of each subbasin: what steers its time steps. It also is the register of subbasin names.
#pragma once

#include "Common/src/Arrays.h"
#include "Common/src/Text.h"

#include <string_view>

namespace surface {

struct solverregiontype;

struct subbasincontroltype {
  int idx = 0; // position of the subbasin in every set
  Text<32> name;
  double timestepmaxsec = 60;
  double courantmax = 1; // below 0: no limit
  double theta = 1;      // implicit weighting factor of the flow
  double tolerance = 1e-4;
  double toleranceinner = 1e-4;
  int maxiterations = 20;
  int numthreads = 1;
  int step = 0;      // counts the time steps since the start or the warm-up
  int incstatus = 0; // steps between two status reports
  bool calcsediment = false;
  double timesedstarthrs = 0;
};

namespace subbasincontrolmodule {

Array1<subbasincontroltype>& subbasincontrolarray();

// The names stand one after the other in fields of the given length.
void initsubbasincontrolarray(int numsubbasins, std::string_view subbasinnames, int length);
void allocatesubbasincontrolarray(int numsubbasins);
void deallocatesubbasincontrolarray();

// A name as the register keeps it: 32 characters, without control characters.
Text<32> registeredname(std::string_view name);
// Position of the subbasin, or 0.
int getsubbasincontrolindex(std::string_view subbasinname);
// None, after a message, when no subbasin has the name.
subbasincontroltype* getsubbasincontrol(std::string_view subbasinname);
// The longest time step of the subbasin, or none.
double* getsubbasinsubbasincontroltimestepmax(std::string_view subbasinname);

// Each setter brings its value into the admissible range.
void setsubbasincontrolnumberthreads(subbasincontroltype& control, int numthreads);
void setsubbasincontrolimplicitfactor(subbasincontroltype& control, double theta);
void setsubbasincontrolmaximumcourant(subbasincontroltype& control, double courantmax);
void setsubbasincontrolmaximumtimestep(subbasincontroltype& control, double timestepmaxsec);
void setsubbasincontroltoleranceinner(subbasincontroltype& control, double toleranceinner);
void setsubbasincontroltolerance(subbasincontroltype& control, double tolerance);
void setsubbasincontrolmaximumiterations(subbasincontroltype& control, int maxiterations);

// Setters for all subbasins at once.
void setsubbasinscontrolmaximumcourant(double courantmax);
void setsubbasinscontrolmaximumtimestep(double timestepmaxsec);
void setsubbasinscontroltoleranceinner(double toleranceinner);
void setsubbasinscontroltolerance(double tolerance);
void setsubbasinscontrolmaximumiterations(int maxiterations);
void setsubbasinscontrolcalcsediment(bool calcsediment);
void setsubbasinscontroltimesedstarthrs(double timesedstarthrs);
void setsubbasinscontrolstatusincrement(int incstatus);

// Hands the run control to the settings of the subbasin's flow solver.
void initsubbasincontrolstate(std::string_view subbasinname);

// Length of the next time step, s.
double computesubbasintimestep(const subbasincontroltype& control, const solverregiontype& solverregion,
                               double timeremainingsec, double dtprecipdepthsec);
// Limit of a period's time steps that its excess rain asks for, s.
double computesubbasintimestepexcess(const subbasincontroltype& control);

} // namespace subbasincontrolmodule
} // namespace surface
