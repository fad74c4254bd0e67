// How the iterative solution of one linear system went.
#pragma once

#include "Common/src/Arrays.h"
#include "Common/src/Text.h"
#include "LinearAlgebra/src/Matrices/Matrices.h"

#include <algorithm>
#include <cstdint>

namespace surface {

struct slscontroltype;

struct slsconvtype {
  int idx = 0;
  Text<64> name;
  int maxiterinner = 0;
  int maxiterouter = 0;
  int numiterinner = 0; // of the last finished solve
  int numiterouter = 0;
  std::int64_t sumiterinner = 0; // of all finished solves, and one more for each
  std::int64_t sumiterouter = 0;
  int iterouter = 0; // the solve in hand; the last entry serves all later ones

  // One entry for each outer iteration, which is one solve.
  Array1<int> iterinner;
  Array1<int> ierr;
  Array1<int> indexresmaxabs; // worst row of a stalled or divergent solve
  Array1<double> resmaxabs;
  // Inner iteration k of an outer iteration stands in row k + 1; k = 0 is the first guess.
  Array2<double> resrms;
  Array2<double> reserror;
};

namespace slsconvergencemodule {

// Status of an outer iteration.
inline constexpr int converged = 0;
inline constexpr int stalled = 1;
inline constexpr int iterating = 2;
inline constexpr int smallnorm = 3;
inline constexpr int maximumiterations = -1;
inline constexpr int divergent = -2;
std::string_view computeslsconvmsg(int ierr);

void initslsconv(slsconvtype& slsconv, const slscontroltype& slscontrol, int idx, std::string_view name);
void allocateslsconv(slsconvtype& slsconv, int maxiterinner, int maxiterouter);
void deallocateslsconv(slsconvtype& slsconv);
// Takes over changed limits, and starts again.
void checkslsconv(slsconvtype& slsconv, const slscontroltype& slscontrol);
void resetslsconv(slsconvtype& slsconv);
// Begins the next outer iteration.
void updateslsconv(slsconvtype& slsconv);

// The current outer iteration, which accessors take without a number: at least the first.
inline int currentouter(const slsconvtype& slsconv) { return std::max(slsconv.iterouter, 1); }
inline int currentinner(const slsconvtype& slsconv) { return slsconv.iterinner(currentouter(slsconv)); }

// Access to a history: all of it, one outer iteration, or the current one.
template <auto history>
struct all {
  auto& operator()(auto& slsconv) const { return slsconv.*history; }
};
template <auto history>
struct ofouter {
  auto& operator()(auto& slsconv, int iterouter) const { return (slsconv.*history)(iterouter); }
};
template <auto history>
struct ofcurrentouter {
  auto& operator()(auto& slsconv) const { return (slsconv.*history)(currentouter(slsconv)); }
};
// Access to a history of inner iterations: those of one outer iteration, a single one, or the current one.
template <auto history>
struct innersofouter {
  auto operator()(auto& slsconv, int iterouter) const { return (slsconv.*history).column(iterouter); }
};
template <auto history>
struct ofinner {
  auto& operator()(auto& slsconv, int iterinner, int iterouter) const
  {
    return (slsconv.*history)(iterinner + 1, iterouter);
  }
};
template <auto history>
struct ofcurrentinner {
  auto& operator()(auto& slsconv) const
  {
    return (slsconv.*history)(currentinner(slsconv) + 1, currentouter(slsconv));
  }
};

inline constexpr all<&slsconvtype::iterouter> getslsconviterationouter;
inline constexpr all<&slsconvtype::iterinner> getslsconviterationinnerall;
// The count that a solver raises.
inline constexpr ofcurrentouter<&slsconvtype::iterinner> getslsconviterationinnercount;

inline constexpr all<&slsconvtype::resrms> getslsconvresidualrmsall;
inline constexpr innersofouter<&slsconvtype::resrms> getslsconvresidualrmsiterouter;
inline constexpr ofinner<&slsconvtype::resrms> getslsconvresidualrmsiterinnerouter;
inline constexpr ofcurrentinner<&slsconvtype::resrms> getslsconvresidualrmsiteration;

inline constexpr all<&slsconvtype::reserror> getslsconvresidualerrorall;
inline constexpr innersofouter<&slsconvtype::reserror> getslsconvresidualerroriterouter;
inline constexpr ofinner<&slsconvtype::reserror> getslsconvresidualerroriterinnerouter;
inline constexpr ofcurrentinner<&slsconvtype::reserror> getslsconvresidualerroriteration;

inline constexpr all<&slsconvtype::resmaxabs> getslsconvresidualmaxabsall;
inline constexpr ofouter<&slsconvtype::resmaxabs> getslsconvresidualmaxabsiterouter;
inline constexpr ofcurrentouter<&slsconvtype::resmaxabs> getslsconvresidualmaxabsiteration;

inline constexpr all<&slsconvtype::indexresmaxabs> getslsconvindexresidualmaxabsall;
inline constexpr ofouter<&slsconvtype::indexresmaxabs> getslsconvindexresidualmaxabsiterouter;
inline constexpr ofcurrentouter<&slsconvtype::indexresmaxabs> getslsconvindexresidualmaxabsiteration;

inline void setslsconvresidualrmsiteration(slsconvtype& slsconv, double resrmsiter)
{
  getslsconvresidualrmsiteration(slsconv) = resrmsiter;
}
inline void setslsconvresidualerroriteration(slsconvtype& slsconv, double reserroriter)
{
  getslsconvresidualerroriteration(slsconv) = reserroriter;
}
inline double copyslsconvresidualrmsiteration(const slsconvtype& slsconv)
{
  return getslsconvresidualrmsiteration(slsconv);
}
inline double copyslsconvresidualrmsiterinnerouter(const slsconvtype& slsconv, int iterinner, int iterouter)
{
  return getslsconvresidualrmsiterinnerouter(slsconv, iterinner, iterouter);
}

inline bool isslsconviterating(const slsconvtype& slsconv)
{
  return slsconv.ierr(currentouter(slsconv)) == iterating;
}
// Iterating, and the histories have room for another iteration.
inline bool mayiterate(const slsconvtype& slsconv)
{
  return isslsconviterating(slsconv) && currentinner(slsconv) < slsconv.maxiterinner;
}
inline bool isslsconvconverged(const slsconvtype& slsconv)
{
  return slsconv.ierr(currentouter(slsconv)) == converged;
}

int computeslsconviterationinnersum(const slsconvtype& slsconv);
// Takes the finished solve into the totals.
void computeslsconviterations(slsconvtype& slsconv);

// Records the measure of the iteration just made, and judges whether the solve goes on.
void computeslsconv(slsconvtype& slsconv, const slscontroltype& slscontrol, double resrmsiter,
                    const dmatrix& mat, View1<const double> rhs, View1<const double> sol);
// computeslsconv in two steps, for a solver that has no solution at hand before it ends. A solve that is
// finished while still iterating has run out of iterations.
void judgeslsconv(slsconvtype& slsconv, const slscontroltype& slscontrol, double resrmsiter);
void finishslsconv(slsconvtype& slsconv, const slscontroltype& slscontrol, const dmatrix& mat,
                   View1<const double> rhs, View1<const double> sol);
// Finds the row with the largest scaled residual.
void computeslsconvresmaxabs(slsconvtype& slsconv, const dmatrix& mat, View1<const double> rhs,
                             View1<const double> sol);

// A row's residual over its diagonal coefficient.
double computeslsconvresdiagrow(const dmatrix& mat, View1<const double> rhs, View1<const double> sol, int i);
void computeslsconvnormalizedresiduals(View1<double> res, View1<const double> apinv, const dmatrix& mat,
                                       View1<const double> rhs, View1<const double> sol);
// Measures of a solve: from its residuals, from the system itself, or from the last corrections of the
// solution.
double computeslsconvresrmsiterfromres(View1<const double> res, View1<const double> apinv,
                                       View1<const double> sol, double alpha, double beta);
double computeslsconvresrmsiterfromsls(View1<const double> apinv, const dmatrix& mat, View1<const double> rhs,
                                       View1<const double> sol, double alpha, double beta);
double computeslsconvresrmsiterfromcor(int n, double relaxexpinv, double alpha, double beta,
                                       View1<const double> del, View1<const double> sol);

// Tables of the iterations, in the detail that the messenger's level asks for.
void statusslsconvsingle(const slsconvtype& slsconv);
void statusslsconvarray(View1<const slsconvtype> slsconvarray);

} // namespace slsconvergencemodule

} // namespace surface
