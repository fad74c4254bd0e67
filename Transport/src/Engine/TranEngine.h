// The solver of one transport system: its states, a linear system for each, and the results that follow from
// them.
#pragma once

#include "LinearAlgebra/src/Solvers/SlsSolver.h"
#include "Transport/src/Engine/TranSweeps.h"
#include "Transport/src/Setup/TranTables.h"

namespace surface {

struct geom2dtype;
struct gridgeomtype;
struct trancoeffdatatype;
struct trancontroltype;
struct tranconvtype;
struct transetuptype;

// Results are computed on request; a flag tells that those it names belong to the present states.
struct tranresultflags {
  bool isuptodatecellgrad = false, isuptodatestats = false, isuptodatecellstatesum = false;
  bool isuptodatecelleqstate = false, isuptodatecelleqstatesum = false;
  bool isuptodatefaceflux = false, isuptodatefacefluxsum = false;
  bool isuptodatefaceeqflux = false, isuptodatefaceeqfluxsum = false;
  bool isuptodateoverrideeq = false; // the boundaries have had their say in celleqstate and faceeqflux
};

// Tables have a row for each cell or face, and a column for each state. Fluxes are in the state's unit times
// ft3/s, and positive from a face's left to its right cell.
struct tranenginetype : tranresultflags {
  int idx = 0;
  Text<64> name;
  int numcells = 0;
  int numcellsint = 0;
  int numfaces = 0;
  int numstates = 0;
  // All cells. One that has ended a step dry holds the state of the water that left it.
  Array2<double> cellstate;

  Array2<double> cellgradx; // internal cells
  Array2<double> cellgrady;
  Array1<int> cellstatemin; // for each state, over the internal cells
  Array1<int> cellstatemax;
  Array1<double> statemin;
  Array1<double> statemax;
  Array1<double> stateavg;
  Array1<double> cellstatesum;   // internal cells
  Array2<double> celleqstate;    // all cells: where source and sink cancel
  Array1<double> celleqstatesum; // internal cells
  Array2<double> faceflux;
  Array1<double> facefluxsum;
  Array2<double> faceeqflux; // what the flow would carry of the equilibrium states
  Array1<double> faceeqfluxsum;

  const geom2dtype* geom2d = nullptr;

  // A system for each state, with a row for each internal cell. The matrices share one pattern.
  Array1<slssolvertype> slssolver;
  Array1<dmatrix> coeff;
  Array2<double> rhs;
  transweeptype sweeps;
  Array1<bool> isswept;                        // the sweeps have solved the state's system
  Array1<bool> isprepared;                     // the state's solver knows the present matrix
  std::unique_ptr<slssolvertype> directsolver; // the last resort of all states
};

namespace transportengine {

void inittranengine2d(tranenginetype& tranengine, const trancontroltype& trancontrol, std::string_view name,
                      int idx, const geom2dtype& geom2d);
void allocatetranengine(tranenginetype& tranengine, int numcells, int numcellsint, int numfaces,
                        int numstates);
void deallocatetranengine(tranenginetype& tranengine);
void defaulttranengine(tranenginetype& tranengine);
// An engine has no setting of its own that could be wrong.
inline void checktranengine(const tranenginetype&, const trancontroltype&) {}
void computetranenginematrixstruct(tranenginetype& tranengine, const gridgeomtype& gridgeom);
// For whoever has written to cellstate.
void forgetresults(tranenginetype& tranengine);

// A step: preprocestranengineini; coefficients and transportcoeffdata::computetranmatrix;
// preparetranenginematrix; and in each outer iteration updatetranenginematrixrhs and solvetranenginematrix.

// Keeps the states as those of the start of the step, or goes back to these, as the settings' inittype says.
void preprocestranengineini(tranenginetype& tranengine, const trancontroltype& trancontrol,
                            transetuptype& transetup);
void preparetranenginematrix(tranenginetype& tranengine, const trancontroltype& trancontrol);
void updatetranenginematrixrhs(tranenginetype& tranengine, trancoeffdatatype& trancoeffdata,
                               const trancontroltype& trancontrol, const transetuptype& transetup);
void updatetranenginecellgrad(tranenginetype& tranengine, trancoeffdatatype& trancoeffdata,
                              const trancontroltype& trancontrol);
// Solves all systems, and brings the states within their bounds.
void solvetranenginematrix(tranenginetype& tranengine, tranconvtype& tranconv,
                           const trancontroltype& trancontrol);

// Results. Each brings along what it needs, except the override, which follows the equilibrium flux.
void postprocesstranenginestats(tranenginetype& tranengine);
void postprocesstranenginecellstatesumall(tranenginetype& tranengine);
void postprocesstranenginefaceflux(tranenginetype& tranengine, const trancoeffdatatype& trancoeffdata,
                                   const trancontroltype& trancontrol);
void postprocesstranenginefacefluxsum(tranenginetype& tranengine, const trancoeffdatatype& trancoeffdata,
                                      const trancontroltype& trancontrol);
void postprocesstranenginecelleqstateall(tranenginetype& tranengine, const trancoeffdatatype& trancoeffdata);
void postprocesstranenginecelleqstatesumall(tranenginetype& tranengine,
                                            const trancoeffdatatype& trancoeffdata);
void postprocesstranenginefaceeqflux(tranenginetype& tranengine, const trancoeffdatatype& trancoeffdata);
void postprocesstranenginefaceeqfluxsum(tranenginetype& tranengine, const trancoeffdatatype& trancoeffdata);
void postprocesstranengineeqoverride(tranenginetype& tranengine, const trancoeffdatatype& trancoeffdata,
                                     const transetuptype& transetup);
// Of one cell or face, whatever the flags say. An open boundary cell takes the states of its inner cell.
void postprocesstranenginecelleqstatecell(tranenginetype& tranengine, const trancoeffdatatype& trancoeffdata,
                                          int j);
void postprocesstranenginefaceeqfluxface(tranenginetype& tranengine, const trancoeffdatatype& trancoeffdata,
                                         const transetuptype& transetup, int k);

void printtranengine(const tranenginetype& tranengine, const trancontroltype& trancontrol);
// Silent up to the messenger's level 4.
void statustranengine(tranenginetype& tranengine, const trancontroltype& trancontrol);
// SLS_01.txt and so on, in the working directory.
void writetranenginelinearsystem(const tranenginetype& tranengine, const trancontroltype& trancontrol);
// The states as restart records. A failure ends the process.
void writetranengine(const tranenginetype& tranengine, int fid);
void restarttranengine(tranenginetype& tranengine, int fid);

// The states of all cells,
void settranenginecellstateconst(tranenginetype& tranengine, double state);
// of the internal cells,
void settranenginecellstateall(tranenginetype& tranengine, View2<const double> cellstate);
void settranenginecellstatesindex_r(tranenginetype& tranengine, int idx, View1<const float> cellstate);
void settranenginecellstatesindex_d(tranenginetype& tranengine, int idx, View1<const double> cellstate);
void settranenginecellstateindex(tranenginetype& tranengine, int idx, double state);
void settranenginestatestates(tranenginetype& tranengine, View1<const double> state);
// or of any one cell.
void settranenginestatecell(tranenginetype& tranengine, int cell, View1<const double> state);

inline constexpr transporttables::getall<&tranenginetype::cellstate> gettranenginestateall;
inline constexpr transporttables::getstate<&tranenginetype::cellstate> gettranenginestateindex;
inline constexpr transporttables::getrow<&tranenginetype::cellstate> gettranenginestatecell,
    gettranenginestatecellindex;
inline constexpr transporttables::copystate<&tranenginetype::cellstate, float> copytranenginestateindex_r;
inline constexpr transporttables::copystate<&tranenginetype::cellstate, double> copytranenginestateindex_d;
inline constexpr transporttables::copyrow<&tranenginetype::cellstate, float> copytranenginestatecell_r,
    copytranenginestatecellindex_r;
inline constexpr transporttables::copyrow<&tranenginetype::cellstate, double> copytranenginestatecell_d,
    copytranenginestatecellindex_d;

} // namespace transportengine
} // namespace surface
