// The steps within a time step. Where a partial grid is in use, they work on its cells alone.
#pragma once

#include "Common/src/WholeArrays.h"
#include "Solver/src/Engine/SolverEngine.h"

namespace surface::solverengine {

// The one in use, or none.
inline const gridprtgeomtype* partialgrid(const solverenginetype& engine)
{
  return solverpartialgrid::getcurrentprtgrid(engine.solverprtgrid);
}

// The cells that the present solve works on: those of the partial grid in use, or all. Internal cells come
// first.
struct solvedcells {
  int m;
  int mi;
  View1<const int> cellfromprtcell; // empty for the whole mesh

  explicit solvedcells(const gridgeomtype& wholemesh) : m(wholemesh.m), mi(wholemesh.mi) {}
  explicit solvedcells(const solverenginetype& engine) : solvedcells(*engine.gridgeom)
  {
    if (const gridprtgeomtype* prtgrid = partialgrid(engine)) {
      m = prtgrid->prtm;
      mi = prtgrid->prtmi;
      cellfromprtcell = prtgrid->cellfromprtcell;
    }
  }
  int operator()(int i) const { return cellfromprtcell.empty() ? i : cellfromprtcell(i); }
};

// Volume and wet area of all cells at the present levels, in both parts of split tables.
void updatecellstates(solverenginetype& engine);
// Results computed so far belong to older levels.
void clearresults(solverenginetype& engine, const solvercontroltype& control);

// --- The two loops. An outer iteration takes the coefficients anew, an inner one is a Newton step.

void presolveouter(solverenginetype& engine, solvercontroltype& control, hydraulicsetuptype& setup,
                   solverconvergencetype& conv);
bool continuesolveouter(const solvercontroltype& control, const solverconvergencetype& conv);
void presolveinner(solverenginetype& engine, const solvercontroltype& control, hydraulicsetuptype& setup,
                   solverconvergencetype& conv);
bool continuesolveinner(const solverenginetype& engine, const solvercontroltype& control,
                        const solverconvergencetype& conv);
// Forms the Newton system of the present levels; does it need a solution?
bool shouldsolvematrix(solverenginetype& engine, const solvercontroltype& control,
                       const hydraulicsetuptype& setup, solverconvergencetype& conv);
bool testsolveinner(const solvercontroltype& control, const solverconvergencetype& conv);
// Has the outer loop converged, or diverged? No, when outer convergence isn't checked or the correction is
// not a number.
bool testsolveouterconv(const solvercontroltype& control, const solverconvergencetype& conv);
bool testsolveouterdiv(const solvercontroltype& control, const solverconvergencetype& conv);

// --- Newton's method

// The first inner iteration of an outer one copies coeff; later ones renew the diagonal. startvdloopiter
// takes the tangents of falling cell tables at the present levels.
void computecoeffnewtondynamic(solverenginetype& engine, bool firstinneriter, bool startvdloopiter);
void computecoeffnewton(solverenginetype& engine, bool firstinneriter, bool startvdloopiter);
void computeprtcoeffnewton(solverenginetype& engine, const gridprtgeomtype& prtgrid, bool startvdloopiter);
void computeinnerresidualdynamic(solverenginetype& engine, solverconvergencetype& conv,
                                 const solvercontroltype& control);
// One solve, and the levels move.
void computeinnersolutiondynamic(solverenginetype& engine, const solvercontroltype& control,
                                 const hydraulicsetuptype& setup, solverconvergencetype& conv,
                                 bool updatebestinner);

// --- The ends of the inner and of the outer loop

// Measures how far the levels moved in the outer iteration.
void post1solveinner(solverenginetype& engine, const solvercontroltype& control, solverconvergencetype& conv,
                     bool imposebestinner);
void post2solveinner(solverenginetype& engine, const solvercontroltype& control, hydraulicsetuptype& setup,
                     solverconvergencetype& conv, bool updatebestouter);
void computeoutercorrectiondynamic(solverenginetype& engine, const solvercontroltype& control,
                                   solverconvergencetype& conv);
void postsolveouter(solverenginetype& engine, const solvercontroltype& control, hydraulicsetuptype& setup,
                    solverconvergencetype& conv, bool imposebestouter);

void updatebestinnersolution(solverenginetype& engine, const solverconvergencetype& conv);
// Before a solve that begins with a greater residual.
void keepbestinnersolution(solverenginetype& engine);
void imposebestinnersolution(solverenginetype& engine, solverconvergencetype& conv);
void updatebestoutersolution(solverenginetype& engine, const solverconvergencetype& conv);
void imposebestoutersolution(solverenginetype& engine, const solvercontroltype& control,
                             hydraulicsetuptype& setup, solverconvergencetype& conv);

void computecellvolimbalance(solverenginetype& engine, const hydraulicsetuptype& setup);
// Copies the cells that the present solve works on.
void copycellsdynamic(const solverenginetype& engine, View1<const double> cellarrayfrom,
                      View1<double> cellarrayto);

// --- Boundaries that take water

// Cuts each flow out of a cell to what the cell can give in the step. The first call of a step takes the
// present flows as those asked for.
void limitsolverflowbc(solverenginetype& engine, const solvercontroltype& control, hydraulicsetuptype& setup,
                       bool ispretimestep);
void limitsolverintflowbcbdry(const solverenginetype& engine, const solvercontroltype& control,
                              const hydraulicsetuptype& setup, View1<const int> cellbdry,
                              View1<const double> flowbdryini, View1<double> flowbdry);
void limitsolverextflowbcbdry(const solverenginetype& engine, const solvercontroltype& control,
                              const hydraulicsetuptype& setup, View1<const int> cellbdry,
                              View1<const double> flowbdryini, View1<double> flowbdry);
void limitsolverextflowvelbcbdry(const solverenginetype& engine, const solvercontroltype& control,
                                 const hydraulicsetuptype& setup, View2<const int> cellfacebdry,
                                 View2<const double> flowvelbdryini, View2<double> flowvelbdry);
// Greatest flow out of cell j, ft3/s: through an internal boundary, and through an external one.
double computesolverintmaxoutflowcell(const solverenginetype& engine, const solvercontroltype& control,
                                      const hydraulicsetuptype& setup, int j);
double computesolverextmaxoutflowcell(const solverenginetype& engine, const solvercontroltype& control,
                                      const hydraulicsetuptype& setup, int j);
// What enters cell j, as a negative number.
double computesolvercellinflow(const solverenginetype& engine, const solvercontroltype& control,
                               const hydraulicsetuptype& setup, int j);

// Outlets whose flow follows the water in their cells: in each Newton system, and before their flows are
// told.
void addoutflows(solverenginetype& engine, const solvercontroltype& control, const hydraulicsetuptype& setup);
void boundoutflows(solverenginetype& engine, const solvercontroltype& control,
                   const hydraulicsetuptype& setup);

// --- Structure of the matrices

int getmatrixsolvernzboundnoghost(const gridgeomtype& gridgeom, const bdrygeomtype& bdrygeom, bool isupper);
// One row for each internal cell, with itself and its internal neighbours; only those after it when isupper.
void computematrixsolverconnectivitynoghost(dmatrix& coeff, const gridgeomtype& gridgeom,
                                            const bdrygeomtype& bdrygeom, bool isupper);
// One whole row for each cell, boundary cells too, with the cells in the normal gradients of its faces.
int getmatrixsolvernzbound(const gridgeomtype& gridgeom, const bdrygeomtype& bdrygeom);
void computematrixsolverconnectivity(dmatrix& coeff, const facegradtype& facegrad,
                                     const gridgeomtype& gridgeom);

// The system of a new partial grid.
void initprtsolverenginedynamic(solverenginetype& engine, const solvercontroltype& control);
void allocateprtsolverenginedynamic(solverenginetype& engine);
void deallocateprtsolverenginedynamic(solverenginetype& engine);
// Entries of fullcoeff between cells of the partial grid.
int getprtmatrixsolvernzbound(const dmatrix& fullcoeff, const gridprtgeomtype& prtgrid);
void computeprtmatrixsolverconnectivity(dmatrix& prtcoeff, const dmatrix& fullcoeff,
                                        const gridprtgeomtype& prtgrid);
void computeprtmatrixsolvercoefficients(dmatrix& prtcoeff, const dmatrix& fullcoeff,
                                        const gridprtgeomtype& prtgrid);

} // namespace surface::solverengine
