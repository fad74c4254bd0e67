// The names of solvers, preconditioners, filters, scalings and orderings.
#include "InputOutput/src/InputLibraryNames.h"
#include "LinearAlgebra/src/Settings/SlsControl.h"
#include "LinearAlgebra/src/Settings/SlsMessenger.h"

namespace surface::slscontrolmodule {

using namespace inputlibrary;
using namespace slsmessengermodule;

namespace {

// Bare names: in upper case, without blanks, hyphens and underscores.
constexpr methodnames solvers[] = {
    {nosolver, "", "NONE,"},
    {sorsolver, "SOR", "GS,GAUSSSEIDEL,SOR"},
    {ssorsolver, "SSOR", "SGS,SYMMETRICGAUSSSEIDEL,SSOR"},
    {gmressolver, "PFGMRES",
     "PFGMRES,FGMRES,GMRES,MKLPGMRES,MKLFGMRES,PFGMRESILU0,FGMRESILU0,PFGMRESILUT,FGMRESILUT,PFGMRESSOR,"
     "FGMRESSOR,PFGMRESSSOR,FGMRESSSOR"},
    {driversdirectsolver, "MKL_PARDISO", "MKLPARDISO"},
    {cgsolver, "PCG", "CG,PCG,MKLPCG,MKLCG,ICCG,PCGIC,CGIC"},
    {flowsdirectsolver, "PARDISO", "PARDISO"}};

// Several spellings also stand in the solver table, so one combined word can be looked up in both:
// PFGMRESILUT gives gmressolver there and byilut here, and ICCG gives cgsolver and bycholesky.
// Keep the two lists in step when adding such a word.
constexpr methodnames preconditioners[] = {
    {nopreconditioner, "NONE", "NONE,"},
    {byilu0, "ILU0", "ILU0,INCOMPLETELOWERUPPERZERO,PFGMRESILU0,FGMRESILU0"},
    {byilut, "ILUT", "ILUT,INCOMPLETELOWERUPPERTHRESHOLD,PFGMRESILUT,FGMRESILUT"},
    {bysor, "SOR", "SOR,SUCCESSIVEOVERRELAXATION,PFGMRESSOR,FGMRESSOR"},
    {byssor, "SSOR", "SSOR,SYMMETRICSUCCESSIVEOVERRELAXATION,PFGMRESSSOR,FGMRESSSOR"},
    {byjacobi, "JACOBI", "JACOBI,J"},
    {bycholesky, "IC", "IC,INCOMPLETECHOLESKY,ICCG,PCGIC,CGIC"}};

// Names as they stand.
constexpr methodnames filters[] = {{0, "NONE", "NONE,OFF"},
                                   {1, "ABSOLUTE", "ABSOLUTE,ABS"},
                                   {2, "ROW_RMS", "SCALE_ROW_RMS,ROW_RMS,RMS,SCALE_ROWS_RMS,ROWS_RMS"},
                                   {3, "ROW_MAX", "SCALE_ROW_MAX,ROW_MAX,MAX,SCALE_ROWS_MAX,ROWS_MAX"},
                                   {4, "MAX", ""}};

// Identifiers 1 to 4 scale rows by L1, L2, LINF and DIAG; adding 4 gives the same measure for rows
// and columns, so ROW_L2 is 2 and ROW_COL_L2 is 6.
constexpr methodnames scalings[] = {{0, "NONE", "NONE,OFF"},
                                    {1, "ROW_L1", "ROWS_L1,ROW_L1"},
                                    {2, "ROW_L2", "ROWS_L2,ROW_L2"},
                                    {3, "ROW_LINF", "ROWS_LINF,ROW_LINF"},
                                    {4, "ROW_DIAG", "ROWS_DIAG,ROW_DIAG"},
                                    {5, "ROW_COL_L1", "ROWS_COLUMNS_L1,ROW_COLUMN_L1,ROW_COL_L1"},
                                    {6, "ROW_COL_L2", "ROWS_COLUMNS_L2,ROW_COLUMN_L2,ROW_COL_L2"},
                                    {7, "ROW_COL_LINF", "ROWS_COLUMNS_LINF,ROW_COLUMN_LINF,ROW_COL_LINF"},
                                    {8, "ROW_COL_DIAG", "ROWS_COLUMNS_DIAG,ROW_COLUMN_DIAG,ROW_COL_DIAG"}};

// These names are compared without being reduced first, which is why the spellings with a hyphen
// are listed beside those with an underscore.
constexpr methodnames reorderings[] = {
    {0, "NONE", "NONE"},
    {1, "CUTHILL_MCKEE", "CM,CMK,CUTHILL_MCKEE,CUTHILL-MCKEE"},
    {2, "REVERSE_CUTHILL_MCKEE", "RCM,RCMK,REVERSE_CUTHILL_MCKEE,REVERSE_CUTHILL-MCKEE"}};

// 0, and a warning, for an unknown name.
int knownmethodid(std::span<const methodnames> family, std::string_view methodname, std::string_view warning)
{
  // The optional keeps a missing name apart from identifier 0, which is a valid choice: NONE gives
  // 0 without a warning, an unknown word gives 0 with one.
  const std::optional<int> methodid = findmethodid(family, methodname);
  if (!methodid) warningslsmsgstr(warning, methodname);
  return methodid.value_or(0);
}

// An unknown identifier ends the process.
std::string_view knownmethodname(std::span<const methodnames> family, int methodid, std::string_view error)
{
  // An empty name is the sign that the table has no usable entry for the identifier.
  const std::string_view name = findmethodname(family, methodid);
  if (name.empty()) errorslsmsgint4(error, methodid);
  return name;
}

} // namespace

// The name is reduced to its bare form before the lookup, so MKL_PARDISO is found as MKLPARDISO
// and gives driversdirectsolver, while PARDISO gives flowsdirectsolver. There is no fallback
// solver: an unknown name is an error, not a default.
int computeslscontrolmatrixsolverid(std::string_view methodname)
{
  const std::optional<int> methodid = findmethodid(solvers, computestringname(methodname));
  if (!methodid) errorslsmsgstr("COMPUTESLSControlMatrixSolverID: Inalid matrix solver name: ", methodname);
  // Reading the optional relies on the error call above not returning, since an empty one must not
  // be dereferenced.
  return *methodid;
}

// Uses bare names as the solver lookup does, but an unknown name quietly becomes 0, so a caller
// can't tell a misspelling from a choice that has that identifier.
int computeslscontrolpreconditionerid(std::string_view methodname)
{
  return findmethodid(preconditioners, computestringname(methodname)).value_or(0);
}

// The name is compared as given, so the underscore in ROW_RMS counts. An unknown name leaves a
// warning and gives 0, the identifier of NONE.
int computeslscontrolmatrixfiltermethodid(std::string_view methodname)
{
  return knownmethodid(filters, methodname,
                       "COMPUTESLSControlMatrixFilterMethodID: Inalid matrix filter name: ");
}

// Spellings collapse to one identifier: ROWS_COLUMNS_L1 and ROW_COL_L1 both give 5, whose printed
// name is ROW_COL_L1 and can be read back.
int computeslscontrolmatrixscalingmethodid(std::string_view methodname)
{
  return knownmethodid(scalings, methodname,
                       "COMPUTESLSControlMatrixScalingMethodID: Inalid matrix scaling method: ");
}

// An unknown name gives 0, that is NONE, and unlike filters and scalings it does so without a
// warning.
int computeslscontrolmatrixreorderingmethodid(std::string_view methodname)
{
  return findmethodid(reorderings, methodname).value_or(0);
}

// Gives the one printed name of a solver, whichever spelling was read: GMRES and MKLFGMRES both
// come back as PFGMRES.
std::string_view computeslscontrolmatrixsolvername(int methodid)
{
  return knownmethodname(solvers, methodid, "COMPUTESLSControlMatrixSolverName: Inalid matrix solver ID: ");
}

std::string_view computeslscontrolpreconditionername(int methodid)
{
  return knownmethodname(preconditioners, methodid,
                         "COMPUTESLSControlPreconditionerName: Inalid preconditioner ID: ");
}

std::string_view computeslscontrolmatrixfiltermethodname(int methodid)
{
  return knownmethodname(filters, methodid,
                         "COMPUTESLSControlMatrixFilterMethodName: Inalid matrix filter ID: ");
}

// Unlike solvers, preconditioners and filters, an unknown scaling doesn't end the process: it is
// logged and shown as NONE.
std::string_view computeslscontrolmatrixscalingmethodname(int methodid)
{
  const std::string_view name = findmethodname(scalings, methodid);
  if (!name.empty()) return name;
  warningslsmsggen("COMPUTESLSControlMatrixScalingMethodID: Inalid matrix scaling method: NONE");
  return "NONE";
}

// An unknown identifier is shown as NONE with no message, matching the quiet lookup in the other
// direction.
std::string_view computeslscontrolmatrixreorderingmethodname(int methodid)
{
  const std::string_view name = findmethodname(reorderings, methodid);
  return name.empty() ? "NONE" : name;
}

std::string_view getslscontrolmatrixsolvername(const slscontroltype& slscontrol)
{
  return computeslscontrolmatrixsolvername(slscontrol.matrixsolverid);
}

// An identifier outside the table ends the process, so preconditionerid must hold a listed value
// before this is called.
std::string_view getslscontrolpreconditionername(const slscontroltype& slscontrol)
{
  return computeslscontrolpreconditionername(slscontrol.preconditionerid);
}

// Looks at the method alone, not at whether filtering is switched on; printslscontrol checks
// filtermatrix first.
std::string_view getslscontrolmatrixfiltermethodname(const slscontroltype& slscontrol)
{
  return computeslscontrolmatrixfiltermethodname(slscontrol.filtermethodid);
}

// May write a warning to the log while it fetches the name, so a call in the middle of a printout
// can add a line there.
std::string_view getslscontrolmatrixscalingmethodname(const slscontroltype& slscontrol)
{
  return computeslscontrolmatrixscalingmethodname(slscontrol.scalemethodid);
}

std::string_view getslscontrolmatrixreorderingmethodname(const slscontroltype& slscontrol)
{
  return computeslscontrolmatrixreorderingmethodname(slscontrol.reordermethodid);
}

} // namespace surface::slscontrolmodule
