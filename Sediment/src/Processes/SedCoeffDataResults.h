// Results from the coefficients, as the last step left them.
#pragma once

#include "Common/src/Arrays.h"

#include <optional>

namespace surface {

struct sedcoeffdatatype;
struct sedcontroltype;
struct sedsetuptype;

namespace sedcoeffdatamodule {

// The share of each internal cell's load that is in suspension, 0 in a dry one: the classes weighted by their
// concentrations at the start of the step, or one class.
template <class T>
struct mixedfracsus {
  void operator()(sedcoeffdatatype& sedcoeffdata, const sedsetuptype& sedsetup,
                  const sedcontroltype& sedcontrol, View1<T> rs) const;
};
inline constexpr mixedfracsus<float> postprocesssedcoeffdatacellfracsus_r;
inline constexpr mixedfracsus<double> postprocesssedcoeffdatacellfracsus_d;
template <class T>
struct fracsusofgrain {
  void operator()(sedcoeffdatatype& sedcoeffdata, const sedcontroltype& sedcontrol, View1<T> cellfracsus,
                  int grain) const;
};
inline constexpr fracsusofgrain<float> postprocesssedcoeffdatacellfracsusgrain_r;
inline constexpr fracsusofgrain<double> postprocesssedcoeffdatacellfracsusgrain_d;

// Writes cellmanningbedform, which the total roughness of Einstein and of Engelund reads in later steps.
void postprocesssedcoeffdatacellmaningbedform(sedcoeffdatatype& sedcoeffdata,
                                              const sedcontroltype& sedcontrol);

// Of all classes through each face: in kg/s or lb/s, and without the flag in slug/s. Without the bed-slope
// term the whole array is cleared.
template <class T>
struct bedslopeflux {
  void operator()(const sedcoeffdatatype& sedcoeffdata, View1<T> facebedslopeflux,
                  std::optional<bool> issi = {}) const;
};
inline constexpr bedslopeflux<float> postprocesssedcoeffdatafacebedslopeflux_r;
inline constexpr bedslopeflux<double> postprocesssedcoeffdatafacebedslopeflux_d;

} // namespace sedcoeffdatamodule
} // namespace surface
