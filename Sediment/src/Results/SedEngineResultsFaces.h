// Results by face: the mass that crosses it in a second, positive from its left to its right cell.
#pragma once

#include "Sediment/src/Results/SedEngineResults.h"

namespace surface::sedenginemodule {

// What does cross, or what would if the upwind cell held its capacity. At a boundary that is the inner cell,
// whichever way the water flows.
enum class faceload { rate, capacity };

// Without a value, all faces in their order. A list may name a face more than once.
using facelist = std::optional<View1<const int>>;

// In kg/s or lb/s. Bed and suspended load are shares of the total one; under the other transport models the
// whole result is 0.
template <class T>
void fillfaces(sedenginetype& sedengine, const sedcontroltype& sedcontrol, faceload load, loadkind kind,
               classrange classes, View1<T> result, bool issi, facelist faceindex);

template <class T, faceload load, loadkind kind>
struct facesum {
  void operator()(sedenginetype& sedengine, const sedcontroltype& sedcontrol, View1<T> result, bool issi,
                  facelist faceindex = {}) const
  {
    fillfaces(sedengine, sedcontrol, load, kind, everyclass(sedengine), result, issi, faceindex);
  }
};

template <class T, faceload load, loadkind kind>
struct faceclass {
  void operator()(sedenginetype& sedengine, const sedcontroltype& sedcontrol, int grain, View1<T> result,
                  bool issi, facelist faceindex = {}) const
  {
    fillfaces(sedengine, sedcontrol, load, kind, {grain, grain}, result, issi, faceindex);
  }
};

template <class T, loadkind kind>
using ratesum = facesum<T, faceload::rate, kind>;
template <class T, loadkind kind>
using rateofclass = faceclass<T, faceload::rate, kind>;
template <class T, loadkind kind>
using capacitysum = facesum<T, faceload::capacity, kind>;
template <class T, loadkind kind>
using capacityofclass = faceclass<T, faceload::capacity, kind>;

inline constexpr ratesum<double, loadkind::total> postprocesssedenginefacetranratetotsum_d;
inline constexpr ratesum<float, loadkind::total> postprocesssedenginefacetranratetotsum_r;
inline constexpr rateofclass<double, loadkind::total> postprocesssedenginefacetranratetotgrain_d;
inline constexpr rateofclass<float, loadkind::total> postprocesssedenginefacetranratetotgrain_r;
inline constexpr ratesum<double, loadkind::bed> postprocesssedenginefacetranratebedsum_d;
inline constexpr ratesum<float, loadkind::bed> postprocesssedenginefacetranratebedsum_r;
inline constexpr rateofclass<double, loadkind::bed> postprocesssedenginefacetranratebedgrain_d;
inline constexpr rateofclass<float, loadkind::bed> postprocesssedenginefacetranratebedgrain_r;
inline constexpr ratesum<double, loadkind::suspended> postprocesssedenginefacetranratesussum_d;
inline constexpr ratesum<float, loadkind::suspended> postprocesssedenginefacetranratesussum_r;
inline constexpr rateofclass<double, loadkind::suspended> postprocesssedenginefacetranratesusgrain_d;
inline constexpr rateofclass<float, loadkind::suspended> postprocesssedenginefacetranratesusgrain_r;

inline constexpr capacitysum<double, loadkind::total> postprocesssedenginefacetrancapactotsum_d;
inline constexpr capacitysum<float, loadkind::total> postprocesssedenginefacetrancapactotsum_r;
inline constexpr capacityofclass<double, loadkind::total> postprocesssedenginefacetrancapactotgrain_d;
inline constexpr capacityofclass<float, loadkind::total> postprocesssedenginefacetrancapactotgrain_r;
inline constexpr capacitysum<double, loadkind::bed> postprocesssedenginefacetrancapacbedsum_d;
inline constexpr capacitysum<float, loadkind::bed> postprocesssedenginefacetrancapacbedsum_r;
inline constexpr capacityofclass<double, loadkind::bed> postprocesssedenginefacetrancapacbedgrain_d;
inline constexpr capacityofclass<float, loadkind::bed> postprocesssedenginefacetrancapacbedgrain_r;
inline constexpr capacitysum<double, loadkind::suspended> postprocesssedenginefacetrancapacsussum_d;
inline constexpr capacitysum<float, loadkind::suspended> postprocesssedenginefacetrancapacsussum_r;
inline constexpr capacityofclass<double, loadkind::suspended> postprocesssedenginefacetrancapacsusgrain_d;
inline constexpr capacityofclass<float, loadkind::suspended> postprocesssedenginefacetrancapacsusgrain_r;

// The bed load's capacity at one face, by class, slug/s.
void postprocesssedenginefacetrancapacbedface_d(sedenginetype& sedengine, const sedcontroltype& sedcontrol,
                                                const sedsetuptype& sedsetup, int face,
                                                View1<double> faceeqflux);

} // namespace surface::sedenginemodule
