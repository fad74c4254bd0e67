// What a transport step takes from the flow: volumes, storage, advective flows and conductances.
#include "Solver/src/Setup/HydraulicSetup.h"
#include "Transport/src/Settings/TranControl.h"
#include "Transport/src/Setup/TranCoeffData.h"
#include "Transport/src/Setup/TranSetup.h"

namespace surface::transportcoeffdata {

using namespace transportstencil;
using transporttables::copyrows;

namespace {

// What has left a dry cell other than through its faces has soaked away. It counts as still there, so that
// the cell's state is a plain mixture.
double endvolume(const trancoeffdatatype& trancoeffdata, double dt, int j)
{
  if (!isdrycell(trancoeffdata, j)) return trancoeffdata.cellvol(j);
  // A dry cell's volume is rebuilt from its start and its faces alone. With 10 at the start and a
  // net 4 gone through the faces it counts as 6, however little cellvol holds. The floor of 0
  // covers a cell whose faces took out more than it had.
  return atleast(trancoeffdata.cellinivol(j) - volumethroughfaces(trancoeffdata, dt, j), 0.0);
}

} // namespace

// Call this before the first subcycle of a step, since precoefftrancoeffdata counts on from the
// number reset here. With nextstep the beta that the last step ended with becomes the start value
// of this one. With another inittype the start value is the given one, and it also serves as the
// first end value.
void preprocesstrancoeffdataini(trancoeffdatatype& trancoeffdata, const trancontroltype& trancontrol)
{
  trancoeffdata.nthsubcycle = 0;
  if (!trancontrol.usebeta) return;
  if (trancontrol.inittype == transportcontrol::nextstep)
    copyrows(trancoeffdata.numcellsint, trancoeffdata.cellbeta, trancoeffdata.cellbetaini);
  else
    copyrows(trancoeffdata.numcellsint, trancoeffdata.cellbetaini, trancoeffdata.cellbeta);
}

void preprocesstrancoeffdata(trancoeffdatatype& trancoeffdata, const trancontroltype& trancontrol,
                             const transetuptype& transetup)
{
  trancoeffdata.haseqstate0 = false;
  trancoeffdata.cellvol = trancoeffdata.cellvolstate;
  if (trancontrol.usecellvolcor) {
    computetrancoeffdatacellvolcor(trancoeffdata, *transetup.setup, trancontrol.dt);
    trancoeffdata.cellvol = trancoeffdata.cellvolcor;
  }
  checktrancoeffdata(trancoeffdata, trancontrol);
  trancoeffdata.hasadvflow = trancontrol.calcadvcoeff;
  // Without an allocated coefficient table there is no diffusion, even when the settings ask for
  // it, and facediffterm is then left untouched.
  trancoeffdata.hasdiffterm = trancontrol.calcdiff && trancoeffdata.facediffcoeff.allocated();
  if (trancoeffdata.hasadvflow)
    foreachitem(trancoeffdata.numfaces, [&](int k) { preprocesstrancoeffdataadvflowface(trancoeffdata, k); });
  // This loop follows the advective one because each diffusive term hands the face's advective
  // flow to lambdascheme.
  if (trancoeffdata.hasdiffterm)
    foreachitem(trancoeffdata.numfaces, [&](int k) {
      preprocesstrancoeffdatadifftermface(trancoeffdata, trancontrol, transetup, k);
    });
  resettrancoeffdata(trancoeffdata, trancontrol);
}

void precoefftrancoeffdata(trancoeffdatatype& trancoeffdata, const trancontroltype& trancontrol,
                           const transetuptype&)
{
  const int cycles = trancontrol.numsubcycles;
  // With several subcycles each call moves on to the next one, so call this exactly once for each.
  // A single cycle leaves the counter alone.
  const int cycle = cycles > 1 ? ++trancoeffdata.nthsubcycle : 1;
  const double dtinv = cycles > 1 ? trancontrol.dtsubinv : trancontrol.dtinv;
  // The part of the step that this subcycle covers: the second of 4 runs from 0.25 to 0.5.
  const double from = double(cycle - 1) / cycles, to = double(cycle) / cycles;
  foreachitem(trancoeffdata.numcellsint, [&](int j) {
    // The end volume needs the flow of the whole step, hence dt here, while dtinv belongs to the
    // subcycle.
    const double first = trancoeffdata.cellinivol(j) * dtinv,
                 last = endvolume(trancoeffdata, trancontrol.dt, j) * dtinv;
    for (int s = 1; s <= trancoeffdata.numstates; ++s) {
      const double start = trancontrol.usebeta ? first / trancoeffdata.cellbetaini(j, s) : first;
      const double end = trancontrol.usebeta ? last / trancoeffdata.cellbeta(j, s) : last;
      // Volume over beta runs linearly through the step. If it goes from 100 to 60 in 4 subcycles,
      // the second starts at 90 and ends at 80, and the third starts at that same 80, so no mass
      // is lost between them. Beta is a divisor and must not be 0.
      trancoeffdata.cellvolbetadtinvini(j, s) = cycles > 1 ? start + from * (end - start) : start;
      trancoeffdata.cellvolbetadtinv(j, s) = cycles > 1 ? start + to * (end - start) : end;
    }
  });
}

void computetrancoeffdatacellvolcor(trancoeffdatatype& trancoeffdata, const hydraulicsetuptype& setup,
                                    double dt)
{
  foreachitem(trancoeffdata.numcellsint,
              [&](int j) { computetrancoeffdatacellvolcorcell(trancoeffdata, setup, dt, j); });
}

void computetrancoeffdatacellvolcorcell(trancoeffdatatype& trancoeffdata, const hydraulicsetuptype& setup,
                                        double dt, int j)
{
  const double start = trancoeffdata.cellinivol(j), end = trancoeffdata.cellvolstate(j);
  // The end volume that the flows account for: from 100, with 30 gone through the faces and 10
  // withdrawn, 60 is left, whatever cellvolstate says. A cell that is below nowater both before
  // and after the step keeps its own end volume.
  trancoeffdata.cellvolcor(j) =
      std::max(start, end) < nowater
          ? end
          : std::max(start - volumethroughfaces(trancoeffdata, dt, j) - volumewithdrawn(setup, dt, j), 0.0);
}

void preprocesstrancoeffdataadvflowface(trancoeffdatatype& trancoeffdata, int k)
{
  // Without coefficients for the states, each state moves with the plain water flow of the face.
  if (!trancoeffdata.faceadvcoeff.allocated()) return preprocesstrancoeffdataflowface(trancoeffdata, k);
  for (int s = 1; s <= trancoeffdata.numstates; ++s)
    trancoeffdata.faceadvflow(k, s) = trancoeffdata.faceadvcoeff(k, s) * trancoeffdata.faceflow(k);
}

void preprocesstrancoeffdataflowface(trancoeffdatatype& trancoeffdata, int k)
{
  trancoeffdata.faceadvflow.row(k).fill(trancoeffdata.faceflow(k));
}

void preprocesstrancoeffdatadifftermface(trancoeffdatatype& trancoeffdata, const trancontroltype& trancontrol,
                                         const transetuptype& transetup, int k)
{
  constexpr double leastwetarea = 1e-10;
  const gridgeomtype& gridgeom = *trancoeffdata.gridgeom;
  // Only the cell on the facercell side is asked for its kind, so a closed boundary is recognised
  // only when its cell stands on that side.
  const bool isclosed = transetup.cellbdrytype(gridgeom.facercell(k)) == transportsetup::plainboundarycell;
  // The row is set to 0 and not skipped, because it may still hold the terms of an earlier step.
  if (isclosed || trancoeffdata.facearea(k) < leastwetarea || isbesidedrycell(trancoeffdata, k))
    return trancoeffdata.facediffterm.row(k).fill(0);
  // Area over the distance between the centres: an area of 20 and an inverse distance of 0.1 give
  // 2. A coefficient of 3 that the scheme scales by 0.5 then makes a term of 3.
  const double width = trancoeffdata.facearea(k) * gridgeom.facedistcentinv(k);
  for (int s = 1; s <= trancoeffdata.numstates; ++s) {
    const double diffcoeff = trancoeffdata.facediffcoeff(k, s);
    trancoeffdata.facediffterm(k, s) =
        diffcoeff * trancontrol.lambdascheme(diffcoeff, advectiveflow(trancoeffdata, k, s)) * width;
  }
}

// Net volume that leaves the cell in dt; the callers subtract it. Orientation turns each face's
// flow to the cell's own view: with dt 10, a flow of 5 at orientation 1 and one of 3 at -1 give
// 20. A negative result is a gain.
double volumethroughfaces(const trancoeffdatatype& trancoeffdata, double dt, int j)
{
  double volume = 0;
  foreachneighbour(*trancoeffdata.gridgeom, j, [&](int face, int, int orientation) {
    volume += dt * orientation * trancoeffdata.faceflow(face);
  });
  return volume;
}

// Positive flows take water out, as through the faces. A cell can have both a listed inner flow
// and an entry in cellintbdryflow, and then the two add up. That array is read only when
// hasintbdryflow is set.
double volumewithdrawn(const hydraulicsetuptype& setup, double dt, int j)
{
  double volume = 0;
  if (setup.cellbdrytype(j) == hydraulicsetup::innerflowcell)
    volume += dt * setup.cellintbdryflowval(setup.cellbdryidx(j));
  if (setup.hasintbdryflow) volume += dt * setup.cellintbdryflow(j);
  return volume;
}

bool isbesidedrycell(const trancoeffdatatype& trancoeffdata, int face)
{
  const gridgeomtype& gridgeom = *trancoeffdata.gridgeom;
  return isdrycell(trancoeffdata, gridgeom.facelcell(face)) ||
         isdrycell(trancoeffdata, gridgeom.facercell(face));
}

} // namespace surface::transportcoeffdata
