/*
 * Sets up the arrays of a load and averages its transport potential over a cell's wet area.
 * allocateseddataload empties the record, takes over the counts and index views and makes the cell
 * arrays; initseddataload adds the starting advection coefficients. The face arrays wait for the
 * first call of faces, which sizes them from the counts and the view kept until then.
 */
#include "Sediment/src/Coefficients/SedDataLoad.h"

namespace surface {

namespace {

void allocate(seddataloadarrays& arrays, int numgrains, int numsubregions)
{
  for (Array2<double>* values : {&arrays.erospot, &arrays.erospotwet, &arrays.erospotdry, &arrays.tranpotwet,
                                 &arrays.erosrate, &arrays.erosratedry, &arrays.deporate, &arrays.depocoeff})
    values->allocate(numgrains, numsubregions);
}

} // namespace

seddataloadfacetype seddataloadtype::faces(int k)
{
  if (!subsegmentstart.allocated()) {
    subsegmentstart.allocate(numfaces + 1, 1);
    // A running sum: counts of 2, 3 and 1 give starts 1, 3, 6, 7, so face 2 owns numbers 3 to 5.
    // The extra last entry closes the last face's range.
    for (int i = 1; i <= numfaces; ++i)
      subsegmentstart(i + 1) = subsegmentstart(i) + facenumsedsubsegments(i);
    allocate(facearrays, numgrains, countsubregions(subsegmentstart, numfaces));
  }
  return facearrays.part({subsegmentstart, k});
}

namespace seddataloadmodule {

void initseddataload(seddataloadtype& seddataload, int numcells, int numcellsint,
                     View1<const int> subregionstart, int numfaces, View1<const int> facenumsedsubsegments,
                     int numgrains, bool isadapt)
{
  allocateseddataload(seddataload, numcells, numcellsint, subregionstart, numfaces, facenumsedsubsegments,
                      numgrains, isadapt);
  // Has to follow the allocation, which replaces the array.
  seddataload.celladvcoeff.fill(1);
}

void allocateseddataload(seddataloadtype& seddataload, int numcells, int numcellsint,
                         View1<const int> subregionstart, int numfaces,
                         View1<const int> facenumsedsubsegments, int numgrains, bool isadapt)
{
  // Emptying first also drops the face arrays, so the next call of faces sizes them for the new
  // counts.
  deallocateseddataload(seddataload);
  seddataload.numcells = numcells;
  seddataload.numcellsint = numcellsint;
  seddataload.numfaces = numfaces;
  seddataload.numgrains = numgrains;
  seddataload.subregionstart = subregionstart;
  seddataload.facenumsedsubsegments = facenumsedsubsegments;
  if (isadapt) seddataload.celladaptcoeff.allocate(numcellsint, numgrains);
  seddataload.celladvcoeff.allocate(numcells, numgrains);
  seddataload.celldepocoeffwet.allocate(numcells, numgrains);
  allocate(seddataload, numgrains, countsubregions(subregionstart, numcellsint));
}

void computeseddataloadcellavgtranpotwet(const seddataloadcelltype& seddataloadcell, int numsubregionswet,
                                         View1<const double> subcelldiffareawet, double areawet,
                                         View1<double> celltranpotwet)
{
  for (int g = 1; g <= celltranpotwet.size(); ++g)
    celltranpotwet(g) = meantranpotwet(seddataloadcell, numsubregionswet, subcelldiffareawet, areawet, g);
}

} // namespace seddataloadmodule
} // namespace surface
