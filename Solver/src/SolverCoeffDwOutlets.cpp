#include "Solver/src/SolverCoeffDwFaces.h"
#include "Solver/src/SolverPartialGrid.h"

#include <algorithm>

namespace surface::solvercoeffdw {

namespace {

// Outflow through a boundary cell whose water leaves in uniform flow; 0 for other cells.
double uniformoutflow(const coeffdwdata& coeffdata, const hydraulicsetuptype& setup, int b)
{
  const int place = setup.cellbdryidx(b);
  switch (setup.cellbdrytype(b)) {
  case hydraulicsetup::gradientcell:
    return atleast(postprocessbcflowdwcellgrad(setup, b, place, coeffdata), 0.0);
  case hydraulicsetup::frictionslopecell:
    return atleast(postprocessbcflowdwcellfgrad(setup, b, place, coeffdata), 0.0);
  case hydraulicsetup::igradientcell:
    return atleast(postprocessbcflowdwcelligrad(setup, b, place, coeffdata), 0.0);
  default: return 0;
  }
}

// Cells that ended the iteration without water lie in patches, joined by what flowed between them. The
// equations of a patch add up to those of a single empty cell.
struct drypatches {
  coeffdwdata& coeffdata;
  const solvercontroltype& control;
  const hydraulicsetuptype& setup;
  View1<double> rhs;
  View1<const double> cellhrise;
  const gridprtgeomtype* prtgrid;
  const gridgeomtype& gridgeom = *coeffdata.gridgeom;
  int count = 0;

  void find(int j)
  {
    constexpr double film = 1.0e-9; // ft
    const double depth = setup.cellinih(j) + cellhrise(j) - coeffdata.facebathstate.bathy->cellz(j);
    if (coeffdata.isdrycell(j) || !(depth < film)) return;
    coeffdata.isdrycell(j) = true;
    coeffdata.drycells(++count) = j;
  }

  // Adds the neighbours of cell j to its patch, and answers the water that the cell lacks.
  double missingwater(int j)
  {
    const View1<const int> faces = gridgeometry::getccwfacesaroundcell(gridgeom, j);
    const View1<const int> cells = gridgeometry::getccwcellsaroundcell(gridgeom, j);
    double missing = -rhs(j);
    for (int i = 1; i <= faces.size(); ++i) {
      const double coefficient = control.cn * coeffdata.facecoeff(faces(i));
      const bool flows = coefficient != 0 && exchanges(gridgeom, setup, cells(i)) &&
                         (!prtgrid || prtgrid->prtfacefromface(faces(i)) >= 1);
      if (!flows) continue;
      const bool inner = cells(i) <= gridgeom.mi;
      missing += coefficient * ((inner ? cellhrise(cells(i)) : 0) - cellhrise(j));
      if (inner) find(cells(i));
    }
    return missing;
  }

  template <class Take>
  void eachoutlet(int first, const Take& take) const
  {
    for (int i = first; i <= count; ++i)
      for (const int cell : gridgeometry::getccwcellsaroundcell(gridgeom, coeffdata.drycells(i)))
        if (cell > gridgeom.mi) take(coeffdata.drycells(i), cell, uniformoutflow(coeffdata, setup, cell));
  }

  // What the patch around cell j lacks or has left over changes its outlets in proportion, as far as their
  // slopes allow.
  void settle(int j)
  {
    const int first = count + 1;
    find(j);
    double missing = 0, outflow = 0, cut = 0;
    for (int i = first; i <= count; ++i) missing += missingwater(coeffdata.drycells(i));
    eachoutlet(first, [&](int, int b, double flow) {
      outflow += flow;
      cut += coeffdata.cellflowcut(b);
    });
    if (!(outflow + cut > 0)) return;
    const double share = std::clamp((cut + missing / control.dt) / (outflow + cut), 0.0, 1.0);
    eachoutlet(first, [&](int cell, int b, double flow) {
      const double change = share * (flow + coeffdata.cellflowcut(b)) - coeffdata.cellflowcut(b);
      coeffdata.cellflowcut(b) += change;
      rhs(cell) += control.dt * change;
    });
  }
};

} // namespace

void postcoeffdw(coeffdwdata& coeffdata, const solvercontroltype& control, const hydraulicsetuptype& setup,
                 View1<double> rhs, View1<const double> cellhrise, bool useprt,
                 const gridprtgeomtype* prtgrid)
{
  drypatches patches{coeffdata, control, setup, rhs, cellhrise, useprt ? prtgrid : nullptr};
  eachuniformflow(coeffdata, setup, [&](int b, double) { patches.settle(innercell(coeffdata, b)); });
  for (int i = 1; i <= patches.count; ++i) coeffdata.isdrycell(coeffdata.drycells(i)) = false;
}

} // namespace surface::solvercoeffdw
