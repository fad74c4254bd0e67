/*
 * Folds the results of a step into running extremes that the caller owns. Except for water levels,
 * each update first has the engine bring its result up to date, then compares item by item and
 * writes value and day through views. Comparisons are strict, so a tie keeps the earlier day. The
 * caller's starting values decide what the first step records and must suit the comparison used.
 */
#include "Solver/src/Results/SolverEngineExtremes.h"

#include "Common/src/Largest.h"
#include "Common/src/Loops.h"
#include "Solver/src/Engine/SolverEngine.h"
#include "Solver/src/Results/SolverEngineCourant.h"

#include <cmath>

namespace surface::solverengine {

namespace {

// Extremes of all items and their days.
struct extremes {
  View1<float> values;
  View1<float> days;
  float day;

  // It can be const because it changes only what the views point at. Value and day are written
  // together so that they belong to the same step.
  void take(int i, float value) const
  {
    values(i) = value;
    days(i) = day;
  }
  void takelarger(int i, float value) const
  {
    // Magnitudes are compared but the signed value is stored: -3 replaces 2 and stays -3.
    if (std::abs(value) > std::abs(values(i))) take(i, value);
  }
};

// Calls take(i, value) with the value of every item.
template <class Take>
void follow(int num, View1<const double> values, const Take& take)
{
  // Values are rounded to float before they are compared. A double just above its stored float
  // would otherwise count as a new extreme in a later step and move the day. Each call may write
  // only the entries of its own item, as items can run at the same time.
  foreachitem(num, [&](int i) { take(i, float(values(i))); });
}

void followcourant(View1<const double> courant, const extremes& highest, float& maxvalue, int& maxitem)
{
  follow(courant.size(), courant, [&](int i, float value) {
    // Courant numbers are not negative here, so a plain comparison will do.
    if (value > highest.values(i)) highest.take(i, value);
  });
  // Searched apart from the loop above, where threads would compete for one shared maximum.
  maxitem = placeoflargest(courant.size(), courant);
  maxvalue = float(courant(maxitem));
}

} // namespace

void updatesolvermaxwaterlevel_r(const solverenginetype& engine, float timestependhrs,
                                 View1<float> cellhminvalue, View1<float> cellhmintime,
                                 View1<float> cellhmaxvalue, View1<float> cellhmaxtime)
{
  if (timestependhrs <= 0) return;
  const float day = timestependhrs / 24;
  const extremes lowest{cellhminvalue, cellhmintime, day}, highest{cellhmaxvalue, cellhmaxtime, day};
  follow(engine.gridgeom->mi, engine.cellh, [&](int j, float level) {
    // Two separate tests, since the first level of a run can be both the highest and the lowest.
    if (level > highest.values(j)) highest.take(j, level);
    if (level < lowest.values(j)) lowest.take(j, level);
  });
}

void updatesolverminmaxfacevel_r(solverenginetype& engine, const solvercontroltype& control,
                                 const hydraulicsetuptype& setup, float timestependhrs,
                                 View1<float> facevelminvalue, View1<float> facevelmintime,
                                 View1<float> facevelmaxvalue, View1<float> facevelmaxtime)
{
  constexpr float novalue = -1.0e34f;
  if (timestependhrs <= 0) return;
  postprocessfacevel(engine, control, setup);
  const float day = timestependhrs / 24;
  const extremes smallest{facevelminvalue, facevelmintime, day},
      largest{facevelmaxvalue, facevelmaxtime, day};
  follow(engine.gridgeom->e, engine.facevel, [&](int k, float velocity) {
    // By magnitude a marker such as -1e35 would beat every velocity, so it has to go first. With
    // velocities of 2 and then 3, the first call sets 0 and leaves the day alone, and the second
    // stores 3 with its day. A velocity of 0 leaves the marker in place.
    if (largest.values(k) < novalue && std::abs(velocity) > 0)
      largest.values(k) = 0;
    else
      largest.takelarger(k, velocity);
    // The minimum has to start at a large magnitude of either sign. Once it is 0, nothing replaces
    // it.
    if (std::abs(velocity) < std::abs(smallest.values(k))) smallest.take(k, velocity);
  });
}

void updatesolvermaxshear_r(solverenginetype& engine, const solvercontroltype& control,
                            const hydraulicsetuptype& setup, float timestependhrs,
                            View1<float> faceshearmaxvalue, View1<float> faceshearmaxtime)
{
  if (timestependhrs <= 0) return;
  postprocessfaceshear(engine, control, setup);
  // No marker is handled here, so the maxima have to start at 0 or another small magnitude; -1e35
  // would stay for good.
  const extremes largest{faceshearmaxvalue, faceshearmaxtime, timestependhrs / 24};
  follow(engine.gridgeom->e, engine.faceshear, [&](int k, float shear) { largest.takelarger(k, shear); });
}

void computefacecourant_r(solverenginetype& engine, const solvercontroltype& control,
                          const hydraulicsetuptype& setup, float timestependhrs, View1<float> facecourantmax,
                          View1<float> facecouranttime, float& courantmaxvalue, int& courantmaxface)
{
  // On this return the two results for the step keep what the caller had in them.
  if (timestependhrs <= 0) return;
  postprocessfacecourant(engine, control, setup);
  followcourant(engine.facecourant, {facecourantmax, facecouranttime, timestependhrs / 24}, courantmaxvalue,
                courantmaxface);
}

void computecellcourant_r(solverenginetype& engine, const solvercontroltype& control,
                          const hydraulicsetuptype& setup, float timestependhrs, View1<float> cellcourantmax,
                          View1<float> cellcouranttime, float& courantmaxvalue, int& courantmaxcell)
{
  if (timestependhrs <= 0) return;
  postprocesscellcourant(engine, control, setup);
  followcourant(engine.cellcourant, {cellcourantmax, cellcouranttime, timestependhrs / 24}, courantmaxvalue,
                courantmaxcell);
}

} // namespace surface::solverengine
