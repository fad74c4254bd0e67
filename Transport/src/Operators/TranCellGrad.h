// The gradient of a quantity in each internal cell, from the values of its neighbours.
#pragma once

#include "LinearAlgebra/src/Matrices/MatricesProducts.h"
#include "Transport/src/Settings/TranControl.h"

namespace surface {

struct gridgeomtype;
struct bdrygeomtype;
struct tranfaceinterptype;

struct trancellgradtype {
  int numcells = 0;
  int numcellsint = 0;
  int numfaces = 0;
  int gradmethodid = transportcontrol::nocellgradient;
  int limmethodid = transportcontrol::nolimiter;
  // A row for each internal cell, 1/ft; all four share one pattern.
  dmatrix coeffx;
  dmatrix coeffy;
  dmatrix coeffwetx; // from wet neighbours alone
  dmatrix coeffwety;
  bool isuptodatecoeffwet = false;
};

namespace transportcellgradient {

using enum transportcontrol::cellgradient;

// Every method but 0 gives least squares.
void inittrancellgrad(trancellgradtype& trancellgrad, int gradmethodid, const gridgeomtype& gridgeom,
                      const bdrygeomtype& bdrygeom, const tranfaceinterptype* tranfaceinterp = nullptr);
void deallocatetrancellgrad(trancellgradtype& trancellgrad);
// Builds an operator that is absent; 0 releases it.
void settrancellgradcellgradmethodid(trancellgradtype& trancellgrad, int gradmethodid,
                                     const gridgeomtype& gridgeom, const bdrygeomtype& bdrygeom);
inline void settrancellgradcelllimmethodid(trancellgradtype& trancellgrad, int limmethodid,
                                           const gridgeomtype&, const bdrygeomtype&)
{
  trancellgrad.limmethodid = limmethodid;
}

// New matrices of zeros. Least squares knows internal cells only; Green-Gauss also has columns for boundary
// cells.
void inittrancellgradstructwls(trancellgradtype& trancellgrad, const gridgeomtype& gridgeom,
                               const bdrygeomtype& bdrygeom);
void inittrancellgradstructgg(trancellgradtype& trancellgrad, const gridgeomtype& gridgeom,
                              const bdrygeomtype& bdrygeom);
void inittrancellgradcoeffstructwls(dmatrix& coeff, const gridgeomtype& gridgeom,
                                    const bdrygeomtype& bdrygeom);
void inittrancellgradcoeffstructgg(dmatrix& coeff, const gridgeomtype& gridgeom,
                                   const bdrygeomtype& bdrygeom);

// The coefficients where all cells are wet, with their pattern.
void inittrancellgradcoeffwls(trancellgradtype& trancellgrad, const gridgeomtype& gridgeom,
                              const bdrygeomtype& bdrygeom);
void inittrancellgradcoeffgg(trancellgradtype& trancellgrad, const gridgeomtype& gridgeom,
                             const bdrygeomtype& bdrygeom);
// The rows of one cell, in a pattern that is there.
void inittrancellgradcoeffggcell(trancellgradtype& trancellgrad, const gridgeomtype& gridgeom,
                                 const bdrygeomtype& bdrygeom, int j);
// Shifts every row to the sum 0.
void inittrancellgradnormalize(trancellgradtype& trancellgrad);
void inittrancellgradcoeffnormalize(dmatrix& coeff);

// The rows of one cell from its wet neighbours. Where these lie on one line, least squares gives the gradient
// along that line.
void computetrancellgradcoeffwlscell(dmatrix& coeffx, dmatrix& coeffy, const gridgeomtype& gridgeom,
                                     const bdrygeomtype& bdrygeom, View1<const double> cellvolstate,
                                     View1<const double> faceareastate, int j);
void computetrancellgradcoeffggcell(dmatrix& coeffx, dmatrix& coeffy, const gridgeomtype& gridgeom,
                                    const bdrygeomtype& bdrygeom, View1<const double> cellvolstate,
                                    View1<const double> faceareastate, int j);

enum stencilstatus : int { drystencil, wetstencil, partlywetstencil };
int computetrancellgradstencilstatus(const trancellgradtype& trancellgrad, const gridgeomtype& gridgeom,
                                     View1<const double> cellvolstate, View1<const double> faceareastate,
                                     int j);

// The wet rows follow the volumes and areas of the first update after a reset.
inline void resettrancellgrad(trancellgradtype& trancellgrad) { trancellgrad.isuptodatecoeffwet = false; }
void updatetrancellgradwet(trancellgradtype& trancellgrad, const gridgeomtype& gridgeom,
                           const bdrygeomtype& bdrygeom, View1<const double> cellvolstate,
                           View1<const double> faceareastate);

// The wet rows by one method: of all cells, or of cell j.
template <auto rebuild>
struct wetrows {
  void operator()(trancellgradtype& trancellgrad, const gridgeomtype& gridgeom, const bdrygeomtype& bdrygeom,
                  View1<const double> cellvolstate, View1<const double> faceareastate) const;
  void operator()(trancellgradtype& trancellgrad, const gridgeomtype& gridgeom, const bdrygeomtype& bdrygeom,
                  View1<const double> cellvolstate, View1<const double> faceareastate, int j) const;
};
inline constexpr wetrows<computetrancellgradcoeffggcell> updatetrancellgradwetgg, updatetrancellgradwetggcell;
inline constexpr wetrows<computetrancellgradcoeffwlscell> updatetrancellgradwetwls,
    updatetrancellgradwetwlscell;

// One component of the gradient of an array over the cells, or of a field with a column for each state: in
// one cell, or in all internal ones.
template <auto coeff>
struct component {
  void operator()(const trancellgradtype& trancellgrad, int cell, View1<const double> cellvar,
                  double& grad) const
  {
    grad = matrices::prodentry_mv(trancellgrad.*coeff, cellvar, cell);
  }
  void operator()(const trancellgradtype& trancellgrad, int cell, View2<const double> cellvar,
                  View1<double> grad) const
  {
    for (int s = 1; s <= cellvar.columns(); ++s) (*this)(trancellgrad, cell, cellvar.column(s), grad(s));
  }
  void operator()(const trancellgradtype& trancellgrad, View1<const double> cellvar,
                  View1<double> cellgrad) const
  {
    matrices::prod_mv(trancellgrad.*coeff, cellvar, cellgrad);
  }
  void operator()(const trancellgradtype& trancellgrad, View2<const double> cellvar,
                  View2<double> cellgrad) const
  {
    matrices::prod_mu(trancellgrad.*coeff, cellvar, cellgrad);
  }
};

// Both components.
template <auto coeffx, auto coeffy>
struct components {
  void operator()(const trancellgradtype& trancellgrad, int cell, const auto& cellvar, auto&& gradx,
                  auto&& grady) const
  {
    component<coeffx>()(trancellgrad, cell, cellvar, gradx);
    component<coeffy>()(trancellgrad, cell, cellvar, grady);
  }
  void operator()(const trancellgradtype& trancellgrad, int cell, View1<const double> cellvar,
                  View1<double> gradxy) const
  {
    (*this)(trancellgrad, cell, cellvar, gradxy(1), gradxy(2));
  }
  void operator()(const trancellgradtype& trancellgrad, View1<const double> cellvar, View1<double> cellgradx,
                  View1<double> cellgrady) const
  {
    matrices::prod_mmv(trancellgrad.*coeffx, trancellgrad.*coeffy, cellvar, cellgradx, cellgrady);
  }
  void operator()(const trancellgradtype& trancellgrad, View2<const double> cellvar, View2<double> cellgradx,
                  View2<double> cellgrady) const
  {
    matrices::prod_mmu(trancellgrad.*coeffx, trancellgrad.*coeffy, cellvar, cellgradx, cellgrady);
  }
};

inline constexpr component<&trancellgradtype::coeffx> computetrancellgradxarraycell,
    computetrancellgradxfieldcell, computetrancellgradxarrayall, computetrancellgradxfieldall;
inline constexpr component<&trancellgradtype::coeffy> computetrancellgradyarraycell,
    computetrancellgradyfieldcell, computetrancellgradyarrayall, computetrancellgradyfieldall;
inline constexpr component<&trancellgradtype::coeffwetx> computetrancellgradwetxarraycell,
    computetrancellgradwetxfieldcell, computetrancellgradwetxarrayall, computetrancellgradwetxfieldall;
inline constexpr component<&trancellgradtype::coeffwety> computetrancellgradwetyarraycell,
    computetrancellgradwetyfieldcell, computetrancellgradwetyarrayall, computetrancellgradwetyfieldall;
inline constexpr components<&trancellgradtype::coeffx, &trancellgradtype::coeffy>
    computetrancellgradarraycell, computetrancellgradarraycellxy, computetrancellgradfieldcell,
    computetrancellgradarrayall, computetrancellgradfieldall;
inline constexpr components<&trancellgradtype::coeffwetx, &trancellgradtype::coeffwety>
    computetrancellgradwetarraycell, computetrancellgradwetarraycellxy, computetrancellgradwetfieldcell,
    computetrancellgradwetarrayall, computetrancellgradwetfieldall;

} // namespace transportcellgradient
} // namespace surface
