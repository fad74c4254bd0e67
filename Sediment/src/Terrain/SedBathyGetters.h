// Single values of the bed. What a getter answers belongs to the record: it shows later changes and takes new
// values. A name ends with the indices that it takes, and none brings anything up to date.
#pragma once

#include "Sediment/src/Terrain/SedBathy.h"

namespace surface::sedbathymodule {

// The shape of the array and the number of indices select the overload. The view is passed by
// value but still refers to the record's storage, so writing to the answer changes the record.
inline View1<double> pick(View1<double> values) { return values; }
inline double& pick(View1<double> values, int i) { return values(i); }
// A column holds all grain classes of one sub-region.
inline View1<double> pick(View2<double> values, int subregion) { return values.column(subregion); }
// Callers name the sub-region first, but the array is stored with the class first: indices 2 and 3
// read values(3, 2).
inline double& pick(View2<double> values, int subregion, int grain) { return values(grain, subregion); }

// The field is fixed at compile time and the remaining indices go on to pick. With decltype(auto)
// a reference stays a reference; plain auto would answer a copy, and assigning to it would be
// lost.
template <auto field, class... Index>
decltype(auto) ofrecord(const sedbathycelltype& sedbathycell, Index... place)
{
  return pick(sedbathycell.*field, place...);
}
// The record is const here, yet the answer can be written to, because a cell's views refer to
// storage that stays writable.
template <auto field, class... Index>
decltype(auto) ofcell(const sedbathytype& sedbathy, int cell, Index... place)
{
  return pick(sedbathy.cells(cell).*field, place...);
}
// Unlike ofcell this needs a record that is not const, since it may have to be completed before
// the face is read.
template <auto field, class... Index>
decltype(auto) offace(sedbathytype& sedbathy, int face, Index... place)
{
  completesedbathy(sedbathy);
  return pick(sedbathy.faces(face).*field, place...);
}
// For arrays over the whole region, which own their values and are therefore turned into a view
// first.
template <auto field, class... Index>
decltype(auto) ofregion(sedbathytype& sedbathy, Index... place)
{
  return pick((sedbathy.*field).view(), place...);
}

// Each name is a reference to one instance of a template above. The int arguments listed after the
// field fix how many indices follow the cell or face.
inline constexpr auto& getsedbathycellhardbottomcell = ofcell<&sedbathycelltype::subcellhardzb>;
inline constexpr auto& getsedbathycellhardbottomcellsubregion = ofcell<&sedbathycelltype::subcellhardzb, int>;
inline constexpr auto& getsedbathyfacehardbottomface = offace<&sedbathyfacetype::subfacehardzb>;
inline constexpr auto& getsedbathyfacehardbottomfacesubsegment =
    offace<&sedbathyfacetype::subfacehardzb, int>;

// These show the means as last computed. Call updatesedbathycellaveragebedelevation or
// updatesedbathycellaveragebedchange first where the present bed matters.
inline constexpr auto& getsedbathyavgcellbedelevationall = ofregion<&sedbathytype::cellzb>;
inline constexpr auto& getsedbathyavgcellbedelevationcell = ofregion<&sedbathytype::cellzb, int>;
inline constexpr auto& getsedbathyavgcellbedchangeall = ofregion<&sedbathytype::celldeltazb>;
inline constexpr auto& getsedbathyavgcellbedchangecell = ofregion<&sedbathytype::celldeltazb, int>;

inline constexpr auto& getsedbathysubcellfractionalbedchangecellsubregion =
    ofcell<&sedbathycelltype::subcelldeltazbk, int>;
// Called with cell 7, sub-region 2 and grain 3, this answers the single value of class 3; the form
// without the grain answers the whole column.
inline constexpr auto& getsedbathysubcellfractionalbedchangecellsubregiongrain =
    ofcell<&sedbathycelltype::subcelldeltazbk, int, int>;
inline constexpr auto& getsedbathycellsubcellfractionalbedchangesubregion =
    ofrecord<&sedbathycelltype::subcelldeltazbk, int>;
inline constexpr auto& getsedbathycellsubcellfractionalbedchangesubregiongrain =
    ofrecord<&sedbathycelltype::subcelldeltazbk, int, int>;

// Mass and elevation changes are stored apart, so setting one does not adjust the other.
inline constexpr auto& getsedbathysubcellfractionalmasschangecellsubregion =
    ofcell<&sedbathycelltype::subcelldeltambk, int>;
inline constexpr auto& getsedbathysubcellfractionalmasschangecellsubregiongrain =
    ofcell<&sedbathycelltype::subcelldeltambk, int, int>;
inline constexpr auto& getsedbathycellsubcellfractionalmasschangesubregion =
    ofrecord<&sedbathycelltype::subcelldeltambk, int>;
inline constexpr auto& getsedbathycellsubcellfractionalmasschangesubregiongrain =
    ofrecord<&sedbathycelltype::subcelldeltambk, int, int>;

// Weighted by the wet fraction, the wet and dry changes make up the whole. With a quarter wet, a
// whole change of 0.05 and a dry change of -0.1, the wet change is (0.05 + 0.075) / 0.25 = 0.5.
inline constexpr auto& getsedbathysubbedchangewetcell = ofcell<&sedbathycelltype::subcelldeltazbwet>;
inline constexpr auto& getsedbathysubbedchangewetcellsubregion =
    ofcell<&sedbathycelltype::subcelldeltazbwet, int>;
inline constexpr auto& getsedbathysubbedchangedrycell = ofcell<&sedbathycelltype::subcelldeltazbdry>;
inline constexpr auto& getsedbathysubbedchangedrycellsubregion =
    ofcell<&sedbathycelltype::subcelldeltazbdry, int>;

// This can differ from the sum over the classes, because settlement and levelling are added here
// alone. A value set here moves the elevation only when udpatesedbathysubcellbedelevation next
// runs for the cell.
inline constexpr auto& getsedbathysubbedchangecell = ofcell<&sedbathycelltype::subcelldeltazb>;
inline constexpr auto& getsedbathysubbedchangecellsubregion = ofcell<&sedbathycelltype::subcelldeltazb, int>;
inline constexpr auto& getsedbathycellsubbedchange = ofrecord<&sedbathycelltype::subcelldeltazb>;
inline constexpr auto& getsedbathycellsubbedchangesubregion =
    ofrecord<&sedbathycelltype::subcelldeltazb, int>;

// Sub-regions are kept in ascending order, and face interpolation relies on the first being the
// lowest. A value written here skips the levelling that restores this order.
inline constexpr auto& getsedbathysubcellbedelevationcell = ofcell<&sedbathycelltype::subcellzb>;
inline constexpr auto& getsedbathysubcellbedelevationcellsubregion =
    ofcell<&sedbathycelltype::subcellzb, int>;
inline constexpr auto& getsedbathycellsubcellbedelevation = ofrecord<&sedbathycelltype::subcellzb>;
inline constexpr auto& getsedbathycellsubcellbedelevationsubregion =
    ofrecord<&sedbathycelltype::subcellzb, int>;

// A fraction up to leastwetfraction is treated as dry when the flow's tables are moved.
inline constexpr auto& getsedbathysubcellfracwetcell = ofcell<&sedbathycelltype::subcellfracwet>;
inline constexpr auto& getsedbathysubcellfracwetcellsubregion =
    ofcell<&sedbathycelltype::subcellfracwet, int>;
inline constexpr auto& getsedbathycellsubcellfracwet = ofrecord<&sedbathycelltype::subcellfracwet>;
inline constexpr auto& getsedbathycellsubcellfracwetsubregion =
    ofrecord<&sedbathycelltype::subcellfracwet, int>;

// The area of each sub-region by itself, which serves as its weight in levelling and in the
// printed mean.
inline constexpr auto& getsedbathysubcelldiffareacell = ofcell<&sedbathycelltype::subcelldiffarea>;
inline constexpr auto& getsedbathysubcelldiffareacellsubregion =
    ofcell<&sedbathycelltype::subcelldiffarea, int>;
inline constexpr auto& getsedbathycellsubcelldiffarea = ofrecord<&sedbathycelltype::subcelldiffarea>;
inline constexpr auto& getsedbathycellsubcelldiffareasubregion =
    ofrecord<&sedbathycelltype::subcelldiffarea, int>;

inline constexpr auto& getsedbathysubcelldiffareawetcell = ofcell<&sedbathycelltype::subcelldiffareawet>;
inline constexpr auto& getsedbathysubcelldiffareawetcellsubregion =
    ofcell<&sedbathycelltype::subcelldiffareawet, int>;
inline constexpr auto& getsedbathycellsubcelldiffareawet = ofrecord<&sedbathycelltype::subcelldiffareawet>;
inline constexpr auto& getsedbathycellsubcelldiffareawetsubregion =
    ofrecord<&sedbathycelltype::subcelldiffareawet, int>;

// Holds cell numbers, not one flag for each cell. Cells listed here have their step's change set
// to zero before new elevations are computed.
inline View1<int> getsedbathypassthrough(sedbathytype& sedbathy) { return sedbathy.idpasscell; }

} // namespace surface::sedbathymodule
