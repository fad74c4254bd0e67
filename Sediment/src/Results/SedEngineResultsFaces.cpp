/*
 * Fills arrays with the sediment mass flux through faces, for one load and a range of classes. A
 * request first has fluxes bring the engine's results up to date; the function it returns then
 * only reads them. Bed and suspended load are taken as shares of the total, so without calctrantot
 * the results are 0 and nothing is refreshed.
 */
#include "Sediment/src/Results/SedEngineResultsFaces.h"

#include "Common/src/Copies.h"
#include "Sediment/src/Processes/SedCoeffDataFracSus.h"
#include "Solver/src/Setup/Geometry2d.h"

namespace surface::sedenginemodule {

namespace {

constexpr outputunits massunits{kilogramsperslug, poundsperslug};

// Not from the engine's equilibrium fluxes: at a boundary they show whether the bed change rate was asked
// for.
double capacityofface(const sedenginetype& sedengine, int k, int g)
{
  const gridgeomtype& mesh = sedengine.sedcoeffdata.geom2d->gridgeom;
  const double flow = transportcoeffdata::advectiveflow(sedengine.sedcoeffdata.trancoeffdatatot, k, g);
  // The right cell counts only if the water comes from it and it is an inner cell. With 100 inner
  // cells and a flow of -2, a face between cells 7 and 8 takes cell 8, but one between 7 and 103
  // takes cell 7.
  const bool fromright = flow < 0 && mesh.facercell(k) <= sedengine.numcellsint;
  return flow * sedengine.tranenginetot.celleqstate(fromright ? mesh.facercell(k) : mesh.facelcell(k), g);
}

// Brings all that it reads up to date, and answers the flux as a function of face and class, slug/s.
auto fluxes(sedenginetype& sedengine, const sedcontroltype& sedcontrol, faceload load, loadkind kind)
{
  sedcoeffdatatype& sedcoeffdata = sedengine.sedcoeffdata;
  if (kind != loadkind::total) sedcoeffdatamodule::updatesedcoeffdatafacefracsus(sedcoeffdata, sedcontrol);
  if (load == faceload::rate)
    transportengine::postprocesstranenginefaceflux(sedengine.tranenginetot, sedcoeffdata.trancoeffdatatot,
                                                   sedcontrol.trancontroltot);
  else
    transportengine::postprocesstranenginecelleqstateall(sedengine.tranenginetot,
                                                         sedcoeffdata.trancoeffdatatot);

  // Holds the engine by reference and refreshes nothing itself, so it must not outlive the engine,
  // nor be kept for use after the engine's state has changed.
  return [&sedengine, load, kind](int k, int g) {
    const double total =
        load == faceload::rate ? sedengine.tranenginetot.faceflux(k, g) : capacityofface(sedengine, k, g);
    return shareofload(kind, sedengine.sedcoeffdata.facefracsus(k, g)) * total;
  };
}

} // namespace

template <class T>
void fillfaces(sedenginetype& sedengine, const sedcontroltype& sedcontrol, faceload load, loadkind kind,
               classrange classes, View1<T> result, bool issi, facelist faceindex)
{
  if (!sedcontrol.calctrantot) return result.fill(0);
  const auto flux = fluxes(sedengine, sedcontrol, load, kind);
  // Entry i belongs to the i-th face of the list: {7, 3, 7} gives three entries, the first and
  // last equal.
  const auto entry = [&](int i) {
    const int k = faceindex ? (*faceindex)(i) : i;
    return sumofclasses(classes, [&](int g) { return flux(k, g); });
  };
  copyresult<rounded::afterproduct>(faceindex ? faceindex->size() : sedengine.numfaces, entry, result,
                                    massunits(issi));
}

template void fillfaces(sedenginetype&, const sedcontroltype&, faceload, loadkind, classrange, View1<double>,
                        bool, facelist);
template void fillfaces(sedenginetype&, const sedcontroltype&, faceload, loadkind, classrange, View1<float>,
                        bool, facelist);

// Stays in slug/s, without the unit factor that fillfaces hands on. Each call repeats the whole
// refresh in fluxes, though only one face is read.
void postprocesssedenginefacetrancapacbedface_d(sedenginetype& sedengine, const sedcontroltype& sedcontrol,
                                                const sedsetuptype&, int face, View1<double> faceeqflux)
{
  if (!sedcontrol.calctrantot) return faceeqflux.part(1, sedengine.numgrains).fill(0);
  const auto flux = fluxes(sedengine, sedcontrol, faceload::capacity, loadkind::bed);
  for (int g = 1; g <= sedengine.numgrains; ++g) faceeqflux(g) = flux(face, g);
}

} // namespace surface::sedenginemodule
