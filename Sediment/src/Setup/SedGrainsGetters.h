// Single properties of the grain classes, in the record's units. What a getter answers belongs to the record:
// it shows later changes, takes new values, and ends when the number of classes changes. Copies stand alone.
#pragma once

#include "Sediment/src/Setup/SedGrains.h"

namespace surface::sedgrainsmodule {

template <Array1<double> sedgrainstype::*values>
struct entry {
  // Because the record's type is deduced, a const record gives a read-only reference and any other
  // gives one that can be assigned to.
  auto& operator()(auto& sedgrains, int grain) const { return (sedgrains.*values)(grain); }
};
template <Array1<double> sedgrainstype::*values>
struct entries {
  // The view is returned by value but refers to the record's array, so no entries are copied.
  auto operator()(auto& sedgrains) const { return (sedgrains.*values).view(); }
};
// The lower and the upper limit of a class.
template <Array1<double> sedgrainstype::*values>
struct entrypair {
  auto operator()(auto& sedgrains, int grain) const
  {
    // Works for the last class too, since there is one more limit than classes: of 5 classes, the
    // fifth has limits 5 and 6.
    return (sedgrains.*values).view().part(grain, grain + 1);
  }
};

// Objects that are called like functions. Writing a diameter through one updates nothing else:
// order, logarithms, aggregate types and cohesion flags are out of date until checksedgrains runs.
inline constexpr entry<&sedgrainstype::diam> getsedgrainsdiametergrain;
inline constexpr entries<&sedgrainstype::diam> getsedgrainsdiameterall;
// Neighbours share a limit: writing the upper one of class 2 also moves the lower one of class 3.
inline constexpr entrypair<&sedgrainstype::diamlim> getsedgrainsdiamlimgrain;
inline constexpr entries<&sedgrainstype::diamlim> getsedgrainsdiamlimall;
// Holds what computesedgrainslogarithms last stored, not the logarithm of the present diameter.
inline constexpr entry<&sedgrainstype::logdiam> getsedgrainslogdiamgrain;
inline constexpr entries<&sedgrainstype::logdiam> getsedgrainslogdiamall;
inline constexpr entrypair<&sedgrainstype::logdiamlim> getsedgrainslogdiamlimgrain;
inline constexpr entries<&sedgrainstype::logdiamlim> getsedgrainslogdiamlimall;
// After writing this or the dry density, call computesedgrainsporosity; rhosedinv is renewed only
// by checksedgrains.
inline constexpr entry<&sedgrainstype::rhosed> getsedgrainsparticledensitygrain;
inline constexpr entries<&sedgrainstype::rhosed> getsedgrainsparticledensityall;
inline constexpr entry<&sedgrainstype::rhodry> getsedgrainsdrydensitygrain;
inline constexpr entries<&sedgrainstype::rhodry> getsedgrainsdrydensityall;
// Neither the shape factor nor the roundness enters the derived values of the record, so writing
// them calls for no recomputing.
inline constexpr entry<&sedgrainstype::coreyshape> getsedgrainscoreyshapegrain;
inline constexpr entries<&sedgrainstype::coreyshape> getsedgrainscoreyshapeall;
inline constexpr entry<&sedgrainstype::powersroundness> getsedgrainspowersroundnessgrain;
inline constexpr entries<&sedgrainstype::powersroundness> getsedgrainspowersroundnessall;

template <Array1<double> sedgrainstype::*values>
struct entrycopy {
  // Takes a const record and returns a plain number, so the caller can't change the record through
  // it.
  double operator()(const sedgrainstype& sedgrains, int grain) const { return (sedgrains.*values)(grain); }
};
template <Array1<double> sedgrainstype::*values>
struct entriescopy {
  // Each call copies the whole array; in a loop over classes, take the copy once or use the view.
  Array1<double> operator()(const sedgrainstype& sedgrains) const { return sedgrains.*values; }
};

inline constexpr entrycopy<&sedgrainstype::diam> copysedgrainsdiamgrain;
inline constexpr entriescopy<&sedgrainstype::diam> copysedgrainsdiamall;
// A function of its own, because the two templates above copy either one entry or all of them. For
// class 3 it returns entries 3 and 4, the lower limit first.
inline Array1<double> copysedgrainsdiamlimgrain(const sedgrainstype& sedgrains, int grain)
{
  return {sedgrains.diamlim(grain), sedgrains.diamlim(grain + 1)};
}
inline constexpr entriescopy<&sedgrainstype::diamlim> copysedgrainsdiamlimall;
inline constexpr entrycopy<&sedgrainstype::rhosed> copysedgrainsparticledensitygrain;
inline constexpr entriescopy<&sedgrainstype::rhosed> copysedgrainsparticledensityall;
inline constexpr entrycopy<&sedgrainstype::rhodry> copysedgrainsdrydensitygrain;
inline constexpr entriescopy<&sedgrainstype::rhodry> copysedgrainsdrydensityall;
inline constexpr entrycopy<&sedgrainstype::coreyshape> copysedgrainscoreyshapegrain;
inline constexpr entriescopy<&sedgrainstype::coreyshape> copysedgrainscoreyshapeall;
inline constexpr entrycopy<&sedgrainstype::powersroundness> copysedgrainspowersroundnessgrain;
inline constexpr entriescopy<&sedgrainstype::powersroundness> copysedgrainspowersroundnessall;

} // namespace surface::sedgrainsmodule
