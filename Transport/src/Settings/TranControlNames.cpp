// The names of the transport's schemes and methods.
#include "InputOutput/src/InputLibraryNames.h"
#include "Transport/src/Messenger/TranMessenger.h"
#include "Transport/src/Settings/TranControl.h"

namespace surface::transportcontrol {

using namespace transportmessengermodule;

namespace {

// Each entry has the identifier, the name that is written and the spellings that are read: OFF is
// read as 0, which is written as NONE. The identifiers must agree with advectionscheme, and the
// flux limiters must stay within 5 to 19. There is no entry for 20 or 21, so asking for their
// names is an error.
constexpr methodnames advectionschemes[] = {{0, "NONE", "NONE,OFF"},
                                            {1, "UPWIND", "UPWIND"},
                                            {2, "HYBRID", "HYBRID"},
                                            {3, "POWERLAW", "POWERLAW"},
                                            {4, "EXPONENTIAL", "EXPONENTIAL"},
                                            {5, "CHARM", "CHARM"},
                                            {6, "HARMONIC", "HARMONIC"},
                                            {7, "HCUI", "HCUI"},
                                            {8, "HQUICK", "HQUICK"},
                                            {9, "KOREN", "KOREN"},
                                            {10, "MINMOD", "MINMOD"},
                                            {11, "MUSCL", "MUSCL"},
                                            {12, "OSHER", "OSHER"},
                                            {13, "OSPRE", "OSPRE"},
                                            {14, "SMART", "SMART"},
                                            {15, "SUPERBEE", "SUPERBEE"},
                                            {16, "UMIST", "UMIST"},
                                            {17, "VANALBADA", "VANALBADA"},
                                            {18, "WACEB", "WACEB"},
                                            {19, "CUBISTA", "CUBISTA"},
                                            {22, "SOU", "SOU"}};
// The identifiers follow the order of swebymethod, which counts from 0, so a method inserted there
// shifts those after it. Both CASULLI and CASULLI_ZANOLLI give 1, which is written as
// CASULLI_ZANOLLI.
constexpr methodnames swebymethods[] = {{0, "NONE", "NONE,OFF"},
                                        {1, "CASULLI_ZANOLLI", "CASULLI,CASULLI_ZANOLLI"},
                                        {2, "SANCHEZ", "SANCHEZ"},
                                        {3, "DARWISH_MOUKALLED", "DARWISH,DARWISH_MOUKALLED"}};
// There is no scheme 2. Each written name is also among the spellings, so that printed settings
// can be read again; keep this when adding an entry.
constexpr methodnames diffusionschemes[] = {
    {0, "NONE", "NONE"},
    {1, "CENTRAL", "CENTRAL"},
    {3, "LEAST-SQUARES", "LS,LEAST_SQUARES,LEAST-SQUARES"},
    {4, "WEIGHTED_LEAST_SQUARES_N1", "WLS1,WEIGHTED_LEAST_SQUARES_N1,WEIGHTED_LEAST-SQUARES_N1"},
    {5, "WEIGHTED_LEAST_SQUARES_N2", "WLS2,WEIGHTED_LEAST_SQUARES_N2,WEIGHTED_LEAST-SQUARES_N2"}};
// Identifier 3 is leastsquares, the default of the settings. It is read under its weighted names
// alone: LEAST_SQUARES, which the normal gradients accept, is unknown here.
constexpr methodnames cellgradients[] = {{0, "NONE", "NONE,OFF"},
                                         {1, "GG", "GG,GREEN-GAUSS,GREEN_GAUSS"},
                                         {2, "GGF", "GGF,GREEN-GAUSS-FACE,GREEN_GAUSS_FACE"},
                                         {3, "WLS", "WLS,WEIGHTED_LEAST_SQUARES"}};
constexpr methodnames slopelimiters[] = {{0, "NONE", "NONE,OFF"}, {1, "BJ", "BJ"}, {2, "LCD", "LCD"}};
// These names are read but not written, hence the empty second column: nameof would take such an
// entry for an unknown identifier. The numbers differ from those of the diffusion schemes: LS is 3
// there and 4 here, WLS1 is 4 there and 5 here, so an identifier must not be carried from one
// family to the other.
constexpr methodnames normalgradients[] = {
    {0, "", "NONE"},
    {1, "", "CENTRAL"},
    {3, "", "HYBRID"},
    {4, "", "LS,LEAST_SQUARES,LEAST-SQUARES"},
    {5, "", "WLS,WLS1,WEIGHTED_LEAST_SQUARES,WEIGHTED_LEAST_SQUARES_N1"},
    {6, "", "WLS2,WEIGHTED_LEAST_SQUARES_N2"}};

// With `capitals` the name is looked up as it was given, without conversion.
enum class Case { any, capitals };

// Looks a name up in one family and ends the process with the given error text if it is not there.
int idof(std::span<const methodnames> family, std::string_view name, Case letters, std::string_view error)
{
  // The converted name is a temporary string that lives until the end of this statement. That is
  // long enough for the lookup, which answers with a number, but a view of it must not be kept.
  const std::optional<int> id =
      inputlibrary::findmethodid(family, letters == Case::any ? computetrancontroluppercase(name) : name);
  // The error call must not return, since the next line reads the identifier without a further
  // test. The message shows the name as it was given, not in capitals.
  if (!id) errortranmsgstr(error, name);
  return *id;
}

// The way back from an identifier to its written name. An empty name counts as not found, so a
// family used here needs a written name in each entry.
std::string_view nameof(std::span<const methodnames> family, int id, std::string_view error)
{
  const std::string_view name = inputlibrary::findmethodname(family, id);
  if (name.empty()) errortranmsgint1(error, id);
  return name;
}

} // namespace

// Takes any case: "koren" is looked up as KOREN and gives 9.
int gettranadvectionschemeid(std::string_view advschemename)
{
  return idof(advectionschemes, advschemename, Case::any,
              "GETTranAdvectionSchemeID: Invalid advection scheme ID: ");
}

int gettranadvectionswebyid(std::string_view advswebyname)
{
  return idof(swebymethods, advswebyname, Case::any,
              "GETTranAdvectionSwebyID: Invalid advection Sweby r-factor ID: ");
}

int gettrandiffusionschemeid(std::string_view diffschemename)
{
  return idof(diffusionschemes, diffschemename, Case::any,
              "GETTranDiffusionSchemeID: Invalid Diffusion scheme name: ");
}

int gettrancontrolcellgradientmethodid(std::string_view methodname)
{
  return idof(cellgradients, methodname, Case::capitals,
              "GETTranControlCellGradientMethodID: Invalid Cell Gradient Method Name: ");
}

// Takes capitals only, so BJ gives 1 while "bj" ends the process.
int gettrancontrolcellslopelimitermethodid(std::string_view methodname)
{
  return idof(slopelimiters, methodname, Case::capitals,
              "GETTranControlCellSlopeLimiterMethodID: Invalid Cell Slope Limiter Method Name: ");
}

// Answers with the identifier and stores nothing; settrancontrolfacegrad is the setter for the
// field it belongs to.
int gettrancontrolfacengradschemeid(std::string_view methodname)
{
  return idof(normalgradients, methodname, Case::capitals, "Invalid Face Normal Gradient Scheme: ");
}

std::string_view gettranadvectionschemename(int advschemeid)
{
  return nameof(advectionschemes, advschemeid, "GETTranAdvectionSchemeName: Invalid advection scheme ID: ");
}

std::string_view gettranadvectionswebyname(int advswebyid)
{
  return nameof(swebymethods, advswebyid,
                "GETTranAdvectionSwebyName: Invalid advection r-factor method ID: ");
}

std::string_view gettrandiffusionschemename(int diffschemeid)
{
  return nameof(diffusionschemes, diffschemeid, "GETTranDiffusionSchemeName: Invalid Diffusion scheme ID: ");
}

std::string_view computetrancontrolcellgradientmethodname(int methodid)
{
  return nameof(cellgradients, methodid,
                "COMPUTETranControlCellGradientMethodName: Invalid Cell Gradient Method ID: ");
}

std::string_view computetrancontrolcellslopelimitermethodname(int methodid)
{
  return nameof(slopelimiters, methodid,
                "COMPUTETranControlCellSlopeLimiterMethodName: Invalid Cell Slope Limiter Method ID: ");
}

// Names the method that the settings hold now, where the function above names any identifier it is
// given.
std::string_view gettrancontrolcellgradientmethodname(const trancontroltype& trancontrol)
{
  return computetrancontrolcellgradientmethodname(trancontrol.cellgradmethodid);
}

std::string_view gettrancontrolcellslopelimitermethodname(const trancontroltype& trancontrol)
{
  return computetrancontrolcellslopelimitermethodname(trancontrol.celllimmethodid);
}

// The name is resolved first, so an unknown one ends the process before any setting changes. The
// setter by identifier does the storing, which leaves one place where a scheme is set.
void settrancontroladvectionschemename(trancontroltype& trancontrol, std::string_view name)
{
  settrancontroladvectionschemeid(trancontrol, gettranadvectionschemeid(name));
}

void settrancontroladvectionswebyname(trancontroltype& trancontrol, std::string_view name)
{
  settrancontroladvectionswebyid(trancontrol, gettranadvectionswebyid(name));
}

void settrancontroldiffusionschemename(trancontroltype& trancontrol, std::string_view name,
                                       double diffblendfac)
{
  settrancontroldiffusionschemeid(trancontrol, gettrandiffusionschemeid(name), diffblendfac);
}

// Writes the field directly, unlike the schemes above, which go through a setter by identifier.
void settrancontrolcellgradientmethodname(trancontroltype& trancontrol, std::string_view name)
{
  trancontrol.cellgradmethodid = gettrancontrolcellgradientmethodid(name);
}

void settrancontrolcellslopelimitername(trancontroltype& trancontrol, std::string_view name)
{
  trancontrol.celllimmethodid = gettrancontrolcellslopelimitermethodid(name);
}

} // namespace surface::transportcontrol
