// The linear solves of a sediment step, for its logs.
#pragma once

namespace surface {

struct tranconvtype;

namespace sedregionmodule {

// The fewest and the most inner iterations and the largest residual, each with its class: 0 where no class
// gets past the value to begin with.
struct linearsolves {
  struct extreme {
    double value;
    int grain = 0;
  } fewest{10000}, most{0}, worst{-1e10};
};
linearsolves surveylinearsolves(const tranconvtype& tranconv, int iterouter);

} // namespace sedregionmodule
} // namespace surface
