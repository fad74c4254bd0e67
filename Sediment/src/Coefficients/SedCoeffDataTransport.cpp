// What the coefficients hand to the transport: where there is water, its sources and sinks, and values at its
// boundary.
#include "Sediment/src/Coefficients/SedCoeffData.h"
#include "Sediment/src/Setup/SedGrains.h"
#include "Sediment/src/Setup/SedSetup.h"
#include "Sediment/src/Terrain/SedBathy.h"

#include <numeric>

namespace surface::sedcoeffdatamodule {

namespace {

// Lists the items whose amount is above 0 and the others, both ascending. Answers the count of the first.
int sortbyamount(View1<const double> amount, View1<int> active, View1<int> inactive)
{
  const int num = active.size();
  int activebefore[fixedblocks + 1] = {};
  foreachblock(num, [&](int block, int first, int last) {
    int count = 0;
    for (int i = first; i <= last; ++i) count += amount(i) > 0;
    activebefore[block] = count;
  });
  std::partial_sum(std::begin(activebefore), std::end(activebefore), activebefore);
  foreachblock(num, [&](int block, int first, int last) {
    int count = activebefore[block - 1];
    for (int i = first; i <= last; ++i) (amount(i) > 0 ? active(++count) : inactive(i - count)) = i;
  });
  return activebefore[fixedblocks];
}

// A class's values per area, over the whole cell.
double overcell(View2<const double> values, int g, View1<const double> area)
{
  double sum = 0;
  for (int s = 1; s <= area.size(); ++s) sum += area(s) * values(g, s);
  return sum;
}

// Where these classes together would balance above the largest concentration, their erosion is scaled down.
void limitequilibrium(sedcoeffdatatype& sedcoeffdata, double largest, int first, int last, int j)
{
  double equilibrium = 0;
  for (int g = first; g <= last; ++g)
    equilibrium +=
        transportcoeffdata::computetrancoeffdataeqstatecellstate(sedcoeffdata.trancoeffdatatot, j, g);
  if (!(equilibrium > largest + 1e-10)) return;
  const seddataloadcelltype load = sedcoeffdata.seddatatot.cells(j);
  for (const View2<double> values :
       {load.erosrate, load.erosratedry, load.erospot, load.erospotwet, load.erospotdry})
    for (int s = 1; s <= load.numsubregions; ++s)
      for (double& value : values.column(s).part(first, last)) value *= largest / equilibrium;
  // Summed anew, the source is to the last digit what the bed will lose.
  computesedcoeffdatasourcetotcell(sedcoeffdata, j);
}

} // namespace

void computesedcoeffdataactive(sedcoeffdatatype& sedcoeffdata)
{
  const sedhydrotype& sedhydro = sedcoeffdata.sedhydro;
  sedcoeffdata.numcellsactive =
      sortbyamount(sedhydro.cellvolstate, sedcoeffdata.indexcellactive, sedcoeffdata.indexcellinactive);
  sedcoeffdata.numcellsinactive = sedcoeffdata.numcellsint - sedcoeffdata.numcellsactive;
  sedcoeffdata.numfacesactive =
      sortbyamount(sedhydro.facearea, sedcoeffdata.indexfaceactive, sedcoeffdata.indexfaceinactive);
  sedcoeffdata.numfacesinactive = sedcoeffdata.numfaces - sedcoeffdata.numfacesactive;
}

void computesedcoeffdatasourcesinktot(sedcoeffdatatype& sedcoeffdata, const sedcontroltype& sedcontrol)
{
  foreachactivecell(sedcoeffdata,
                    [&](int j) { computesedcoeffdatasourcesinktotcell(sedcoeffdata, sedcontrol, j); });
  foreachinactivecell(sedcoeffdata, [&](int j) {
    sedcoeffdata.trancoeffdatatot.cellsource.row(j).fill(0);
    sedcoeffdata.trancoeffdatatot.cellsinkcoeff.row(j).fill(0);
  });
}

void computesedcoeffdatasourcesinktotcell(sedcoeffdatatype& sedcoeffdata, const sedcontroltype& sedcontrol,
                                          int j)
{
  trancoeffdatatype& transport = sedcoeffdata.trancoeffdatatot;
  const seddataloadcelltype load = sedcoeffdata.seddatatot.cells(j);
  const View1<const double> area = sedcoeffdata.sedbathy->cells(j).subcelldiffarea;
  for (int g = 1; g <= sedcoeffdata.numgrains; ++g) {
    transport.cellsource(j, g) = overcell(load.erosrate, g, area);
    transport.cellsinkcoeff(j, g) = -overcell(load.depocoeff, g, area);
  }
  // Mud apart: it balances so far above the sand that it would leave the sand no room. Its own limit is for
  // later iterations, which may find more of it in the bed than the step's deposition allows for.
  const int mud = sedcoeffdata.sedgrains->numcohesive;
  limitequilibrium(sedcoeffdata, sedcontrol.maxconctot, 1, mud, j);
  limitequilibrium(sedcoeffdata, sedcontrol.maxconctot, mud + 1, sedcoeffdata.numgrains, j);
}

void computesedcoeffdatasourcetot(sedcoeffdatatype& sedcoeffdata)
{
  foreachactivecell(sedcoeffdata, [&](int j) { computesedcoeffdatasourcetotcell(sedcoeffdata, j); });
}

void computesedcoeffdatasourcetotcell(sedcoeffdatatype& sedcoeffdata, int j)
{
  const View2<const double> erosrate = sedcoeffdata.seddatatot.cells(j).erosrate;
  const View1<const double> area = sedcoeffdata.sedbathy->cells(j).subcelldiffarea;
  for (int g = 1; g <= sedcoeffdata.numgrains; ++g)
    sedcoeffdata.trancoeffdatatot.cellsource(j, g) = overcell(erosrate, g, area);
}

void computesedcoeffdatacopytobdry1(const sedcoeffdatatype&, const sedsetuptype& sedsetup,
                                    View1<double> cellvar, std::optional<double> valueclosedbc)
{
  sedsetupmodule::postprocesssedsetupcopytobdry1_d(sedsetup, cellvar, valueclosedbc);
}

void computesedcoeffdatacopytobdry2(const sedcoeffdatatype&, const sedsetuptype& sedsetup,
                                    View2<double> cellvar, std::optional<double> valueclosedbc)
{
  sedsetupmodule::postprocesssedsetupcopytobdry2_d(sedsetup, cellvar, valueclosedbc);
}

} // namespace surface::sedcoeffdatamodule
