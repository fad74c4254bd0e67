// What passed through the boundaries with the water, and what the bed gained.
#include "Common/src/Log.h"
#include "Common/src/Process.h"
#include "Sediment/src/Engine/SedEngineBalance.h"
#include "Sediment/src/Regions/SedRegion.h"
#include "Surface/src/Boundaries/SubbasinBcSediment.h"
#include "Transport/src/Setup/TranTables.h"

#include <cmath>
#include <functional>

namespace surface::subbasinbcmodule {

namespace {

constexpr double secondsperday = 86400;

// Calls work(cell) once for each boundary cell of the mesh.
template <class Work>
void foreachboundarycell(const subbasinbctype& subbasinbc, const Work& work)
{
  // Boundary cells are numbered after the inner ones: with 100 inner cells of 108 the work is done
  // for 101 to 108.
  for (int cell = subbasinbc.numcellsint + 1; cell <= subbasinbc.numcells; ++cell) work(cell);
}

// What passed through some outer cells in the last step.
struct passage {
  double discharge = 0; // tons per day
  double flow = 0;

  // Adds the discharge of all columns in the view and the water of the same cell. Concentrations
  // are thus taken from the sums over several cells, which weighs each cell by its flow instead of
  // averaging ratios.
  void add(const subbasinbctype& subbasinbc, View2<const double> discharges, int cell)
  {
    discharge += transporttables::rowsum(discharges, cell);
    flow += subbasinbc.cellbcflow(cell);
  }
  // In mg/L, and positive for inflows too.
  double concentration() const
  {
    constexpr double leastflow = 1e-10, factor = 370.79776171861096;
    // Discharge and flow have the same sign when sediment moves with the water, so it cancels: 10
    // tons per day with a flow of 5 give about 741.6, and so do -10 and -5. A flow within 1e-10 of
    // 0 is replaced by 1e-10, which avoids a division by 0.
    return discharge / (std::abs(flow) > leastflow ? flow : leastflow) * factor;
  }
};

passage throughboundary(const bctype& bc, const subbasinbctype& subbasinbc, View2<const double> discharges)
{
  passage all;
  foreachoutercell(bc, [&](int cell, int, int) { all.add(subbasinbc, discharges, cell); });
  return all;
}

template <class Result>
void throughfaces(const bctype& bc, const subbasinbctype& subbasinbc, View2<const double> discharges,
                  const Result& result, View1<double> values)
{
  // Faces that don't lead out are skipped below and would otherwise keep old values. Entries after
  // the boundary's last face aren't touched.
  values.part(1, bc.numboundarycells).fill(0);
  foreachoutercell(bc, [&](int cell, int, int k) {
    passage one;
    one.add(subbasinbc, discharges, cell);
    // The result may be a data member or a member function of passage; std::invoke takes both.
    values(k) = std::invoke(result, one);
  });
}

View2<const double> dischargesofclass(const subbasinbctype& subbasinbc, int grain)
{
  // A view of one column, so that the row sums in passage yield this class alone.
  return subbasinbc.cellseddischarge.view().part(grain, grain);
}

double perday(double load, const subbasinbctype& subbasinbc)
{
  // A load of 2 tons in 21600 s makes 8 tons per day. Before the first step of a period no time
  // has been solved, and the rate is 0.
  return subbasinbc.timeperiodsec > 0 ? load / subbasinbc.timeperiodsec * secondsperday : 0;
}

} // namespace

// To be called once after each sediment step, as the loads are added up. The order matters: clear
// the boundary rows, let the engine enter its discharges, convert them, and then hand them to the
// boundaries, which expect tons per day. The rows of inner cells stay as they are.
void postprocesssubbasinbcloads(subbasinbctype& subbasinbc, sedregiontype& sedregion)
{
  constexpr double tonsperday = 1389.91890361536; // in a slug per second
  const View2<double> discharges = subbasinbc.cellseddischarge;
  foreachboundarycell(subbasinbc, [&](int cell) { discharges.row(cell).fill(0); });
  sedenginemodule::addsedenginebdrydischarge(sedregion.sedengine, sedregion.sedcontrol, sedregion.sedsetup,
                                             discharges);
  foreachboundarycell(subbasinbc, [&](int cell) {
    for (int g = 1; g <= discharges.columns(); ++g) discharges(cell, g) *= tonsperday;
  });
  for (bctype& bc : subbasinbc.bcarray) postprocessbcloads(bc, sedregion.sedcontrol.dt, discharges);
}

void postprocessbcloads(bctype& bc, double dt, View2<const double> cellseddischarge)
{
  const double days = dt / secondsperday;
  // The discharge is replaced in each step while the load grows. At 48 tons per day a step of 1800
  // s adds 1 ton. A face listed twice has no outer cell the second time and adds nothing.
  foreachoutercell(bc, [&](int cell, int, int k) {
    for (int g = 1; g <= cellseddischarge.columns(); ++g) {
      bc.boundarytotaldischarges(k, g) = cellseddischarge(cell, g);
      const double load = cellseddischarge(cell, g) * days;
      // Stops before the sum is touched, since a NaN once added would stay in it for the rest of
      // the period.
      if (std::isnan(load)) {
        printline("ERROR: POSTProcessBCLoads: load = NaN at cell: ", cell, ", grain: ", g);
        stopprocess();
      }
      bc.boundarycumtotalloads(k, g) += load;
    }
  });
}

// Adds the bed change of the last step to the sums of the period, so a second call for the same
// step would count it twice. The sums must have been allocated; see hassedimentsums.
void postprocesssubbasinbcbedchange(subbasinbctype& subbasinbc, const sedregiontype& sedregion)
{
  const sedbathytype& sedbathy = sedregion.sedengine.sedbathy;
  foreachitem(sedbathy.numcellsint, [&](int j) {
    const sedbathycelltype cell = sedbathy.cells(j);
    subbasinbc.cellbedchangetotal(j) += cell.subcelldeltazb(1);
    for (int g = 1; g <= sedbathy.numgrains; ++g)
      subbasinbc.cellbedchange(j, g) += cell.subcelldeltazbk(g, 1);
  });
}

bedchangestats computesubbasinbcbedchangestats(const sedregiontype& sedregion)
{
  bedchangestats stats;
  for (int j = 1; j <= sedregion.sedsetup.numcellsint; ++j) {
    const double change = sedregion.sedengine.sedbathy.cells(j).subcelldeltazb(1);
    // The comparisons are strict, so of equal changes the first cell is kept, and a NaN is passed
    // over. The two tests are independent, as one cell can be both the lowest and the highest.
    if (change < stats.dzbmin) stats.dzbmin = change, stats.celldzbmin = j;
    if (change > stats.dzbmax) stats.dzbmax = change, stats.celldzbmax = j;
  }
  return stats;
}

// The rate in the last step; computeboundaryaveragesedimentdischargetotal gives the mean over the
// period.
double computeboundarysedimentdischargetotal(const bctype& bc, const subbasinbctype& subbasinbc)
{
  return throughboundary(bc, subbasinbc, subbasinbc.cellseddischarge).discharge;
}

double computeboundarysedimentconcentrationtotal(const bctype& bc, const subbasinbctype& subbasinbc)
{
  return throughboundary(bc, subbasinbc, subbasinbc.cellseddischarge).concentration();
}

double computeboundarysedimentconcentrationgrain(const bctype& bc, const subbasinbctype& subbasinbc,
                                                 int grain)
{
  // Sediment of one class over the whole flow of water, so the classes' concentrations add up to
  // the total one.
  return throughboundary(bc, subbasinbc, dischargesofclass(subbasinbc, grain)).concentration();
}

void computeboundaryfacesedimentdischargetotal(const bctype& bc, const subbasinbctype& subbasinbc,
                                               View1<double> facedischargetotal)
{
  throughfaces(bc, subbasinbc, subbasinbc.cellseddischarge, &passage::discharge, facedischargetotal);
}

void computeboundaryfacesedimentconcentrationtotal(const bctype& bc, const subbasinbctype& subbasinbc,
                                                   View1<double> faceconctotal)
{
  throughfaces(bc, subbasinbc, subbasinbc.cellseddischarge, &passage::concentration, faceconctotal);
}

void computeboundaryfacesedimentconcentrationgrain(const bctype& bc, const subbasinbctype& subbasinbc,
                                                   int grain, View1<double> faceconcgrain)
{
  throughfaces(bc, subbasinbc, dischargesofclass(subbasinbc, grain), &passage::concentration, faceconcgrain);
}

double computeboundaryaveragesedimentdischargetotal(const bctype& bc, const subbasinbctype& subbasinbc)
{
  // Divides by the time solved so far, not by the full length of the period, so it can be asked
  // midway.
  return perday(sumofloads(bc.boundarycumtotalloads), subbasinbc);
}

void computeboundaryaveragefacesedimentdischargetotal(const bctype& bc, const subbasinbctype& subbasinbc,
                                                      View1<double> facedischargetotal)
{
  // Needs no test for outer faces: the loads of the others stay at the 0 they were allocated with.
  for (int k = 1; k <= bc.numboundarycells; ++k)
    facedischargetotal(k) = perday(transporttables::rowsum(bc.boundarycumtotalloads, k), subbasinbc);
}

double computeboundaryaveragesedimentconcentrationtotal(const bctype& bc, const subbasinbctype&)
{
  constexpr double factor = 32036926.612494845; // mg/L in a ton per ft3
  // Weighed by volume and not by time, so steps without flow don't thin the mean.
  return loadpervolume(bc, sumofloads(bc.boundarycumtotalloads)) * factor;
}

double sumofloads(View2<const double> loads)
{
  double sum = 0;
  for (int g = 1; g <= loads.columns(); ++g) sum += sedimentlibrarymodule::sum(loads.column(g));
  return sum;
}

double loadpervolume(const bctype& bc, double load)
{
  const double volume = sedimentlibrarymodule::sum(bc.boundarycumvolumes);
  // Inflows make both sums negative, and the quotient positive: -3 tons in -600 cubic feet give
  // 0.005. The volume is a net sum over the faces; when it is exactly 0, the result is 0 instead
  // of a division by it.
  return volume == 0 ? 0 : load / volume;
}

} // namespace surface::subbasinbcmodule
