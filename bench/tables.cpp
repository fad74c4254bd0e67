// Takes in the tables of a million cells, and follows the water levels of all cells and faces. The passes
// stand beside a plain copy of the bytes that they must touch.
#include "tests/support/Tables.h"
#include "Solver/src/Terrain/GridBathState.h"

#include <omp.h>

#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstdio>
#include <cstring>
#include <vector>

using namespace surface;

namespace {

constexpr int side = 1000;
constexpr int rows = 8;

template <class Work>
double milliseconds(Work work)
{
  const auto start = std::chrono::steady_clock::now();
  work();
  return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
}

// A rough bed with a slope: every cell and face opens upwards over 4 ft.
tables::hostarrays roughtables(const meshes::hostarrays& mesh)
{
  tables::hostarrays host;
  const auto bed = [](int i) { return 100 + 0.001 * (i % side) + 0.5 * std::sin(0.1 * i); };
  for (int cell = 0; cell < mesh.numcells; ++cell) {
    std::vector<tables::cellrow> table;
    for (int i = 0; i < rows && cell < mesh.numcellsint; ++i)
      table.push_back({bed(cell) + 0.5 * i, mesh.cellbatha[cell] * 0.05 * i * i});
    host.addcell(table);
  }
  for (int face = 0; face < mesh.numfaces; ++face) {
    std::vector<tables::facerow> table;
    for (int i = 0; i < rows; ++i)
      table.push_back(
          {bed(face / 2) + 0.5 * i, mesh.facelength[face] * 0.05 * i * i, mesh.facelength[face] + i, 0.03});
    host.addface(table);
  }
  return host;
}

// The best of several passes, each after all levels have moved a little, beside copies made in between.
template <class Pass>
void measure(const char* name, View1<double> wsel, double megabytes, Pass pass)
{
  std::vector<char> from(std::size_t(megabytes * 1e6), 1), to(from.size(), 2);
  for (int threads : {1, 8}) {
    omp_set_num_threads(threads);
    double best = 1e9, copy = 1e9;
    for (int times = 0; times < 10; ++times) {
      for (double& level : wsel) level += times % 2 ? 0.001 : -0.001;
      best = std::min(best, milliseconds(pass));
      copy = std::min(copy, milliseconds([&] {
#pragma omp parallel for schedule(static)
                        for (int part = 0; part < threads; ++part) {
                          const std::size_t size = from.size() / threads;
                          std::memcpy(&to[part * size], &from[part * size], size);
                        }
                      }));
    }
    std::printf("%-28s %d threads: %6.1f ms, copy of %3.0f MB %6.1f ms, ratio %.1f\n", name, threads, best,
                megabytes, copy, best / copy);
  }
}

} // namespace

int main()
{
  const meshes::hostarrays mesh = meshes::rectangle(side, side, 10, 10);
  const gridgeomtype gridgeom = meshes::build(mesh);
  bdrygeomtype bdrygeom;
  bdrygeometry::initbdrygeometry(bdrygeom, gridgeom);
  bathymetry bathy;
  tables::hostarrays host = roughtables(mesh);
  std::printf("taken in, with %d rows each: %.0f ms\n", rows,
              milliseconds([&] { tables::build(bathy, gridgeom, bdrygeom, std::move(host)); }));

  bathstatetype cells, faces, conveyances;
  gridbathstate::initbathstatecells(cells, bathy, gridgeom.mi);
  gridbathstate::initbathstatefaces(faces, bathy, gridgeom.e, false, false);
  gridbathstate::initbathstatefaces(conveyances, bathy, gridgeom.e, true, true);
  Array1<double> wsel(gridgeom.m), vel(gridgeom.e);
  for (int j = 1; j <= gridgeom.m; ++j) wsel(j) = 102 + 0.5 * std::sin(0.01 * j);

  // Two rows, the record, the old level and the answers; for faces the two cells, invert and step as well.
  const double cellbytes = 2 * 24 + sizeof(bathymetrycell) + 4 * 8;
  const double facebytes = 2 * 32 + sizeof(bathymetryface) + 4 * 8 + 2 * 4 + 2 * 8 + 8;
  measure("cells", wsel, 1e-6 * cellbytes * gridgeom.mi,
          [&] { gridbathstate::updatecellstate(cells, wsel); });
  measure("faces", wsel, 1e-6 * facebytes * gridgeom.e,
          [&] { gridbathstate::updatefacestate(faces, gridbathymetry::verlim, wsel, vel); });
  measure("faces with conveyances", wsel, 1e-6 * (facebytes + 2 * 8) * gridgeom.e,
          [&] { gridbathstate::updatefacestate(conveyances, gridbathymetry::verlim, wsel, vel); });
}
