// A flood through a valley of N x N cells, as a host runs it: what the set-up, a time step and its parts take
// with 1, 2, 4 and 8 threads, and how much memory.
//   bench-flow N [threads]
#include "Solver/src/Engine/SolverEngineResults.h"
#include "Solver/src/Engine/SolverEngineStep.h"
#include "Solver/src/Regions/SolverRegion2d.h"
#include "Surface/src/Registry/ModQ2d.h"
#include "bench/Valley.h"

using namespace bench;
using namespace surface;

namespace {

// With one number of threads. Times are in seconds, those of the parts for one step.
struct figures {
  int threads;
  double setup, step, solves, solve, facestates, assembly, newton, getters, bytes;
};

// What the parts of a step take, from calls at the levels before and after the last step in turn.
void measureparts(solverregiontype& region, figures& result)
{
  solverenginetype& engine = region.solver;
  const solvercontroltype& control = region.control;
  hydraulicsetuptype& setup = region.setup;
  const Array1<double> levels[] = {setup.cellinih, engine.cellh};
  std::vector<double> facestates, assembly, newton;
  for (int i = 0; i < 9; ++i) {
    engine.cellh = levels[i % 2];
    engine.uptodatecellbath = engine.dwdata.uptodatecoeff = false;
    facestates.push_back(secondsof([&] { solverengine::updatesolverfacestate(engine, control, setup); }));
    assembly.push_back(secondsof([&] {
      solvercoeffdw::computefacegtermall(engine.dwdata, control, setup, setup.cellinih, false, nullptr);
      solvercoeffdw::computecoeffrhsdw(engine.dwdata, engine.coeff, engine.rhs, engine.cellinivol, control,
                                       setup, engine.solverprtgrid);
    }));
    newton.push_back(secondsof([&] {
      solverengine::computecoeffnewtondynamic(engine, i % 2 == 0, i % 2 == 0);
      solverengine::computeinnerresidualdynamic(engine, region.convergence, control);
    }));
  }
  result.facestates = least(facestates);
  result.assembly = least(assembly);
  result.newton = least(newton);
}

host::Subbasin setup(valley& host, int threads)
{
  createbasin({"Valley"});
  const host::Subbasin basin = subbasinof(host, "Valley", threads);
  basin.start();
  basin.setflow("River", river);
  return basin;
}

// A period of one step, after which the host asks for results.
struct period {
  double step, solve, getters;
  int solves;

  period(const host::Subbasin& basin, solverregiontype& region, int number)
  {
    const int numcells = region.geom2d.gridgeom.mi;
    const std::vector<double> inflow(numcells, rain * side * side);
    const double hour = number * timestep / 3600, before = region.solver.matsolver.seconds;
    step = secondsof(
        [&] { SOLVESUBBASINFLOW(basin.name, &numcells, inflow.data(), &hour, &timestep, host::width); });
    getters = secondsof([&] { basin.levels(), basin.volumes(), basin.velocities(); });
    solve = region.solver.matsolver.seconds - before;
    solves = region.convergence.iter;
  }
};

void measuresetup(valley& host, figures& result)
{
  const double memory = peakbytes(), start = omp_get_wtime();
  const host::Subbasin basin = setup(host, result.threads);
  result.setup = omp_get_wtime() - start;
  solverregiontype& region = *mod_q2d::getsolverregion("Valley");
  const double first = period(basin, region, 0).step;
  result.setup += first - period(basin, region, 1).step; // the first solve orders the unknowns
  result.bytes = (peakbytes() - memory) / region.geom2d.gridgeom.mi;
}

// The numbers of threads take turns, so that whatever else the machine does meets them all. A turn has a few
// steps, since new threads have to start first.
void measuresteps(valley& host, std::span<figures> results)
{
  const host::Subbasin basin = setup(host, results.back().threads);
  solverregiontype& region = *mod_q2d::getsolverregion("Valley");
  constexpr int steps = 4;
  const int turns = std::clamp(1'000'000 / region.geom2d.gridgeom.mi, 2, 50);
  int number = 0;
  std::vector<std::vector<period>> periods(results.size());
  for (int turn = 0; turn <= turns; ++turn) {
    if (turn == 1) periods.assign(results.size(), {}); // the flood has begun
    for (std::size_t k = 0; k < results.size(); ++k) {
      omp_set_num_threads(results[k].threads);
      basin.threads(results[k].threads);
      for (int i = 0; i < steps; ++i) periods[k].emplace_back(basin, region, number++);
    }
  }
  for (std::size_t k = 0; k < results.size(); ++k) {
    const auto least = [&](double period::*time) {
      return std::ranges::min(periods[k], {}, time).*time; // other programs only ever add to a time
    };
    figures& result = results[k];
    result.step = least(&period::step);
    result.solve = least(&period::solve);
    result.getters = least(&period::getters);
    for (const period& one : periods[k]) result.solves += double(one.solves) / double(periods[k].size());
    omp_set_num_threads(result.threads);
    measureparts(region, result);
    result.newton *= result.solves + region.convergence.iterouter - 1;
  }
}

} // namespace

int main(int count, char** arguments)
{
  const int n = count > 1 ? std::atoi(arguments[1]) : 316;
  valley host(n);
  std::vector<int> threads{1, 2, 4, 8};
  if (count > 2) threads = {std::atoi(arguments[2])};
  const std::span results = sharedrecords<figures>(threads.size());
  for (std::size_t k = 0; k < results.size(); ++k) {
    results[k].threads = threads[k];
    runapart([&] { measuresetup(host, results[k]); });
  }
  runapart([&] { measuresteps(host, results); });

  std::printf("%d cells, steps of %.0f s. Parts in %% of a step; getters come on top.\n", n * n, timestep);
  std::printf(
      "threads  setup s   step s  solves  states  assembly  newton  solve  rest  getters  bytes/cell\n");
  for (const figures& one : results) {
    const auto share = [&](double seconds) { return 100 * seconds / one.step; };
    const double rest = one.step - one.facestates - one.assembly - one.newton - one.solve;
    std::printf("%7d %8.2f %8.5f %7.1f %7.1f %9.1f %7.1f %6.1f %5.1f %8.1f %11.0f\n", one.threads, one.setup,
                one.step, one.solves, share(one.facestates), share(one.assembly), share(one.newton),
                share(one.solve), share(rest), share(one.getters), one.bytes);
  }
  const figures& all = results.back();
  std::printf("setup %.2f\nstep/solve %.2f\nspeedup %.2f\nbytes/cell %.0f\n", all.setup, all.step / all.solve,
              results.front().step / all.step, all.bytes);
}
