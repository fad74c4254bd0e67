// The linear systems of a transport step: a matrix and a right-hand side for each state, a row for each cell.
#pragma once

#include "Transport/src/Setup/TranCoeffData.h"

namespace surface::transportcoeffdata {

// Once in a step, after the storage: the matrices and rhs0, with boundaries.
void computetranmatrix(trancoeffdatatype& trancoeffdata, const trancontroltype& trancontrol,
                       const transetuptype& transetup, View1<dmatrix> coeff);
// Its first part: storage, sinks and the faces between internal cells.
void computetranmatrixcoeffrhs(trancoeffdatatype& trancoeffdata, const trancontroltype& trancontrol,
                               const transetuptype& transetup, View1<dmatrix> coeff);
// Its second: adds what passes the boundaries.
void computetranmatrixbdry(trancoeffdatatype& trancoeffdata, const trancontroltype& trancontrol,
                           const transetuptype& transetup, View1<dmatrix> coeff);

// The dry row says that the state is 0. A cell that ends the step dry has it unless water leaves the cell,
// which takes along what the cell held and what passes through. An explicit step can't tell that water's
// state.
void computetranmatrixcoeffrhsdry(int numstates, View1<dmatrix> coeff, View2<double> rhs, int cell);
bool hasdryrow(const trancoeffdatatype& trancoeffdata, const trancontroltype& trancontrol, int j, int state);

// In each outer iteration: rhs0, the sources, and the deferred corrections of the latest states.
void updatetranmatrixrhs(trancoeffdatatype& trancoeffdata, const trancontroltype& trancontrol,
                         const transetuptype& transetup, View2<double> rhs, View2<const double> cellstate,
                         View2<const double> cellgradx, View2<const double> cellgrady);
void updatetranmatrixsource(const trancoeffdatatype& trancoeffdata, const trancontroltype& trancontrol,
                            const transetuptype& transetup, View2<double> rhs);

enum class Euler { backward, weighted, forward };
// A neighbour's coefficient: none, the inflow from it, or what the settings' scheme gives.
enum class Faces { none, upwind, scheme };

// The rows of all cells, or of cell j.
template <Euler euler, Faces faces>
struct cellrows {
  void operator()(trancoeffdatatype& trancoeffdata, const trancontroltype& trancontrol,
                  const transetuptype& transetup, View1<dmatrix> coeff) const;
  void operator()(trancoeffdatatype& trancoeffdata, const trancontroltype& trancontrol,
                  const transetuptype& transetup, View1<dmatrix> coeff, int j) const;
};
inline constexpr cellrows<Euler::backward, Faces::none> computetranmatrixcoeffrhsbackeuler,
    computetranmatrixcoeffrhsbackeulercell;
inline constexpr cellrows<Euler::backward, Faces::upwind> computetranmatrixcoeffrhsbackeuleradv,
    computetranmatrixcoeffrhsbackeuleradvcell;
inline constexpr cellrows<Euler::backward, Faces::scheme> computetranmatrixcoeffrhsbackeuleradvdiff,
    computetranmatrixcoeffrhsbackeuleradvdiffcell;
inline constexpr cellrows<Euler::weighted, Faces::upwind> computetranmatrixcoeffrhsgeneuleradv,
    computetranmatrixcoeffrhsgeneuleradvcell;
inline constexpr cellrows<Euler::weighted, Faces::scheme> computetranmatrixcoeffrhsgeneuleradvdiff,
    computetranmatrixcoeffrhsgeneuleradvdiffcell;
inline constexpr cellrows<Euler::forward, Faces::upwind> computetranmatrixcoeffrhsforeuleradv,
    computetranmatrixcoeffrhsforeuleradvcell;
inline constexpr cellrows<Euler::forward, Faces::scheme> computetranmatrixcoeffrhsforeuleradvdiff,
    computetranmatrixcoeffrhsforeuleradvdiffcell;

} // namespace surface::transportcoeffdata
