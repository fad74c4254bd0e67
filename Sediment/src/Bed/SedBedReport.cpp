// The summary of a bed for the log.
#include "Common/src/Factors.h"
#include "Sediment/src/Bed/SedBed.h"
#include "Sediment/src/Setup/SedControl.h"
#include "Sediment/src/Setup/SedGrains.h"
#include "Sediment/src/Setup/SedMessenger.h"

namespace surface::sedbedmodule {

using namespace sedmessengermodule;

namespace {

// Deeper layers get no rows of their own but still count in the totals.
constexpr int mostlistedlayers = 50;

// All is 0 while nothing has been counted.
struct tally {
  double least = 0, greatest = 0, sum = 0;
  std::int64_t count = 0;

  void add(double value)
  {
    // The first value replaces the initial zeros. Without that, a set of positive values would
    // keep a minimum of 0. Adding 3 and then 5 gives 3, 5 and a mean of 4.
    least = count == 0 ? value : std::min(least, value);
    greatest = count == 0 ? value : std::max(greatest, value);
    sum += value;
    ++count;
  }
  double mean() const { return count == 0 ? 0 : sum / count; }
};

// Of the layers above the first empty one.
struct layertallies {
  // The first receives one value for each sub-region, its number of filled layers; the second
  // receives one for each filled layer. The arrays below split by layer and by class, with room
  // for the listed layers only.
  tally layers, thickness;
  Array1<tally> layerthickness, fraction;
  Array2<tally> layerfraction;

  explicit layertallies(int numgrains)
      : layerthickness(mostlistedlayers), fraction(numgrains), layerfraction(numgrains, mostlistedlayers)
  {
  }

  void add(const sedbedsubregiontype& sub)
  {
    // Declared outside the loop because its final value counts: it stops at the first layer below
    // leastthickness or one past the last. Two filled layers above an empty one give l = 3 and so
    // a count of 2, whatever lies deeper.
    int l = 1;
    for (; l <= sub.numlayers && !(sub.layerthickness(l) < leastthickness); ++l) {
      const bool islisted = l <= mostlistedlayers;
      thickness.add(sub.layerthickness(l));
      if (islisted) layerthickness(l).add(sub.layerthickness(l));
      for (int k = 1; k <= fraction.size(); ++k) {
        fraction(k).add(sub.fracgrain(k, l));
        if (islisted) layerfraction(k, l).add(sub.fracgrain(k, l));
      }
    }
    layers.add(l - 1);
  }
  // Some sub-region fills all layers down to this one, so no row is printed for a layer without
  // values.
  int listed() const { return std::min(int(layers.greatest), mostlistedlayers); }
};

// The tally stays in the bed's own units; the factor is applied only to what is printed.
void printtally(std::string_view heading, const tally& values, double factor)
{
  messagesedmsggen(heading);
  messagesedmsgdble("        Minimum: ", values.least * factor);
  messagesedmsgdble("        Maximum: ", values.greatest * factor);
  messagesedmsgdble("        Average: ", values.mean() * factor);
}

// The kind brings its own trailing space, and is empty for the layers of the bed.
void printdensities(std::string_view kind, const tally& densities, bool issi)
{
  printtally("      " + std::string(kind) +
                 (issi ? "Dry Bulk Density (kg/m^3):" : "Dry Unit Weight (lb/ft^3):"),
             densities, issi ? kilogramsperm3 : poundsperslug);
}

// Spaces before each number, then its width and decimals.
struct columnlayout {
  int gap, width, decimals;
};

// The mean comes separately so that a caller can limit it first. The row is a copy, to which the
// numbers are appended.
void printrow(std::string row, const tally& values, double mean, double factor, columnlayout layout)
{
  for (const double value : {values.least, values.greatest, mean})
    row.append(layout.gap, ' ').append(decimal(value * factor, layout.width, layout.decimals));
  messagesedmsggen(row);
}

void printcounts(const sedbedtype& sedbed, const tally& layers)
{
  // There must be at least one cell, since minmax has no answer for an empty range.
  const auto [fewest, most] = std::ranges::minmax(sedbed.numsubregions);
  messagesedmsgint4("      Minimum number of Subregions: ", fewest);
  messagesedmsgint4("      Maximum number of Subregions: ", most);
  messagesedmsgint4("      Minimum number of Layers:     ", int(layers.least));
  messagesedmsgint4("      Maximum number of Layers:     ", int(layers.greatest));
}

void printfractions(const layertallies& all)
{
  messagesedmsggen("      Grain Fractions (%):");
  messagesedmsggen("         Grain     Minimum    Maximum    Average");
  for (int k = 1; k <= all.fraction.size(); ++k)
    printrow(integer(k, 11) + "   ", all.fraction(k), all.fraction(k).mean(), 100, {3, 8, 2});
  messagesedmsggen("        Layer   Grain    Minimum     Maximum     Average");
  for (int l = 1; l <= all.listed(); ++l)
    for (int k = 1; k <= all.fraction.size(); ++k) {
      const tally& values = all.layerfraction(k, l);
      // The limits keep rounding in the sum from showing a mean above 100 percent; the minimum and
      // maximum are printed as found.
      printrow(integer(l, 11) + integer(k, 8), values, std::clamp(values.mean(), 0.0, 1.0), 100, {4, 8, 2});
    }
}

void printthicknesses(const layertallies& all, bool issi)
{
  const double factor = issi ? metresperfoot : 1;
  printtally(issi ? "      Bed Layer Thickness (m):" : "      Bed Layer Thickness (ft):", all.thickness,
             factor);
  messagesedmsggen("        Layer     Minimum    Maximum    Average");
  // Lengths get three decimals, in metres or feet as the heading says.
  for (int l = 1; l <= all.listed(); ++l)
    printrow(integer(l, 11) + "  ", all.layerthickness(l), all.layerthickness(l).mean(), factor, {1, 10, 3});
}

} // namespace

void printsedbed(const sedbedtype& sedbed, const sedcontroltype& sedcontrol, bool issi)
{
  tally exchange;
  foreachsubregion(sedbed, [&](const sedbedsubregiontype& sub) {
    for (const double density : sub.drydensityexch) exchange.add(density);
  });
  messagesedmsggen("    Sediment Bed:");
  printdensities("Exchange ", exchange, issi);
  // The exchange densities are there for any bed, but the rest needs sorted layers.
  if (sedcontrol.bedsortingmethodid == bedsorting::none || sedbed.numlayers.empty()) return;

  layertallies all(sedbed.numgrains);
  tally densities;
  foreachsubregion(sedbed, [&](const sedbedsubregiontype& sub) {
    all.add(sub);
    // This looks at all layers, also those beneath an empty one, which the layer tallies leave
    // out. The threshold keeps layers without a real density from pulling the minimum down.
    for (const double density : sub.layerdrydensity)
      if (density > leastdensity) densities.add(density);
  });
  printcounts(sedbed, all.layers);
  // With one class each fraction would say the same, and without filled layers there is nothing to
  // list.
  if (sedbed.numgrains > 1 && all.listed() > 0) printfractions(all);
  if (sedcontrol.drydensitymethodid == drydensitybulk::variable) printdensities("", densities, issi);
  printthicknesses(all, issi);
}

} // namespace surface::sedbedmodule
