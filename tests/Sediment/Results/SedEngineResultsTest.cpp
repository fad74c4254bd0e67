/*
 * Checks the procedures that turn the state of a sediment engine into results for output, such as
 * concentrations, capacities, transport rates, bed properties and extremes. A channel of two cells
 * is stepped once and then overwritten with round values, so that its results can be worked out by
 * hand. A table pairs the double and single precision versions of each quantity with the expected
 * values, and several tests look quantities up there by name. A second basin, a slope that is
 * wetted and drained, shows that reading results does not disturb the run.
 */
#include "Sediment/src/Results/SedEngineExtremes.h"
#include "Sediment/src/Results/SedEngineResultsBed.h"
#include "Sediment/src/Results/SedEngineResultsCells.h"
#include "Sediment/src/Results/SedEngineResultsFaces.h"
#include "tests/support/Sediment.h"
#include "tests/support/Stops.h"

#include <functional>

using namespace surface;
using namespace surface::sedenginemodule;
using sediment::basin;

namespace {

using values = std::vector<double>;

constexpr double untouched = 77;
constexpr double infinity = std::numeric_limits<double>::infinity();

// The tolerance is one part in a million, wide enough for single precision; the small absolute
// part allows an expected value of zero.
#define EXPECT_CLOSE(value, expected) EXPECT_NEAR(value, expected, 1e-6 * std::abs(expected) + 1e-15)

void put(TableColumn<double> entries, const values& given)
{
  // The target decides how many entries are set. Extra values are ignored, and at() throws if
  // there are too few.
  for (int i = 1; i <= entries.size(); ++i) entries(i) = given.at(i - 1);
}

// Two cells of 100 ft2 through which 4 ft3/s pass, as if after a step. The first has sub-regions of 30 and
// 70 ft2; the second is flat, and has half its sources.
struct channel : basin {
  static constexpr int inlet = 4, middle = 2, outlet = 6;
  // Positive flow leaves cell 1 through face 2 and cell 2 through face 6. The inlet has -4 because
  // its water enters the cell. The engine works with this array after setwater, so a test can turn
  // the flow by changing an entry.
  Array1<double> faceflow{0, 4, 0, -4, 0, 4, 0};

  channel()
  {
    flow = regions::flat(meshes::rectangle(2, 1, 10, 10), {0, 0});
    regions::start(*flow, values{2, 2});
    // The diameters, in mm, are the geometric means of the limits 0.001, 0.002 and 0.004 ft. The
    // classes therefore meet at 0.6096 mm and end at 0.3048 and 1.2192 mm.
    sediment::definegrains(grains, {0.001 * M_SQRT2 * 304.8, 0.002 * M_SQRT2 * 304.8});
    sediment::initialise(region, size, grains, *flow, {.subregions = 3}); // each cell uses two
    sediment::check(*this);
    // The step brings the engine into the condition it has during a run. The calls below replace
    // its values, and the last one drops results kept from the old concentrations.
    sediment::step(*this, 1);
    setwater();
    setbed();
    setboundaries();
    transportengine::forgetresults(engine.tranenginetot);
  }

  sedbedsubregiontype sub(int j, int s) const { return bed.cells(j).subregions(s); }

  void dry(int j)
  {
    // A volume of 0, put in for a single call, takes cell j off the list of active cells. The
    // other cell becomes active, even if it was dried before.
    Array1<double> volumes{1, 1};
    volumes(j) = 0;
    const auto own = std::exchange(coeff.sedhydro.cellvolstate, volumes.view());
    sedcoeffdatamodule::computesedcoeffdataactive(coeff);
    // The former view has to return before volumes goes out of scope. Concentrations and the other
    // values set by hand stay as they are.
    coeff.sedhydro.cellvolstate = own;
  }

private:
  void setwater()
  {
    trancoeffdatatype& total = coeff.trancoeffdatatot;
    for (const int j : {1, 2}) {
      // The sum is 0.003 slug/ft3, and 4 ft3/s carry 0.012 slug/s of it, or 0.386 lb/s.
      put(engine.tranenginetot.cellstate.row(j), {0.002, 0.001});
      // In suspension are 0.0016 and 0.0003, on the bed the remaining 0.0004 and 0.0007. The
      // suspended concentration divides by the suspended betas 0.5 and 1: 0.0032 + 0.0003 =
      // 0.0035.
      put(coeff.cellfracsus.row(j), {0.8, 0.3});
      put(total.cellsource.row(j), {0.006 / j, 0.001 / j});
      // Capacity is the source over the size of the sink coefficient: 0.006 / 2 + 0.001 / 0.5 =
      // 0.005 in cell 1, half of that in cell 2. Over 100 ft2 the sources of cell 1 erode 7e-5,
      // and sinks times concentrations, 0.004 + 0.0005, deposit 4.5e-5.
      put(total.cellsinkcoeff.row(j), {-2, -0.5});
      // The mean is weighted by concentration: (0.01 * 0.002 + 0.1 * 0.001) / 0.003 = 0.04.
      put(coeff.fallvel.column(j), {0.01, 0.1});
      // Factors of the mixture are weighted by the load of each class. The total is (0.5 * 0.002 +
      // 0.8 * 0.001) / 0.003 = 0.6, the bed (0.2 * 0.0004 + 0.4 * 0.0007) / 0.0011 = 0.3273, and
      // the suspended (0.5 * 0.0016 + 1 * 0.0003) / 0.0019 = 0.5789.
      put(total.cellbeta.row(j), {0.5, 0.8});
      put(coeff.trancoeffdatabed.cellbeta.row(j), {0.2, 0.4});
      put(coeff.trancoeffdatasus.cellbeta.row(j), {0.5, 1});
    }
    for (int k = 1; k <= coeff.numfaces; ++k) put(coeff.facefracsus.row(k), {0.8, 0.3});
    // Marked as current, so that a reading does not compute the fractions anew and replace the
    // given ones.
    coeff.uptodatecellfracsus = coeff.uptodatefacefracsus = true;
    coeff.sedhydro.cellq.fill(2);
    put(coeff.taucr.column(1), {0.01, 0.02});
    total.faceflow = faceflow;
    total.hasadvflow = false;

    // Of the second sub-region 20 of its 70 ft2 are wet. The potential is the mean over the wet
    // area, (0.03 * 30 + 0.006 * 20) / 50 = 0.0204, and with a cellq of 2 the concentration
    // potential is 0.0102.
    bathy.numsubregionswet(1) = 2;
    put(bathy.cells(1).subcelldiffareawet, {30, 20});
    // The three loads get different shares, so a procedure that reads the table of another load
    // gives a wrong result.
    for (const auto& [kind, share] :
         {std::pair{loadkind::total, 1.0}, {loadkind::bed, 0.25}, {loadkind::suspended, 0.5}}) {
      put(seddataof(coeff, kind).cells(1).tranpotwet.column(1), {0.02 * share, 0.01 * share});
      put(seddataof(coeff, kind).cells(1).tranpotwet.column(2), {0.004 * share, 0.002 * share});
    }
  }

  void setbed()
  {
    // Bed results are weighted by these areas. Class 1 has 0.3 * 0.2 + 0.7 * 0.6 = 0.48, the
    // density is 0.3 * 2 + 0.7 * 3 = 2.7, the thickness 0.03 + 0.14 = 0.17, and the porosity 1 -
    // (0.15 + 0.42) = 0.43.
    put(bathy.cells(1).subcelldiffarea, {30, 70});
    bed.drydensityexch.fill(2);
    for (const int s : {1, 2}) {
      put(sub(1, s).fracgrain.column(1), s == 1 ? values{0.2, 0.8} : values{0.6, 0.4});
      sub(1, s).layerdrydensity(1) = 1 + s;
      sub(1, s).layerthickness(1) = 0.1 * s;
      sub(1, s).solidityactive = 0.4 + 0.1 * s;
    }
    // With a mean of 3 here and 2 in the first sub-region, the exchange density of the cell is 0.6
    // + 2.1 = 2.7.
    put(sub(1, 2).drydensityexch, {2, 4});
  }

  // The inlet brings half of what the first cell can carry.
  void setboundaries()
  {
    const gridgeomtype& mesh = flow->geom2d.gridgeom;
    Array2<double> ratios(2, 2, 1);
    // Row 1 is the inlet, which comes first in the list of cells below; the outlet keeps its ratio
    // of 1.
    ratios.row(1).fill(0.5);
    transportsetup::inittransetupbdryexteqstate(
        setup.transetuptot, Array1<int>{mesh.facercell(inlet), mesh.facercell(outlet)}, ratios);
  }
};

// One result in both precisions.
struct twins {
  std::function<void(basin&, View1<double>, int, unitflag)> doubles = {};
  std::function<void(basin&, View1<float>, int, unitflag)> singles = {};

  // Checks that the twins agree, and that neither writes behind so many entries.
  Array1<double> operator()(basin& subbasin, int length, unitflag issi = {}, int grain = 0) const
  {
    // The arrays are one entry longer than the result, and the spare entry shows whether a
    // procedure writes too far.
    Array1<double> result(length + 1, untouched);
    Array1<float> single(length + 1, untouched);
    doubles(subbasin, result, grain, issi);
    singles(subbasin, single, grain, issi);
    for (int i = 1; i <= length; ++i) EXPECT_CLOSE(single(i), result(i)) << "entry " << i;
    EXPECT_EQ(single(length + 1), result(length + 1));
    // Without a total load the whole array may be set to zero, the spare entry included. The twins
    // must agree on that entry even then.
    EXPECT_TRUE(result(length + 1) == untouched || !subbasin.control.calctrantot);
    result.resize(length);
    return result;
  }
};

// The parameter out is generic, so one list of arguments serves views of double and of float. The
// arguments may name b, out, grain and issi, the parameters of the lambda.
#define CALL(procedure, ...)                                                                                 \
  [](basin& b, auto out, [[maybe_unused]] int grain, [[maybe_unused]] unitflag issi) {                       \
    procedure(b.engine, __VA_ARGS__);                                                                        \
  }
#define TWINS(doubles, singles, ...)                                                                         \
  twins { CALL(doubles, __VA_ARGS__), CALL(singles, __VA_ARGS__) }

constexpr std::optional<double> nounits; // the result always needs a system of units

// Of the channel's first cell, or of the face through which that drains.
struct quantity {
  std::string name;
  // Where this has no value, internal units are skipped, because *issi in the call would have
  // nothing to read.
  std::optional<double> internal; // in slugs, feet and seconds
  double us, si;
  twins whole, ofclass = {}; // the classes add up to the whole
  bool isbyface = false;

  int length(const basin& subbasin) const
  {
    return isbyface ? subbasin.size.numfaces : subbasin.size.numcellsint;
  }
};

// The numbers follow by hand from what the channel is given.
const std::vector<quantity>& quantities()
{
  // For a concentration, 0.003 slug/ft3 times 32.174 is 0.0965 lb/ft3, and times 515378.82 it is
  // 1546.136 mg/L. Bed change is given per day: -5e-5 ft/s times 86400 is -4.32 ft, which is
  // -51.84 in or -1316.736 mm. The capacity of a face is its flow times the capacity of the
  // upstream cell, 4 * 0.005 = 0.02 slug/s, of which the bed has 4 * (0.2 * 0.003 + 0.7 * 0.002) =
  // 0.008, a share of 0.4.
  static const std::vector<quantity> all = {
      {"concentration", 0.003, 0.09652215, 1546.136,
       TWINS(postprocesssedenginecellconctotsum_d, postprocesssedenginecellconctotsum_r, out, issi),
       TWINS(postprocesssedenginecellconctotgrain_d, postprocesssedenginecellconctotgrain_r, out, grain,
             issi)},
      {"suspended concentration", 0.0035, 0.1126092, 1803.826,
       TWINS(postprocesssedenginecellconcsussum_d, postprocesssedenginecellconcsussum_r, b.control, out,
             issi),
       TWINS(postprocesssedenginecellconcsusgrain_d, postprocesssedenginecellconcsusgrain_r, b.control, out,
             grain, issi)},
      {"capacity", 0.005, 0.1608702, 2576.894,
       TWINS(postprocesssedenginecellcapacitytotsum_d, postprocesssedenginecellcapacitytotsum_r, out, issi),
       TWINS(postprocesssedenginecellcapacitytotgrain_d, postprocesssedenginecellcapacitytotgrain_r, out,
             grain, issi)},
      {"potential", 0.0204, 0.6563506, 0.9767573,
       TWINS(postprocesssedenginecelltranpotwettotsum_d, postprocesssedenginecelltranpotwettotsum_r, out,
             issi),
       TWINS(postprocesssedenginecelltranpotwettotgrain_d, postprocesssedenginecelltranpotwettotgrain_r, out,
             grain, issi)},
      {"bed potential", 0.0051, 0.6563506 / 4, 0.9767573 / 4,
       TWINS(postprocesssedenginecelltranpotwetbedsum_d, postprocesssedenginecelltranpotwetbedsum_r, out,
             issi),
       TWINS(postprocesssedenginecelltranpotwetbedgrain_d, postprocesssedenginecelltranpotwetbedgrain_r, out,
             grain, issi)},
      {"suspended potential", 0.0102, 0.6563506 / 2, 0.9767573 / 2,
       TWINS(postprocesssedenginecelltranpotwetsussum_d, postprocesssedenginecelltranpotwetsussum_r, out,
             issi),
       TWINS(postprocesssedenginecelltranpotwetsusgrain_d, postprocesssedenginecelltranpotwetsusgrain_r, out,
             grain, issi)},
      {"concentration potential", 0.0102, 0.3281753, 5256.864,
       TWINS(postprocesssedenginecellconcpottotsum_d, postprocesssedenginecellconcpottotsum_r, out, issi),
       TWINS(postprocesssedenginecellconcpottotgrain_d, postprocesssedenginecellconcpottotgrain_r, out, grain,
             issi)},
      {"suspended concentration potential", 0.0051, 0.3281753 / 2, 5256.864 / 2,
       TWINS(postprocesssedenginecellconcpotsussum_d, postprocesssedenginecellconcpotsussum_r, out, issi),
       TWINS(postprocesssedenginecellconcpotsusgrain_d, postprocesssedenginecellconcpotsusgrain_r, out, grain,
             issi)},
      {"erosion", 7e-5, 194.5886, 950.0650,
       TWINS(postprocesssedenginecellerosratetotsum_d, postprocesssedenginecellerosratetotsum_r, out, issi)},
      {"deposition", 4.5e-5, 125.0927, 610.7561,
       TWINS(postprocesssedenginecelldeporatetotsum_d, postprocesssedenginecelldeporatetotsum_r, out, issi)},
      {"bed change", -5e-5, -51.84, -1316.736,
       TWINS(postprocesssedenginecellbedchangerateeqsum_d, postprocesssedenginecellbedchangerateeqsum_r,
             b.setup, out, issi),
       TWINS(postprocesssedenginecellbedchangerateeqgrain_d, postprocesssedenginecellbedchangerateeqgrain_r,
             b.setup, grain, out, issi)},
      {"mean fall velocity", nounits, 0.04, 0.012192,
       TWINS(postprocesssedenginecellfallvelocitysum_d, postprocesssedenginecellfallvelocitysum_r, out,
             *issi)},
      {"fall velocity", nounits, 0.1, 0.03048,
       TWINS(postprocesssedenginecellfallvelocitygrain_d, postprocesssedenginecellfallvelocitygrain_r, 2, out,
             *issi)},
      {"critical shear", nounits, 0.01, 0.4788025,
       TWINS(copysedenginecellcriticalsheargrain_d, copysedenginecellcriticalsheargrain_r, 1, out, *issi)},
      {"correction", 0.6, 0.6, 0.6,
       TWINS(postprocesssedenginecorfactotsum_d, postprocesssedenginecorfactotsum_r, out)},
      {"bed correction", 0.3272727, 0.3272727, 0.3272727,
       TWINS(postprocesssedenginecorfacbedsum_d, postprocesssedenginecorfacbedsum_r, out)},
      {"suspended correction", 0.5789474, 0.5789474, 0.5789474,
       TWINS(postprocesssedenginecorfacsussum_d, postprocesssedenginecorfacsussum_r, b.control, out)},
      {"class correction", 0.8, 0.8, 0.8,
       TWINS(postprocesssedenginecorfactotgrain_d, postprocesssedenginecorfactotgrain_r, 2, out)},
      {"class bed correction", 0.4, 0.4, 0.4,
       TWINS(postprocesssedenginecorfacbedgrain_d, postprocesssedenginecorfacbedgrain_r, 2, out)},
      {"class suspended correction", 0.5, 0.5, 0.5,
       TWINS(postprocesssedenginecorfacsusgrain_d, postprocesssedenginecorfacsusgrain_r, 1, out)},
      {"rate", nounits, 0.3860886, 0.1751268,
       TWINS(postprocesssedenginefacetranratetotsum_d, postprocesssedenginefacetranratetotsum_r, b.control,
             out, *issi),
       TWINS(postprocesssedenginefacetranratetotgrain_d, postprocesssedenginefacetranratetotgrain_r,
             b.control, grain, out, *issi),
       true},
      {"bed rate", nounits, 0.1415658, 0.06421317,
       TWINS(postprocesssedenginefacetranratebedsum_d, postprocesssedenginefacetranratebedsum_r, b.control,
             out, *issi),
       TWINS(postprocesssedenginefacetranratebedgrain_d, postprocesssedenginefacetranratebedgrain_r,
             b.control, grain, out, *issi),
       true},
      {"suspended rate", nounits, 0.2445228, 0.1109137,
       TWINS(postprocesssedenginefacetranratesussum_d, postprocesssedenginefacetranratesussum_r, b.control,
             out, *issi),
       TWINS(postprocesssedenginefacetranratesusgrain_d, postprocesssedenginefacetranratesusgrain_r,
             b.control, grain, out, *issi),
       true},
      {"face capacity", nounits, 0.6434810, 0.2918781,
       TWINS(postprocesssedenginefacetrancapactotsum_d, postprocesssedenginefacetrancapactotsum_r, b.control,
             out, *issi),
       TWINS(postprocesssedenginefacetrancapactotgrain_d, postprocesssedenginefacetrancapactotgrain_r,
             b.control, grain, out, *issi),
       true},
      {"bed capacity", nounits, 0.4 * 0.6434810, 0.4 * 0.2918781,
       TWINS(postprocesssedenginefacetrancapacbedsum_d, postprocesssedenginefacetrancapacbedsum_r, b.control,
             out, *issi),
       TWINS(postprocesssedenginefacetrancapacbedgrain_d, postprocesssedenginefacetrancapacbedgrain_r,
             b.control, grain, out, *issi),
       true},
      {"suspended capacity", nounits, 0.6 * 0.6434810, 0.6 * 0.2918781,
       TWINS(postprocesssedenginefacetrancapacsussum_d, postprocesssedenginefacetrancapacsussum_r, b.control,
             out, *issi),
       TWINS(postprocesssedenginefacetrancapacsusgrain_d, postprocesssedenginefacetrancapacsusgrain_r,
             b.control, grain, out, *issi),
       true},
      {"active fraction", 0.48, 0.48, 0.48,
       TWINS(postprocesssedenginecellactivefractionsgrain_d, postprocesssedenginecellactivefractionsgrain_r,
             out, 1)},
      {"active density", 2.7, 86.86993, 1391.523,
       TWINS(postprocesssedenginecelldrydensityactive_d, postprocesssedenginecelldrydensityactive_r, out,
             issi)},
      {"active porosity", 0.43, 0.43, 0.43,
       TWINS(postprocesssedenginecellporosityactive_d, postprocesssedenginecellporosityactive_r, out)},
      {"active thickness", 0.17, 0.17, 0.17,
       TWINS(postprocesssedenginecellthicknessactive_d, postprocesssedenginecellthicknessactive_r, out)},
      {"exchange density", 2.7, 86.86993, 1391.523,
       TWINS(postprocesssedenginecelldrydensityexchange_d, postprocesssedenginecelldrydensityexchange_r, out,
             issi)}};
  return all;
}

const quantity& named(const std::string& name)
{
  // The name must be in the table, since the entry found is used at once.
  return *std::ranges::find(quantities(), name, &quantity::name);
}

double fetch(basin& subbasin, const std::string& name, int entry = 1, unitflag issi = {})
{
  return named(name).whole(subbasin, named(name).length(subbasin), issi)(entry);
}

// Dry density, porosity, and the porosity of the exchange.
const twins depositresults[] = {
    TWINS(postprocesssedenginecelldrydensitydeposition_d, postprocesssedenginecelldrydensitydeposition_r,
          b.control, out, issi),
    TWINS(postprocesssedenginecellporositydeposition_d, postprocesssedenginecellporositydeposition_r, out),
    TWINS(postprocesssedenginecellporosityexchange_d, postprocesssedenginecellporosityexchange_r, b.grains,
          out)};

values readeverything(basin& subbasin, bool backwards = false)
{
  const int cells = subbasin.size.numcellsint;
  std::vector<values> results(quantities().size());
  for (std::size_t i = 0; i < results.size(); ++i) {
    // Results are read in either direction but stored under their own index, so both directions
    // return lists that can be compared.
    const std::size_t n = backwards ? results.size() - 1 - i : i;
    const quantity& row = quantities()[n];
    SCOPED_TRACE(row.name);
    for (const double value : row.whole(subbasin, row.length(subbasin), true)) results[n].push_back(value);
    if (row.ofclass.doubles)
      for (const double value : row.ofclass(subbasin, row.length(subbasin), true, 2))
        results[n].push_back(value);
  }

  values all;
  const auto keep = [&](const auto& entries) { all.insert(all.end(), entries.begin(), entries.end()); };
  for (const values& result : results) keep(result);
  for (const twins& result : depositresults) keep(result(subbasin, cells));
  keep(TWINS(postprocesssedengineactivelayercellaveragedper_d,
             postprocesssedengineactivelayercellaveragedper_r, out, 50)(subbasin, subbasin.size.numcells));
  Array1<float> competence(cells);
  postprocesssedenginecompetence_r(subbasin.engine, subbasin.control, competence);
  keep(competence);
  Array1<double> byclass(subbasin.grains.numgrains, untouched);
  for (int k = 1; k <= subbasin.size.numfaces; ++k) {
    postprocesssedenginefacetrancapacbedface_d(subbasin.engine, subbasin.control, subbasin.setup, k, byclass);
    keep(byclass);
  }
  return all;
}

// A dry slope with an outlet at its foot.
std::unique_ptr<basin> slope(const std::function<void(sedcontroltype&)>& choose)
{
  const meshes::hostarrays mesh = meshes::rectangle(4, 2, 30, 30);
  auto flow = std::make_unique<solverregiontype>();
  // The second row lies 2 ft above the first, out of reach of the spring in cell 1. The water runs
  // down the first row to the cell of height 0, where the outlet is.
  regions::build(*flow, mesh, tables::hollow(mesh, {3, 2, 1, 0, 5, 4, 3, 2}, 0.2));
  hydraulicsetup::sethydraulicsextbdryfgrad(flow->setup, Array1<int>{regions::edgecell(*flow, 120, 15)});
  flow->setup.cellextbdryfgradval.fill(-0.02);
  auto built = std::make_unique<basin>();
  built->flow = std::move(flow);
  sediment::definegrains(built->grains, {0.1, 0.4, 2});
  choose(built->control);
  sediment::initialise(built->region, built->size, built->grains, *built->flow, {.subregions = 2});
  sediment::check(*built);
  return built;
}

// A spring wets the lower row of cells, and then drains the first of them.
void stepslope(basin& subbasin, int step)
{
  regions::inflow(*subbasin.flow, 1, step <= 7 ? 20 : -20);
  sediment::step(subbasin, 30);
}

values stateof(const basin& subbasin)
{
  // Bed heights, fractions, thicknesses and densities belong to the state as well as the
  // concentrations, so a reading that disturbs the bed is noticed too.
  values all(subbasin.bathy.subcellzb.begin(), subbasin.bathy.subcellzb.end());
  const sedenginetype& engine = subbasin.engine;
  for (const Array2<double>* table :
       {&engine.tranenginetot.cellstate, &engine.tranenginebed.cellstate, &engine.sedbed.fracgrain,
        &engine.sedbed.layerthickness, &engine.sedbed.layerdrydensity})
    all.insert(all.end(), table->data(), table->data() + table->rows() * table->columns());
  return all;
}

} // namespace

TEST(SedimentResults, EveryQuantityComesInEveryUnitAndBothPrecisions)
{
  channel c;
  for (const quantity& row : quantities())
    for (const unitflag issi : {unitflag(), unitflag(false), unitflag(true)}) {
      if (!issi && !row.internal) continue;
      SCOPED_TRACE(row.name + (!issi ? "" : *issi ? ", SI" : ", US"));
      const double expected = !issi ? *row.internal : *issi ? row.si : row.us;
      const int length = row.length(c), entry = row.isbyface ? channel::middle : 1;
      EXPECT_CLOSE(row.whole(c, length, issi)(entry), expected);
      // Adding up the classes finds a procedure that ignores its class, as it would give twice the
      // whole.
      if (!row.ofclass.doubles) continue;
      EXPECT_CLOSE(row.ofclass(c, length, issi, 1)(entry) + row.ofclass(c, length, issi, 2)(entry), expected);
    }
}

TEST(SedimentResults, SingleCellsAndListsShowTheirOwnEntries)
{
  channel c;
  // Cell 3 lies behind the two internal cells. It stands twice in the list, so results must follow
  // the list and not the order of the mesh.
  const int boundary = 3;
  put(getsedengineconctotcell(c.engine, boundary), {0.25, 0.75});
  const Array1<int> cells{boundary, 1, boundary};
  Array1<double> result(3);
  postprocesssedenginecellconctotcellssum_d(c.engine, result, cells, true);
  // The classes add up to exactly 1, so the result is the conversion factor itself and needs no
  // tolerance.
  EXPECT_EQ(result(1), 515378.82);
  EXPECT_CLOSE(result(2), 1546.136);
  postprocesssedenginecellconctotcellsgrain_d(c.engine, result, cells, 2);
  EXPECT_EQ(values(result.begin(), result.end()), (values{0.75, 0.001, 0.75}));
  copysedengineconctotcell_d(c.engine, 1, result.view().part(1, 2));
  EXPECT_EQ(values(result.begin(), result.end()), (values{0.002, 0.001, 0.75}));

  float one = 0;
  copysedengineconctotcellsum_r(c.engine, boundary, one);
  EXPECT_EQ(one, 1);
  postprocesssedenginecellcapacitytotsumcell_r(c.engine, one, 2, true);
  EXPECT_CLOSE(one, 2576.894 / 2);
  // The cell comes before the class: class 2 in cell 1 has 0.001 / 0.5 = 0.002, whereas class 1 in
  // cell 2 has 0.0015.
  postprocesssedenginecellcapacitytotcellgrain_r(c.engine, one, 1, 2);
  EXPECT_CLOSE(one, 0.002);

  // The sum of all cells has the factor in single precision.
  put(getsedengineconctotcell(c.engine, 1), {0.25, 0.75});
  // Floats of this size are 0.03125 apart, and 515378.8125 is the one nearest to 515378.82.
  EXPECT_EQ(fetch(c, "concentration", 1, true), 515378.8125);
}

TEST(SedimentResults, ClearWaterAndDryCellsHaveTheirFixedValues)
{
  channel c;
  getsedengineconctotcell(c.engine, 2).fill(0);
  // Without a load there are no weights for a mean. The factor is then 0, and the fall velocity is
  // 0.01, the same as that of class 1.
  EXPECT_EQ(fetch(c, "correction", 2), 0);
  EXPECT_CLOSE(fetch(c, "mean fall velocity", 2, false), 0.01);

  // Drying leaves the concentrations alone, so the total must still be 0.003. The other results
  // listed change to 0 or to the fixed factors 0.1 and 0.4.
  c.dry(1);
  const std::pair<const char*, double> cases[] = {{"correction", 0.1},
                                                  {"bed correction", 0.1},
                                                  {"suspended correction", 0.4},
                                                  {"class suspended correction", 0.4},
                                                  {"potential", 0},
                                                  {"erosion", 0},
                                                  {"deposition", 0},
                                                  {"suspended concentration", 0},
                                                  {"concentration", 0.003}};
  for (const auto& [name, expected] : cases) EXPECT_CLOSE(fetch(c, name), expected) << name;
}

TEST(SedimentResults, TheBedCorrectionFactorBringsTheFractionsInSuspensionUpToDate)
{
  channel c;
  c.control.fracsusmethodid = fracsus::transport;
  const View2<double> suspended = c.coeff.seddatasus.cells(1).tranpotwet;
  // In both sub-regions these are 0.8 and 0.3 of the total potentials, so the fractions worked out
  // from them equal those of setwater.
  put(suspended.column(1), {0.8 * 0.02, 0.3 * 0.01});
  put(suspended.column(2), {0.8 * 0.004, 0.3 * 0.002});
  c.coeff.cellfracsus.fill(0);
  // If the zeros were used as they are, the whole load would move on the bed and the factor would
  // be (0.0004 + 0.0004) / 0.003 = 0.267.
  c.coeff.uptodatecellfracsus = false;
  EXPECT_CLOSE(fetch(c, "bed correction"), 0.3272727);
}

TEST(SedimentResults, ThePotentialKeepsTheWetAreaOfItsStep)
{
  channel c;
  for (const double area : {100, 0}) {
    // The water may move on after the sediment's step. The mean still has to use the 50 ft2 of
    // that step, not the 100 or 0 that the solver holds now.
    c.flow->solver.cellareawet(1) = area;
    EXPECT_CLOSE(fetch(c, "potential"), 0.0204);
  }
}

TEST(SedimentResults, TheCapacityAtAnInletIsTheSameInAnyOrderOfTheCalls)
{
  // The bed change counts half the capacity of cell 1 as coming in, while both face results show
  // the full capacity at the inlet. What one reading leaves behind must not alter another.
  const std::function<void(channel&)> readings[] = {
      [](channel& c) {
        EXPECT_CLOSE(fetch(c, "bed change", 1), -5e-5);
        // Cell 2 gains 0.02 and passes on 0.01 slug/s, which over 100 ft2 and at a density of 2
        // raises it by 5e-5 ft/s. Its class 1 gains 0.012 - 0.006, hence 3e-5 below.
        EXPECT_CLOSE(fetch(c, "bed change", 2), 5e-5);
        EXPECT_CLOSE(computesedenginecellbedchangerateeqgraincell(c.engine, 1, 2), 3e-5);
      },
      [](channel& c) { EXPECT_CLOSE(fetch(c, "face capacity", channel::inlet, false), -0.6434810); },
      [](channel& c) {
        Array1<double> byclass(2);
        postprocesssedenginefacetrancapacbedface_d(c.engine, c.control, c.setup, channel::inlet, byclass);
        // Capacity times the share on the bed gives 4 * 0.003 * 0.2 = 0.0024 and 4 * 0.002 * 0.7 =
        // 0.0056, negative because the water enters.
        EXPECT_CLOSE(byclass(1), -0.0024);
        EXPECT_CLOSE(byclass(2), -0.0056);
      }};
  int order[] = {0, 1, 2};
  do {
    // Each of the six orders begins with a new channel, and its second round meets whatever the
    // first has kept.
    channel c;
    for (int round = 1; round <= 2; ++round)
      for (const int i : order) readings[i](c);
  } while (std::ranges::next_permutation(order).found);
}

TEST(SedimentResults, WaterThatFlowsBackCarriesTheCapacityOfTheRightCell)
{
  channel c;
  // Face 2 now gets its water from cell 2, whose capacity is half that of cell 1.
  c.faceflow(channel::middle) = -4;
  EXPECT_CLOSE(fetch(c, "face capacity", channel::middle, false), -0.6434810 / 2);
}

TEST(SedimentResults, AListOfFacesMayBeEmptyOrLongerThanTheMesh)
{
  channel c;
  // As out has a spare entry, the list of faces is one shorter. A length of 0 leaves just the
  // spare entry to be checked, and 20 exceeds the seven faces by repeating the inlet.
  const twins listed =
      TWINS(postprocesssedenginefacetrancapactotsum_d, postprocesssedenginefacetrancapactotsum_r, b.control,
            out, false, Array1<int>(out.size() - 1, channel::inlet));
  for (const int length : {0, 20})
    for (const double capacity : listed(c, length)) EXPECT_CLOSE(capacity, -0.6434810);
}

TEST(SedimentResults, ActiveFractionsAreWeightedByArea)
{
  channel c;
  Array2<double> table(3, 2, untouched);
  Array2<float> singles(3, 2, untouched);
  postprocesssedenginecellactivefractions_d(c.engine, table);
  postprocesssedenginecellactivefractions_r(c.engine, singles);
  double one = 0;
  float single = 0;
  postprocesssedenginecellactivefractionscellgrain_d(c.engine, one, 1, 1);
  postprocesssedenginecellactivefractionscellgrain_r(c.engine, single, 1, 1);
  for (const double fraction : values{table(1, 1), singles(1, 1), 1 - table(1, 2), one, single})
    EXPECT_CLOSE(fraction, 0.48);
  EXPECT_EQ(table(3, 1), untouched);
}

TEST(SedimentResults, TheMedianOfACellIsThatOfItsMixture)
{
  channel c;
  // A cell without sediment shows the lower limit of the smallest class, 0.3048 mm.
  c.sub(2, 1).fracgrain.fill(0);
  const Array1<double> medians =
      TWINS(postprocesssedengineactivelayercellaveragedper_d,
            postprocesssedengineactivelayercellaveragedper_r, out, 50)(c, c.size.numcells);
  // With 0.48 in class 1 the median lies 0.02 / 0.52 of the way into class 2, on a logarithmic
  // scale: 0.6096 * 2^0.0385 = 0.6261. Averaging the medians of the sub-regions would give 0.617
  // instead.
  EXPECT_CLOSE(medians(1), 0.6260702);
  EXPECT_CLOSE(medians(2), 0.3048);
  EXPECT_EQ(medians(c.size.numcells), 0);
  Array1<float> internal(2);
  postprocesssedengineactivelayercellaveragedper_r(c.engine, internal, 100);
  EXPECT_CLOSE(internal(1), 1.2192);
}

TEST(SedimentResults, SubregionsHaveTheirOwnMediansAndVacantSlotsAMark)
{
  channel c;
  // Sub-region s of cell j has slot 3 * (j - 1) + s. As each cell uses two of its three, slots 3
  // and 6 are vacant.
  Array1<double> slots(6);
  postprocesssedengineactivelayersubcellaveragedper_d(c.engine, slots, 50);
  // The first sub-region needs 0.3 of the 0.8 in class 2, so 0.6096 * 2^0.375 = 0.7906. The second
  // has its median in class 1: 0.3048 * 2^(0.5 / 0.6) = 0.5431.
  EXPECT_CLOSE(slots(1), 0.7905534);
  EXPECT_CLOSE(slots(2), 0.5430919);
  EXPECT_EQ(slots(3), unsetnumber);
  EXPECT_CLOSE(slots(4), 0.6096);

  Array1<float> singles(7, untouched);
  // In single precision a short array is filled as far as it goes and a long one keeps its tail,
  // while the double version stops at a short one.
  postprocesssedengineactivelayersubcellaveragedper_r(c.engine, singles.view().part(1, 1), 50);
  EXPECT_CLOSE(singles(1), 0.7905534);
  EXPECT_EQ(singles(2), untouched);
  postprocesssedengineactivelayersubcellaveragedper_r(c.engine, singles, 50);
  EXPECT_EQ(singles(6), -infinity);
  EXPECT_EQ(singles(7), untouched);

  stops::expectstop(
      [&] { postprocesssedengineactivelayersubcellaveragedper_d(c.engine, slots.view().part(1, 3), 50); },
      "/= maxSedSubcellTotal");
}

TEST(SedimentResults, TheCompetenceSolvesTheShieldsCriterion)
{
  // The diameter is inversely proportional to the criterion. The figures fit 0.03 times the
  // mobility for Wu, which ignores the given 0.06. Shields takes the first given value without the
  // mobility, which halves the diameter; with none given, 0.03 * 0.5 doubles it. A criterion of 0
  // lets grains of any size move.
  const struct {
    int method;
    Array1<double> given;
    double mobility, diameter;
  } cases[] = {{incipmotion::wu, {0.06}, 1, 9.862518},
               {incipmotion::shields, {0.06, 0.045}, 7, 9.862518 / 2},
               {incipmotion::shields, {}, 0.5, 9.862518 * 2},
               {incipmotion::wu, {}, 0, infinity}};
  channel c;
  // The control keeps the address of this constant, which must therefore outlive the calls below.
  const double grav = 32.174;
  c.control.grav = &grav;
  c.coeff.sedhydro.waterdensity.fill(1.94);
  put(c.coeff.sedhydro.cellbedsheartotal.view(), {0.1, 0});
  for (const auto& row : cases) {
    c.control.incipmotionnoncohmethodid = row.method;
    c.control.thetacruser = row.given;
    c.control.scalemobility = row.mobility;
    Array1<float> competence(2);
    postprocesssedenginecompetence_r(c.engine, c.control, competence);
    EXPECT_FLOAT_EQ(competence(1), row.diameter);
    EXPECT_EQ(competence(2), 0);
  }
}

TEST(SedimentResults, DepositsAreThoseOfTheLastStepAndADryCellShowsItsBed)
{
  channel c;
  // Deposits of class 1 have a density of 5 * 0.5 = 2.5 and a porosity of 0.5, those of class 2
  // have 2.5 * 0.7 = 1.75 and 0.3. At an exchange density of 2 the exchange porosities are 1 - 2 *
  // 0.2 = 0.6 and 1 - 2 * 0.4 = 0.2.
  put(c.grains.rhosed.view(), {5, 2.5});
  put(c.grains.rhosedinv.view(), {0.2, 0.4});
  put(c.grains.solidity.view(), {0.5, 0.7});
  c.control.drydensitydepononcohmethodid = drydensitydepononcoh::colby;
  c.bed.fracgrain.fill(0.5);
  c.bed.solidityactive.fill(0.6);
  // The bed shows this density and a porosity of 1 - 0.6 = 0.4. Its even mixture has the same
  // exchange porosity, 1 - 2 * (0.5 * 0.2 + 0.5 * 0.4) = 0.4.
  c.bed.drydensityexch.fill(2);
  c.dry(1);
  const auto expectdeposit = [&](int j, const values& expected) {
    for (int i = 0; i < 3; ++i) EXPECT_CLOSE(depositresults[i](c, 2)(j), expected[i]) << "result " << i;
  };
  const auto settle = [&](const values& rates) {
    put(c.coeff.seddatatot.cells(2).deporate.column(1), rates);
  };

  // At variable density only the step may set them.
  settle({1, 0});
  c.control.drydensitymethodid = drydensitybulk::variable;
  // These marks say that no step has set the deposits. Although class 1 settles in cell 2, a
  // reading must then show the bed and not work out a deposit itself.
  c.bed.fracgraindepo.fill(sedbedmodule::notgiven);
  c.bed.soliditydepo.fill(sedbedmodule::notgiven);
  expectdeposit(2, {2, 0.4, 0.4});

  c.control.drydensitymethodid = drydensitybulk::constant;
  expectdeposit(2, {2.5, 0.5, 0.6});
  settle({0, 1});
  expectdeposit(2, {1.75, 0.3, 0.2});
  expectdeposit(1, {2, 0.4, 0.4});
  // Cell 2 keeps its deposition rate, but once dry it shows its bed.
  c.dry(2);
  expectdeposit(2, {2, 0.4, 0.4});
}

TEST(SedimentResults, ReadingChangesNeitherTheRunNorLaterResults)
{
  const std::pair<const char*, std::function<void(sedcontroltype&)>> models[] = {
      {"total load", [](sedcontroltype&) {}},
      {"moving bed of variable density",
       [](sedcontroltype& control) {
         control.updatebedelevation = true;
         control.drydensitymethodid = drydensitybulk::variable;
       }},
      {"bed load", [](sedcontroltype& control) { control.sedtranmodel = tranmodel::bed; }}};
  for (const auto& [name, choose] : models) {
    SCOPED_TRACE(name);
    // Two equal basins take the same steps; one is read before each of them, even before the
    // first, the other after the last.
    const auto read = slope(choose), unread = slope(choose);
    for (int step = 1; step <= 10; ++step) {
      const values results = readeverything(*read);
      EXPECT_TRUE(std::ranges::all_of(results, [](double value) { return std::isfinite(value); })) << step;
      stepslope(*read, step);
      stepslope(*unread, step);
    }
    EXPECT_GT(read->coeff.numcellsactive, 0);
    // The upper row accounts for four inactive cells, so at least one cell of the lower row must
    // be dry at the end.
    EXPECT_GT(read->coeff.numcellsinactive, 4);
    // The comparison is exact, since even a difference in rounding would mean that reading had
    // affected the run.
    EXPECT_EQ(stateof(*read), stateof(*unread));
    EXPECT_EQ(readeverything(*read), readeverything(*unread, true));
  }
}

TEST(SedimentResults, WithoutATotalLoadItsResultsAreZero)
{
  const auto built = slope([](sedcontroltype& control) { control.sedtranmodel = tranmodel::bedsuspended; });
  stepslope(*built, 1);
  for (const char* name :
       {"concentration", "suspended concentration", "capacity", "deposition", "mean fall velocity",
        "bed change", "correction", "bed correction", "suspended correction", "rate", "bed capacity"})
    for (const double value : named(name).whole(*built, named(name).length(*built), true))
      EXPECT_EQ(value, 0) << name;
  // Bed and suspended loads are computed separately here, so the row of total concentrations is
  // empty, and the tracker must accept empty arrays.
  EXPECT_TRUE(getsedengineconctotcell(built->engine, 1).empty());
  updatesedenginemaxminconctot_r(built->engine, 1, {}, {}, {}, {});
}

TEST(SedimentResults, TrackersKeepTheFirstDayOfEachExtreme)
{
  // Days are hours / 24, so 36 h is day 1.5 and 60 h is day 2.5. A negative time is ignored, and
  // the equal value at 48 h does not move the day of the first.
  const struct {
    float hours, value;
    std::vector<float> kept; // highest, lowest, and their days
  } calls[] = {{-1, 9, {-99, 99, -1, -1}},
               {0, 2, {2, 2, 0, 0}},
               {36, 3, {3, 2, 1.5, 0}},
               {48, 3, {3, 2, 1.5, 0}},
               {60, 1, {3, 1, 1.5, 2.5}}};
  channel c;
  for (const bool isbed : {false, true}) {
    Array1<float> highest(2, -99), lowest(2, 99), dayofhighest(2, -1), dayoflowest(2, -1);
    for (const auto& call : calls) {
      if (isbed) {
        // The tracker follows the lowest sub-cell, so the 50 must not appear as the highest
        // elevation.
        put(c.bathy.cells(1).subcellzb, {call.value, 50});
        updatesedenginemaxminbedelev_r(c.engine, call.hours, highest, lowest, dayofhighest, dayoflowest);
      } else {
        // Two classes with half the value each add up to it. The sum kept from the previous call
        // has to be dropped afterwards, or the tracker would see the old value.
        getsedengineconctotcell(c.engine, 1).fill(call.value / 2);
        transportengine::forgetresults(c.engine.tranenginetot);
        updatesedenginemaxminconctot_r(c.engine, call.hours, highest, lowest, dayofhighest, dayoflowest);
      }
      EXPECT_EQ((std::vector{highest(1), lowest(1), dayofhighest(1), dayoflowest(1)}), call.kept)
          << call.hours;
    }
  }
}
