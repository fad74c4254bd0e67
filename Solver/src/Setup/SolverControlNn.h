// Settings of one region's mud and debris flow, in SI units.
#pragma once

#include <string_view>

namespace surface {

struct solvercontrolnntype {
  double grav = 9.81;           // m/s2; follows the solver's
  int nonnewtonmethod = 0;      // stress law, see solvercontrolnn::stresslaw
  bool slopecorrections = true; // in the friction of a face
  bool updatebedslopes = false; // anew before each friction
  int shearratemethod = 1;      // see solvercontrolnn::shearratelaw
  double shearratecoeff = 3;    // 2 for a linear, 3 for a parabolic velocity profile
  bool usebedchange = false;    // in the friction of the shallow-water equations
  bool usedensitygradients = false;
  int mixdynviscmethod = 4;   // see solvercontrolnn::viscositylaw
  double mixdynvisc = 0;      // Pa s
  double betaobrien = 0.2;    // exponent of the exponential viscosity
  double ratiomixdynvisc = 0; // of the mixture's viscosity to that of water
  int concmethod = 1;         // see solvercontrolnn::concentration
  double concmax = 0.615;     // greatest volume fraction
  double bulkconcvol = 0.4;   // volume fraction of the sediment
  int yieldmethod = 0;        // see solvercontrolnn::yieldlaw
  double yieldstress = 0;     // Pa
  double ayield = 0.007;      // exponential yield stress a exp(b c), Pa
  double byield = 10;
  double cohesion = 0;        // of the Coulomb yield stress, Pa
  double mucoulomb = 0.155;   // tangent of the angle of internal friction
  double xivoellmy = 600;     // turbulent friction, m/s2
  int mixdensitymethod = 2;   // see solvercontrolnn::mixturedensity
  double mixdensity = 2500;   // kg/m3
  int confacmethod = 1;       // consistency factor: 0 none, 1 constant, 2 external
  double powerherschel = 1;   // Herschel-Bulkley: power-law index
  double slopeherschel = 1;   // Herschel-Bulkley: consistency factor
  double graindiam = 0.001;   // m
  double graindensity = 2650; // kg/m3

  // The laws that the friction runs, by their identifiers; none is bound before the first update.
  int nonnewtonstresses = -1;
  int nonnewtonmixdynvisc = -1;
  int nonnewtonyield = -1;
  int nonnewtonshearrate = -1;
};

namespace solvercontrolnn {

enum stresslaw : int { nostress, bulking, bingham, fullbingham, quadratic, herschelbulkley, voellmy };
enum viscositylaw : int {
  noviscosity,
  constantviscosity,
  viscosityratio,
  einstein,
  exponentialviscosity,
  maronpierce,
  kriegerdougherty,
  externalviscosity
};
enum yieldlaw : int { noyield, constantyield, exponentialyield, coulombyield, externalyield };
enum shearratelaw : int { noshearrate, generalshearrate };
enum concentration : int { noconcentration, constantconcentration, faceconcentration };
enum mixturedensity : int { nodensity, constantdensity, concentrationdensity, externaldensity };

inline bool isnonnewtonian(const solvercontrolnntype& controlnn) { return controlnn.nonnewtonmethod != 0; }
void initcontrolnn(solvercontrolnntype& controlnn);
// Binds the laws to the chosen methods; every time step begins with it.
void updatesolvercontrolnn(solvercontrolnntype& controlnn);

// Writes the chosen rheology to unit 16, or to the log when nobody has opened that unit.
void printsolvercontrolnn(const solvercontrolnntype& controlnn, bool issi);

// An unknown stress or viscosity law ends the process; an unknown yield law or consistency factor is -1.
int getnonnewtonmethodid(std::string_view methodname);
int getmixdynviscmethodid(std::string_view methodname);
int getyieldmethodid(std::string_view methodname);
int getconsistencyfactormethodid(std::string_view methodname);
std::string_view getcontrolnnmethodmame(const solvercontrolnntype& controlnn);
std::string_view getcontrolnnmixdynviscmethodname(const solvercontrolnntype& controlnn);
std::string_view getcontrolnnyieldmethodmame(const solvercontrolnntype& controlnn); // blank when unknown

// An identifier out of range changes nothing, but for the stress law, which it switches off. An unknown name
// ends the process, but for the yield law and the consistency factor.
void setcontrolnnmethodid(solvercontrolnntype& controlnn, int methodid);
void setcontrolnnmethodname(solvercontrolnntype& controlnn, std::string_view methodname);
void setcontrolnnmixdynviscmethodid(solvercontrolnntype& controlnn, int methodid);
void setcontrolnnmixdynviscmethodname(solvercontrolnntype& controlnn, std::string_view methodname);
void setcontrolnnyieldmethodid(solvercontrolnntype& controlnn, int methodid);
void setcontrolnnyieldmethodname(solvercontrolnntype& controlnn, std::string_view methodname);
void setcontrolnnconsistencyfactormethodid(solvercontrolnntype& controlnn, int methodid);
void setcontrolnnconsistencyfactormethodname(solvercontrolnntype& controlnn, std::string_view methodname);
void setcontrolnnmixdensitymethodid(solvercontrolnntype& controlnn, int methodid);
void setcontrolnnmixdensitymethodname(solvercontrolnntype& controlnn, std::string_view methodname);
void setcontrolnnconcvolmethodid(solvercontrolnntype& controlnn, int methodid);
void setcontrolnnconcvolmethodname(solvercontrolnntype& controlnn, std::string_view methodname);
void setcontrolnnshearratemethodname(solvercontrolnntype& controlnn, std::string_view methodname);

// Each value brings the method that uses it. A concentration, also the maximum below, that isn't from 0 to
// below 1 is refused.
void setcontrolnnmixdynvisobrienbeta(solvercontrolnntype& controlnn, double beta);
void setcontrolnnmixdynviscconstant(solvercontrolnntype& controlnn, double mixdynvisc);
void setcontrolnnmixdynviscratio(solvercontrolnntype& controlnn, double ratio);
void setcontrolnnyieldnone(solvercontrolnntype& controlnn);
void setcontrolnnyieldstress(solvercontrolnntype& controlnn, double yieldstress);
void setcontrolnnyieldexponential(solvercontrolnntype& controlnn, double a, double b);
void setcontrolnnyieldexponentiala(solvercontrolnntype& controlnn, double a);
void setcontrolnnyieldexponentialb(solvercontrolnntype& controlnn, double b);
void setcontrolnnmixdensity(solvercontrolnntype& controlnn, double mixdensity);
void setcontrolnnconcvolconstant(solvercontrolnntype& controlnn, double concvol);
// Below 1e-6 it switches the shear rate off.
void setcontrolnnshearratecoefficient(solvercontrolnntype& controlnn, double shearratecoeff);

void setcontrolnnmaximumconcentration(solvercontrolnntype& controlnn, double concmax);
void setcontrolnncohesion(solvercontrolnntype& controlnn, double cohesion);
void setcontrolnninternalfrictionangle(solvercontrolnntype& controlnn, double frictionangle); // degrees
void setcontrolnnvoellmyfrictioncoefficient(solvercontrolnntype& controlnn, double xivoellmy);
void setcontrolnnherschelbulkleypower(solvercontrolnntype& controlnn, double powerherschel);
void setcontrolnnherschelbulkleyslope(solvercontrolnntype& controlnn, double slopeherschel);
void setcontrolnngraindensity(solvercontrolnntype& controlnn, double graindensity);
void setcontrolnngraindiameter(solvercontrolnntype& controlnn, double graindiameter);

} // namespace solvercontrolnn
} // namespace surface
