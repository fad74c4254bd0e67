// The summary of the bed's shape, and the status after a step.
#include "Common/src/Factors.h"
#include "Sediment/src/Formulas/SedimentLibrary.h"
#include "Sediment/src/Setup/SedControl.h"
#include "Sediment/src/Setup/SedMessenger.h"
#include "Sediment/src/Terrain/SedBathyAverages.h"

#include <cmath>

namespace surface::sedbathymodule {

using namespace sedmessengermodule;

namespace {

constexpr int statuslevel = 5;

// The value and its place, counted from 0, of the first entry that no other comes before.
template <class Before>
std::string extreme(View1<const double> values, double factor, double worst, Before before)
{
  // If no entry comes before the starting value, as when all are NaN, the first one is reported.
  // The values must not be empty.
  int place = 1;
  // Of equal entries the first is kept, as both callers compare strictly.
  for (int j = 1; j <= values.size(); ++j)
    if (before(values(j), worst)) worst = values(place = j);
  return scientific(values(place) * factor, 10, 3) + "(" + integer(place - 1, 6) + ")  ";
}

} // namespace

void printsedbathy(const sedbathytype& sedbathy, bool issi)
{
  const View1<const double> zb = sedbathy.subcellzb, areas = sedbathy.subcelldiffarea;
  // Without sub-regions there would be no smallest or largest value to read, and the mean would
  // divide by zero.
  if (zb.empty()) return;
  double moment = 0, total = 0;
  for (int i = 1; i <= zb.size(); ++i) {
    moment += zb(i) * areas(i);
    total += areas(i);
  }
  if (std::isnan(moment) || std::isnan(total)) errorsedmsggen("Problem with SedBathy");

  const auto line = [&](std::string label, double value) {
    // Padding to a fixed width lines up the values; a longer label would be cut.
    label.resize(issi ? 38 : 39, ' ');
    messagesedmsgdble("      " + label, value);
  };
  // Values are stored in feet and converted only for printing.
  const auto elevation = [&](const std::string& kind, double value) {
    line(kind + " cell bed elevation " + (issi ? "(m):" : "(ft):"), issi ? value * metresperfoot : value);
  };
  const auto area = [&](const std::string& kind, double value) {
    line(kind + " cell subregion area " + (issi ? "(m^2):" : "(ft^2):"), issi ? value * squaremetres : value);
  };
  messagesedmsggen("    Sediment Bathymetry:");
  elevation("Minimum", *std::min_element(zb.begin(), zb.end()));
  elevation("Maximum", *std::max_element(zb.begin(), zb.end()));
  elevation("Area Averaged", moment / total);
  area("Minimum", *std::min_element(areas.begin(), areas.end()));
  area("Maximum", *std::max_element(areas.begin(), areas.end()));
  // This is the mean area of a sub-region, not of a cell.
  area("Average", total / areas.size());
}

void statussedbathy(sedbathytype& sedbathy, const sedcontroltype& sedcontrol, bool issi)
{
  if (sedmsg.msglevel < statuslevel || !sedcontrol.updatebedelevation || sedcontrol.scalemorph < 1.0e-20)
    return;
  // Stops before the mean would divide by zero.
  if (sedbathy.numcellsint == 0) return;
  // Brings celldeltazb up to date, which is why the record can't be const here.
  updatesedbathycellaveragebedchange(sedbathy);
  const View1<const double> change = sedbathy.celldeltazb;
  const double factor = issi ? metresperfoot : 1;
  // Each cell counts the same whatever its area: changes of 0.2 and 0 give 0.1 even if one cell is
  // far larger.
  const double mean = sedimentlibrarymodule::sum(change) / change.size();

  messagesedmsggen("  Bathymetry:");
  messagesedmsggen(issi ? "    Cell Average Bed Change (m):" : "    Cell Average Bed Change (ft):");
  messagesedmsggen("        Min     (  cell)    Max     (  cell)    Avg");
  // The search starts from the infinity opposite to what is sought, so the first finite change
  // replaces it.
  messagesedmsggen("      " + extreme(change, factor, HUGE_VAL, std::less<>()) +
                   extreme(change, factor, -HUGE_VAL, std::greater<>()) + scientific(mean * factor, 10, 3));
  for (int i = 1; i <= sedbathy.nummsg; ++i) messagesedmsggen(sedbathy.statusmsg(i));
}

} // namespace surface::sedbathymodule
