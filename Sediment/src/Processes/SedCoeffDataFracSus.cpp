/*
 * Works out for each cell and grain class what share of the moving load is suspended, then
 * averages the cells to the faces. The control record picks the formula, either directly or by way
 * of the total transport formula, and the formula fills one cell's row of cellfracsus. The two
 * whole-array updates each go through refresh with a flag of their own, and the face update renews
 * the cells first because it reads their rows. The forms for one cell or one face write into the
 * same arrays and leave the flags as they are.
 */
#include "Sediment/src/Processes/SedCoeffDataFracSus.h"

#include "Common/src/Refresh.h"
#include "Sediment/src/Formulas/SedimentLibrarySuspension.h"
#include "Sediment/src/Processes/SedCoeffDataPlaces.h"
#include "Sediment/src/Setup/SedMessenger.h"

namespace surface::sedcoeffdatamodule {

using namespace sedimentlibrarymodule;

namespace {

// The suspended potential over the total one. Cohesive classes have neither, and are all in suspension.
void computesedcoeffdatafracsustransportcell(sedcoeffdatatype& sedcoeffdata, int j)
{
  // Potentials are held by sub-region, so both are weighted by area. The weights cancel in the
  // ratio and needn't add up to 1.
  const View1<const double> areas = sedcoeffdata.sedbathy->cells(j).subcelldiffarea;
  const View2<const double> sus = sedcoeffdata.seddatasus.cells(j).tranpotwet;
  const View2<const double> tot = sedcoeffdata.seddatatot.cells(j).tranpotwet;
  for (int k = 1; k <= sedcoeffdata.numgrains; ++k) {
    double suspended = 0, total = 0;
    for (int s = 1; s <= areas.size(); ++s) {
      suspended += areas(s) * sus(k, s);
      total += areas(s) * tot(k, s);
    }
    // Areas 0.25 and 0.75, suspended potentials 2 and 0 and totals 4 and 2 give 0.5 / 2.5 = 0.2.
    // Without any potential the floor turns 0 / 0 into 0, so the class counts as bed load.
    sedcoeffdata.cellfracsus(j, k) =
        k <= sedcoeffdata.sedgrains->numcohesive ? 1 : atmost(suspended / atleast(total, 1e-20), 1.0);
  }
}

template <auto formula>
void fractionsbyshear(sedcoeffdatatype& sedcoeffdata, int j)
{
  // Cohesive classes go through the formula here like the others, whereas the transport ratio sets
  // them to 1.
  const double ustar = shearvelocityofcell(sedcoeffdata.sedhydro, j);
  const View1<const double> fallvel = sedcoeffdata.fallvelgrain.column(waterindex(sedcoeffdata.sedhydro, j));
  for (int k = 1; k <= sedcoeffdata.numgrains; ++k)
    sedcoeffdata.cellfracsus(j, k) = formula(ustar, fallvel(k));
}
constexpr auto& computesedcoeffdatafracsusgreimanncell = fractionsbyshear<sed_frac_sus_greimann>;
constexpr auto& computesedcoeffdatafracsusvanrijncell = fractionsbyshear<sed_frac_sus_vanrijn>;

// Its address also serves as a mark: the update of all cells compares against it.
void allbedload(sedcoeffdatatype& sedcoeffdata, int j) { sedcoeffdata.cellfracsus.row(j).fill(0); }

using cellmethod = void(sedcoeffdatatype&, int);

cellmethod& methodofformula(int formula)
{
  // Formulas with a suspended part use their own ratio, pure bed-load formulas give 0, and the
  // rest fall back on shear and fall velocity.
  switch (formula) {
  case tranpot::laursen:
  case tranpot::toffaleti:
  case tranpot::toffaletimpm:
  case tranpot::soulsbyvanrijn:
  case tranpot::vanrijn:
  case tranpot::wu: return computesedcoeffdatafracsustransportcell;
  case tranpot::meyerpetermuller:
  case tranpot::wilcockcrowe:
  case tranpot::yalin: return allbedload;
  default: return computesedcoeffdatafracsusvanrijncell;
  }
}

cellmethod& chosenmethod(const sedcontroltype& sedcontrol)
{
  switch (sedcontrol.fracsusmethodid) {
  case fracsus::none: return methodofformula(sedcontrol.tranpottotwetmethodid);
  case fracsus::transport: return computesedcoeffdatafracsustransportcell;
  case fracsus::greimann: return computesedcoeffdatafracsusgreimanncell;
  case fracsus::vanrijn: return computesedcoeffdatafracsusvanrijncell;
  default:
    sedmessengermodule::errorsedmsggen("UPDATESedCoeffDataCellFracSus: Invalid Suspended Fraction Method");
  }
}

// Only such a cell's fractions are kept up to date.
bool haswater(const sedcoeffdatatype& sedcoeffdata, int j)
{
  // The index is tested first, so that cellvolstate isn't read for a cell beyond the internal
  // ones.
  return j <= sedcoeffdata.numcellsint && sedcoeffdata.sedhydro.cellvolstate(j) > 0;
}

} // namespace

View2<double> updatesedcoeffdatacellfracsus(sedcoeffdatatype& sedcoeffdata, const sedcontroltype& sedcontrol)
{
  refresh(sedcoeffdata.uptodatecellfracsus, [&] {
    cellmethod& method = chosenmethod(sedcontrol);
    // Clears the rows of inactive cells too, which the loop below would leave as they were.
    if (&method == &allbedload) return sedcoeffdata.cellfracsus.fill(0);
    foreachactivecell(sedcoeffdata, [&](int j) { method(sedcoeffdata, j); });
  });
  return sedcoeffdata.cellfracsus;
}

View2<double> updatesedcoeffdatafacefracsus(sedcoeffdatatype& sedcoeffdata, const sedcontroltype& sedcontrol)
{
  refresh(sedcoeffdata.uptodatefacefracsus, [&] {
    updatesedcoeffdatacellfracsus(sedcoeffdata, sedcontrol);
    foreachitem(sedcoeffdata.numfaces, [&](int k) { updatesedcoeffdatafacefracsusface(sedcoeffdata, k); });
  });
  return sedcoeffdata.facefracsus;
}

void updatesedcoeffdatacellfracsuscell(sedcoeffdatatype& sedcoeffdata, const sedcontroltype& sedcontrol,
                                       int cell)
{
  // The flag stays unset afterwards, since the other cells may still be out of date.
  if (!sedcoeffdata.uptodatecellfracsus) chosenmethod(sedcontrol)(sedcoeffdata, cell);
}

void updatesedcoeffdatafacefracsusface(sedcoeffdatatype& sedcoeffdata, int k)
{
  const gridgeomtype& gridgeom = sedcoeffdata.geom2d->gridgeom;
  int left = gridgeom.facelcell(k), right = gridgeom.facercell(k);
  // A side without water takes the other side's cell, so the mean becomes that cell's own value:
  // 0.5 * (0.4 + 0.4) = 0.4. If both lack water, left and right end up equal, and the test of left
  // alone covers both.
  if (!haswater(sedcoeffdata, right)) right = left;
  if (!haswater(sedcoeffdata, left)) left = right;
  if (sedcoeffdata.sedhydro.facehydrad(k) < dryfaceradius || !haswater(sedcoeffdata, left))
    return sedcoeffdata.facefracsus.row(k).fill(0);
  for (int g = 1; g <= sedcoeffdata.numgrains; ++g)
    sedcoeffdata.facefracsus(k, g) =
        0.5 * (sedcoeffdata.cellfracsus(left, g) + sedcoeffdata.cellfracsus(right, g));
}

void postprocesssedcoeffdatafacefracsusface(sedcoeffdatatype& sedcoeffdata, const sedcontroltype& sedcontrol,
                                            int k)
{
  const gridgeomtype& gridgeom = sedcoeffdata.geom2d->gridgeom;
  // Both rows must be current before the face reads them. Cells beyond the internal ones are
  // skipped, as haswater keeps them out of the mean.
  for (const int j : {gridgeom.facelcell(k), gridgeom.facercell(k)})
    if (j <= sedcoeffdata.numcellsint) updatesedcoeffdatacellfracsuscell(sedcoeffdata, sedcontrol, j);
  updatesedcoeffdatafacefracsusface(sedcoeffdata, k);
}

} // namespace surface::sedcoeffdatamodule
