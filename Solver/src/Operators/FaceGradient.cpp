#include "Solver/src/Operators/FaceGradient.h"

#include "LinearAlgebra/src/Matrices/MatricesProducts.h"
#include "Solver/src/Mesh/FaceLoops.h"
#include "Solver/src/Operators/OperatorRows.h"

#include <algorithm>

namespace surface::facegradient {

namespace {

// A dry face has no gradient; a radius that is not a number counts as wet.
bool isdry(View1<const double> facehydrad, int k) { return facehydrad(k) <= 1.0e-10; }

// The cells around one node of a face. Each weighs by the piece of the polygon's outline that belongs to it,
// here measured along (dx, dy).
struct cellring {
  const gridgeomtype& gridgeom;
  View1<const int> cells;
  double dx;
  double dy;

  double weight(int i) const
  {
    if (cells.size() < 3) return 0;
    const int next = cells(i < cells.size() ? i + 1 : 1), previous = cells(i > 1 ? i - 1 : cells.size());
    return -0.5 * (dx * (gridgeom.cellx(next) - gridgeom.cellx(previous)) +
                   dy * (gridgeom.celly(next) - gridgeom.celly(previous)));
  }
  double weightofcell(int cell) const
  {
    const int i = int(std::find(cells.begin(), cells.end(), cell) - cells.begin()) + 1;
    return i > cells.size() ? 0 : weight(i);
  }
};

} // namespace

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
    if (bdrygeom.iscellbdry(right)) return;
    const int tail = gridgeom.facetnode(k), head = gridgeom.facehnode(k);
    const double dx = gridgeom.cellx(right) - gridgeom.cellx(left);
    const double dy = gridgeom.celly(right) - gridgeom.celly(left);
    const double area = 1 / gridgeom.nodeainv(tail) + 1 / gridgeom.nodeainv(head);
    const double factor =
        (dx * gridgeom.facenormx(k) + dy * gridgeom.facenormy(k)) / (dx * dx + dy * dy) / area;
    const cellring tailring{gridgeom, gridgeometry::getccwcellsaroundnode(gridgeom, tail), dx, dy};
    const cellring headring{gridgeom, gridgeometry::getccwcellsaroundnode(gridgeom, head), dx, dy};
    const auto addcell = [&](int cell, double weight) {
      if (weight != 0) add(cell, factor * weight);
    };
    for (int i = 1; i <= tailring.cells.size(); ++i)
      addcell(tailring.cells(i), tailring.weight(i) + headring.weightofcell(tailring.cells(i)));
    for (int i = 1; i <= headring.cells.size(); ++i)
      if (std::find(tailring.cells.begin(), tailring.cells.end(), headring.cells(i)) == tailring.cells.end())
        addcell(headring.cells(i), headring.weight(i));
  });
}

void deallocatefacegrad(facegradtype& facegrad, bool includetangential, bool inclhardpntrs)
{
  if (inclhardpntrs) matrices::harddeallocatematrix(facegrad.gradcoeffn);
  if (inclhardpntrs && includetangential) matrices::harddeallocatematrix(facegrad.gradcoefft);
  facegrad.gradtfaceinterp = nullptr;
  facegrad.gridgeom = nullptr;
}

double computefacegradn(const facegradtype& facegrad, View1<const double> cellvar, int k)
{
  return matrices::prodentry_mv(facegrad.gradcoeffn, cellvar, k);
}
double computefacegradt(const facegradtype& facegrad, View1<const double> cellvar, int k)
{
  return matrices::prodentry_mv(facegrad.gradcoefft, cellvar, k);
}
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
  computefacewetgradnall(facegrad, cellvar, facehydrad, facegradn, useprt, prtgrid);
  computefacewetgradtauxall(facegrad, facegradn, facehydrad, facegradt, useprt, prtgrid);
}

} // namespace surface::facegradient
