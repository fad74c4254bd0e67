// What the flow engine calls on this floor: the stop for instability, and the coupling.
#include "Solver/src/Equations/SolverEngineHooks.h"

#include "Common/src/Log.h"
#include "Common/src/Process.h"
#include "Common/src/Text.h"

namespace surface {

void q2d_solve_is_unstable(std::string_view name, std::string_view ch_date_time_2d)
{
  printline("ERROR: Q2D_SOLVE_IS_UNSTABLE: name: ", trimmed(name), " DATE_TIME: ", trimmed(ch_date_time_2d));
  stopprocess();
}

// No one-dimensional model is coupled.
void q2d_compute1d(int, const solvercontroltype&, const bathstatetype&, const hydraulicsetuptype&,
                   View1<const double>, View1<const double>, View1<const double>)
{
}

} // namespace surface
