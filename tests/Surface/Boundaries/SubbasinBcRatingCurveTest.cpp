#include "Common/src/Factors.h"
#include "Surface/src/Boundaries/SubbasinBc.h"
#include "Surface/src/Registry/ModQ2d.h"
#include "tests/support/Host.h"

#include <gtest/gtest.h>

#include <unistd.h>

using namespace surface;
using namespace surface::subbasinbcmodule;

namespace {

// One cell of 10 ft with a bottom at 10 ft. Its faces are 10 ft long; their tables end at 11 ft.
struct Pond : host::Subbasin {
  Pond() : Subbasin("Pond", mesh(), rows()) {}
  static meshes::hostarrays mesh() { return meshes::rectangle(1, 1, 10, 10); }
  static tables::hostarrays rows()
  {
    tables::hostarrays tables = tables::flat(mesh(), {10});
    tables.faceareaelevinfo.clear();
    tables.faceareaelevval.clear();
    for (int face = 0; face < 4; ++face)
      tables.addface({{10, 0, 12, 0.03 / manningtofeet}, {11, 10, 12, 0.03 / manningtofeet}});
    return tables;
  }
};

} // namespace

// By hand, with a wetted perimeter of 12 ft at any stage.
TEST(SubbasinBcRatingCurve, FollowsFromTheFacesByManningsFormula)
{
  host::createbasin({"Pond"});
  const Pond pond;
  const auto& face = mod_q2d::getsolverregion("Pond")->geom2d.bathygeom.bathfaces(1);
  const int place = face.npoint;
  pond.stage("Side", {0}, 0.0001);
  const bctype& bc = *getsubbasinbcboundary("Pond", "Side");
  ASSERT_EQ(bc.stagevalues.size(), 1000);
  EXPECT_EQ(face.npoint, place); // the solver finds its table as it left it
  const struct {
    double stage, flow;
  } rows[] = {{10, 0}, {10.5, 0.929768}, {11, 2.951829}, {12, 9.371474}, {59.95, 1999.787}};
  for (const auto& [stage, flow] : rows) {
    const int i = int(std::lround((stage - 10) / 0.05)) + 1;
    EXPECT_NEAR(bc.stagevalues(i), stage, 1e-9);
    EXPECT_NEAR(bc.stageflows(i), flow, 1e-6 * std::max(flow, 1.0)) << stage;
  }
}

TEST(SubbasinBcRatingCurveDeathTest, AFlowAboveItEndsTheProcess)
{
  host::createbasin({"Pond"});
  const Pond pond;
  pond.flow("Side", {0}, 0.0001);
  bctype& bc = *getsubbasinbcboundary("Pond", "Side");
  const auto evaluate = [&bc](double flow) {
    std::fflush(stdout);
    dup2(STDERR_FILENO, STDOUT_FILENO); // where the test looks for the message
    bc.flow = flow;
    computeratingcurvebcstage(bc);
    std::_Exit(0);
  };
  EXPECT_EXIT(evaluate(2000), testing::ExitedWithCode(1),
              "^ ERROR: COMPUTERatingCurveBCStage: Cannot extrapolate rating curve: \n"
              "   Subbasin Name: Pond\n   Boundary Name: Side\n$");
  EXPECT_EXIT(evaluate(bc.stageflows(1000)), testing::ExitedWithCode(0), "");
}

// Uniform flow has no depth without a slope; the boundary stands one row above its bottom.
TEST(SubbasinBcRatingCurve, WithoutSlopeHoldsNoFlow)
{
  host::createbasin({"Pond"});
  const Pond pond;
  pond.stage("Side", {0}, 0.0001);
  bctype& bc = *getsubbasinbcboundary("Pond", "Side");
  bc.flow = 100;
  EXPECT_GT(computestagebcstage(bc), 12);
  pond.stage("Side", {0}, 0);
  EXPECT_DOUBLE_EQ(computestagebcstage(bc), 10.05);
}
