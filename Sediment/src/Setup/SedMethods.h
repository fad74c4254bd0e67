// The methods of the sediment processes, family by family. Files and messages show their numbers.
#pragma once

// clang-format off
namespace surface {

// Which loads are carried, each by an equation of its own.
namespace tranmodel { enum : int { total = 1, bed, suspended, bedsuspended }; }

// Formulas of the transport potential. Another one needs its names (SedControlNames.cpp), a place among the
// tranpotformulas (SedControlSetters.h), the methods that go with it (SedControlCheck.cpp), its computation
// (SedCoeffDataTranPot.cpp) and its part in suspension (SedCoeffDataFracSus.cpp).
namespace tranpot { enum : int {
  unassigned = -1, none, ackerswhite, engelundhansen, laursen, laursencopeland, meyerpetermuller,
  toffaleti, toffaletimpm, yang, wilcockcrowe, lundcirp, soulsbyvanrijn, vanrijn, yalin = 14,
  kilincrichardson, wu }; }

// Erosion of wet and of dry beds.
namespace eros { enum : int {
  none, adaptation, foster, alhamdan, nonlinear, linear, wei, momentum, constant = 9 }; }

// Erosion of sand and gravel from among cohesive grains.
namespace erosmixed { enum : int { none, limited = 8 }; }
namespace depo { enum : int {
  none, adaptation, foster, alhamdan, krone, partheniades, winterwerp, criticalshear }; }

// The critical shear of a cohesive bed, from its dry density.
namespace critsheardrydensity { enum : int { none, owen, nicholson }; }

// How a cell's erosion and deposition are shared among its sub-regions.
namespace erossubcell { enum : int { none, constant, variablebed, depthweighted, fullsubgrid }; }
namespace deposubcell { enum : int { none, constant, depthweighted, capacityweighted }; }

// Incipient motion, with its corrections for mixtures and slopes. The user gives the values of `shields` and
// `shear`.
namespace incipmotion { enum : int {
  unassigned, shields, shear, wuwang, soulsby, laursencopeland, meyerpetermuller, wongparker, wu, yang,
  wilcockcrowe, vanrijn, qin }; }
namespace incipmotionmixed { enum : int { none, lin, wu }; }
namespace incipmotionslope { enum : int { none, dey }; }

// Hiding and exposure.
namespace hidexp { enum : int {
  unassigned = -1, none, ashidamichiue, egiazaroff, hayashi, parker, wu, day, proffittsutherland,
  wilcockcrowe }; }

// The share of the load that is in suspension.
namespace fracsus { enum : int {
  none, soulsbyvanrijn, vanrijntransport, wu, greimann, vanrijn, joneslick, transport }; }

// Correction factors and advection coefficients of the three loads. With `grain` each class has a given value.
namespace corfac { enum : int { none, grain, weighted, bedloadvelocity, exponential = 9, rouse }; }
namespace advcoeff { enum : int { none, grain, weighted, bedloadvelocity, exponential = 9, rouse }; }

// Diffusion coefficients of the three loads.
namespace diffcoeff { enum : int { none, grain, weighted = 3, cusd, schmidt, cush }; }
namespace schmidt { enum : int { none, constant, vanrijn, camenenlarson }; }

// Adaptation of the total, the bed and the suspended load.
namespace adapttot { enum : int {
  none, length, time, coefficient, erosdepolength, maxbedsuslength, weighted }; }
namespace adaptbed { enum : int { none, length, time, erosdepolength, depthdependentlength }; }
namespace adaptsus { enum : int {
  none, length, time, coefficient, erosdepolength, armaninidisilvio, lin, gallappatti, zhoulin }; }

// Fall velocity of single grains and of flocs, and how a high concentration hinders it.
namespace fallvelgrain { enum : int {
  none, user, rubey, toffaleti, vanrijn, report12, dietrich, fair, soulsby, wuwang, zhang, cheng }; }
namespace fallvelfloc { enum : int { none, hwang, wuwang, table }; }
namespace fallvelhind { enum : int { none, richardsonzaki, kumbhakar }; }
namespace bedloadvel { enum : int { none, current, vanrijn, vanrijnwu, phillipssutherland }; }

// Dry density of the bed, and of fresh deposits.
namespace drydensitybulk { enum : int { none, constant, variable }; }
namespace drydensitydepononcoh { enum : int { none, colby, wooster, wu }; }
namespace drydensitydepocoh { enum : int { none, colby }; }
namespace drydensitydepomixed { enum : int { none, colby, wu }; }
namespace consol { enum : int { none, table }; }
namespace bedsorting { enum : int { none, activelayer }; }

// The thickness of the active layer.
namespace activelayer { enum : int { none, constant, d90, d90bedform }; }

// Predictors of bedforms.
namespace ripple { enum : int { none, baas, raudkivi, soulsby, soulsbywhitehouse, yalin }; }
namespace dune { enum : int { none, karim, vanrijn, yalin, allen }; }

// The bed's roughness, and its parts.
namespace roughtotal { enum method : int {
  unassigned = -1, flow = 1, manning, brownlie = 4, vanrijn, karim = 8, einstein, engelund, wuwang = 12,
  grain }; }
namespace roughgrain { enum method : int {
  unassigned = -1, none, flow, manning, limerinos, kamphius, vanrijn, meyerpetermuller, liliu,
  laursencopeland, strickler, schlichting, toffaleti, karim, wilcock }; }
namespace roughtransport { enum : int { unassigned = -1, none, wilson, wibergrubin }; }
namespace roughripple { enum : int {
  unassigned = -1, none, grantmadsen, soulsby = 3, vanrijn, vanrijn2007 }; }
namespace roughmegaripple { enum : int { unassigned = -1, none, vanrijn2007 }; }
namespace roughdune { enum : int { unassigned = -1, none, vanrijn = 2, yalin = 4 }; }

} // namespace surface
// clang-format on
