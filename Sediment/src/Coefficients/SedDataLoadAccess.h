// Single values of a load. What a getter answers belongs to the record: it shows later changes, and takes new
// values. Copies stand alone.
#pragma once

#include "Sediment/src/Coefficients/SedDataLoad.h"

namespace surface::seddataloadmodule {

using cellvalues = View2<double> seddataloadcelltype::*;
using coefficients = Array2<double> seddataloadtype::*;

// Of a cell record: one value, the classes of a sub-region, a class in all sub-regions, or all.
template <cellvalues values>
struct element {
  // The caller names the sub-region before the class, the reverse of how the tables are indexed.
  // The reference is writable even from a const cell record, because the record holds views and
  // not the values.
  double& operator()(const seddataloadcelltype& cell, int subregion, int grain) const
  {
    // Called with sub-region 2 and class 3, this reads entry (3, 2).
    return (cell.*values)(grain, subregion);
  }
};
template <cellvalues values>
struct ofsubregion {
  auto operator()(const seddataloadcelltype& cell, int subregion) const
  {
    return (cell.*values).column(subregion);
  }
};
template <cellvalues values>
struct ofgrain {
  auto operator()(const seddataloadcelltype& cell, int grain) const { return (cell.*values).row(grain); }
};
template <cellvalues values>
struct whole {
  // Copies the view and not the numbers, so writing through the result changes the load.
  auto operator()(const seddataloadcelltype& cell) const { return cell.*values; }
};

// What a getter gives for one cell of the load record.
template <class Getter>
struct incell {
  // With decltype(auto) an element's reference is passed on as a reference; plain auto would
  // return a detached number, and setincell would then write to a temporary.
  decltype(auto) operator()(const seddataloadtype& seddataload, int cell, auto... indices) const
  {
    // The cell record is a temporary, but its views refer to the load's arrays, so the answer
    // outlives it. It lasts until those arrays are allocated anew or released.
    return Getter()(seddataload.cells(cell), indices...);
  }
};

// In this and the groups below, the names with loadcell take a cell record, and the others take
// the load with a cell number in front of the same indices.
inline constexpr element<&seddataloadcelltype::erospot> getseddataloadcellerospotsubregiongrain;
inline constexpr ofsubregion<&seddataloadcelltype::erospot> getseddataloadcellerospotsubregion;
inline constexpr ofgrain<&seddataloadcelltype::erospot> getseddataloadcellerospotgrain;
// For cell 7, sub-region 2 and class 3 the call is (load, 7, 2, 3).
inline constexpr incell<element<&seddataloadcelltype::erospot>> getseddataloaderospotcellsubregiongrain;
inline constexpr incell<ofsubregion<&seddataloadcelltype::erospot>> getseddataloaderospotcellsubregion;
inline constexpr incell<ofgrain<&seddataloadcelltype::erospot>> getseddataloaderospotcellgrain;

inline constexpr element<&seddataloadcelltype::erospotwet> getseddataloadcellerospotwetsubregiongrain;
inline constexpr ofsubregion<&seddataloadcelltype::erospotwet> getseddataloadcellerospotwetsubregion;
inline constexpr ofgrain<&seddataloadcelltype::erospotwet> getseddataloadcellerospotwetgrain;
inline constexpr incell<element<&seddataloadcelltype::erospotwet>> getseddataloaderospotwetcellsubregiongrain;
inline constexpr incell<ofsubregion<&seddataloadcelltype::erospotwet>> getseddataloaderospotwetcellsubregion;
inline constexpr incell<ofgrain<&seddataloadcelltype::erospotwet>> getseddataloaderospotwetcellgrain;

inline constexpr element<&seddataloadcelltype::erospotdry> getseddataloadcellerospotdrysubregiongrain;
inline constexpr ofsubregion<&seddataloadcelltype::erospotdry> getseddataloadcellerospotdrysubregion;
inline constexpr ofgrain<&seddataloadcelltype::erospotdry> getseddataloadcellerospotdrygrain;
inline constexpr incell<element<&seddataloadcelltype::erospotdry>> getseddataloaderospotdrycellsubregiongrain;
inline constexpr incell<ofsubregion<&seddataloadcelltype::erospotdry>> getseddataloaderospotdrycellsubregion;
inline constexpr incell<ofgrain<&seddataloadcelltype::erospotdry>> getseddataloaderospotdrycellgrain;

// Rates already include the class's share of the bed, unlike the potentials above, so the two are
// not interchangeable.
inline constexpr element<&seddataloadcelltype::erosrate> getseddataloadcellerosratesubregiongrain;
inline constexpr ofsubregion<&seddataloadcelltype::erosrate> getseddataloadcellerosratesubregion;
inline constexpr ofgrain<&seddataloadcelltype::erosrate> getseddataloadcellerosrategrain;
inline constexpr incell<element<&seddataloadcelltype::erosrate>> getseddataloaderosratecellsubregiongrain;
inline constexpr incell<ofsubregion<&seddataloadcelltype::erosrate>> getseddataloaderosratecellsubregion;
inline constexpr incell<ofgrain<&seddataloadcelltype::erosrate>> getseddataloaderosratecellgrain;

inline constexpr element<&seddataloadcelltype::erosratedry> getseddataloadcellerosratedrysubregiongrain;
inline constexpr ofsubregion<&seddataloadcelltype::erosratedry> getseddataloadcellerosratedrysubregion;
inline constexpr ofgrain<&seddataloadcelltype::erosratedry> getseddataloadcellerosratedrygrain;
inline constexpr incell<element<&seddataloadcelltype::erosratedry>>
    getseddataloaderosratedrycellsubregiongrain;
inline constexpr incell<ofsubregion<&seddataloadcelltype::erosratedry>>
    getseddataloaderosratedrycellsubregion;
inline constexpr incell<ofgrain<&seddataloadcelltype::erosratedry>> getseddataloaderosratedrycellgrain;

// The rate is stored apart from the coefficient and the concentration it comes from, so a new
// value in depocoeff doesn't alter it.
inline constexpr element<&seddataloadcelltype::deporate> getseddataloadcelldeporatesubregiongrain;
inline constexpr ofsubregion<&seddataloadcelltype::deporate> getseddataloadcelldeporatesubregion;
inline constexpr ofgrain<&seddataloadcelltype::deporate> getseddataloadcelldeporategrain;
inline constexpr incell<element<&seddataloadcelltype::deporate>> getseddataloaddeporatecellsubregiongrain;
inline constexpr incell<ofsubregion<&seddataloadcelltype::deporate>> getseddataloaddeporatecellsubregion;
inline constexpr incell<ofgrain<&seddataloadcelltype::deporate>> getseddataloaddeporatecellgrain;

// No getter in this group gives one class across the sub-regions; its values have to be asked for
// one by one.
inline constexpr element<&seddataloadcelltype::tranpotwet> getseddataloadcelltranpotwetsubregiongrain;
inline constexpr ofsubregion<&seddataloadcelltype::tranpotwet> getseddataloadcelltranpotwetsubregion;
inline constexpr incell<element<&seddataloadcelltype::tranpotwet>> getseddataloadtranpotwetcellsubregiongrain;
inline constexpr incell<ofsubregion<&seddataloadcelltype::tranpotwet>> getseddataloadtranpotwetcellsubregion;

inline constexpr incell<element<&seddataloadcelltype::depocoeff>> getseddataloaddepocoeffcellsubregiongrain;
inline constexpr incell<ofsubregion<&seddataloadcelltype::depocoeff>> getseddataloaddepocoeffcellsubregion;
inline constexpr incell<ofgrain<&seddataloadcelltype::depocoeff>> getseddataloaddepocoeffcellgrain;
inline constexpr incell<whole<&seddataloadcelltype::depocoeff>> getseddataloaddepocoeffcell;

// Coefficients by cell and class: one, those of a cell, or all.
template <coefficients values>
struct coefficient {
  // The load's type is deduced, so one getter serves both a load that may be written and a const
  // one. Indices are cell first, then class, as in storage; for the adaptation the cell must be
  // internal and the table present.
  auto& operator()(auto& seddataload, int cell, int grain) const
  {
    return (seddataload.*values)(cell, grain);
  }
};
template <coefficients values>
struct coefficientsofcell {
  // The classes of one cell; row is taken since cells are the first index here, unlike in the
  // tables of a cell record.
  auto operator()(auto& seddataload, int cell) const { return (seddataload.*values).row(cell); }
};
template <coefficients values>
struct allcoefficients {
  auto operator()(auto& seddataload) const { return (seddataload.*values).view(); }
};

// This getter and the next need a load that was allocated with isadapt; without it the table has
// no rows.
inline constexpr coefficient<&seddataloadtype::celladaptcoeff> getseddataloadadaptcoeffcellgrain;
inline constexpr coefficientsofcell<&seddataloadtype::celladaptcoeff> getseddataloadadaptcoeffcell;
inline constexpr coefficient<&seddataloadtype::celladvcoeff> getseddataloadadvcoeffcellgrain;
inline constexpr coefficientsofcell<&seddataloadtype::celladvcoeff> getseddataloadadvcoeffcell;
inline constexpr allcoefficients<&seddataloadtype::celladvcoeff> getseddataloadadvcoeffall;
inline constexpr coefficient<&seddataloadtype::celldepocoeffwet> getseddataloaddepocoeffwetcellgrain;
inline constexpr coefficientsofcell<&seddataloadtype::celldepocoeffwet> getseddataloaddepocoeffwetcell;
inline constexpr allcoefficients<&seddataloadtype::celldepocoeffwet> getseddataloaddepocoeffwetall;

// Wraps a getter, given as a reference to one of the constants above, and detaches its answer from
// the load. The arguments are those of the getter.
template <const auto& getter>
struct copyof {
  // The getter's answer chooses the overload: a number, a slice or a table becomes a double, an
  // Array1 or an Array2 that the caller owns.
  auto operator()(const auto& record, auto... indices) const { return copy(getter(record, indices...)); }

private:
  static double copy(double value) { return value; }
  // Entries are copied one at a time by index, since neighbours in a slice needn't be neighbours
  // in memory: a table can keep only its rows or its columns together.
  static Array1<double> copy(TableColumn<const double> values)
  {
    Array1<double> result(values.size());
    for (int i = 1; i <= values.size(); ++i) result(i) = values(i);
    return result;
  }
  static Array2<double> copy(View2<const double> values)
  {
    Array2<double> result(values.rows(), values.columns());
    // Copies the storage as one run, which requires the view to be without gaps and in the same
    // order as the result. The cast comes before the product, so that 50000 rows by 50000 columns
    // give 2500000000 and don't overflow a 32-bit int.
    std::copy_n(values.data(), std::ptrdiff_t(values.rows()) * values.columns(), result.data());
    return result;
  }
};

inline constexpr copyof<getseddataloadcellerospotwetsubregiongrain>
    copyseddataloadcellerospotwetsubregiongrain;
inline constexpr copyof<getseddataloaderospotwetcellsubregiongrain>
    copyseddataloaderospotwetcellsubregiongrain;
inline constexpr copyof<getseddataloaderospotwetcellsubregion> copyseddataloaderospotwetcellsubregion;
inline constexpr copyof<getseddataloaderospotwetcellgrain> copyseddataloaderospotwetcellgrain;
inline constexpr copyof<getseddataloadcellerospotdrysubregiongrain>
    copyseddataloadcellerospotdrysubregiongrain;
inline constexpr copyof<getseddataloaderospotdrycellsubregiongrain>
    copyseddataloaderospotdrycellsubregiongrain;
inline constexpr copyof<getseddataloaderospotdrycellsubregion> copyseddataloaderospotdrycellsubregion;
inline constexpr copyof<getseddataloadcellerosratesubregiongrain> copyseddataloadcellerosratesubregiongrain;
inline constexpr copyof<getseddataloaderosratecellsubregiongrain> copyseddataloaderosratecellsubregiongrain;
inline constexpr copyof<getseddataloaderosratecellsubregion> copyseddataloaderosratecellsubregion;
inline constexpr copyof<getseddataloadcelldeporatesubregiongrain> copyseddataloadcelldeporatesubregiongrain;
inline constexpr copyof<getseddataloaddeporatecellsubregiongrain> copyseddataloaddeporatecellsubregiongrain;
inline constexpr copyof<getseddataloaddeporatecellsubregion> copyseddataloaddeporatecellsubregion;
inline constexpr copyof<getseddataloadcelltranpotwetsubregiongrain>
    copyseddataloadcelltranpotwetsubregiongrain;
inline constexpr copyof<getseddataloadtranpotwetcellsubregiongrain>
    copyseddataloadtranpotwetcellsubregiongrain;
inline constexpr copyof<getseddataloadtranpotwetcellsubregion> copyseddataloadtranpotwetcellsubregion;
inline constexpr copyof<getseddataloadadaptcoeffcellgrain> copyseddataloadadaptcoeffcellgrain;
inline constexpr copyof<getseddataloadadaptcoeffcell> copyseddataloadadaptcoeffcell;
inline constexpr copyof<getseddataloadadvcoeffcellgrain> copyseddataloadadvcoeffcellgrain;
inline constexpr copyof<getseddataloadadvcoeffcell> copyseddataloadadvcoeffcell;
// Allocates a full table of cells by classes at each call, so it is costly inside a loop over
// cells.
inline constexpr copyof<getseddataloadadvcoeffall> copyseddataloadadvcoeffall;
inline constexpr copyof<getseddataloaddepocoeffwetcellgrain> copyseddataloaddepocoeffwetcellgrain;
inline constexpr copyof<getseddataloaddepocoeffwetall> copyseddataloaddepocoeffwetall;

// Gives one value to all that the getter names in a cell. The potential of the whole doesn't follow.
template <class Getter>
struct setincell {
  // The value comes before the cell, unlike in the getters: (load, 0.5, 7, 2, 3) sets sub-region
  // 2, class 3 of cell 7.
  void operator()(seddataloadtype& seddataload, double value, int cell, auto... indices) const
  {
    // A reference to an element binds here as it is, and a view returned by value is kept alive to
    // the end of the function; both lead to the load's storage.
    auto&& target = Getter()(seddataload.cells(cell), indices...);
    // A double has no fill, so the compiler picks plain assignment for an element and fill for a
    // slice or table.
    if constexpr (requires { target.fill(value); })
      target.fill(value);
    else
      target = value;
  }
};

inline constexpr setincell<element<&seddataloadcelltype::erospotwet>>
    setseddataloaderospotwetcellsubregiongrain;
inline constexpr setincell<ofsubregion<&seddataloadcelltype::erospotwet>>
    setseddataloaderospotwetcellsubregion;
inline constexpr setincell<whole<&seddataloadcelltype::erospotwet>> setseddataloaderospotwetcell;
inline constexpr setincell<element<&seddataloadcelltype::erospotdry>>
    setseddataloaderospotdrycellsubregiongrain;
inline constexpr setincell<ofsubregion<&seddataloadcelltype::erospotdry>>
    setseddataloaderospotdrycellsubregion;
inline constexpr setincell<ofgrain<&seddataloadcelltype::erospotdry>> setseddataloaderospotdrycellgrain;
inline constexpr setincell<whole<&seddataloadcelltype::erospotdry>> setseddataloaderospotdrycell;

// Takes one value for all cells, or an array with a value for each; for one class, or for all. A record
// without adaptation ignores those of the adaptation.
template <coefficients values, class Given>
struct setofgrain {
  void operator()(seddataloadtype& seddataload, Given given, int grain) const
  {
    // The table's row count sets the range: all cells, boundary ones included, for the advection,
    // internal ones for the adaptation, none where that is absent. An array needs at least as many
    // entries.
    for (int j = 1; j <= (seddataload.*values).rows(); ++j)
      if constexpr (std::is_same_v<Given, double>)
        (seddataload.*values)(j, grain) = given;
      else
        (seddataload.*values)(j, grain) = given(j);
  }
};
template <coefficients values, class Given>
struct setofall {
  void operator()(seddataloadtype& seddataload, Given given) const
  {
    // An array holds one value per cell, not per class, so after this call all classes of a cell
    // share a coefficient.
    for (int g = 1; g <= seddataload.numgrains; ++g) setofgrain<values, Given>()(seddataload, given, g);
  }
};

inline constexpr setofall<&seddataloadtype::celladaptcoeff, double> setseddataloadadaptcoeffconst;
// Takes no class number: entry j goes to each class of cell j.
inline constexpr setofall<&seddataloadtype::celladaptcoeff, View1<const double>>
    setseddataloadadaptcoeffgrain;
inline constexpr setofgrain<&seddataloadtype::celladaptcoeff, double> setseddataloadadaptcoeffgrainconst;
inline constexpr setofgrain<&seddataloadtype::celladaptcoeff, View1<const double>>
    setseddataloadadaptcoeffcellgrain;
inline constexpr setofall<&seddataloadtype::celladvcoeff, double> setseddataloadadvcoeffconst;
// The array must reach the boundary cells, numcells entries in all.
inline constexpr setofall<&seddataloadtype::celladvcoeff, View1<const double>> setseddataloadadvcoeffgrain;
inline constexpr setofgrain<&seddataloadtype::celladvcoeff, double> setseddataloadadvcoeffgrainconst;
inline constexpr setofgrain<&seddataloadtype::celladvcoeff, View1<const double>>
    setseddataloadadvcoeffcellgrain;

} // namespace surface::seddataloadmodule
