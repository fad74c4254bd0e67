/*
 * Reads region blocks from a card file and gives their settings to the region they name.
 * readmultiple looks for the start of a block, takeregion hands it to readregionarray, and the
 * cards there choose a region and fill its control. The choice lives in the caller's pointer, held
 * by reference, so it carries over from block to block.
 */
#include "Solver/src/Regions/SolverRegionCards.h"

#include "Common/src/Process.h"
#include "InputOutput/src/InputLibraryBlocks.h"
#include "Solver/src/Setup/SolverControlCards.h"

namespace surface {

using namespace inputlibrary;

namespace {

struct regioncards {
  View1<solverregiontype> regions;
  solverregiontype*& current;
};

void setcurrent(regioncards& cards, std::string_view name)
{
  // An unknown name leaves no current region, so a control block after it ends the process in
  // takecontrol.
  cards.current = solverregion2d::getregionbyname(cards.regions, name);
}

void takecontrol(regioncards& cards, int fileunit, const cardtype<regioncards>&)
{
  if (!cards.current) {
    printline("WARNING: READRegionArray: Solver 2D region name not specified");
    stopprocess();
  }
  solvercontrol::readsolvercontrol(cards.current->control, fileunit);
}

void takeregion(regioncards& cards, int fileunit, const cardtype<regioncards>&)
{
  solverregion2d::readregionarray(cards.regions, cards.current, fileunit);
}

constexpr cardtype<regioncards> blockcards[] = {{"NAME,Name:", cardtext<setcurrent>},
                                                {"CONTROL_BEGIN", takecontrol}};
constexpr cardtype<regioncards> filecards[] = {
    {"REGION_BEGIN,BEGIN_REGION,FLOW_REGION_BEGIN,BEGIN_FLOW_REGION", takeregion}};

} // namespace

int solverregion2d::readregionarray(View1<solverregiontype> solverregions, solverregiontype*& current,
                                    int fileunit)
{
  // With a single region no name is needed, but a name card still replaces this choice, with none
  // if it does not match.
  if (solverregions.size() == 1) current = &solverregions(1);
  regioncards cards{solverregions, current};
  return readcards(cards, fileunit, blockcards, {"READRegionArray: Could not find card: "});
}

int solvermultiple2d::readmultiple(solvermultipletype& solvermulti, int fileunit)
{
  regioncards cards{solvermulti.solverregions, solvermulti.current};
  return findcards(cards, fileunit, filecards);
}

} // namespace surface
