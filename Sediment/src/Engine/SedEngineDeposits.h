// What new deposits are made of, how densely they lie, and the density of what bed and water exchange. Each
// follows from the one before it, and serves the active cells.
#pragma once

#include "Sediment/src/Engine/SedEngine.h"

namespace surface::sedenginemodule {

// By volume. A dry sub-region takes the fractions of its active layer.
void computesedenginefracdepotot(const sedenginetype& sedengine, sedbedtype& sedbed,
                                 const sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains);
void computesedenginefracdepototcell(const sedenginetype& sedengine, sedbedtype& sedbed,
                                     const sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                     int j);

// By the relation that the settings name; where they name none, the solidity stays.
void computesedengineporositydepo(const sedenginetype& sedengine, const sedcoeffdatatype& sedcoeffdata,
                                  sedbedtype& sedbed, const sedcontroltype& sedcontrol);
struct porosityrule {
  void (*ofcell)(const sedbedcelltype& sedbedcell, const sedgrainstype& sedgrains, int numsubregionswet);
  void operator()(const sedenginetype& sedengine, const sedcoeffdatatype& sedcoeffdata,
                  sedbedtype& sedbed) const;
};
extern const porosityrule computesedengineporositydepocolby, computesedengineporositydepowooster,
    computesedengineporositydepomixedcolbyx2wooster, computesedengineporositydepomixedwucolbywooster;

// That of the deposits where a sub-region gains volume, that of the active layer where it loses.
void computesedenginedrydensityexch(sedenginetype& sedengine, const sedcoeffdatatype& sedcoeffdata);
void computesedenginedrydensityexchcell(const sedbedcelltype& sedbedcell,
                                        const sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                        int j);

} // namespace surface::sedenginemodule
