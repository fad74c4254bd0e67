// A region's cells and faces, divided into one range for each thread.
#pragma once

#include "Common/src/Arrays.h"
#include "Common/src/Text.h"

namespace surface {

struct sedsizetype;

// Every array has an entry for each thread. An empty range ends before it starts.
struct sedparalleltype {
  int idx = 0;
  Text<16> name;
  int numthreads = 0; // 0: not initialised
  int numcellsint = 0;
  int numfaces = 0;
  int numwater = 0;
  Array1<int> cellstart, cellend; // blocks of equal length
  Array1<int> facestart, faceend;
  Array1<int> waterstart, waterend;
  Array1<int> subcellstart, subcellend; // blocks of cells with about as many sub-regions each
  Array1<int> subfacestart, subfaceend; // and of faces, by their sub-segments
  // Room for the same of a part of the mesh.
  bool useprtgrid = false;
  int numprtcellsint = 0;
  int numprtfaces = 0;
  int numprtwater = 0;
  Array1<int> prtcellstart, prtcellend, prtfacestart, prtfaceend;
  Array1<int> subprtcellstart, subprtcellend, subprtfacestart, subprtfaceend;
  const sedsizetype* sedsize = nullptr;
};

namespace sedparallelmodule {

void initsedparallel(sedparalleltype& sedparallel, const sedsizetype& sedsize, int numthreadsin);
// Arrays that have the right length keep their values.
void allocatesedparallel(sedparalleltype& sedparallel, int numthreads);
void deallocatesedparallel(sedparalleltype& sedparallel);
void checksedparallel(const sedparalleltype& sedparallel);
// A request of 0 or less is for all processors; a small region gets one thread.
void setsedparallelnumthreads(sedparalleltype& sedparallel, int numthreads);
void computesedparallelfull(sedparalleltype& sedparallel);
void printsedparallel(const sedparalleltype& sedparallel);

template <Array1<int> sedparalleltype::*ends>
struct ofthread {
  int operator()(const sedparalleltype& sedparallel, int threadid) const
  {
    return (sedparallel.*ends)(threadid);
  }
};
inline constexpr ofthread<&sedparalleltype::cellstart> copysedparallelthreadcellstart;
inline constexpr ofthread<&sedparalleltype::cellend> copysedparallelthreadcellend;
inline constexpr ofthread<&sedparalleltype::facestart> copysedparallelthreadfacestart;
inline constexpr ofthread<&sedparalleltype::faceend> copysedparallelthreadfaceend;
inline constexpr ofthread<&sedparalleltype::waterstart> copysedparallelthreadwaterstart;
inline constexpr ofthread<&sedparalleltype::waterend> copysedparallelthreadwaterend;

} // namespace sedparallelmodule
} // namespace surface
