// How the iterations of one flow time step converge.
#pragma once

#include "Common/src/Arrays.h"
#include "Common/src/Numbers.h"
#include "Common/src/Text.h"
#include "LinearAlgebra/src/Settings/SlsConvergence.h"
#include "Solver/src/Setup/SolverControl.h"

#include <cstdint>
#include <string_view>

namespace surface {

// A log has room for this many outer iterations, with as many solves in each. Later ones leave no entry.
inline constexpr int loggediterations = 50;

template <class T>
struct outerlog {
  T entries[loggediterations] = {};

  T& operator()(int j) { return entries[j - 1]; }
  const T& operator()(int j) const { return entries[j - 1]; }
};

// Entry (i, j) was measured after i solves of outer iteration j.
template <class T>
struct innerlog {
  T entries[loggediterations][loggediterations + 1] = {};

  T& operator()(int i, int j) { return entries[j - 1][i]; }
  const T& operator()(int i, int j) const { return entries[j - 1][i]; }
};

// Residuals and corrections are changes of water level, ft; the largest number where none was measured yet.
struct solverconvergencetype {
  Text<16> name;               // of the region
  bool maxiterdiverge = false; // the step ended without convergence
  bool bestsolused = false;    // an earlier solution took the place of the last one
  int bestsoliter = 0;         // solves that go with the solution in use
  bool negelevtrimmed = false; // the greatest correction lay partly below the bed

  int iter = 0; // solves in this step
  int iterouter = 0;
  int outercormaxcell = 0;
  double outercormax = largestnumber;
  double outercormaxtrimmed = largestnumber; // the part above the bed
  double outercorrms = largestnumber;

  int iterinner = 0; // solves in this outer iteration
  int innerresmaxcell = 0;
  double innerresmax = largestnumber;
  double innerresrms = largestnumber;
  double innerresmaxtrimmed = largestnumber;
  int innercormaxcell = 0;
  double innercormax = largestnumber;
  double innercormaxtrimmed = largestnumber;
  double innercorrms = largestnumber;
  int iterinnerinner = 0; // solves since the tangents of falling cell tables were taken

  int loggedouter = 0; // no log has an entry of a later outer iteration
  innerlog<double> inneriterresmax;
  innerlog<int> inneriterresmaxcell;
  innerlog<double> inneriterresrms;
  innerlog<double> inneritercormax;
  innerlog<int> inneritercormaxcell;
  innerlog<double> inneritercorrms;
  innerlog<int> inneriterstatus;
  outerlog<int> inneriternum; // solves in each outer iteration
  outerlog<double> outeritercormax;
  outerlog<double> outeritercormaxtrimmed;
  outerlog<int> outeritercormaxcell;
  outerlog<double> outeritercorrms;
  outerlog<int> outeriterstatus;

  slsconvtype slsconv; // of the linear system
};

namespace solverconvergence {

// At the start of a time step.
void initsolverconvergence(solverconvergencetype& conv, const solvercontroltype& control,
                           std::string_view name);
// The state of the iterations, without name, inner corrections and logs.
void copysolverconvergence(const solverconvergencetype& convfrom, solverconvergencetype& convto);

// Measures over the masked entries. Where a map is given, entry i belongs to cell idxmaparray(i).
void computeinnerresidualmax(solverconvergencetype& conv, View1<const double> residualarray,
                             View1<const std::uint8_t> maskarray, View1<const int> idxmaparray = {});
void computeinnerresidualrms(solverconvergencetype& conv, View1<const double> residualarray,
                             View1<const std::uint8_t> maskarray);
void computeinnercorrectionmax(solverconvergencetype& conv, View1<const double> correctionarray,
                               View1<const std::uint8_t> maskarray, View1<const int> idxmaparray = {});
void computeinnercorrectionrms(solverconvergencetype& conv, View1<const double> correctionarray,
                               View1<const std::uint8_t> maskarray);
void computeoutercorrectionmax(solverconvergencetype& conv, View1<const double> correctionarray,
                               View1<const std::uint8_t> maskarray, View1<const int> idxmaparray = {});
void computeoutercorrectionrms(solverconvergencetype& conv, View1<const double> correctionarray,
                               View1<const std::uint8_t> maskarray);
// The greatest outer correction with both levels raised to the bed.
void computeoutercorrectionmaxtrimmed(solverconvergencetype& conv, View1<const double> cellh,
                                      View1<const double> cellhguess, View1<const double> cellz);
void loginneriternumber(solverconvergencetype& conv);

// Seven numbers that sum the step up: iterations, and the greatest correction and residual with their cells.
void postprocesssolverconvergencelogarray(const solverconvergencetype& conv, View1<float> arrayr,
                                          bool ismetric);

// Logs as flat arrays, filled up with 0, or -1 for integers. Lengths in metres when ismetric is true.
void mapoutertorealarray(const solverconvergencetype& conv, const outerlog<double>& var, View1<float> arrayr,
                         bool ismetric = false);
void mapoutertointegerarray(const solverconvergencetype& conv, const outerlog<int>& var, View1<int> arrayi);
void mapouterinnertorealarray(const solverconvergencetype& conv, const innerlog<double>& var,
                              View1<float> arrayr, bool ismetric = false);
void mapouterinnertointegerarray(const solverconvergencetype& conv, const innerlog<int>& var,
                                 View1<int> arrayi);
// Flat position of an entry. The last solve of an outer iteration shares its place with the start of the
// next.
constexpr int innerouterindex(int i, int j) { return loggediterations * (j - 1) + i + 1; }

template <auto log>
struct innerlogcopy {
  void operator()(const solverconvergencetype& conv, View1<float> arrayr, bool ismetric) const
  {
    mapouterinnertorealarray(conv, conv.*log, arrayr, ismetric);
  }
  void operator()(const solverconvergencetype& conv, View1<int> arrayi) const
  {
    mapouterinnertointegerarray(conv, conv.*log, arrayi);
  }
};
template <auto log>
struct outerlogcopy {
  void operator()(const solverconvergencetype& conv, View1<float> arrayr, bool ismetric) const
  {
    mapoutertorealarray(conv, conv.*log, arrayr, ismetric);
  }
  void operator()(const solverconvergencetype& conv, View1<int> arrayi) const
  {
    mapoutertointegerarray(conv, conv.*log, arrayi);
  }
};
inline constexpr innerlogcopy<&solverconvergencetype::inneriterresmax> copysolverconvergenceinneriterresmax;
inline constexpr innerlogcopy<&solverconvergencetype::inneriterresmaxcell>
    copysolverconvergenceinneriterresmaxcell;
inline constexpr innerlogcopy<&solverconvergencetype::inneriterresrms> copysolverconvergenceinneriterresrms;
inline constexpr innerlogcopy<&solverconvergencetype::inneritercormax> copysolverconvergenceinneritercormax;
inline constexpr innerlogcopy<&solverconvergencetype::inneritercormaxcell>
    copysolverconvergenceinneritercormaxcell;
inline constexpr innerlogcopy<&solverconvergencetype::inneritercorrms> copysolverconvergenceinneritercorrms;
inline constexpr outerlogcopy<&solverconvergencetype::inneriternum> copysolverconvergenceinneriternumber;
inline constexpr outerlogcopy<&solverconvergencetype::outeritercormax> copysolverconvergenceouteritercormax;
inline constexpr outerlogcopy<&solverconvergencetype::outeritercormaxtrimmed>
    copysolverconvergenceouteritercormaxtrimmed;
inline constexpr outerlogcopy<&solverconvergencetype::outeritercormaxcell>
    copysolverconvergenceouteritercormaxcell;
inline constexpr outerlogcopy<&solverconvergencetype::outeritercorrms> copysolverconvergenceouteritercorrms;

// Solves in all outer iterations of the log.
int getsolverconvergenceinneritersum(const solverconvergencetype& conv);

} // namespace solverconvergence
} // namespace surface
