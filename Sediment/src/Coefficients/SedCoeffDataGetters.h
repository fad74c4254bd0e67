// Single coefficients, as the last update left them. What a getter answers belongs to the record: it shows
// later changes, and takes new values. An index outside its array stops the process, in every build.
#pragma once

#include "Sediment/src/Coefficients/SedCoeffData.h"

namespace surface::sedcoeffdatamodule {

// Answers the index, if it lies from 1 to the bound.
int inbounds(std::string_view array, int subscript, int index, int bound);

// How the getters reach into one array, whose name is for the message.
struct namedarray {
  std::string_view name;

  // The answer is a reference, so assigning to it changes the array itself. The index is checked
  // before the array is touched.
  auto& element(auto&& values, int i) const { return values(inbounds(name, 1, i, values.size())); }
  auto& element(auto&& values, int i, int j) const
  {
    // The column is checked before the row. If both are wrong, the message names subscript 2.
    return column(values, j)(inbounds(name, 1, i, values.rows()));
  }
  // Rows and columns come back as views by value, since the view is a fresh object with no lasting
  // home to refer to.
  auto row(auto&& values, int i) const { return values.row(inbounds(name, 1, i, values.rows())); }
  auto column(auto&& values, int j) const { return values.column(inbounds(name, 2, j, values.columns())); }
};

// The array is chosen by a member pointer at compile time. No index is taken, so there is nothing
// to check and no name to carry.
template <auto values>
struct wholearray {
  auto operator()(auto& sedcoeffdata) const { return (sedcoeffdata.*values).view(); }
};
// Of an array in either record, with its subscripts in their order.
template <auto values>
struct elementof : namedarray {
  // The number of indices picks the overload of element: one for a list, two for a table.
  auto& operator()(auto&& record, auto... indices) const { return element(record.*values, indices...); }
};
template <auto values>
struct rowof : namedarray {
  // Fixes the first subscript and leaves the second free.
  auto operator()(auto&& record, int i) const { return row(record.*values, i); }
};
template <auto values>
struct columnof : namedarray {
  // Fixes the second subscript, so a bad index is reported as subscript 2.
  auto operator()(auto&& record, int j) const { return column(record.*values, j); }
};

// Of an array by class and water, or by class and cell: the classes of a cell, or one of them.
template <auto values, bool isbywater>
struct classesof : namedarray {
  // For an array by water, the cell is turned into its water index first, and the check falls on
  // the result. If cell 7 maps to water 1, column 1 is answered, and an error would show the water
  // index rather than the cell.
  auto operator()(auto& sedcoeffdata, int cell) const
  {
    return column(sedcoeffdata.*values, isbywater ? waterindex(sedcoeffdata.sedhydro, cell) : cell);
  }
};
// Callers give the cell and then the class, the reverse of the order in storage. The base class
// finds the cell's column, and the class is then checked within it.
template <auto values, bool isbywater>
struct classof : classesof<values, isbywater> {
  auto& operator()(auto& sedcoeffdata, int cell, int grain) const
  {
    // The base depends on the template arguments, so element is found only through this.
    return this->element(classesof<values, isbywater>::operator()(sedcoeffdata, cell), grain);
  }
};

// The name in braces reaches the field of namedarray through the base classes, which works because
// these types are aggregates. Giving one of them a constructor would break these definitions.
inline constexpr classof<&sedcoeffdatatype::fallvelgrain, true> getsedcoeffdatafallvelgraincellgrain{
    "fallvelgrain"};
inline constexpr classesof<&sedcoeffdatatype::fallvelgrain, true> getsedcoeffdatafallvelgraincell{
    "fallvelgrain"};
inline constexpr wholearray<&sedcoeffdatatype::fallvelgrain> getsedcoeffdatafallvelgrainall;
// This array is stored by cell, unlike fallvelgrain, which is stored by water. The flag must match
// the array: a wrong one may still land within bounds and answer another column without a message.
inline constexpr classof<&sedcoeffdatatype::fallvel, false> getsedcoeffdatafallvelcellgrain{"fallvel"};
inline constexpr classesof<&sedcoeffdatatype::fallvel, false> getsedcoeffdatafallvelcell{"fallvel"};
inline constexpr wholearray<&sedcoeffdatatype::fallvel> getsedcoeffdatafallvelall;
inline constexpr classof<&sedcoeffdatatype::dstar, true> getsedcoeffdatadstarcellgrain{"dstar"};
inline constexpr classesof<&sedcoeffdatatype::dstar, true> getsedcoeffdatadstarcell{"dstar"};
// One class over all waters. The second subscript of the view is a water index, not a cell.
inline constexpr rowof<&sedcoeffdatatype::dstar> getsedcoeffdatadstargrain{"dstar"};
inline constexpr classof<&sedcoeffdatatype::taucr, true> getsedcoeffdatacritshearcellgrain{"taucr"};
inline constexpr classesof<&sedcoeffdatatype::taucr, true> getsedcoeffdatacritshearcell{"taucr"};
inline constexpr classof<&sedcoeffdatatype::thetacr, true> getsedcoeffdatacritshieldscellgrain{"thetacr"};
inline constexpr classesof<&sedcoeffdatatype::thetacr, true> getsedcoeffdatacritshieldscell{"thetacr"};
// A list with one value for each cell, so the single index is the cell.
inline constexpr elementof<&sedcoeffdatatype::komega> getsedcoeffdatastreampowererodcoeffcell{"komega"};
inline constexpr wholearray<&sedcoeffdatatype::komega> getsedcoeffdatastreampowererodcoeffall;
inline constexpr elementof<&sedcoeffdatatype::keff> getsedcoeffdataefferodcoeffcell{"keff"};
inline constexpr wholearray<&sedcoeffdatatype::keff> getsedcoeffdataefferodcoeffall;
inline constexpr elementof<&sedcoeffdatatype::kss> getsedcoeffdatasheetsplasherodcoeffcell{"kss"};
inline constexpr wholearray<&sedcoeffdatatype::kss> getsedcoeffdatasheetsplasherodcoeffall;
// Here the cell is the first subscript and the class the second, the other way round from the
// arrays by class above. That is why the getter for a whole cell takes a row.
inline constexpr elementof<&sedcoeffdatatype::cellfracsus> getsedcoeffdatafracsuscellgrain{"cellfracsus"};
inline constexpr rowof<&sedcoeffdatatype::cellfracsus> getsedcoeffdatafracsuscell{"cellfracsus"};
inline constexpr wholearray<&sedcoeffdatatype::cellfracsus> getsedcoeffdatafracsusall;

// Those of a cell record, and the same for a cell of the region.
template <auto values>
struct subregionsof {
  // Answers the member by value, so the result doesn't refer to the cell record that was passed
  // in.
  auto operator()(const sedcoeffdatacelltype& sedcoeffdatacell) const { return sedcoeffdatacell.*values; }
};
// Wraps a getter for a cell record so that it starts from the region. The getter is a template
// argument by reference, so it must be a constant with static storage that is declared before its
// wrapper.
template <const auto& getter>
struct forcell {
  // The return type must stay decltype(auto): it passes on a reference from the getters of single
  // elements and a view from the others. Plain auto would turn the reference into a copy, and
  // writes through it would be lost.
  decltype(auto) operator()(const sedcoeffdatatype& sedcoeffdata, int cell, auto... indices) const
  {
    // Only interior cells are accepted. The cell is checked first, and the remaining indices are
    // checked by the inner getter against that cell's own arrays.
    return getter(sedcoeffdata.cells(inbounds("cells", 1, cell, sedcoeffdata.numcellsint)), indices...);
  }
};

inline constexpr elementof<&sedcoeffdatacelltype::d50> getsedcoeffdatacelld50subregion{"d50"};
inline constexpr subregionsof<&sedcoeffdatacelltype::d50> getsedcoeffdatacelld50;
// Asked for cell 7 and subregion 2, it checks 7 against the interior cells, then 2 against the
// size of that cell's list.
inline constexpr forcell<getsedcoeffdatacelld50subregion> getsedcoeffdatad50cellsubregion;
inline constexpr forcell<getsedcoeffdatacelld50> getsedcoeffdatad50cell;

inline constexpr elementof<&sedcoeffdatacelltype::d90> getsedcoeffdatacelld90subregion{"d90"};
inline constexpr subregionsof<&sedcoeffdatacelltype::d90> getsedcoeffdatacelld90;
inline constexpr forcell<getsedcoeffdatacelld90subregion> getsedcoeffdatad90cellsubregion;
inline constexpr forcell<getsedcoeffdatacelld90> getsedcoeffdatad90cell;

// Tables in a cell record have the subregion as first subscript and the grain class as second.
inline constexpr elementof<&sedcoeffdatacelltype::fachidexp> getsedcoeffdatacellhidexpsubregiongrain{
    "fachidexp"};
inline constexpr rowof<&sedcoeffdatacelltype::fachidexp> getsedcoeffdatacellfachidexpsubregion{"fachidexp"};
inline constexpr columnof<&sedcoeffdatacelltype::fachidexp> getsedcoeffdatacellfachidexpgrain{"fachidexp"};
inline constexpr forcell<getsedcoeffdatacellhidexpsubregiongrain> getsedcoeffdatafachidexpcellsubregiongrain;
inline constexpr forcell<getsedcoeffdatacellfachidexpsubregion> getsedcoeffdatafachidexpcellsubregion;
// The indices are the cell and the class; the answer runs over the cell's subregions.
inline constexpr forcell<getsedcoeffdatacellfachidexpgrain> getsedcoeffdatafachidexpcellgrain;

inline constexpr elementof<&sedcoeffdatacelltype::critshearcor> getsedcoeffdatacellcritshearcorsubregiongrain{
    "critshearcor"};
inline constexpr rowof<&sedcoeffdatacelltype::critshearcor> getsedcoeffdatacellcritshearcorsubregion{
    "critshearcor"};
inline constexpr columnof<&sedcoeffdatacelltype::critshearcor> getsedcoeffdatacellcritshearcorgrain{
    "critshearcor"};
// Indices go cell, subregion, class. The first picks the record and the other two keep their order
// in storage.
inline constexpr forcell<getsedcoeffdatacellcritshearcorsubregiongrain>
    getsedcoeffdatacritshearcorcellsubregiongrain;
inline constexpr forcell<getsedcoeffdatacellcritshearcorsubregion> getsedcoeffdatacritshearcorcellsubregion;
inline constexpr forcell<getsedcoeffdatacellcritshearcorgrain> getsedcoeffdatacritshearcorcellgrain;

inline constexpr elementof<&sedcoeffdatacelltype::critshieldscor>
    getsedcoeffdatacellcritshieldscorsubregiongrain{"critshieldscor"};
inline constexpr rowof<&sedcoeffdatacelltype::critshieldscor> getsedcoeffdatacellcritshieldscorsubregion{
    "critshieldscor"};
inline constexpr columnof<&sedcoeffdatacelltype::critshieldscor> getsedcoeffdatacellcritshieldscorgrain{
    "critshieldscor"};
inline constexpr forcell<getsedcoeffdatacellcritshieldscorsubregiongrain>
    getsedcoeffdatacritshieldscorcellsubregiongrain;
// Takes a cell and a subregion and answers one value for each class.
inline constexpr forcell<getsedcoeffdatacellcritshieldscorsubregion>
    getsedcoeffdatacritshieldscorcellsubregion;
inline constexpr forcell<getsedcoeffdatacellcritshieldscorgrain> getsedcoeffdatacritshieldscorcellgrain;

inline constexpr elementof<&sedcoeffdatacelltype::critcurvelcor>
    getsedcoeffdatacellcritcurvelcorsubregiongrain{"critcurvelcor"};
inline constexpr rowof<&sedcoeffdatacelltype::critcurvelcor> getsedcoeffdatacellcritcurvelcorsubregion{
    "critcurvelcor"};
inline constexpr columnof<&sedcoeffdatacelltype::critcurvelcor> getsedcoeffdatacellcritcurvelcorgrain{
    "critcurvelcor"};
inline constexpr forcell<getsedcoeffdatacellcritcurvelcorsubregiongrain>
    getsedcoeffdatacritcurvelcorcellsubregiongrain;
inline constexpr forcell<getsedcoeffdatacellcritcurvelcorsubregion> getsedcoeffdatacritcurvelcorcellsubregion;
// The second index is the class here but the subregion in the getter above. Both are plain
// integers, so swapping the two getters still compiles.
inline constexpr forcell<getsedcoeffdatacellcritcurvelcorgrain> getsedcoeffdatacritcurvelcorcellgrain;

} // namespace surface::sedcoeffdatamodule
