/*
 * Hands a region's cell and node results to the caller, in single or double precision, turning
 * feet into metres on request. Where a field is derived, the getter first has the engine bring it
 * up to date and only then copies it, so it needs an engine it may change; water levels and outer
 * corrections are read as they stand from a const engine. Extremes come either from a scan of the
 * engine's own levels or from the numbers just written to the caller's array. Indices start at 1,
 * and boundary cells follow the internal ones.
 */
#include "Solver/src/Results/SolverEngineGetters.h"

#include "Common/src/Copies.h"
#include "Solver/src/Engine/SolverEngine.h"
#include "Solver/src/Results/SolverEngineCourant.h"

#include <cmath>

namespace surface::solverengine {

namespace {

// An empty view gives back the start value, the lowest finite float, so the result can still be
// merged with another maximum. The order of the values doesn't matter to a maximum, which is why
// the loop may be split over threads; short views stay on one.
float greatest(View1<const float> values)
{
  float largest = -std::numeric_limits<float>::max();
#pragma omp parallel for schedule(static) reduction(max : largest) if (values.size() > serialitems)
  for (int i = 1; i <= values.size(); ++i) largest = atleast(values(i), largest);
  return largest;
}

// Who asks for the greatest value gets all of them rounded once only.
template <class Source>
void copywithgreatest(int num, const Source& source, View1<float> result, float factor, float* largest)
{
  if (!largest) return copyresult(num, source, result, factor);
  // The greatest value is read back from the rounded entries and not from the source, so it is one
  // of the numbers that the caller receives.
  copyresult<rounded::afterproduct>(num, source, result, factor);
  *largest = greatest(result.part(1, num));
}

// Running extremes that start the wrong way round, so that the first level taken replaces both. A
// cell of 0 means that nothing was taken yet.
struct levelrange {
  double lowest = largestnumber;
  int lowestcell = 0;
  double highest = -largestnumber;
  int highestcell = 0;

  void take(double level, int j)
  {
    // Two separate tests, since the first level is lowest and highest at once. Strict comparison
    // keeps the first of equal levels: 5, 3, 3 in cells 1 to 3 give lowest 3 in cell 2 and highest
    // 5 in cell 1.
    if (level < lowest) {
      lowest = level;
      lowestcell = j;
    }
    if (level > highest) {
      highest = level;
      highestcell = j;
    }
  }
};

// Scans the internal cells once and keeps two ranges, one for all of them and one for the wet. A
// cell is wet only if its level lies above its bed; a level equal to the bed counts as dry.
levelrange getlevelrange(const solverenginetype& engine)
{
  levelrange wet, all;
  for (int j = 1; j <= engine.gridgeom->mi; ++j) {
    all.take(engine.cellh(j), j);
    if (engine.cellh(j) > engine.cellz(j)) wet.take(engine.cellh(j), j);
  }
  // Levels 10 and 12 over beds of 11 and 12 are both dry, so the result is 10 for both extremes
  // with cell 0.
  return wet.lowestcell > 0 ? wet : levelrange{all.lowest, 0, all.lowest, 0};
}

// Uses the rounding mode of the whole-array copy of levels, so that a single level or an extreme
// agrees with the entry in the array.
float singlelevel(double level, bool issi)
{
  return converted<float, rounded::twice>(level, issi ? metresperfoot : 1);
}

template <class T>
void copycellcourant(solverenginetype& engine, const solvercontroltype& control,
                     const hydraulicsetuptype& setup, View1<T> cellcourant)
{
  postprocesscellcourant(engine, control, setup);
  copyresult(engine.gridgeom->mi, engine.cellcourant, cellcourant);
}

} // namespace

// The array covers the boundary cells too, but the extremes come from wet internal cells only. An
// entry may therefore lie outside the range from minh to maxh.
void copysolvercellwaterlevelall_r(const solverenginetype& engine, View1<float> cellh, bool issi, float* minh,
                                   float* maxh)
{
  copyresult<rounded::twice>(engine.gridgeom->m, engine.cellh, cellh, issi ? metresperfoot : 1);
  if (minh) *minh = singlelevel(computesolvercellwaterlevelmin(engine), issi);
  if (maxh) *maxh = singlelevel(computesolvercellwaterlevelmax(engine), issi);
}

float copysolvercellwaterlevelcell_r(const solverenginetype& engine, int cell, bool issi)
{
  return singlelevel(engine.cellh(cell), issi);
}

// This and the next function each scan the whole region. Whoever needs both ends, or their cells,
// gets them in one pass from postprocesssolvercellwaterlevelminmax.
double computesolvercellwaterlevelmin(const solverenginetype& engine) { return getlevelrange(engine).lowest; }
double computesolvercellwaterlevelmax(const solverenginetype& engine)
{
  return getlevelrange(engine).highest;
}

void postprocesssolvercellwaterlevelminmax(const solverenginetype& engine, double& minhval, int& minhcell,
                                           double& maxhval, int& maxhcell)
{
  const levelrange range = getlevelrange(engine);
  minhval = range.lowest;
  minhcell = range.lowestcell;
  maxhval = range.highest;
  maxhcell = range.highestcell;
}

// The greatest value is taken over the same cells as the array, boundary cells included, and in
// the caller's unit. It is negative if no level reaches its bed.
void copysolvercellinvdepthall_r(const solverenginetype& engine, View1<float> cellinvdepth, bool issi,
                                 float* maxinvdepth)
{
  const int num = engine.gridgeom->m;
  copyresult(
      num, [&](int j) { return engine.cellh(j) - engine.cellz(j); }, cellinvdepth, issi ? metresperfoot : 1);
  if (maxinvdepth) *maxinvdepth = greatest(cellinvdepth.part(1, num));
}

void copysolvercelldepthall_r(solverenginetype& engine, const solvercontroltype& control,
                              View1<float> celldepth, bool issi, float* maxdepth)
{
  const gridgeomtype& gridgeom = *engine.gridgeom;
  const float unit = issi ? float(metresperfoot) : 1;
  postprocesscelldepth(engine);
  copywithgreatest(gridgeom.mi, engine.celldepth, celldepth, unit, maxdepth);

  // The boundary part is left as it was if the array is too short for it or the faces have no
  // state to take a depth from.
  if (celldepth.size() < gridgeom.m || !getsolverfacebathstate(engine, control)) return;
  postprocessfacedepth(engine, control);
  // The part counts from 1 again: with 100 internal cells and 120 in all, its entry 1 is cell 101.
  // The depth comes from the first face around that cell.
  const View1<float> outside = celldepth.part(gridgeom.mi + 1, gridgeom.m);
  copyresult<rounded::afterproduct>(
      outside.size(),
      [&](int i) {
        return engine.facedepth(gridgeometry::getccwfacesaroundcell(gridgeom, gridgeom.mi + i)(1));
      },
      outside, unit);
  // Merged with the maximum of the internal cells, which copywithgreatest has already stored.
  // Without boundary cells the part is empty and that maximum stands.
  if (maxdepth) *maxdepth = atleast(greatest(outside), *maxdepth);
}

void copysolvercellvolumeall_r(solverenginetype& engine, View1<float> cellvolume, bool issi, float* maxvolume)
{
  updatesolvercellstate(engine);
  copywithgreatest(
      engine.gridgeom->mi, [&](int j) { return getcellvolume(engine, j); }, cellvolume,
      issi ? float(cubicmetres) : 1, maxvolume);
}

float copysolvercellvolumecell_r(solverenginetype& engine, int cell, bool issi)
{
  // Answered before the update, so a boundary cell costs no work on the engine's state.
  if (cell > engine.gridgeom->mi) return 0;
  updatesolvercellstate(engine);
  return converted<float, rounded::afterproduct>(getcellvolume(engine, cell), issi ? cubicmetres : 1);
}

void copysolvercellvelall_r(solverenginetype& engine, const solvercontroltype& control,
                            const hydraulicsetuptype& setup, View1<float> cellvel, bool issi)
{
  postprocesscellvelocity(engine, control, setup);
  copyresult(engine.gridgeom->mi, engine.cellvel, cellvel, issi ? metresperfoot : 1);
}

void copysolvercelluvall_r(solverenginetype& engine, const solvercontroltype& control,
                           const hydraulicsetuptype& setup, View1<float> cellu, View1<float> cellv, bool issi)
{
  postprocesscellvelocity(engine, control, setup);
  copyresult(engine.gridgeom->mi, engine.cellu, cellu, issi ? metresperfoot : 1);
  copyresult(engine.gridgeom->mi, engine.cellv, cellv, issi ? metresperfoot : 1);
}

// Gradients need no unit: 2 ft/s over 10 ft is 0.2 1/s, and so is 0.6096 m/s over 3.048 m.
void copysolvercellugradall_r(solverenginetype& engine, const solvercontroltype& control,
                              const hydraulicsetuptype& setup, View1<float> cellugradx,
                              View1<float> cellugrady)
{
  postprocesscellvelgrad(engine, control, setup);
  copyresult(engine.gridgeom->mi, engine.cellugradx, cellugradx);
  copyresult(engine.gridgeom->mi, engine.cellugrady, cellugrady);
}

void copysolvercellvgradall_r(solverenginetype& engine, const solvercontroltype& control,
                              const hydraulicsetuptype& setup, View1<float> cellvgradx,
                              View1<float> cellvgrady)
{
  postprocesscellvelgrad(engine, control, setup);
  copyresult(engine.gridgeom->mi, engine.cellvgradx, cellvgradx);
  copyresult(engine.gridgeom->mi, engine.cellvgrady, cellvgrady);
}

void copysolvercellcourant_r(solverenginetype& engine, const solvercontroltype& control,
                             const hydraulicsetuptype& setup, View1<float> cellcourant)
{
  copycellcourant(engine, control, setup, cellcourant);
}
void copysolvercellcourant_d(solverenginetype& engine, const solvercontroltype& control,
                             const hydraulicsetuptype& setup, View1<double> cellcourant)
{
  copycellcourant(engine, control, setup, cellcourant);
}

void getsolveroutercorrection_r(const solverenginetype& engine, View1<float> cellhcorrouter)
{
  copyresult(engine.gridgeom->mi, engine.cellhcorrouter, cellhcorrouter);
}

void getsolveroutercorrectiontrimmed_r(const solverenginetype& engine, View1<float> cellhcorroutertrimmed)
{
  copyresult(
      engine.gridgeom->mi, [&](int j) { return getsolveroutercorrectiontrimmedcell_r(engine, j); },
      cellhcorroutertrimmed);
}

// Both levels are lifted to the bed before they are compared. With the bed at 10, a guess of 12
// and a level of 9 give 2, not 3; two levels below the bed give 0.
float getsolveroutercorrectiontrimmedcell_r(const solverenginetype& engine, int cell)
{
  const double bed = engine.cellz(cell);
  return float(std::abs(atleast(engine.cellh(cell), bed) - atleast(engine.cellhguess(cell), bed)));
}

void copysolvernodevel_r(solverenginetype& engine, const solvercontroltype& control,
                         const hydraulicsetuptype& setup, View1<float> nodeu, View1<float> nodev, bool issi)
{
  postprocessnodeuv(engine, control, setup);
  // The square of the speed is enough to compare by, and saves the root.
  const auto speed = [&](int k, int i) {
    return float(engine.nodeu(k, i) * engine.nodeu(k, i) + engine.nodev(k, i) * engine.nodev(k, i));
  };
  // Picks one velocity for both components, so that u and v belong together. Of (3, 4) and (4.5,
  // 0) the first wins with 25 against 20.25, although its u is smaller. Equal speeds keep the
  // lower index.
  const auto fastest = [&](int i) {
    int best = 1;
    for (int k = 2; k <= gridgeometry::getnumfacesaroundnode(*engine.gridgeom, i); ++k)
      if (speed(k, i) > speed(best, i)) best = k;
    return best;
  };
  const double unit = issi ? metresperfoot : 1;
  copyresult(
      engine.gridgeom->n, [&](int i) { return engine.nodeu(fastest(i), i); }, nodeu, unit);
  copyresult(
      engine.gridgeom->n, [&](int i) { return engine.nodev(fastest(i), i); }, nodev, unit);
}

} // namespace surface::solverengine
