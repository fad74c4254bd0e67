// What passes the faces of the mesh, from the left to the right cell, in the state's unit times ft3/s.
#pragma once

#include "Transport/src/Setup/TranCoeffData.h"

namespace surface::transportcoeffdata {

// All terms that the settings switch on: for each face and state, or summed over the states.
template <class T>
void computetrancoeffdatafacefluxall(const trancoeffdatatype& trancoeffdata,
                                     const trancontroltype& trancontrol, View2<const double> cellstate,
                                     View2<T> faceflux);
template <class T>
void computetrancoeffdatafacefluxsum(const trancoeffdatatype& trancoeffdata,
                                     const trancontroltype& trancontrol, View2<const double> cellstate,
                                     View1<T> facefluxsum);
inline constexpr auto& computetrancoeffdatafacefluxall_d = computetrancoeffdatafacefluxall<double>;
inline constexpr auto& computetrancoeffdatafacefluxall_r = computetrancoeffdatafacefluxall<float>;
inline constexpr auto& computetrancoeffdatafacefluxsum_d = computetrancoeffdatafacefluxsum<double>;
inline constexpr auto& computetrancoeffdatafacefluxsum_r = computetrancoeffdatafacefluxsum<float>;

// The terms, of one face and state.
inline double upwindflux(const trancoeffdatatype& trancoeffdata, View2<const double> cellstate, int face,
                         int state)
{
  const gridgeomtype& gridgeom = *trancoeffdata.gridgeom;
  const int upwind = trancoeffdata.faceflow(face) > 0 ? gridgeom.facelcell(face) : gridgeom.facercell(face);
  return advectiveflow(trancoeffdata, face, state) * cellstate(upwind, state);
}
// None through the boundary.
inline double centralflux(const trancoeffdatatype& trancoeffdata, View2<const double> cellstate, int face,
                          int state)
{
  const int left = trancoeffdata.gridgeom->facelcell(face), right = trancoeffdata.gridgeom->facercell(face);
  if (right > trancoeffdata.numcellsint) return 0;
  return diffusionterm(trancoeffdata, face, state) * (cellstate(left, state) - cellstate(right, state));
}
inline double advectivecorrection(const trancoeffdatatype& trancoeffdata, View2<const double>, int face,
                                  int state)
{
  return trancoeffdata.faceadvdefcor(face, state);
}
inline double diffusivecorrection(const trancoeffdatatype& trancoeffdata, View2<const double>, int face,
                                  int state)
{
  return -trancoeffdata.facediffdefcor(face, state);
}

// One term: of all faces, of one, or of one state there. A table gets the states apart, an array their sum.
template <auto term, bool replaces = false>
struct fluxterm {
  static void enter(double& entry, double flux) { entry = replaces ? flux : entry + flux; }

  void operator()(const trancoeffdatatype& trancoeffdata, View2<const double> cellstate,
                  View2<double> faceflux, int state, int face) const
  {
    enter(faceflux(face, state), term(trancoeffdata, cellstate, face, state));
  }
  void operator()(const trancoeffdatatype& trancoeffdata, View2<const double> cellstate,
                  View2<double> faceflux, int face) const
  {
    for (int s = 1; s <= trancoeffdata.numstates; ++s) (*this)(trancoeffdata, cellstate, faceflux, s, face);
  }
  void operator()(const trancoeffdatatype& trancoeffdata, View2<const double> cellstate,
                  View1<double> facefluxsum, int face) const
  {
    double sum = 0;
    for (int s = 1; s <= trancoeffdata.numstates; ++s) sum += term(trancoeffdata, cellstate, face, s);
    enter(facefluxsum(face), sum);
  }
  void operator()(const trancoeffdatatype& trancoeffdata, View2<const double> cellstate, auto&& result) const
  {
    foreachitem(trancoeffdata.numfaces, [&](int face) { (*this)(trancoeffdata, cellstate, result, face); });
  }
};
// A term that the record holds, and that needs no states.
template <auto term>
struct storedterm {
  void operator()(const trancoeffdatatype& trancoeffdata, auto&& result, auto... place) const
  {
    fluxterm<term>()(trancoeffdata, {}, result, place...);
  }
};

// Replace what the result holds.
inline constexpr fluxterm<upwindflux, true> computetrancoeffdatafacefluxadvupwindall,
    computetrancoeffdatafacefluxadvupwindsum, computetrancoeffdatafacefluxadvupwindface,
    computetrancoeffdatafacefluxadvupwindsumface, computetrancoeffdatafacefluxadvupwindstateface;
// Add to what the result holds.
inline constexpr fluxterm<centralflux> computetrancoeffdatafacefluxdiffcentralall,
    computetrancoeffdatafacefluxdiffcentralsum, computetrancoeffdatafacefluxdiffcentralface,
    computetrancoeffdatafacefluxdiffcentralsumface;
inline constexpr storedterm<advectivecorrection> computetrancoeffdatafacefluxadvdefcorall,
    computetrancoeffdatafacefluxadvdefcorsum, computetrancoeffdatafacefluxadvdefcorface,
    computetrancoeffdatafacefluxadvdefcorsumface;
inline constexpr storedterm<diffusivecorrection> computetrancoeffdatafacefluxdiffdefcorall,
    computetrancoeffdatafacefluxdiffdefcorsum, computetrancoeffdatafacefluxdiffdefcorface,
    computetrancoeffdatafacefluxdiffdefcorsumface, computetrancoeffdatafacefluxdiffdefcorstateface;

} // namespace surface::transportcoeffdata
