// What one load exchanges with the bed. Potentials and rates are in slug/(ft2 s), deposition coefficients in
// ft/s.
#pragma once

#include "Common/src/Numbers.h"
#include "Sediment/src/Setup/SedSubregions.h"

namespace surface {

// (grain, sub-region)
struct seddataloadcelltype {
  int numsubregions = 0;
  View2<double> erospot, erospotwet, erospotdry; // of the whole, and of its wet and dry parts
  View2<double> tranpotwet;                      // transport capacity
  View2<double> erosrate, erosratedry;           // the potentials times the class's share of the bed
  View2<double> deporate, depocoeff;             // the rate is the coefficient times the concentration
};
// (grain, sub-segment)
using seddataloadfacetype = seddataloadcelltype;

// (grain, sub-region number)
struct seddataloadarrays {
  Array2<double> erospot, erospotwet, erospotdry, tranpotwet, erosrate, erosratedry, deporate, depocoeff;

  [[gnu::always_inline]] seddataloadcelltype part(const subregionrange& own) const
  {
    return {own.count,        own.of(erospot),     own.of(erospotwet), own.of(erospotdry), own.of(tranpotwet),
            own.of(erosrate), own.of(erosratedry), own.of(deporate),   own.of(depocoeff)};
  }
};

struct seddataloadtype : seddataloadarrays {
  int numcells = 0, numcellsint = 0, numfaces = 0, numgrains = 0;
  View1<const int> subregionstart;
  Array2<double> celladaptcoeff;                 // (internal cell, grain); may be absent
  Array2<double> celladvcoeff, celldepocoeffwet; // (cell, grain), boundary cells included

  // The faces' arrays are large and no process needs them: they come with the first call of faces.
  View1<const int> facenumsedsubsegments;
  Array1<int> subsegmentstart;
  seddataloadarrays facearrays;

  [[gnu::always_inline]] seddataloadcelltype cells(int j) const { return part({subregionstart, j}); }
  seddataloadfacetype faces(int k);
};

namespace seddataloadmodule {

// The record keeps both views. The advection coefficients start at 1, all else at 0.
void initseddataload(seddataloadtype& seddataload, int numcells, int numcellsint,
                     View1<const int> subregionstart, int numfaces, View1<const int> facenumsedsubsegments,
                     int numgrains, bool isadapt);
void allocateseddataload(seddataloadtype& seddataload, int numcells, int numcellsint,
                         View1<const int> subregionstart, int numfaces,
                         View1<const int> facenumsedsubsegments, int numgrains, bool isadapt);
inline void deallocateseddataload(seddataloadtype& seddataload) { seddataload = {}; }
inline void deallocateseddataloadcell(seddataloadcelltype& seddataloadcell) { seddataloadcell = {}; }
inline void deallocateseddataloadface(seddataloadfacetype& seddataloadface) { seddataloadface = {}; }
// Every value of a load is admissible.
inline void checkseddataload(const seddataloadtype&) {}

// The transport potential of class g as a mean over the cell's wetted area, and that of every class.
inline double meantranpotwet(const seddataloadcelltype& seddataloadcell, int numsubregionswet,
                             View1<const double> subcelldiffareawet, double areawet, int g)
{
  double sum = subcelldiffareawet(1) * seddataloadcell.tranpotwet(g, 1);
  for (int s = 2; s <= numsubregionswet; ++s) sum += subcelldiffareawet(s) * seddataloadcell.tranpotwet(g, s);
  return sum / atleast(areawet, 1e-10);
}
void computeseddataloadcellavgtranpotwet(const seddataloadcelltype& seddataloadcell, int numsubregionswet,
                                         View1<const double> subcelldiffareawet, double areawet,
                                         View1<double> celltranpotwet);

} // namespace seddataloadmodule
} // namespace surface
