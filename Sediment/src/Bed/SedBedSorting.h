// Sorting: the make-up of the active layer after a bed change, from the balance of each class over the step
// (Hirano, 1971). The result depends on the start of the step, so every outer iteration may sort anew.
#pragma once

#include "Common/src/Loops.h"
#include "Sediment/src/Bed/SedBed.h"

#include <cmath>

namespace surface {

struct sedconvtype;
struct sedsetupsubregiontype;
struct sedsetuptype;

namespace sedbedmodule {

// All active cells. The convergence record learns how far the fractions moved, and where.
void computesedbedactivelayerfractionsconstdens(sedbedtype& sedbed, const sedsetuptype& sedsetup,
                                                const sedbathytype& sedbathy, sedconvtype& sedconv);
void computesedbedactivelayerfractionsvardens(sedbedtype& sedbed, const sedsetuptype& sedsetup,
                                              const sedbathytype& sedbathy, sedconvtype& sedconv,
                                              const sedgrainstype& sedgrains);

// For the dry density of an active layer that has no stratum beneath it.
struct densitybounds {
  double rhodrymin = 0;
  double rhodrymax = 0;
};
densitybounds drydensitybounds(const sedgrainstype& sedgrains);

// One sub-region, whose classes have changed the bed by the heights deltazbk or the masses deltambk
// (slug/ft2).
void computesedbedsubregionactivelayerfractionsconstdens(const sedbedsubregiontype& sedbedsubregion,
                                                         const sedsetupsubregiontype& sedsetupsubregion,
                                                         View1<const double> deltazbk, double deltazb);
void computesedbedsubregionactivelayerfractionsvardens(const sedbedsubregiontype& sedbedsubregion,
                                                       const sedsetupsubregiontype& sedsetupsubregion,
                                                       View1<const double> deltambk, double deltazb,
                                                       View1<const double> rhosed, densitybounds bounds);

// The balances. They give the fractions fk1 (masses mk1, density rd1) of the active layer, the rise dbdz of
// its floor and the make-up fks (mks) of what crossed that. db1 and db2 are the thicknesses of the active
// layer and the stratum; "ini" is the start of the step.
void computesedbedactivelayerconstdens(View1<double> fk1, View1<const double> fk1ini,
                                       View1<const double> fk2ini, View1<double> fks,
                                       View1<const double> dzbk, double dzb, double& dbdz, double db1,
                                       double db2, double db1ini);
void computesedbedactivelayervardens(double& rd1, densitybounds bounds, View1<double> fk1, View1<double> mk1,
                                     View1<const double> mk1ini, View1<const double> mk2ini,
                                     View1<double> mks, View1<const double> dmbk, double dzb, double& dbdz,
                                     double db1, double db2, double db1ini);

// All that went into a sub-region's balance, as messages.
void writefractionsconstdens(const sedbedsubregiontype& sedbedsubregion,
                             const sedsetupsubregiontype& sedsetupsubregion, View1<const double> deltambk,
                             double deltazb, int cell, int subregion);
void writefractionsvardens(const sedbedsubregiontype& sedbedsubregion,
                           const sedsetupsubregiontype& sedsetupsubregion, View1<const double> deltambk,
                           double deltazb, int cell, int subregion, bool withpresentstratum = true);

// Merges what the blocks of cells have found; answers the class that moved most.
int recordmovements(const sedbedtype& sedbed, sedconvtype& sedconv);

// Calls sort(cell, subregion) for all active cells, side by side, and measures how far that moves the
// fractions of the active layer. Writes errfk1 with its places, and errf1, of the present outer iteration,
// and answers the class that moved most. Among equals the first counts, with any number of threads.
template <class Sort>
int sortactivecells(sedbedtype& sedbed, sedconvtype& sedconv, const Sort& sort)
{
  const View1<const int> active = sedbed.activecells();
  foreachblock(active.size(), [&](int block, int first, int last) {
    const View1<sedbedmovement> movements = sedbed.movements.column(block);
    movements.fill({});
    for (const int j : active.part(first, last))
      for (int i = 1; i <= sedbed.numsubregions(j); ++i) {
        const View1<const double> fractions = sedbed.cells(j).subregions(i).fracgrain.column(1);
        for (int k = 1; k <= fractions.size(); ++k) movements(k).before = fractions(k);
        sort(j, i);
        for (int k = 1; k <= fractions.size(); ++k) {
          const double moved = std::abs(fractions(k) - movements(k).before);
          if (moved > movements(k).largest) movements(k) = {.largest = moved, .cell = j, .subregion = i};
        }
      }
  });
  return recordmovements(sedbed, sedconv);
}

} // namespace sedbedmodule
} // namespace surface
