// What a sediment step starts from: the initial bed, and the initial states and boundaries of the transport.
#pragma once

#include "Common/src/Arrays.h"
#include "Sediment/src/Setup/SedControl.h"
#include "Sediment/src/Setup/SedSubregions.h"
#include "Transport/src/Setup/TranSetup.h"

#include <cstdint>
#include <optional>

namespace surface {

struct hydraulicsetuptype;

// The records of one sub-region and of one cell are views into the set-up, made on the spot. Like every view
// they let their holder write.
struct sedsetupsubregiontype {
  int numlayers = 0;
  View1<double> layerthicknessini; // ft, from the active layer down
  View1<double> fracgrain1ini;     // the active layer's fraction of each class
  View1<double> fracmass1ini;      // and its dry mass per volume, slug/ft3
};

struct sedsetupcelltype {
  int numsubregions = 0;
  int numlayers = 0;
  View1<double> subcellzbini; // bed elevation of each sub-region, ft
  View2<double> layerthicknessini, fracgrain1ini, fracmass1ini;

  sedsetupsubregiontype subregions(int i) const
  {
    return {numlayers, layerthicknessini.column(i).part(1, numlayers), fracgrain1ini.column(i),
            fracmass1ini.column(i)};
  }
};

struct sedsetuptype {
  int numcells = 0;
  int numcellsint = 0;
  int numgrains = 0;

  // The bed at the start of the step, with an entry or a column for each sub-region of the region.
  View1<const int> subregionstart; // of the size record
  View1<const int> cellnumbedlayer;
  Array1<double> subcellzbini;
  Array2<double> layerthicknessini; // (layer, sub-region)
  Array2<double> fracgrain1ini;     // (class, sub-region)
  Array2<double> fracmass1ini;

  // All three are initialised, whichever loads are solved.
  transetuptype transetuptot, transetupbed, transetupsus;

  // Of the flow region.
  const hydraulicsetuptype* setup = nullptr;
  View1<const std::uint8_t> iscellbdry;
  View1<const int> cellbdryicell;

  // Of an internal cell.
  sedsetupcelltype cells(int j) const
  {
    const subregionrange own(subregionstart, j);
    return {own.count,
            cellnumbedlayer(j),
            own.of(subcellzbini),
            own.of(layerthicknessini),
            own.of(fracgrain1ini),
            own.of(fracmass1ini)};
  }
  transetuptype& transetup(loadkind kind) { return ofload(kind, transetuptot, transetupbed, transetupsus); }
  const transetuptype& transetup(loadkind kind) const
  {
    return ofload(kind, transetuptot, transetupbed, transetupsus);
  }
};

namespace sedsetupmodule {

void initsedsetup(sedsetuptype& sedsetup, const sedsizetype& sedsize, const sedcontroltype& sedcontrol,
                  const hydraulicsetuptype& setup, View1<const int> cellbdryicell,
                  View1<const std::uint8_t> iscellbdry);
// A bed of equal fractions and very thick layers, without elevations.
void allocatesedsetup(sedsetuptype& sedsetup, const sedsizetype& sedsize);
void deallocatesedsetup(sedsetuptype& sedsetup);

// Also gives open boundaries without a condition the equilibrium state.
void checksedsetup(sedsetuptype& sedsetup, const sedcontroltype& sedcontrol);
void printsedsetup(const sedsetuptype& sedsetup, const sedcontroltype& sedcontrol, bool issi);

// Initial concentrations of the total load, slug/ft3.
void setsedsetupcontotiniconst(sedsetuptype& sedsetup, double contot);
void setsedsetupcontotinicellgrain(sedsetuptype& sedsetup, int cell, int grain, double contot);
void setsedsetupcontotinicell(sedsetuptype& sedsetup, int cell, View1<const double> contot);
void setsedsetupcontotinigrain(sedsetuptype& sedsetup, int grain, View1<const double> contot);
double computesedconinitotcellsum(const sedsetuptype& sedsetup, int j);

// The internal cell beside a boundary cell; 0 where the boundary is closed.
int getsedsetupinnertoextbdrycell(const sedsetuptype& sedsetup, int j);

// Every boundary cell takes the value of its internal cell; a closed one takes valueclosedbc, if that is
// given.
void postprocesssedsetupcopytobdry1_d(const sedsetuptype& sedsetup, View1<double> cellvar,
                                      std::optional<double> valueclosedbc = {});
void postprocesssedsetupcopytobdry2_d(const sedsetuptype& sedsetup, View2<double> cellvar,
                                      std::optional<double> valueclosedbc = {});
void postprocesssedsetupcopytobdry1_r(const sedsetuptype& sedsetup, View1<float> cellvar,
                                      std::optional<float> valueclosedbc = {});
void postprocesssedsetupcopytobdry2_r(const sedsetuptype& sedsetup, View2<float> cellvar,
                                      std::optional<float> valueclosedbc = {});

// Blocks of cards. Each answers how its block ended.
int readsedsetup(sedsetuptype& sedsetup, sedcontroltype& sedcontrol, int fileunit);
int readsedsetuptot(sedsetuptype& sedsetup, sedcontroltype& sedcontrol, int fileunit);
int readsedsetupbed(sedsetuptype& sedsetup, sedcontroltype& sedcontrol, int fileunit);
int readsedsetupsus(sedsetuptype& sedsetup, sedcontroltype& sedcontrol, int fileunit);

// Restart records. The reader fills a set-up of the same size, and stops the process at the first fault.
void writesedsetup(const sedsetuptype& sedsetup, const sedcontroltype& sedcontrol, int fid);
void restartsedsetup(sedsetuptype& sedsetup, const sedcontroltype& sedcontrol, int fid);

} // namespace sedsetupmodule
} // namespace surface
