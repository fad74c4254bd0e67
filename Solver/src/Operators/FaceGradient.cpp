/*
 * Computes gradients at faces, along the normal and along the face, from values of the cells. The
 * normal part is a product with one matrix; the tangential part comes either from a second matrix
 * or, in the aux versions, by interpolation from normal gradients that are already there. The wet
 * versions put 0 on dry faces and otherwise pass on to the plain ones. The versions for many faces
 * repeat those for one face over the mesh or the partial grid, and find the mesh through the link
 * that initfacegrad sets.
 */
#include "Solver/src/Operators/FaceGradient.h"

#include "LinearAlgebra/src/Matrices/MatricesProducts.h"
#include "Solver/src/Mesh/FaceLoops.h"
#include "Solver/src/Operators/CrossGradient.h"
#include "Solver/src/Operators/OperatorRows.h"

namespace surface::facegradient {

namespace {

// A dry face has no gradient; a radius that is not a number counts as wet.
bool isdry(View1<const double> facehydrad, int k) { return facehydrad(k) <= 1.0e-10; }

} // namespace

// Without initalsotangential gradcoefft is not built here, and only the aux versions can give a
// tangential part; these in turn need a faceinterp that is not null. The record keeps just the
// addresses of gridgeom and faceinterp, so both must outlive its use.
void initfacegrad(facegradtype& facegrad, const gridgeomtype& gridgeom, const bdrygeomtype& bdrygeom, double,
                  bool initalsotangential, const faceinterptype* faceinterp)
{
  initmatrixgradncoeff(facegrad.gradcoeffn, gridgeom, bdrygeom);
  if (initalsotangential) initmatrixgradtcoeff(facegrad.gradcoefft, gridgeom, bdrygeom);
  facegrad.gradtfaceinterp = faceinterp;
  facegrad.gridgeom = &gridgeom;
}

void initmatrixgradncoeff(dmatrix& gradmatrix, const gridgeomtype& gridgeom, const bdrygeomtype& bdrygeom)
{
  buildoperator(gradmatrix, gridgeom.e, [&](int k, const auto& add) {
    const int right = gridgeom.facercell(k);
    // The boundary cell of a face is its right one, and has a distance of its own. The row is
    // right minus left over the distance: values 3 and 5 at a distance of 4 give -0.75 + 1.25 =
    // 0.5, positive towards the right cell.
    const double distance =
        bdrygeom.iscellbdry(right) ? bdrygeom.cellbdrydn(right) : gridgeom.facedistcentroids(k);
    add(gridgeom.facelcell(k), -1 / distance);
    add(right, 1 / distance);
  });
}

void initmatrixgradtcoeff(dmatrix& gradmatrix, const gridgeomtype& gridgeom, const bdrygeomtype& bdrygeom)
{
  buildoperator(gradmatrix, gridgeom.e, [&](int k, const auto& add) {
    const int left = gridgeom.facelcell(k), right = gridgeom.facercell(k);
    // A boundary face gets no coefficients, so its tangential gradient comes out as 0.
    if (bdrygeom.iscellbdry(right)) return;
    const double dx = gridgeom.cellx(right) - gridgeom.cellx(left);
    const double dy = gridgeom.celly(right) - gridgeom.celly(left);
    // addcrossgradient works along (-dy, dx), which is as long as the line between the cells.
    // Dividing by the squared length takes that out and leaves the cosine between line and normal:
    // for (3, 4) and normal (1, 0) the factor is 3 / 25 = 0.12, and 0.12 * 5 = 0.6.
    const double along = (dx * gridgeom.facenormx(k) + dy * gridgeom.facenormy(k)) / (dx * dx + dy * dy);
    crossgradient::addcrossgradient(gridgeom, k, dx, dy, along, add);
  });
}

// The matrices go only with inclhardpntrs; includetangential alone frees nothing. The links are
// cleared in either case, so the loops over faces and the aux versions need a new initfacegrad,
// even where the matrices remain.
void deallocatefacegrad(facegradtype& facegrad, bool includetangential, bool inclhardpntrs)
{
  if (inclhardpntrs) matrices::harddeallocatematrix(facegrad.gradcoeffn);
  if (inclhardpntrs && includetangential) matrices::harddeallocatematrix(facegrad.gradcoefft);
  facegrad.gradtfaceinterp = nullptr;
  facegrad.gridgeom = nullptr;
}

// The row of a boundary face reads the boundary cell too, so cellvar must hold values there as
// well as inside.
double computefacegradn(const facegradtype& facegrad, View1<const double> cellvar, int k)
{
  return matrices::prodentry_mv(facegrad.gradcoeffn, cellvar, k);
}
double computefacegradt(const facegradtype& facegrad, View1<const double> cellvar, int k)
{
  return matrices::prodentry_mv(facegrad.gradcoefft, cellvar, k);
}
// Takes normal gradients of faces, not cell values. The whole array goes to the interpolation, so
// it must be filled beforehand.
double computefacegradtaux(const facegradtype& facegrad, View1<const double> facegradn, int k)
{
  return faceinterp::computeinterptanfacedev(*facegrad.gradtfaceinterp, facegradn, k);
}
facegradientpair computefacegrad(const facegradtype& facegrad, View1<const double> cellvar, int k)
{
  return {computefacegradn(facegrad, cellvar, k), computefacegradt(facegrad, cellvar, k)};
}
double computefacewetgradn(const facegradtype& facegrad, View1<const double> cellvar,
                           View1<const double> facehydrad, int k)
{
  // The test comes first, so on a dry face the cell values are not even read. There is no gradual
  // change: a radius of 1.0e-10 gives 0, and 2.0e-10 the full gradient.
  return isdry(facehydrad, k) ? 0 : computefacegradn(facegrad, cellvar, k);
}
double computefacewetgradt(const facegradtype& facegrad, View1<const double> cellvar,
                           View1<const double> facehydrad, int k)
{
  return isdry(facehydrad, k) ? 0 : computefacegradt(facegrad, cellvar, k);
}
double computefacewetgradtaux(const facegradtype& facegrad, View1<const double> facegradn,
                              View1<const double> facehydrad, int k)
{
  // Only face k itself is tested here; dry faces among the others count with whatever facegradn
  // holds for them.
  return isdry(facehydrad, k) ? 0 : computefacegradtaux(facegrad, facegradn, k);
}
facegradientpair computefacewetgrad(const facegradtype& facegrad, View1<const double> cellvar,
                                    View1<const double> facehydrad, int k)
{
  return isdry(facehydrad, k) ? facegradientpair() : computefacegrad(facegrad, cellvar, k);
}

void computefacegradnall(const facegradtype& facegrad, View1<const double> cellvar, View1<double> facegradn,
                         bool useprt, const gridprtgeomtype* prtgrid)
{
  foreachface(*facegrad.gridgeom, useprt, prtgrid,
              [&](int k) { facegradn(k) = computefacegradn(facegrad, cellvar, k); });
}
void computefacegradtall(const facegradtype& facegrad, View1<const double> cellvar, View1<double> facegradt,
                         bool useprt, const gridprtgeomtype* prtgrid)
{
  foreachface(*facegrad.gridgeom, useprt, prtgrid,
              [&](int k) { facegradt(k) = computefacegradt(facegrad, cellvar, k); });
}
void computefacegradtauxall(const facegradtype& facegrad, View1<const double> facegradn,
                            View1<double> facegradt, bool useprt, const gridprtgeomtype* prtgrid)
{
  // facegradn is read while facegradt is being written, so the two must not share storage.
  foreachface(*facegrad.gridgeom, useprt, prtgrid,
              [&](int k) { facegradt(k) = computefacegradtaux(facegrad, facegradn, k); });
}
void computefacegradall(const facegradtype& facegrad, View1<const double> cellvar, View1<double> facegradn,
                        View1<double> facegradt, bool useprt, const gridprtgeomtype* prtgrid)
{
  computefacegradnall(facegrad, cellvar, facegradn, useprt, prtgrid);
  computefacegradtall(facegrad, cellvar, facegradt, useprt, prtgrid);
}
void computefacegradauxall(const facegradtype& facegrad, View1<const double> cellvar, View1<double> facegradn,
                           View1<double> facegradt, bool useprt, const gridprtgeomtype* prtgrid)
{
  // The order matters: the second step reads the facegradn that the first one fills.
  computefacegradnall(facegrad, cellvar, facegradn, useprt, prtgrid);
  computefacegradtauxall(facegrad, facegradn, facegradt, useprt, prtgrid);
}
void computefacewetgradnall(const facegradtype& facegrad, View1<const double> cellvar,
                            View1<const double> facehydrad, View1<double> facegradn, bool useprt,
                            const gridprtgeomtype* prtgrid)
{
  foreachface(*facegrad.gridgeom, useprt, prtgrid,
              [&](int k) { facegradn(k) = computefacewetgradn(facegrad, cellvar, facehydrad, k); });
}
void computefacewetgradtall(const facegradtype& facegrad, View1<const double> cellvar,
                            View1<const double> facehydrad, View1<double> facegradt, bool useprt,
                            const gridprtgeomtype* prtgrid)
{
  foreachface(*facegrad.gridgeom, useprt, prtgrid,
              [&](int k) { facegradt(k) = computefacewetgradt(facegrad, cellvar, facehydrad, k); });
}
void computefacewetgradtauxall(const facegradtype& facegrad, View1<const double> facegradn,
                               View1<const double> facehydrad, View1<double> facegradt, bool useprt,
                               const gridprtgeomtype* prtgrid)
{
  foreachface(*facegrad.gridgeom, useprt, prtgrid,
              [&](int k) { facegradt(k) = computefacewetgradtaux(facegrad, facegradn, facehydrad, k); });
}
void computefacewetgradall(const facegradtype& facegrad, View1<const double> cellvar,
                           View1<const double> facehydrad, View1<double> facegradn, View1<double> facegradt,
                           bool useprt, const gridprtgeomtype* prtgrid)
{
  computefacewetgradnall(facegrad, cellvar, facehydrad, facegradn, useprt, prtgrid);
  computefacewetgradtall(facegrad, cellvar, facehydrad, facegradt, useprt, prtgrid);
}
void computefacewetgradauxall(const facegradtype& facegrad, View1<const double> cellvar,
                              View1<const double> facehydrad, View1<double> facegradn,
                              View1<double> facegradt, bool useprt, const gridprtgeomtype* prtgrid)
{
  // The wet version must fill facegradn first: it leaves 0 on the dry faces it visits, and the
  // interpolation then takes in no jump of cellvar across them.
  computefacewetgradnall(facegrad, cellvar, facehydrad, facegradn, useprt, prtgrid);
  computefacewetgradtauxall(facegrad, facegradn, facehydrad, facegradt, useprt, prtgrid);
}

} // namespace surface::facegradient
