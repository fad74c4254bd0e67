/*
 * Holds the choice of laws for mud and debris flow: names become identifiers, identifiers become
 * methods, and methods are bound to the slots that the friction runs. Setters by name look the
 * name up in a table and mostly pass on to the setter by identifier, which checks the range and
 * binds at once. Setters of a value often choose the law that uses it, so the last call decides.
 * Code that writes the method fields directly has to call updatesolvercontrolnn afterwards, or the
 * slots keep the old laws.
 */
#include "Solver/src/Setup/SolverControlNn.h"

#include "Common/src/Log.h"
#include "Common/src/Numbers.h"
#include "Common/src/Process.h"
#include "Common/src/Text.h"
#include "InputOutput/src/InputLibraryNames.h"

#include <cmath>
#include <numbers>

namespace surface::solvercontrolnn {

namespace {

// A name is compared with the last column after computestringname has worked on it, so a new
// spelling belongs there in the same form as the others, in capitals without underscores. The
// identifiers have to match the enum, as the range checks and the binding rely on its order.
constexpr methodnames stresslaws[] = {{nostress, "NONE", "NONE"},
                                      {bulking, "BULKING", "BULKING"},
                                      {bingham, "BINGHAM", "BINGHAM,SIMPLEBINGHAM,SIMPLIFIEDBINGHAM"},
                                      {fullbingham, "FULL_BINGHAM", "FULLBINGHAM"},
                                      {quadratic, "QUADRATIC", "QUADRATIC"},
                                      {herschelbulkley, "HERSCHEL_BULKLEY", "HERSCHEL,HERSCHELBULKLEY"},
                                      {voellmy, "VOELLMY", "VOELLMY"}};
constexpr methodnames viscositylaws[] = {{noviscosity, "NONE", "NONE"},
                                         {constantviscosity, "CONSTANT", "CONSTANT"},
                                         {viscosityratio, "RATIO", "RATIO"},
                                         {einstein, "EINSTEIN", "EINSTEIN"},
                                         {exponentialviscosity, "EXPONENTIAL", "EXPONENTIAL"},
                                         {maronpierce, "MARON_PIERCE", "MARONPIERCE,MARON"},
                                         {kriegerdougherty, "KRIEGER_DOUGHERTY", "KRIEGERDOUGHERTY,KRIEGER"},
                                         {externalviscosity, "EXTERNAL", "EXTERNAL"}};
constexpr methodnames yieldlaws[] = {{noyield, "NONE", "NONE"},
                                     {constantyield, "CONSTANT", "CONSTANT"},
                                     {exponentialyield, "EXPONENTIAL", "EXPONENTIAL"},
                                     {coulombyield, "COULOMB", "COULOMB"},
                                     {externalyield, "EXTERNAL", "EXTERNAL"}};
// These identifiers have no enum; the range check in setcontrolnnconsistencyfactormethodid has to
// grow with this table.
constexpr methodnames consistencyfactors[] = {
    {0, "NONE", "NONE"}, {1, "CONSTANT", "CONSTANT"}, {2, "EXTERNAL", "EXTERNAL"}};
// USER and CONSTANT both choose the one concentration held in bulkconcvol.
constexpr methodnames concentrations[] = {{noconcentration, "NONE", "NONE"},
                                          {constantconcentration, "CONSTANT", "USER,CONSTANT"},
                                          {faceconcentration, "VARIABLE", "VARIABLE"}};
constexpr methodnames mixturedensities[] = {{nodensity, "NONE", "NONE"},
                                            {constantdensity, "CONSTANT", "CONSTANT"},
                                            {concentrationdensity, "CONCENTRATION", "CONCENTRATION"},
                                            {externaldensity, "EXTERNAL", "EXTERNAL"}};
// The identifier is the coefficient of the velocity profile.
constexpr methodnames shearprofiles[] = {
    {0, "NONE", "NONE"}, {2, "LINEAR", "LINEAR"}, {3, "PARABOLIC", "PARABOLIC"}};

// Answers with nothing for an unknown name, and leaves it to the caller whether that ends the
// process or becomes -1.
std::optional<int> findid(std::span<const methodnames> family, std::string_view name)
{
  return inputlibrary::findmethodid(family, inputlibrary::computestringname(name));
}

// Takes a name or a number as the item. As it is declared never to return, stopprocess must not
// return either; requireid relies on this when it reads the identifier after its check.
template <class Item>
[[noreturn]] void reject(std::string_view complaint, const Item& item)
{
  printline("ERROR: ", complaint, item);
  stopprocess();
}

int requireid(std::span<const methodnames> family, std::string_view name, std::string_view complaint)
{
  const std::optional<int> id = findid(family, name);
  if (!id) reject(complaint, trimmed(name));
  return *id;
}

bool isshare(std::string_view setter, double value)
{
  // 0 passes and 1 doesn't. A NaN fails both comparisons, so it is refused too.
  const bool sound = value >= 0 && value < 1;
  if (!sound) printline("ERROR: ", setter, ": A share by volume is from 0 to below 1, not ", value);
  return sound;
}

// Binds the law when the method has one.
void bind(int& slot, int method, int last)
{
  // A method out of range leaves the slot with its earlier law, or with -1 when nothing was bound
  // yet. The laws must therefore be numbered from 0 to last without gaps.
  if (method >= 0 && method <= last) slot = method;
}
void bindstresses(solvercontrolnntype& controlnn)
{
  // Bulking only thickens the flow: it has no stresses.
  const int method = controlnn.nonnewtonmethod;
  // Bulking, 1, is bound as 0, while Bingham, 2, is bound as 2. The method itself stays 1, so
  // isnonnewtonian still answers true.
  bind(controlnn.nonnewtonstresses, method == bulking ? nostress : method, voellmy);
}
void bindmixdynvisc(solvercontrolnntype& controlnn)
{
  bind(controlnn.nonnewtonmixdynvisc, controlnn.mixdynviscmethod, externalviscosity);
}
void bindyield(solvercontrolnntype& controlnn)
{
  bind(controlnn.nonnewtonyield, controlnn.yieldmethod, externalyield);
}
void bindshearrate(solvercontrolnntype& controlnn)
{
  bind(controlnn.nonnewtonshearrate, controlnn.shearratemethod, generalshearrate);
}

} // namespace

// Takes the slots from -1 to real laws. With the default settings they become 0 for the stresses,
// 4 for the viscosity, 0 for the yield and 1 for the shear rate.
void initcontrolnn(solvercontrolnntype& controlnn) { updatesolvercontrolnn(controlnn); }

void updatesolvercontrolnn(solvercontrolnntype& controlnn)
{
  bindstresses(controlnn);
  bindmixdynvisc(controlnn);
  bindyield(controlnn);
  bindshearrate(controlnn);
  // Voellmy's law needs neither; their laws go at the next update.
  if (controlnn.nonnewtonmethod == voellmy) {
    // Only the methods are cleared, not the coefficient or the viscosity value. With the default
    // methods the slots hold shear rate 1 and viscosity 4 after the first update, and 0 and 0
    // after the second. Choosing another stress law later doesn't bring the two methods back.
    controlnn.shearratemethod = noshearrate;
    controlnn.mixdynviscmethod = noviscosity;
  }
}

int getnonnewtonmethodid(std::string_view methodname)
{
  return requireid(stresslaws, methodname, "GETControlNNMethodName: Invalid Non-Newtonian Method: ");
}
int getmixdynviscmethodid(std::string_view methodname)
{
  return requireid(viscositylaws, methodname,
                   "GETMixDynViscMethodID: Invalid Mixture Dynamic Viscosity Method: ");
}
// The -1 lies below every yield law, so the setter by identifier ignores it.
int getyieldmethodid(std::string_view methodname) { return findid(yieldlaws, methodname).value_or(-1); }
int getconsistencyfactormethodid(std::string_view methodname)
{
  return findid(consistencyfactors, methodname).value_or(-1);
}

std::string_view getcontrolnnmethodmame(const solvercontrolnntype& controlnn)
{
  const std::string_view name = inputlibrary::findmethodname(stresslaws, controlnn.nonnewtonmethod);
  // An identifier without a name is shown as NONE, whereas the viscosity's name below ends the
  // process in that case.
  return name.empty() ? "NONE" : name;
}
std::string_view getcontrolnnmixdynviscmethodname(const solvercontrolnntype& controlnn)
{
  const std::string_view name = inputlibrary::findmethodname(viscositylaws, controlnn.mixdynviscmethod);
  // The setters keep the method from 0 to 7, so only a value written directly to the field can end
  // up here.
  if (name.empty())
    reject("GETControlNNMixDynViscMethodName: Invalid Mixture Dynamic Viscosity Method: ",
           controlnn.mixdynviscmethod);
  return name;
}
std::string_view getcontrolnnyieldmethodmame(const solvercontrolnntype& controlnn)
{
  return inputlibrary::findmethodname(yieldlaws, controlnn.yieldmethod);
}

void setcontrolnnmethodid(solvercontrolnntype& controlnn, int methodid)
{
  // An identifier such as 9 or -1 becomes 0, so a wrong choice means clear water and not the law
  // chosen before. Voellmy's clearing of the other two methods waits for updatesolvercontrolnn.
  controlnn.nonnewtonmethod = methodid >= bulking && methodid <= voellmy ? methodid : nostress;
  bindstresses(controlnn);
}
void setcontrolnnmethodname(solvercontrolnntype& controlnn, std::string_view methodname)
{
  setcontrolnnmethodid(controlnn, getnonnewtonmethodid(methodname));
}
void setcontrolnnmixdynviscmethodid(solvercontrolnntype& controlnn, int methodid)
{
  // Returning before either write keeps the method and its slot in step.
  if (methodid < noviscosity || methodid > externalviscosity) return;
  controlnn.mixdynviscmethod = methodid;
  bindmixdynvisc(controlnn);
}
void setcontrolnnmixdynviscmethodname(solvercontrolnntype& controlnn, std::string_view methodname)
{
  setcontrolnnmixdynviscmethodid(controlnn, getmixdynviscmethodid(methodname));
}
void setcontrolnnyieldmethodid(solvercontrolnntype& controlnn, int methodid)
{
  if (methodid < noyield || methodid > externalyield) return;
  controlnn.yieldmethod = methodid;
  bindyield(controlnn);
}
void setcontrolnnyieldmethodname(solvercontrolnntype& controlnn, std::string_view methodname)
{
  const int id = getyieldmethodid(methodname);
  if (id < 0)
    printline("WARNING: SETControlNNYieldMethodName: Invalid Yield Stress Method: ", trimmed(methodname));
  // After the warning the -1 is still passed on; the range check there drops it, and the former
  // yield law stays.
  setcontrolnnyieldmethodid(controlnn, id);
}
void setcontrolnnconsistencyfactormethodid(solvercontrolnntype& controlnn, int methodid)
{
  if (methodid >= 0 && methodid <= 2) controlnn.confacmethod = methodid;
}
void setcontrolnnconsistencyfactormethodname(solvercontrolnntype& controlnn, std::string_view methodname)
{
  // An unknown name gives -1, which is dropped without a message, and the former factor stays.
  setcontrolnnconsistencyfactormethodid(controlnn, getconsistencyfactormethodid(methodname));
}
void setcontrolnnmixdensitymethodid(solvercontrolnntype& controlnn, int methodid)
{
  if (methodid >= nodensity && methodid <= externaldensity) controlnn.mixdensitymethod = methodid;
}
void setcontrolnnmixdensitymethodname(solvercontrolnntype& controlnn, std::string_view methodname)
{
  // This can skip the range check, because requireid only returns identifiers from the table. The
  // mixture density has no slot to bind.
  controlnn.mixdensitymethod = requireid(
      mixturedensities, methodname, "SETControlNNMixDensityMethodName: Invalid Mixture Density Method: ");
}
void setcontrolnnconcvolmethodid(solvercontrolnntype& controlnn, int methodid)
{
  if (methodid >= noconcentration && methodid <= faceconcentration) controlnn.concmethod = methodid;
}
void setcontrolnnconcvolmethodname(solvercontrolnntype& controlnn, std::string_view methodname)
{
  controlnn.concmethod = requireid(concentrations, methodname,
                                   "SETControlNNConcVolMethodName: Invalid Concentration Method Name: ");
}
void setcontrolnnshearratemethodname(solvercontrolnntype& controlnn, std::string_view methodname)
{
  // The identifier found is itself the coefficient: LINEAR gives 2 and PARABOLIC 3, while NONE
  // gives 0, which switches the shear rate off.
  setcontrolnnshearratecoefficient(
      controlnn,
      requireid(shearprofiles, methodname, "SETControlNNShearRateMethodName: Invalid Shear Rate Method: "));
}

void setcontrolnnmixdynvisobrienbeta(solvercontrolnntype& controlnn, double beta)
{
  controlnn.betaobrien = beta;
  // The value chooses its law, even over one that was named before. A law named afterwards wins
  // again, and beta stays stored.
  setcontrolnnmixdynviscmethodid(controlnn, exponentialviscosity);
}
void setcontrolnnmixdynviscconstant(solvercontrolnntype& controlnn, double mixdynvisc)
{
  controlnn.mixdynvisc = mixdynvisc;
  setcontrolnnmixdynviscmethodid(controlnn, constantviscosity);
}
void setcontrolnnmixdynviscratio(solvercontrolnntype& controlnn, double ratio)
{
  controlnn.ratiomixdynvisc = ratio;
  setcontrolnnmixdynviscmethodid(controlnn, viscosityratio);
}
void setcontrolnnyieldnone(solvercontrolnntype& controlnn)
{
  // The stress is cleared as well, which choosing noyield by its identifier doesn't do.
  controlnn.yieldstress = 0;
  setcontrolnnyieldmethodid(controlnn, noyield);
}
void setcontrolnnyieldstress(solvercontrolnntype& controlnn, double yieldstress)
{
  controlnn.yieldstress = yieldstress;
  setcontrolnnyieldmethodid(controlnn, constantyield);
}
void setcontrolnnyieldexponential(solvercontrolnntype& controlnn, double a, double b)
{
  // Either coefficient alone is enough to choose the exponential law; the other keeps its value.
  // With the defaults 0.007 and 10, a concentration of 0.4 gives 0.007 exp(4), about 0.38 Pa.
  setcontrolnnyieldexponentiala(controlnn, a);
  setcontrolnnyieldexponentialb(controlnn, b);
}
void setcontrolnnyieldexponentiala(solvercontrolnntype& controlnn, double a)
{
  controlnn.ayield = a;
  setcontrolnnyieldmethodid(controlnn, exponentialyield);
}
void setcontrolnnyieldexponentialb(solvercontrolnntype& controlnn, double b)
{
  controlnn.byield = b;
  setcontrolnnyieldmethodid(controlnn, exponentialyield);
}
void setcontrolnnmixdensity(solvercontrolnntype& controlnn, double mixdensity)
{
  controlnn.mixdensity = mixdensity;
  controlnn.mixdensitymethod = constantdensity;
}
void setcontrolnnconcvolconstant(solvercontrolnntype& controlnn, double concvol)
{
  // A refused value leaves both the old concentration and its method in place, and the run goes
  // on.
  if (!isshare("SETControlNNConcVolConstant", concvol)) return;
  controlnn.bulkconcvol = concvol;
  controlnn.concmethod = constantconcentration;
}
void setcontrolnnshearratecoefficient(solvercontrolnntype& controlnn, double shearratecoeff)
{
  // Coefficient and method are set together, so a coefficient of 0 always goes with noshearrate. A
  // negative value counts as off too.
  const bool off = shearratecoeff < 1.0e-6;
  controlnn.shearratecoeff = off ? 0 : shearratecoeff;
  controlnn.shearratemethod = off ? noshearrate : generalshearrate;
  bindshearrate(controlnn);
}

void setcontrolnnmaximumconcentration(solvercontrolnntype& controlnn, double concmax)
{
  constexpr const char* setter = "SETControlNNMaximumConcentration";
  // Zero needs its own test because isshare accepts it: 0 is a valid concentration but not a valid
  // maximum. A refused value leaves the former maximum.
  if (concmax == 0)
    printline("ERROR: ", setter, ": The greatest share by volume is above 0");
  else if (isshare(setter, concmax))
    controlnn.concmax = concmax;
}
void setcontrolnncohesion(solvercontrolnntype& controlnn, double cohesion) { controlnn.cohesion = cohesion; }
void setcontrolnninternalfrictionangle(solvercontrolnntype& controlnn, double frictionangle)
{
  // Stores the tangent, not the angle: 30 degrees become about 0.577, and the default of 0.155
  // matches about 8.8 degrees.
  controlnn.mucoulomb = std::tan(frictionangle * std::numbers::pi / 180);
}
void setcontrolnnvoellmyfrictioncoefficient(solvercontrolnntype& controlnn, double xivoellmy)
{
  // Zero and negative values are raised to 1e-6, so the stored coefficient is above 0.
  controlnn.xivoellmy = atleast(xivoellmy, 1.0e-6);
}
void setcontrolnnherschelbulkleypower(solvercontrolnntype& controlnn, double powerherschel)
{
  controlnn.powerherschel = powerherschel;
}
void setcontrolnnherschelbulkleyslope(solvercontrolnntype& controlnn, double slopeherschel)
{
  controlnn.slopeherschel = slopeherschel;
}
void setcontrolnngraindensity(solvercontrolnntype& controlnn, double graindensity)
{
  controlnn.graindensity = graindensity;
}
void setcontrolnngraindiameter(solvercontrolnntype& controlnn, double graindiameter)
{
  controlnn.graindiam = graindiameter;
}

} // namespace surface::solvercontrolnn
