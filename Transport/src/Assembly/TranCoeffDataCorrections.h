// Deferred corrections: what a scheme of higher order carries through a face beyond what the matrix does.
// They are computed from known states, and go to the right-hand side.
#pragma once

#include "Transport/src/Setup/TranCoeffData.h"

namespace surface::transportcoeffdata {

// The states, their gradients and the weight cnt are those of one time level. The corrections are stored for
// each face and state, and added to rhst. A face beside a dry cell has none, and a boundary face no advective
// one.
void computetranfacedefcoradv(const trancoeffdatatype& trancoeffdata, const trancontroltype& trancontrol,
                              const transetuptype& transetup, View2<const double> cellstatet,
                              View2<const double> cellgradtx, View2<const double> cellgradty,
                              View2<double> faceadvdefcort, View2<double> rhst, double cnt);
void computetranfacedefcordiff(trancoeffdatatype& trancoeffdata, const trancontroltype& trancontrol,
                               const transetuptype& transetup, View2<const double> cellstatet,
                               View2<double> facediffdefcort, View2<double> rhst, double cnt);
void computetranfacedefcoradvdiff(trancoeffdatatype& trancoeffdata, const trancontroltype& trancontrol,
                                  const transetuptype& transetup, View2<const double> cellstatet,
                                  View2<const double> cellgradtx, View2<const double> cellgradty,
                                  View2<double> faceadvdefcort, View2<double> facediffdefcort,
                                  View2<double> rhst, double cnt);

// How the value on a face is found: by a flux limiter, from the ratio of the gradient behind the face to that
// across it; or without one, along the upwind cell's gradient.
enum class Facevalue {
  secondupwind,  // ratio from the second cell upwind
  inflows,       // from all inflows of the upwind cell
  virtualupwind, // from the upwind cell's gradient (Darwish and Moukalled 2003)
  extrapolated   // no limiter
};

// The advective corrections of face k alone; for serial code, since faces share their cells.
template <Facevalue method>
struct correctface {
  void operator()(const trancoeffdatatype& trancoeffdata, const trancontroltype& trancontrol,
                  View2<const double> cellstatet, View2<const double> cellgradtx,
                  View2<const double> cellgradty, View2<double> faceadvdefcort, View2<double> rhst,
                  double cnt, int k) const;
  void operator()(const trancoeffdatatype& trancoeffdata, const trancontroltype& trancontrol,
                  View2<const double> cellstatet, View2<double> faceadvdefcort, View2<double> rhst,
                  double cnt, int k) const
  {
    (*this)(trancoeffdata, trancontrol, cellstatet, {}, {}, faceadvdefcort, rhst, cnt, k);
  }
};
inline constexpr correctface<Facevalue::secondupwind> computetranfacedefcoradvsanchezface;
inline constexpr correctface<Facevalue::inflows> computetranfacedefcoradvsanchezfaceold;
inline constexpr correctface<Facevalue::virtualupwind> computetranfacedefcoradvdarwishface,
    computetranfacedefcoradvdarwishneface;
inline constexpr correctface<Facevalue::extrapolated> computetranfacedefcoradvsouface;
void computetranfacedefcordiffface(trancoeffdatatype& trancoeffdata, const trancontroltype& trancontrol,
                                   const transetuptype& transetup, View2<const double> cellstatet,
                                   View2<double> facediffdefcort, View2<double> rhst, double cnt, int k);

// The face ku of cell jc that lies against face k, and the cell ju behind it; 0 and jc when there is none.
// Among four or six faces it is the opposite one, else the one that brings most water from that side.
void computetrancoeffdatasecondupwind(const trancoeffdatatype& trancoeffdata, int k, int jc, int& ku,
                                      int& ju);

// Adds the corrections that the record holds to the rows of all cells, or of cell j.
template <bool advective, bool diffusive>
struct addstored {
  void operator()(const trancoeffdatatype& trancoeffdata, View2<double> rhs) const;
  void operator()(const trancoeffdatatype& trancoeffdata, View2<double> rhs, int j) const;
};
inline constexpr addstored<true, false> updatetranmatrixrhsadv, updatetranmatrixrhsadvcell;
inline constexpr addstored<false, true> updatetranmatrixrhsdiff, updatetranmatrixrhsdiffcell;
inline constexpr addstored<true, true> updatetranmatrixrhsadvdiff, updatetranmatrixrhsadvdiffcell;

// The gradients of all states over the wet cells, limited as the record's operator says; unless the flag is
// set.
void updatetrancoeffdatacellgrad(trancoeffdatatype& trancoeffdata, const trancontroltype& trancontrol,
                                 View2<const double> cellstate, View2<double> cellgradx,
                                 View2<double> cellgrady, bool& isuptodatecellgrad);
// Before any limiter, by this method.
void computewetgradients(trancoeffdatatype& trancoeffdata, int gradmethodid, View2<const double> cellstate,
                         View2<double> cellgradx, View2<double> cellgrady);

} // namespace surface::transportcoeffdata
