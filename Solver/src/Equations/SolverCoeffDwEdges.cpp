#include "Solver/src/Equations/SolverCoeffDwEdges.h"

#include "Solver/src/Equations/SolverCoeffDwFaces.h"

namespace surface::solvercoeffdw {

namespace {

// Calls work(face, height) where water stands before an edge, and how high.
template <class Work>
void eachwetedge(const coeffdwdata& coeffdata, const hydraulicsetuptype& setup, const Work& work)
{
  for (const int b : setup.cellextbdryhcell) {
    const int k = coeffdata.facefrombdrycell(b);
    const double height = heightbefore(coeffdata, setup.cellinih, k);
    if (height > 0) work(k, height);
  }
}

} // namespace

void deepenedges(coeffdwdata& coeffdata, const hydraulicsetuptype& setup)
{
  bathstatetype& state = coeffdata.facebathstate;
  eachwetedge(coeffdata, setup, [&](int k, double height) {
    const double mean = state.bathy->facez(k) + 0.5 * (height + edgedepth(height, 0));
    if (mean > state.facehstate(k)) gridbathstate::setbathfacewsel(state, mean, k);
  });
}

void limitedges(coeffdwdata& coeffdata, const hydraulicsetuptype& setup, double grav)
{
  const bathstatetype& state = coeffdata.facebathstate;
  eachwetedge(coeffdata, setup, [&](int k, double height) {
    // Friction alone tells the edge's own speed so far.
    const auto weightof = [&](int face) { return face == k ? 0 : coeffdata.gridgeom->facelength(face); };
    const double arriving = headtowards(
        coeffdata, grav, [&](int face) { return speedofface(coeffdata, face); }, weightof, k);
    const double depth = edgedepth(height, arriving);
    const double most = weirflow(grav, height + arriving, depth);
    const double flow = speedofface(coeffdata, k) * (state.facehstate(k) - state.bathy->facez(k));
    if (flow > most) coeffdata.facegterm(k) *= most / flow;
  });
}

} // namespace surface::solvercoeffdw
