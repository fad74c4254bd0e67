// The values of the boundaries, and how they are imposed on cells and faces.
#include "Common/src/Copies.h"
#include "Common/src/Loops.h"
#include "Solver/src/Setup/HydraulicSetup.h"
#include "Solver/src/Setup/RatingCurveState.h"
#include "Solver/src/Terrain/GridBathState.h"

namespace surface::hydraulicsetup {

namespace {

// The test against 0 is exact and ignores the sign, so a flow of -0.001 counts as a value, and so
// does a NaN.
bool hasvalue(View1<const double> values)
{
  return anyitem(values.size(), [&](int i) { return values(i) != 0; });
}

} // namespace

double gethydraulicsextbdryflowvelonlyarea(const hydraulicsetuptype& setup, int ctr)
{
  const Array2<double>& values = setup.cellextbdryflowvelval;
  // Flow and velocity share their sign convention, so it cancels: a flow of -50 at a velocity of
  // -2 gives 25 ft2. The test on the velocity alone avoids the division by 0, whatever the flow
  // is.
  return values(2, ctr) == 0 ? largestnumber : values(1, ctr) / values(2, ctr);
}

void updatehydraulicsetup(hydraulicsetuptype& setup)
{
  updatehydraulicsetuphasintbdryflow(setup);
  updatehydraulicsetuphasfacebdrywfrc(setup);
}

void updatehydraulicsetuphasintbdryflow(hydraulicsetuptype& setup)
{
  setup.hasintbdryflow = hasvalue(setup.cellintbdryflow);
}

void updatehydraulicsetuphasfacebdrywfrc(hydraulicsetuptype& setup)
{
  setup.hasfacebdrywfrc = hasvalue(setup.facebdrywfrc);
}

// Works in two passes, since a cell's share needs the total conveyance of its curve first. With
// faces of conveyance 300 and 100 on a curve that gives 80 ft3/s, the cells get 60 and 20. Curve
// numbers index the local arrays directly, so they must lie between 1 and the number of curves in
// rcstate.
void updatehydraulicsetupbcratingcurves(hydraulicsetuptype& setup, ratcstatetype& rcstate,
                                        const bathstatetype& bathstate, View1<const int> facefrombdrycell)
{
  const View1<const int> cells = setup.cellextbdryratccell;
  const View1<const int> curves = setup.cellextbdryratccurve;
  if (cells.empty()) return;

  // A curve is read at the water level of its lowest face.
  const int numcurves = rcstate.rchstate.size();
  Array1<double> total(numcurves);
  Array1<double> lowest(numcurves, largestnumber);
  Array1<double> levels(numcurves);
  for (int i = 1; i <= cells.size(); ++i) {
    const int curve = curves(i);
    const int face = facefrombdrycell(cells(i));
    total(curve) += gridbathstate::getfaceconveyancestate(bathstate, face);
    const double invert = bathstate.bathy->facez(face);
    // The comparison is strict, so of several faces with the same invert the first in the list
    // sets the level.
    if (invert < lowest(curve)) {
      lowest(curve) = invert;
      levels(curve) = bathstate.facehstate(face);
    }
  }
  // Has to stand between the loops: it needs the level of every curve, and the second loop reads
  // the flows it brings up.
  ratingcurvestate::updateratcstate(rcstate, levels);
  for (int i = 1; i <= cells.size(); ++i) {
    const int curve = curves(i);
    const double conveyance = gridbathstate::getfaceconveyancestate(bathstate, facefrombdrycell(cells(i)));
    // Without any conveyance, as when the faces of a curve are all dry, the cells get no flow
    // instead of a division by 0.
    const double flow = total(curve) > 0 ? rcstate.rcflowstate(curve) * conveyance / total(curve) : 0;
    setup.cellextbdryratcval(i) = flow;
    setup.cellextbdryratcinival(i) = flow;
  }
}

// A stage goes to both the cell and its boundary face. The level of a flow-velocity boundary goes
// to the face alone, and cellh keeps what was computed there.
void overridehydraulicsbdryh(const hydraulicsetuptype& setup, bathstatetype& facebathstate,
                             View1<double> cellh, View1<const double> cellz)
{
  for (int i = 1; i <= setup.cellextbdryhcell.size(); ++i) {
    const int cell = setup.cellextbdryhcell(i);
    // The face below takes the level after this limit, so cell and face agree: a stage of 12 over
    // a bottom at 15 gives 15 to both.
    cellh(cell) = atleast(setup.cellextbdryhval(i), cellz(cell));
    gridbathstate::setbathfacewsel(facebathstate, cellh(cell), setup.facefrombdrycell(cell));
  }
  for (int i = 1; i <= setup.cellextbdryflowvelcellface.columns(); ++i) {
    const double level = setup.cellextbdryflowvelval(3, i);
    // Written as a negated comparison so that a NaN is skipped as well.
    if (!(level > -1.0e10)) continue; // none is given
    const int cell = setup.cellextbdryflowvelcellface(1, i);
    gridbathstate::setbathfacewsel(facebathstate, atleast(level, cellz(cell)), setup.facefrombdrycell(cell));
  }
}

// Works on cell levels only and leaves the faces alone. Unlike overridehydraulicsbdryh it also
// covers pipe outlets, but only those whose value is a water level.
void overridehydraulicscellextbdryh(const hydraulicsetuptype& setup, View1<double> cellh,
                                    View1<const double> cellz)
{
  for (int i = 1; i <= setup.cellextbdryhcell.size(); ++i) {
    const int cell = setup.cellextbdryhcell(i);
    cellh(cell) = atleast(setup.cellextbdryhval(i), cellz(cell));
  }
  for (int i = 1; i <= setup.cellextbdrypipeoutletcell.size(); ++i) {
    const int cell = setup.cellextbdrypipeoutletcell(i);
    if (setup.cellextbdrypipeoutlettype(i) == 2)
      cellh(cell) = atleast(setup.cellextbdrypipeoutletval(i), cellz(cell));
  }
}

void overridehydraulicsfacebcvelfromflowvel(const hydraulicsetuptype& setup, View1<double> facevel)
{
  // Row 2 means the face in the first table and the velocity in the second; the columns of both
  // belong to the same boundary.
  for (int i = 1; i <= setup.cellextbdryflowvelcellface.columns(); ++i)
    facevel(setup.cellextbdryflowvelcellface(2, i)) = setup.cellextbdryflowvelval(2, i);
}

void overridehydraulicsfacebcflowfromflowvel(const hydraulicsetuptype& setup, View1<double> faceflow)
{
  for (int i = 1; i <= setup.cellextbdryflowvelcellface.columns(); ++i)
    faceflow(setup.cellextbdryflowvelcellface(2, i)) = setup.cellextbdryflowvelval(1, i);
}

void overridehydraulicsfacebcflow(const hydraulicsetuptype& setup, View1<double> faceflow)
{
  for (int i = 1; i <= setup.facebdryflowface.size(); ++i)
    faceflow(setup.facebdryflowface(i)) = setup.facebdryflowval(i);
}

void overridehydraulicsfacebcvelfromflow(const hydraulicsetuptype& setup, View1<double> facevel,
                                         View1<const double> facearea)
{
  for (int i = 1; i <= setup.facebdryflowface.size(); ++i) {
    const int face = setup.facebdryflowface(i);
    // The floor on the area keeps a dry face from dividing by 0: with no flow the velocity becomes
    // 0, not NaN.
    facevel(face) = setup.facebdryflowval(i) / atleast(facearea(face), 1.0e-10);
  }
}

// The values come out in the order of the boundary list, not by cell number. The target needs room
// for at least the whole list.
void copyhydraulicsintbdryflowval_r(const hydraulicsetuptype& setup, View1<float> cellintbdryflowval_r,
                                    bool issi)
{
  const int num = setup.cellintbdryflowval.size();
  copyresult(num, setup.cellintbdryflowval, cellintbdryflowval_r, issi ? cubicmetres : 1);
  // Clears what a longer list may have left behind: with 3 values and 5 places, places 4 and 5
  // become 0.
  cellintbdryflowval_r.part(num + 1, cellintbdryflowval_r.size()).fill(0);
}

} // namespace surface::hydraulicsetup
