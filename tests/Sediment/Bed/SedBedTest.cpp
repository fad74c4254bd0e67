/*
 * These tests fill a sediment bed through its flat arrays, its setters for single cells, its text
 * cards and its restart files, and read it back through getters or the arrays themselves. A region
 * supplies a bed with the sizes a test asks for. Two helpers turn a bed into the bytes of a
 * restart file and such bytes into a bed again, so files can be compared and damaged in memory.
 * Several tests also watch bedgradstateid, which counts accepted changes of the gradation. Bad
 * input ends either in a printed warning with the bed unchanged or in a stop whose message is
 * checked.
 */
#include "Common/src/FileUnits.h"
#include "InputOutput/src/InputLibraryCards.h"
#include "Sediment/src/Bed/SedBedAccessors.h"
#include "tests/Sediment/Bed/Beds.h"
#include "tests/support/Cards.h"
#include "tests/support/Logs.h"

#include <cstring>

using namespace beds;

namespace {

// Returns what the action writes to standard output. GoogleTest allows one capture at a time, so
// the action must not call this function itself.
std::string printed(const auto& action)
{
  testing::internal::CaptureStdout();
  action();
  return testing::internal::GetCapturedStdout();
}

// Gives each element its own 1-based position as value, so an expected number in a test tells
// which place of the flat array was read.
Array1<float> counting(int size)
{
  Array1<float> values(size);
  std::iota(values.begin(), values.end(), 1.0f);
  return values;
}

// Both helpers below connect this one unit anew to a file of their own before they use it.
constexpr int restartunit = 32;

// Reads the file as soon as writesedbed returns, without closing the unit, so that call has to
// have passed on all its bytes by then.
std::string saved(const sedbedtype& bed)
{
  const std::string file = logs::fresh("sed-bed-saved.restart");
  connectunit(restartunit, file, Opening::overwrite);
  writesedbed(bed, restartunit);
  return logs::contents(file);
}

void restore(sedbedtype& bed, const std::string& bytes)
{
  const std::string file = logs::fresh("sed-bed-restored.restart");
  // The stream is a temporary that closes at the end of this statement, so the bytes are in the
  // file before the unit is connected to it.
  std::ofstream(file) << bytes;
  connectunit(restartunit, file, Opening::read);
  restartsedbed(bed, restartunit);
}

} // namespace

TEST(SedBed, StartsWithNothingGivenAndCanBeMadeAgain)
{
  region many({.subregions = {1, 0, 2}}), one({.grains = 1});
  const std::int64_t counter = many.bed.bedgradstateid;
  // The second call meets a bed that is already released and must do no harm. Neither call may
  // reset the counter, which goes up by just one when the bed is made again.
  deallocatesedbed(many.bed);
  deallocatesedbed(many.bed);
  for (region* r : {&many, &one}) initsedbed(r->bed, r->grains, r->size, r->parallel);
  EXPECT_EQ(many.bed.bedgradstateid, counter + 1);
  EXPECT_EQ(getsedbednumsubregions(many.bed, 2), 0);
  EXPECT_EQ(getsedbednumlayers(many.bed, 3, 2), 5);
  EXPECT_EQ(getsedbedlayerthicknesscellsubregionlayer(many.bed, 3, 2, 5), notgiven);
  EXPECT_EQ(getsedbedfractioncellsubregionlayergrain(many.bed, 3, 2, 5, 2), notgiven);
  EXPECT_EQ(getsedbedfracdepocellsubregiongrain(many.bed, 3, 2, 2), notgiven);
  // With a single grain class the fraction can only be 1, and here the thickness too has a value
  // at once, unlike in the other bed.
  EXPECT_EQ(one.sub().layerthickness(5), 1e5);
  EXPECT_EQ(one.sub().fracgrain(1, 5), 1);
  EXPECT_EQ(one.sub().solidityactive, 0);
}

// Cells of 2 and 1 sub-regions with one reserved in each take 3 + 2 = 5 places. Grains run
// fastest, then layers, then places: 3 grains * 2 layers * 5 places = 30 fractions. Cell 2 starts
// after 3 places, thus at fraction 3 * 6 + 1 = 19 and at thickness 3 * 2 + 1 = 7.
TEST(SedBed, FlatArraysLeaveRoomForReservedSubregions)
{
  region r({3, 2, {2, 1}, 1});
  setsedbedfractionsarray_r(r.bed, counting(30));
  setsedbedlayerthicknessarray_r(r.bed, counting(10));
  setsedbeddrydensityarray_r(r.bed, counting(10));
  expectnear(getsedbedfractioncellsubregionlayer(r.bed, 1, 2, 2), {10, 11, 12});
  expectnear(getsedbedactivelayerfraccellsubregion(r.bed, 2, 1), {19, 20, 21});
  expectnear(getsedbedcelllayerthicknesssubregion(r.bed.cells(2), 1), {7, 8});
  EXPECT_EQ(r.sub(2).activethicknesspotential, 7);
  Array2<double> copies(2, 2);
  copysedbeddrydensitycellsubregion(r.bed, copies.row(1), 1, 2);
  // Cell 1, sub-region 2 has the densities 3 and 4. Just row 1 of the copies was passed, so row 2
  // keeps its 0.
  expectnear(copies.column(2), {4, 0});

  setsedbedactivelayersubcellfractionsarray_r(r.bed, r.bathy, counting(5), 2);
  setsedbedactivelayercellfractionsarray_r(r.bed, r.bathy, counting(2), 3);
  // Column 2 is the second layer, which both setters reach as well. Grain 1 keeps 22, grain 2 gets
  // the value of place 4, and grain 3 the value of cell 2.
  expectnear(r.sub(2).fracgrain.column(2), {22, 4, 2});

  const Array1<float> negative(10, -0.5f);
  stops::expectstop([&] { setsedbedlayerthicknessarray_r(r.bed, negative); },
                    "ERROR:  Problem setting bed layer thickness");
  stops::expectstop([&] { setsedbeddrydensityarray_r(r.bed, negative); },
                    "ERROR:  Problem setting bed layer dry density");
  stops::expectstop([&] { setsedbedactivelayercellfractionsarray_r(r.bed, r.bathy, negative, 1); },
                    "Problem setting subcell grain fractions");
}

// Two thicknesses serve four layers by repeating the last. Values beyond the four layers or the
// two grains, such as the fifth density and the 9s, are ignored.
TEST(SedBed, TheLastValueServesTheLayersBelow)
{
  region r({2, 4, {1, 2}});
  setsedbedlayerthicknesscell(r.bed, 2, numbers{0.1, 0.2});
  setsedbeddrydensitycellsubregion(r.bed, numbers{1, 2, 3, 4, 5}, 2, 2);
  setsedbedfractionscelllayers(r.bed, 2, table({{1, 0, 9}, {0.3, 0.7, 9}}));
  expectnear(r.sub(2, 2).layerthickness, {0.1, 0.2, 0.2, 0.2});
  expectnear(r.sub(2, 2).layerdrydensity, {1, 2, 3, 4});
  expectnear(r.sub(2, 2).fracgrain.column(4), {0.3, 0.7});
  expectnear(r.sub(1).layerthickness, {1, 1, 1, 1});
  EXPECT_EQ(r.sub(2, 1).layerdrydensity(1), notgiven);

  setsedbedlayerthicknesscellsubregionlayer(r.bed, 3, 2, 2, 2);
  setsedbedlayerthicknessconst(r.bed, 2);
  // The potential keeps the 0.1 from setsedbedlayerthicknesscell; neither a change of layer 2 nor
  // the constant touches it.
  EXPECT_EQ(r.sub(2, 2).activethicknesspotential, 0.1);
}

TEST(SedBed, TakesTheFractionsOfEachCell)
{
  region r({3, 5, {1, 2}});
  const std::int64_t counter = r.bed.bedgradstateid;
  // Each inner list is a column, so this is a table of 3 grains by 2 cells.
  Array2<double> given = table({{0.2, 0.5, 0.3}, {0.1, 0.1, 0.8}});
  EXPECT_EQ(
      printed([&] { setsedbedfractionsvar1d(r.bed, given); }),
      " DEBUG: SETSedBedFractionsVar1D: numCells: 2, numFrac: 3\n DEBUG: SETSedBedFractionsVar1D: Pass\n");
  expectnear(r.sub(2, 2).fracgrain.column(5), {0.1, 0.1, 0.8});

  // Even so small a negative value has the whole table refused, with a warning and no stop. The
  // old fractions and the counter stay.
  given(3, 2) = -1e-12;
  EXPECT_TRUE(printed([&] { setsedbedfractionsvar1d(r.bed, given); }).ends_with("Invalid fraction values\n"));
  EXPECT_EQ(printed([&] { setsedbedfractionslayers(r.bed, given); }), " WARNING: Invalid fraction values\n");
  expectnear(r.sub(2, 2).fracgrain.column(5), {0.1, 0.1, 0.8});
  EXPECT_EQ(r.bed.bedgradstateid, counter + 1);

  // This form has cells as rows and grains as columns, so cell 2 reads 0.4, 0.5 and 0.1 across the
  // lists.
  setsedbedfractionsvar2d(r.bed, table({{1, 0.4}, {0, 0.5}, {0, 0.1}}));
  expectnear(r.sub(2, 2).fracgrain.column(5), {0.4, 0.5, 0.1});
  EXPECT_EQ(r.bed.bedgradstateid, counter + 2);

  stops::expectstop([&] { setsedbedfractionsvar1d(r.bed, Array2<double>(2, 2)); },
                    "Var1D: Invalid number of sediment fractions");
  stops::expectstop([&] { setsedbedfractionsvar1d(r.bed, Array2<double>(3, 3)); },
                    "Var1D: Invalid number of cells");
  stops::expectstop([&] { setsedbedfractionsconst(r.bed, numbers(4)); },
                    " ERROR: Invalid number of sediment fractions");
}

// Fractions of 30 and 70 become 0.3 and 0.7, and 0.6096 m become 2 ft. Card names depend on case:
// the lower-case one only draws a warning.
TEST(SedBed, ReadsCards)
{
  region r;
  int unit =
      cards::open("FRACTIONS 30 70\n! deep\nfractions 1 0\nBED_LAYER_THICKNESS_INIT 0.6096 m\nEND_BED\n");
  EXPECT_EQ(printed([&] { EXPECT_EQ(readsedbed(r.bed, unit), inputlibrary::endofblock); }),
            "FONT= ORANGE\nWARNING: READSedBed: Could not find card: fractions\n");
  expectnear(r.sub().fracgrain.column(5), {0.3, 0.7});
  expectnear(r.sub().layerthickness, {2, 2, 2, 2, 2}, 1e-9);

  unit = cards::open("BED_LAYER_THICKNESS_INITIAL 3\n");
  EXPECT_TRUE(printed([&] {
                EXPECT_EQ(readsedbed(r.bed, unit), inputlibrary::endoffile);
              }).ends_with("Unexpected end of file reading card:\n"));
  // The thickness read before the file ended is kept, and without a unit it counts as feet.
  EXPECT_EQ(r.sub().layerthickness(2), 3);
  cards::expectstop(
      "FRACTIONS 0 0\n", [&](int file) { readsedbed(r.bed, file); }, "ERROR: Invalid Card Specification");
}

TEST(SedBed, ComesBackFromARestartFile)
{
  region r({.subregions = {1, 1}}), fresh({.subregions = {1, 1}});
  r.control.drydensitymethodid = drydensitybulk::variable;
  // Thirds have no exact binary form, so they show whether the file keeps full precision.
  setsedbedfractionscelllayers(r.bed, 2, table({{0.1, 0.9}, {1.0 / 3, 2.0 / 3}}));
  setsedbedlayerthicknesscell(r.bed, 2, numbers{0.1, 0.7});
  r.check();
  const std::string bytes = saved(r.bed);
  EXPECT_EQ(bytes.size(), 626u);

  const std::int64_t counter = fresh.bed.bedgradstateid;
  restore(fresh.bed, bytes);
  EXPECT_EQ(saved(fresh.bed), bytes);
  EXPECT_EQ(fresh.sub(2).fracmass(1, 5), r.sub(2).fracmass(1, 5));
  EXPECT_EQ(fresh.bed.bedgradstateid, counter + 1);
  // With one grain class the file is 22 bytes long. The next test cuts a longer file at that
  // length and finds the ID of the first cell gone.
  EXPECT_EQ(saved(region({.grains = 1}).bed).size(), 22u);
}

TEST(SedBed, RefusesADamagedOrForeignRestartFile)
{
  region r({.subregions = {1, 1}});
  const std::string good = saved(r.bed);
  // Overwrites as many bytes as the type of the value has: 72 is an int of 4 bytes, -1.0 a double
  // of 8. They must end within the 626 bytes.
  const auto with = [&](int place, auto value) {
    std::string bytes = good;
    std::memcpy(&bytes[place], &value, sizeof value);
    return bytes;
  };
  const std::string baddata = "bed layer data at cell: +1";
  // Bytes 614 to 621 hold a double, which may be neither negative nor NaN, and the last four an
  // int. Messages count cells from 0, so +1 is the second cell.
  const std::pair<std::string, std::string> cases[] = {
      {good.substr(0, 625), baddata},
      {good.substr(0, 600), baddata},
      {with(622, 72), baddata},
      {with(614, std::nan("")), baddata},
      {with(614, -1.0), baddata},
      {good.substr(0, 22), "cell ID at cell: +0"},
      {saved(region({.grains = 3}).bed), "number of grain classes"},
      {saved(region().bed), "number of cells"},
      {saved(region({.subregions = {1, 2}}).bed), "number of sediment subregions at cell: +1"},
      {saved(region({2, 4, {1, 1}}).bed), "number of sediment bed layers at cell: +0"}};
  for (const auto& c : cases)
    stops::expectstop([&] { restore(r.bed, c.first); }, "RESTARTSedBed: Invalid " + c.second);

  stops::expectstop(
      [&] {
        // On Linux this device opens normally but fails writes as a full disk does, so the stop
        // comes from writing and not from connecting.
        connectunit(restartunit, "/dev/full", Opening::overwrite);
        writesedbed(r.bed, restartunit);
      },
      "WRITESedBed: Problem writing restart file");
}
