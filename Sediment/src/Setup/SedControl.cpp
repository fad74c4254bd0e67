/*
 * Sets up the settings of a sediment region and keeps those that depend on others in step.
 * Initialisation sizes the arrays by class, ties the region to the flow's settings and the thread
 * settings, prepares the transport of all three loads, and ends with a first update. Each update
 * derives the solved loads from the transport model, passes the time step and switches to those
 * loads, and computes the time step of the bed.
 */
#include "Sediment/src/Setup/SedControl.h"

#include "Common/src/Factors.h"
#include "Sediment/src/Setup/SedParallel.h"
#include "Sediment/src/Setup/SedSize.h"
#include "Solver/src/Setup/SolverControl.h"

namespace surface::sedcontrolmodule {

using namespace transportcontrol;

constinit bool isbedchangesortsemicoupled = false;

namespace {

// The coefficients by class, each with the value that has no effect.
constexpr struct {
  // Pointers to members, so that allocation and release run over the same table: a new coefficient
  // by class needs a row here to get both.
  Array1<double> sedcontroltype::*values;
  double neutral;
} coefficients[] = {{&sedcontroltype::corfactot, 1},    {&sedcontroltype::corfacbed, 1},
                    {&sedcontroltype::corfacsus, 1},    {&sedcontroltype::advcoefftot, 1},
                    {&sedcontroltype::advcoeffbed, 1},  {&sedcontroltype::advcoeffsus, 1},
                    {&sedcontroltype::diffcoefftot, 0}, {&sedcontroltype::diffcoeffbed, 0},
                    {&sedcontroltype::diffcoeffsus, 0}};

// Copies the time step, iteration limits and class count as they are now, and reads the thread
// count through sedparallel, so all of these must be set before.
void inittransport(sedcontroltype& sedcontrol, loadkind kind)
{
  constexpr double implicitness = 1, largestchange = 1e-6, rmschange = 1e-10, blend = 0;
  trancontroltype& trancontrol = sedcontrol.trancontrol(kind);
  inittrancontrol(trancontrol, sedcontrol.numgrains, sedcontrol.dt, implicitness, sedcontrol.minouteriter,
                  sedcontrol.maxouteriter, largestchange, rmschange, upwindscheme, darwishsweby, false,
                  kind == loadkind::total ? nodiffusion : centraldiffusion, blend, arithmeticinterpolation,
                  centralgradient, sedcontrol.sedparallel->numthreads);
  settrancontrolminstateconstant(trancontrol, 0.0);
  settrancontrolmaxstateconstant(
      trancontrol, ofload(kind, sedcontrol.maxconctot, sedcontrol.maxconcbed, sedcontrol.maxconcsus));
  settrancontrolunitsall(trancontrol, "slug/ft^3", "mg/L", milligramsperlitre, 0);
}

void chooseloads(sedcontroltype& sedcontrol)
{
  const int model = sedcontrol.sedtranmodel;
  // A model outside this range leaves the three switches as they were. Inside it they are set
  // together: bedsuspended gives false for the total load and true for the other two.
  if (model < tranmodel::total || model > tranmodel::bedsuspended) return;
  sedcontrol.calctrantot = model == tranmodel::total;
  sedcontrol.calctranbed = model == tranmodel::bed || model == tranmodel::bedsuspended;
  sedcontrol.calctransus = model == tranmodel::suspended || model == tranmodel::bedsuspended;
}

void updatetransport(sedcontroltype& sedcontrol, loadkind kind)
{
  trancontroltype& trancontrol = sedcontrol.trancontrol(kind);
  settrancontroltimestep(trancontrol, sedcontrol.dt);
  // A deferred correction takes iterations to settle.
  if (kind != loadkind::total && (trancontrol.advdefcor || trancontrol.diffdefcor)) {
    // Only ever raises the limits: 1 and 3 become 5 and 10, while 8 and 20 stay. They are not
    // lowered again when the correction is switched off.
    sedcontrol.minouteriter = std::max(sedcontrol.minouteriter, 5);
    sedcontrol.maxouteriter = std::max(sedcontrol.maxouteriter, 10);
  }
  settrancontroladvcoeffcalc(trancontrol, advcoeffof(sedcontrol, kind).methodid != advcoeff::none);
  // The method decides whether there is diffusion; a scheme that was chosen for it stays.
  const bool diffuses = diffcoeffof(sedcontrol, kind).methodid != diffcoeff::none;
  if (trancontrol.calcdiff != diffuses) settrancontroldiffcalc(trancontrol, diffuses);
  updatetrancontrol(trancontrol);
}

} // namespace

void initsedcontrol(sedcontroltype& sedcontrol, const sedsizetype& sedsize, sedparalleltype& sedparallel,
                    const solvercontroltype& control)
{
  // Comes first because it releases the transport settings and resets the counts, which would undo
  // the steps below.
  allocatesedcontrol(sedcontrol, sedsize.numgrains);
  // A pointer, so the flow's settings must outlive this region's. The time step is a copy and
  // doesn't follow later changes of the flow's.
  sedcontrol.grav = &control.grav;
  sedcontrol.dt = sedcontrol.dtstep = control.dt;
  // Must precede the thread count, which is passed on to sedparallel only once this pointer is
  // set.
  sedcontrol.sedparallel = &sedparallel;
  setsedcontrolnumthreads(sedcontrol, control.numthreads);
  for (const loadkind kind : loadkinds) inittransport(sedcontrol, kind);
  updatesedcontrol(sedcontrol);
}

void allocatesedcontrol(sedcontroltype& sedcontrol, int numgrains)
{
  // Also clears numgrains, so the new count is stored after it.
  deallocatesedcontrol(sedcontrol);
  sedcontrol.numgrains = numgrains;
  for (const auto& [values, neutral] : coefficients) (sedcontrol.*values).allocate(numgrains, neutral);
}

void deallocatesedcontrol(sedcontroltype& sedcontrol)
{
  for (const auto& coefficient : coefficients) (sedcontrol.*coefficient.values).release();
  for (Array1<double>* given : {&sedcontrol.taucruser, &sedcontrol.thetacruser, &sedcontrol.concfloc,
                                &sedcontrol.fallvelfloc, &sedcontrol.logconcfloc, &sedcontrol.logfallvelfloc,
                                &sedcontrol.logdrydensitytable, &sedcontrol.logtimetable})
    given->release();
  // The row counts go with the tables, so that none is left describing a released array. The
  // pointers to gravity and sedparallel stay.
  sedcontrol.numgrains = sedcontrol.numfloc = sedcontrol.numconsol = 0;
  for (const loadkind kind : loadkinds) deallocatetrancontrol(sedcontrol.trancontrol(kind));
}

void updatesedcontrol(sedcontroltype& sedcontrol)
{
  // Before the loop over the loads, which picks them by the switches set here.
  chooseloads(sedcontrol);
  foreachsolvedload(sedcontrol, [&](loadkind kind) { updatetransport(sedcontrol, kind); });
  sedcontrol.dtmorph = sedcontrol.dt * sedcontrol.scalemorph;
  // The lower bound avoids a division by zero: with a scalemorph of 0 the inverse is 1e20. A step
  // of 10 s with a scale of 20 gives 200 s and 0.005.
  sedcontrol.dtmorphinv = 1 / atleast(sedcontrol.dtmorph, 1e-20);
}

void setsedcontrolnumthreads(sedcontroltype& sedcontrol, int numthreads)
{
  sedcontrol.numthreads = numthreads;
  if (sedcontrol.sedparallel)
    sedparallelmodule::setsedparallelnumthreads(*sedcontrol.sedparallel, numthreads);
  // A negative count reaches the transport settings as 0, while numthreads keeps the number as
  // given.
  for (const loadkind kind : loadkinds)
    settrancontrolnumthreads(sedcontrol.trancontrol(kind), std::max(numthreads, 0));
}

} // namespace surface::sedcontrolmodule
