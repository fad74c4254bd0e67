/*
 * Rebuilds the tangential value at a face from the normal components on faces nearby. On each side
 * a least-squares vector is fitted to three successive faces of the cell there, and its tangential
 * part is a weighted sum of their normal components. The weights depend on the grid alone, so
 * initinterpfaces works them out once, as two coefficients per side and as sparse rows; it must
 * run before the evaluation, and again when the grid changes. The evaluators multiply the rows by
 * the current normal values, and the wet forms reconcile both sides before components or
 * tangential values are stored.
 */
#include "Solver/src/Operators/FaceInterp.h"

#include "LinearAlgebra/src/Matrices/MatricesProducts.h"
#include "Solver/src/Mesh/FaceLoops.h"
#include "Solver/src/Operators/OperatorRows.h"

#include <algorithm>
#include <cmath>

namespace surface::faceinterp {

namespace {

// A face between its neighbours around one cell, and the weights of their sums of nx v and ny v in the
// tangential value of the face. Without a fit there are no faces, and the weights are 0.
struct stencil {
  int faces[3] = {0, 0, 0};
  double c1 = 0;
  double c2 = 0;

  // Factor on the normal component of face i once the two sums are multiplied out. Call it only
  // for a stencil with a fit, since face numbers start at 1 and 0 marks the missing one.
  double weight(const gridgeomtype& gridgeom, int i) const
  {
    return c1 * gridgeom.facenormx(faces[i]) + c2 * gridgeom.facenormy(faces[i]);
  }
};

// Minimises the squared misfit of nx u + ny v to the normal components of the three faces. That
// leads to a symmetric 2 by 2 system whose matrix holds only the normals, so the weights can be
// had before any values are known.
stencil fitface(const gridgeomtype& gridgeom, int k, int cell)
{
  const View1<const int> faces = gridgeometry::getccwfacesaroundcell(gridgeom, cell);
  const int count = faces.size();
  const int place = int(std::find(faces.begin(), faces.end(), k) - faces.begin()) + 1;
  // A face that is not in the cell's list gets place count + 1 and so ends here too.
  if (count < 2 || place > count) return {};
  // The list is a ring: the first face has the last one before it, and the last has the first
  // after it. With two faces in the cell the same neighbour stands on both sides and counts twice.
  const int around[3] = {faces(place > 1 ? place - 1 : count), k, faces(place < count ? place + 1 : 1)};

  double a11 = 0, a12 = 0, a22 = 0;
  for (const int face : around) {
    const double nx = gridgeom.facenormx(face), ny = gridgeom.facenormy(face);
    a11 += nx * nx;
    a12 += nx * ny;
    a22 += ny * ny;
  }
  const double determinant = a11 * a22 - a12 * a12;
  // Nearly parallel normals say nothing about the component across them, and the division below
  // would blow up.
  if (std::abs(determinant) < 1.0e-10) return {};
  const double nx = gridgeom.facenormx(k), ny = gridgeom.facenormy(k);
  // Solves the system for u and v and takes -ny u + nx v, sorted by the two right-hand sums. With
  // normal (1, 0) at face k and (0, 1) at both neighbours, a11 = 1, a12 = 0 and a22 = 2, so c1 = 0
  // and c2 = 0.5: the tangential value is the mean of the neighbours' normal components.
  return {{around[0], around[1], around[2]},
          (-a12 * nx - a22 * ny) / determinant,
          (a11 * nx + a12 * ny) / determinant};
}

// The weights of both sides of a face, each of its neighbours once.
struct entries {
  // Three faces from each side at most, so six places are enough; add makes no check of its own.
  int faces[6];
  double weights[6];
  int count = 0;

  void add(int face, double weight)
  {
    const int i = int(std::find(faces, faces + count, face) - faces);
    if (i == count) {
      faces[count] = face;
      weights[count++] = 0;
    }
    // Face k itself usually comes from both sides, and its two shares must end up in one entry.
    weights[i] += weight;
  }
};

void setcomponents(const gridgeomtype& gridgeom, double nvalface, double tvalfacel, double tvalfacer,
                   View2<double> faceulr, View2<double> facevlr, int k)
{
  const double nx = gridgeom.facenormx(k), ny = gridgeom.facenormy(k);
  // The normal part is common to both sides; only the tangential part may jump. With normal (0.6,
  // 0.8), normal value 1 and tangential value 2 the vector is (0.6 - 1.6, 0.8 + 1.2) = (-1, 2).
  faceulr(1, k) = nvalface * nx - tvalfacel * ny;
  facevlr(1, k) = nvalface * ny + tvalfacel * nx;
  faceulr(2, k) = nvalface * nx - tvalfacer * ny;
  facevlr(2, k) = nvalface * ny + tvalfacer * nx;
}

} // namespace

void initinterpfaces(faceinterptype& interp, const gridgeomtype& gridgeom)
{
  // Clears the whole record first, so the matrices have to be built after it.
  allocateinterpfaces(interp, gridgeom.e);
  foreachitem(gridgeom.e, [&](int k) { initinterponeface(interp, gridgeom, k); });
  initinterponefacedev(interp, gridgeom);
}

void deallocateinterpfaces(faceinterptype& interp, bool) { interp = faceinterptype(); }

void allocateinterpfaces(faceinterptype& interp, int num)
{
  deallocateinterpfaces(interp);
  for (Array1<double>* coeff : {&interp.coeffl1, &interp.coeffl2, &interp.coeffr1, &interp.coeffr2})
    coeff->allocate(num);
}

// Keeps only the two weights of each side, not the faces they belong to; computeinterptanoneface
// finds those again with another fit.
void initinterponeface(faceinterptype& interp, const gridgeomtype& gridgeom, int k)
{
  const stencil left = fitface(gridgeom, k, gridgeom.facelcell(k));
  const stencil right = fitface(gridgeom, k, gridgeom.facercell(k));
  interp.coeffl1(k) = left.c1;
  interp.coeffl2(k) = left.c2;
  interp.coeffr1(k) = right.c1;
  interp.coeffr2(k) = right.c2;
}

void initinterponefacedev(faceinterptype& interp, const gridgeomtype& gridgeom)
{
  initinterponefacedevtanside(gridgeom, interp.coefftl, gridgeom.facelcell);
  initinterponefacedevtanside(gridgeom, interp.coefftr, gridgeom.facercell);
  // Reads the rows of the two sides, so it has to come last.
  initinterponefacedevtan(gridgeom, interp.coefftl, interp.coefftr, interp.coefft);
}

void initinterponefacedevtanside(const gridgeomtype& gridgeom, dmatrix& coefftlr,
                                 View1<const int> facesidecell)
{
  buildoperator(coefftlr, gridgeom.e, [&](int k, const auto& add) {
    const stencil side = fitface(gridgeom, k, facesidecell(k));
    // A zero on the diagonal stands for a side without a fit, and the product of that row is then
    // 0.
    if (!side.faces[0]) return add(k, 0);
    for (int i = 0; i < 3; ++i) {
      const double weight = side.weight(gridgeom, i);
      // Leaves out faces whose weight is only rounding noise, such as face k itself on a
      // rectangular cell.
      if (std::abs(weight) > 1.0e-15) add(side.faces[i], weight);
    }
  });
}

void initinterponefacedevtan(const gridgeomtype& gridgeom, const dmatrix& coefftl, const dmatrix& coefftr,
                             dmatrix& coefft)
{
  buildoperator(coefft, gridgeom.e, [&](int k, const auto& add) {
    entries row;
    // The entries of row k run from ia(k) up to, but not including, ia(k + 1). A face with weight
    // 0.2 on the left and 0.4 on the right gets 0.1 + 0.2 = 0.3.
    for (const dmatrix* side : {&coefftl, &coefftr})
      for (int i = side->ia(k); i < side->ia(k + 1); ++i) row.add(side->ja(i), 0.5 * side->a(i));
    for (int i = 0; i < row.count; ++i) add(row.faces[i], row.weights[i]);
  });
}

void computefaceinterpcoeffindex(const gridgeomtype& gridgeom, int k, int j, double (&ct)[3], int (&idx)[3])
{
  const stencil side = fitface(gridgeom, k, j);
  for (int i = 0; i < 3; ++i) {
    idx[i] = side.faces[i];
    // Without a fit the index is 0, and the normals must not be read with it.
    ct[i] = idx[i] ? side.weight(gridgeom, i) : 0;
  }
}

void computeinterptanonefacedev(const faceinterptype& interp, View1<const double> nvalfaces,
                                double& tvalfacel, double& tvalfacer, int k)
{
  tvalfacel = matrices::prodentry_mv(interp.coefftl, nvalfaces, k);
  tvalfacer = matrices::prodentry_mv(interp.coefftr, nvalfaces, k);
}

double computeinterptanfacedev(const faceinterptype& interp, View1<const double> nvalfaces, int k)
{
  return matrices::prodentry_mv(interp.coefft, nvalfaces, k);
}

// Fits the faces around again but takes the stored coefficients, so interp must have been set up
// from this same grid.
void computeinterptanoneface(const faceinterptype& interp, const gridgeomtype& gridgeom,
                             View1<const double> nvalfaces, double& n1, double& n2, double& nvalface,
                             double& tvalfacel, double& tvalfacer, int k)
{
  n1 = gridgeom.facenormx(k);
  n2 = gridgeom.facenormy(k);
  nvalface = nvalfaces(k);
  const auto side = [&](int cell, double c1, double c2) {
    const stencil around = fitface(gridgeom, k, cell);
    double b1 = 0, b2 = 0;
    for (const int face : around.faces) {
      // One missing face means that the whole side has no fit, and its value is 0.
      if (!face) return 0.0;
      b1 += gridgeom.facenormx(face) * nvalfaces(face);
      b2 += gridgeom.facenormy(face) * nvalfaces(face);
    }
    return c1 * b1 + c2 * b2;
  };
  tvalfacel = side(gridgeom.facelcell(k), interp.coeffl1(k), interp.coeffl2(k));
  tvalfacer = side(gridgeom.facercell(k), interp.coeffr1(k), interp.coeffr2(k));
}

void computeinterpfaces(const faceinterptype& interp, const gridgeomtype& gridgeom,
                        View1<const double> nvalfaces, View2<double> faceulr, View2<double> facevlr,
                        bool useprt, const gridprtgeomtype* prtgrid)
{
  foreachface(gridgeom, useprt, prtgrid,
              [&](int k) { computeinterponeface(interp, gridgeom, nvalfaces, faceulr, facevlr, k); });
}

void computeinterponeface(const faceinterptype& interp, const gridgeomtype& gridgeom,
                          View1<const double> nvalfaces, View2<double> faceulr, View2<double> facevlr, int k)
{
  double tvalfacel, tvalfacer;
  computeinterptanonefacedev(interp, nvalfaces, tvalfacel, tvalfacer, k);
  setcomponents(gridgeom, nvalfaces(k), tvalfacel, tvalfacer, faceulr, facevlr, k);
}

void computeinterpwetfaces(const faceinterptype& interp, const gridgeomtype& gridgeom,
                           View1<const double> areafaces, View1<const int> bdrycellfromface,
                           View1<const double> nvalfaces, View2<double> faceulr, View2<double> facevlr,
                           bool useprt, const gridprtgeomtype* prtgrid)
{
  foreachface(gridgeom, useprt, prtgrid, [&](int k) {
    computeinterponewetface(interp, gridgeom, areafaces, bdrycellfromface, nvalfaces, faceulr, facevlr, k);
  });
}

void computeinterponewetface(const faceinterptype& interp, const gridgeomtype& gridgeom,
                             View1<const double> areafaces, View1<const int> bdrycellfromface,
                             View1<const double> nvalfaces, View2<double> faceulr, View2<double> facevlr,
                             int k)
{
  double tvalfacel, tvalfacer;
  computeinterptanonefacedev(interp, nvalfaces, tvalfacel, tvalfacer, k);
  // Has to come before the components are formed, so that both sides get the same vector on a wet
  // face.
  avgonetanwetface(areafaces, bdrycellfromface, tvalfacel, tvalfacer, k);
  setcomponents(gridgeom, nvalfaces(k), tvalfacel, tvalfacer, faceulr, facevlr, k);
}

void avgonetanwetface(View1<const double> areafaces, View1<const int> bdrycellfromface, double& tvalfacel,
                      double& tvalfacer, int k)
{
  // The boundary is tested first, whatever the area: a mean with the side that has nothing to fit
  // would halve the value.
  if (bdrycellfromface(k) >= 1)
    tvalfacer = tvalfacel;
  else if (areafaces(k) > 0)
    tvalfacel = tvalfacer = 0.5 * (tvalfacel + tvalfacer);
}

void avgonewetface(View1<const double> areafaces, View1<const int> bdrycellfromface, View2<double> faceulr,
                   View2<double> facevlr, int k)
{
  // The elements are passed by reference and changed in place. Both sides share the normal part,
  // so averaging the components amounts to averaging the tangential values.
  avgonetanwetface(areafaces, bdrycellfromface, faceulr(1, k), faceulr(2, k), k);
  avgonetanwetface(areafaces, bdrycellfromface, facevlr(1, k), facevlr(2, k), k);
}

void computeinterptanwetfaces(const faceinterptype& interp, const gridgeomtype& gridgeom,
                              View1<const double> areafaces, View1<const int> bdrycellfromface,
                              View1<const double> nvalfaces, View1<double> tvalfaces, bool useprt,
                              const gridprtgeomtype* prtgrid)
{
  foreachface(gridgeom, useprt, prtgrid, [&](int k) {
    computeinterptanwetface(interp, areafaces, bdrycellfromface, nvalfaces, tvalfaces, k);
  });
}

void computeinterptanwetface(const faceinterptype& interp, View1<const double> areafaces,
                             View1<const int> bdrycellfromface, View1<const double> nvalfaces,
                             View1<double> tvalfaces, int k)
{
  double tvalfacel, tvalfacer;
  computeinterptanonefacedev(interp, nvalfaces, tvalfacel, tvalfacer, k);
  avgonetanwetface(areafaces, bdrycellfromface, tvalfacel, tvalfacer, k);
  // On a wet or boundary face both sides agree by now. On a dry inner face this is the value of
  // the left side.
  tvalfaces(k) = tvalfacel;
}

void computeinterptanfaces(const gridgeomtype& gridgeom, View1<const double> nvalfaces,
                           View2<const double> faceulr, View2<const double> facevlr, View1<double> facevelt,
                           bool useprt, const gridprtgeomtype* prtgrid)
{
  foreachface(gridgeom, useprt, prtgrid,
              [&](int k) { computeinterptanface(gridgeom, nvalfaces, faceulr, facevlr, facevelt(k), k); });
}

void computeinterptanface(const gridgeomtype& gridgeom, View1<const double> facevel,
                          View2<const double> faceulr, View2<const double> facevlr, double& tvelface, int k)
{
  const double nx = gridgeom.facenormx(k), ny = gridgeom.facenormy(k), normal = facevel(k);
  // Divides by the larger part of the normal, or nearly so.
  const auto side = [&](int s) {
    // Inverts setcomponents, from u or from v. ny divides as soon as it exceeds 0.01 in size, even
    // where nx is larger; nx takes over only below that, where a unit normal has it close to 1.
    // With normal (0.6, 0.8), normal value 1 and u = -1 this gives (0.6 + 1) / 0.8 = 2.
    return std::abs(ny) > 0.01 ? (normal * nx - faceulr(s, k)) / ny : (facevlr(s, k) - normal * ny) / nx;
  };
  const double left = side(1), right = side(2);
  // A side at zero counts as having no value, as behind a boundary face, and the other is taken
  // whole: 0 and 3 give 3, while 2 and 4 give their mean 3.
  if (std::abs(left) < 1.0e-30)
    tvelface = right;
  else if (std::abs(right) < 1.0e-30)
    tvelface = left;
  else
    tvelface = 0.5 * (left + right);
}

} // namespace surface::faceinterp
