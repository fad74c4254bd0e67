// Thin water on hillsides, beside the kinematic wave.
#include "tests/support/Flows.h"

#include <gtest/gtest.h>

using namespace flows;

namespace {

constexpr double side = 1000, size = 50, roughness = 0.1; // ft; Manning's n
constexpr double inchperhour = 1.0 / 12 / 3600;

// An even slope, which falls east by eastward and north by northward.
struct hillside {
  double eastward, northward;
  double bed(double x, double y) const { return eastward * (side - x) + northward * (side - y); }
};

// How much water stands on the ground below a level, per area, when the ground rises evenly along one edge by
// rise and along the other by more.
double meandepth(double level, double rise, double more)
{
  const auto cube = [](double x) { return x > 0 ? x * x * x : 0; };
  const auto square = [](double x) { return x > 0 ? x * x : 0; };
  if (rise > more) std::swap(rise, more);
  if (more == 0) return std::max(level, 0.0);
  if (rise == 0) return (square(level) - square(level - more)) / (2 * more);
  return (cube(level) - cube(level - rise) - cube(level - more) + cube(level - rise - more)) /
         (6 * rise * more);
}

// Tables that follow the ground, for squares in rows, and go on for some feet above it.
tables::hostarrays slopingtables(const meshes::hostarrays& mesh, const hillside& hill)
{
  tables::hostarrays rows;
  const double east = hill.eastward * size, north = hill.northward * size;
  constexpr int parts = 40;
  constexpr double height = 9.96; // so that the top rounds another way than the ground
  for (int j = 0; j < mesh.numcellsint; ++j) {
    const double low = hill.bed(mesh.cellcoord[2 * j], mesh.cellcoord[2 * j + 1]) - (east + north) / 2;
    std::vector<tables::cellrow> table;
    for (int i = 0; i <= parts; ++i) {
      const double level = (east + north) * i * i / (parts * parts);
      table.push_back({low + level, size * size * meandepth(level, east, north)});
    }
    const tables::cellrow top = table.back();
    table.push_back({top[0] + height, top[1] + size * size * height});
    rows.addcell(table);
  }
  for (int j = mesh.numcellsint; j < mesh.numcells; ++j) rows.addcell({});
  for (int k = 0; k < mesh.numfaces; ++k) {
    const double *a = &mesh.nodecoord[2 * mesh.facenodeidx[2 * k]],
                 *b = &mesh.nodecoord[2 * mesh.facenodeidx[2 * k + 1]];
    const double from = hill.bed(a[0], a[1]), to = hill.bed(b[0], b[1]), rise = std::abs(to - from);
    std::vector<tables::facerow> table;
    for (int i = 0; i <= parts; ++i) {
      const double level = std::max(rise, 1.0) * i * i / (parts * parts);
      const double wet = rise > 0 ? std::min(level / rise, 1.0) : 1;
      table.push_back({std::min(from, to) + level, size * meandepth(level, 0, rise), size * wet, roughness});
    }
    const tables::facerow top = table.back();
    table.push_back({top[0] + height, top[1] + size * height, size, roughness});
    rows.addface(table);
  }
  return rows;
}

using rewriting = std::function<void(meshes::hostarrays& mesh, tables::hostarrays& rows)>;

region make(const hillside& hill, bool issloping, const rewriting& rewrite = {})
{
  meshes::hostarrays mesh = meshes::rectangle(int(side / size), int(side / size), size, size);
  tables::hostarrays rows = slopingtables(mesh, hill);
  if (rewrite) rewrite(mesh, rows);
  const basin given{
      .mesh = mesh, .bed = [&](double x, double y) { return hill.bed(x, y); }, .manning = roughness};
  const int set = solvercontrol::diffusionwave;
  region made = issloping ? flows::make(set, given, rows) : flows::make(set, given);
  const gridgeomtype& gridgeom = made->geom2d.gridgeom;
  Array1<int> low;
  Array1<double> slopes;
  for (int b = gridgeom.mi + 1; b <= gridgeom.m; ++b) {
    const double slope = gridgeom.cellx(b) == side   ? hill.eastward
                         : gridgeom.celly(b) == side ? hill.northward
                                                     : 0;
    if (slope == 0) continue;
    low.resize(low.size() + 1, b);
    slopes.resize(slopes.size() + 1, -slope);
  }
  hydraulicsetup::sethydraulicsextbdryfgrad(made->setup, low);
  made->setup.cellextbdryfgradval = slopes;
  return made;
}

void roundlevels(tables::hostarrays& rows, double unit)
{
  for (std::size_t i = 0; i < rows.cellvolelevval.size(); i += 2)
    rows.cellvolelevval[i] = unit * std::round(rows.cellvolelevval[i] / unit);
  for (std::size_t i = 0; i < rows.faceareaelevval.size(); i += 4)
    rows.faceareaelevval[i] = unit * std::round(rows.faceareaelevval[i] / unit);
}

void rain(solverregiontype& region, double rate)
{
  for (int j = 1; j <= region.geom2d.gridgeom.mi; ++j) regions::inflow(region, j, rate * size * size);
}

} // namespace

// An inch an hour until as much leaves. By Manning's formula the sheet is (rate x way / alpha)^(3/5) deep,
// and its mean over the square 0.625 of that at the end of the way, or 0.481 where it runs to a corner.
TEST(Rain, LeavesAHillsideAsASheet)
{
  for (const double slope : {0.05, 0.5})
    for (const bool isaskew : {false, true})
      for (const bool issloping : {false, true}) {
        const double part = isaskew ? slope / std::sqrt(2.0) : 0;
        const region hill = make({isaskew ? part : slope, part}, issloping);
        rain(*hill, inchperhour);
        regions::step(*hill, 20, 360);
        const double alpha = 1.486 * std::sqrt(slope) / roughness,
                     way = isaskew ? std::sqrt(2.0) * side : side;
        const double right = (isaskew ? 0.481 : 0.625) * std::pow(inchperhour * way / alpha, 0.6);
        EXPECT_NEAR(solverengine::getvolume(hill->solver) / (side * side), right, 0.15 * right)
            << slope << (isaskew ? " askew" : "") << (issloping ? ", sloping cells" : ", level cells");
      }
}

// Other programs round, and measure areas and lengths on pixels.
TEST(Rain, RunsOffWhoeverWritesTheTables)
{
  const struct {
    const char* what;
    rewriting rewrite;
  } cases[] = {
      {"levels in tenths of a foot", [](auto&, auto& rows) { roundlevels(rows, 0.1); }},
      {"levels in hundredths", [](auto&, auto& rows) { roundlevels(rows, 0.01); }},
      {"cells 3 % smaller than in their tables",
       [](auto& mesh, auto&) {
         for (double& area : mesh.cellbatha) area *= 0.97;
       }},
      {"cells 3 % larger",
       [](auto& mesh, auto&) {
         for (double& area : mesh.cellbatha) area *= 1.03;
       }},
      {"faces 5 % longer",
       [](auto&, auto& rows) {
         for (std::size_t i = 0; i < rows.faceareaelevval.size(); i += 4)
           for (const int column : {1, 2}) rows.faceareaelevval[i + column] *= 0.95;
       }},
  };
  for (const hillside& hill : {hillside{0.0211, 0}, hillside{0.0211, 0.0133}}) {
    const auto held = [&](const rewriting& rewrite) {
      const region made = make(hill, true, rewrite);
      rain(*made, inchperhour);
      regions::step(*made, 20, 360);
      return solverengine::getvolume(made->solver);
    };
    const double right = held({});
    for (const auto& [what, rewrite] : cases) EXPECT_NEAR(held(rewrite), right, 0.04 * right) << what;
  }
}

// A brook runs east down a valley that is as wide as its cells, and whose sides rise from their middle. It
// has the normal depth all the way, 2 A^(8/3) beneath P^(2/3): what the cells hold tells it.
TEST(Rain, GathersInABrookOfNormalDepth)
{
  constexpr int columns = 20, parts = 60;
  const struct {
    double slope, sides, inflow;
  } cases[] = {{0.02, 0.2, 3}, {0.1, 0.2, 3}, {0.005, 0.05, 1}, {0.002, 0.5, 20}};
  const meshes::hostarrays mesh = meshes::rectangle(columns, 1, size, size);
  for (const auto& [slope, sides, inflow] : cases) {
    const double fall = slope * size, rise = sides * size / 2;
    std::vector<double> beds;
    for (int j = 0; j < columns; ++j) beds.push_back(-fall * (j + 1));
    std::vector<tables::cellrow> cell;
    for (int i = 0; i <= parts; ++i) {
      const double level = (fall + rise) * i * i / (parts * parts);
      cell.push_back({level, size * size * meandepth(level, fall, rise)});
    }
    tables::hostarrays rows = tables::flat(mesh, beds);
    rows.setcells(beds, cell);
    rows.faceareaelevinfo.clear();
    rows.faceareaelevval.clear();
    for (int k = 0; k < mesh.numfaces; ++k) {
      std::vector<tables::facerow> face;
      const double x = mesh.nodecoord[2 * mesh.facenodeidx[2 * k]];
      for (int i = 0; i <= parts; ++i) {
        const double level = rise * i * i / (parts * parts);
        face.push_back({level - slope * x, size * meandepth(level, 0, rise), size * level / rise, roughness});
      }
      rows.addface(face);
    }
    const auto valley = std::make_unique<solverregiontype>();
    regions::build(*valley, mesh, rows);
    hydraulicsetup::sethydraulicsextbdryfgrad(
        valley->setup, Array1<int>{regions::edgecell(*valley, columns * size, size / 2)});
    valley->setup.cellextbdryfgradval.fill(-slope);
    regions::inflow(*valley, 1, inflow);
    regions::step(*valley, 10, 1500);
    const double alpha = 1.486 * std::sqrt(slope) / roughness;
    const double depth = std::pow(inflow * sides * std::cbrt(4) / alpha, 0.375),
                 right = depth * depth / sides;
    EXPECT_NEAR(solverengine::getvolume(valley->solver) / side, right, 0.25 * right) << slope;
  }
}

// A flood that comes down one side of a hill spreads over the rest no faster when that is wet from rain.
TEST(Rain, MakesNoFloodRace)
{
  const auto fastestflood = [](bool iswet) {
    const region hill = make({0.1, 0}, true);
    if (iswet) {
      rain(*hill, inchperhour);
      regions::step(*hill, 20, 180);
      rain(*hill, 0);
    }
    for (int j = 1; j <= int(side / size); ++j) regions::inflow(*hill, j, 25);
    double speed = 0;
    for (int i = 1; i <= 30; ++i) {
      regions::step(*hill, 10);
      solverengine::postprocessfacevel(hill->solver, hill->control, hill->setup);
      speed = std::max(speed, fastest(*hill));
    }
    return speed;
  };
  const double dry = fastestflood(false);
  EXPECT_NEAR(fastestflood(true), dry, 0.3 * dry);
}
