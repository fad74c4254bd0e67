// What a step's erosion and deposition do to the bed: its change, the sorting of the active layer, and the
// layers beneath.
#pragma once

#include "Sediment/src/Engine/SedEngine.h"

namespace surface::sedenginemodule {

// Once in each outer iteration, after the rates of deposition. Only the total load changes the bed.
void computesedenginebedchangesort(sedenginetype& sedengine, const sedcontroltype& sedcontrol,
                                   const sedsetuptype& sedsetup, sedconvtype& sedconv);
// First the change and then the sorting.
void computesedenginebedchangesorttot(sedenginetype& sedengine, const sedcontroltype& sedcontrol,
                                      const sedsetuptype& sedsetup, sedconvtype& sedconv);
// Both in one.
void computesedenginebedchangesorttotsemicoupled(sedenginetype& sedengine, const sedsetuptype& sedsetup,
                                                 const sedcontroltype& sedcontrol, sedconvtype& sedconv);

// From the rates as they stand, over the morphological step.
void computesedenginebedchangetot(const sedcoeffdatatype& sedcoeffdata, seddataloadtype& seddatatot,
                                  sedbathytype& sedbathy, const sedbedtype& sedbed,
                                  const sedsetuptype& sedsetup, const sedcontroltype& sedcontrol);
// The last resort where a change would cut into rock: it ends on the rock, and the next iteration erodes
// less.
void checksedenginehardbottom(sedbathytype& sedbathy, seddataloadtype& seddatatot,
                              const sedsetuptype& sedsetup);
void checksedenginecellhardbottom(const sedbathycelltype& sedbathycell,
                                  const seddataloadcelltype& seddatatotcell,
                                  const sedsetupcelltype& sedsetupcell, int numgrains);

// Shortens the change of sub-region i, with all its parts, so that a bed at zb ends no lower than the hard
// bottom. Answers whether it had to.
bool cutathardbottom(const sedbathycelltype& sedbathycell, int i, double zb);
// Gives the listed cells no change. Those that have none are only read.
void clearbedchange(sedbathytype& sedbathy, View1<const int> cells);

// After the iterations: the layers of the active cells take up what crossed the floor of the active layer.
void computesedenginebedlayergradation(sedenginetype& sedengine, const sedcontroltype& sedcontrol,
                                       const sedsetuptype& sedsetup);
void computesedenginebedlayergradationconstdens(sedenginetype& sedengine, const sedbathytype& sedbathy,
                                                const sedcontroltype& sedcontrol,
                                                const sedsetuptype& sedsetup);
void computesedenginebedlayergradationvardens(sedenginetype& sedengine, const sedbathytype& sedbathy,
                                              const sedcontroltype& sedcontrol, const sedsetuptype& sedsetup);
void computesedenginebedlayergradationconstdenscell(const sedbedcelltype& sedbedcell,
                                                    const sedsetupcelltype& sedsetupcell, double dbmin,
                                                    double dbmax, const sedbathycelltype& sedbathycell);
void computesedenginebedlayergradationvardenscell(const sedbedcelltype& sedbedcell,
                                                  const sedsetupcelltype& sedsetupcell, double dbmin,
                                                  double dbmax, const sedbathycelltype& sedbathycell);

// Then the layers of all cells age, and what they settle adds to the bed change.
void computesedengineconsolidation(sedenginetype& sedengine, const sedcontroltype& sedcontrol);
void computesedengineconsolidationtable(sedenginetype& sedengine, const sedcontroltype& sedcontrol);
void computesedengineconsolidationtablecell(sedenginetype& sedengine, const sedcontroltype& sedcontrol,
                                            int j);

} // namespace surface::sedenginemodule
