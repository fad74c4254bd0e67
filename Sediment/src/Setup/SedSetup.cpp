/*
 * Sizes the initial bed from the size record, ties it to the flow region and hands each load's
 * share of the work to the transport set-up. initsedsetup has to come first, because the bed
 * arrays, the views of the size record and the link to the flow region are filled there. Starting
 * concentrations are then written through the setters, checksedsetup looks over the result, and
 * the copy functions spread values from internal cells to boundary cells. The size record and the
 * flow set-up are referred to, not owned, so both must outlive this one.
 */
#include "Sediment/src/Setup/SedSetup.h"

#include "Sediment/src/Setup/SedMessenger.h"
#include "Sediment/src/Setup/SedSetupGetters.h"
#include "Sediment/src/Setup/SedSize.h"
#include "Solver/src/Setup/HydraulicSetup.h"

namespace surface::sedsetupmodule {

using namespace sedmessengermodule;
using namespace transportsetup;

namespace {

// T is deduced from the view, so one body serves double and float. The template is local to this
// file, and callers elsewhere go through the four named functions at the end.
template <class T>
void fillboundary(const sedsetuptype& sedsetup, View1<T> cellvar, std::optional<T> valueclosedbc)
{
  // Boundary cells are numbered after the internal ones: with 8 internal cells of 10, only entries
  // 9 and 10 are written.
  for (int i = sedsetup.numcellsint + 1; i <= sedsetup.numcells; ++i) {
    // The test for a closed value comes first, so without one the boundary type isn't looked up
    // and closed cells copy their neighbour too.
    const bool isclosed = valueclosedbc && getsedsetupinnertoextbdrycell(sedsetup, i) <= 0;
    cellvar(i) = isclosed ? *valueclosedbc : cellvar(sedsetup.cellbdryicell(i));
  }
}

template <class T>
void fillboundary(const sedsetuptype& sedsetup, View2<T> cellvar, std::optional<T> valueclosedbc)
{
  // The first index is the cell, so each column is filled as a cell array of its own with the same
  // closed value.
  for (int k = 1; k <= cellvar.columns(); ++k) fillboundary(sedsetup, cellvar.column(k), valueclosedbc);
}

} // namespace

void initsedsetup(sedsetuptype& sedsetup, const sedsizetype& sedsize, const sedcontroltype&,
                  const hydraulicsetuptype& setup, View1<const int> cellbdryicell,
                  View1<const std::uint8_t> iscellbdry)
{
  // Must precede inittransetup, since allocating first releases whatever the transport set-ups
  // held.
  allocatesedsetup(sedsetup, sedsize);
  sedsetup.setup = &setup;
  sedsetup.iscellbdry = iscellbdry;
  sedsetup.cellbdryicell = cellbdryicell;
  for (const loadkind kind : loadkinds)
    inittransetup(sedsetup.transetup(kind), setup, iscellbdry, sedsize.numcells, sedsize.numcellsint,
                  sedsize.numfaces, sedsize.numgrains);
}

void allocatesedsetup(sedsetuptype& sedsetup, const sedsizetype& sedsize)
{
  constexpr double inexhaustible = 1e5; // ft
  deallocatesedsetup(sedsetup);
  sedsetup.numcells = sedsize.numcells;
  sedsetup.numcellsint = sedsize.numcellsint;
  sedsetup.numgrains = sedsize.numgrains;
  sedsetup.subregionstart = sedsize.subregionstart;
  // These are views of the size record's arrays. Reallocating that record leaves them stale until
  // the set-up is allocated again.
  sedsetup.cellnumbedlayer = sedsize.cellnumbedlayer;
  const int subregions = sedsize.numsedsubcelltotal;
  sedsetup.subcellzbini.allocate(subregions, unsetnumber);
  // Each column has room for the deepest bed of the region. A cell with fewer layers uses only the
  // top of its columns, as cells() and subregions() cut them to its own count.
  sedsetup.layerthicknessini.allocate(sedsize.maxsedbedlayers, subregions, inexhaustible);
  // Four classes start at 0.25 each. The max keeps the division defined when there are no classes.
  sedsetup.fracgrain1ini.allocate(sedsize.numgrains, subregions, 1.0 / std::max(sedsize.numgrains, 1));
  sedsetup.fracmass1ini.allocate(sedsize.numgrains, subregions, 1.0);
}

void deallocatesedsetup(sedsetuptype& sedsetup)
{
  for (const loadkind kind : loadkinds) deallocatetransetup(sedsetup.transetup(kind));
  sedsetup.subregionstart = sedsetup.cellnumbedlayer = {};
  sedsetup.subcellzbini.release();
  sedsetup.layerthicknessini.release();
  sedsetup.fracgrain1ini.release();
  sedsetup.fracmass1ini.release();
  sedsetup.numcells = sedsetup.numcellsint = sedsetup.numgrains = 0;
}

void checksedsetup(sedsetuptype& sedsetup, const sedcontroltype& sedcontrol)
{
  // A bed of one class is not checked. The thickness given at allocation is positive, so only a
  // negative value set later is reported.
  if (sedsetup.numgrains > 1)
    for (int j = 1; j <= sedsetup.numcellsint; ++j)
      for (int i = 1; i <= getsedsetupnumsubregionscell(sedsetup, j); ++i)
        for (const double thickness : getsedsetuplayerthicknessinicellsubregion(sedsetup, j, i))
          if (thickness < 0) errorsedmsggen("CHECKSedSetup: Initial bed layer thicknesses not specified");
  foreachsolvedload(sedcontrol, [&](loadkind kind) { checktransetup(sedsetup.transetup(kind)); });
}

void printsedsetup(const sedsetuptype& sedsetup, const sedcontroltype& sedcontrol, bool)
{
  messagesedmsggen("    Sediment Setup:");
  foreachsolvedload(sedcontrol, [&](loadkind kind) {
    printtransetup(sedsetup.transetup(kind), sedcontrol.trancontrol(kind));
  });
}

void setsedsetupcontotiniconst(sedsetuptype& sedsetup, double contot)
{
  sedsetup.transetuptot.cellstateini.fill(contot);
}

void setsedsetupcontotinicellgrain(sedsetuptype& sedsetup, int cell, int grain, double contot)
{
  getsedsetupcontotinicellgrain(sedsetup, cell, grain) = contot;
}

void setsedsetupcontotinicell(sedsetuptype& sedsetup, int cell, View1<const double> contot)
{
  // contot needs an entry for each grain class.
  for (int k = 1; k <= sedsetup.numgrains; ++k) setsedsetupcontotinicellgrain(sedsetup, cell, k, contot(k));
}

void setsedsetupcontotinigrain(sedsetuptype& sedsetup, int grain, View1<const double> contot)
{
  // Runs over boundary cells as well, so contot needs numcells entries, whereas the bed covers
  // internal cells only.
  for (int j = 1; j <= sedsetup.numcells; ++j) setsedsetupcontotinicellgrain(sedsetup, j, grain, contot(j));
}

double computesedconinitotcellsum(const sedsetuptype& sedsetup, int j)
{
  return transporttables::rowsum(sedsetup.transetuptot.cellstateini, j);
}

int getsedsetupinnertoextbdrycell(const sedsetuptype& sedsetup, int j)
{
  // j must be a boundary cell, and setup must already be set. The 0 is no cell number, which is
  // why fillboundary treats anything not above 0 as closed.
  return sedsetup.setup->cellbdrytype(j) == hydraulicsetup::closedcell ? 0 : sedsetup.cellbdryicell(j);
}

void postprocesssedsetupcopytobdry1_d(const sedsetuptype& sedsetup, View1<double> cellvar,
                                      std::optional<double> valueclosedbc)
{
  fillboundary(sedsetup, cellvar, valueclosedbc);
}

void postprocesssedsetupcopytobdry2_d(const sedsetuptype& sedsetup, View2<double> cellvar,
                                      std::optional<double> valueclosedbc)
{
  fillboundary(sedsetup, cellvar, valueclosedbc);
}

void postprocesssedsetupcopytobdry1_r(const sedsetuptype& sedsetup, View1<float> cellvar,
                                      std::optional<float> valueclosedbc)
{
  fillboundary(sedsetup, cellvar, valueclosedbc);
}

void postprocesssedsetupcopytobdry2_r(const sedsetuptype& sedsetup, View2<float> cellvar,
                                      std::optional<float> valueclosedbc)
{
  fillboundary(sedsetup, cellvar, valueclosedbc);
}

} // namespace surface::sedsetupmodule
