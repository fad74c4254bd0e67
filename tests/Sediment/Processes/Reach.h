// Three cells in a row whose water and flow a test sets by hand. The middle one is looked at.
#pragma once

#include "Sediment/src/Processes/SedCoeffDataStep.h"
#include "tests/support/Sediment.h"

namespace reaches {

using namespace surface;

inline constexpr int cell = 2;

struct recipe {
  std::vector<double> limits; // of the classes, mm
  std::vector<double> fractions = {};
  std::string formula = "WU";
  int subregions = 1;
  double rise = 0; // of the bed along the flow
};

// One class with this diameter in mm.
inline recipe uniform(double diameter) { return {{diameter / 2, diameter * 2}}; }

// Silt, two sands and gravel: D50 is 0.8408964 mm, D65 1.834008 mm.
inline recipe mixture(const std::string& formula, int subregions = 1)
{
  return {{0.016, 0.0625, 0.5, 4, 32}, {0.1, 0.3, 0.4, 0.2}, formula, subregions};
}
inline constexpr sedflow river{
    .depth = 4, .hydrad = 3.6, .vel = 5, .sheartotal = 0.4, .shearskin = 0.2, .manningtotal = 0.02};

// Cells of 10 by 10 ft whose tables have rows for three sub-regions.
inline std::unique_ptr<solverregiontype> terraces(double rise)
{
  const meshes::hostarrays mesh = meshes::rectangle(3, 1, 10, 10);
  const std::vector<double> beds{0, 10 * rise, 20 * rise};
  tables::hostarrays rows = tables::flat(mesh, beds);
  rows.setcells(beds, {{0, 0}, {1, 30}, {2, 70}, {3, 130}, {4, 210}, {5, 310}});
  auto flow = std::make_unique<solverregiontype>();
  regions::build(*flow, mesh, rows);
  return flow;
}

struct reach : sediment::basin {
  sedhydrotype& hydro = coeff.sedhydro;
  double grav = 32.17404855643044;
  Array1<double> density{1.94}, viscosity{1.1e-5}, temperature{60};
  Array1<double> volume{1, 1, 1}, depth{0, 0, 0}, radius{0, 0, 0}, areawet{100, 100, 100};

  // Settings and bed can be changed until the check.
  explicit reach(recipe given)
  {
    using namespace sedgrainsmodule;
    flow = terraces(given.rise);
    for (double& limit : given.limits) limit *= sediment::millimetre;
    initsedgrains(grains, int(given.limits.size()) - 1);
    setsedgrainsdiameterlimitsall(grains, sediment::view(given.limits));
    setsedgrainsspecificgravityconst(grains, 2.65);
    checksedgrains(grains);
    sediment::initialise(
        region, size, grains, *flow,
        {.fractions = given.fractions, .formula = given.formula, .subregions = given.subregions});
    control.grav = &grav;
    hydro.waterdensity = density;
    hydro.waterkinvisc = viscosity;
    hydro.watertemp = temperature;
    hydro.cellvolstate = volume;
    hydro.celldepth = depth;
    hydro.cellhydrad = radius;
    bathy.cellareawet = areawet;
  }

  void check()
  {
    sediment::check(*this);
    wet(1);
  }

  // So many sub-regions of the middle cell share its wet area equally.
  void wet(int subregions)
  {
    const sedbathycelltype terrain = bathy.cells(cell);
    terrain.numsubregionswet = subregions;
    for (int s = 1; s <= terrain.numsubregions; ++s) {
      terrain.subcellfracwet(s) = s <= subregions;
      terrain.subcelldiffareawet(s) = s <= subregions ? areawet(cell) / subregions : 0;
    }
  }

  void setactivelayer(int s, const std::vector<double>& fractions)
  {
    std::ranges::copy(fractions, bed.cells(cell).subregions(s).fracgrain.column(1).begin());
  }

  // In all cells, along the row.
  void set(const sedflow& given)
  {
    depth.fill(given.depth);
    radius.fill(given.hydrad);
    hydro.cellvx.fill(given.vel);
    hydro.cellvm.fill(given.vel);
    hydro.cellbedsheartotal.fill(given.sheartotal);
    hydro.cellbedshearskin.fill(given.shearskin);
    hydro.cellmanningtotal.fill(given.manningtotal);
    hydro.uptodatecellunitflow = false;
  }

  void set(int s, const sedflow& given)
  {
    const sedhydrocelltype own = hydro.cells(cell);
    own.subcelldepth(s) = given.depth;
    own.subcellvel(s) = given.vel;
    own.subcellsheartotal(s) = given.sheartotal;
    own.subcellshearskin(s) = given.shearskin;
  }

  // The thresholds, from the flow as it was set.
  void update()
  {
    sedcoeffdatamodule::computesedcoeffdataactive(coeff);
    sedcoeffdatamodule::updatesedcoeffdata(coeff, grains, control, setup);
  }

  // All coefficients of a step. Those before the shear see the flow as it was set; after them it is at rest.
  void preprocess() { sedcoeffdatamodule::preprocesssedcoeffdata(coeff, grains, control, setup); }

  sedcoeffdatacelltype values() const { return coeff.cells(cell); }
};

} // namespace reaches

#define EXPECT_CLOSE(value, expected) EXPECT_NEAR(value, expected, 1e-6 * std::abs(expected))
