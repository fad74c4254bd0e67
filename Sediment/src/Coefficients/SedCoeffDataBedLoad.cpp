// How fast grains travel along the bed, and how strongly a slope draws them.
#include "Common/src/Refresh.h"
#include "Sediment/src/Coefficients/SedCoeffData.h"
#include "Sediment/src/Formulas/SedimentLibraryBedLoad.h"
#include "Sediment/src/Setup/SedGrains.h"
#include "Sediment/src/Setup/SedMessenger.h"
#include "Solver/src/Setup/Geometry2d.h"

namespace surface::sedcoeffdatamodule {

using namespace sedimentlibrarymodule;

namespace {

// Grains that can flocculate don't travel as bed load.
template <class Formula>
void applyformula(sedcoeffdatatype& sedcoeffdata, const sedhydrotype& sedhydro,
                  const sedgrainstype& sedgrains, double grav, const Formula& velocity)
{
  // The formulas differ only in the function passed as velocity, so the walk over active cells is
  // written once here. Inactive cells aren't visited and keep the velocities they had.
  foreachactivecell(sedcoeffdata, [&](int j) {
    const sedwater water = waterofcell(sedhydro, grav, j);
    // Thresholds are stored by class and water, so the cell number must go through waterindex
    // before it can pick a column. The current and the shear below are stored by cell and take j
    // as it is.
    const View1<const double> taucr = sedcoeffdata.taucr.column(waterindex(sedhydro, j));
    // Classes count from 1, with those that can flocculate in front. With 5 classes and
    // numfloccable 2, classes 1 and 2 get 0 and classes 3 to 5 get the formula's value. The zero
    // is written out, so a value left by another method doesn't survive.
    for (int g = 1; g <= sedgrains.numgrains; ++g)
      sedcoeffdata.cellbedloadvel(g, j) =
          g <= sedgrains.numfloccable ? 0
                                      : velocity(water, grainofclass(sedgrains, g), sedhydro.cellvm(j),
                                                 sedhydro.cellbedshearskin(j), taucr(g));
  });
}

} // namespace

void updatesedcoeffdatabedloadvel(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                  const sedcontroltype& sedcontrol)
{
  const sedhydrotype& sedhydro = sedcoeffdata.sedhydro;
  refresh(sedcoeffdata.uptodatebedloadvel, [&] {
    switch (sedcontrol.bedloadvelmethodid) {
    case bedloadvel::current: return computesedcoeffdatabedloadvelcurrent(sedcoeffdata);
    case bedloadvel::vanrijn:
      return computesedcoeffdatabedloadvelvanrijn(sedcoeffdata, sedhydro, sedgrains, sedcontrol);
    case bedloadvel::vanrijnwu:
      return computesedcoeffdatabedloadvelvanrijnwu(sedcoeffdata, sedhydro, sedgrains, sedcontrol);
    case bedloadvel::phillipssutherland:
      return computesedcoeffdatabedloadvelphillips(sedcoeffdata, sedhydro, sedgrains);
    // An unknown ID ends in an error that carries the number, and no velocity is written on this
    // path.
    default:
      sedmessengermodule::errorsedmsgint4(
          "UPDATESedCoeffDataBedLoadVel: Invalid Bed-Load Velocity Method ID: ",
          sedcontrol.bedloadvelmethodid);
    }
  });
}

void computesedcoeffdatabedloadvelcurrent(sedcoeffdatatype& sedcoeffdata)
{
  foreachactivecell(sedcoeffdata, [&](int j) {
    // Here the whole column gets the cell's current speed, so classes that can flocculate move
    // too, unlike under the formulas, where they get 0.
    sedcoeffdata.cellbedloadvel.column(j).fill(sedcoeffdata.sedhydro.cellvm(j));
  });
}

void computesedcoeffdatabedloadvelvanrijn(sedcoeffdatatype& sedcoeffdata, const sedhydrotype& sedhydro,
                                          const sedgrainstype& sedgrains, const sedcontroltype& sedcontrol)
{
  // Gravity is held through a pointer in the control data, which must be set before this runs.
  applyformula(sedcoeffdata, sedhydro, sedgrains, *sedcontrol.grav, sed_bedvel_vanrijn);
}

void computesedcoeffdatabedloadvelvanrijnwu(sedcoeffdatatype& sedcoeffdata, const sedhydrotype& sedhydro,
                                            const sedgrainstype& sedgrains, const sedcontroltype& sedcontrol)
{
  applyformula(sedcoeffdata, sedhydro, sedgrains, *sedcontrol.grav, sed_bedvel_vanrijn_wu);
}

// This formula needs neither gravity nor the grain.
void computesedcoeffdatabedloadvelphillips(sedcoeffdatatype& sedcoeffdata, const sedhydrotype& sedhydro,
                                           const sedgrainstype& sedgrains)
{
  // The lambda takes the five arguments applyformula passes and drops the grain. The zero goes
  // into waterofcell as gravity, so don't put a formula that depends on gravity in this call.
  applyformula(sedcoeffdata, sedhydro, sedgrains, 0,
               [](const sedwater& water, const sedgrain&, double u, double shear, double taucr) {
                 return sed_bedvel_phillips_sutherland(water, u, shear, taucr);
               });
}

void computesedcoeffdatabedslopecoeff(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                      const sedcontroltype& sedcontrol)
{
  // With cohesive classes alone, say 3 of 3, there is nothing to compute, and the coefficients
  // stay as they were.
  if (sedgrains.numgrains <= sedgrains.numcohesive) return;
  foreachitem(sedcoeffdata.numfaces,
              [&](int k) { computesedcoeffdatabedslopecoeffface(sedcoeffdata, sedgrains, sedcontrol, k); });
}

void computesedcoeffdatabedslopecoeffface(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                          const sedcontroltype& sedcontrol, int k)
{
  const sedhydrotype& sedhydro = sedcoeffdata.sedhydro;
  const gridgeomtype& gridgeom = sedcoeffdata.geom2d->gridgeom;
  const int left = gridgeom.facelcell(k), right = gridgeom.facercell(k);
  const View1<double> coefficient = sedcoeffdata.facebedslopecoeff.column(k);
  // This test must come before the cell values are read, because a face at the edge has a right
  // neighbour numbered above the interior cells. Such faces and nearly dry ones get 0 for the
  // whole column, cohesive classes included.
  if (right > sedcoeffdata.numcellsint || sedhydro.facehydrad(k) < dryfaceradius) return coefficient.fill(0);
  // The face takes the plain mean of its two cells: shears of 2 and 4 give 3.
  const double shear = 0.5 * (sedhydro.cellbedshearskin(left) + sedhydro.cellbedshearskin(right));
  // Cohesive classes come first and are skipped, so their entries on a wet interior face are not
  // written here. With 2 cohesive classes of 5, the loop covers 3 to 5.
  for (int g = sedgrains.numcohesive + 1; g <= sedgrains.numgrains; ++g) {
    // Each side looks up its own water. Thresholds of 0 and 0.4 give 0.2, so one side with a
    // threshold is enough for the formula to be used.
    const double taucr = 0.5 * (sedcoeffdata.taucr(g, waterindex(sedhydro, left)) +
                                sedcoeffdata.taucr(g, waterindex(sedhydro, right)));
    // Without a threshold the formula gives 0 in any current, and no number in still water.
    coefficient(g) = taucr > 0 ? sed_bed_slope_coefficient(sedcontrol.coeffbedslopebase, taucr, shear) : 0;
  }
}

} // namespace surface::sedcoeffdatamodule
