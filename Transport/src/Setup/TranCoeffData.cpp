/*
 * Sets up, fills with constants and releases the coefficient tables of one transport system, and
 * ties them to the mesh and to the flow's arrays. One list of tables drives allocation, defaults
 * and release alike. Initialising fixes the counts, the geometry and the operators' methods, on
 * which the setters rely; linking then supplies the flow's views. The advection coefficients and
 * the face interpolation are built only when something first asks for them.
 */
#include "Transport/src/Setup/TranCoeffData.h"

#include "InputOutput/src/InputLibraryBlocks.h"
#include "Solver/src/Setup/Geometry2d.h"
#include "Transport/src/Messenger/TranMessenger.h"
#include "Transport/src/Settings/TranControl.h"

namespace surface::transportcoeffdata {

using namespace inputlibrary;
using namespace transportfaceinterpolation;
using namespace transportmessengermodule;

namespace {

// One entry for each table that is always allocated with a column per state. A table added to the
// struct needs an entry here, or it is neither sized, reset nor released with the others.
struct table {
  // Pointers to members, so that one constant list serves every instance.
  Array2<double> trancoeffdatatype::*values;
  int trancoeffdatatype::*rows;
  double start = 0;
};

// The row counts are read through these at the time of allocation, not when the list is built.
constexpr auto allcells = &trancoeffdatatype::numcells, cells = &trancoeffdatatype::numcellsint,
               faces = &trancoeffdatatype::numfaces;
// Only eqstate0 has rows for boundary cells too. The correction factors start at 1, which leaves
// the storage unscaled. faceadvcoeff is missing because it is allocated on demand.
constexpr table tables[] = {{&trancoeffdatatype::cellvolbetadtinv, cells, unsetnumber},
                            {&trancoeffdatatype::cellvolbetadtinvini, cells, unsetnumber},
                            {&trancoeffdatatype::cellsource, cells},
                            {&trancoeffdatatype::cellsinkcoeff, cells},
                            {&trancoeffdatatype::cellbetaini, cells, 1},
                            {&trancoeffdatatype::cellbeta, cells, 1},
                            {&trancoeffdatatype::rhs0, cells},
                            {&trancoeffdatatype::eqstate0, allcells},
                            {&trancoeffdatatype::faceadvflow, faces},
                            {&trancoeffdatatype::faceadvdefcor, faces},
                            {&trancoeffdatatype::faceadvdefcorini, faces},
                            {&trancoeffdatatype::facediffterm, faces},
                            {&trancoeffdatatype::facediffcoeff, faces},
                            {&trancoeffdatatype::facediffdefcor, faces},
                            {&trancoeffdatatype::facediffdefcorini, faces}};

// A face count of 0 marks an interpolation that is not built yet. Building it dereferences both
// geometry pointers, so they must be set before. Without a method it is handed back unbuilt.
const tranfaceinterptype& faceinterpolation(trancoeffdatatype& trancoeffdata)
{
  tranfaceinterptype& interp = trancoeffdata.tranfaceinterp;
  if (interp.method != nointerpolation && interp.numfaces == 0)
    inittranfaceinterp(interp, *trancoeffdata.gridgeom, *trancoeffdata.bdrygeom, interp.method);
  return interp;
}

// Writes the factor of the step's end and that of its start together, so that both storage terms
// use the same one. Setters that write cellbeta alone leave the start as it was.
void setlastingbeta(trancoeffdatatype& trancoeffdata, const auto& beta)
{
  transporttables::setall<&trancoeffdatatype::cellbeta>()(trancoeffdata, beta);
  transporttables::setall<&trancoeffdatatype::cellbetaini>()(trancoeffdata, beta);
}

// The storage is divided by it.
void setcardbeta(trancoeffdatatype& trancoeffdata, double beta)
{
  // Negated so that a NaN, for which every comparison is false, is reported along with zero and
  // negative numbers.
  if (!(beta > 0)) errortranmsgdble("READTranCoeffData: Correction factor must be greater than zero: ", beta);
  settrancoeffdatacellbetaconst(trancoeffdata, beta);
}

// Commas separate the alternative names of one card. Each card carries a single number that goes
// to the whole table; the advection card also brings its table into being.
constexpr cardtype<trancoeffdatatype> cards[] = {
    {"CORRECTION_FACTOR,CORRECTION_FACTOR_CONSTANT", cardnumber<setcardbeta>},
    {"ADVECTION_COEFFICIENT_CONSTANT,ADVECTION_COEFFICIENT,Advection Coefficient Constant:,Advection "
     "Coefficient:",
     cardnumber<settrancoeffdatafaceadvcoeffconst>},
    {"DIFFUSION_COEFFICIENT_CONSTANT,DIFFUSION_COEFFICIENT,Diffusion Coefficient Constant:,Diffusion "
     "Coefficient:",
     cardnumber<settrancoeffdatafacediffcoeffconst>, "ft^2/s"}};

} // namespace

void inittrancoeffdata(trancoeffdatatype& trancoeffdata, const trancontroltype& trancontrol,
                       const geom2dtype& geom2d, int numstates)
{
  const gridgeomtype& gridgeom = geom2d.gridgeom;
  // Comes before the methods are stored, because allocating first runs the deallocators of the
  // three operators.
  allocatetrancoeffdata(trancoeffdata, trancontrol, gridgeom.m, gridgeom.mi, gridgeom.e, numstates);
  trancoeffdata.gridgeom = &gridgeom;
  trancoeffdata.bdrygeom = &geom2d.bdrygeom;
  trancoeffdata.tranfaceinterp.method = trancontrol.faceinterpmethodid;
  trancoeffdata.trancellgrad.gradmethodid = trancontrol.cellgradmethodid;
  trancoeffdata.tranfacengrad.methodid = trancontrol.facegradmethodid;
  trancoeffdata.tranfacengrad.gridnormaltol = 1e-20;
}

void linktrancoeffdata(trancoeffdatatype& trancoeffdata, const geom2dtype& geom2d,
                       View1<const double> cellinivol, View1<const double> cellvolstate,
                       View1<const double> faceflow, View1<const double> facearea)
{
  trancoeffdata.gridgeom = &geom2d.gridgeom;
  trancoeffdata.bdrygeom = &geom2d.bdrygeom;
  trancoeffdata.cellinivol = cellinivol;
  // Both views begin on the flow's own volumes; cellvol is the one that isdrycell reads, and may
  // later show cellvolcor instead.
  trancoeffdata.cellvolstate = trancoeffdata.cellvol = cellvolstate;
  trancoeffdata.faceflow = faceflow;
  trancoeffdata.facearea = facearea;
}

void allocatetrancoeffdata(trancoeffdatatype& trancoeffdata, const trancontroltype&, int numcells,
                           int numcellsint, int numfaces, int numstates)
{
  // Makes a repeated call start from empty tables, lowered flags and unbuilt operators.
  deallocatetrancoeffdata(trancoeffdata);
  // The counts must be stored before the loop, which looks up each table's rows in them. With 100
  // internal cells among 120, cellsource gets 100 rows and eqstate0 gets 120.
  trancoeffdata.numcells = numcells;
  trancoeffdata.numcellsint = numcellsint;
  trancoeffdata.numfaces = numfaces;
  trancoeffdata.numstates = numstates;
  for (const auto& [values, rows, start] : tables)
    (trancoeffdata.*values).allocate(trancoeffdata.*rows, numstates, start);
  trancoeffdata.cellvolcor.allocate(numcellsint);
}

void deallocatetrancoeffdata(trancoeffdatatype& trancoeffdata)
{
  trancoeffdata.numcells = trancoeffdata.numcellsint = trancoeffdata.numfaces = trancoeffdata.numstates = 0;
  // With the flags down, advectiveflow falls back on faceflow and diffusionterm gives 0, so
  // neither reads a released table.
  trancoeffdata.hasadvflow = trancoeffdata.hasdiffterm = trancoeffdata.haseqstate0 = false;
  for (const table& each : tables) (trancoeffdata.*each.values).release();
  trancoeffdata.faceadvcoeff.release();
  trancoeffdata.cellvolcor.release();
  // cellvol may have been a view of cellvolcor, whose memory has just gone.
  trancoeffdata.cellvol = trancoeffdata.cellvolstate;
  trancoeffdata.ccwpositions.release();
  deallocatetranfaceinterp(trancoeffdata.tranfaceinterp);
  transportcellgradient::deallocatetrancellgrad(trancoeffdata.trancellgrad);
  transportfacenormalgradient::deallocatetranfacengrad(trancoeffdata.tranfacengrad);
}

void defaultstrancoeffdata(trancoeffdatatype& trancoeffdata)
{
  // Restores the values that allocation gives, without touching sizes or links.
  for (const table& each : tables) (trancoeffdata.*each.values).fill(each.start);
  trancoeffdata.faceadvcoeff.fill(1);
}

void resettrancoeffdata(trancoeffdatatype& trancoeffdata, const trancontroltype&)
{
  // Only the cell gradient is reset here; the tables keep their contents.
  transportcellgradient::resettrancellgrad(trancoeffdata.trancellgrad);
}

void checktrancoeffdata(trancoeffdatatype& trancoeffdata, const trancontroltype& trancontrol)
{
  // Called for its effect alone: the view is dropped, and a table that exists already keeps its
  // values.
  if (trancontrol.calcadvcoeff) advectioncoefficients(trancoeffdata);
}

int readtrancoeffdata(trancoeffdatatype& trancoeffdata, const trancontroltype&, int fileunit)
{
  constexpr cardwarnings texts{"READTranCoeffData: Could not find card: ",
                               "READTranCoeffData: Unexpected end of file reading card: "};
  return readcards(trancoeffdata, fileunit, cards, texts,
                   [&](std::string_view text, std::string_view cardname) {
                     // A file that ends within the block is an error, while other reports are only
                     // warnings.
                     if (text == texts.fileend) errortranmsgstr(text, cardname);
                     warningtranmsgstr(text, cardname);
                   });
}

View2<double> advectioncoefficients(trancoeffdatatype& trancoeffdata)
{
  // Ones leave the flow unchanged until a setter writes other factors. The size comes from the
  // stored counts, so allocatetrancoeffdata must have run. The returned view is valid only until
  // the table is released.
  if (!trancoeffdata.faceadvcoeff.allocated())
    trancoeffdata.faceadvcoeff.allocate(trancoeffdata.numfaces, trancoeffdata.numstates, 1);
  return trancoeffdata.faceadvcoeff;
}

void settrancoeffdatacelladvcoeffall(trancoeffdatatype& trancoeffdata, View2<const double> celladvcoeff)
{
  computetranfaceinterpmatrixall(faceinterpolation(trancoeffdata), celladvcoeff,
                                 advectioncoefficients(trancoeffdata));
}

void settrancoeffdatacelladvcoeffstate(trancoeffdatatype& trancoeffdata, int state,
                                       View1<const double> celladvcoeff)
{
  // Writes straight into the state's column, counted from 1. The other columns keep their values,
  // or are ones if this call created the table.
  computetranfaceinterparrayall(faceinterpolation(trancoeffdata), celladvcoeff,
                                advectioncoefficients(trancoeffdata).column(state));
}

void settrancoeffdatacelladvcoeffone(trancoeffdatatype& trancoeffdata, View1<const double> celladvcoeff)
{
  // For systems with a single state, which is column 1.
  settrancoeffdatacelladvcoeffstate(trancoeffdata, 1, celladvcoeff);
}

void settrancoeffdatacellbetaconst(trancoeffdatatype& trancoeffdata, double beta)
{
  setlastingbeta(trancoeffdata, beta);
}

void settrancoeffdatacellbetastates(trancoeffdatatype& trancoeffdata, View1<const double> statebeta)
{
  setlastingbeta(trancoeffdata, statebeta);
}

} // namespace surface::transportcoeffdata
