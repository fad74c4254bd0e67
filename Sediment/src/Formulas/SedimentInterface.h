// Formulas that are written in other units or in single precision, for callers in ft, s, slug and degrees
// Fahrenheit.
#pragma once

#include "Sediment/src/Formulas/SedimentLibrary.h"

namespace surface::sedimentinterface {

// Fall velocities of grains with the diameter d and the specific gravity s, in water of the kinematic
// viscosity mu and the temperature t.
double sedfallvelgraintoffaleti(double d, double mu, double t, double s);
double sedfallvelocitydietrich(double d, double mu, double t, double s);
double sedfallvelgrainfairus(double ss, double dus, double vnuus, double gravus);

double sedrillwidthalhamdanus(double q2, double rsp, double s);
double sedrillwidthgilleyus(double q2, double rsp);
double sedtranpottotnearingus(double wstreampower);

sedload sedtranpottottoffaleti(double diam, double d65, double u, double s, double r, double ws, double vk,
                               double tf, double ustar, double fbed, double fsus);

} // namespace surface::sedimentinterface
