// A subbasin's boundaries, as the log shows them.
#include "Common/src/Log.h"
#include "Surface/src/Boundaries/SubbasinBc.h"
#include "Surface/src/Registry/ModQ2d.h"

namespace surface::subbasinbcmodule {

namespace {

// The three lists run in the same order: the entries at one position are an outer cell, the inner
// cell next to it and the face between them.
void printboundary(const bctype& bc)
{
  printline("      Boundary Name: ", bc.boundaryname.trim());
  printline("      Boundary Type: ", computeboundarytypename(bc.boundarytype));
  printline("      Sed Boundary Type: ", computeboundarytypename(bc.sedboundarytype));
  printline("      Number of Boundary Cells: ", bc.numboundarycells);
  printlist("      Boundary Cells: ", bc.boundarycells);
  printlist("      Boundary Internal Cells: ", bc.boundaryinternalcells);
  printlist("      Boundary Faces: ", bc.boundaryfaces);
}

// Cells and values belong together by position, so the third value is that of the third cell.
void printgroup(std::string_view heading, std::string_view label, const Array1<int>& cells,
                const Array1<double>& values)
{
  printline(heading);
  printline("    Number of cells: ", cells.size());
  printlist("    Cells: ", cells);
  printlist(label, values);
}

} // namespace

// Prints nothing, not even a heading, unless both the boundary data and the solver region exist.
// It only reads, so it can be called at any stage of the setup.
void printsubbasinbc(std::string_view subbasinname)
{
  const subbasinbctype* subbasinbc = getsubbasinbc(subbasinname);
  const solverregiontype* solverregion = mod_q2d::getsolverregion(subbasinname);
  if (!subbasinbc || !solverregion) return;
  printline("  Subbasin Boundary Conditions: ");
  printline("    Name:    ", subbasinbc->name.trim());
  printline("    Number of Boundaries: ", subbasinbc->numbc());
  for (const bctype& bc : subbasinbc->bcarray) printboundary(bc);

  // The entries refer to the subbasin's position lists without copying them. One boundary can
  // appear twice, once under its flow kind and once under its sediment kind.
  const struct {
    std::string_view heading;
    const Array1<int>& positions;
    std::string_view label = "      Boundary Index:       ";
  } kinds[] = {{"    Normal Depth BC's: ", subbasinbc->indexnormaldepthbc},
               {"    Stage BC's: ", subbasinbc->indexstagebc, "       Boundary Index:       "},
               {"     Flow BC's: ", subbasinbc->indexflowbc},
               {"    Rating Curve BC's: ", subbasinbc->indexratingcurvebc},
               {"    Equilibrium Load BC's: ", subbasinbc->indexeqbc},
               {"    Sediment Load BC's: ", subbasinbc->indexloadbc},
               {"    Load Rating Curve BC's: ", subbasinbc->indexloadratingcurvebc}};
  for (const auto& kind : kinds) {
    printline(kind.heading);
    printline("      Number of Boundaries: ", kind.positions.size());
    // An empty kind still shows its heading and a count of 0, but no list.
    if (!kind.positions.empty()) printlist(kind.label, kind.positions);
  }

  // From here on the values come from the solver's setup, cell by cell, while those above come
  // from the boundary definitions. Comparing the two shows whether a boundary's cells have reached
  // the solver.
  const hydraulicsetuptype& setup = solverregion->setup;
  printline("  hasIntBdryFlow: ", setup.hasintbdryflow ? "T" : "F");
  printgroup("  Normal Depth BC: ", "    Slopes: ", setup.cellextbdryfgradcell, setup.cellextbdryfgradval);
  printgroup("  Stage BC: ", "    Stages: ", setup.cellextbdryhcell, setup.cellextbdryhval);
  printgroup("  Flow BC: ", "    Flows: ", setup.cellextbdryflowcell, setup.cellextbdryflowval);
}

} // namespace surface::subbasinbcmodule
