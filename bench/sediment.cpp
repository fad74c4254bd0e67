// Rain on a valley of N x N cells, with and without sediment, as a host runs it: what a time step and its
// phases take with 1 and 8 threads, how much memory, and whether small subbasins cost more by the cell. Five
// classes are clay, silt, two sands and gravel.
//   bench-sediment N [classes]
#include "Sediment/src/Engine/SedEngineBedChange.h"
#include "Sediment/src/Engine/SedEngineStep.h"
#include "Solver/src/Engine/SolverEngineResults.h"
#include "Solver/src/Regions/SolverRegion2d.h"
#include "Surface/src/Boundaries/SubbasinBcSediment.h"
#include "Surface/src/EntryPoints/Subbasin.h"
#include "Surface/src/Registry/ModS2d.h"
#include "bench/Valley.h"

#include <array>

using namespace bench;
using namespace surface;

namespace {

// The last name counts the others, and so sizes the arrays that hold one time for each phase.
enum phase { flow, coefficients, transport, bed, boundaries, phases };

// With one number of threads. Times are in seconds, for one step.
struct figures {
  int threads;
  double without, with;
  std::array<double, phases> phase;
  double bytes;
};

// More than five classes split the finer sand.
std::vector<double> limitsof(int classes)
{
  std::vector<double> limits{0.002, 0.004, 0.0625, 2, 16};
  const int sands = classes - 3;
  // Each new limit goes in just before 2, so the limits stay ascending and number classes + 1.
  // Five classes have two sands, which meet at 0.0625 * 32^(1/2) = 0.354. Four classes have one
  // sand, and the loop adds nothing.
  for (int i = 1; i < sands; ++i) limits.insert(limits.end() - 2, 0.0625 * std::pow(32, double(i) / sands));
  return limits;
}

// The classes come after createbasin and before withsediment, whose fractions must be as many as
// the classes defined here.
void addclasses(int classes)
{
  const int none = 0;
  INITBASINSEDIMENT(&none, "", host::width);
  host::defineclasses(limitsof(classes));
}

host::Subbasin withsediment(valley& host, const char* name, int classes, int threads)
{
  const host::Subbasin basin = subbasinof(host, name, threads);
  basin.startwithsediment([&] {
    // The two finest classes take 0.05 and 0.1, and the others share 0.85 evenly, so that the
    // fractions add up to 1. With five classes each of the other three gets 0.283.
    std::vector<double> fractions(classes, 0.85 / (classes - 2));
    fractions[0] = 0.05, fractions[1] = 0.1;
    basin.fractions(fractions);
    basin.formula("Wu");
    basin.cohesive("Linear", 0.005, 0.1);
    basin.parameters(1000, 0.5);
  });
  basin.setflow("River", river);
  return basin;
}

// Periods of one step; each answers what it took.
struct run {
  // Stands first because the initialisers of the two arrays below call it.
  host::Subbasin basin;
  std::vector<double> inflow = basin.everywhere(rain * side * side), rates = basin.everywhere(rain);
  int steps = 0;

  double solve(bool sediment)
  {
    // The time at which the step begins, in hours. Steps with and without sediment advance the
    // same count, so the two kinds can alternate on one basin without the clock jumping.
    const double hour = steps++ * timestep / 3600;
    return secondsof([&] {
      if (sediment)
        SOLVESUBBASINFLOWSEDIMENT(basin.name, &basin.numcellsint, inflow.data(), rates.data(), rates.data(),
                                  &hour, &timestep, host::width);
      else
        SOLVESUBBASINFLOW(basin.name, &basin.numcellsint, inflow.data(), &hour, &timestep, host::width);
    });
  }
};

// One more step, piece by piece.
std::array<double, phases> timephases(run& with)
{
  using namespace sedenginemodule;
  // The basin is looked up by its name, so the run passed in has to be the one called With.
  const subbasin found = findsubbasin("bench", "With");
  sedregiontype& region = *found.sediment;
  sedenginetype& engine = region.sedengine;
  sedcontroltype& control = region.sedcontrol;
  sedsetuptype& setup = region.sedsetup;
  std::array<double, phases> seconds;
  // Solves only the flow of this step and prepares its results for the sediment. The phases below
  // work on that flow, so this has to come first, and it advances the clock of the run by one
  // step.
  seconds[flow] = with.solve(false) + secondsof([&] {
                    solverengine::postprocessforsediment(found.region->solver, found.region->control,
                                                         found.region->setup);
                  });
  // The sediment sees every flow, so nothing has to catch up.
  sedregionmodule::getsedregionsedhydro(region).hasmissedflow = false;
  seconds[coefficients] = secondsof([&] { preprocesssedengine(engine, control, setup); });
  // Makes a single outer iteration, counted by hand between resetting the convergence and
  // computing it. The matrix is built before its right-hand side, and both before the solution.
  seconds[transport] = secondsof([&] {
    precoeffsedengine(engine, control, setup);
    computesedenginematrix(engine, control, setup);
    preparesedenginematrix(engine, control);
    resetsedengineconv(engine, region.sedconv, control);
    ++region.sedconv.iterouter;
    updatesedmatrixrhs(engine, control, setup);
    solvesedenginematrix(engine, region.sedconv, control);
    computesedengineconv(engine, region.sedconv, control);
  });
  seconds[bed] = secondsof([&] {
    computesedenginedeporate(engine, control, setup);
    computesedenginebedchangesort(engine, control, setup, region.sedconv);
    postprocesssedengine(engine, control, setup);
  });
  seconds[boundaries] = secondsof([&] {
    subbasinbcmodule::postprocesssubbasinbcloads(*found.bc, region);
    subbasinbcmodule::postprocesssubbasinbcbedchange(*found.bc, region);
  });
  return seconds;
}

// Zero stands for nothing measured yet, so cleared figures take the first time that comes.
void keepleast(double& least, double seconds) { least = least > 0 ? std::min(least, seconds) : seconds; }

void measurememory(valley& host, int classes, figures& result)
{
  // The valley exists already and isn't counted. What the peak grows by from here on belongs to
  // the basin, its classes and the arrays of the run, which are subtracted below.
  const double before = peakbytes();
  createbasin({"With"});
  addclasses(classes);
  run with{withsediment(host, "With", classes, result.threads)};
  // Steps are solved before the peak is read again, so memory that is first taken while solving
  // counts too.
  for (int i = 0; i < 4; ++i) with.solve(true);
  const double ofhost = sizeof(double) * (with.inflow.size() + with.rates.size());
  result.bytes = (peakbytes() - before - ofhost) / with.basin.numcellsint;
}

// The two valleys and the numbers of threads take turns, so that whatever else the machine does meets them
// all.
void measuresteps(valley& host, int classes, std::span<figures> results)
{
  createbasin({"Without", "With"});
  // Each of the two basins gets a valley of its own.
  valley twin = host;
  run without{subbasinof(twin, "Without", results.back().threads)};
  without.basin.start();
  without.basin.setflow("River", river);
  addclasses(classes);
  run with{withsediment(host, "With", classes, results.back().threads)};

  // Large valleys take fewer turns: 100,000 cells give 10, a million give the least, 2, and 10,000
  // the most, 50. The loop includes its upper end, so one more turn runs, whose times are dropped.
  const int turns = std::clamp(1'000'000 / with.basin.numcellsint, 2, 50);
  for (int turn = 0; turn <= turns; ++turn)
    for (figures& result : results) {
      // Clears the times of turn 0 but keeps the number of threads and the bytes, which
      // measurememory has already filled in.
      if (turn == 1) result = {result.threads, 0, 0, {}, result.bytes}; // the flood has begun
      omp_set_num_threads(result.threads);
      for (const run* one : {&without, &with}) one->basin.threads(result.threads);
      for (int i = 0; i < 4; ++i) keepleast(result.without, without.solve(false));
      // Three steps here and the one inside timephases make four, as many as the basin without
      // sediment has just taken. So both floods stay at the same time.
      for (int i = 0; i < 3; ++i) keepleast(result.with, with.solve(true));
      const std::array<double, phases> seconds = timephases(with);
      // Each phase keeps its own least time, perhaps from different turns, so their sum needn't
      // equal the time of a whole step.
      for (int p = 0; p < phases; ++p) keepleast(result.phase[p], seconds[p]);
    }
}

// What a cell of a subbasin of 100 takes over one of 900, on one thread.
void measuresmall(int classes, double& ratio)
{
  constexpr int turns = 500;
  valley small(10), large(30);
  createbasin({"Small", "Large"});
  addclasses(classes);
  run runs[] = {{withsediment(small, "Small", classes, 1)}, {withsediment(large, "Large", classes, 1)}};
  double seconds[2] = {};
  for (int turn = 0; turn < turns; ++turn)
    for (int i = 0; i < 2; ++i) keepleast(seconds[i], runs[i].solve(true));
  // Time per cell of the small basin over that of the large one. Above 1, a cell costs more in the
  // small basin.
  ratio = seconds[0] / runs[0].basin.numcellsint / (seconds[1] / runs[1].basin.numcellsint);
}

} // namespace

int main(int count, char** arguments)
{
  const int n = count > 1 ? std::atoi(arguments[1]) : 316;
  // Four is the least that limitsof can serve: clay, silt, one sand and gravel. Text that isn't a
  // number counts as 0 and gives four as well.
  const int classes = count > 2 ? std::max(std::atoi(arguments[2]), 4) : 5;
  valley host(n);
  const std::span results = sharedrecords<figures>(2);
  figures &one = results.front(), &all = results.back();
  one.threads = 1, all.threads = 8;
  // Runs before the steps are measured, since measuresteps carries the bytes over. Only the record
  // for 8 threads gets them.
  runapart([&] { measurememory(host, classes, all); });
  runapart([&] { measuresteps(host, classes, results); });
  double& smallcell = sharedrecords<double>(1).front();
  runapart([&] { measuresmall(classes, smallcell); });

  std::printf("%d cells, %d classes, steps of %.0f s. Phases in %% of a step with sediment.\n", n * n,
              classes, timestep);
  std::printf("threads  without s    with s  ratio   flow  coefficients  transport    bed  boundaries\n");
  for (const figures& result : results) {
    // The shares refer to the sum of the phases and not to the time of a whole step, so that they
    // add up to 100.
    double total = 0;
    for (const double seconds : result.phase) total += seconds;
    const auto share = [&](phase p) { return 100 * result.phase[p] / total; };
    std::printf("%7d %10.5f %9.5f %6.2f %6.1f %13.1f %10.1f %6.1f %11.1f\n", result.threads, result.without,
                result.with, result.with / result.without, share(flow), share(coefficients), share(transport),
                share(bed), share(boundaries));
  }
  std::printf("sediment/flow %.2f\nspeedup %.2f\nbytes/cell %.0f\ncell of 100/cell of 900 %.2f\n",
              all.with / all.without, one.with / all.with, all.bytes, smallcell);
}
