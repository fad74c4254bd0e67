// What callers tell about the grain classes, in the record's own units.
#pragma once

#include "Sediment/src/Setup/SedGrains.h"

#include <string_view>

namespace surface::sedgrainsmodule {

// Names, diameters and limits. An empty list changes nothing; one of the wrong length ends the process.
void setsedgrainsnames(sedgrainstype& sedgrains, View1<const Text<32>> names);
void setsedgrainsname(sedgrainstype& sedgrains, int grain, std::string_view name);
// Limits follow where none were given, and diameters from limits likewise.
void setsedgrainsdiameterall(sedgrainstype& sedgrains, View1<const double> diam);
void setsedgrainsdiameterlimitsall(sedgrainstype& sedgrains, View1<const double> diamlim);
void setsedgrainsdiametergrain(sedgrainstype& sedgrains, int grain, double diam);
// The lower limit counts for the first class only; the others share theirs with the class before.
void setsedgrainsdiameterlimitsgrain(sedgrainstype& sedgrains, int grain, View1<const double> diamlim);
void setsedgrainsdiametercohesivelimit(sedgrainstype& sedgrains, double diamcohlim);
void setsedgrainsdiameterflocculationlimit(sedgrainstype& sedgrains, double diamfloclim);

// Each of these properties has three setters: of one class, one value for all, and a list with one for each.
// Porosities follow the densities.
struct grainproperty {
  Array1<double> sedgrainstype::*values;
  double (*stored)(const sedgrainstype& sedgrains, int grain, double given);
  // Lines about a list of the wrong length. One that shows the length leaves the record as it is; otherwise
  // the process ends.
  std::string_view mismatch;
  std::string_view length = {};
  bool iswaiting = true; // for somebody to read them
};
extern const grainproperty particledensity;
extern const grainproperty specificgravity;
extern const grainproperty porosity;
extern const grainproperty drydensity;
extern const grainproperty dryweight;
extern const grainproperty coreyshape;
extern const grainproperty powersroundness;

void setproperty(sedgrainstype& sedgrains, const grainproperty& property, int grain, double value);
void setproperty(sedgrainstype& sedgrains, const grainproperty& property, double value);
void setproperty(sedgrainstype& sedgrains, const grainproperty& property, View1<const double> values);

template <const grainproperty& property>
struct ofone {
  void operator()(sedgrainstype& sedgrains, int grain, double value) const
  {
    setproperty(sedgrains, property, grain, value);
  }
};
template <const grainproperty& property>
struct ofall {
  void operator()(sedgrainstype& sedgrains, double value) const { setproperty(sedgrains, property, value); }
};
template <const grainproperty& property>
struct ofeach {
  void operator()(sedgrainstype& sedgrains, View1<const double> values) const
  {
    setproperty(sedgrains, property, values);
  }
};

inline constexpr ofone<particledensity> setsedgrainsparticledensitygrain;
inline constexpr ofall<particledensity> setsedgrainsparticledensityconst;
inline constexpr ofeach<particledensity> setsedgrainsparticledensityvar;
inline constexpr ofone<specificgravity> setsedgrainsspecificgravitygrain;
inline constexpr ofall<specificgravity> setsedgrainsspecificgravityconst;
inline constexpr ofeach<specificgravity> setsedgrainsspecificgravityvar;
// Needs the density of the class.
void setsedgrainsporositygrain(sedgrainstype& sedgrains, int grain, double poros);
inline constexpr ofall<porosity> setsedgrainsporosityconst;
inline constexpr ofeach<porosity> setsedgrainsporosityvar;
inline constexpr ofone<drydensity> setsedgrainsdrydensitygrain;
inline constexpr ofall<drydensity> setsedgrainsdrydensityconst;
inline constexpr ofeach<drydensity> setsedgrainsdrydensityvar;
inline constexpr ofone<dryweight> setsedgrainsdryweightgrain;
inline constexpr ofall<dryweight> setsedgrainsdryweightconst;
inline constexpr ofeach<dryweight> setsedgrainsdryweightvar;
inline constexpr ofone<coreyshape> setsedgrainscoreyshapegrain;
inline constexpr ofall<coreyshape> setsedgrainscoreyshapeconst;
inline constexpr ofeach<coreyshape> setsedgrainscoreyshapevar;
inline constexpr ofone<powersroundness> setsedgrainspowersroundnessgrain;
inline constexpr ofall<powersroundness> setsedgrainspowersroundnessconst;
inline constexpr ofeach<powersroundness> setsedgrainspowersroundnessvar;

// Of the classes in a range of sizes, whose diameters must be known.
void setsedgrainsdrydensityclay(sedgrainstype& sedgrains, double rhodryclay);
void setsedgrainsdrydensitysilt(sedgrainstype& sedgrains, double rhodrysilt);
void setsedgrainsdrydensitysandgravel(sedgrainstype& sedgrains, double rhodrysandgravel);
void setsedgrainsdrydensityclaysiltsandgravel(sedgrainstype& sedgrains, double rhodryclay, double rhodrysilt,
                                              double rhodrysandgravel);
// These weights are also what later checks give to classes without one.
void setsedgrainsdryweightclay(sedgrainstype& sedgrains, double dryweightclay);
void setsedgrainsdryweightsilt(sedgrainstype& sedgrains, double dryweightsilt);
void setsedgrainsdryweightsandgravel(sedgrainstype& sedgrains, double dryweightsandgravel);

} // namespace surface::sedgrainsmodule
