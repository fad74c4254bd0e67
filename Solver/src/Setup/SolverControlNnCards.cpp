/*
 * Reads the block of cards on mud flow into a working copy of the settings, then writes the copy
 * back and binds its laws. The setters of solvercontrolnn do the checking, and flags beside the
 * copy record which cards came, for one warning at the end. Cards act in the order of the file, so
 * where two of them choose the same law, the later one wins.
 */
#include "Solver/src/Setup/SolverControlNnCards.h"

#include "InputOutput/src/InputLibraryBlocks.h"

namespace surface::solvercontrolnn {

using namespace inputlibrary;

namespace {

// The settings while a block is read, and which of its cards have come.
struct mudblock : solvercontrolnntype {
  bool hasmethod = false;
  bool hasconcentration = false;
};

void takemethod(mudblock& block, std::string_view methodname)
{
  // An unknown name ends the process here, so the flag is only set for a known one. NONE sets it
  // too, and so counts as a deliberate choice of clear water.
  setcontrolnnmethodname(block, methodname);
  block.hasmethod = true;
}
void takeconcentration(mudblock& block, double concvol)
{
  setcontrolnnconcvolconstant(block, concvol);
  block.hasconcentration = true;
}

// Several value cards also choose a law: OBRIEN_BETA after a viscosity method of EINSTEIN leaves
// the exponential viscosity.
constexpr cardtype<mudblock> cards[] = {
    {"NON_NEWTONIAN_METHOD,METHOD", cardtext<takemethod>},
    {"SLOPE_CORRECTIONS", cardswitch<&solvercontrolnntype::slopecorrections>},
    {"MIXTURE_DYNAMIC_VISCOSITY_METHOD", cardtext<setcontrolnnmixdynviscmethodname>},
    {"MIXTURE_DYNAMIC_VISCOSITY_CONSTANT", cardnumber<setcontrolnnmixdynviscconstant>},
    {"MIXTURE_DYNAMIC_VISCOSITY_RATIO", cardnumber<setcontrolnnmixdynviscratio>},
    {"OBRIEN_BETA", cardnumber<setcontrolnnmixdynvisobrienbeta>},
    {"CONCENTRATION_CONSTANT", cardnumber<takeconcentration>},
    {"CONCENTRATION_MAXIMUM", cardnumber<setcontrolnnmaximumconcentration>},
    {"YIELD_STRESS_METHOD", cardtext<setcontrolnnyieldmethodname>},
    {"YIELD_STRESS_CONSTANT", cardnumber<setcontrolnnyieldstress>, "Pa"},
    {"YIELD_STRESS_OBRIEN_A", cardnumber<setcontrolnnyieldexponentiala>, "Pa"},
    {"YIELD_STRESS_OBRIEN_B", cardnumber<setcontrolnnyieldexponentialb>},
    {"COHESION_STRESS,COHESION_STRENGTH,COHESIVE_STRENGTH", cardnumber<setcontrolnncohesion>, "Pa"},
    {"FRICTION_ANGLE,INTERNAL_FRICTION_ANGLE", cardnumber<setcontrolnninternalfrictionangle>, "deg"},
    {"VOELLMY_COEFFICIENT,VOELLMY_XI", cardnumber<setcontrolnnvoellmyfrictioncoefficient>, "m/s^2"},
    {"HERSCHEL_BULKLEY_SLOPE", cardnumber<setcontrolnnherschelbulkleyslope>},
    {"HERSCHEL_BULKLEY_POWER", cardnumber<setcontrolnnherschelbulkleypower>},
    {"GRAIN_DENSITY", cardnumber<setcontrolnngraindensity>, "kg/m^3"},
    {"GRAIN_DIAMETER", cardnumber<setcontrolnngraindiameter>, "m", "mm"},
    {"SHEAR_RATE_METHOD", cardtext<setcontrolnnshearratemethodname>},
    {"SHEAR_RATE_COEFFICIENT", cardnumber<setcontrolnnshearratecoefficient>}};

} // namespace

int readsolvercontrolnn(solvercontrolnntype& controlnn, int fileunit)
{
  // The base part starts from the caller's settings, so values without a card keep what they had,
  // and both flags start false.
  mudblock block{controlnn};
  const int status = readcards(block, fileunit, cards, {"READSolverControlNN: Could not find card: "});
  // A yield law set before this block counts as well, since the copy began with it.
  const bool hasmud = block.yieldmethod != noyield || block.hasconcentration;
  if (hasmud && !block.hasmethod && !isnonnewtonian(block))
    printline("WARNING: READSolverControlNN: Without the card METHOD, mud flows as clear water");
  // Copies the settings only; the flags belong to mudblock and are left behind.
  controlnn = block;
  // Binding comes after the last card, so Voellmy's law clears the viscosity and shear-rate
  // methods wherever its card stood in the block.
  updatesolvercontrolnn(controlnn);
  return status;
}

} // namespace surface::solvercontrolnn
