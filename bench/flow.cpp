// A flood through a valley, as a host runs it.
#include "Solver/src/SolverRegion2d.h"
#include "Surface/src/ModQ2d.h"
#include "tests/support/Host.h"

#include <chrono>
#include <cstdio>
#include <cstdlib>

namespace {

double seconds()
{
  return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

constexpr double side = 30;      // of a cell, ft
constexpr double relief = 2;     // within a cell, ft
constexpr double rain = 2.3e-5;  // an inch an hour, ft/s
constexpr double timestep = 10;  // s

struct valley {
  int n;
  meshes::hostarrays mesh = meshes::rectangle(n, n, side, side);
  tables::hostarrays tables;

  explicit valley(int n) : n(n)
  {
    std::vector<double> beds(mesh.numcells), inverts(mesh.numfaces);
    std::mt19937 random(1);
    for (int cell = 0; cell < mesh.numcells; ++cell) {
      const double x = mesh.cellcoord[2 * cell], y = mesh.cellcoord[2 * cell + 1];
      beds[cell] = 100 + 0.001 * x + 0.02 * std::abs(y - 0.5 * side * n) + 0.3 * (random() / 4294967296.0);
    }
    for (int cell = 0; cell < mesh.numcellsint; ++cell) {
      const int first = mesh.cellfaceorieninfo[2 * cell], num = mesh.cellfaceorieninfo[2 * cell + 1];
      for (int k = first; k < first + num; ++k) {
        double& invert = inverts[mesh.cellfaceorienval[2 * k]];
        invert = std::max(invert, beds[cell]);
      }
      std::vector<tables::cellrow> rows;
      for (int i = 0; i <= 6; ++i)
        rows.push_back({beds[cell] + relief * i / 6, 0.5 * relief * side * side * i * i / 36});
      tables.addcell(rows);
    }
    for (int cell = mesh.numcellsint; cell < mesh.numcells; ++cell) tables.addcell({});
    for (int face = 0; face < mesh.numfaces; ++face) {
      std::vector<tables::facerow> rows;
      for (int i = 0; i <= 6; ++i) {
        const double share = i / 6.0;
        rows.push_back({inverts[face] + relief * share, 0.5 * relief * side * share * share, side * share, 0.04});
      }
      tables.addface(rows);
    }
  }
};

void run(valley host, int threads)
{
  const double start = seconds();
  host::createbasin({"Valley"});
  host::Subbasin basin("Valley", host.mesh, host.tables);
  basin.normaldepth("Outlet", host::outerfaces(host.mesh, -1, 0), 0.001);
  std::vector<int> inlet = host::outerfaces(host.mesh, 1, 0);
  const int middle = int(inlet.size()) / 2;
  basin.flow("River", {inlet.begin() + middle - 2, inlet.begin() + middle + 2}, 0.001);
  basin.threads(threads);
  basin.implicitfactor(1);
  basin.control(-1, timestep);
  basin.start();
  const double setup = seconds();
  const std::vector<double> inflow(host.mesh.numcellsint, rain * side * side);
  basin.setflow("River", 500);
  const int steps = 5;
  surface::solverregiontype& region = *surface::mod_q2d::getsolverregion(surface::Text<32>("Valley").field());
  for (int period = 0; period < 4; ++period) {
    const double before = seconds();
    basin.solve(period * steps * timestep / 3600, steps * timestep, inflow);
    std::fprintf(stderr, "threads %d, setup %.2f, step %.4f s, solves %d outer %d\n", threads, setup - start,
                 (seconds() - before) / steps, region.convergence.iter, region.convergence.iterouter);
    for (int j = 1; j <= region.convergence.iterouter; ++j)
      for (int i = 0; i <= region.convergence.inneriternum(j); ++i)
        std::fprintf(stderr, "  outer %d inner %d res %.2e cell %d  cor %.2e\n", j, i, region.convergence.inneriterresmax(i, j),region.convergence.inneriterresmaxcell(i, j), region.convergence.outeritercormax(j));
  }
}

} // namespace

int main(int count, char** arguments)
{
  const int n = count > 1 ? std::atoi(arguments[1]) : 300;
  const valley host(n);
  for (int i = 2; i < count; ++i) run(host, std::atoi(arguments[i]));
}
