/*
 * These tests check that the getters, setters and copying functions for sediment coefficients, for
 * the total load and for flow results address the right cell, sub-region, grain or water. One
 * fixture sizes and allocates all three, and each test starts from its defaults. Values go in
 * through one form of access and are read back through another or from the arrays themselves,
 * which shows mixed-up indices and writes beyond the intended scope. The other tests cover
 * conversion of units, the limits within which setters take a value, and the stops for indices and
 * array sizes that don't fit.
 */
#include "Sediment/src/Coefficients/SedCoeffDataGetters.h"
#include "Sediment/src/Coefficients/SedCoeffDataSetters.h"
#include "Sediment/src/Coefficients/SedDataLoadAccess.h"
#include "Sediment/src/Coefficients/SedHydroResults.h"
#include "Sediment/src/Setup/SedGrains.h"
#include "Sediment/src/Setup/SedSize.h"
#include "Solver/src/Setup/Geometry2d.h"
#include "tests/support/Stops.h"

#include <cmath>
#include <vector>

using namespace surface;
using namespace sedcoeffdatamodule;
using namespace seddataloadmodule;
using namespace sedhydromodule;

namespace {

using numbers = std::vector<double>;

// Copies 1-based arrays, rows and columns alike into a vector, so that a test can compare them
// whole and print them when they differ.
numbers listof(const auto& values)
{
  numbers list;
  for (int i = 1; i <= values.size(); ++i) list.push_back(values(i));
  return list;
}

// Three cells of 2, 1 and 3 sub-regions with room for 3, 1 and 3, two boundary cells, four classes, and two
// waters.
struct SedCoeffDataAccess : testing::Test {
  sedsizetype size;
  sedgrainstype grains;
  geom2dtype geom2d;
  std::int64_t waterstateid = 0;
  sedcoeffdatatype coeff;
  // This reference and the next are parts of coeff, so whatever is set through them is seen by
  // functions that take coeff. They have to be declared after it.
  seddataloadtype& load = coeff.seddatatot;
  sedhydrotype& hydro = coeff.sedhydro;

  SedCoeffDataAccess()
  {
    // The 5 cells are the 3 internal ones and the 2 boundary cells. Some arrays cover all five,
    // others just the internal ones, and the tests on indices depend on the difference.
    size.numcells = geom2d.gridgeom.m = 5;
    size.numcellsint = geom2d.gridgeom.mi = 3;
    size.numfaces = geom2d.gridgeom.e = 2;
    size.numgrains = grains.numgrains = 4;
    size.numwater = 2;
    // Differences of neighbouring starts give the sub-regions in use: 3 - 1 = 2, 4 - 3 = 1 and 7 -
    // 4 = 3. The next line gives the places reserved, 7 in all.
    size.subregionstart = {1, 3, 4, 7};
    size.cellmaxsedsubregions = {3, 1, 3};
    size.facenumsedsubsegments = {0, 200};
    allocatesedcoeffdata(coeff, size);
    defaultsedcoeffdata(coeff, grains);
    // Only the address is kept, so grains has to live as long as coeff, which its earlier
    // declaration ensures.
    coeff.sedgrains = &grains;
    initsedhydro(hydro, geom2d, size.numwater, waterstateid, size.subregionstart, size.cellmaxsedsubregions);
    // The last argument asks for adaptation coefficients. Without it their array is not allocated.
    initseddataload(load, 5, 3, size.subregionstart, 2, size.facenumsedsubsegments, 4, true);
  }

  // Writes cell, sub-region and grain as the digits of one number, 312 for cell 3, sub-region 1,
  // grain 2, so a wrong value tells where it came from. This needs s and g below 10.
  static double tag(int j, int s, int g) { return 100 * j + 10 * s + g; }
  // Visits the sub-regions in use and leaves out reserved places, such as the third of cell 1.
  void foreachplace(const auto& work)
  {
    for (int j = 1; j <= 3; ++j)
      for (int s = 1; s <= size.subregionstart(j + 1) - size.subregionstart(j); ++s)
        for (int g = 1; g <= 4; ++g) work(j, s, g);
  }
};

TEST_F(SedCoeffDataAccess, EveryFormOfGetterFindsTheSameValue)
{
  foreachplace([&](int j, int s, int g) {
    getseddataloaderosratecellsubregiongrain(load, j, s, g) = tag(j, s, g);
    getsedcoeffdatafachidexpcellsubregiongrain(coeff, j, s, g) = tag(j, s, g);
  });
  // Reading starts only after all places are written. A setter that hit a neighbour would
  // otherwise go unnoticed if the right value came later. Note the order of indices: the load has
  // grain before sub-region, fachidexp has sub-region before grain.
  foreachplace([&](int j, int s, int g) {
    const numbers found = {load.cells(j).erosrate(g, s),
                           getseddataloaderosratecellsubregion(load, j, s)(g),
                           getseddataloaderosratecellgrain(load, j, g)(s),
                           getseddataloadcellerosratesubregiongrain(load.cells(j), s, g),
                           copyseddataloaderosratecellsubregion(load, j, s)(g),
                           copyseddataloadcellerosratesubregiongrain(load.cells(j), s, g),
                           coeff.cells(j).fachidexp(s, g),
                           getsedcoeffdatafachidexpcellsubregion(coeff, j, s)(g),
                           getsedcoeffdatafachidexpcellgrain(coeff, j, g)(s),
                           getsedcoeffdatacellhidexpsubregiongrain(coeff.cells(j), s, g)};
    EXPECT_EQ(found, numbers(found.size(), tag(j, s, g)));
    EXPECT_EQ(getseddataloaderosratedrycellsubregiongrain(load, j, s, g), 0);
    EXPECT_EQ(getsedcoeffdatacritshearcorcellsubregiongrain(coeff, j, s, g), 0);
  });
  EXPECT_EQ(listof(getseddataloaderosratecellgrain(load, 3, 2)), (numbers{312, 322, 332}));
  EXPECT_EQ(listof(getsedcoeffdatafachidexpcellsubregion(coeff, 1, 2)), (numbers{121, 122, 123, 124}));
}

// The four calls go from wide to narrow, with the value first: 1 for cell 3, 2 for its grain 4, 3
// for its sub-region 1, and 4 for grain 1 of its sub-region 2. That sub-region thus ends with 4,
// 1, 1, 2. Cell 2 and the wet potentials stay 0.
TEST_F(SedCoeffDataAccess, SettersOfALoadKeepToTheirScope)
{
  setseddataloaderospotdrycell(load, 1, 3);
  setseddataloaderospotdrycellgrain(load, 2, 3, 4);
  setseddataloaderospotdrycellsubregion(load, 3, 3, 1);
  setseddataloaderospotdrycellsubregiongrain(load, 4, 3, 2, 1);
  EXPECT_EQ(listof(copyseddataloaderospotdrycellsubregion(load, 3, 1)), (numbers{3, 3, 3, 3}));
  EXPECT_EQ(listof(copyseddataloaderospotdrycellsubregion(load, 3, 2)), (numbers{4, 1, 1, 2}));
  EXPECT_EQ(listof(copyseddataloaderospotdrycellsubregion(load, 2, 1)), numbers(4, 0));
  EXPECT_EQ(listof(copyseddataloaderospotwetcellgrain(load, 3, 1)), numbers(3, 0));

  setseddataloadadvcoeffcellgrain(load, Array1<double>{5, 6, 7, 8, 9}, 2);
  // This has to be a copy of its own, since the values are set to 0.5 before it is read. Row 5 is
  // a boundary cell.
  const Array2<double> before = copyseddataloadadvcoeffall(load);
  setseddataloadadvcoeffconst(load, 0.5);
  EXPECT_EQ(listof(before.row(5)), (numbers{1, 9, 1, 1}));
  EXPECT_EQ(listof(getseddataloadadvcoeffcell(load, 5)), numbers(4, 0.5));

  // One value per internal cell serves all its grains, so cell 3 has 7 four times.
  setseddataloadadaptcoeffgrain(load, Array1<double>{5, 6, 7});
  EXPECT_EQ(listof(copyseddataloadadaptcoeffcell(load, 3)), numbers(4, 7));
  initseddataload(load, 5, 3, size.subregionstart, 2, size.facenumsedsubsegments, 4, false);
  // With no array for these coefficients the setter does nothing, and it doesn't allocate one
  // either.
  setseddataloadadaptcoeffconst(load, 1);
  EXPECT_FALSE(load.celladaptcoeff.allocated());
}

TEST_F(SedCoeffDataAccess, FacesHaveAColumnForEachSubSegment)
{
  // Written through one handle and read through another, so handles must share the storage of the
  // load.
  load.faces(2).deporate(4, 200) = 7;
  EXPECT_EQ(load.faces(1).numsubregions, 0);
  EXPECT_EQ(load.faces(2).deporate(4, 200), 7);
}

TEST_F(SedCoeffDataAccess, MeanPotentialLeavesOutDrySubRegions)
{
  const seddataloadcelltype cell = load.cells(3);
  cell.tranpotwet.column(1).fill(2);
  cell.tranpotwet.column(2).fill(6);
  // The third sub-region has no wet area. It must be skipped and not just weighted with 0, since 0
  // * NaN is NaN. The mean is (30 * 2 + 10 * 6) / 40 = 3.
  cell.tranpotwet.column(3).fill(NAN);
  Array1<double> mean(2, -1);
  computeseddataloadcellavgtranpotwet(cell, 2, Array1<double>{30, 10, 0}, 40, mean);
  EXPECT_EQ(listof(mean), (numbers{3, 3}));
}

TEST_F(SedCoeffDataAccess, CellsBeyondTheLastWaterShareIt)
{
  // There are two waters, so cell 1000 falls back to the second. Fall velocities have a column for
  // each cell instead.
  getsedcoeffdatacritshearcellgrain(coeff, 1000, 3) = 7;
  getsedcoeffdatafallvelcellgrain(coeff, 3, 3) = 8;
  EXPECT_EQ(listof(coeff.taucr.row(3)), (numbers{0, 7}));
  EXPECT_EQ(listof(coeff.fallvel.row(3)), (numbers{0, 0, 8}));
  EXPECT_EQ(getsedcoeffdatad50cell(coeff, 3)(3), largestnumber);

  Array1<double> density = {2, 0.5};
  hydro.waterdensity = density;
  hydro.cellbedshearskin.fill(8);
  Array1<double> velocity(4, -1);
  postprocesssedhydrocellbedshearvelocityskin_d(hydro, velocity, false);
  // The velocity is the root of shear over density: sqrt(8 / 2) = 2 and sqrt(8 / 0.5) = 4. Cell 3
  // uses the second water, and the fourth element lies beyond the internal cells.
  EXPECT_EQ(listof(velocity), (numbers{2, 4, 4, -1}));
  getsedhydrowaterdensitycell(hydro, 3) = 1;
  EXPECT_EQ(listof(getsedhydrowaterdensityall(hydro)), (numbers{2, 1}));
}

// Sharing the last water has no counterpart below 1, so cell 0 stops. The limit is 5 where
// boundary cells are included and 3 where they aren't.
TEST_F(SedCoeffDataAccess, AnIndexOutsideStops)
{
  stops::expectstop([&] { getsedcoeffdatadstarcellgrain(coeff, 0, 1); },
                    "Subscript 2 of dstar is 0, below 1");
  stops::expectstop([&] { getsedcoeffdatafracsuscell(coeff, 6); },
                    "Subscript 1 of cellfracsus is 6, above 5");
  stops::expectstop([&] { getsedcoeffdatad90cell(coeff, 4); }, "Subscript 1 of cells is 4, above 3");
  stops::expectstop([&] { getsedcoeffdatacritcurvelcorcellsubregiongrain(coeff, 2, 2, 1); },
                    "Subscript 1 of critcurvelcor is 2, above 1");
}

TEST_F(SedCoeffDataAccess, FlatResultsLeaveReservedPositionsAlone)
{
  foreachplace([&](int j, int s, int) { hydro.cells(j).subcellvel(s) = 10 * j + s; });
  Array1<double> flat(8, -1);
  postprocesssedhydrosubcellvelocity_d(hydro, flat, false);
  // Positions go by reserved places: 3 is the spare one of cell 1, and 8 lies beyond the 7 places.
  // Both keep their -1.
  EXPECT_EQ(listof(flat), (numbers{11, 12, -1, 21, 31, 32, 33, -1}));
}

TEST_F(SedCoeffDataAccess, SinglePrecisionResultsRoundAtTheirOwnPlaces)
{
  Array1<double> depth = {0.1, 1000, 0};
  hydro.celldepth = depth;
  hydro.subcelldepth(1) = 1000;
  Array1<float> result(7);
  postprocesssedhydrocelldepth_r(hydro, result, true);
  EXPECT_EQ(result(1), 0.030480001121759415);
  EXPECT_EQ(result(2), 304.799988f);
  // The same 1000 ft come out one step of single precision higher than from the function above,
  // because the two round at different points. Comparisons are exact, so a reordered calculation
  // shows here.
  postprocesssedhydrosubcelldepth_r(hydro, result, true);
  EXPECT_EQ(result(1), 304.800018f);
}

TEST_F(SedCoeffDataAccess, ManningSettersTakeAllOrNothing)
{
  Array1<double> manning(3);
  setsedhydrocellmanningtotalconst(hydro, 1e-5);
  // The 0 lies beyond the three cells, yet it has the whole array refused, including the three
  // good values.
  setsedhydrocellmanningtotalvar_d(hydro, Array1<double>{0.03, 0.03, 0.03, 0});
  copysedhydrocellmanningtotal_d(hydro, manning, true);
  EXPECT_NEAR(manning(1), 0.02, 1e-15);

  setsedhydrocellmanningtotalvar_r(hydro, Array1<float>{0.25, 0.5, 1, 2});
  // Values in s/m^(1/3) are divided by the cube root of 3.28084, so 1 becomes 0.67298. The setter
  // also fills the sub-regions and the roughness of the flow.
  EXPECT_EQ(hydro.cells(3).subcellmanningtotal(3), 0.672984384975506);
  EXPECT_EQ(listof(hydro.cellmanningflow), listof(hydro.cellmanningtotal));
  stops::expectstop(
      [&] {
        setsedhydrocellmanningtotalvar_d(hydro, Array1<double>{1, 1});
      },
      "SETSedHydroCellManningTotal: Invalid array size");
  stops::expectstop(
      [&] {
        // Four values are too many here, though the setter of the total roughness accepts them.
        setsedhydrocellmanningskinvar(hydro, Array1<double>{1, 1, 1, 1});
      },
      "ERROR: Invalid array size for Cell Skin Mannings");
}

// A constant 0 and the array 0, -1, 0 leave the default rill spacing of 1, but the 0 between 3 and
// 5 is taken. The other factor is limited to between 0 and 1, and 1 in the last conversion becomes
// 0.3048 squared.
TEST_F(SedCoeffDataAccess, UplandSettersBoundAndConvert)
{
  setsedcoeffdatarillspacingconst(coeff, 0);
  setsedcoeffdatarillspacingvar(coeff, Array1<double>{0, -1, 0});
  EXPECT_EQ(listof(coeff.rillspacing), numbers(3, 1));
  setsedcoeffdatarillspacingvar(coeff, Array1<double>{3, 0, 5, 9});
  EXPECT_EQ(listof(coeff.rillspacing), (numbers{3, 0, 5}));
  setsedcoeffdataconcflowerodfacvar(coeff, Array1<double>{0.5, 2, -1});
  EXPECT_EQ(listof(coeff.keff), (numbers{0.5, 1, 0}));
  setsedcoeffdatastreampowererodcoeffvar(coeff, Array1<double>(3, 1));
  EXPECT_EQ(coeff.komega(3), 0.09290304);
  setsedcoeffdatacriticalshieldsvar(coeff, Array1<double>{1, 2, 3, 4});
  EXPECT_EQ(listof(coeff.thetacr.column(2)), (numbers{1, 2, 3, 4}));
}

TEST_F(SedCoeffDataAccess, CohesiveSettersSkipWhatIsOutOfRange)
{
  setsedcoeffdatacritshearerosparamconst(coeff, 0.5, 2);
  setsedcoeffdatacritshearerosparamcell(coeff, 2, 9, -0.1);
  // A single value also sets the exponent to -1, which means that it holds at any density. Cell 2
  // keeps its pair of 0.5 and 2, as the negative exponent had its own pair refused and 1e6 is out
  // of range.
  setsedcoeffdatacritshearerosvar(coeff, Array1<double>{0, 1e6, 0.4, 7});
  EXPECT_EQ(listof(coeff.cellshearerosa), (numbers{0, 0.5, 0.4}));
  EXPECT_EQ(listof(coeff.cellshearerosb), (numbers{-1, 2, -1}));

  // Each pair goes by its own exponent.
  setsedcoeffdataerosratecoeffconst(coeff, 3600);
  // The pair gives 0.5 * 3^2 = 4.5. The rate below is 3600 per hour, or 1 per second, divided by
  // 32.174.
  EXPECT_EQ(cohesivevalue(coeff, cohesivepairs::sheareros, 2, 3), 4.5);
  EXPECT_DOUBLE_EQ(cohesivevalue(coeff, cohesivepairs::erosratecoeff, 2, 3), 0.031080950171567256);
  EXPECT_EQ(cohesivevalue(coeff, cohesivepairs::erosexp, 2, 3), 1);

  const Array1<double> zerofirst = {0, NAN, NAN};
  setsedcoeffdatamasserosratecoeffvar(coeff, zerofirst);
  setsedcoeffdatamasserosratecoeffcell(coeff, 2, 0);
  setsedcoeffdatacritshearmasserosvar(coeff, zerofirst);
  setsedcoeffdatacritshearmasseroscell(coeff, 2, 0);
  // Zero is treated in opposite ways: for the rate the array refuses it and the single cell takes
  // it, for the critical shear it is the reverse. NaN is skipped by both arrays.
  EXPECT_EQ(listof(coeff.cellmasserosratecoeffa), (numbers{-1, 0, -1}));
  EXPECT_EQ(listof(coeff.cellshearmasserosa), (numbers{0, -1, -1}));
}

TEST_F(SedCoeffDataAccess, SettersStopAtWhatDoesNotFit)
{
  const Array1<double> two = {1, 1};
  stops::expectstop([&] { setsedcoeffdatasheetsplasherodcoeffvar(coeff, two); },
                    "SETSedCoeffDataSheetSplashErodCoeffVar: Fewer values than cells");
  stops::expectstop([&] { setsedcoeffdataerosexponentvar(coeff, two); }, "SETSedCoeffDataErosExponentVar");
  stops::expectstop([&] { setsedcoeffdataerosratecoeffcell(coeff, 4, 1); },
                    "SETSedCoeffDataErosRateCoeffCell: Invalid cell");
  stops::expectstop([&] { setsedcoeffdatacriticalshear(coeff, two); },
                    "SETSedCoeffDataCriticalShear: Number of critical shear stresses does not match");
}

} // namespace
