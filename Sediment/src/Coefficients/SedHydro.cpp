#include "Sediment/src/Coefficients/SedHydro.h"

#include "Common/src/Factors.h"
#include "Common/src/Loops.h"
#include "Common/src/Refresh.h"
#include "Friction/src/FrictionLibraryConversions.h"
#include "Sediment/src/Setup/SedControl.h"
#include "Solver/src/Operators/CellInterp.h"
#include "Solver/src/Setup/Geometry2d.h"

#include <cmath>

namespace surface::sedhydromodule {

namespace {

constexpr double initialmanningtotal = 0.02 * manningtofeet;
constexpr double initialmanningskin = 0.016 * manningtofeet;

// Thinner water counts as this deep where a velocity is formed, ft.
constexpr double leastdepth = 0.02;
// What dry sides count at the least: two wet sides that are nearly parallel tell little of the velocity along
// them.
constexpr double leastwallshare = 1e-3;
constexpr double largestdrag = 0.1;

void numberoutputpositions(sedhydrotype& sedhydro, View1<const int> cellmaxsedsubregions)
{
  int taken = 0;
  for (int j = 1; j <= sedhydro.numcellsint; ++j) {
    const subregionrange own(sedhydro.subregionstart, j);
    for (int s = 1; s <= own.count; ++s) own.of(sedhydro.idx)(s) = taken + s;
    taken += std::max(own.count, cellmaxsedsubregions(j));
  }
}

void addtoperiod(sedhydrotype& sedhydro, sedcontroltype& sedcontrol)
{
  const double dtstep = sedcontrol.dtstep;
  if (sedhydro.periodcounter == 0) {
    foreachitem(sedhydro.numcellsint, [&](int j) { sedhydro.cellvoliniper(j) = sedhydro.cellinivol(j); });
    sedhydro.faceflowperavg.fill(0);
    sedhydro.faceareaperavg.fill(0);
    sedcontrol.dt = 0;
  }
  foreachitem(sedhydro.numfaces, [&](int k) {
    sedhydro.faceflowperavg(k) += sedhydro.faceflow(k) * dtstep;
    sedhydro.faceareaperavg(k) += sedhydro.facearea(k) * dtstep;
  });
  ++sedhydro.periodcounter;
  sedcontrol.dt += dtstep;
  sedhydro.periodelapsed += dtstep;
}

void closeperiod(sedhydrotype& sedhydro, double length)
{
  sedhydro.periodcounter = 0;
  if (length == 0) return;
  const double dtinv = 1 / length;
  foreachitem(sedhydro.numfaces, [&](int k) {
    sedhydro.faceflowperavg(k) *= dtinv;
    sedhydro.faceareaperavg(k) *= dtinv;
  });
}

// Fitted side by side, in one pass over the faces of a cell.
struct flowpair {
  double unitflow = 0, velocity = 0; // ft2/s, ft/s
};
flowpair operator*(double factor, flowpair a) { return {factor * a.unitflow, factor * a.velocity}; }
flowpair operator/(flowpair a, double divisor) { return {a.unitflow / divisor, a.velocity / divisor}; }
flowpair operator-(flowpair a, flowpair b) { return {a.unitflow - b.unitflow, a.velocity - b.velocity}; }
flowpair& operator+=(flowpair& a, flowpair b)
{
  return a = {a.unitflow + b.unitflow, a.velocity + b.velocity};
}
flowpair larger(flowpair a, flowpair b)
{
  return {std::max(a.unitflow, b.unitflow), std::max(a.velocity, b.velocity)};
}

// An inlet's face takes its level from the pool of its cell, unless the boundary knows at which stage the
// water comes in. So it can be too deep, or far too shallow. The water counts as no thinner than it goes on,
// and as no less than its share of that.
flowpair inletof(const sedhydrotype& sedhydro, int inlet, int j)
{
  const gridgeomtype& gridgeom = sedhydro.geom2d->gridgeom;
  flowpair onward; // the most that leaves through any side
  double leaving = 0;
  for (const int k : gridgeometry::getccwfacesaroundcell(gridgeom, j)) {
    const double outward = gridgeom.facelcell(k) == j ? 1 : -1;
    leaving += atleast(outward * sedhydro.faceflow(k), 0.0);
    onward = larger(onward, outward * flowpair{sedhydro.faceq(k), sedhydro.facevel(k)});
  }
  if (!(leaving > 0 && onward.velocity > 0)) return {};
  const double inflow = -sedhydro.faceflow(inlet), depth = sedhydro.facedepth(inlet);
  const double unitflow = depth > 0 ? inflow * depth / sedhydro.facearea(inlet) : 0;
  const flowpair own{unitflow, unitflow / std::max(depth, onward.unitflow / onward.velocity)};
  return -1 * larger(own, atmost(inflow / leaving, 1.0) * onward);
}

// Between walls the fit slows a river that turns. It is no slower than it comes in or goes out. Answers the
// length of the vector.
double lengthen(double& x, double& y, double in, double out)
{
  const double fitted = std::sqrt(x * x + y * y), least = std::min(in, out);
  if (!(fitted > 0 && least > fitted)) return fitted;
  x *= least / fitted;
  y *= least / fitted;
  return least;
}

struct flowvectors {
  flowpair x, y, size;
};

// Those of cell j, from their components normal to its sides.
flowvectors fitflow(const sedhydrotype& sedhydro, int j)
{
  const gridgeomtype& gridgeom = sedhydro.geom2d->gridgeom;
  // Where the water fills its cell, dry sides are walls, and each side counts by its length. A narrower
  // channel doesn't touch them, and its sides count by their flow area. The fourth power keeps the walls out
  // until the cell is nearly full.
  const double wetshare = atmost(sedhydro.cellareawet(j) * gridgeom.cellbathainv(j), 1.0);
  const double wallshare = atleast(square(square(wetshare)), leastwallshare);
  const double walldepth = wallshare * atleast(sedhydro.celldepth(j), leastdepth);
  const auto weightof = [&](int k) {
    return (1 - wallshare) * sedhydro.facearea(k) + walldepth * gridgeom.facelength(k);
  };
  flowpair in, out; // the most through any side
  const auto through = [&](int k) {
    const bool isinlet = gridgeom.facercell(k) > gridgeom.mi && sedhydro.faceflow(k) < 0;
    const flowpair components =
        isinlet ? inletof(sedhydro, k, j) : flowpair{sedhydro.faceq(k), sedhydro.facevel(k)};
    const double outward = gridgeom.facelcell(k) == j ? 1 : -1;
    in = larger(in, -outward * components);
    out = larger(out, outward * components);
    return components;
  };
  flowvectors flow;
  cellinterp::fitvector(gridgeom, weightof, through, flow.x, flow.y, j);
  flow.size = {lengthen(flow.x.unitflow, flow.y.unitflow, in.unitflow, out.unitflow),
               lengthen(flow.x.velocity, flow.y.velocity, in.velocity, out.velocity)};
  return flow;
}

// How the water of cell j leaves it.
struct outflowing {
  double flow = 0;     // ft3/s
  double sinking = 0;  // how far it has sunk below the cell's level, ft
  double hillside = 0; // the share that runs down a hillside and not in a valley
};
outflowing leavingof(const sedhydrotype& sedhydro, int j)
{
  const gridgeomtype& gridgeom = sedhydro.geom2d->gridgeom;
  const bathymetry& bathy = sedhydro.geom2d->bathygeom;
  double flow = 0, sinking = 0;
  double sides = 0, bed = 0; // how far the ground falls towards the water's way, and along it
  for (const int k : gridgeometry::getccwfacesaroundcell(gridgeom, j)) {
    const double outflow =
        atleast(gridgeom.facelcell(k) == j ? sedhydro.faceflow(k) : -sedhydro.faceflow(k), 0.0);
    flow += outflow;
    sinking += outflow * (sedhydro.cellh(j) - sedhydro.faceh(k));
    if (gridgeom.facercell(k) > gridgeom.mi) continue; // nobody knows the land beyond the edge
    const double through = std::abs(sedhydro.faceflow(k));
    sides += through * bathy.facefall(k) * (1 - bathy.facetilt(k));
    bed += through * std::abs(bathy.facedz(k));
  }
  if (!(flow > 0)) return {};
  // A quarter of the bed's fall makes a valley: where a creek runs between two rows of cells, their faces
  // show little of its sides. Flat ground has neither.
  return {flow, sinking / flow, 1 - clamped(4 * sides / bed, 0, 1)};
}

// Of cell j across a flow in this direction, ft. That of a square is the same at any angle.
double widthacross(const gridgeomtype& gridgeom, double x, double y, int j)
{
  double across = 0, along = 0; // twice the cell's extent
  for (const int k : gridgeometry::getccwfacesaroundcell(gridgeom, j)) {
    const double nx = gridgeom.facenormx(k), ny = gridgeom.facenormy(k), length = gridgeom.facelength(k);
    across += length * std::abs(nx * x + ny * y);
    along += length * std::abs(nx * y - ny * x);
  }
  return std::sqrt(gridgeom.cellbatha(j) * across / along);
}

// What share of the water in cell j runs as a sheet, and not as a creek. In a valley it gathers within some
// 150 ft, where a cloudburst of 4 in/h brings this much over each foot of width. Down an even hillside it
// stays a sheet for longer.
double sheetshare(const outflowing& leaving, double width)
{
  constexpr double mostinvalleys = 0.015, mostonhillsides = 0.15; // ft2/s
  const double most = mostinvalleys + leaving.hillside * (mostonhillsides - mostinvalleys);
  return square(atmost(most * width / leaving.flow, 1.0));
}

// How deep it runs through cell j: as at the faces, but deeper over a hollow. On a slope the cell's table
// holds it as a pool at the low end, which is deeper too. That counts only for a sheet, which the formulas
// for rain erode, and only if the pool is about twice as deep.
double runningdepth(const sedhydrotype& sedhydro, double mean, const flowvectors& flow, int j)
{
  const double atfaces = flow.size.velocity > 0 ? flow.size.unitflow / flow.size.velocity : 0;
  if (!(0 < atfaces && atfaces < mean)) return atleast(atfaces, mean);
  const outflowing leaving = leavingof(sedhydro, j);
  // The faces have their sections from the step's start. What the cell has risen since hasn't sunk.
  const double held = atmost(sedhydro.cellinivol(j) / sedhydro.cellvolstate(j), 1.0);
  const double running = atleast(atfaces, mean - leaving.sinking * held);
  const double poolshare = atmost(square(square(mean / (2 * running))), 1.0);
  const double width = widthacross(sedhydro.geom2d->gridgeom, flow.x.unitflow, flow.y.unitflow, j);
  return atleast(running, mean * poolshare * sheetshare(leaving, width));
}

// The velocity comes from the faces' unit flows, which vary less over an uneven bed than their velocities do.
void computecellflow(sedhydrotype& sedhydro, int j)
{
  const flowvectors flow = fitflow(sedhydro, j);
  const double mean = atleast(sedhydro.celldepth(j), leastdepth);
  const double depth = runningdepth(sedhydro, mean, flow, j), depthinv = 1 / depth;
  const double u = computevelocitylimiter(flow.x.unitflow * depthinv, flow.x.velocity);
  const double v = computevelocitylimiter(flow.y.unitflow * depthinv, flow.y.velocity);
  sedhydro.cellvx(j) = u;
  sedhydro.cellvy(j) = v;
  sedhydro.cellvm(j) = std::sqrt(u * u + v * v);
  sedhydro.celldeepening(j) = sedhydro.celldepth(j) * (depth / mean - 1);
  sedhydro.cellq(j) = flowdepthofcell(sedhydro, j) * sedhydro.cellvm(j);
}

void computecellshear(sedhydrotype& sedhydro, double grav, int j)
{
  const double manning = sedhydro.cellmanningtotal(j);
  if (!(manning > 0)) {
    sedhydro.cellbedsheartotal(j) = sedhydro.cellbedshearskin(j) = 0;
    return;
  }
  const double drag = atmost(
      frictionlibrarymodule::fric_conv_man2drag(grav, manning, flowdepthofcell(sedhydro, j)), largestdrag);
  const double speedsquared = square(sedhydro.cellvx(j)) + square(sedhydro.cellvy(j));
  const double shear = sedhydro.waterdensity(waterindex(sedhydro, j)) * drag * speedsquared;
  const double skinshare = sedhydro.cellmanningskin(j) / manning;
  sedhydro.cellbedsheartotal(j) = shear;
  sedhydro.cellbedshearskin(j) = shear * (skinshare * skinshare);
}

} // namespace

void initsedhydro(sedhydrotype& sedhydro, const geom2dtype& geom2d, int numwater,
                  const std::int64_t& waterstateid, View1<const int> subregionstart,
                  View1<const int> cellmaxsedsubregions)
{
  allocatesedhydro(sedhydro, geom2d.gridgeom.m, geom2d.gridgeom.mi, geom2d.gridgeom.e, subregionstart);
  sedhydro.periodelapsed = sedhydro.periodcounter = 0;
  sedhydro.numwater = numwater;
  sedhydro.waterstateid = &waterstateid;
  sedhydro.cellmanningtotal.fill(initialmanningtotal);
  sedhydro.cellmanningskin.fill(initialmanningskin);
  sedhydro.cellmanningflow.fill(unsetnumber);
  numberoutputpositions(sedhydro, cellmaxsedsubregions);
}

void allocatesedhydro(sedhydrotype& sedhydro, int numcells, int numcellsint, int numfaces,
                      View1<const int> subregionstart)
{
  using hydro = sedhydrotype;
  deallocatesedhydro(sedhydro);
  sedhydro.numcells = numcells;
  sedhydro.numcellsint = numcellsint;
  sedhydro.numfaces = numfaces;
  sedhydro.subregionstart = subregionstart;
  for (const auto values :
       {&hydro::cellvolcor, &hydro::cellvx, &hydro::cellvy, &hydro::cellvm, &hydro::celldeepening,
        &hydro::cellq, &hydro::cellbedsheartotal, &hydro::cellbedshearskin, &hydro::cellmanningtotal,
        &hydro::cellmanningskin, &hydro::cellmanningbedform, &hydro::cellmanningflow, &hydro::cellvoliniper})
    (sedhydro.*values).allocate(numcellsint);
  for (const auto values :
       {&hydro::faceq, &hydro::faceperimeter, &hydro::faceflowperavg, &hydro::faceareaperavg})
    (sedhydro.*values).allocate(numfaces);
  const int numsubregions = countsubregions(subregionstart, numcellsint);
  sedhydro.idx.allocate(numsubregions);
  for (const auto values :
       {&hydro::subcelldepth, &hydro::subcellvel, &hydro::subcellsheartotal, &hydro::subcellshearskin})
    (sedhydro.*values).allocate(numsubregions);
}

void deallocatesedhydro(sedhydrotype& sedhydro)
{
  sedhydrotype empty;
  for (const auto count : {&sedhydrotype::numcells, &sedhydrotype::numcellsint, &sedhydrotype::numfaces,
                           &sedhydrotype::numwater, &sedhydrotype::periodcounter})
    empty.*count = sedhydro.*count;
  empty.uptodatecellunitflow = sedhydro.uptodatecellunitflow;
  empty.uptodatefaceperimeter = sedhydro.uptodatefaceperimeter;
  empty.periodelapsed = sedhydro.periodelapsed;
  sedhydro = std::move(empty);
}

void linksedhydro(sedhydrotype& sedhydro, const geom2dtype& geom2d, View1<const double> cellvolstate,
                  View1<const double> cellinivol, View1<const double> cellh, View1<double> celldepth,
                  View1<double> cellhydrad, View1<const double> cellareawet, View1<const double>,
                  View1<const double> cellu, View1<const double> cellv, View1<const double> faceh,
                  View1<const double> facearea, View1<const double> facehydrad, View1<const double> facedepth,
                  View1<const double> facevel, View1<const double> facevelmag, View1<const double> faceflow,
                  View1<const double> facemanning, View1<double> watertemp, View1<double> waterdensity,
                  View1<double> waterkinvisc)
{
  sedhydro.geom2d = &geom2d;
  sedhydro.cellvolstate = cellvolstate;
  sedhydro.cellinivol = cellinivol;
  sedhydro.cellh = cellh;
  sedhydro.celldepth = celldepth;
  sedhydro.cellhydrad = cellhydrad;
  sedhydro.cellareawet = cellareawet;
  sedhydro.cellux = cellu;
  sedhydro.celluy = cellv;
  sedhydro.cellvel = sedhydro.cellvm;
  sedhydro.cellu = sedhydro.cellvx;
  sedhydro.cellv = sedhydro.cellvy;
  sedhydro.faceh = faceh;
  sedhydro.facearea = facearea;
  sedhydro.facehydrad = facehydrad;
  sedhydro.facedepth = facedepth;
  sedhydro.facevel = facevel;
  sedhydro.facevelmag = facevelmag;
  sedhydro.faceflow = faceflow;
  sedhydro.facemanning = facemanning;
  sedhydro.watertemp = watertemp;
  sedhydro.waterdensity = waterdensity;
  sedhydro.waterkinvisc = waterkinvisc;
}

void linksedhydrofaceeddyvis(sedhydrotype& sedhydro, View1<const double> faceeddyvis)
{
  sedhydro.faceeddyvis = faceeddyvis;
}

void preprocesssedhydro(sedhydrotype& sedhydro)
{
  sedhydro.uptodatefaceperimeter = sedhydro.uptodatecellunitflow = false;
}

void computesedhydrocellflow(sedhydrotype& sedhydro, View1<const int> indexcellactive,
                             View1<const int> indexcellinactive)
{
  foreachitem(sedhydro.numfaces, [&](int k) {
    sedhydro.faceq(k) = sedhydro.facevel(k) * atleast(sedhydro.facedepth(k), leastdepth);
  });
  foreachlisted(indexcellactive, [&](int j) { computecellflow(sedhydro, j); });
  foreachlisted(indexcellinactive, [&](int j) {
    sedhydro.cellq(j) = sedhydro.cellvx(j) = sedhydro.cellvy(j) = sedhydro.cellvm(j) = 0;
    sedhydro.celldeepening(j) = 0;
  });
  sedhydro.uptodatecellunitflow = true;
}

void computesedhydrocellbedshear(sedhydrotype& sedhydro, double grav, View1<const int> indexcellactive,
                                 View1<const int> indexcellinactive)
{
  if (!sedhydro.uptodatecellunitflow) computesedhydrocellflow(sedhydro, indexcellactive, indexcellinactive);
  foreachlisted(indexcellactive, [&](int j) { computecellshear(sedhydro, grav, j); });
  foreachlisted(indexcellinactive,
                [&](int j) { sedhydro.cellbedsheartotal(j) = sedhydro.cellbedshearskin(j) = 0; });
}

void computesedhydrocellbedshearcell(sedhydrotype& sedhydro, double grav, int j)
{
  computecellflow(sedhydro, j);
  computecellshear(sedhydro, grav, j);
}

double computevelocitylimiter(double u1, double u2)
{
  if (u1 * u2 < 0) return 0;
  const double size = atleast(atmost(std::abs(u1), 2 * std::abs(u2)), 0.5 * std::abs(u2));
  return u2 < 0 ? -size : size;
}

View1<const double> updatesedhydrocellunitflow(sedhydrotype& sedhydro)
{
  refresh(sedhydro.uptodatecellunitflow, [&] {
    foreachitem(sedhydro.numcellsint,
                [&](int j) { sedhydro.cellq(j) = sedhydro.cellvm(j) * flowdepthofcell(sedhydro, j); });
  });
  return sedhydro.cellq;
}

View1<const double> updatesedhydrofaceperimeter(sedhydrotype& sedhydro)
{
  refresh(sedhydro.uptodatefaceperimeter, [&] {
    foreachitem(sedhydro.numfaces, [&](int k) {
      const double radius = sedhydro.facehydrad(k);
      sedhydro.faceperimeter(k) = radius > dryfaceradius ? sedhydro.facearea(k) / radius : 0;
    });
  });
  return sedhydro.faceperimeter;
}

void computesedhydrostreampowerrill(View1<double> omega, double waterunitweight, View1<const double> s,
                                    View1<const double> q, View1<const double> rsp, View1<const double> w,
                                    int numcellsint)
{
  constexpr double narrowestrill = 1e-6;
  foreachitem(numcellsint, [&](int j) {
    omega(j) = waterunitweight * s(j) * q(j) * rsp(j) / atleast(w(j), narrowestrill);
  });
}

void computesedhydrperiodaverage(sedhydrotype& sedhydro, sedcontroltype& sedcontrol, bool isinwarmup,
                                 bool isendwarmup, bool& isendofperiod)
{
  if (sedcontrol.periodmultiplier == 1) {
    sedcontrol.dt = sedcontrol.dtstep;
    isendofperiod = true;
    return;
  }
  addtoperiod(sedhydro, sedcontrol);

  // No sediment step reaches beyond the warm-up, or beyond the host's period.
  const auto fillshostperiod = [&](double time) {
    return !isinwarmup && std::abs(time - sedcontrol.periodlength) < 1e-6;
  };
  isendofperiod = sedhydro.periodcounter == sedcontrol.periodmultiplier;
  if (!isendofperiod && fillshostperiod(sedcontrol.dt)) {
    isendofperiod = true;
    sedcontrol.dt = std::min(sedcontrol.dt, sedcontrol.periodlength);
  }
  if (isendwarmup || fillshostperiod(sedhydro.periodelapsed)) {
    isendofperiod = true;
    sedhydro.periodelapsed = 0;
  }
  if (isendofperiod) closeperiod(sedhydro, sedcontrol.dt);
}

} // namespace surface::sedhydromodule
