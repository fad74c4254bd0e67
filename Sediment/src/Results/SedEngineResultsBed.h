// Results by cell: what the bed is made of, and which grains the flow can move.
#pragma once

#include "Sediment/src/Results/SedEngineResults.h"

namespace surface::sedenginemodule {

// Means over a cell's plan area, wet or dry. Dry densities are in kg/m3 or lb/ft3.
template <class T>
struct bedresults {
  // Of the active layer. The table is (cell, class), for as many classes as it has columns.
  static void fractions(const sedenginetype& sedengine, View2<T> result);
  static void fraction(const sedenginetype& sedengine, View1<T> result, int grain);
  static void fractionat(const sedenginetype& sedengine, T& result, int cell, int grain);
  static void activedensity(const sedenginetype& sedengine, View1<T> result, unitflag issi);
  static void activeporosity(const sedenginetype& sedengine, View1<T> result);
  static void activethickness(const sedenginetype& sedengine, View1<T> result); // ft

  // Of what bed and water exchange. The density is a plain mean of the classes.
  static void exchangedensity(const sedenginetype& sedengine, View1<T> result, unitflag issi);
  static void exchangeporosity(sedenginetype& sedengine, const sedgrainstype& sedgrains, View1<T> result);
  // Of what settled in the last step; a dry cell shows its active layer.
  static void depositdensity(sedenginetype& sedengine, View1<T> result, unitflag issi,
                             const sedcontroltype& sedcontrol);
  static void depositporosity(sedenginetype& sedengine, View1<T> result);

  // The diameter that iper per cent of the active layer are finer than, mm. Boundary cells get 0, as far as
  // the result has room.
  static void percentile(const sedenginetype& sedengine, View1<T> result, int iper);
  // An entry for each sub-region that the cells may have; the vacant ones get the lowest double, or minus
  // infinity. In double precision a result of another length ends the process.
  static void subcellpercentile(const sedenginetype& sedengine, View1<T> result, int iper);
};

inline constexpr auto& postprocesssedenginecellactivefractions_d = bedresults<double>::fractions;
inline constexpr auto& postprocesssedenginecellactivefractions_r = bedresults<float>::fractions;
inline constexpr auto& postprocesssedenginecellactivefractionsgrain_d = bedresults<double>::fraction;
inline constexpr auto& postprocesssedenginecellactivefractionsgrain_r = bedresults<float>::fraction;
inline constexpr auto& postprocesssedenginecellactivefractionscellgrain_d = bedresults<double>::fractionat;
inline constexpr auto& postprocesssedenginecellactivefractionscellgrain_r = bedresults<float>::fractionat;
inline constexpr inunits postprocesssedenginecelldrydensityactive_d{bedresults<double>::activedensity};
inline constexpr inunits postprocesssedenginecelldrydensityactive_r{bedresults<float>::activedensity};
inline constexpr auto& postprocesssedenginecellporosityactive_d = bedresults<double>::activeporosity;
inline constexpr auto& postprocesssedenginecellporosityactive_r = bedresults<float>::activeporosity;
inline constexpr auto& postprocesssedenginecellthicknessactive_d = bedresults<double>::activethickness;
inline constexpr auto& postprocesssedenginecellthicknessactive_r = bedresults<float>::activethickness;

inline constexpr inunits postprocesssedenginecelldrydensityexchange_d{bedresults<double>::exchangedensity};
inline constexpr inunits postprocesssedenginecelldrydensityexchange_r{bedresults<float>::exchangedensity};
inline constexpr auto& postprocesssedenginecellporosityexchange_d = bedresults<double>::exchangeporosity;
inline constexpr auto& postprocesssedenginecellporosityexchange_r = bedresults<float>::exchangeporosity;
inline constexpr inunits postprocesssedenginecelldrydensitydeposition_d{bedresults<double>::depositdensity};
inline constexpr inunits postprocesssedenginecelldrydensitydeposition_r{bedresults<float>::depositdensity};
inline constexpr auto& postprocesssedenginecellporositydeposition_d = bedresults<double>::depositporosity;
inline constexpr auto& postprocesssedenginecellporositydeposition_r = bedresults<float>::depositporosity;

inline constexpr auto& postprocesssedengineactivelayercellaveragedper_d = bedresults<double>::percentile;
inline constexpr auto& postprocesssedengineactivelayercellaveragedper_r = bedresults<float>::percentile;
inline constexpr auto& postprocesssedengineactivelayersubcellaveragedper_d =
    bedresults<double>::subcellpercentile;
inline constexpr auto& postprocesssedengineactivelayersubcellaveragedper_r =
    bedresults<float>::subcellpercentile;

// The largest grain of the default density that the total shear moves, mm.
void postprocesssedenginecompetence_r(const sedenginetype& sedengine, const sedcontroltype& sedcontrol,
                                      View1<float> cellsedcomp);

} // namespace surface::sedenginemodule
