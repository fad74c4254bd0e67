// How densely the bed lies: the packing of new deposits and of the first layers, and their consolidation.
#pragma once

#include "Sediment/src/Bed/SedBed.h"

namespace surface::sedbedmodule {

// The relation that the settings name for a bed with these kinds of classes. Not every combination has one.
enum class packing { none, colby, wooster, colbywooster, wu };
packing chosenpacking(const sedcontroltype& sedcontrol, bool hassand, bool hasmud);

// The solidity of the deposits in a cell's wet sub-regions, which come first, from fracgraindepo. The others
// take that of their active layer; under the mixed relations, that of sub-region 1.
void computesedbedporositydepocolbycell(const sedbedcelltype& sedbedcell, const sedgrainstype& sedgrains,
                                        int numsubregionswet);
void computesedbedporositydepowoostercell(const sedbedcelltype& sedbedcell, const sedgrainstype& sedgrains,
                                          int numsubregionswet);
void computesedbedporositydepomixedcolbyx2woostercell(const sedbedcelltype& sedbedcell, int numsubregionswet,
                                                      const sedgrainstype& sedgrains);
void computesedbedporositydepomixedwucolbywoostercell(const sedbedcelltype& sedbedcell,
                                                      const sedgrainstype& sedgrains, int numsubregionswet);

// At variable density: that of every layer from its fractions, by the chosen relation.
void initsedbeddrydensity(sedbedtype& sedbed, const sedcontroltype& sedcontrol,
                          const sedgrainstype& sedgrains);
void initsedbeddrydensitycolby(sedbedtype& sedbed, const sedgrainstype& sedgrains);
void initsedbeddrydensitywooster(sedbedtype& sedbed, const sedgrainstype& sedgrains);
void initsedbeddrydensitymixedcolbyx2wooster(sedbedtype& sedbed, const sedgrainstype& sedgrains);
void initsedbeddrydensitymixedwucolbywooster(sedbedtype& sedbed, const sedgrainstype& sedgrains);
void initsedbeddrydensitycolbysubregion(const sedbedsubregiontype& sedbedsubregion,
                                        const sedgrainstype& sedgrains);
void initsedbeddrydensitywoostersubregion(const sedbedsubregiontype& sedbedsubregion,
                                          const sedgrainstype& sedgrains);
void initsedbeddrydensitymixedcolbyx2woostersubregion(const sedbedsubregiontype& sedbedsubregion,
                                                      const sedgrainstype& sedgrains);
void initsedbeddrydensitymixedwucolbywoostersubregion(const sedbedsubregiontype& sedbedsubregion,
                                                      const sedgrainstype& sedgrains);

// The solidity of a mixture, given by weight, whose classes keep the packing that each has alone.
double colbysolidity(View1<const double> fractions, const sedgrainstype& sedgrains);

// Lets the layers age by one morphological step along the settings' table; each keeps its mass. Answers how
// far that moves the bed surface: 0 or less.
double computesedbedsubregionconsolidation(const sedbedsubregiontype& sedbedsubregion,
                                           const sedgrainstype& sedgrains, const sedcontroltype& sedcontrol,
                                           double zb, double deltazb, double zbhard);

} // namespace surface::sedbedmodule
