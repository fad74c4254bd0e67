// The valley that the measurements of flow and sediment share, and how they time it.
#pragma once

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

namespace bench {

inline constexpr double side = 30;              // of a cell, ft
inline constexpr double relief = 2;             // within a cell, ft
inline constexpr int rows = 6;                  // of each table
inline constexpr double rain = 1.0 / 12 / 3600; // an inch an hour, ft/s
inline constexpr double river = 500;            // ft3/s
inline constexpr double timestep = 10;          // s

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

inline void createbasin(const std::vector<std::string>& names)
{
  constexpr std::string_view nowhere = "/dev/null";
  SETLOGFILE(nowhere.data(), nowhere.size());
  host::createbasin(names);
}

// A subbasin of the valley's arrays, with a river at its upper end. It hasn't started.
inline host::Subbasin subbasinof(valley& host, const char* name, int threads)
{
  omp_set_num_threads(threads);
  const std::vector<int> outlet = host::outerfaces(host.mesh, -1, 0);
  const std::vector<int> edge = host::outerfaces(host.mesh, 1, 0);
  const auto middle = edge.begin() + edge.size() / 2;
  host::Subbasin basin(name, std::move(host.mesh), std::move(host.tables));
  basin.normaldepth("Outlet", outlet, 0.001);
  basin.flow("River", {middle - 1, middle + 2}, 0.001);
  basin.threads(threads);
  basin.control(-1, timestep);
  return basin;
}

template <class Work>
double secondsof(const Work& work)
{
  const double start = omp_get_wtime();
  work();
  return omp_get_wtime() - start;
}

// Other programs only ever add to a time.
inline double least(const std::vector<double>& times)
{
  return *std::min_element(times.begin(), times.end());
}

inline double peakbytes()
{
  rusage usage;
  getrusage(RUSAGE_SELF, &usage);
  return 1024.0 * usage.ru_maxrss;
}

// Records that the processes of runapart can fill.
template <class T>
std::span<T> sharedrecords(std::size_t count)
{
  void* memory = mmap(nullptr, count * sizeof(T), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
  return {static_cast<T*>(memory), count};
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

} // namespace bench
