// What the sediment's hydraulics hand out. Nothing here brings a value up to date.
#pragma once

#include "Common/src/Copies.h"
#include "Sediment/src/Coefficients/SedHydro.h"

#include <cmath>

namespace surface::sedhydromodule {

// The range of each Manning's n that the user has given, in s/m^(1/3) for both systems of units.
void printsedhydro(const sedhydrotype& sedhydro, const sedcontroltype& sedcontrol, bool issi);

// Copies for the internal cells, in the record's units or in SI. What lies behind them is left alone.
template <class T, auto values>
struct cellresult {
  // Factor from the record's units to SI. It counts only when issi is true; otherwise the values
  // are multiplied by 1.
  double tosi;
  void operator()(const sedhydrotype& sedhydro, View1<T> result, bool issi) const
  {
    // The template argument is a pointer to a member, so the array is picked at compile time. The
    // count is numcellsint and not the size of the array.
    copyresult<rounded::twice>(sedhydro.numcellsint, sedhydro.*values, result, issi ? tosi : 1);
  }
};
// These constants are called like functions, as in postprocesssedhydrocelldepth_r(sedhydro,
// result, issi). The ending _r fills floats and _d doubles from the same array of doubles. A depth
// of 10 ft comes out as about 3.048 with issi, and as 10 without.
inline constexpr cellresult<float, &sedhydrotype::celldepth> postprocesssedhydrocelldepth_r{metresperfoot};
inline constexpr cellresult<double, &sedhydrotype::celldepth> postprocesssedhydrocelldepth_d{metresperfoot};
inline constexpr cellresult<float, &sedhydrotype::cellhydrad> postprocesssedhydrocellhydrad_r{metresperfoot};
inline constexpr cellresult<double, &sedhydrotype::cellhydrad> postprocesssedhydrocellhydrad_d{metresperfoot};
inline constexpr cellresult<float, &sedhydrotype::cellvm> postprocesssedhydrocellvelocity_r{metresperfoot};
inline constexpr cellresult<double, &sedhydrotype::cellvm> postprocesssedhydrocellvelocity_d{metresperfoot};
inline constexpr cellresult<float, &sedhydrotype::cellvx> postprocesssedhydrocellvelocityx_r{metresperfoot};
inline constexpr cellresult<double, &sedhydrotype::cellvx> postprocesssedhydrocellvelocityx_d{metresperfoot};
inline constexpr cellresult<float, &sedhydrotype::cellvy> postprocesssedhydrocellvelocityy_r{metresperfoot};
inline constexpr cellresult<double, &sedhydrotype::cellvy> postprocesssedhydrocellvelocityy_d{metresperfoot};
inline constexpr cellresult<float, &sedhydrotype::cellbedsheartotal>
    postprocesssedhydrocellbedshearstresstotal_r{pascals};
inline constexpr cellresult<double, &sedhydrotype::cellbedsheartotal>
    postprocesssedhydrocellbedshearstresstotal_d{pascals};
inline constexpr cellresult<float, &sedhydrotype::cellbedshearskin>
    postprocesssedhydrocellbedshearstressskin_r{pascals};
inline constexpr cellresult<double, &sedhydrotype::cellbedshearskin>
    postprocesssedhydrocellbedshearstressskin_d{pascals};
// The setters in SedHydroManning store n multiplied by manningtofeet. With issi the factor here
// brings back s/m^(1/3); without it the caller gets the scaled n, not the number that was first
// given.
inline constexpr cellresult<float, &sedhydrotype::cellmanningtotal> copysedhydrocellmanningtotal_r{
    manningtometres};
inline constexpr cellresult<double, &sedhydrotype::cellmanningtotal> copysedhydrocellmanningtotal_d{
    manningtometres};
inline constexpr cellresult<float, &sedhydrotype::cellmanningskin> copysedhydrocellmanningskin_r{
    manningtometres};
inline constexpr cellresult<double, &sedhydrotype::cellmanningskin> copysedhydrocellmanningskin_d{
    manningtometres};
inline constexpr cellresult<float, &sedhydrotype::cellmanningbedform> copysedhydrocellmanningbedform_r{
    manningtometres};
inline constexpr cellresult<double, &sedhydrotype::cellmanningbedform> copysedhydrocellmanningbedform_d{
    manningtometres};

// Shear velocity is the root of shear over water density, worked out for each cell on request and
// not stored in the record. A shear of 0.08 over a density of 2 gives sqrt(0.04) = 0.2 ft/s, or
// about 0.061 m/s with issi.
template <class T, auto shear>
struct shearvelocity {
  void operator()(const sedhydrotype& sedhydro, View1<T> result, bool issi) const
  {
    // This stands in for an array: copyresult asks it for a value by cell number. The density must
    // be looked up through waterindex, because the water's properties need not be stored by cell.
    const auto velocity = [&](int j) {
      return std::sqrt((sedhydro.*shear)(j) / sedhydro.waterdensity(waterindex(sedhydro, j)));
    };
    // Shear and density go into the root in the record's units, so what comes out is a velocity
    // and takes the factor for lengths. Converting the shear with pascals beforehand would need
    // the density in SI as well.
    copyresult<rounded::afterproduct>(sedhydro.numcellsint, velocity, result, issi ? metresperfoot : 1);
  }
};
inline constexpr shearvelocity<float, &sedhydrotype::cellbedsheartotal>
    postprocesssedhydrocellbedshearvelocitytotal_r;
inline constexpr shearvelocity<double, &sedhydrotype::cellbedsheartotal>
    postprocesssedhydrocellbedshearvelocitytotal_d;
inline constexpr shearvelocity<float, &sedhydrotype::cellbedshearskin>
    postprocesssedhydrocellbedshearvelocityskin_r;
inline constexpr shearvelocity<double, &sedhydrotype::cellbedshearskin>
    postprocesssedhydrocellbedshearvelocityskin_d;

// Each sub-region goes to its position idx; the positions between the cells are left alone.
template <class T, auto values>
struct subcellresult {
  // Used as in cellresult: the factor to SI, which counts only when issi is true.
  double tosi;
  void operator()(const sedhydrotype& sedhydro, View1<T> result, bool issi) const
  {
    // The loop runs over the entries of idx and not over the result, so the result must reach the
    // largest position in idx. With idx holding 1, 2, 5, the third value goes to result(5), while
    // result(3) and result(4) keep what they had.
    for (int i = 1; i <= sedhydro.idx.size(); ++i)
      result(sedhydro.idx(i)) = converted<T, rounded::beforeproduct>((sedhydro.*values)(i), issi ? tosi : 1);
  }
};
inline constexpr subcellresult<float, &sedhydrotype::subcelldepth> postprocesssedhydrosubcelldepth_r{
    metresperfoot};
inline constexpr subcellresult<double, &sedhydrotype::subcelldepth> postprocesssedhydrosubcelldepth_d{
    metresperfoot};
inline constexpr subcellresult<float, &sedhydrotype::subcellvel> postprocesssedhydrosubcellvelocity_r{
    metresperfoot};
inline constexpr subcellresult<double, &sedhydrotype::subcellvel> postprocesssedhydrosubcellvelocity_d{
    metresperfoot};
inline constexpr subcellresult<float, &sedhydrotype::subcellsheartotal>
    postprocesssedhydrosubcellbedshearstresstotal_r{pascals};
inline constexpr subcellresult<double, &sedhydrotype::subcellsheartotal>
    postprocesssedhydrosubcellbedshearstresstotal_d{pascals};
inline constexpr subcellresult<float, &sedhydrotype::subcellshearskin>
    postprocesssedhydrosubcellbedshearstressskin_r{pascals};
inline constexpr subcellresult<double, &sedhydrotype::subcellshearskin>
    postprocesssedhydrosubcellbedshearstressskin_d{pascals};

// What a getter answers belongs to the record, or to the flow: it shows later changes, and takes new values.
template <auto values>
struct ofcell {
  // The reference leads to the element in the record's own units. Unlike the copies above, no
  // factor to SI is applied, so a caller who writes through it must write in those units too.
  auto& operator()(auto& sedhydro, int cell) const { return (sedhydro.*values)(cell); }
};
template <auto values>
struct ofwater {
  // The cell number is first turned into the water's own index. Where several cells map to one
  // entry, a value written for one of them changes it for the others as well.
  auto& operator()(auto& sedhydro, int cell) const { return (sedhydro.*values)(waterindex(sedhydro, cell)); }
};
template <auto values>
struct ofall {
  auto operator()(auto& sedhydro) const
  {
    // The view covers the full size of the array, which need not be numcellsint. It owns nothing,
    // so it must be fetched again once the array has been released or allocated anew.
    return View1((sedhydro.*values).data(), (sedhydro.*values).size());
  }
};
inline constexpr ofcell<&sedhydrotype::celldepth> getsedhydroavgdepthcell;
inline constexpr ofall<&sedhydrotype::celldepth> getsedhydroavgdepthall;
inline constexpr ofcell<&sedhydrotype::cellhydrad> getsedhydrohydraulicradiuscell;
inline constexpr ofall<&sedhydrotype::cellhydrad> getsedhydrohydraulicradiusall;
inline constexpr ofcell<&sedhydrotype::cellvm> getsedhydrodepthavgvelcell;
inline constexpr ofall<&sedhydrotype::cellvm> getsedhydrodepthavgvelall;
inline constexpr ofcell<&sedhydrotype::cellq> getsedhydrounitdischargecell;
inline constexpr ofall<&sedhydrotype::cellq> getsedhydrounitdischargeall;
inline constexpr ofcell<&sedhydrotype::cellbedsheartotal> getsedhydrobedshearsedcell;
inline constexpr ofall<&sedhydrotype::cellbedsheartotal> getsedhydrobedshearsedall;
inline constexpr ofcell<&sedhydrotype::cellbedshearskin> getsedhydrobedshearskincell;
inline constexpr ofall<&sedhydrotype::cellbedshearskin> getsedhydrobedshearskinall;
inline constexpr ofcell<&sedhydrotype::cellmanningtotal> getsedhydromanningsedcell;
inline constexpr ofall<&sedhydrotype::cellmanningtotal> getsedhydromanningsedall;
inline constexpr ofcell<&sedhydrotype::cellmanningskin> getsedhydromanningskincell;
inline constexpr ofall<&sedhydrotype::cellmanningskin> getsedhydromanningskinall;
inline constexpr ofcell<&sedhydrotype::cellmanningbedform> getsedhydromanningbedformcell;
inline constexpr ofall<&sedhydrotype::cellmanningbedform> getsedhydromanningbedformall;
inline constexpr ofwater<&sedhydrotype::waterdensity> getsedhydrowaterdensitycell;
// This view is numbered as the water's entries are, not by cell. To find the entry of a cell, use
// the getter for one cell, or waterindex.
inline constexpr ofall<&sedhydrotype::waterdensity> getsedhydrowaterdensityall;
inline constexpr ofwater<&sedhydrotype::waterkinvisc> getsedhydrowaterkinvisccell;
inline constexpr ofall<&sedhydrotype::waterkinvisc> getsedhydrowaterkinviscall;
inline constexpr ofwater<&sedhydrotype::watertemp> getsedhydrowatertempcell;
inline constexpr ofall<&sedhydrotype::watertemp> getsedhydrowatertempall;

} // namespace surface::sedhydromodule
