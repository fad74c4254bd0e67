// The flow regions of all subbasins.
#pragma once

#include "Solver/src/Regions/SolverRegion2d.h"

namespace surface {

struct solvermultipletype {
  Array1<solverregiontype> solverregions; // allocated once for a set-up, never resized
  solverregiontype* current = nullptr;    // the last that cards have named
  bool solveparallel = false;             // several regions at a time
  int numthreads = 1;                     // that work on regions
  bool is_q2d_clone_test = false;
};

namespace solvermultiple2d {

// Releases the set, and creates regions at their default values.
void allocatemultiplegeometries(solvermultipletype& solvermulti, int numreg);
void deallocatemultiplegeometries(solvermultipletype& solvermulti, bool inclhardpntrs = true);
void rescalemultiplegeometries(solvermultipletype& solvermulti, double lengthmultiplier);

void initmultiple2dparallel(solvermultipletype& solvermulti, bool parallel);
// For 0 or less: half of the processors when their number is even, else all.
void initmultiple2dnumthreads(solvermultipletype& solvermulti, int numthreads);
void initmultiplesolvers(solvermultipletype& solvermulti);
void printsmultiple2d(const solvermultipletype& solvermulti, bool issi, int fileunit);

void presolvemultiple2d(solvermultipletype& solvermulti);
void presolveoneregion2d(solvermultipletype& solvermulti, int regidx);
void getinivelmultiple2d(solvermultipletype& solvermulti);
void getiniveloneregion2d(solvermultipletype& solvermulti, int regidx);
// One time step of every region.
void solvemultiple2d(solvermultipletype& solvermulti);
void solveoneregion2d(solvermultipletype& solvermulti, int regidx);
void statusmultiple2d(const solvermultipletype& solvermulti);

void postprocessoneregionbcvol(solvermultipletype& solvermulti, View1<double> cellbcvol, int regidx);
void postprocessoneregionbcflow(solvermultipletype& solvermulti, View1<double> cellbcflow, int regidx);
double getoneregionvolume(solvermultipletype& solvermulti, int regidx);

int getnumregions(const solvermultipletype& solvermulti);
// Only the first 16 characters of a name count. None when no region has it.
solverregiontype* getregbyname(solvermultipletype& solvermulti, std::string_view namereg);

} // namespace solvermultiple2d
} // namespace surface
