// How the outer iterations of one transport system went in the present time step.
#pragma once

#include "Common/src/Arrays.h"
#include "Common/src/Text.h"
#include "LinearAlgebra/src/Settings/SlsConvergence.h"

#include <string_view>

namespace surface {

struct trancontroltype;

namespace transportconvergence {

// "Continue" is a state that the last iteration has left outside its tolerance.
enum outerstatus : int { outerdivergent = -1, outerconverged = 0, outeriterating = 1, outercontinue = 2 };

} // namespace transportconvergence

struct tranconvtype {
  int idx = 0; // of the region
  Text<64> name;
  int numcellsint = 0;
  int numcells = 0;
  int numstates = 0;
  int maxouteriter = 1;
  const int* iterouter = nullptr; // the caller's counter, from 1

  // The tables have a row for each outer iteration, of which the last serves all later ones, and a column for
  // each state. A correction is the change since the iteration judged before, in stored units.
  Array2<int> statusouter;
  int statusouterall = transportconvergence::outeriterating;
  Array2<double> cellcprev;       // cells x states, as last judged
  Array2<int> outercormaxabscell; // 0: nothing has moved
  Array2<double> outercormaxabs;
  Array2<double> outercorrms;
  Array1<slsconvtype> slsconv; // of each state's linear solves
};

namespace transportconvergence {

// The record keeps the address of the counter.
void inittranconv(tranconvtype& tranconv, const trancontroltype& trancontrol, int regionindex,
                  std::string_view regionname, View1<const std::string_view> statenames, int numcells,
                  int numcellsint, const int& iterouter);
// Takes the states' names as an array of any other kind of text.
template <class Names>
requires(!std::is_convertible_v<Names, View1<const std::string_view>>) void inittranconv(
    tranconvtype& tranconv, const trancontroltype& trancontrol, int regionindex, std::string_view regionname,
    const Names& statenames, int numcells, int numcellsint, const int& iterouter)
{
  Array1<std::string_view> names(statenames.size());
  std::copy(statenames.begin(), statenames.end(), names.begin());
  inittranconv(tranconv, trancontrol, regionindex, regionname, names, numcells, numcellsint, iterouter);
}
void allocatetranconv(tranconvtype& tranconv, int numcells, int numcellsint, int numstates, int maxouteriter);
void deallocatetranconv(tranconvtype& tranconv);
// New tables, and new histories of the linear solves.
void reallocatetranconv(tranconvtype& tranconv, int maxouteriter);
// New tables, if their length changes.
void settranconvmaxouteriter(tranconvtype& tranconv, int maxouteriter);
// Takes over changed limits.
void checktranconv(tranconvtype& tranconv, const trancontroltype& trancontrol);
// Before the first outer iteration of a step, with the states that it starts from.
void resettranconv(tranconvtype& tranconv, const trancontroltype& trancontrol,
                   View2<const double> cellstate = {});

// Judges the present outer iteration. Only cells that hold water count.
void computetranconv(tranconvtype& tranconv, const trancontroltype& trancontrol,
                     View2<const double> cellstate, View1<const double> cellvol);
// Measures its corrections, and keeps the states for the next.
void computetranconvouter(tranconvtype& tranconv, View2<const double> cellstate, View1<const double> cellvol);

// The tables' row of the present iteration.
inline int currentrow(const tranconvtype& tranconv)
{
  return std::clamp(*tranconv.iterouter, 1, std::max(tranconv.maxouteriter, 1));
}

// The largest correction among the states, in output units; index is its state.
void gettranconvmaxlastoutercormaxabs(const tranconvtype& tranconv, const trancontroltype& trancontrol,
                                      double& outercormaxabs, int& cell, int& index);
void gettranconvmaxlastoutercorrms(const tranconvtype& tranconv, const trancontroltype& trancontrol,
                                   double& outercorrms, int& index);

inline int copytranconvstatusouteriterstate(const tranconvtype& tranconv, int iterouter, int state)
{
  return tranconv.statusouter(std::min(iterouter, tranconv.maxouteriter), state);
}
inline int copytranconvstatusouterlaststate(const tranconvtype& tranconv, int state)
{
  return tranconv.statusouter(currentrow(tranconv), state);
}
inline int copytranconvstatusouterlastone(const tranconvtype& tranconv)
{
  return copytranconvstatusouterlaststate(tranconv, 1);
}

std::string_view computetranconvstatusname(int convstatus);
// The table of the outer iterations, then that of the linear solves.
void statustranconv(const tranconvtype& tranconv, const trancontroltype& trancontrol);

} // namespace transportconvergence
} // namespace surface
