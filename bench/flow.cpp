// A flood through a valley of N x N cells, as a host runs it: what the set-up, a time step and its parts take
// with 1, 2, 4 and 8 threads, and how much memory.
//   bench-flow N [threads]
#include "Solver/src/Engine/SolverEngineResults.h"
#include "Solver/src/Engine/SolverEngineStep.h"
#include "Solver/src/Regions/SolverRegion2d.h"
#include "Surface/src/Registry/ModQ2d.h"
#include "tests/support/Host.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <fcntl.h>
#include <omp.h>
#include <span>
#include <sys/mman.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

using namespace surface;

namespace {

constexpr double side = 30;              // of a cell, ft
constexpr double relief = 2;             // within a cell, ft
constexpr int rows = 6;                  // of each table
constexpr double rain = 1.0 / 12 / 3600; // an inch an hour, ft/s
constexpr double river = 500;            // ft3/s
constexpr double timestep = 10;          // s

// Falls to its left end, with rough ground.
struct valley {
  meshes::hostarrays mesh;
  tables::hostarrays tables;

  explicit valley(int n) : mesh(meshes::rectangle(n, n, side, side))
  {
    std::mt19937 random(1);
    std::vector<double> inverts(mesh.numfaces);
    for (int cell = 0; cell < mesh.numcellsint; ++cell) {
      const double x = mesh.cellcoord[2 * cell], y = mesh.cellcoord[2 * cell + 1];
      const double bed = 0.001 * x + 0.02 * std::abs(y - 0.5 * side * n) + 0.3 * random() / 4294967296.0;
      const int first = mesh.cellfaceorieninfo[2 * cell], num = mesh.cellfaceorieninfo[2 * cell + 1];
      for (int k = first; k < first + num; ++k) {
        double& invert = inverts[mesh.cellfaceorienval[2 * k]];
        invert = std::max(invert, bed);
      }
      std::vector<tables::cellrow> table;
      eachrow([&](double height, double area) { table.push_back({bed + height, area * side}); });
      tables.addcell(table);
    }
    for (int cell = mesh.numcellsint; cell < mesh.numcells; ++cell) tables.addcell({});
    for (const double invert : inverts) {
      std::vector<tables::facerow> table;
      eachrow([&](double height, double area) {
        table.push_back({invert + height, area, side * height / relief, 0.04});
      });
      tables.addface(table);
    }
  }
  // Calls add(height, area) for the rows of a cross-section between two even banks.
  template <class Add>
  static void eachrow(const Add& add)
  {
    for (int i = 0; i < rows; ++i) {
      const double height = relief * i / (rows - 1);
      add(height, 0.5 * side * height * height / relief);
    }
  }
};

template <class Work>
double secondsof(const Work& work)
{
  const double start = omp_get_wtime();
  work();
  return omp_get_wtime() - start;
}

// Other programs only ever add to a time.
double least(const std::vector<double>& times) { return *std::min_element(times.begin(), times.end()); }

double peakbytes()
{
  rusage usage;
  getrusage(RUSAGE_SELF, &usage);
  return 1024.0 * usage.ru_maxrss;
}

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
  omp_set_num_threads(threads);
  const std::vector<int> outlet = host::outerfaces(host.mesh, -1, 0);
  const std::vector<int> edge = host::outerfaces(host.mesh, 1, 0);
  const auto middle = edge.begin() + edge.size() / 2;
  constexpr std::string_view nowhere = "/dev/null";
  SETLOGFILE(nowhere.data(), nowhere.size());
  host::createbasin({"Valley"});
  host::Subbasin basin("Valley", std::move(host.mesh), std::move(host.tables));
  basin.normaldepth("Outlet", outlet, 0.001);
  basin.flow("River", {middle - 1, middle + 2}, 0.001);
  basin.threads(threads);
  basin.control(-1, timestep);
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

// In a process of its own, which leaves nothing behind for the next one; what the libraries print is dropped.
template <class Work>
void runapart(const Work& work)
{
  std::fflush(stdout);
  if (fork() == 0) {
    dup2(open("/dev/null", O_WRONLY), STDOUT_FILENO);
    work();
    _exit(0);
  }
  int status;
  wait(&status);
  if (status != 0) std::exit(1);
}

} // namespace

int main(int count, char** arguments)
{
  const int n = count > 1 ? std::atoi(arguments[1]) : 316;
  valley host(n);
  std::vector<int> threads{1, 2, 4, 8};
  if (count > 2) threads = {std::atoi(arguments[2])};
  void* const memory = mmap(nullptr, threads.size() * sizeof(figures), PROT_READ | PROT_WRITE,
                            MAP_SHARED | MAP_ANONYMOUS, -1, 0);
  const std::span results(static_cast<figures*>(memory), threads.size());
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
