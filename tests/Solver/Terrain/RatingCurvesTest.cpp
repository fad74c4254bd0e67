/*
 * Checks how a flow is read off a curve of four points, both directly through updateratingcurve
 * and through the state that updateratcstate carries from call to call.
 */
#include "Common/src/Numbers.h"
#include "Solver/src/Setup/RatingCurveState.h"

#include <gtest/gtest.h>

#include <cmath>

using namespace surface;

namespace {

ratcurves onecurve()
{
  ratcurves ratcs;
  ratingcurves::allocateratingcurves(ratcs, 1);
  ratingcurves::allocateratingcurve(ratcs.rats(1), 4);
  ratcs.rats(1).rath = {1, 2, 4, 5};
  ratcs.rats(1).ratflow = {3, 10, 20, 50};
  return ratcs;
}

} // namespace

TEST(RatingCurves, AnswerTheSameFromEveryStart)
{
  // Below the first point the flow stays at 3. Above the last the line goes on at 30 per unit of
  // level, so 7 gives 50 + 2 * 30 = 110.
  struct {
    double level, flow;
  } const cases[] = {{0, 3}, {1, 3}, {1.5, 6.5}, {2, 10}, {3, 15}, {4, 20}, {4.5, 35}, {5, 50}, {7, 110}};
  ratcurves ratcs = onecurve();
  double level = unsetnumber, flow = 0;
  for (const auto& start : cases)
    for (const auto& asked : cases) {
      ratingcurves::updateratingcurve(ratcs.rats(1), start.level, level, flow);
      ratingcurves::updateratingcurve(ratcs.rats(1), asked.level, level, flow);
      EXPECT_DOUBLE_EQ(flow, asked.flow) << asked.level << " after " << start.level;
    }
}

TEST(RatingCurves, ALevelThatIsNotANumberKeepsTheFlow)
{
  ratcurves ratcs = onecurve();
  ratcstatetype state;
  ratingcurvestate::initratcstate(state, ratcs);
  // NaN comes twice because it never equals itself, so a test for an unchanged level can't catch
  // the second one.
  for (const double level : {3.0, std::nan(""), std::nan("")}) {
    ratingcurvestate::updateratcstate(state, Array1<double>{level});
    EXPECT_EQ(state.rcflowstate(1), 15);
  }
  ratingcurvestate::updateratcstate(state, Array1<double>{1.5});
  EXPECT_EQ(state.rcflowstate(1), 6.5);
}

TEST(RatingCurves, RescaleToMetres)
{
  ratcurves ratcs = onecurve();
  // Levels scale by the factor and flows by its cube: 0.3048^3 = 0.028316846592.
  ratingcurves::rescaleratingcurves(ratcs, 0.3048);
  double level = unsetnumber, flow = 0;
  ratingcurves::updateratingcurve(ratcs.rats(1), 3 * 0.3048, level, flow);
  EXPECT_NEAR(flow, 15 * 0.028316846592, 1e-12);
}
