// Settings of the solution of one sparse linear system.
#pragma once

#include "Common/src/Setters.h"

#include <optional>
#include <string_view>

namespace surface {

namespace slscontrolmodule {

enum solvermethod : int {
  nosolver,
  sorsolver,   // Gauss-Seidel with a factor of 1
  ssorsolver,  // the same there and back
  gmressolver, // flexible GMRES
  driversdirectsolver,
  cgsolver,              // conjugate gradients
  flowsdirectsolver = 7, // which the flow engine calls without the driver
};
enum preconditionermethod : int { nopreconditioner, byilu0, byilut, bysor, byssor, byjacobi, bycholesky };

} // namespace slscontrolmodule

struct slscontroltype {
  int numthreads = 1;
  int matrixsolverid = slscontrolmodule::flowsdirectsolver;
  bool isdirectsolver = true;
  bool parallelreordering = false;
  bool filtermatrix = false;
  int filtermethodid = 3; // 1 to 4, kept at its default until somebody chooses
  double tolfilt = 1e-20;
  bool issymposdef = false;
  bool scalematrix = false;
  bool isscalecolumns = false;
  int scalemethodid = 1; // 1 to 4 rows, 5 to 8 rows and columns
  bool reordermatrix = false;
  int reordermethodid = 2; // 1 Cuthill-McKee, 2 reverse Cuthill-McKee
  int preconditionerid = slscontrolmodule::nopreconditioner;
  int maxfillilut = 1;
  double tolilut = 1e-6;
  int maxitersor = 10; // sweeps of the SOR and SSOR preconditioners
  double omegasor = 1.3;
  int maxiterouter = 20; // solves that a convergence record holds apart
  int maxiterinner = 30;
  int miniterinner = 2;
  int minstallediterinner = 5; // a stall or a divergence shows after more iterations than this
  int intcheckconv = 1;        // iterations between convergence tests
  int iterrestart = 10;
  // A residual is measured against alphaconv * |solution| + betaconv * sqrt(rows).
  double alphaconv = 0;
  double betaconv = 1;
  double resrmstol = 1e-10;
  double resrmshard = 1e-25; // counts as solved before the fewest iterations are made
  double resrmsrelchg = 1e-12;
  double resrmsdiv = 1e-3;
  bool calcexprelax = false;
  double relaxexp = 1;
  double cmrelaxexp = 0; // 1 - relaxexp
  bool calcimprelax = false;
  double relaximp = 1;
  double cmrelaximp = 0;  // 1 - relaximp
  double relaxinvimp = 1; // 1 / relaximp
};

namespace slscontrolmodule {

// The flow's own direct solver reads the upper triangle; every other solver needs the whole matrix.
inline bool isuppertriangle(const slscontroltype& slscontrol)
{
  return slscontrol.matrixsolverid == flowsdirectsolver && slscontrol.isdirectsolver;
}

inline constexpr fieldsetter<&slscontroltype::maxitersor> setslscontrolsoriterationsmax;
inline constexpr fieldsetter<&slscontroltype::maxitersor> setslscontrolssoriterationsmax;
inline constexpr fieldsetter<&slscontroltype::omegasor> setslscontrolsorrelaxationexplicit;
inline constexpr fieldsetter<&slscontroltype::omegasor> setslscontrolssorrelaxationexplicit;
inline constexpr fieldsetter<&slscontroltype::maxfillilut> setslscontrolilutmaxfill;
inline constexpr fieldsetter<&slscontroltype::tolilut> setslscontroliluttolerance;
inline constexpr fieldsetter<&slscontroltype::resrmstol> setslscontrolresidualrmstolerance;
inline constexpr fieldsetter<&slscontroltype::resrmsrelchg> setslscontrolresidualrmsrelativechange;
inline constexpr fieldsetter<&slscontroltype::resrmsdiv> setslscontrolresidualrmsdivergence;
inline constexpr fieldsetter<&slscontroltype::issymposdef> setslscontrolissymmetricpositivedefinite;

// These ignore 0 and less.
template <auto field>
struct storepositive {
  void operator()(slscontroltype& slscontrol, int value) const
  {
    if (value > 0) slscontrol.*field = value;
  }
};
inline constexpr storepositive<&slscontroltype::maxiterouter> setslscontroliterationsmaxouter;
inline constexpr storepositive<&slscontroltype::maxiterinner> setslscontroliterationsmaxinner;
inline constexpr storepositive<&slscontroltype::miniterinner> setslscontroliterationsmininner;
inline constexpr storepositive<&slscontroltype::minstallediterinner> setslscontroliterationsstalledinner;
inline constexpr storepositive<&slscontroltype::intcheckconv> setslscontrolintervalcheck;
inline constexpr storepositive<&slscontroltype::iterrestart> setslscontroliterationsrestart;

// 0 and less: as many as OpenMP offers. A greater request stands, even above the number of processors.
void setslscontrolnumthreads(slscontroltype& slscontrol, int numthreads);
void setslscontrolconvergencealpha(slscontroltype& slscontrol, double alpha);
void setslscontrolconvergencebeta(slscontroltype& slscontrol, double beta);
// A factor of 1 switches relaxation off.
void setslscontrolrelaxationexplicit(slscontroltype& slscontrol, double relax);
void setslscontrolrelaxationimplicit(slscontroltype& slscontrol, double relax);

// A solver's name may name its preconditioner too: "ICCG", "PFGMRES_ILU0".
void setslscontrolmatrixsolverid(slscontroltype& slscontrol, int methodid);
void setslscontrolmatrixsolvername(slscontroltype& slscontrol, std::string_view methodname);
void setslscontrolpreconditionerid(slscontroltype& slscontrol, int methodid);
void setslscontrolpreconditionername(slscontroltype& slscontrol, std::string_view methodname);

// An unknown method switches these off, and so does a tolerance of 0.
void setslscontrolmatrixfiltermethodid(slscontroltype& slscontrol, int methodid);
void setslscontrolmatrixfiltermethodname(slscontroltype& slscontrol, std::string_view methodname);
void setslscontrolmatrixfiltertolerance(slscontroltype& slscontrol, double tolerance);
void setslscontrolmatrixscalingmethodid(slscontroltype& slscontrol, int methodid);
void setslscontrolmatrixscalingmethodname(slscontroltype& slscontrol, std::string_view methodname);
void setslscontrolmatrixreorderingmethodid(slscontroltype& slscontrol, int methodid);
void setslscontrolmatrixreorderingmethodname(slscontroltype& slscontrol, std::string_view methodname);

int computeslscontrolmatrixsolverid(std::string_view methodname);
int computeslscontrolpreconditionerid(std::string_view methodname);
int computeslscontrolmatrixfiltermethodid(std::string_view methodname);
int computeslscontrolmatrixscalingmethodid(std::string_view methodname);
int computeslscontrolmatrixreorderingmethodid(std::string_view methodname);

std::string_view computeslscontrolmatrixsolvername(int methodid);
std::string_view computeslscontrolpreconditionername(int methodid);
std::string_view computeslscontrolmatrixfiltermethodname(int methodid);
std::string_view computeslscontrolmatrixscalingmethodname(int methodid);
std::string_view computeslscontrolmatrixreorderingmethodname(int methodid);

std::string_view getslscontrolmatrixsolvername(const slscontroltype& slscontrol);
std::string_view getslscontrolpreconditionername(const slscontroltype& slscontrol);
std::string_view getslscontrolmatrixfiltermethodname(const slscontroltype& slscontrol);
std::string_view getslscontrolmatrixscalingmethodname(const slscontroltype& slscontrol);
std::string_view getslscontrolmatrixreorderingmethodname(const slscontroltype& slscontrol);

// Brings the settings into agreement; those that contradict each other end the process.
void checkslscontrol(slscontroltype& slscontrol);
void printslscontrol(const slscontroltype& slscontrol);
// Ends the process.
[[noreturn]] void messageslscontrol(std::optional<int> ierr = {});

} // namespace slscontrolmodule

} // namespace surface
