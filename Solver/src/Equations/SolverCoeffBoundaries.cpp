#include "Solver/src/Equations/SolverCoeffBoundaries.h"

#include "Common/src/Numbers.h"
#include "LinearAlgebra/src/Matrices/MatricesProducts.h"

#include <algorithm>
#include <cmath>

namespace surface::solvercoeff {

namespace {

// The rate of an outlet that lets nothing out, for 0 stands for all that is asked for.
constexpr double shutrate = 1.0e-100;

// Half way between the start of the step and now. Like the flow of an outlet, it counts the rising part of a
// split table, which is more than the cell holds.
double midstepvolume(const bathstatetype& state, View1<const double> cellinivol, int j)
{
  const double falling = state.bathy->hasbathcellsnp ? state.cellvolnstate(j) : 0;
  return 0.5 * (cellinivol(j) + falling + state.cellvolstate(j));
}

} // namespace

double uniformflow(const coeffdatatype& coeffdata, int b, double slope)
{
  const bathstatetype& state = coeffdata.facebathstate;
  const int k = coeffdata.facefrombdrycell(b);
  const bool flows = iswet(state, k) && std::abs(slope) > 1.0e-10;
  const double flow =
      flows ? std::sqrt(std::abs(slope)) * gridbathstate::getfaceconveyancestate(state, k) : 0;
  return outletflow(coeffdata, b, flows && slope > 0 ? -flow : flow);
}

void subtractgivenflows(const coeffdatatype& coeffdata, View1<double> rhs, const solvercontroltype& control,
                        const hydraulicsetuptype& setup, bool useprt, const gridprtgeomtype* prtgrid)
{
  const auto issolved = [&](int j) { return !useprt || iscellinpartialgrid(prtgrid, j); };
  eachgivenflow(coeffdata, setup, [&](int b, double flow) {
    if (coeffdata.outletrate(b) == 0 && issolved(b)) rhs(innercell(coeffdata, b)) -= control.dt * flow;
  });
  eachinnerflow(setup, [&](int j, double flow) {
    if (j <= coeffdata.gridgeom->mi && issolved(j)) rhs(j) -= control.dt * flow;
  });
}

void setoutletbeds(coeffdatatype& coeffdata, const hydraulicsetuptype& setup)
{
  const gridgeomtype& gridgeom = *coeffdata.gridgeom;
  bathymetry& bathy = *coeffdata.facebathstate.bathy;
  bathy.cellfall.view().part(gridgeom.mi + 1, gridgeom.m).fill(0);
  eachgivenslope(setup, [&](int b, double slope) {
    gridbathymetry::setoutletbed(bathy, gridgeom, slope, coeffdata.facefrombdrycell(b));
  });
}

void updateoutletrates(coeffdatatype& coeffdata, const solvercontroltype& control,
                       const hydraulicsetuptype& setup, View1<const double> cellinivol)
{
  const bool atmidstep = !cellinivol.empty();
  const gridgeomtype& gridgeom = *coeffdata.gridgeom;
  const bathstatetype &state = coeffdata.facebathstate, &cellstate = *coeffdata.cellbathstate;
  Array1<double>& rate = coeffdata.outletrate;
  rate.view().part(gridgeom.mi + 1, gridgeom.m).fill(0);
  // An inner cell adds up what its outlets ask for.
  eachgivenflow(coeffdata, setup, [&](int b, double) { rate(innercell(coeffdata, b)) = 0; });
  eachgivenflow(coeffdata, setup,
                [&](int b, double flow) { rate(innercell(coeffdata, b)) += atleast(flow, 0.0); });
  // An edge below the bottom of its cell has a flow even when the cell is empty, and Newton's method founders
  // on a rate without bound. So a cell counts as holding at least a share of the step's flow, or a film.
  constexpr double leastshare = 1.0e-3, film = 0.01; // ft
  const auto follow = [&](int b, double asked, double passing) {
    const int j = innercell(coeffdata, b);
    const double held = atmidstep ? cellinivol(j) : gridbathstate::cellvolume(cellstate, j);
    if (!(asked > 0 && control.dt * rate(j) > held)) return;
    const double volume = atmidstep ? midstepvolume(cellstate, cellinivol, j) : cellstate.cellvolstate(j);
    const double least = std::min(leastshare * control.dt * passing, film * gridgeom.cellbatha(j));
    rate(b) = atleast(passing / std::max({volume, least, 1.0e-10}), shutrate);
  };
  eachuniformflow(coeffdata, setup, [&](int b, double flow) { follow(b, flow, flow); });
  // Whatever is asked for, no more than the critical flow passes an edge.
  eachaskedflow(setup, [&](int b, double flow) {
    const int k = coeffdata.facefrombdrycell(b);
    const double critical = state.faceareastate(k) * std::sqrt(control.grav * state.facehydradstate(k));
    follow(b, flow, std::min(flow, critical));
  });
}

void addoutletstorage(const coeffdatatype& coeffdata, const solvercontroltype& control,
                      const hydraulicsetuptype& setup, dmatrix& coeffnewton, View1<double> rhsnewton,
                      const gridprtgeomtype* prtgrid)
{
  const bathstatetype& state = *coeffdata.cellbathstate;
  eachgivenflow(coeffdata, setup, [&](int b, double flow) {
    const int j = innercell(coeffdata, b), row = prtgrid ? prtgrid->prtcellfromcell(j) : j;
    const double rate = coeffdata.outletrate(b);
    if (rate == 0 || row < 1 || !(flow > 0)) return;
    rhsnewton(row) -= control.dt * flow;
    matrices::addtodiagentry(coeffnewton, row, control.dt * rate * state.cellareastate(j));
  });
}

double cellsupply(const dmatrix& coeff, bool isupper, View1<const double> rhs, View1<const double> cellhrise,
                  int j)
{
  return rhs(j) - (isupper ? matrices::symmetricrows<double>(coeff).times(cellhrise, j)
                           : matrices::rowsof<double>(coeff).times(cellhrise, j));
}

void boundoutletrates(coeffdatatype& coeffdata, const solvercontroltype& control,
                      const hydraulicsetuptype& setup, const dmatrix& coeff, bool isupper,
                      View1<const double> rhs, View1<const double> cellhrise, const gridprtgeomtype* prtgrid)
{
  Array1<double>& rate = coeffdata.outletrate;
  const auto eachlimited = [&](const auto& work) {
    eachgivenflow(coeffdata, setup, [&](int b, double flow) {
      const int j = innercell(coeffdata, b);
      if (rate(b) != 0 && iscellinpartialgrid(prtgrid, j)) work(b, j, flow);
    });
  };
  // An inner cell adds up what its outlets take, ft3.
  eachlimited([&](int, int j, double) { rate(j) = 0; });
  eachlimited([&](int, int j, double flow) { rate(j) += control.dt * flow; });
  eachlimited([&](int b, int j, double) {
    const double supply = cellsupply(coeff, isupper, rhs, cellhrise, j);
    if (!(rate(j) > atleast(supply, 0.0))) return;
    const double left = gridbathstate::cellvolume(*coeffdata.cellbathstate, j);
    rate(b) = atleast(rate(b) * (supply - left) / rate(j), shutrate);
  });
}

} // namespace surface::solvercoeff
