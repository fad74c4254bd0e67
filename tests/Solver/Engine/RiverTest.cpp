// Rivers within their cells, beside Manning's formula and that of a weir.
#include "tests/support/Flows.h"

#include <gtest/gtest.h>

using namespace flows;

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
std::vector<double> groundaround(const field& ground, double x, double y)
{
  std::vector<double> heights;
  for (int i = 0; i < parts * parts; ++i)
    heights.push_back(
        ground(x + ((i % parts + 0.5) / parts - 0.5) * size, y + ((i / parts + 0.5) / parts - 0.5) * size));
  return heights;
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

// Of squares. On the faces stands what is higher than the ground.
tables::hostarrays tablesof(const meshes::hostarrays& mesh, const field& ground,
                            const field& onfaces = everywhere(-1e30))
{
  tables::hostarrays rows;
  for (int j = 0; j < mesh.numcellsint; ++j) {
    const std::vector<double> heights =
        groundaround(ground, mesh.cellcoord[2 * j], mesh.cellcoord[2 * j + 1]);
    std::vector<tables::cellrow> table;
    for (const double level : levelsfrom(heights))
      table.push_back({level, waterabove(heights, level).first * size * size});
    rows.addcell(table);
  }
  for (int j = mesh.numcellsint; j < mesh.numcells; ++j) rows.addcell({});
  for (int k = 0; k < mesh.numfaces; ++k) {
    const double *from = &mesh.nodecoord[2 * mesh.facenodeidx[2 * k]],
                 *to = &mesh.nodecoord[2 * mesh.facenodeidx[2 * k + 1]];
    std::vector<double> heights;
    for (double share = 0.5 / parts; share < 1; share += 1.0 / parts) {
      const double x = from[0] + share * (to[0] - from[0]), y = from[1] + share * (to[1] - from[1]);
      heights.push_back(std::max(ground(x, y), onfaces(x, y)));
    }
    std::vector<tables::facerow> table;
    for (const double level : levelsfrom(heights)) {
      const auto [mean, wet] = waterabove(heights, level);
      const double length = mesh.facelength[k];
      table.push_back({level, mean * length, std::max(wet, 1.0 / parts) * length, roughness});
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
    const field ground = [&](double x, double y) { return river.ground(x, y); };
    const region made = make(solvercontrol::diffusionwave, {.mesh = mesh}, tablesof(mesh, ground));
    normaldepth(*made, edge(*made, columns * size), river.slope * square(river.east));
    const double speed = 1.486 / roughness * std::pow(river.depth, 2.0 / 3) * std::sqrt(river.slope);
    regions::inflow(*made, columns + 1, speed * river.depth * width);
    regions::step(*made, 0.3 * size / speed, 400);
    double held = 0, right = 0;
    for (int j = 1; j <= made->geom2d.gridgeom.mi; ++j) {
      const double x = mesh.cellcoord[2 * j - 2], y = mesh.cellcoord[2 * j - 1];
      if (river.along(x, y) < 5 * size || river.along(x, y) > 12 * size) continue;
      held += solverengine::getcellvolume(made->solver, j);
      right += waterabove(groundaround(ground, x, y), 0).second * size * size * river.depth;
    }
    EXPECT_NEAR(held / right, 1, 0.15) << river.angle << ", " << river.slope;
  }
}

// It winds within its cells, which makes its way longer and less steep, and their faces cut it askew.
TEST(River, RunsAtNormalDepthWhereItWinds)
{
  constexpr int columns = 16;
  constexpr double slope = 0.01, floor = 20, depth = 1, swing = 27, wave = 137; // ft
  const auto steepness = [](double x) { return 2 * M_PI * swing / wave * std::cos(2 * M_PI * x / wave); };
  const field ground = [&](double x, double y) {
    const double aside = std::abs(y - size / 2 - swing * std::sin(2 * M_PI * x / wave));
    return -slope * x + (aside < floor / 2 * std::hypot(1, steepness(x)) ? 0 : 20);
  };
  double way = 0; // through a foot of valley
  for (int x = 0; x < wave; ++x) way += std::hypot(1, steepness(x)) / wave;
  const meshes::hostarrays mesh = meshes::rectangle(columns, 1, size, size);
  const region made = make(solvercontrol::diffusionwave, {.mesh = mesh}, tablesof(mesh, ground));
  normaldepth(*made, edge(*made, columns * size), slope);
  const double speed = 1.486 / roughness * std::pow(depth, 2.0 / 3) * std::sqrt(slope / way);
  regions::inflow(*made, 1, speed * depth * floor);
  regions::step(*made, 5, 1000);
  double held = 0;
  for (int j = 3; j <= columns - 2; ++j) held += solverengine::getcellvolume(made->solver, j);
  EXPECT_NEAR(held / ((columns - 4) * size * way * floor * depth), 1, 0.1);
}

// A level road lies on the faces at one place, across a hillside or the floor of a valley.
TEST(River, StandsBehindARoadUntilItRunsOverAsOverAWeir)
{
  const struct {
    double slope, floor, height, flow; // ft; ft3/s
    int cells; // before the road; where it is one, the flow comes through its boundary
  } cases[] = {{0.05, size, 12, 300, 4}, {0.05, size, 12, 30, 4},  {0.05, size, 2, 300, 4},
               {0.05, size, 2, 300, 1},  {0.05, width, 4, 120, 4}, {0.02, width, 2, 120, 4},
               {0.02, width, 10, 12, 4}};
  constexpr int columns = 7;
  constexpr double sides = 0.2, grav = 32.174;
  const meshes::hostarrays mesh = meshes::rectangle(columns, 1, size, size);
  for (const auto& [slope, floor, height, flow, cells] : cases) {
    const double place = cells * size, top = height - slope * place;
    const field ground = [&](double x, double y) {
      return -slope * x + sides * std::max(std::abs(y - size / 2) - floor / 2, 0.0);
    };
    const field road = [&](double x, double) { return x == place ? top : -1e30; };
    const region made = make(solvercontrol::diffusionwave, {.mesh = mesh}, tablesof(mesh, ground, road));
    normaldepth(*made, edge(*made, columns * size), slope);
    if (cells == 1)
      letin(*made, edge(*made, 0), flow);
    else
      regions::inflow(*made, 1, flow);
    regions::step(*made, 10, 3000);
    const double crest = std::min(floor + 2 * height / sides, size);
    const double head = 1.5 * std::cbrt(square(flow / crest) / grav);
    EXPECT_NEAR(made->solver.cellh(cells) - top, head, 0.07 * head)
        << slope << ", " << height << " ft, " << flow << " ft3/s";
  }
}

// The sides of its cells are cut in three, so that the river runs through the middle ones, and out by the
// last.
TEST(River, RunsAtNormalDepthBetweenBanksOnNodes)
{
  constexpr int columns = 8;
  constexpr double depth = 1.5;
  std::vector<double> points = meshes::gridpoints(columns, 1, size, size);
  const int added = int(points.size() / 2);
  std::vector<meshes::polygon> cells;
  for (int i = 0; i <= columns; ++i) {
    const int above = i + columns + 1, low = added + 2 * i;
    points.insert(points.end(), {i * size, (size - width) / 2, i * size, (size + width) / 2});
    if (i < columns) cells.push_back({i, i + 1, low + 2, low + 3, above + 1, above, low + 1, low});
  }
  const meshes::hostarrays mesh = meshes::frompolygons(points, cells);
  for (const double slope : {0.002, 0.01, 0.04}) {
    const field ground = [&](double x, double y) {
      return -slope * x + (std::abs(y - size / 2) < width / 2 ? 0 : 20);
    };
    const region made = make(solvercontrol::diffusionwave, {.mesh = mesh}, tablesof(mesh, ground));
    normaldepth(*made, edge(*made, columns * size, size / 2 - 1, size / 2 + 1), slope);
    const double speed = 1.486 / roughness * std::pow(depth, 2.0 / 3) * std::sqrt(slope);
    regions::inflow(*made, 1, speed * depth * width);
    regions::step(*made, 0.3 * size / speed, 300);
    for (const int j : {columns / 2, columns})
      EXPECT_NEAR(solverengine::getcellvolume(made->solver, j), size * width * depth,
                  0.05 * size * width * depth)
          << slope << ", cell " << j;
  }
}

// Its floor is level, or falls by a hair from cell to cell, as rounding brings it.
TEST(River, FillsItsCanalAlsoWhereTheBedFallsByAHair)
{
  constexpr int columns = 10;
  const meshes::hostarrays mesh = meshes::rectangle(columns, 1, size, size);
  double falls[2];
  for (const int i : {0, 1}) {
    const field ground = [&](double x, double y) {
      const double aside = std::abs(y - size / 2);
      return -1e-9 * i * std::floor(x / size) + (aside < 10 ? 0.02 * aside : 20);
    };
    const region made =
        make(solvercontrol::diffusionwave, {.mesh = mesh, .level = everywhere(6)}, tablesof(mesh, ground));
    hydraulicsetup::sethydraulicsextbdryh(made->setup, edge(*made, columns * size));
    made->setup.cellextbdryhval.fill(6);
    regions::inflow(*made, 1, 200);
    regions::step(*made, 60, 300);
    falls[i] = made->solver.cellh(1) - made->solver.cellh(columns);
  }
  EXPECT_NEAR(falls[1], falls[0], 0.01 * falls[0]);
}

// Also where they are low beside the fall of the ground within a cell.
TEST(River, StaysBetweenTheCurbsOfASteepStreet)
{
  constexpr int columns = 10;
  constexpr double slope = 0.05;
  const meshes::hostarrays mesh = meshes::rectangle(columns, 1, size, size);
  const auto held = [&](double curb) {
    const field ground = [&](double x, double y) {
      return -slope * x + (std::abs(y - size / 2) < 30 ? 0 : curb);
    };
    const region made = make(solvercontrol::diffusionwave, {.mesh = mesh}, tablesof(mesh, ground));
    normaldepth(*made, edge(*made, columns * size), slope);
    regions::inflow(*made, 1, 1);
    regions::step(*made, 10, 720);
    return solverengine::getvolume(made->solver);
  };
  EXPECT_NEAR(held(0.5), held(5), 0.02 * held(5));
}

// Its heights come from a raster whose pixels reach over the edges of the cells.
TEST(River, GathersFromAHillsideOfPixelsAsFromAnEvenOne)
{
  constexpr int columns = 10, rows = 6;
  const meshes::hostarrays mesh = meshes::rectangle(columns, rows, size, size);
  const field even = [](double x, double y) { return 0.003 * y - 0.03 * x; };
  double left[2];
  for (const double pixel : {0.0, 50.0}) {
    const auto nearest = [&](double at) { return pixel * (std::floor((at + 2) / pixel) + 0.5); };
    const field ground = [&](double x, double y) {
      return pixel > 0 ? even(nearest(x), nearest(y)) : even(x, y);
    };
    const region made = make(solvercontrol::diffusionwave, {.mesh = mesh}, tablesof(mesh, ground));
    normaldepth(*made, edge(*made, columns * size), 0.03);
    for (int j = 1; j <= columns * rows; ++j) regions::inflow(*made, j, size * size * 2 / 43200);
    regions::step(*made, 20, 60);
    left[pixel > 0] = solverengine::getvolume(made->solver);
  }
  EXPECT_NEAR(left[1], left[0], 0.1 * left[0]);
}
