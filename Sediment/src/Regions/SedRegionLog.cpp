// A step of a region in a few numbers. Iterations, cells and sub-regions count from 0 here, classes from 1.
#include "Sediment/src/Regions/SedRegionLog.h"

#include "Common/src/Factors.h"
#include "Common/src/Largest.h"
#include "Sediment/src/Regions/SedRegion.h"
#include "Sediment/src/Setup/SedMessenger.h"

namespace surface::sedregionmodule {

namespace {

// Hands out the places of a log record one after the other.
class logrecord {
public:
  // The length is tested before the view is cut. Zeroing the places first means that a caller may
  // return early and leave valid zeros; places beyond the length aren't touched.
  logrecord(View1<float> array, int length, std::string_view owner) : array(array)
  {
    if (array.size() < length) sedmessengermodule::errorsedmsgstr(owner, ": Array is too short");
    array.part(1, length).fill(0);
  }
  // The fold over the comma runs from left to right, so values land in the order of the arguments.
  // The count isn't checked against the length, so a caller must not add more than it announced.
  void add(auto... values) { ((array(++used) = float(values)), ...); }

private:
  View1<float> array;
  int used = 0;
};

void addlinearsolves(logrecord& record, const tranconvtype& tranconv, int iterouter)
{
  const auto [fewest, most, worst] = surveylinearsolves(tranconv, iterouter);
  record.add(fewest.value, fewest.grain, most.value, most.grain, worst.value, worst.grain);
}

} // namespace

linearsolves surveylinearsolves(const tranconvtype& tranconv, int iterouter)
{
  // The starting values carry class 0. As the comparisons below are strict, a tie keeps the lower
  // class: counts of 5, 3 and 3 give fewest 3 in class 2 and most 5 in class 1.
  auto [fewest, most, worst] = linearsolves();
  for (int k = 1; k <= tranconv.numstates; ++k) {
    const slsconvtype& slsconv = tranconv.slsconv(k);
    // An outer iteration beyond the stored ones reads the last place: iteration 12 with 10 places
    // takes the tenth.
    const double count = slsconv.iterinner(std::min(iterouter, slsconv.iterinner.size()));
    const double residual = slsconvergencemodule::getslsconvresidualrmsiteration(slsconv);
    if (count < fewest.value) fewest = {count, k};
    if (count > most.value) most = {count, k};
    if (residual > worst.value) worst = {residual, k};
  }
  return {fewest, most, worst};
}

void postprocesssedregionlogrecordarraybed_r(const sedregiontype& sedregion, View1<float> array)
{
  logrecord record(array, 13, "POSTPROCESSSedRegionLogRecordArrayBed");
  const sedconvtype& sedconv = sedregion.sedconv;
  const int n = sedconv.iterouter;
  // Before the first step there is no row to read, and the record stays at 0.
  if (n == 0) return;
  // The class with the largest error in the last iteration also selects the cell and sub-region
  // reported with it.
  const int grain = placeoflargest(sedconv.errfk1.row(n));
  record.add(sedconv.status, sedconv.statusbed, n - 1);
  record.add(100 * float(sedconv.errf1(n)), sedconv.cellmaxerrfk1(n, grain) - 1,
             sedconv.submaxerrfk1(n, grain) - 1, grain);
  // This one cell counts from 1.
  record.add(std::max(sedconv.iteraval, 1) - 1, sedconv.numaval, sedconv.cellmaxdeltazbaval,
             sedconv.deltazbavalmax);
}

void postprocesssedregionlogrecordarraytrans_r(sedregiontype& sedregion, View1<float> array)
{
  logrecord record(array, 18, "POSTPROCESSSedRegionLogRecordArrayTrans");
  const sedconvtype& sedconv = sedregion.sedconv;
  const int n = sedconv.iterouter;
  if (n == 0) return;
  record.add(sedconv.status, sedconv.statustran, n - 1);

  // Only the first load that is solved is reported, and the engine, the convergence and the solver
  // settings below all belong to it.
  const loadkind kind = firstsolvedload(sedregion.sedcontrol);
  tranenginetype& engine = sedenginemodule::tranengineof(sedregion.sedengine, kind);
  // This has to run before cellstatesum is read, so that the sums belong to the latest step.
  transportengine::postprocesstranenginecellstatesumall(engine);
  const int cell = placeoflargest(engine.cellstatesum.view());
  record.add(float(engine.cellstatesum(cell)) * milligramsperlitre, cell - 1);

  // The maxima by class and their cells are likewise brought up to date before they are searched.
  transportengine::postprocesstranenginestats(engine);
  const int richest = placeoflargest(engine.statemax.view());
  record.add(engine.statemax(richest) * milligramsperlitre, engine.cellstatemax(richest) - 1, richest);

  const tranconvtype& tranconv = sedconv.tranconv(kind);
  const int row = transportconvergence::currentrow(tranconv);
  const int corrected = placeoflargest(tranconv.outercormaxabs.row(row));
  // The lower limit of 1 turns an unset cell 0 into 0 in the log instead of -1.
  record.add(tranconv.outercormaxabs(row, corrected) * milligramsperlitre,
             std::max(tranconv.outercormaxabscell(row, corrected), 1) - 1, corrected);

  const sedcoeffdatatype& sedcoeffdata = sedregion.sedengine.sedcoeffdata;
  record.add(100 * float(sedcoeffdata.numcellsactive) / float(sedcoeffdata.numcellsint));
  // For a direct solver the six places of the inner iterations are left at 0.
  if (!sedregion.sedcontrol.trancontrol(kind).slscontrol.isdirectsolver) addlinearsolves(record, tranconv, n);
}

} // namespace surface::sedregionmodule
