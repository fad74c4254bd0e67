// Rivers that run askew through their cells, beside Manning's formula.
#include "tests/support/ShallowWater.h"

#include <gtest/gtest.h>

using namespace shallowwater;

namespace {

constexpr double size = 100, width = 40, roughness = 0.035; // ft; Manning's n

// It runs evenly down from a height of 0, between upright banks that stay above that.
struct river {
  double angle, slope, depth;
  double east = std::cos(angle * M_PI / 180), north = std::sin(angle * M_PI / 180);

  double along(double x, double y) const { return x * east + (y - 1.5 * size) * north; }
  double ground(double x, double y) const
  {
    return -slope * along(x, y) + (std::abs((y - 1.5 * size) * east - x * north) < width / 2 ? 0 : 20);
  }
};

constexpr int parts = 40;

// At points of the square around (x, y).
std::vector<double> groundaround(const river& river, double x, double y)
{
  std::vector<double> ground;
  for (int i = 0; i < parts * parts; ++i)
    ground.push_back(river.ground(x + ((i % parts + 0.5) / parts - 0.5) * size,
                                  y + ((i / parts + 0.5) / parts - 0.5) * size));
  return ground;
}

// How high the water is to stand in a table's rows, above the lowest of these points.
std::vector<double> levelsfrom(const std::vector<double>& ground)
{
  const double lowest = *std::min_element(ground.begin(), ground.end());
  std::vector<double> levels;
  for (int i = 0; i <= 60; ++i) levels.push_back(lowest + 0.01 * i * i);
  return levels;
}

// The mean of what stands above the points, and the share of them that is wet.
std::pair<double, double> waterabove(const std::vector<double>& ground, double level)
{
  double sum = 0, wet = 0;
  for (const double height : ground) {
    sum += std::max(level - height, 0.0);
    wet += level > height;
  }
  return {sum / ground.size(), wet / ground.size()};
}

tables::hostarrays tablesof(const meshes::hostarrays& mesh, const river& river)
{
  tables::hostarrays rows;
  for (int j = 0; j < mesh.numcellsint; ++j) {
    const std::vector<double> ground = groundaround(river, mesh.cellcoord[2 * j], mesh.cellcoord[2 * j + 1]);
    std::vector<tables::cellrow> table;
    for (const double level : levelsfrom(ground))
      table.push_back({level, waterabove(ground, level).first * size * size});
    rows.addcell(table);
  }
  for (int j = mesh.numcellsint; j < mesh.numcells; ++j) rows.addcell({});
  for (int k = 0; k < mesh.numfaces; ++k) {
    const double *from = &mesh.nodecoord[2 * mesh.facenodeidx[2 * k]],
                 *to = &mesh.nodecoord[2 * mesh.facenodeidx[2 * k + 1]];
    std::vector<double> ground;
    for (double share = 0.5 / parts; share < 1; share += 1.0 / parts)
      ground.push_back(
          river.ground(from[0] + share * (to[0] - from[0]), from[1] + share * (to[1] - from[1])));
    std::vector<tables::facerow> table;
    for (const double level : levelsfrom(ground)) {
      const auto [mean, wet] = waterabove(ground, level);
      table.push_back({level, mean * size, std::max(wet, 1.0 / parts) * size, roughness});
    }
    rows.addface(table);
  }
  return rows;
}

} // namespace

// Where it only cuts the corner of a square, it mustn't be dammed up.
TEST(River, RunsAtNormalDepthAtAnyAngle)
{
  constexpr int columns = 14;
  for (const river& river : {river{30, 0.01, 2}, {45, 0.01, 5}, {45, 0.0005, 5}}) {
    const meshes::hostarrays mesh =
        meshes::rectangle(columns, int(columns * river.north / river.east) + 4, size, size);
    const region made =
        make(solvercontrol::diffusionwave, {.mesh = mesh, .bed = everywhere(0)}, tablesof(mesh, river));
    normaldepth(*made, edge(*made, columns * size), river.slope * square(river.east));
    const double speed = 1.486 / roughness * std::pow(river.depth, 2.0 / 3) * std::sqrt(river.slope);
    regions::inflow(*made, columns + 1, speed * river.depth * width);
    regions::step(*made, 0.3 * size / speed, 400);
    double held = 0, right = 0;
    for (int j = 1; j <= made->geom2d.gridgeom.mi; ++j) {
      const double x = mesh.cellcoord[2 * j - 2], y = mesh.cellcoord[2 * j - 1];
      if (river.along(x, y) < 5 * size || river.along(x, y) > 12 * size) continue;
      held += solverengine::getcellvolume(made->solver, j);
      right += waterabove(groundaround(river, x, y), 0).second * size * size * river.depth;
    }
    EXPECT_NEAR(held / right, 1, 0.15) << river.angle << ", " << river.slope;
  }
}
