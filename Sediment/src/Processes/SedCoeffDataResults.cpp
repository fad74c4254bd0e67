/*
 * Turns coefficients into results: the suspended share of the load, the roughness due to bedforms,
 * and the bed-slope flux through the faces. Both forms of the suspended share pass through one
 * helper, which renews the fractions before it reads them and covers active and inactive cells.
 * The bedform roughness is written back into the flow data, while the other results go to an array
 * of the caller.
 */
#include "Sediment/src/Processes/SedCoeffDataResults.h"

#include "Common/src/Copies.h"
#include "Friction/src/FrictionLibraryConversions.h"
#include "Sediment/src/Coefficients/SedCoeffData.h"
#include "Sediment/src/Processes/SedCoeffDataFracSus.h"
#include "Sediment/src/Setup/SedSetupGetters.h"

namespace surface::sedcoeffdatamodule {

namespace {

// fraction(j) is asked for active cells only, so it need not cope with dry ones.
template <class T, class Fraction>
void writefractions(sedcoeffdatatype& sedcoeffdata, const sedcontroltype& sedcontrol, View1<T> result,
                    const Fraction& fraction)
{
  // Has to precede the loops, because the callers' lambdas read cellfracsus, which a new step
  // marks as out of date.
  updatesedcoeffdatacellfracsus(sedcoeffdata, sedcontrol);
  foreachactivecell(sedcoeffdata, [&](int j) { result(j) = T(fraction(j)); });
  foreachinactivecell(sedcoeffdata, [&](int j) { result(j) = 0; });
}

} // namespace

template <class T>
void mixedfracsus<T>::operator()(sedcoeffdatatype& sedcoeffdata, const sedsetuptype& sedsetup,
                                 const sedcontroltype& sedcontrol, View1<T> rs) const
{
  // In clear water all classes count the same.
  constexpr double trace = 1e-6; // slug/ft3
  writefractions(sedcoeffdata, sedcontrol, rs, [&](int j) {
    const TableColumn<const double> concentration = sedsetupmodule::getsedsetupcontotinicell(sedsetup, j);
    double suspended = 0, total = 0;
    for (int g = 1; g <= sedcontrol.numgrains; ++g) {
      suspended += sedcoeffdata.cellfracsus(j, g) * (concentration(g) + trace);
      total += concentration(g) + trace;
    }
    // The trace also keeps the divisor above 0. With concentrations of 0.003 and 0.001 and
    // fractions of 0.8 and 0.4, the result is about 0.0028 / 0.004 = 0.7; with no sediment it is
    // the plain mean, 0.6.
    return suspended / total;
  });
}
// The template's body is visible only here, so both number types have to be instantiated here for
// other sources to link.
template struct mixedfracsus<float>;
template struct mixedfracsus<double>;

template <class T>
void fracsusofgrain<T>::operator()(sedcoeffdatatype& sedcoeffdata, const sedcontroltype& sedcontrol,
                                   View1<T> cellfracsus, int grain) const
{
  writefractions(sedcoeffdata, sedcontrol, cellfracsus,
                 [&](int j) { return sedcoeffdata.cellfracsus(j, grain); });
}
template struct fracsusofgrain<float>;
template struct fracsusofgrain<double>;

void postprocesssedcoeffdatacellmaningbedform(sedcoeffdatatype& sedcoeffdata,
                                              const sedcontroltype& sedcontrol)
{
  sedhydrotype& sedhydro = sedcoeffdata.sedhydro;
  foreachitem(sedcoeffdata.numcellsint, [&](int j) {
    const double total = sedhydro.cellmanningtotal(j), skin = sedhydro.cellmanningskin(j);
    // By van Rijn's method the roughness comes from the dune height. Otherwise the squares are
    // taken to add up: a total of 0.05 and a skin part of 0.03 leave 0.04. Where the skin part
    // exceeds the total, the floor gives 0 instead of the root of a negative number.
    sedhydro.cellmanningbedform(j) =
        sedcontrol.roughtotalmethodid == roughtotal::vanrijn
            ? sedcontrol.roughscaletotal *
                  frictionlibrarymodule::fric_conv_height2man_white_colebrook_us(
                      flowdepthofcell(sedhydro, j), sedcoeffdata.roughnessheightdunewet(j))
            : std::sqrt(atleast(total * total - skin * skin, 0.0));
  });
}

template <class T>
void bedslopeflux<T>::operator()(const sedcoeffdatatype& sedcoeffdata, View1<T> facebedslopeflux,
                                 std::optional<bool> issi) const
{
  if (!sedcoeffdata.facebedslopeflux.allocated()) return facebedslopeflux.fill(0);
  const auto ofallclasses = [&](int k) {
    return sedimentlibrarymodule::sum(sedcoeffdata.facebedslopeflux.column(k));
  };
  // An absent flag and a false one differ: absent leaves slugs, false gives pounds, true gives
  // kilograms.
  const double factor = !issi.has_value() ? 1 : *issi ? kilogramsperslug : poundsperslug;
  copyresult<rounded::beforeproduct>(sedcoeffdata.numfaces, ofallclasses, facebedslopeflux, factor);
}
template struct bedslopeflux<float>;
template struct bedslopeflux<double>;

} // namespace surface::sedcoeffdatamodule
