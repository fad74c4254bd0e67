// The sizes of sediment that the whole system tells apart, from fine to coarse. Lengths are in ft, densities
// in slug/ft3, dry weights in lb/ft3. A negative value counts as not given.
#pragma once

#include "Common/src/Arrays.h"
#include "Common/src/Numbers.h"
#include "Common/src/Text.h"
#include "Common/src/WaterAndGrain.h"

#include <cstdint>

namespace surface {

// Classes 1 to numcohesive are cohesive, classes 1 to numfloccable can flocculate.
struct sedgrainstype {
  int numgrains = 0;
  int numcohesive = 0;
  int numfloccable = 0;
  Array1<Text<32>> name;
  double diamcohlim = 0.00020505249343832;  // finer classes are cohesive: 0.0625 mm
  double diamfloclim = 0.00020505249343832; // finer classes can flocculate
  Array1<double> diam;
  Array1<double> diamlim; // class k lies between entries k and k + 1
  Array1<double> logdiam;
  Array1<double> logdiamlim;
  Array1<std::int8_t> aggregatetype;
  Array1<Text<32>> aggregatename;
  Array1<std::uint8_t> isclay;
  Array1<std::uint8_t> issilt;
  Array1<std::uint8_t> issand;
  Array1<std::uint8_t> isgravel;
  Array1<std::uint8_t> iscobble;
  Array1<std::uint8_t> isboulder;
  Array1<std::uint8_t> isnoncohesive;
  Array1<std::uint8_t> iscohesive;
  Array1<std::uint8_t> isfloccable;
  Array1<double> rhosed; // of the grains' material
  Array1<double> rhosedinv;
  Array1<double> rhodry;   // mass of grains in a volume of deposit
  Array1<double> porosity; // the voids' share of that volume
  Array1<double> solidity; // the grains' share
  Array1<double> solidityinv;
  Array1<double> coreyshape;
  Array1<double> powersroundness;
};

inline sedgrain grainofclass(const sedgrainstype& sedgrains, int k)
{
  return {sedgrains.diam(k), sedgrains.rhosed(k)};
}

namespace sedgrainsmodule {

// What classes get that nobody gave a value.
extern constinit double sed_grain_density_default;
extern constinit double sed_corey_shape_default;
extern constinit double sed_powers_roundness_default;
extern constinit double sed_dry_weight_clay_default;
extern constinit double sed_dry_weight_silt_default;
extern constinit double sed_dry_weight_sand_gravel_default;
// The setters of dry weights change these defaults for the whole process.
void restoredryweightdefaults();

// The coarsest clay and silt, 0.004 and 0.0625 mm.
inline constexpr double claydiameter = 1.31233595800525e-05;
inline constexpr double siltdiameter = 0.00020505249343832;

inline constexpr double massperweight = 0.031080950171567256; // slugs in a pound
inline constexpr double waterdensity = 1.9403203259304;       // slug/ft3

enum aggregate : std::int8_t {
  sed_aggregate_type_clay = 1,
  sed_aggregate_type_silt,
  sed_aggregate_type_sand,
  sed_aggregate_type_gravel,
  sed_aggregate_type_coble,
  sed_aggregate_type_boulder
};

// A record that has so many classes already keeps its values.
void initsedgrains(sedgrainstype& sedgrains, int numgrains);
void allocatesedgrains(sedgrainstype& sedgrains, int numgrains);
// The counts of cohesive and floccable classes and their limits stay.
void deallocatesedgrains(sedgrainstype& sedgrains);
void defaultsedgrains(sedgrainstype& sedgrains);

// These follow from the diameters and densities.
void computesedgrainsiscohesive(sedgrainstype& sedgrains);
void computesedgrainsisfloccable(sedgrainstype& sedgrains);
void computesedgrainsaggregatetype(sedgrainstype& sedgrains);
void computesedgrainsporosity(sedgrainstype& sedgrains);
void computesedgrainslogarithms(sedgrainstype& sedgrains);

// Puts the classes in order of their diameters. Answers whether they were.
bool sortsedgrains(sedgrainstype& sedgrains);
// Makes the record fit for use: in order, and with every value that can be derived or has a default.
void checksedgrains(sedgrainstype& sedgrains);

// Densities in kg/m3, or in lb/ft3.
void printsedgrains(const sedgrainstype& sedgrains, bool issi);

// One more class behind the others. Names, limits and all that is derived wait for the next check.
void addsedgrains(sedgrainstype& sedgrains, double diam, double rhosed, double rhodry, double coreyshape,
                  double powersroundness);

} // namespace sedgrainsmodule
} // namespace surface
