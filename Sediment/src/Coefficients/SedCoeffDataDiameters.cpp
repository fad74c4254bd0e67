// The grain sizes of the bed's surface.
#include "Common/src/Refresh.h"
#include "Sediment/src/Bed/SedBed.h"
#include "Sediment/src/Coefficients/SedCoeffData.h"
#include "Sediment/src/Formulas/SedimentLibraryGradation.h"
#include "Sediment/src/Setup/SedGrains.h"
#include "Sediment/src/Terrain/SedBathy.h"

namespace surface::sedcoeffdatamodule {

using namespace sedimentlibrarymodule;

namespace {

// Column 1 of the fractions is the top layer, with one entry for each grain class.
View1<const double> activefractions(const sedbedtype& sedbed, int j, int s)
{
  return sedbed.cells(j).subregions(s).fracgrain.column(1);
}

// A thinner layer tells nothing about the surface.
bool hasactivelayer(const sedbedtype& sedbed, int j, int s)
{
  return sedbed.cells(j).subregions(s).layerthickness(1) > 1e-6;
}

double diameterof(const sedgrainstype& sedgrains, View1<const double> fractions, int percent)
{
  return sed_perdiam(sedgrains.diam, sedgrains.diamlim, sedgrains.logdiamlim, fractions, percent);
}

// Blends the surface of the wet subregions, weighted by wet area, into fractions that add up to 1.
// With fully wet areas of 30 and 10 and shares of 0.2 and 0.6 in a class, the sum is 12. If each
// subregion's fractions add up to 1, the total is 40 and the class ends at 0.3.
void mixwetfractions(View1<double> mixture, const sedbathycelltype& terrain, const sedbedtype& sedbed, int j)
{
  constexpr double leastwetshare = 1e-6;
  const int numgrains = mixture.size();
  // With a single class there is nothing to blend. A dry cell takes its first subregion, provided
  // that has an active layer; if not, it falls through to the even split at the end.
  if (numgrains < 2 || (terrain.numsubregionswet < 1 && hasactivelayer(sedbed, j, 1))) {
    std::ranges::copy(activefractions(sedbed, j, 1), mixture.begin());
    return;
  }
  mixture.fill(0);
  // Wet subregions are numbered first, so the count of wet ones also bounds the loop.
  for (int s = 1; s <= terrain.numsubregionswet; ++s) {
    if (!hasactivelayer(sedbed, j, s)) continue;
    // The floor keeps a subregion counted as wet from weighing nothing when its wet share is 0.
    // Without it, a cell with only that one would lose its gradation to the even split.
    const double area = atleast(terrain.subcellfracwet(s), leastwetshare) * terrain.subcelldiffarea(s);
    const View1<const double> fractions = activefractions(sedbed, j, s);
    for (int g = 1; g <= numgrains; ++g) mixture(g) += fractions(g) * area;
  }
  const double total = sum(mixture);
  // Dividing by the total also makes up for skipped subregions. If nothing was added, the classes
  // share evenly: 4 classes get 0.25 each.
  for (double& fraction : mixture) fraction = total > 0 ? fraction / total : 1.0 / numgrains;
}

} // namespace

// The row names the percentile, its flag and its array through member pointers, so one body serves
// any percentile.
void updatediameter::operator()(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains) const
{
  refresh(sedcoeffdata.*row.uptodate, [&] {
    foreachactivecell(sedcoeffdata, [&](int j) {
      const View1<double> diameters =
          subregionrange(sedcoeffdata.subregionstart, j).of(sedcoeffdata.*row.ofsubregions);
      for (int s = 1; s <= diameters.size(); ++s)
        diameters(s) = diameterof(sedgrains, activefractions(*sedcoeffdata.sedbed, j, s), row.percent);
    });
  });
}

void updatewetdiameter::operator()(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains) const
{
  refresh(sedcoeffdata.*row.uptodatewet, [&] {
    // The mixture must be current before a diameter is taken from it. It has its own flag, apart
    // from those of the percentiles that draw on it.
    updatesedcoeffdatafracgrainwet(sedcoeffdata, *sedcoeffdata.sedbathy, *sedcoeffdata.sedbed, sedgrains);
    foreachactivecell(sedcoeffdata, [&](int j) {
      (sedcoeffdata.*row.wet)(j) =
          diameterof(sedgrains, sedcoeffdata.cellfracgrainwet.column(j), row.percent);
    });
  });
}

// Fills the percentiles of the table for all interior cells in one pass, without looking at the
// flags.
void computesedcoeffperdiam(sedcoeffdatatype& sedcoeffdata, const sedbedtype& sedbed,
                            const sedgrainstype& sedgrains)
{
  constexpr int count = std::size(percentiles);
  int percents[count];
  std::ranges::transform(percentiles, percents, &percentile::percent);
  // Dry cells too: they may be wet before the gradation changes again.
  foreachitem(sedcoeffdata.numcellsint, [&](int j) {
    const subregionrange own(sedcoeffdata.subregionstart, j);
    for (int s = 1; s <= own.count; ++s) {
      double diameters[count];
      // One call finds all percentiles of a subregion, from the same fractions.
      sed_perdiam(sedgrains.diam, sedgrains.diamlim, sedgrains.logdiamlim, activefractions(sedbed, j, s),
                  {percents, count}, {diameters, count});
      for (int i = 0; i < count; ++i) own.of(sedcoeffdata.*percentiles[i].ofsubregions)(s) = diameters[i];
    }
    // The wet diameter starts as that of the first subregion, with no blending by wet area.
    for (const percentile& row : percentiles)
      (sedcoeffdata.*row.wet)(j) = own.of(sedcoeffdata.*row.ofsubregions)(1);
  });
  // Both sets are marked current, but the flag of the wet mixture stays as it was, because the
  // mixture isn't filled here.
  for (const percentile& row : percentiles) sedcoeffdata.*row.uptodate = sedcoeffdata.*row.uptodatewet = true;
}

void updatesedcoeffdatafracgrainwet(sedcoeffdatatype& sedcoeffdata, const sedbathytype& sedbathy,
                                    const sedbedtype& sedbed, const sedgrainstype&)
{
  refresh(sedcoeffdata.uptodatefracgrainwet, [&] {
    foreachactivecell(sedcoeffdata, [&](int j) {
      mixwetfractions(sedcoeffdata.cellfracgrainwet.column(j), sedbathy.cells(j), sedbed, j);
    });
  });
}

void updatesedcoeffdataperdiam(sedcoeffdatatype& sedcoeffdata, const sedbedtype& sedbed,
                               const sedgrainstype& sedgrains)
{
  // With one class a change of gradation can't move a diameter, so these flags are left alone. The
  // values at the median are outdated in either case.
  if (sedgrains.numgrains > 1) {
    for (const percentile& row : percentiles)
      sedcoeffdata.*row.uptodate = sedcoeffdata.*row.uptodatewet = false;
    sedcoeffdata.uptodatefracgrainwet = false;
  }
  outdatemedianvalues(sedcoeffdata);
  // Remembers which state of the bed's gradation the record has been matched to.
  sedcoeffdata.perdiamstateid = sedbed.bedgradstateid;
}

void outdatemedianvalues(sedcoeffdatatype& sedcoeffdata)
{
  sedcoeffdata.uptodatetaucr50wet = sedcoeffdata.uptodatethetacr50wet = false;
  sedcoeffdata.uptodatedstar50wet = sedcoeffdata.uptodatefallvel50wet = false;
}

// Interpolates a property known by class at the wet median diameter of each active cell. That
// diameter is brought up to date first, inside the refresh. The flag is a reference into the
// record and must be the one that belongs to atmedian.
void updatemedianvalue(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains, bool& uptodate,
                       View2<const double> byclass, View1<double> atmedian)
{
  refresh(uptodate, [&] {
    updatesedcoeffdatad50wet(sedcoeffdata, sedgrains);
    foreachactivecell(sedcoeffdata, [&](int j) {
      atmedian(j) = sed_interp_per_diam_prop(
          sedgrains.diam, byclass.column(waterindex(sedcoeffdata.sedhydro, j)), sedcoeffdata.d50wet(j));
    });
  });
}

void updatesedcoeffdatadstar(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                             const sedcontroltype& sedcontrol)
{
  // Runs over waters, not cells, so readers must turn a cell into its water index to find the
  // column. No flag is checked or set.
  foreachitem(sedcoeffdata.numwater, [&](int w) {
    const sedwater water = waterofcell(sedcoeffdata.sedhydro, *sedcontrol.grav, w);
    for (int g = 1; g <= sedgrains.numgrains; ++g)
      sedcoeffdata.dstar(g, w) = sed_nondimensional_diameter(water, grainofclass(sedgrains, g));
  });
}

void updatesedcoeffdatadstar50(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains)
{
  // Only interpolates the values by class as they stand, so updatesedcoeffdatadstar must have run
  // before.
  updatemedianvalue(sedcoeffdata, sedgrains, sedcoeffdata.uptodatedstar50wet, sedcoeffdata.dstar,
                    sedcoeffdata.dstar50wet);
}

double computesedcoeffdatacohfrac(int, int numcohesive, View1<const double> frac)
{
  // Cohesive classes come first, so fractions of 0.1, 0.2 and 0.7 with numcohesive 2 give 0.3.
  return sum(frac.part(1, numcohesive));
}

} // namespace surface::sedcoeffdatamodule
