// The coefficients of one transport system's mass balance in the present time step.
#pragma once

#include "Transport/src/Operators/TranCellGrad.h"
#include "Transport/src/Operators/TranFaceInterp.h"
#include "Transport/src/Operators/TranFaceNGrad.h"
#include "Transport/src/Operators/TranStencil.h"
#include "Transport/src/Setup/TranTables.h"

namespace surface {

struct geom2dtype;
struct hydraulicsetuptype;
struct trancontroltype;
struct transetuptype;

// Tables have a row for each internal cell or each face, and a column for each state. A step writes only
// those that its settings ask for; the others take no memory. Fluxes are in the state's unit times ft3/s, and
// positive from a face's left to its right cell.
struct trancoeffdatatype {
  int numcells = 0;
  int numcellsint = 0;
  int numfaces = 0;
  int numstates = 0;
  int nthsubcycle = 1;

  Array2<double> cellvolbetadtinv;    // storage at the end of the step: volume / (beta dt), ft3/s
  Array2<double> cellvolbetadtinvini; // and at its start
  Array2<double> cellsource;          // a cell gains cellsource + cellsinkcoeff * state
  Array2<double> cellsinkcoeff;       // ft3/s, negative for a sink
  Array2<double> cellbetaini;
  Array2<double> cellbeta; // correction factor

  bool hasadvflow = false;         // else the states move with faceflow; see advectiveflow
  Array2<double> faceadvflow;      // ft3/s
  Array2<double> faceadvcoeff;     // factor on the flow; absent until it is needed, see advectioncoefficients
  Array2<double> faceadvdefcor;    // deferred correction from the latest states, times their weight in time
  Array2<double> faceadvdefcorini; // from those at the start of the step

  bool hasdiffterm = false;      // else nothing diffuses; see diffusionterm
  Array2<double> facediffterm;   // conductance, ft3/s
  Array2<double> facediffcoeff;  // ft2/s
  Array2<double> facediffdefcor; // positive from right to left
  Array2<double> facediffdefcorini;

  Array1<double> cellvolcor; // what the step's flows leave in a cell, ft3

  // They know their methods from the start, and are built at their first use.
  tranfaceinterptype tranfaceinterp;
  trancellgradtype trancellgrad;
  tranfacengradtype tranfacengrad;

  Array2<double> rhs0; // the right-hand side as far as it is the same in all outer iterations
  // In the rows of boundary cells, the inner cell's equilibrium that rhs0 lets in. Later iterations have
  // other sources.
  Array2<double> eqstate0;
  bool haseqstate0 = false; // since the step began
  // Beside the mesh's ccwfaces: where the matrices hold the cell across the face, 0 for a boundary cell.
  Array1<int> ccwpositions;

  // The flow's own
  const gridgeomtype* gridgeom = nullptr;
  const bdrygeomtype* bdrygeom = nullptr;
  View1<const double> cellvolstate; // at the end of the step, ft3
  View1<const double> cellvol;      // that, or cellvolcor
  View1<const double> cellinivol;
  View1<const double> faceflow; // ft3/s
  View1<const double> facearea; // wet, ft2
};

namespace transportcoeffdata {

// The geometry and the linked arrays must stay in place.
void inittrancoeffdata(trancoeffdatatype& trancoeffdata, const trancontroltype& trancontrol,
                       const geom2dtype& geom2d, int numstates);
void linktrancoeffdata(trancoeffdatatype& trancoeffdata, const geom2dtype& geom2d,
                       View1<const double> cellinivol, View1<const double> cellvolstate,
                       View1<const double> faceflow, View1<const double> facearea);
void allocatetrancoeffdata(trancoeffdatatype& trancoeffdata, const trancontroltype& trancontrol, int numcells,
                           int numcellsint, int numfaces, int numstates);
// Keeps the links.
void deallocatetrancoeffdata(trancoeffdatatype& trancoeffdata);
void defaultstrancoeffdata(trancoeffdatatype& trancoeffdata);
// Cells may have dried or filled.
void resettrancoeffdata(trancoeffdatatype& trancoeffdata, const trancontroltype& trancontrol);
// Sees to advection coefficients where the settings ask for them.
void checktrancoeffdata(trancoeffdatatype& trancoeffdata, const trancontroltype& trancontrol);
// Reads the block of cards that the file stands at, and answers inputlibrary::endofblock.
int readtrancoeffdata(trancoeffdatatype& trancoeffdata, const trancontroltype& trancontrol, int fileunit);

// A step: preprocesstrancoeffdataini, the caller's coefficients, preprocesstrancoeffdata,
// precoefftrancoeffdata.

// Keeps the correction factors as those of the start of the step, or goes back to these.
void preprocesstrancoeffdataini(trancoeffdatatype& trancoeffdata, const trancontroltype& trancontrol);
// Volumes, advective flows and conductances.
void preprocesstrancoeffdata(trancoeffdatatype& trancoeffdata, const trancontroltype& trancontrol,
                             const transetuptype& transetup);
// Storage, of the step or of its next sub-cycle.
void precoefftrancoeffdata(trancoeffdatatype& trancoeffdata, const trancontroltype& trancontrol,
                           const transetuptype& transetup);

void computetrancoeffdatacellvolcor(trancoeffdatatype& trancoeffdata, const hydraulicsetuptype& setup,
                                    double dt);
void computetrancoeffdatacellvolcorcell(trancoeffdatatype& trancoeffdata, const hydraulicsetuptype& setup,
                                        double dt, int j);
// The advective flows of a face, with and without coefficients.
void preprocesstrancoeffdataadvflowface(trancoeffdatatype& trancoeffdata, int k);
void preprocesstrancoeffdataflowface(trancoeffdatatype& trancoeffdata, int k);
// Nothing diffuses through a dry or a closed face, or beside a dry cell.
void preprocesstrancoeffdatadifftermface(trancoeffdatatype& trancoeffdata, const trancontroltype& trancontrol,
                                         const transetuptype& transetup, int k);

// What the flows of a step take from an internal cell, ft3: through its faces, and through the flow's
// internal boundaries.
double volumethroughfaces(const trancoeffdatatype& trancoeffdata, double dt, int j);
double volumewithdrawn(const hydraulicsetuptype& setup, double dt, int j);

// The flow that carries a state through a face, and the face's conductance for it; both ft3/s.
inline double advectiveflow(const trancoeffdatatype& trancoeffdata, int face, int state)
{
  return trancoeffdata.hasadvflow ? trancoeffdata.faceadvflow(face, state) : trancoeffdata.faceflow(face);
}
inline double diffusionterm(const trancoeffdatatype& trancoeffdata, int face, int state)
{
  return trancoeffdata.hasdiffterm ? trancoeffdata.facediffterm(face, state) : 0;
}

// At the end of the step. A boundary cell is never dry.
inline bool isdrycell(const trancoeffdatatype& trancoeffdata, int j)
{
  return j <= trancoeffdata.numcellsint && trancoeffdata.cellvol(j) <= transportstencil::nowater;
}
bool isbesidedrycell(const trancoeffdatatype& trancoeffdata, int face);

// The state at which source and sink cancel; 0 without a sink.
inline double computetrancoeffdataeqstatecellstate(const trancoeffdatatype& trancoeffdata, int cell,
                                                   int index)
{
  const double sinkcoeff = trancoeffdata.cellsinkcoeff(cell, index);
  return sinkcoeff < 0 ? -(trancoeffdata.cellsource(cell, index) / sinkcoeff) : 0;
}
// Its sum over the states.
inline double computetrancoeffdataeqstatecell(const trancoeffdatatype& trancoeffdata, int cell)
{
  double sum = 0;
  for (int s = 1; s <= trancoeffdata.numstates; ++s)
    sum += computetrancoeffdataeqstatecellstate(trancoeffdata, cell, s);
  return sum;
}

// The faces' advection coefficients, which begin as ones at the first call. For serial code, like their
// setters.
View2<double> advectioncoefficients(trancoeffdatatype& trancoeffdata);
// Interpolated from the values of all cells, boundary cells too.
void settrancoeffdatacelladvcoeffall(trancoeffdatatype& trancoeffdata, View2<const double> celladvcoeff);
void settrancoeffdatacelladvcoeffstate(trancoeffdatatype& trancoeffdata, int state,
                                       View1<const double> celladvcoeff);
void settrancoeffdatacelladvcoeffone(trancoeffdatatype& trancoeffdata, View1<const double> celladvcoeff);
inline constexpr transporttables::setall<advectioncoefficients> settrancoeffdatafaceadvcoeffall,
    settrancoeffdatafaceadvcoeffconst;
inline constexpr transporttables::setstate<advectioncoefficients> settrancoeffdatafaceadvcoeffstate,
    settrancoeffdatafaceadvcoeffone;

inline constexpr transporttables::setall<&trancoeffdatatype::facediffcoeff> settrancoeffdatafacediffcoeffall,
    settrancoeffdatafacediffcoeffbystate, settrancoeffdatafacediffcoeffconst;
inline constexpr transporttables::setstate<&trancoeffdatatype::facediffcoeff>
    settrancoeffdatafacediffcoeffstate;
inline constexpr transporttables::fillstate<&trancoeffdatatype::facediffcoeff>
    settrancoeffdatafacediffcoeffstateconst;
inline constexpr transporttables::setrow<&trancoeffdatatype::facediffcoeff> settrancoeffdatafacediffcoeffface,
    settrancoeffdatafacediffcoefffacestate;
inline constexpr transporttables::getall<&trancoeffdatatype::facediffcoeff> gettrancoeffdatafacediffcoeffall;
inline constexpr transporttables::getstate<&trancoeffdatatype::facediffcoeff>
    gettrancoeffdatafacediffcoeffstate;
inline constexpr transporttables::getrow<&trancoeffdatatype::facediffcoeff> gettrancoeffdatafacediffcoeffface,
    gettrancoeffdatafacediffcoefffacestate;

// Correction factors that stay for good hold at the start of the step too.
void settrancoeffdatacellbetaconst(trancoeffdatatype& trancoeffdata, double beta);
void settrancoeffdatacellbetastates(trancoeffdatatype& trancoeffdata, View1<const double> statebeta);
inline constexpr transporttables::setall<&trancoeffdatatype::cellbeta> settrancoeffdatacellbetaall;
inline constexpr transporttables::setstate<&trancoeffdatatype::cellbeta> settrancoeffdatacellbetacells;
inline constexpr transporttables::setrow<&trancoeffdatatype::cellbeta> settrancoeffdatacellbetacell,
    settrancoeffdatacellbetacellstate;
inline constexpr transporttables::getall<&trancoeffdatatype::cellbeta> gettrancoeffdatacellbetaall;
inline constexpr transporttables::getstate<&trancoeffdatatype::cellbeta> gettrancoeffdatacellbetastate;
inline constexpr transporttables::getrow<&trancoeffdatatype::cellbeta> gettrancoeffdatacellbetacell,
    gettrancoeffdatacellbetacellstate;

inline constexpr transporttables::getall<&trancoeffdatatype::cellsource> gettrancoeffdatacellsourceall;
inline constexpr transporttables::getrow<&trancoeffdatatype::cellsource> gettrancoeffdatacellsourcecell,
    gettrancoeffdatacellsourcecellstate;
inline constexpr transporttables::copyrow<&trancoeffdatatype::cellsource> copytrancoeffdatasourcecell,
    copytrancoeffdatasourcecellstate;
inline constexpr transporttables::getall<&trancoeffdatatype::cellsinkcoeff> gettrancoeffdatasinkcoeffall;
inline constexpr transporttables::getrow<&trancoeffdatatype::cellsinkcoeff> gettrancoeffdatasinkcoeffcell,
    gettrancoeffdatasinkcoeffcellstate;
inline constexpr transporttables::copyrow<&trancoeffdatatype::cellsinkcoeff> copytrancoeffdatasinkcoeffcell,
    copytrancoeffdatasinkcoeffcellstate;

} // namespace transportcoeffdata
} // namespace surface
