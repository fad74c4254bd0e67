// The laws of mud and debris with a region's parameters, in SI units, and the choice among them.
#pragma once

#include "Common/src/Numbers.h"
#include "Solver/src/Setup/DebrisFlow.h"
#include "Solver/src/Setup/SolverControlNn.h"

namespace surface {

// What a stress law is told of the flow.
struct mudflow {
  // Only the Voellmy law reads vel and mixdensity. The other laws know the motion through
  // shearrate alone.
  double vel;
  double shearrate;
  // A fraction, on the same scale as concmax. Of the stress laws only the quadratic one reads it.
  double concvol;
  double confac; // consistency factor
  double mixdensity;
  double mixdynvisc;
  double stressyield;
};

// Where a stress law answers. One without collisions leaves stressdisp alone.
struct mudstresses {
  // These are references, so a mudstresses that is passed by value still writes to the caller's
  // variables.
  double& stressvisc;
  double& stressdisp;
  double& stresstotal;

  // This can be const although it writes, because constness covers the references and not the
  // doubles behind them. A law with collisions has to set stressdisp by itself.
  void take(debrisflow_mod::stresses stresses) const
  {
    stressvisc = stresses.viscous;
    stresstotal = stresses.total;
  }
};

namespace solvercontrolnn {

// At the densest packing, viscosity and collisions have no bound.
inline double belowpacking(const solvercontrolnntype& controlnn, double concvol)
{
  // With concmax 0.6, a concentration of 0.7 counts as 0.5994. The Maron-Pierce factor (1 -
  // concvol / concmax)^-2 then stops at 0.001^-2 = 1e6, where full packing would divide by zero.
  return atmost(concvol, 0.999 * controlnn.concmax);
}

// --- Stresses

inline void computecontrolnnstressesnone(const solvercontrolnntype&, const mudflow&, mudstresses out)
{
  // Clears stressdisp too, so that without a stress law no value of an earlier call remains in any
  // of the three.
  out.stressvisc = out.stressdisp = out.stresstotal = 0;
}
inline void computecontrolnnstressesbingham(const solvercontrolnntype&, const mudflow& flow, mudstresses out)
{
  out.take(debrisflow_mod::debrisbinghamstress(flow.stressyield, flow.mixdynvisc, flow.shearrate));
}
// Takes the same three numbers as the Bingham law above, so the two differ only inside
// debrisflow_mod.
inline void computecontrolnnstressesfullbingham(const solvercontrolnntype&, const mudflow& flow,
                                                mudstresses out)
{
  out.take(debrisflow_mod::debrisfullbinghamstress(flow.stressyield, flow.mixdynvisc, flow.shearrate));
}
inline void computecontrolnnstressesquadratic(const solvercontrolnntype& controlnn, const mudflow& flow,
                                              mudstresses out)
{
  // The collisional part arrives as a third stress beside the viscous one and the total, and is
  // stored separately after take. The limit on the concentration holds for this call only;
  // flow.concvol stays as it was given.
  const debrisflow_mod::quadraticstresses stresses = debrisflow_mod::debrisquadraticstress(
      flow.stressyield, flow.mixdynvisc, flow.shearrate, controlnn.graindensity, controlnn.graindiam,
      belowpacking(controlnn, flow.concvol), controlnn.concmax);
  out.take({stresses.viscous, stresses.total});
  out.stressdisp = stresses.bagnold;
}
inline void computecontrolnnstressesherschel(const solvercontrolnntype& controlnn, const mudflow& flow,
                                             mudstresses out)
{
  // The viscosity of the mixture plays no part here. The consistency factor comes with the flow,
  // while the exponent is a parameter of the region.
  out.take(debrisflow_mod::debrisherschelstress(flow.stressyield, flow.shearrate, flow.confac,
                                                controlnn.powerherschel));
}
inline void computecontrolnnstressesvoellmy(const solvercontrolnntype& controlnn, const mudflow& flow,
                                            mudstresses out)
{
  // Friction follows from the speed itself, so this law needs neither a shear rate nor a viscosity
  // of the mixture.
  out.take(debrisflow_mod::debrisvoellmystress(flow.stressyield, flow.vel, controlnn.xivoellmy,
                                               flow.mixdensity, controlnn.grav));
}

// Of the cases below, only the quadratic law and the default write stressdisp. For the others the
// caller must have given it a value beforehand, or it keeps the one from an earlier call.
inline void nonnewtonstresses(const solvercontrolnntype& controlnn, const mudflow& flow, mudstresses out)
{
  switch (controlnn.nonnewtonstresses) {
  case bingham: return computecontrolnnstressesbingham(controlnn, flow, out);
  case fullbingham: return computecontrolnnstressesfullbingham(controlnn, flow, out);
  case quadratic: return computecontrolnnstressesquadratic(controlnn, flow, out);
  case herschelbulkley: return computecontrolnnstressesherschel(controlnn, flow, out);
  case voellmy: return computecontrolnnstressesvoellmy(controlnn, flow, out);
  default: return computecontrolnnstressesnone(controlnn, flow, out);
  }
}

// --- Dynamic viscosity of the mixture. The external law keeps the value that it is given.

inline double computecontrolnnmixdynviscnone() { return 0; }
inline double computecontrolnnmixdynviscconstant(const solvercontrolnntype& controlnn)
{
  return controlnn.mixdynvisc;
}
inline double computecontrolnnmixdynviscratio(const solvercontrolnntype& controlnn, double waterdynvisc)
{
  // The concentration has no influence here: a ratio of 50 and water of 0.001 Pa*s give 0.05 Pa*s.
  return controlnn.ratiomixdynvisc * waterdynvisc;
}
// Einstein's relation is linear in the concentration and has no pole at the densest packing, so
// concvol goes in without belowpacking.
inline double computecontrolnnmixdynvisceinstein(double waterdynvisc, double concvol)
{
  return debrisflow_mod::debrismixdynvisceinstein(waterdynvisc, concvol);
}
inline double computecontrolnnmixdynviscexponential(const solvercontrolnntype& controlnn, double waterdynvisc,
                                                    double concvol)
{
  // An exponential stays finite at concmax as well, so no limit is needed here either.
  return debrisflow_mod::debrismixdynviscobrien(waterdynvisc, controlnn.betaobrien, concvol);
}
inline double computecontrolnnmixdynviscmaron(const solvercontrolnntype& controlnn, double waterdynvisc,
                                              double concvol)
{
  return debrisflow_mod::debrismixdynviscmaron(waterdynvisc, belowpacking(controlnn, concvol),
                                               controlnn.concmax);
}
inline double computecontrolnnmixdynvisckrieger(const solvercontrolnntype& controlnn, double waterdynvisc,
                                                double concvol)
{
  // The Krieger-Dougherty relation raises 1 - concvol / concmax to the power -ofspheres * concmax.
  // For concmax 0.6 that is -1.5, and the limit of belowpacking holds the factor to about 31600.
  constexpr double ofspheres = 2.5; // intrinsic viscosity
  return debrisflow_mod::debrismixdynvisckrieger(waterdynvisc, belowpacking(controlnn, concvol),
                                                 controlnn.concmax, ofspheres);
}
inline double computecontrolnnmixdynviscexternal(double mixdynvisc) { return mixdynvisc; }

// The last argument counts only for the external law, which hands it back unchanged. A caller that
// omits it under that law gets 0, as does a choice without a case.
inline double nonnewtonmixdynvisc(const solvercontrolnntype& controlnn, double waterdynvisc, double concvol,
                                  double mixdynvisc = 0)
{
  switch (controlnn.nonnewtonmixdynvisc) {
  case constantviscosity: return computecontrolnnmixdynviscconstant(controlnn);
  case viscosityratio: return computecontrolnnmixdynviscratio(controlnn, waterdynvisc);
  case einstein: return computecontrolnnmixdynvisceinstein(waterdynvisc, concvol);
  case exponentialviscosity: return computecontrolnnmixdynviscexponential(controlnn, waterdynvisc, concvol);
  case maronpierce: return computecontrolnnmixdynviscmaron(controlnn, waterdynvisc, concvol);
  case kriegerdougherty: return computecontrolnnmixdynvisckrieger(controlnn, waterdynvisc, concvol);
  case externalviscosity: return computecontrolnnmixdynviscexternal(mixdynvisc);
  default: return computecontrolnnmixdynviscnone();
  }
}

// --- Yield stress. The external law keeps the value that it is given.

inline double computecontrolnnyieldstressnone() { return 0; }
inline double computecontrolnnyieldstressconstant(const solvercontrolnntype& controlnn)
{
  return controlnn.yieldstress;
}
inline double computecontrolnnyieldstressexponential(const solvercontrolnntype& controlnn, double concvol)
{
  return debrisflow_mod::debrisyieldobrien(controlnn.ayield, controlnn.byield, concvol);
}
// The only yield law that depends on the depth and the bed slope, so its answer changes with the
// flow even at a constant concentration. The parameter mucoulomb is the tangent of the friction
// angle, not the angle.
inline double computecontrolnnyieldstresscoulomb(const solvercontrolnntype& controlnn, double mixdensity,
                                                 double waterdensity, double depth, double bedslope)
{
  return debrisflow_mod::debriscoulombyield(controlnn.cohesion, mixdensity, waterdensity, controlnn.grav,
                                            depth, bedslope, controlnn.mucoulomb);
}
inline double computecontrolnnyieldstressexternal(double stressyield) { return stressyield; }

// The exponential law reads concvol, the Coulomb law reads the densities, depth and slope, and the
// external law reads stressyield. Arguments that the chosen law does not read have no effect.
inline double nonnewtonyield(const solvercontrolnntype& controlnn, double concvol, double mixdensity,
                             double waterdensity, double depth, double bedslope, double stressyield = 0)
{
  switch (controlnn.nonnewtonyield) {
  case constantyield: return computecontrolnnyieldstressconstant(controlnn);
  case exponentialyield: return computecontrolnnyieldstressexponential(controlnn, concvol);
  case coulombyield:
    return computecontrolnnyieldstresscoulomb(controlnn, mixdensity, waterdensity, depth, bedslope);
  case externalyield: return computecontrolnnyieldstressexternal(stressyield);
  default: return computecontrolnnyieldstressnone();
  }
}

// --- Shear rate at the bed

inline double computecontrolnnshearratenone() { return 0; }
inline double computecontrolnnshearrategeneral(const solvercontrolnntype& controlnn, double vel, double depth)
{
  // The floor of 1 mm keeps a dry bed from dividing by zero. A coefficient of 3 and a speed of 2
  // m/s give 12 per second at a depth of 0.5 m, and 6000 per second at a depth of 0.
  return controlnn.shearratecoeff * vel / atleast(depth, 0.001);
}

inline double nonnewtonshearrate(const solvercontrolnntype& controlnn, double vel, double depth)
{
  // Any choice but the general one counts as none and gives 0, whatever the speed.
  if (controlnn.nonnewtonshearrate != generalshearrate) return computecontrolnnshearratenone();
  return computecontrolnnshearrategeneral(controlnn, vel, depth);
}

// --- A stress as a drag coefficient, and as the share of the velocity that it takes in a second

inline double computedragcoeff(double stress, double mixdensity, double vel)
{
  // The floor on the square corresponds to a speed of 0.001 m/s, so a yield stress in still mud
  // gives a large but finite coefficient. For 20 Pa, 2000 kg/m3 and 2 m/s the answer is 0.0025.
  return stress / (mixdensity * atleast(vel * vel, 1.0e-6));
}
inline double computefriccoeff(double stress, double mixdensity, double hydrad, double vel)
{
  // This is the drag coefficient times vel / hydrad: 20 Pa, 2000 kg/m3, 0.5 m and 2 m/s give 0.01
  // per second. The speed must be a magnitude, since a negative one would be raised to the floor.
  // The hydraulic radius has no floor and must be positive.
  return stress / (mixdensity * hydrad * atleast(vel, 1.0e-5));
}

} // namespace solvercontrolnn
} // namespace surface
