// A flood through a valley of N x N cells, as a host runs it: what the set-up, a time step and its parts take
// with 1, 2, 4 and 8 threads, and how much memory.
//   bench-flow N [threads]
#include "Solver/src/SolverEngineResults.h"
#include "Solver/src/SolverEngineStep.h"
#include "Solver/src/SolverRegion2d.h"
#include "Surface/src/ModQ2d.h"
#include "tests/support/Host.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <fcntl.h>
#include <omp.h>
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

// Times are in seconds, those of the parts for one step.
struct figures {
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
  const std::vector<int> outlet = host::outerfaces(host.mesh, -1, 0);
  const std::vector<int> edge = host::outerfaces(host.mesh, 1, 0);
  const auto middle = edge.begin() + edge.size() / 2;
  omp_set_num_threads(threads);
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

// Periods of one step each, after which the host asks for results.
void flood(const host::Subbasin& basin, solverregiontype& region, figures& result)
{
  const int numcells = region.geom2d.gridgeom.mi, warmup = 3,
            steps = std::clamp(4'000'000 / numcells, 10, 200);
  const std::vector<double> inflow(numcells, rain * side * side);
  double first = 0;
  std::vector<double> step, solve, getters;
  for (int i = 0; i < warmup + steps; ++i) {
    const double hour = i * timestep / 3600, before = region.solver.matsolver.seconds;
    const double time = secondsof(
        [&] { SOLVESUBBASINFLOW(basin.name, &numcells, inflow.data(), &hour, &timestep, host::width); });
    const double asking = secondsof([&] { basin.levels(), basin.volumes(), basin.velocities(); });
    if (i == 0) first = time;
    if (i < warmup) continue;
    step.push_back(time);
    solve.push_back(region.solver.matsolver.seconds - before);
    getters.push_back(asking);
    result.solves += double(region.convergence.iter) / steps;
  }
  result.step = least(step);
  result.setup += first - result.step; // the first solve orders the unknowns
  result.solve = least(solve);
  result.getters = least(getters);
}

figures run(valley& host, int threads)
{
  figures result = {};
  const double memory = peakbytes(), start = omp_get_wtime();
  const host::Subbasin basin = setup(host, threads);
  result.setup = omp_get_wtime() - start;
  solverregiontype& region = *mod_q2d::getsolverregion("Valley");
  flood(basin, region, result);
  result.bytes = (peakbytes() - memory) / region.geom2d.gridgeom.mi;
  measureparts(region, result);
  result.newton *= result.solves + region.convergence.iterouter - 1;
  return result;
}

// In a process of its own, which leaves nothing behind for the next one; what the libraries print is dropped.
figures runapart(valley& host, int threads)
{
  void* const memory =
      mmap(nullptr, sizeof(figures), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
  figures& result = *static_cast<figures*>(memory);
  std::fflush(stdout);
  if (fork() == 0) {
    dup2(open("/dev/null", O_WRONLY), STDOUT_FILENO);
    result = run(host, threads);
    _exit(0);
  }
  int status;
  wait(&status);
  if (status != 0) std::exit(1);
  return result;
}

} // namespace

int main(int count, char** arguments)
{
  const int n = count > 1 ? std::atoi(arguments[1]) : 316;
  valley host(n);
  std::printf("%d cells, steps of %.0f s. Parts in %% of a step; getters come on top.\n", n * n, timestep);
  std::printf(
      "threads  setup s   step s  solves  states  assembly  newton  solve  rest  getters  bytes/cell\n");
  figures one = {}, all = {};
  for (const int threads :
       count > 2 ? std::vector<int>{std::atoi(arguments[2])} : std::vector<int>{1, 2, 4, 8}) {
    all = runapart(host, threads);
    if (threads == 1) one = all;
    const auto share = [&](double seconds) { return 100 * seconds / all.step; };
    const double rest = all.step - all.facestates - all.assembly - all.newton - all.solve;
    std::printf("%7d %8.2f %8.5f %7.1f %7.1f %9.1f %7.1f %6.1f %5.1f %8.1f %11.0f\n", threads, all.setup,
                all.step, all.solves, share(all.facestates), share(all.assembly), share(all.newton),
                share(all.solve), share(rest), share(all.getters), all.bytes);
  }
  std::printf("setup %.2f\nstep/solve %.2f\nspeedup %.2f\nbytes/cell %.0f\n", all.setup, all.step / all.solve,
              one.step / all.step, all.bytes);
}
