/*
 * Builds the sparse matrices that turn cell values into the x and y gradient of internal cells, by
 * least squares or by Green-Gauss. Setup makes the pattern in coeffx, shares it with the other
 * three matrices, fills the rows for an all-wet mesh and starts the wet matrices from them. Later
 * updatetrancellgradwet renews the wet rows: a dry cell gets zeros, a cell with wet surroundings a
 * copy of the full rows, and one in between new weights from its wet neighbours. It acts once per
 * reset, so resettrancellgrad must come before it whenever volumes or areas have changed.
 */
#include "Transport/src/Operators/TranCellGrad.h"

#include "Common/src/Loops.h"
#include "LinearAlgebra/src/Matrices/MatricesTransforms.h"
#include "Solver/src/Mesh/BdryGeometry.h"
#include "Solver/src/Mesh/GridGeometryPolygon.h"
#include "Transport/src/Messenger/TranMessenger.h"
#include "Transport/src/Operators/TranStencil.h"

#include <cmath>

namespace surface::transportcellgradient {

using namespace gridgeometry;
using namespace matrices;
using namespace transportmessengermodule;
using namespace transportstencil;

namespace {

// The rows of one cell in both matrices, which start at 0.
struct gradientrows {
  dmatrix& x;
  dmatrix& y;
  int j;

  // Zeroing matters on a rebuild: add only accumulates, so the weights of the previous wet state
  // would otherwise stay in the sum.
  gradientrows(dmatrix& coeffx, dmatrix& coeffy, int cell) : x(coeffx), y(coeffy), j(cell)
  {
    zeromatrixrow(x, j);
    zeromatrixrow(y, j);
  }
  void add(int cell, gridpoint weight) const
  {
    // The position is looked up in x alone and used for y too, so both matrices must share one
    // pattern. The weight of a cell that has no entry in row j is dropped.
    const int position = getidxrowcol(x.ia, x.ja, j, cell);
    if (position == 0) return;
    x.a(position) += weight.x;
    y.a(position) += weight.y;
  }
};

// A share of the outward normal of a face, times its length, over the cell's area.
gridpoint gaussweight(const gridgeomtype& gridgeom, int j, int face, double share)
{
  // A negative share, from an orientation of -1, turns the stored normal round. For a square cell
  // of side 10, an east face with share 0.5 gives 0.5 * 10 / 100 = 0.05 in x.
  const double size = share * gridgeom.facelength(face) * gridgeom.cellainv(j);
  return {size * gridgeom.facenormx(face), size * gridgeom.facenormy(face)};
}

// The distinct entries of a symmetric 2 by 2 matrix. It starts at zero because leastsquaresrows
// sums into it.
struct symmetric2 {
  double xx = 0, xy = 0, yy = 0;
};

// Of a matrix whose rank may be 1 or 0: there it is the pseudo-inverse.
symmetric2 inverse(const symmetric2& a)
{
  // The determinant is measured against the squared trace, so the test for full rank does not
  // depend on the scale of the entries.
  const double trace = a.xx + a.yy, square = trace * trace, determinant = a.xx * a.yy - a.xy * a.xy;
  if (determinant > 1e-12 * square) return {a.yy / determinant, -a.xy / determinant, a.xx / determinant};
  // With rank 1 the pseudo-inverse is the matrix over its squared trace: entries 1, 1, 1 have the
  // trace 2 and become 0.25 each. A zero trace, from a cell without usable neighbours, gives zeros
  // instead of a division by 0.
  return trace > 0 ? symmetric2{a.xx / square, a.xy / square, a.yy / square} : symmetric2{};
}

// Each neighbour that isusable(face, cell) weighs with the inverse square of its distance.
void leastsquaresrows(const gradientrows& rows, const gridgeomtype& gridgeom, const auto& isusable)
{
  // Both passes below go through this, so isusable must answer alike each time, or the sums and
  // the weights would belong to different sets of neighbours. The test against mi comes first, so
  // isusable is never asked about a cell beyond the internal ones.
  const auto foreachoffset = [&](const auto& work) {
    foreachneighbour(gridgeom, rows.j, [&](int face, int cell, int) {
      if (cell > gridgeom.mi || !isusable(face, cell)) return;
      const double dx = gridgeom.cellcentroidx(cell) - gridgeom.cellcentroidx(rows.j);
      const double dy = gridgeom.cellcentroidy(cell) - gridgeom.cellcentroidy(rows.j);
      work(cell, dx, dy, 1 / (dx * dx + dy * dy));
    });
  };
  // The normal matrix of the fit. As the weight is the inverse square of the distance, each
  // neighbour adds 1 to its trace.
  symmetric2 a;
  foreachoffset([&](int, double dx, double dy, double weight) {
    a.xx += weight * dx * dx;
    a.xy += weight * dx * dy;
    a.yy += weight * dy * dy;
  });
  const symmetric2 b = inverse(a);
  const auto withoutnoise = [](double value) { return std::abs(value) > 1e-15 ? value : 0; };
  // Neighbours 10 away to the east, west, north and south give a.xx = a.yy = 2 and b.xx = 0.5.
  // East then gets 0.01 * 0.5 * 10 = 0.05 and west -0.05, which is their difference over the
  // distance of 20.
  foreachoffset([&](int cell, double dx, double dy, double weight) {
    const gridpoint slope{withoutnoise(weight * (b.xx * dx + b.xy * dy)),
                          withoutnoise(weight * (b.xy * dx + b.yy * dy))};
    rows.add(cell, slope);
    // The cell itself takes the opposite of each slope, after the noise is cut, so the row sums to
    // 0 and a uniform field has no gradient.
    rows.add(rows.j, {-slope.x, -slope.y});
  });
}

// coeffx must have its new pattern before this call. The reset is needed because the wet rows of
// the last update went with their matrices.
void sharepattern(trancellgradtype& trancellgrad, const gridgeomtype& gridgeom)
{
  trancellgrad.numcells = gridgeom.m;
  trancellgrad.numcellsint = gridgeom.mi;
  trancellgrad.numfaces = gridgeom.e;
  for (dmatrix* coeff : {&trancellgrad.coeffy, &trancellgrad.coeffwetx, &trancellgrad.coeffwety}) {
    deallocatematrix(*coeff);
    softcopystr(*coeff, trancellgrad.coeffx);
  }
  resettrancellgrad(trancellgrad);
}

// Gives the wet matrices usable values before any update. The flag stays false, so the next update
// is not skipped.
void startwetasfull(trancellgradtype& trancellgrad)
{
  trancellgrad.coeffwetx.a = trancellgrad.coeffx.a;
  trancellgrad.coeffwety.a = trancellgrad.coeffy.a;
}

} // namespace

void inittrancellgrad(trancellgradtype& trancellgrad, int gradmethodid, const gridgeomtype& gridgeom,
                      const bdrygeomtype& bdrygeom, const tranfaceinterptype*)
{
  if (gradmethodid == nocellgradient) return deallocatetrancellgrad(trancellgrad);
  trancellgrad.gradmethodid = leastsquares;
  inittrancellgradcoeffwls(trancellgrad, gridgeom, bdrygeom);
}

// Releases the matrices only: the counts and both method ids keep their values.
void deallocatetrancellgrad(trancellgradtype& trancellgrad)
{
  for (dmatrix* coeff :
       {&trancellgrad.coeffx, &trancellgrad.coeffy, &trancellgrad.coeffwetx, &trancellgrad.coeffwety})
    deallocatematrix(*coeff);
  resettrancellgrad(trancellgrad);
}

void settrancellgradcellgradmethodid(trancellgradtype& trancellgrad, int gradmethodid,
                                     const gridgeomtype& gridgeom, const bdrygeomtype& bdrygeom)
{
  // An operator that exists stays untouched, even for another method or a changed mesh. Release it
  // with 0 first to have it rebuilt.
  if (gradmethodid != nocellgradient && trancellgrad.coeffx.ia.allocated()) return;
  // Matters for the release, which does not store the 0 itself; a build overwrites this with
  // leastsquares.
  trancellgrad.gradmethodid = gradmethodid;
  inittrancellgrad(trancellgrad, gradmethodid, gridgeom, bdrygeom);
}

void inittrancellgradstructwls(trancellgradtype& trancellgrad, const gridgeomtype& gridgeom,
                               const bdrygeomtype& bdrygeom)
{
  inittrancellgradcoeffstructwls(trancellgrad.coeffx, gridgeom, bdrygeom);
  sharepattern(trancellgrad, gridgeom);
}

void inittrancellgradstructgg(trancellgradtype& trancellgrad, const gridgeomtype& gridgeom,
                              const bdrygeomtype& bdrygeom)
{
  inittrancellgradcoeffstructgg(trancellgrad.coeffx, gridgeom, bdrygeom);
  sharepattern(trancellgrad, gridgeom);
}

void inittrancellgradcoeffstructwls(dmatrix& coeff, const gridgeomtype& gridgeom, const bdrygeomtype&)
{
  buildneighbourpattern(coeff, gridgeom, gridgeom.mi);
}

void inittrancellgradcoeffstructgg(dmatrix& coeff, const gridgeomtype& gridgeom, const bdrygeomtype&)
{
  // Columns up to m instead of mi give the weight of a boundary cell its place; in the
  // least-squares pattern add would drop it.
  buildneighbourpattern(coeff, gridgeom, gridgeom.m);
}

void inittrancellgradcoeffwls(trancellgradtype& trancellgrad, const gridgeomtype& gridgeom,
                              const bdrygeomtype& bdrygeom)
{
  // The pattern comes first, since the rows look up their positions in it. After that each step
  // writes only the rows of its own cell.
  inittrancellgradstructwls(trancellgrad, gridgeom, bdrygeom);
  foreachitem(gridgeom.mi, [&](int j) {
    leastsquaresrows({trancellgrad.coeffx, trancellgrad.coeffy, j}, gridgeom, [](int, int) { return true; });
  });
  startwetasfull(trancellgrad);
}

// Does not set gradmethodid. Updates choose by that id, so Green-Gauss wet rows need it to be
// greengauss.
void inittrancellgradcoeffgg(trancellgradtype& trancellgrad, const gridgeomtype& gridgeom,
                             const bdrygeomtype& bdrygeom)
{
  inittrancellgradstructgg(trancellgrad, gridgeom, bdrygeom);
  foreachitem(gridgeom.mi, [&](int j) { inittrancellgradcoeffggcell(trancellgrad, gridgeom, bdrygeom, j); });
  startwetasfull(trancellgrad);
}

// A face has the mean of its two cells, or the value of its boundary cell.
void inittrancellgradcoeffggcell(trancellgradtype& trancellgrad, const gridgeomtype& gridgeom,
                                 const bdrygeomtype& bdrygeom, int j)
{
  // Returns before gradientrows is made, so the rows of a boundary cell are not even zeroed.
  if (bdrygeom.iscellbdry(j)) return;
  const gradientrows rows(trancellgrad.coeffx, trancellgrad.coeffy, j);
  foreachneighbour(gridgeom, j, [&](int face, int cell, int orientation) {
    const double share = bdrygeom.iscellbdry(cell) ? 1 : 0.5;
    rows.add(cell, gaussweight(gridgeom, j, face, orientation * share));
    rows.add(j, gaussweight(gridgeom, j, face, orientation * (1 - share)));
  });
}

// Touches neither the wet matrices nor the flag, so wet rows take over the shifted values only at
// an update after a reset.
void inittrancellgradnormalize(trancellgradtype& trancellgrad)
{
  inittrancellgradcoeffnormalize(trancellgrad.coeffx);
  inittrancellgradcoeffnormalize(trancellgrad.coeffy);
}

// Subtracts the mean from each stored entry of a row, in place: 0.4, -0.1, 0 has the mean 0.1 and
// becomes 0.3, -0.2, -0.1.
void inittrancellgradcoeffnormalize(dmatrix& coeff)
{
  for (int j = 1, rows = numrows(coeff); j <= rows; ++j) {
    const View1<double> row = getrowval(coeff, j);
    const double mean = avgarray(row);
    double rest = 0;
    for (double& value : row) rest += value -= mean;
    if (rest > 1e-10) errortranmsggen("Problem normalizing gradient operator coefficients");
  }
}

void computetrancellgradcoeffwlscell(dmatrix& coeffx, dmatrix& coeffy, const gridgeomtype& gridgeom,
                                     const bdrygeomtype&, View1<const double> cellvolstate,
                                     View1<const double> faceareastate, int j)
{
  // Volume and area must both reach nowater, so a wet neighbour behind a dry face is left out.
  // With no usable neighbour both rows stay zero.
  leastsquaresrows({coeffx, coeffy, j}, gridgeom, [&](int face, int cell) {
    return cellvolstate(cell) >= nowater && faceareastate(face) >= nowater;
  });
}

// A face without a wet cell behind it has the cell's own value, so that a uniform field has no gradient.
void computetrancellgradcoeffggcell(dmatrix& coeffx, dmatrix& coeffy, const gridgeomtype& gridgeom,
                                    const bdrygeomtype& bdrygeom, View1<const double> cellvolstate,
                                    View1<const double> faceareastate, int j)
{
  const gradientrows rows(coeffx, coeffy, j);
  foreachneighbour(gridgeom, j, [&](int face, int cell, int orientation) {
    const bool iswet =
        !bdrygeom.iscellbdry(cell) && cellvolstate(cell) >= nowater && faceareastate(face) >= nowater;
    // In a square cell of side 10, a wet east face gives 0.05 to the cell and 0.05 to its
    // neighbour, while a dry one gives the cell both halves. With a wet west face at -0.05 each,
    // the row sums to 0 either way.
    const gridpoint half = gaussweight(gridgeom, j, face, 0.5 * orientation);
    rows.add(j, half);
    rows.add(iswet ? cell : j, half);
  });
}

int computetrancellgradstencilstatus(const trancellgradtype& trancellgrad, const gridgeomtype& gridgeom,
                                     View1<const double> cellvolstate, View1<const double> faceareastate,
                                     int j)
{
  if (cellvolstate(j) <= nowater) return drystencil;
  int status = wetstencil;
  foreachneighbour(gridgeom, j, [&](int face, int cell, int) {
    // The test against numcellsint comes first, so boundary cells have no say and their volumes
    // are not read. One dry internal neighbour or one dry face is enough.
    if (cell <= trancellgrad.numcellsint && (cellvolstate(cell) <= nowater || faceareastate(face) <= nowater))
      status = partlywetstencil;
  });
  return status;
}

void updatetrancellgradwet(trancellgradtype& trancellgrad, const gridgeomtype& gridgeom,
                           const bdrygeomtype& bdrygeom, View1<const double> cellvolstate,
                           View1<const double> faceareastate)
{
  // Sets the flag before the work. Further calls return here, even with other volumes or areas,
  // until a reset.
  if (std::exchange(trancellgrad.isuptodatecoeffwet, true)) return;
  switch (trancellgrad.gradmethodid) {
  case greengauss:
    return updatetrancellgradwetgg(trancellgrad, gridgeom, bdrygeom, cellvolstate, faceareastate);
  case greengaussface: return;
  case leastsquares:
    return updatetrancellgradwetwls(trancellgrad, gridgeom, bdrygeom, cellvolstate, faceareastate);
  // The 0 stored when an operator is released ends here too, so an update without an operator
  // stops with an error.
  default: errortranmsgint1("Invalid Cell-centered gradient scheme ", trancellgrad.gradmethodid);
  }
}

template <auto rebuild>
void wetrows<rebuild>::operator()(trancellgradtype& trancellgrad, const gridgeomtype& gridgeom,
                                  const bdrygeomtype& bdrygeom, View1<const double> cellvolstate,
                                  View1<const double> faceareastate) const
{
  // Each step writes only the rows of its own cell in the wet matrices and reads the full ones, so
  // the cells do not depend on each other.
  foreachitem(trancellgrad.numcellsint,
              [&](int j) { (*this)(trancellgrad, gridgeom, bdrygeom, cellvolstate, faceareastate, j); });
}

template <auto rebuild>
void wetrows<rebuild>::operator()(trancellgradtype& trancellgrad, const gridgeomtype& gridgeom,
                                  const bdrygeomtype& bdrygeom, View1<const double> cellvolstate,
                                  View1<const double> faceareastate, int j) const
{
  dmatrix &wetx = trancellgrad.coeffwetx, &wety = trancellgrad.coeffwety;
  switch (computetrancellgradstencilstatus(trancellgrad, gridgeom, cellvolstate, faceareastate, j)) {
  case drystencil: zeromatrixrow(wetx, j); return zeromatrixrow(wety, j);
  case wetstencil:
    copymatrixrow(trancellgrad.coeffx, wetx, j);
    return copymatrixrow(trancellgrad.coeffy, wety, j);
  // Only partlywetstencil is left. Both rebuild functions clear the two rows through gradientrows
  // before they add to them.
  default: rebuild(wetx, wety, gridgeom, bdrygeom, cellvolstate, faceareastate, j);
  }
}

// The bodies of wetrows are in this source file, so the objects in the header link only through
// these instantiations. Another rebuild function needs its own line here.
template struct wetrows<computetrancellgradcoeffggcell>;
template struct wetrows<computetrancellgradcoeffwlscell>;

} // namespace surface::transportcellgradient
