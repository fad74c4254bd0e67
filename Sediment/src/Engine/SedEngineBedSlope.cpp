/*
 * Computes how much bed load the slope of the bed moves downhill, as a source term by class and
 * sub-region that the bed change then reads. Each active face first gets a slope and a flux from
 * the two cells beside it. Cells with little cover over rock then reduce what leaves them, and
 * last each cell sums its faces and spreads the result over its sub-regions. Both cells of a face
 * read the same stored flux, so what one loses the other gains.
 */
#include "Sediment/src/Engine/SedEngineBedSlope.h"

#include "Sediment/src/Processes/SedCoeffDataFracSus.h"
#include "Sediment/src/Setup/SedGrains.h"
#include "Sediment/src/Terrain/SedBathyAverages.h"
#include "Solver/src/Setup/Geometry2d.h"

#include <cmath>

namespace surface::sedenginemodule {

namespace {

constexpr double leastdepth = 1e-6; // ft: a shallower cell counts as dry

// Per unit of width, slug/(ft s).
double bedloadrate(const sedenginetype& sedengine, int j, int grain)
{
  // A unit flow of 4 ft2/s, a suspended fraction of 0.75 and a concentration of 0.002 slug/ft3
  // give 4 * 0.25 * 0.002 = 0.002. The unit flow and the fraction must be up to date before this
  // is called.
  const sedcoeffdatatype& sedcoeffdata = sedengine.sedcoeffdata;
  return sedcoeffdata.sedhydro.cellq(j) * (1 - sedcoeffdata.cellfracsus(j, grain)) *
         sedengine.tranenginetot.cellstate(j, grain);
}

} // namespace

void computesedenginebedslopeterm(sedenginetype& sedengine, sedcoeffdatatype& sedcoeffdata,
                                  const sedcontroltype& sedcontrol)
{
  constexpr double alpha = 0.5;
  const sedgrainstype& sedgrains = *sedengine.sedgrains;
  sedbathytype& sedbathy = sedengine.sedbathy;
  // Cohesive classes take no part, so if there are no others nothing below is computed or written.
  if (sedgrains.numcohesive == sedgrains.numgrains) return;
  // These updates supply what the face loop reads: wet bed elevations, face perimeters, suspended
  // fractions, unit flows and slope coefficients.
  sedbathymodule::updatesedbathycellaveragebedelevationwet(sedbathy);
  sedhydromodule::updatesedhydrofaceperimeter(sedcoeffdata.sedhydro);
  sedcoeffdatamodule::updatesedcoeffdatacellfracsus(sedcoeffdata, sedcontrol);
  sedhydromodule::updatesedhydrocellunitflow(sedcoeffdata.sedhydro);
  sedcoeffdatamodule::computesedcoeffdatabedslopecoeff(sedcoeffdata, sedgrains, sedcontrol);

  foreachactiveface(sedcoeffdata, [&](int k) { computesedenginebedslopetermfluxface(sedengine, k); });
  // Cells sum all the faces around them, inactive ones too, so an old flux must not remain there.
  foreachinactiveface(sedcoeffdata, [&](int k) { sedcoeffdata.facebedslopeflux.column(k).fill(0); });
  // Has to stand between the two loops: after all face fluxes exist, and before any cell sums
  // them.
  foreachlisted(sedbathy.idhardcell.view().part(1, sedbathy.numhardcells),
                [&](int j) { computesedenginebedslopefluxhardbottomcell(sedengine, sedcontrol, j); });
  foreachactivecell(sedcoeffdata,
                    [&](int j) { computesedenginebedslopetermcell(sedengine, sedcoeffdata, alpha, j); });
  foreachinactivecell(sedcoeffdata, [&](int j) { sedcoeffdata.cells(j).bedslopeterm.fill(0); });
}

void computesedenginebedslopetermfluxface(sedenginetype& sedengine, int k)
{
  sedcoeffdatatype& sedcoeffdata = sedengine.sedcoeffdata;
  sedbathytype& sedbathy = sedengine.sedbathy;
  const sedhydrotype& sedhydro = sedcoeffdata.sedhydro;
  const gridgeomtype& mesh = sedbathy.geom2d->gridgeom;
  const int left = mesh.facelcell(k), right = mesh.facercell(k);
  const View1<double> flux = sedcoeffdata.facebedslopeflux.column(k);
  // Flux and slope are reset ahead of the early returns, so a face that stops there carries
  // nothing over.
  flux.fill(0);
  sedbathy.facebedslopen(k) = 0;
  if (right > mesh.mi) return;

  const double slope = (sedbathy.cellzbwet(right) - sedbathy.cellzbwet(left)) / mesh.facedistcentroids(k);
  sedbathy.facebedslopen(k) = slope;
  if (sedhydro.celldepth(left) < leastdepth || sedhydro.celldepth(right) < leastdepth) return;
  // Relies on the cohesive classes being numbered first; their flux stays 0.
  for (int g = sedengine.sedgrains->numcohesive + 1; g <= flux.size(); ++g) {
    // The geometric mean is 0 as soon as one side carries no bed load: 0.004 and 0.001 give 0.002,
    // but 0.004 and 0 give 0.
    const double rate = std::sqrt(bedloadrate(sedengine, left, g) * bedloadrate(sedengine, right, g));
    flux(g) = sedcoeffdata.facebedslopecoeff(g, k) * rate * slope * sedhydro.faceperimeter(k);
  }
}

void computesedenginebedslopefluxhardbottomcell(sedenginetype& sedengine, const sedcontroltype& sedcontrol,
                                                int j)
{
  const sedbathytype& sedbathy = sedengine.sedbathy;
  const double cover = sedbathy.cellzbwet(j) - sedbathy.cellhardzb(j);
  if (!(cover < sedcontrol.dbmin)) return;
  // With dbmin 0.1 and a cover of 0.04 the outgoing fluxes fall to 40 percent. A cover of zero or
  // less stops them.
  const double share = atleast(cover / sedcontrol.dbmin, 0.0);
  const gridgeomtype& mesh = sedbathy.geom2d->gridgeom;
  const View1<const int> faces = gridgeometry::getccwfacesaroundcell(mesh, j);
  const View1<const std::int8_t> signs = gridgeometry::getccwfaceoriensaroundcell(mesh, j);
  // All classes go downhill, so a face is written by the higher of its cells alone.
  for (int i = 1; i <= faces.size(); ++i)
    if (signs(i) * sedbathy.facebedslopen(faces(i)) < 0)
      for (double& flux : sedengine.sedcoeffdata.facebedslopeflux.column(faces(i))) flux *= share;
}

void computesedenginebedslopetermcell(sedenginetype& sedengine, sedcoeffdatatype& sedcoeffdata, double alpha,
                                      int j)
{
  const View2<double> term = sedcoeffdata.cells(j).bedslopeterm;
  if (sedcoeffdata.sedhydro.celldepth(j) < leastdepth) return term.fill(0);

  const sedbathycelltype cell = sedengine.sedbathy.cells(j);
  // If no area is wet the wetted fractions drop out of the weights, which keeps weightedarea above
  // 0 for the division below.
  const bool iswet = sedimentlibrarymodule::dot(cell.subcelldiffarea, cell.subcellfracwet) > 0;
  const auto weight = [&](int i) {
    const double depth = atleast(sedcoeffdata.sedhydro.cellh(j) - cell.subcellzb(i), leastdepth);
    return std::pow(depth, alpha) * (iswet ? cell.subcellfracwet(i) : 1);
  };
  double weightedarea = 0;
  for (int i = 1; i <= cell.numsubregions; ++i) {
    term.column(i).fill(weight(i));
    weightedarea += cell.subcelldiffarea(i) * term(1, i);
  }

  const gridgeomtype& mesh = sedengine.sedbathy.geom2d->gridgeom;
  const View1<const int> faces = gridgeometry::getccwfacesaroundcell(mesh, j);
  const View1<const std::int8_t> signs = gridgeometry::getccwfaceoriensaroundcell(mesh, j);
  for (int g = 1; g <= term.rows(); ++g) {
    double gain = 0;
    for (int f = 1; f <= faces.size(); ++f) gain += signs(f) * sedcoeffdata.facebedslopeflux(g, faces(f));
    // The area-weighted sum of the term equals the gain. Two wet sub-regions of area 100 with
    // depths 4 and 1 weigh 2 and 1, so weightedarea is 300. A gain of 0.6 gives 0.004 and 0.002,
    // and 100 * 0.004 + 100 * 0.002 is 0.6 again.
    for (int i = 1; i <= cell.numsubregions; ++i) term(g, i) *= gain / weightedarea;
  }
}

} // namespace surface::sedenginemodule
