/*
 * Keeps running extremes of total concentration and bed elevation for each cell, with the time at
 * which they occurred. Two entry points pick the quantity and pass it to one shared loop, which
 * updates the caller's arrays in place. Those arrays hold the only memory between calls, so the
 * caller must give them starting values.
 */
#include "Sediment/src/Results/SedEngineExtremes.h"

#include "Sediment/src/Results/SedEngineResults.h"

namespace surface::sedenginemodule {

namespace {

struct extremes {
  // All four have the same type, so a wrong order in the braces at the calls would still compile.
  View1<float> valuemax, valuemin, timemax, timemin;
};

// The value is anything that can be called with a cell number, an array or a function alike. Hours
// become days, so 36 is stored as 1.5.
template <class Value>
void track(const sedenginetype& sedengine, float hours, const Value& value, const extremes& kept)
{
  const float days = hours / 24;
  foreachitem(sedengine.numcellsint, [&](int j) {
    const float now = float(value(j));
    // An equal value changes nothing, so the earliest time of an extreme is kept. The two tests
    // are separate because a first value may be both maximum and minimum.
    if (now > kept.valuemax(j)) {
      kept.valuemax(j) = now;
      kept.timemax(j) = days;
    }
    if (now < kept.valuemin(j)) {
      kept.valuemin(j) = now;
      kept.timemin(j) = days;
    }
  });
}

} // namespace

void updatesedenginemaxminconctot_r(sedenginetype& sedengine, float timestependhrs,
                                    View1<float> cellconcvaluemax, View1<float> cellconcvaluemin,
                                    View1<float> cellconctimemax, View1<float> cellconctimemin)
{
  // A negative time leaves the extremes as they are, and so does a region without a total load.
  if (timestependhrs < 0 || !hastotalload(sedengine)) return;
  transportengine::postprocesstranenginecellstatesumall(sedengine.tranenginetot);
  track(sedengine, timestependhrs, sedengine.tranenginetot.cellstatesum,
        {cellconcvaluemax, cellconcvaluemin, cellconctimemax, cellconctimemin});
}

void updatesedenginemaxminbedelev_r(const sedenginetype& sedengine, float timestependhrs,
                                    View1<float> cellbedelevvaluemax, View1<float> cellbedelevvaluemin,
                                    View1<float> cellbedelevtimemax, View1<float> cellbedelevtimemin)
{
  if (timestependhrs < 0) return;
  // The first sub-region stands for the whole cell.
  const auto elevation = [&](int j) { return sedengine.sedbathy.cells(j).subcellzb(1); };
  track(sedengine, timestependhrs, elevation,
        {cellbedelevvaluemax, cellbedelevvaluemin, cellbedelevtimemax, cellbedelevtimemin});
}

} // namespace surface::sedenginemodule
