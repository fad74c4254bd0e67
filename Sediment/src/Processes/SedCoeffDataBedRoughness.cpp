/*
 * Computes the roughness of the bed as Manning coefficients, one for the grains and one for the
 * whole bed, by the methods the settings choose. computesedcoeffdatabedroughness goes from the
 * grain coefficient to the heights of the transport layer, ripples and dunes, then to the total,
 * which draws on the grains or the bedforms as its method asks, and last to the faces of the flow
 * grid. The formulas are handed to fillactivecells, which runs them over the active cells. The
 * results stay in sedhydro, so the total of one call is part of the flow that the next call starts
 * from.
 */
#include "Sediment/src/Processes/SedCoeffDataBedRoughness.h"

#include "Friction/src/FrictionLibraryHeights.h"
#include "Friction/src/FrictionLibraryManning.h"
#include "Sediment/src/Formulas/SedimentLibraryGradation.h"
#include "Sediment/src/Formulas/SedimentLibraryMotion.h"
#include "Sediment/src/Formulas/SedimentLibraryStreamPower.h"
#include "Sediment/src/Processes/SedCoeffDataBedforms.h"
#include "Sediment/src/Processes/SedCoeffDataIncipMotion.h"
#include "Sediment/src/Processes/SedCoeffDataPlaces.h"

// The depth stands for the hydraulic radius throughout.
namespace surface::sedcoeffdatamodule {

namespace sedcoeffdatabedroughnessmodule {
namespace {

using namespace frictionlibrarymodule;
using namespace sedimentlibrarymodule;

// Held as n over 1.486, the factor of Manning's formula in feet: 0.005 / 1.486 is about 0.003365.
// Compare it with the stored coefficients, not with plain n.
constexpr double smoothestbed = 0.003364921924878; // n = 0.005

template <class Value>
void fillactivecells(const sedcoeffdatatype& sedcoeffdata, View1<double> values, const Value& valueat,
                     double scale = 1)
{
  // Cells that aren't active keep their old value.
  foreachactivecell(sedcoeffdata, [&](int j) { values(j) = scale * valueat(j); });
}

// The grain coefficient as a function of the cell and a percentile of its wetted bed.
template <int percent, class Manning>
void fillskin(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
              const sedcontroltype& sedcontrol, const Manning& manning)
{
  const View1<const double> diameter = wetdiameters<percent>(sedcoeffdata, sedgrains);
  fillactivecells(
      sedcoeffdata, sedcoeffdata.sedhydro.cellmanningskin, [&](int j) { return manning(j, diameter(j)); },
      sedcontrol.roughscalegrain);
}

template <int percent, double (&manning)(double diameter)>
void skinbydiameter(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                    const sedcontroltype& sedcontrol)
{
  fillskin<percent>(sedcoeffdata, sedgrains, sedcontrol,
                    [](int, double diameter) { return manning(diameter); });
}

// Here the scale factor acts on the height.
template <int percent, double (&height)(double diameter)>
void skinbyheight(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                  const sedcontroltype& sedcontrol)
{
  const View1<const double> diameter = wetdiameters<percent>(sedcoeffdata, sedgrains);
  sedhydrotype& sedhydro = sedcoeffdata.sedhydro;
  fillactivecells(sedcoeffdata, sedhydro.cellmanningskin, [&](int j) {
    // The scaled height is stored before it is converted, because computesedbedroughnesstotalvr
    // adds it to the heights of the bedforms. The conversion follows a logarithm, so doubling the
    // height does not double the coefficient.
    sedcoeffdata.roughnessheightgrainwet(j) = sedcontrol.roughscalegrain * height(diameter(j));
    return fric_conv_height2man_white_colebrook_us(flowdepthofcell(sedhydro, j),
                                                   sedcoeffdata.roughnessheightgrainwet(j));
  });
}

// The percentile belongs to the formula: 90 asks for the diameter that 90 percent of the bed is
// finer than.
constexpr auto& computesedbedroughnessgrainmpm =
    skinbydiameter<90, fric_rough_grain_man_meyer_peter_muller_us>;
constexpr auto& computesedbedroughnessgrainliliu = skinbydiameter<50, fric_rough_grain_man_li_liu_us>;
constexpr auto& computesedbedroughnessgrainstrickler = skinbydiameter<50, fric_rough_grain_man_strickler_us>;
constexpr auto& computesedbedroughnessgrainkarim = skinbydiameter<50, fric_rough_grain_man_karim_us>;
// These three go through a height and leave it in roughnessheightgrainwet; the methods that give a
// coefficient directly don't touch that array.
constexpr auto& computesedbedroughnessgrainkamphius = skinbyheight<90, fric_rough_grain_height_kamphius>;
constexpr auto& computesedbedroughnessgrainvr = skinbyheight<90, fric_rough_grain_height_vanrijn>;
constexpr auto& computesedbedroughnessgrainwilcock = skinbyheight<65, fric_rough_grain_height_wilcock>;

void computesedbedroughnessgrainlimerinos(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                          const sedcontroltype& sedcontrol)
{
  fillskin<84>(sedcoeffdata, sedgrains, sedcontrol, [&](int j, double d84) {
    return fric_rough_grain_man_limerinos_us(flowdepthofcell(sedcoeffdata.sedhydro, j), d84);
  });
}

// It is 0 in still water.
void computesedbedroughnessgrainlc(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                   const sedcontroltype& sedcontrol)
{
  fillskin<84>(sedcoeffdata, sedgrains, sedcontrol, [&](int j, double d84) {
    const sedflow flow = flowofcell(sedcoeffdata.sedhydro, j);
    // The total coefficient is still that of the last call, as computetotal runs after the grain
    // methods. This closes a loop from total to slope to grain coefficient over successive calls,
    // which is why the total may not stay at 0.
    const double slope = frictionslope(flow.manningtotal, flow.vel, flow.depth);
    // The formula yields the part of the hydraulic radius that belongs to the grains; velocity and
    // slope then turn it into a coefficient.
    const double radius =
        fric_rough_grain_radius_laursen_copeland(*sedcontrol.grav, flow.depth, flow.vel, slope, d84);
    return fric_conv_radius2man(radius, flow.vel, slope);
  });
}

void computesedbedroughnessgrainschlichting(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                            const sedcontroltype& sedcontrol)
{
  fillskin<90>(sedcoeffdata, sedgrains, sedcontrol, [&](int j, double d90) {
    const sedwater water = waterofcell(sedcoeffdata.sedhydro, *sedcontrol.grav, j);
    const sedflow flow = flowofcell(sedcoeffdata.sedhydro, j);
    // The fourth argument is the shear velocity, the root of stress over density: a stress of
    // 0.0194 and a density of 1.94 give the root of 0.01, or 0.1.
    return fric_rough_grain_man_schlichting(water.g, water.vk, flow.depth,
                                            std::sqrt(flow.sheartotal / water.rho), d90);
  });
}

// The layer of moving grains. No total method reads its height.
template <double (&height)(double d50, double thetap, double thetacr)>
void transportlayer(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                    const sedcontroltype& sedcontrol)
{
  const sedhydrotype& sedhydro = sedcoeffdata.sedhydro;
  const View1<const double> d50 = wetdiameters<50>(sedcoeffdata, sedgrains);
  // The critical Shields number of the median grain is renewed before the loop, since heightat
  // reads it cell by cell.
  updatesedcoeffdatathetacr50wet(sedcoeffdata, sedgrains);
  const auto heightat = [&](int j) {
    // The median diameter can fall between two classes, so its density is interpolated over the
    // class diameters.
    const sedgrain median{d50(j), sed_interp_per_diam_prop(sedgrains.diam, sedgrains.rhosed, d50(j))};
    // The Shields number is taken with the shear on the grains alone, as stored in
    // cellbedshearskin, not with the total shear.
    const double thetap = sed_shear_to_shields(waterofcell(sedhydro, *sedcontrol.grav, j), median,
                                               sedhydro.cellbedshearskin(j));
    return height(median.d, thetap, sedcoeffdata.thetacr50wet(j));
  };
  fillactivecells(sedcoeffdata, sedcoeffdata.roughnessheighttransportwet, heightat,
                  sedcontrol.roughscaletransport);
}
constexpr auto& computesedbedroughnesstransportwilson = transportlayer<fric_rough_trans_height_wilson>;
constexpr auto& computesedbedroughnesstransportwiberg = transportlayer<fric_rough_trans_height_wiberg_us>;

void computesedbedroughnessripplevr(sedcoeffdatatype& sedcoeffdata, const sedcontroltype& sedcontrol)
{
  const auto heightat = [&](int j) {
    // Without ripples the height has to be written as 0; a skipped cell would keep old ripples in
    // the sum of computesedbedroughnesstotalvr.
    if (!isbedformpresent(sedcoeffdata.cellfactorripplewet(j))) return 0.0;
    return fric_rough_ripple_height_vanrijn(sedcoeffdata.rippleheightwet(j), sedcoeffdata.ripplelengthwet(j));
  };
  // Both factors go into the height here, so computesedbedroughnesstotalvr must not scale again: 2
  // for ripples and 1.5 for the total make 3.
  fillactivecells(sedcoeffdata, sedcoeffdata.roughnessheightripplewet, heightat,
                  sedcontrol.roughscaleripple * sedcontrol.roughscaletotal);
}

void computesedbedroughnessdunevr(sedcoeffdatatype& sedcoeffdata, const sedcontroltype& sedcontrol)
{
  const auto heightat = [&](int j) {
    // Without a depth the dunes have no length either, and no steepness.
    if (!isbedformpresent(sedcoeffdata.cellfactordunewet(j)) || sedcoeffdata.duneheightwet(j) == 0)
      return 0.0;
    return fric_rough_dune_height_vanrijn(sedcoeffdata.duneheightwet(j), sedcoeffdata.dunelengthwet(j));
  };
  fillactivecells(sedcoeffdata, sedcoeffdata.roughnessheightdunewet, heightat,
                  sedcontrol.roughscaledune * sedcontrol.roughscaletotal);
}

// The total coefficient as a function of the cell and its flow, which still has the old one.
template <class Manning>
void filltotal(sedcoeffdatatype& sedcoeffdata, double scale, const Manning& manning)
{
  sedhydrotype& sedhydro = sedcoeffdata.sedhydro;
  // The flow of the cell is read before its total is overwritten, so manning sees the last total,
  // but the grain coefficient that computeskin has just renewed.
  fillactivecells(
      sedcoeffdata, sedhydro.cellmanningtotal, [&](int j) { return manning(j, flowofcell(sedhydro, j)); },
      scale);
}

// The scale factor is in the heights of the bedforms. Most grain methods leave no height, hence the floor.
void computesedbedroughnesstotalvr(sedcoeffdatatype& sedcoeffdata)
{
  filltotal(sedcoeffdata, 1, [&](int j, const sedflow& flow) {
    // A reference, so the sum stays in roughnessheightwet as a result: 0.01 of grains, 0.02 of
    // ripples and 0.1 of dunes leave 0.13.
    double& height = sedcoeffdata.roughnessheightwet(j);
    height = sedcoeffdata.roughnessheightgrainwet(j) + sedcoeffdata.roughnessheightripplewet(j) +
             sedcoeffdata.roughnessheightdunewet(j);
    return atleast(fric_conv_height2man_white_colebrook_us(flow.depth, height), flow.manningskin);
  });
}

void computesedbedroughnesstotalkarim(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                      const sedcontroltype& sedcontrol)
{
  const View1<const double> d50 = wetdiameters<50>(sedcoeffdata, sedgrains);
  filltotal(sedcoeffdata, sedcontrol.roughscaletotal, [&](int j, const sedflow& flow) {
    // Without dunes the total is the grain coefficient, and roughscaletotal still multiplies it:
    // 0.01 with a factor of 1.2 becomes 0.012.
    if (!isbedformpresent(sedcoeffdata.cellfactordunewet(j))) return flow.manningskin;
    return fric_rough_total_man_karim_us(flow.depth, d50(j), sedcoeffdata.duneheightwet(j));
  });
}

void computesedbedroughnesstotalbrownlie(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                         const sedcontroltype& sedcontrol)
{
  // d50 enters the formula as the grain size; all three together give the spread of the sizes
  // through sed_gradation_coeff.
  const View1<const double> d16 = wetdiameters<16>(sedcoeffdata, sedgrains);
  const View1<const double> d50 = wetdiameters<50>(sedcoeffdata, sedgrains);
  const View1<const double> d84 = wetdiameters<84>(sedcoeffdata, sedgrains);
  filltotal(sedcoeffdata, sedcontrol.roughscaletotal, [&](int j, const sedflow& flow) {
    const sedwater water = waterofcell(sedcoeffdata.sedhydro, *sedcontrol.grav, j);
    // The slope chooses the regime. With the last regime's roughness in it, it would choose the other one.
    const double slope = frictionslope(sedcoeffdata.sedhydro.cellmanningflow(j), flow.vel, flow.depth);
    return fric_rough_total_man_brownlie_us(water, quartzgrain(water, d50(j)), flow.depth, flow.vel, slope,
                                            sed_gradation_coeff(d16(j), d50(j), d84(j)), flow.manningskin);
  });
}

void computesedbedroughnesstotalwuwang(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                       const sedcontroltype& sedcontrol)
{
  const View1<const double> d50 = wetdiameters<50>(sedcoeffdata, sedgrains);
  // The critical shear of the median grain is renewed first, because the formula takes it along
  // with the shear on the grains.
  updatesedcoeffdatataucr50wet(sedcoeffdata, sedgrains);
  filltotal(sedcoeffdata, sedcontrol.roughscaletotal, [&](int j, const sedflow& flow) {
    return fric_rough_total_man_wu_wang(waterofcell(sedcoeffdata.sedhydro, *sedcontrol.grav, j),
                                        {.d = d50(j)}, flow.depth, flow.vel, flow.shearskin,
                                        sedcoeffdata.taucr50wet(j), flow.manningskin);
  });
}

// The coefficient of the bedforms is 0 unless a caller has asked for it as a result.
template <double (&combined)(double skin, double form)>
void totalofparts(sedcoeffdatatype& sedcoeffdata, const sedcontroltype& sedcontrol)
{
  filltotal(sedcoeffdata, sedcontrol.roughscaletotal, [&](int j, const sedflow& flow) {
    return combined(flow.manningskin, sedcoeffdata.sedhydro.cellmanningbedform(j));
  });
}

// Einstein divides the hydraulic radius between grains and forms, Engelund the slope.
double sumofradii(double skin, double form)
{
  // The radii add up, and a radius goes with n to the power 1.5, so these powers of grains and
  // forms are summed: two parts of 0.04 give 0.008 + 0.008 = 0.016, and its power 2/3 is about
  // 0.0635. With no forms the grain coefficient comes back.
  return std::pow(skin * std::sqrt(skin) + form * std::sqrt(form), 2.0 / 3);
}
double sumofslopes(double skin, double form) { return std::sqrt(skin * skin + form * form); }
constexpr auto& computesedbedroughnesstotaleistein = totalofparts<sumofradii>;
constexpr auto& computesedbedroughnesstotalengelund = totalofparts<sumofslopes>;

// In computeskin and computetotal, the last methods leave what the set-up gave.
void computeskin(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                 const sedcontroltype& sedcontrol)
{
  // There is no default, so a compiler that warns of unhandled enumerators points out a new
  // method. A number that matches no case falls through and changes nothing.
  switch (roughgrain::method(sedcontrol.roughgrainmethodid)) {
  case roughgrain::limerinos:
    return computesedbedroughnessgrainlimerinos(sedcoeffdata, sedgrains, sedcontrol);
  case roughgrain::kamphius: return computesedbedroughnessgrainkamphius(sedcoeffdata, sedgrains, sedcontrol);
  case roughgrain::vanrijn: return computesedbedroughnessgrainvr(sedcoeffdata, sedgrains, sedcontrol);
  case roughgrain::meyerpetermuller:
    return computesedbedroughnessgrainmpm(sedcoeffdata, sedgrains, sedcontrol);
  case roughgrain::liliu: return computesedbedroughnessgrainliliu(sedcoeffdata, sedgrains, sedcontrol);
  case roughgrain::laursencopeland: return computesedbedroughnessgrainlc(sedcoeffdata, sedgrains, sedcontrol);
  case roughgrain::strickler:
    return computesedbedroughnessgrainstrickler(sedcoeffdata, sedgrains, sedcontrol);
  case roughgrain::schlichting:
    return computesedbedroughnessgrainschlichting(sedcoeffdata, sedgrains, sedcontrol);
  case roughgrain::karim: return computesedbedroughnessgrainkarim(sedcoeffdata, sedgrains, sedcontrol);
  case roughgrain::wilcock: return computesedbedroughnessgrainwilcock(sedcoeffdata, sedgrains, sedcontrol);
  case roughgrain::unassigned:
  case roughgrain::none:
  case roughgrain::flow:
  case roughgrain::manning:
  case roughgrain::toffaleti: return;
  }
}

void computetotal(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                  const sedcontroltype& sedcontrol)
{
  using namespace sedhydromodule;
  // By now the grain coefficient and the bedform heights have to be up to date, since vanrijn sums
  // the heights and karim falls back on the grains where there are no dunes.
  switch (roughtotal::method(sedcontrol.roughtotalmethodid)) {
  case roughtotal::flow: return computesedhydrocellmanningtotalfromflow(sedcoeffdata.sedhydro, sedcontrol);
  case roughtotal::grain: return computesedhydrocellmanningtotalfromgrain(sedcoeffdata.sedhydro, sedcontrol);
  case roughtotal::brownlie: return computesedbedroughnesstotalbrownlie(sedcoeffdata, sedgrains, sedcontrol);
  case roughtotal::vanrijn: return computesedbedroughnesstotalvr(sedcoeffdata);
  case roughtotal::karim: return computesedbedroughnesstotalkarim(sedcoeffdata, sedgrains, sedcontrol);
  case roughtotal::einstein: return computesedbedroughnesstotaleistein(sedcoeffdata, sedcontrol);
  case roughtotal::engelund: return computesedbedroughnesstotalengelund(sedcoeffdata, sedcontrol);
  case roughtotal::wuwang: return computesedbedroughnesstotalwuwang(sedcoeffdata, sedgrains, sedcontrol);
  case roughtotal::unassigned:
  case roughtotal::manning: return;
  }
}

} // namespace

void setsedbedroughnessgeom2d(sedcoeffdatatype& sedcoeffdata)
{
  const gridgeomtype& gridgeom = sedcoeffdata.geom2d->gridgeom;
  bathymetry& bathy = sedcoeffdata.geom2d->bathygeom;
  const View1<const double> total = sedcoeffdata.sedhydro.cellmanningtotal;
  foreachactiveface(sedcoeffdata, [&](int k) {
    // A face whose right cell lies beyond numcellsint has no interior cell on that side and keeps
    // its value. Between two interior cells the face takes the mean: 0.02 and 0.04 give 0.03.
    const int left = gridgeom.facelcell(k), right = gridgeom.facercell(k);
    if (right <= sedcoeffdata.numcellsint)
      gridbathface::setbathfacemanningvalue(bathy.bathfaces(k), 0.5 * (total(left) + total(right)));
  });
  ++bathy.tablechanges; // or a flow whose levels stand still would never see it
}

// Caps both coefficients at cellmanningflow: a grain coefficient of 0.02 and a total of 0.05 under
// a flow coefficient of 0.03 become 0.02 and 0.03. computesedcoeffdatabedroughness doesn't call
// it, so a caller that wants the cap has to ask for it once the coefficients are computed.
void computesedbedroughnesslimit(sedcoeffdatatype& sedcoeffdata)
{
  sedhydrotype& sedhydro = sedcoeffdata.sedhydro;
  foreachactivecell(sedcoeffdata, [&](int j) {
    sedhydro.cellmanningskin(j) = std::min(sedhydro.cellmanningskin(j), sedhydro.cellmanningflow(j));
    sedhydro.cellmanningtotal(j) = std::min(sedhydro.cellmanningtotal(j), sedhydro.cellmanningflow(j));
  });
}

} // namespace sedcoeffdatabedroughnessmodule

void computesedcoeffdatabedroughness(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                     const sedcontroltype& sedcontrol)
{
  using namespace sedcoeffdatabedroughnessmodule;
  computeskin(sedcoeffdata, sedgrains, sedcontrol);
  if (sedcontrol.roughtransportmethodid == roughtransport::wilson)
    computesedbedroughnesstransportwilson(sedcoeffdata, sedgrains, sedcontrol);
  if (sedcontrol.roughtransportmethodid == roughtransport::wibergrubin)
    computesedbedroughnesstransportwiberg(sedcoeffdata, sedgrains, sedcontrol);
  // With another ripple method the array keeps the heights it had, and
  // computesedbedroughnesstotalvr still adds them.
  if (sedcontrol.roughripplemethodid == roughripple::vanrijn)
    computesedbedroughnessripplevr(sedcoeffdata, sedcontrol);
  if (sedcontrol.roughdunemethodid == roughdune::vanrijn)
    computesedbedroughnessdunevr(sedcoeffdata, sedcontrol);
  computetotal(sedcoeffdata, sedgrains, sedcontrol);

  // A total of 0 makes no friction slope, so a grain coefficient that follows the slope would hold it there.
  foreachactivecell(sedcoeffdata, [&](int j) {
    // The test below is a negation so that a value that isn't a number is caught along with 0 and
    // negative ones; a comparison with <= 0 would let it through.
    double& total = sedcoeffdata.sedhydro.cellmanningtotal(j);
    if (!(total > 0)) total = smoothestbed;
  });
  // After the floor, so that the faces average cell values above 0.
  if (sedcontrol.updatehydroroughness) setsedbedroughnessgeom2d(sedcoeffdata);
}

} // namespace surface::sedcoeffdatamodule
