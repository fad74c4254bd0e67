// The sediment regions of all subbasins.
#pragma once

#include "Sediment/src/Regions/SedRegion.h"

namespace surface {

struct solvermultipletype;

// The region of a subbasin without sediment is never initialised, and whatever runs over the set passes it
// by.
struct sedmultitype {
  bool calc = false;
  int numsedregions = 0;
  Array1<sedregiontype> sedregionarray; // allocated once for a set-up, never resized
};

namespace sedmultimodule {

// A region on each flow region, with the size record at the same place.
void initsedmulti(sedmultitype& sedmulti, sedgrainstype& sedgrains, View1<sedsizetype> sedsizearray,
                  solvermultipletype& solvermulti);
// Releases the set, and creates regions at their default values.
void allocatesedmulti(sedmultitype& sedmulti, int numsedregions);
void deallocatesedmulti(sedmultitype& sedmulti);

void checksedmulti(sedmultitype& sedmulti);
void printsedmulti(sedmultitype& sedmulti, bool issi);
void solvesedmulti(sedmultitype& sedmulti);
void statussedmulti(sedmultitype& sedmulti, double timebeghrs, bool issi);

// None when there is no such region. Names have 16 characters, so a longer one finds none.
sedregiontype* getsedmultiregionname(sedmultitype& sedmulti, std::string_view regionname);
sedregiontype* getsedmultiregionidx(sedmultitype& sedmulti, int idx);

// All region blocks of a card file, and the one block that the file stands at. Each answers how it ended.
int readsedmulti(sedmultitype& sedmulti, int fileunit);
int readsedmultiregion(sedmultitype& sedmulti, int fileunit);

// A restart file fits only a set with the same regions, sizes and loads. One of another kind or version is
// passed over with a warning.
void writesedmulti(sedmultitype& sedmulti, int fid);
void restartsedmulti(sedmultitype& sedmulti, int fid);

} // namespace sedmultimodule
} // namespace surface
