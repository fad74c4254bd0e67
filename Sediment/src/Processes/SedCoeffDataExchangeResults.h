// Results of the exchange with the bed, of adaptation and of diffusion, as the last step left them. A cell
// without water reads 0.
#pragma once

#include "Sediment/src/Processes/SedCoeffDataClasses.h"

#include <optional>

namespace surface::sedcoeffdatamodule {

// The mean rate of some classes over a cell's wet part, its dry part, or all of it, slug/(ft2 s).
using cellrate = double(const sedcoeffdatatype& sedcoeffdata, int cell, classrange classes);
cellrate wetdeposition, wholedeposition, weterosion, dryerosion, wholeerosion;

// The rate is fixed at compile time, so each instance is a plain function of cell and class.
// Classes count from 1 and a range includes both its ends, so {grain, grain} sums exactly one
// class.
template <cellrate& rate>
double rateofclass(const sedcoeffdatatype& sedcoeffdata, int cell, int grain)
{
  return rate(sedcoeffdata, cell, {grain, grain});
}
// Sums the classes before dividing by the area, which equals adding up rateofclass over the
// classes but for rounding.
template <cellrate& rate>
double rateofall(const sedcoeffdatatype& sedcoeffdata, int cell)
{
  return rate(sedcoeffdata, cell, {1, sedcoeffdata.numgrains});
}

namespace sedcoeffdatadepomodule {
// These names are references to function instances, not new functions. They give slug/(ft2 s) and
// offer no choice of units.
inline constexpr auto& postprocesssedcoeffdatadeporatetotwetcellgrain = rateofclass<wetdeposition>;
inline constexpr auto& postprocesssedcoeffdatadeporatetotwetcellsum = rateofall<wetdeposition>;
// Shares its mass flow with the wet rate above and differs only in the area it is divided by.
inline constexpr auto& postprocesssedcoeffdatadeporatetotcellgrain = rateofclass<wholedeposition>;
inline constexpr auto& postprocesssedcoeffdatadeporatetotcellsum = rateofall<wholedeposition>;
} // namespace sedcoeffdatadepomodule

namespace sedcoeffdataerosmodule {
// Counts erosion by the flow alone, from its potentials and the active-layer fractions.
inline constexpr auto& postprocesssedcoeffdataerosratetotwetcellgrain = rateofclass<weterosion>;
inline constexpr auto& postprocesssedcoeffdataerosratetotwetcellsum = rateofall<weterosion>;
// Counts erosion by rain and runoff alone, over the dry rest of the cell; a cell that is wet all
// over gives 0.
inline constexpr auto& postprocesssedcoeffdataerosratetotdrycellgrain = rateofclass<dryerosion>;
inline constexpr auto& postprocesssedcoeffdataerosratetotdrycellsum = rateofall<dryerosion>;
// Comes from the stored rates, which join flow and rain, and not from the two separate potentials
// used above.
inline constexpr auto& postprocesssedcoeffdataerosratetotcellgrain = rateofclass<wholeerosion>;
inline constexpr auto& postprocesssedcoeffdataerosratetotcellsum = rateofall<wholeerosion>;
} // namespace sedcoeffdataerosmodule

// In kg/(m2 h) or lb/(ft2 h); without issi, as computed. Only the wet deposition clears the boundary cells.
template <class T>
void copyrates(const sedcoeffdatatype& sedcoeffdata, cellrate& rate, classrange classes, View1<T> result,
               std::optional<bool> issi);

// A function object, because a default argument is lost when a function is called through a
// reference, and issi may be left out here. It holds no data, so its constexpr objects need no
// initialiser.
template <class T, cellrate& rate>
struct ratesofclass {
  // Leaving issi out is not the same as passing false: the first gives slug/(ft2 s), the second
  // lb/(ft2 h).
  void operator()(const sedcoeffdatatype& sedcoeffdata, int grain, View1<T> result,
                  std::optional<bool> issi = {}) const
  {
    copyrates(sedcoeffdata, rate, {grain, grain}, result, issi);
  }
};
// Reads numgrains at the call, so an object of it is not tied to a number of classes.
template <class T, cellrate& rate>
struct ratesofall {
  void operator()(const sedcoeffdatatype& sedcoeffdata, View1<T> result, std::optional<bool> issi = {}) const
  {
    copyrates(sedcoeffdata, rate, {1, sedcoeffdata.numgrains}, result, issi);
  }
};

// The endings _d and _r go with double and float results; the sums are formed in double for both.
inline constexpr ratesofclass<double, wetdeposition> postprocesssedcoeffdatadeporatetotwetgrain_d;
inline constexpr ratesofclass<float, wetdeposition> postprocesssedcoeffdatadeporatetotwetgrain_r;
inline constexpr ratesofall<double, wetdeposition> postprocesssedcoeffdatadeporatetotwetsum_d;
inline constexpr ratesofall<float, wetdeposition> postprocesssedcoeffdatadeporatetotwetsum_r;
// From here on the boundary cells are left alone, so the caller's array keeps its former values
// there.
inline constexpr ratesofclass<double, wholedeposition> postprocesssedcoeffdatadeporatetotgrain_d;
inline constexpr ratesofclass<float, wholedeposition> postprocesssedcoeffdatadeporatetotgrain_r;
inline constexpr ratesofall<double, wholedeposition> postprocesssedcoeffdatadeporatetotsum_d;
inline constexpr ratesofall<float, wholedeposition> postprocesssedcoeffdatadeporatetotsum_r;
inline constexpr ratesofclass<double, weterosion> postprocesssedcoeffdataerosratetotwetgrain_d;
inline constexpr ratesofclass<float, weterosion> postprocesssedcoeffdataerosratetotwetgrain_r;
inline constexpr ratesofall<double, weterosion> postprocesssedcoeffdataerosratetotwetsum_d;
inline constexpr ratesofall<float, weterosion> postprocesssedcoeffdataerosratetotwetsum_r;
inline constexpr ratesofclass<double, dryerosion> postprocesssedcoeffdataerosratetotdrygrain_d;
inline constexpr ratesofclass<float, dryerosion> postprocesssedcoeffdataerosratetotdrygrain_r;
inline constexpr ratesofall<double, dryerosion> postprocesssedcoeffdataerosratetotdrysum_d;
inline constexpr ratesofall<float, dryerosion> postprocesssedcoeffdataerosratetotdrysum_r;
inline constexpr ratesofclass<double, wholeerosion> postprocesssedcoeffdataerosratetotgrain_d;
inline constexpr ratesofclass<float, wholeerosion> postprocesssedcoeffdataerosratetotgrain_r;
inline constexpr ratesofall<double, wholeerosion> postprocesssedcoeffdataerosratetotsum_d;
inline constexpr ratesofall<float, wholeerosion> postprocesssedcoeffdataerosratetotsum_r;

// Of one class: coefficients, and lengths in m or ft.
template <class T>
struct adaptationresults {
  // As static members of one class template, the four functions need just one explicit
  // instantiation per element type.
  static void coefftot(const sedcoeffdatatype& sedcoeffdata, int grain, View1<T> result);
  static void coeffsus(const sedcoeffdatatype& sedcoeffdata, int grain, View1<T> result);
  // The stored bed length is only converted, while lengthtot is worked out at the call from flow,
  // coefficient and fall velocity.
  static void lengthbed(const sedcoeffdatatype& sedcoeffdata, int grain, View1<T> result, bool issi);
  static void lengthtot(const sedcoeffdatatype& sedcoeffdata, int grain, View1<T> result, bool issi);
};

// Plain references are enough here, because these functions have no default argument that could be
// lost.
inline constexpr auto& postprocesssedcoeffdatacelladaptcoefftotgrain_d = adaptationresults<double>::coefftot;
inline constexpr auto& postprocesssedcoeffdatacelladaptcoefftotgrain_r = adaptationresults<float>::coefftot;
inline constexpr auto& postprocesssedcoeffdatacelladaptcoeffsusgrain_d = adaptationresults<double>::coeffsus;
inline constexpr auto& postprocesssedcoeffdatacelladaptcoeffsusgrain_r = adaptationresults<float>::coeffsus;
inline constexpr auto& postprocesssedcoeffdatacelladaptlengthbedgrain_d =
    adaptationresults<double>::lengthbed;
inline constexpr auto& postprocesssedcoeffdatacelladaptlengthbedgrain_r = adaptationresults<float>::lengthbed;
inline constexpr auto& postprocesssedcoeffdatacelladaptlengthtotgrain_d =
    adaptationresults<double>::lengthtot;
inline constexpr auto& postprocesssedcoeffdatacelladaptlengthtotgrain_r = adaptationresults<float>::lengthtot;

// Of one class at all faces, m2/s or ft2/s; zeros for a load that has none.
template <class T>
struct diffusionresult {
  // Held as data and not as a template parameter, so one instance per element type serves the
  // three loads. It has to be given in braces where an object is made.
  loadkind kind;
  // Fills one value per face, so result is sized by numfaces and not by the number of cells.
  void operator()(const sedcoeffdatatype& sedcoeffdata, int grain, View1<T> result, bool issi = false) const;
};

inline constexpr diffusionresult<double> postprocesssedcoeffdatafacediffcoefftotgrain_d{loadkind::total};
inline constexpr diffusionresult<float> postprocesssedcoeffdatafacediffcoefftotgrain_r{loadkind::total};
// When the bed load has no coefficients the call still succeeds, and its zeros look the same as
// computed ones.
inline constexpr diffusionresult<double> postprocesssedcoeffdatafacediffcoeffbedgrain_d{loadkind::bed};
inline constexpr diffusionresult<float> postprocesssedcoeffdatafacediffcoeffbedgrain_r{loadkind::bed};
inline constexpr diffusionresult<double> postprocesssedcoeffdatafacediffcoeffsusgrain_d{loadkind::suspended};
inline constexpr diffusionresult<float> postprocesssedcoeffdatafacediffcoeffsusgrain_r{loadkind::suspended};

} // namespace surface::sedcoeffdatamodule
