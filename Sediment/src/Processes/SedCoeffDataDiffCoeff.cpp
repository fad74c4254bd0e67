/*
 * Fills the diffusion coefficients of the bed, suspended and total load, by face and class. Each
 * method hands a small function to a common filler, which calls it for the active faces and sets
 * the others to 0. The weighted total load first runs the methods of the other two loads and then
 * blends their arrays, so these are its input even where those loads aren't solved themselves.
 */
#include "Sediment/src/Processes/SedCoeffDataDiffCoeff.h"

#include "Sediment/src/Processes/SedCoeffDataFracSus.h"
#include "Sediment/src/Processes/SedCoeffDataPlaces.h"

namespace surface::sedcoeffdatamodule {

namespace {

// (face, grain). A load that isn't solved has none until it is asked for them.
View2<double> coefficientsof(sedcoeffdatatype& sedcoeffdata, loadkind kind)
{
  Array2<double>& coefficients = trancoeffdataof(sedcoeffdata, kind).facediffcoeff;
  if (!coefficients.allocated()) coefficients.allocate(sedcoeffdata.numfaces, sedcoeffdata.numgrains);
  return coefficients;
}

// atface(k, its coefficients) writes those of a wet face; a dry one has 0.
template <class AtFace>
void fillfaces(sedcoeffdatatype& sedcoeffdata, loadkind kind, const AtFace& atface)
{
  const View2<double> coefficients = coefficientsof(sedcoeffdata, kind);
  // The two passes together cover wet and dry faces, so a face that has just fallen dry doesn't
  // keep its old coefficients.
  foreachactiveface(sedcoeffdata, [&](int k) { atface(k, coefficients.row(k)); });
  foreachinactiveface(sedcoeffdata, [&](int k) { coefficients.row(k).fill(0); });
}

// Shear velocity times diameter, where the class moves on both sides; on the boundary, the critical shear
// velocity.
void computesedcoeffdatadiffcoeffbedcusd(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                         const sedcontroltype& sedcontrol)
{
  const sedhydrotype& sedhydro = sedcoeffdata.sedhydro;
  const gridgeomtype& gridgeom = sedcoeffdata.geom2d->gridgeom;
  const auto critical = [&](int g, int j) { return sedcoeffdata.taucr(g, waterindex(sedhydro, j)); };
  // The skin shear decides, strictly: a class exactly at its critical shear is at rest and gets 0.
  const auto moves = [&](int g, int j) { return sedhydro.cellbedshearskin(j) > critical(g, j); };
  const auto velocity = [&](double shear, int j) {
    return std::sqrt(shear / sedhydro.waterdensity(waterindex(sedhydro, j)));
  };
  const auto skinvelocity = [&](int j) { return velocity(sedhydro.cellbedshearskin(j), j); };
  fillfaces(sedcoeffdata, loadkind::bed, [&](int k, TableColumn<double> coefficient) {
    const int left = gridgeom.facelcell(k), right = gridgeom.facercell(k);
    // A right cell numbered beyond the inner cells marks a boundary face, and then only the left
    // cell is read.
    const bool isinner = right <= sedcoeffdata.numcellsint;
    // The geometric mean leans to the weaker side: 0.1 and 0.4 ft/s give 0.2, and 0 on one side
    // gives 0. It is the same for all classes, so it stays outside their loop.
    const double inner = isinner ? std::sqrt(skinvelocity(left) * skinvelocity(right)) : 0;
    for (int g = 1; g <= sedgrains.numgrains; ++g) {
      const bool ismoving = moves(g, left) && (!isinner || moves(g, right));
      // On the boundary the velocity depends on the class through its critical shear, hence inside
      // the loop.
      const double ustar = isinner ? inner : velocity(critical(g, left), left);
      // A velocity times a length is ft2/s, so the factor has no unit: 1 * 0.2 ft/s * 0.003 ft
      // gives 0.0006.
      coefficient(g) = ismoving ? sedcontrol.coeffdiffbed * ustar * sedgrains.diam(g) : 0;
    }
  });
}

// Shear velocity times hydraulic radius.
void computesedcoeffdatadiffcoeffsuscush(sedcoeffdatatype& sedcoeffdata, const sedcontroltype& sedcontrol)
{
  const sedhydrotype& sedhydro = sedcoeffdata.sedhydro;
  const gridgeomtype& gridgeom = sedcoeffdata.geom2d->gridgeom;
  fillfaces(sedcoeffdata, loadkind::suspended, [&](int k, TableColumn<double> coefficient) {
    const int right = gridgeom.facercell(k);
    double ustar = shearvelocityofcell(sedhydro, gridgeom.facelcell(k));
    // Again the geometric mean of both sides; a boundary face keeps the left cell's value.
    if (right <= sedcoeffdata.numcellsint) ustar = std::sqrt(ustar * shearvelocityofcell(sedhydro, right));
    // Nothing here depends on the grain size, so the whole row gets one value.
    coefficient.fill(sedcontrol.coeffdiffsus * ustar * sedhydro.facehydrad(k));
  });
}

void computesedcoeffdatadiffcoeffsusschmidt(sedcoeffdatatype& sedcoeffdata, const sedcontroltype& sedcontrol)
{
  fillfaces(sedcoeffdata, loadkind::suspended, [&](int k, TableColumn<double> coefficient) {
    // The number divides, so it must not be 0: a viscosity of 0.05 with 0.5 gives 0.1 ft2/s for
    // all classes.
    coefficient.fill(sedcoeffdata.sedhydro.faceeddyvis(k) / sedcontrol.schmidtconst);
  });
}

void computesedcoeffdatadiffcoefftotweighted(sedcoeffdatatype& sedcoeffdata, const sedcontroltype& sedcontrol)
{
  const View2<const double> fracsus = updatesedcoeffdatafacefracsus(sedcoeffdata, sedcontrol);
  const View2<const double> bed = coefficientsof(sedcoeffdata, loadkind::bed);
  const View2<const double> sus = coefficientsof(sedcoeffdata, loadkind::suspended);
  fillfaces(sedcoeffdata, loadkind::total, [&](int k, TableColumn<double> coefficient) {
    // Linear in the suspended share: with 0.75 suspended, 0.4 for the suspended load and 0.02 for
    // the bed load, the sum is 0.3 + 0.005 = 0.305.
    for (int g = 1; g <= coefficient.size(); ++g)
      coefficient(g) = fracsus(k, g) * sus(k, g) + (1 - fracsus(k, g)) * bed(k, g);
  });
}

} // namespace

void computesedcoeffdatadiffcoeffbed(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                     const sedcontroltype& sedcontrol)
{
  // With another method the array isn't touched, and the weighted total load blends whatever it
  // holds.
  if (sedcontrol.diffcoeffbedmethodid == diffcoeff::cusd)
    computesedcoeffdatadiffcoeffbedcusd(sedcoeffdata, sedgrains, sedcontrol);
}

void computesedcoeffdatadiffcoeffsus(sedcoeffdatatype& sedcoeffdata, const sedcontroltype& sedcontrol)
{
  if (sedcontrol.diffcoeffsusmethodid == diffcoeff::schmidt)
    computesedcoeffdatadiffcoeffsusschmidt(sedcoeffdata, sedcontrol);
  if (sedcontrol.diffcoeffsusmethodid == diffcoeff::cush)
    computesedcoeffdatadiffcoeffsuscush(sedcoeffdata, sedcontrol);
}

void computesedcoeffdatadiffcoefftot(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                     const sedcontroltype& sedcontrol)
{
  if (sedcontrol.diffcoefftotmethodid == diffcoeff::none)
    sedcoeffdata.trancoeffdatatot.facediffcoeff.release();
  // The methods none and weighted are the only ones that act here; with any other the array stays
  // as it is.
  if (sedcontrol.diffcoefftotmethodid != diffcoeff::weighted) return;
  // Both inputs must be renewed before the blend, which reads their arrays and doesn't compute
  // them.
  computesedcoeffdatadiffcoeffbed(sedcoeffdata, sedgrains, sedcontrol);
  computesedcoeffdatadiffcoeffsus(sedcoeffdata, sedcontrol);
  computesedcoeffdatadiffcoefftotweighted(sedcoeffdata, sedcontrol);
}

} // namespace surface::sedcoeffdatamodule
