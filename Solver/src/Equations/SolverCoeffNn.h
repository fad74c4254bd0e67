// What the friction of mud and debris keeps for one region's equation set, in SI units.
#pragma once

#include "Solver/src/Operators/FaceGradient.h"
#include "Solver/src/Terrain/GridBathState.h"

#include <cstdint>

namespace surface {

struct solvercontrolnntype;
struct watertype;

struct coeffdatanntype {
  int numcells = 0;
  int numcellsint = 0;
  Array1<double> cellconcvol; // volume fraction of the sediment
  Array1<double> cellmixdensity;
  Array1<double> cellgraindensity;
  Array1<double> cellgraindiam;

  int numfaces = 0;
  Array1<double> facestresstotal; // Pa
  Array1<double> facestressyield;
  Array1<double> facestressvisc;
  Array1<double> facestressturb;
  Array1<double> facestressdisp;
  Array1<double> facestrainrate; // 1/s
  Array1<double> faceconcvol;
  Array1<double> facegraindensity;
  Array1<double> facegraindiam;
  Array1<double> facewetdensity;
  Array1<double> facemixdensity;
  Array1<double> facemixdynvisc; // Pa s
  Array1<double> faceconsistencyfactor;
  Array1<double> facedzbdt; // rise of the bed
  Array1<double> facefriccoeffnn;
  Array1<double> facegradzn;           // slope of the bed along the normal
  Array1<double> facegradzt;           // slope of the bed along the face
  Array1<double> faceslopez;           // the one that the yield stress feels
  Array1<double> facecosslopehz;       // of the slope of the water surface
  Array1<double> facecosslopevel;      // of the slope along the velocity
  Array1<double> facebedslopecoeffinv; // cosine of the bed's slope along the normal
  Array1<double> facedhdn;             // slopes of the water surface, where nobody else keeps them
  Array1<double> facedhdt;

  // The equation set's own
  View1<const double> facegradhn;
  View1<const double> facegradht;
  const gridgeomtype* gridgeom = nullptr;
  const bathymetry* bathy = nullptr;
  const bathstatetype* cellbathstate = nullptr;
  bathstatetype* facebathstate = nullptr;
  const facegradtype* facegrad = nullptr;
  View1<const std::uint8_t> isnodebdry;
};

namespace solvercoeffnn {

// Takes the links; the arrays come with the first friction.
void initcoeffdatann(coeffdatanntype& coeffdatann, const gridgeomtype& gridgeom, const bathymetry& bathy,
                     const bathstatetype& cellbathstate, bathstatetype& facebathstate,
                     const facegradtype& facegrad, View1<const std::uint8_t> isnodebdry,
                     View1<const double> facegradhn = {}, View1<const double> facegradht = {});
// Keeps arrays that fit the mesh, and what they hold.
void allocatecoeffdatann(coeffdatanntype& coeffdatann, bool allocgradh);
void deallocatecoeffdatann(coeffdatanntype& coeffdatann);

// Slopes of the bed at the faces. A boundary face is level, and a face that touches the boundary has no slope
// along itself.
void computecoeffnnbedslopes(coeffdatanntype& coeffdatann, bool useprt, const gridprtgeomtype* prtgrid);
void computecoeffnnbedslopeface(coeffdatanntype& coeffdatann, int k);

// Limited slopes: 0 when the two disagree in sign, else the smaller one, or their harmonic mean.
double computeslopelimiterminmod(double s1, double s2);
double computeslopelimitervanleer(double s1, double s2);

// Below, gravus, velocities and the face state are in the solver's feet, and waterdensity in kg/m3. The first
// friction of all faces gives the record its arrays and fixes the mixture; until then the others do nothing.
// The slope of the flow is the smaller of those of the bed and of the water surface: phi is its steepest
// angle, and psi that along the velocity.

// --- Diffusion wave: the friction replaces both conveyances of the face state.

void computecoeffnnfacefrictiondwall(coeffdatanntype& coeffdatann, const solvercontrolnntype& controlnn,
                                     double gravus, const watertype& facewater, View1<const double> faceun,
                                     View1<const double> faceut, bool useprt, const gridprtgeomtype* prtgrid);
void computecoeffnnfacefrictiondwface(coeffdatanntype& coeffdatann, const solvercontrolnntype& controlnn,
                                      double gravus, double waterdensity, View1<const double> faceun,
                                      View1<const double> faceut, int face);
void computescoeffnnslopesdwface(const coeffdatanntype& coeffdatann, double fveln, double fvelt,
                                 double fvelmag, int face, double& cosphi, double& cospsi);
// The conveyance of face k in a state of the caller's, ft3/s, without slope corrections; 1e-5 when dry.
void updatecoeffnnface(coeffdatanntype& coeffdatann, const solvercontrolnntype& controlnn, double gravus,
                       const watertype& facewater, double fveln, double fvelt, double fdepth, double fhydrad,
                       double fmanning, double farea, double& fconveyance, int k);

// --- Shallow water: facefrictcoeff is the share of its velocity that a face keeps over the step, 0 when dry.
// faceu and facev are along x and y, and faceveln is their magnitude.

void computecoeffnnfacefrictionsvall(coeffdatanntype& coeffdatann, const solvercontrolnntype& controlnn,
                                     double dt, double gravus, const watertype& facewater,
                                     View1<const double> cellh, View1<const double> faceu,
                                     View1<const double> facev, View1<const double> faceveln, bool useprt,
                                     const gridprtgeomtype* prtgrid, View1<double> facefrictcoeff);
void computecoeffnnfacefrictionsvface(coeffdatanntype& coeffdatann, const solvercontrolnntype& controlnn,
                                      double dt, double gravus, double waterdensity,
                                      View1<const double> faceu, View1<const double> facev,
                                      View1<const double> faceveln, View1<double> facefrictcoeff, int face);
void computecoeffnnslopessvface(const coeffdatanntype& coeffdatann, double fvelu, double fvelv,
                                double fvelmag, int face, double& sin2phi, double& cosphi, double& tanpsi,
                                double& cospsi);
// Only the friction of the bed follows the new speeds; that of the mixture stays.
void updatecoeffnnsvall(const coeffdatanntype& coeffdatann, const solvercontrolnntype& controlnn, double dt,
                        double gravus, View1<const double> faceu, View1<const double> facev,
                        View1<const double> faceveln, bool useprt, const gridprtgeomtype* prtgrid,
                        View1<double> facefrictcoeff);
void updatecoeffnnfacefrictionsvface(const coeffdatanntype& coeffdatann, const solvercontrolnntype& controlnn,
                                     double dt, double gravus, View1<const double> faceu,
                                     View1<const double> facev, View1<const double> faceveln,
                                     View1<double> facefrictcoeff, int face);

// Adds to facebterm the velocity, ft/s, that a face gains over the step towards its lighter side.
void computecoeffnnsvfacebtermall(coeffdatanntype& coeffdatann, const solvercontrolnntype& controlnn,
                                  const watertype& cellwater, double dt, View1<double> facebterm, bool useprt,
                                  const gridprtgeomtype* prtgrid);
void computecoeffnnmixdensitycell(coeffdatanntype& coeffdatann, const watertype& cellwater, int cell);
void computecoeffnnsvfacebtermface(const coeffdatanntype& coeffdatann, const solvercontrolnntype& controlnn,
                                   double dthalf, View1<double> facebterm, int face);

} // namespace solvercoeffnn
} // namespace surface
