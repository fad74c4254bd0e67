// Small sediment regions for tests, built and driven through the same calls as the entry points use.
#pragma once

#include "Sediment/src/Bed/SedBedSetters.h"
#include "Sediment/src/Regions/SedRegion.h"
#include "Sediment/src/Setup/SedControlSetters.h"
#include "Sediment/src/Setup/SedGrainsSetters.h"
#include "Surface/src/Registry/ModS2d.h"
#include "tests/support/Regions.h"

#include <memory>
#include <string>
#include <vector>

namespace sediment {

inline constexpr double millimetre = 1 / 304.8; // ft

struct options {
  std::vector<double> diameters = {0.25, 0.5, 1}; // mm, ascending; below 0.0625 a class is cohesive
  std::vector<double> fractions = {};             // of every layer of every cell; equal if none are given
  std::string formula = "Wu";
  int layers = 5;
  int subregions = 1; // at most, for each cell
};

inline surface::View1<const double> view(const std::vector<double>& values)
{
  return {values.data(), int(values.size())};
}

// Classes of quartz with the usual dry weights.
inline void definegrains(surface::sedgrainstype& grains, std::vector<double> diameters)
{
  using namespace surface::sedgrainsmodule;
  for (double& diameter : diameters) diameter *= millimetre;
  initsedgrains(grains, int(diameters.size()));
  setsedgrainsdiameterall(grains, view(diameters));
  setsedgrainsspecificgravityconst(grains, 2.65);
  checksedgrains(grains);
}

// The total load over a bed that sorts but doesn't move, with an active layer of 0.2 ft.
inline void choosemethods(surface::sedcontroltype& control, const std::string& formula)
{
  using namespace surface::sedcontrolmodule;
  setsedcontroldepthchangeconccorr(control, false);
  setsedcontrolupdatebedgradation(control, true);
  setsedcontrolbedsortingmethodname(control, "ACTIVE_LAYER");
  setsedcontrolactivelayerthicknessconst(control, 0.2);
  setsedcontroltranpottotwetmethodname(control, formula);
  setsedcontrolroughtotalmethodname(control, "FLOW");
}

// One outer iteration, and a few of the linear solver.
inline void choosesolver(surface::sedcontroltype& control, int cells)
{
  using namespace surface::sedcontrolmodule;
  setsedcontrolminouteriterations(control, 1);
  setsedcontrolmaxouteriterations(control, 1);
  setsedcontrolouterconccormaxabstol(control, control.tolconccormaxabs);
  setsedcontrolouterconccorrmstol(control, control.tolconccorrms);
  surface::mod_s2d::chooselinearsolver(control, cells);
}

// The host's bed, with one mixture everywhere.
inline void laybed(surface::sedbedtype& bed, const surface::sedgrainstype& grains,
                   std::vector<double> fractions)
{
  if (fractions.empty()) fractions.assign(grains.numgrains, 1.0 / grains.numgrains);
  surface::sedbedmodule::setsedbedfractionsconst(bed, view(fractions));
  surface::mod_s2d::laybed(bed, view(fractions), grains);
}

// All that the host does before the check, to records that the caller keeps.
inline void initialise(surface::sedregiontype& region, surface::sedsizetype& size,
                       surface::sedgrainstype& grains, surface::solverregiontype& flow,
                       const options& given = {})
{
  const int cells = flow.geom2d.gridgeom.mi;
  surface::sedsizemodule::initsedsize(size, flow.idx, flow.name, flow.geom2d, grains.numgrains,
                                      surface::Array1<int>(cells, given.layers),
                                      surface::Array1<int>(cells, given.subregions));
  choosemethods(region.sedcontrol, given.formula);
  surface::sedregionmodule::initsedregion(region, flow.idx, size, grains, flow);
  choosesolver(region.sedcontrol, cells);
  laybed(region.sedengine.sedbed, grains, given.fractions);
}

// A subbasin with all that its sediment points to.
struct basin {
  std::unique_ptr<surface::solverregiontype> flow;
  surface::sedgrainstype grains;
  surface::sedsizetype size;
  surface::sedregiontype region;

  surface::sedcontroltype& control = region.sedcontrol;
  surface::sedsetuptype& setup = region.sedsetup;
  surface::sedconvtype& conv = region.sedconv;
  surface::sedenginetype& engine = region.sedengine;
  surface::sedbedtype& bed = engine.sedbed;
  surface::sedbathytype& bathy = engine.sedbathy;
  surface::sedcoeffdatatype& coeff = engine.sedcoeffdata;
};

// Initialised but not checked: settings and bed can still be changed.
inline std::unique_ptr<basin> build(std::unique_ptr<surface::solverregiontype> flow,
                                    const options& given = {})
{
  auto built = std::make_unique<basin>();
  built->flow = std::move(flow);
  definegrains(built->grains, given.diameters);
  initialise(built->region, built->size, built->grains, *built->flow, given);
  return built;
}

// Closes the set-up. Boundaries that are open to the flow by now bring in what it can carry.
inline void check(basin& subbasin)
{
  subbasin.control.calcsed = true;
  surface::sedregionmodule::checksedregion(subbasin.region);
}

inline std::unique_ptr<basin> checked(std::unique_ptr<surface::solverregiontype> flow,
                                      const options& given = {})
{
  auto built = build(std::move(flow), given);
  check(*built);
  return built;
}

// A step of the flow alone, after which all is ready for that of the sediment.
inline void stepflow(basin& subbasin, double dt)
{
  surface::solverregiontype& flow = *subbasin.flow;
  surface::solvercontrol::initsolvercontroldt(flow.control, dt);
  surface::solverregion2d::solveregion(flow);
  surface::solverengine::postprocessforsediment(flow.solver, flow.control, flow.setup);
  surface::solvercontrol::initsolvercontrolinittype(flow.control, surface::solvercontrol::nextstep);
  surface::sedcontrolmodule::setsedcontroltimestep(subbasin.control, dt);
}

// Time steps of dt seconds, of flow and sediment.
inline void step(basin& subbasin, double dt, int steps = 1)
{
  for (int i = 1; i <= steps; ++i) {
    stepflow(subbasin, dt);
    surface::sedregionmodule::solvesedregion(subbasin.region);
    surface::sedcontrolmodule::setsedcontrolinittype(subbasin.control, surface::transportcontrol::nextstep);
  }
}

} // namespace sediment
