/*
 * These tests check what is calculated from the sediment coefficients: characteristic diameters,
 * sources and sinks, the speed of bed load and the effect of the bed's slope. They also read
 * coefficients from cards and print them in a report. A small basin of two cells is built once for
 * each test, which then overwrites the bed, terrain or flow it needs, runs one calculation and
 * compares with numbers worked out by hand. Several results are kept until something marks them as
 * out of date, so the order of changing an input and asking for an update matters.
 */
#include "Sediment/src/Coefficients/SedCoeffDataCards.h"
#include "Sediment/src/Coefficients/SedCoeffDataReport.h"
#include "Sediment/src/Coefficients/SedCoeffDataSetters.h"
#include "Sediment/src/Setup/SedMessenger.h"
#include "tests/support/Cards.h"
#include "tests/support/Sediment.h"

using namespace surface;
using namespace sedcoeffdatamodule;

namespace {

// Two cells whose sub-regions have 10 and 30 ft2, with classes between 0.001, 0.002 and 0.004 ft.
struct SedCoeffData : testing::Test {
  // Owns all that the references below point to, so it is declared first and must not be replaced
  // during a test.
  std::unique_ptr<sediment::basin> basin =
      sediment::build(terraces(), {.diameters = {0.4, 0.8}, .subregions = 2});
  sedcoeffdatatype& coeff = basin->coeff;
  sedcontroltype& control = basin->control;
  sedgrainstype& grains = basin->grains;
  // Held by value, but used as a handle: the first test writes the wetted areas through it and
  // expects the calculation to see them.
  sedbathycelltype terrain = basin->bathy.cells(1);

  static std::unique_ptr<solverregiontype> terraces()
  {
    const meshes::hostarrays mesh = meshes::rectangle(2, 1, 4, 10);
    tables::hostarrays rows = tables::flat(mesh, {0, 0});
    // Each row pairs a height with the volume below it. The volume grows by 5, 10 and 20 ft3 with
    // each foot, so the ground has steps that can be divided into sub-regions.
    rows.setcells({0, 0}, {{0, 0}, {1, 5}, {2, 15}, {3, 35}});
    auto flow = std::make_unique<solverregiontype>();
    regions::build(*flow, mesh, rows);
    return flow;
  }

  SedCoeffData()
  {
    sedmessengermodule::initsedmsg(true, 0);
    // Two classes need three limits: class 1 reaches from 0.001 to 0.002 ft, class 2 from there to
    // 0.004. The check comes after, so that it works on these limits.
    sedgrainsmodule::setsedgrainsdiameterlimitsall(grains, Array1<double>{0.001, 0.002, 0.004});
    sedgrainsmodule::checksedgrains(grains);
  }
  // Changes the top layer of a sub-region in cell 1. The coarse class gets the rest, so the
  // fractions add up to 1. The update at the end makes the diameters follow, which a bare change
  // of the bed doesn't.
  void setsurface(int s, double fine, double thickness)
  {
    const sedbedsubregiontype bed = basin->bed.cells(1).subregions(s);
    bed.fracgrain(1, 1) = fine;
    bed.fracgrain(2, 1) = 1 - fine;
    bed.layerthickness(1) = thickness;
    updatesedcoeffdataperdiam(coeff, basin->bed, grains);
  }
  std::string report(bool issi)
  {
    testing::internal::CaptureStdout();
    printsedcoeffdata(coeff, control, issi);
    return testing::internal::GetCapturedStdout();
  }
};

// The wet areas are 20 * 1 and 20 * 0.25 = 5 ft2, so the fine share is (20 * 0.8 + 5 * 0.3) / 25 =
// 0.7, and d50 is 0.001 * 2^(0.5 / 0.7) = 0.00164067.
TEST_F(SedCoeffData, TheWettedGradationGoesByWettedArea)
{
  terrain.numsubregionswet = 2;
  terrain.subcelldiffarea.fill(20);
  terrain.subcellfracwet(1) = 1;
  terrain.subcellfracwet(2) = 0.25;
  // By hand, on the logarithms of the class limits.
  const struct {
    double lower, upper, fine, d50;
  } cases[] = {{1, 1, 0.7, 0.00164067}, {1, 1e-6, 0.8, 0.00154221}, {1e-6, 1e-6, 0.5, 0.002}};
  // A layer of 1e-6 ft counts as no bed. If one sub-region is that thin, the other alone decides;
  // if both are, the classes share equally and d50 falls on the limit between them.
  for (const auto& [lower, upper, fine, d50] : cases) {
    setsurface(1, 0.8, lower);
    setsurface(2, 0.3, upper);
    updatesedcoeffdatad50wet(coeff, grains);
    EXPECT_NEAR(coeff.cellfracgrainwet(1, 1), fine, 1e-15);
    EXPECT_NEAR(coeff.d50wet(1), d50, 1e-8);
  }
}

TEST_F(SedCoeffData, DiametersWaitForANewGradation)
{
  computesedcoeffperdiam(coeff, basin->bed, grains);
  // Each class holds half, and diameters are interpolated on logarithms: 16 % lies 0.16 / 0.5 =
  // 0.32 of the way through class 1, and 84 % lies 0.34 / 0.5 = 0.68 of the way through class 2.
  EXPECT_NEAR(coeff.cells(1).d16(2), 0.001 * std::pow(2, 0.32), 1e-12);
  EXPECT_NEAR(coeff.d84wet(2), 0.002 * std::pow(2, 0.68), 1e-12);

  // Written straight into the array, so nothing marks the diameters as out of date, and d90 keeps
  // the value for equal halves.
  basin->bed.cells(1).subregions(2).fracgrain.column(1).fill(0.9);
  updatesedcoeffdatad90(coeff, grains);
  EXPECT_NEAR(coeff.cells(1).d90(2), 0.002 * std::pow(2, 0.8), 1e-12);
  setsurface(2, 1, 1);
  updatesedcoeffdatad90(coeff, grains);
  EXPECT_NEAR(coeff.cells(1).d90(1), 0.002 * std::pow(2, 0.8), 1e-12);
  // Now all grains of sub-region 2 are in class 1, and 90 % is reached 0.9 of the way through it.
  // Sub-region 1 still has its equal halves.
  EXPECT_NEAR(coeff.cells(1).d90(2), 0.001 * std::pow(2, 0.9), 1e-12);
}

TEST_F(SedCoeffData, ErosionIsScaledDownToTheLargestConcentration)
{
  ASSERT_EQ(terrain.subcelldiffarea(1), 10);
  ASSERT_EQ(terrain.subcelldiffarea(2), 30);
  const seddataloadcelltype load = coeff.seddatatot.cells(1);
  const trancoeffdatatype& transport = coeff.trancoeffdatatot;
  // Rates are weighted by area: the source of class 1 is 0.001 * 10 + 0.002 * 30 = 0.07, and its
  // sink 0.01 * 10 + 0.02 * 30 = 0.7. Erosion and settling balance at 0.07 / 0.7 = 0.1.
  for (const int s : {1, 2}) {
    load.erosrate(1, s) = load.erosratedry(1, s) = load.erospot(1, s) = 0.001 * s;
    load.depocoeff(1, s) = 0.01 * s;
    load.erosrate(2, s) = 0.001; // of a class that doesn't settle
  }
  // Exactly the concentration of balance, so nothing is scaled.
  control.maxconctot = 0.1;
  computesedcoeffdatasourcesinktot(coeff, control);
  EXPECT_DOUBLE_EQ(transport.cellsource(1, 1), 0.07);
  EXPECT_DOUBLE_EQ(transport.cellsinkcoeff(1, 1), -0.7);

  // Half of that concentration halves the erosion and leaves the sink alone. Class 2 adds nothing
  // to the balance, as it doesn't settle, but is scaled along: 0.001 * 40 = 0.04 becomes 0.02.
  control.maxconctot = 0.05;
  computesedcoeffdatasourcesinktot(coeff, control);
  const double source = transport.cellsource(1, 1);
  EXPECT_DOUBLE_EQ(source, 0.035);
  EXPECT_DOUBLE_EQ(transport.cellsource(1, 2), 0.02);
  EXPECT_DOUBLE_EQ(transport.cellsinkcoeff(1, 1), -0.7);
  EXPECT_DOUBLE_EQ(load.erosratedry(1, 2), 0.001);
  EXPECT_DOUBLE_EQ(load.erospot(1, 2), 0.001);
  // Summing up again gives the same source, because the scaling went into the stored rates and not
  // just into the sum.
  computesedcoeffdatasourcetot(coeff);
  EXPECT_EQ(transport.cellsource(1, 1), source);

  // Sorts the cells anew. A cell that isn't active must have its old source and sink cleared, or
  // they would go on acting.
  computesedcoeffdataactive(coeff); // the cell is dry
  computesedcoeffdatasourcesinktot(coeff, control);
  EXPECT_EQ(transport.cellsource(1, 1), 0);
  EXPECT_EQ(transport.cellsinkcoeff(1, 1), 0);
}

TEST_F(SedCoeffData, BedLoadIsSlowerThanTheWater)
{
  grains.diam(2) = 0.002;
  // Class 1 now counts as floccable. It has no speed as bed load, except with method 1, which
  // takes the speed of the water for each class.
  grains.numfloccable = 1;
  coeff.taucr.fill(0.01);
  coeff.sedhydro.cellbedshearskin.fill(0.04);
  coeff.sedhydro.cellvel.fill(3);
  // Calculated from the formulas, apart from this code.
  for (const auto& [method, velocity] : {std::pair{1, 3.0}, {2, 0.94500}, {3, 0.92570}, {4, 0.86304}}) {
    control.bedloadvelmethodid = method;
    // Cleared by hand so that the update calculates again with the new method and doesn't keep the
    // previous speeds.
    coeff.uptodatebedloadvel = false;
    updatesedcoeffdatabedloadvel(coeff, grains, control);
    EXPECT_NEAR(coeff.cellbedloadvel(2, 1), velocity, 1e-5) << method;
    EXPECT_EQ(coeff.cellbedloadvel(1, 2), method == 1 ? 3 : 0);
  }
  control.bedloadvelmethodid = 0;
  coeff.uptodatebedloadvel = false;
  stops::expectstop([&] { updatesedcoeffdatabedloadvel(coeff, grains, control); },
                    "Invalid Bed-Load Velocity");
}

TEST_F(SedCoeffData, TheSlopeActsAcrossWetInternalFaces)
{
  control.coeffbedslopebase = 2;
  coeff.taucr(1, 1) = 0.01;
  coeff.taucr(2, 1) = 0.05;
  coeff.sedhydro.cellbedshearskin = {0.03, 0.05};
  coeff.facebathstate->facehydradstate.fill(1);
  // A value that no result has, so a face that the calculation passes over would show. Faces at
  // the edge must be set to 0.
  coeff.facebedslopecoeff.fill(-1);
  computesedcoeffdatabedslopecoeff(coeff, grains, control);
  for (int k = 1; k <= coeff.numfaces; ++k) {
    // Of the two cells, cell 2 is on the right only at the face they share.
    const bool isinternal = coeff.geom2d->gridgeom.facercell(k) == 2;
    EXPECT_DOUBLE_EQ(coeff.facebedslopecoeff(1, k), isinternal ? 1 : 0);
    EXPECT_DOUBLE_EQ(coeff.facebedslopecoeff(2, k), isinternal ? 2 : 0);
  }

  // Still water, and a mobility factor of 0
  coeff.taucr.fill(0);
  coeff.sedhydro.cellbedshearskin.fill(0);
  computesedcoeffdatabedslopecoeff(coeff, grains, control);
  // Threshold and shear are both 0 here, a ratio without a value, and NaN must not reach the
  // faces.
  for (int k = 1; k <= coeff.numfaces; ++k) EXPECT_EQ(coeff.facebedslopecoeff(1, k), 0);
}

// The nested blocks have their own cards and their own END, so KSS is unknown inside the bed-load
// block. The outer END finishes the reading: KSS 0.7 after it has no effect, and the value stays
// 0.4.
TEST_F(SedCoeffData, CardsReachEveryCellAndEachLoad)
{
  const int unit = cards::open("KSS 0.4\n"
                               "kss 0.5\n"
                               "COHESIVE_EROSION_THRESHOLD 4.788025 Pa\n"
                               "\"Cohesive Erosion Rate:\" 3600\n"
                               "BED_LOAD_BEGIN\n"
                               "  TRANSPORT_BEGIN\n"
                               "    DIFFUSION_COEFFICIENT 7\n"
                               "  END\n"
                               "  KSS 0.6\n"
                               "END\n"
                               "KOMEGA 1\n"
                               "END\n"
                               "KSS 0.7\n");
  testing::internal::CaptureStdout();
  const int status = readsedcoeffdata(coeff, control, unit);
  EXPECT_EQ(testing::internal::GetCapturedStdout(),
            "FONT= ORANGE\nWARNING: READSedCoeffData: Could not find card: kss\n"
            "FONT= ORANGE\nWARNING: READSedCoeffDataBed: Could not find card: KSS\n");
  EXPECT_EQ(status, -2);
  EXPECT_EQ(coeff.kss(2), 0.4);
  EXPECT_EQ(coeff.komega(2), 0.09290304);
  // One lb/ft2 is about 47.88 Pa, so 4.788025 Pa make 0.1.
  EXPECT_NEAR(coeff.cellshearerosa(2), 0.1, 1e-6);
  EXPECT_DOUBLE_EQ(coeff.cellerosratecoeffa(2), 0.031080950171567256);
  // Face 7 is the last of this mesh, with 3 faces across and 4 along the cells. The coefficient
  // goes to the bed load alone; the suspended load isn't even set up.
  EXPECT_EQ(coeff.trancoeffdatabed.facediffcoeff(7, 2), 7);
  EXPECT_EQ(coeff.trancoeffdatasus.numstates, 0);

  // A nested block that is cut off by the end of the file stops the run and gives no status back.
  cards::expectstop(
      "SUS_LOAD_BEGIN\n", [&](int cut) { readsedcoeffdata(coeff, control, cut); },
      "READSedCoeffDataSus: Unexpected end of file reading card:");
}

TEST_F(SedCoeffData, TheReportShowsWhatTheMethodsRead)
{
  // The chosen methods decide which sections and rows the report has, as the changes of the
  // erosion method further down show.
  control.erostotdrymethodid = eros::wei;
  control.incipmotionnoncohmethodid = incipmotion::wu;
  control.roughtotalmethodid = roughtotal::manning;
  control.calccohesives = true;
  control.erostotwetcohmethodid = eros::nonlinear;
  coeff.kss = {1, 3};
  coeff.fallvelgrain.fill(0.1);
  coeff.thetacr.fill(0.03);
  // Critical shear may depend on this density: cell 1 has plain 0.01 lb/ft2, or 0.4788 Pa, and
  // cell 2 has 0.01 * 3^2 = 0.09, or 4.309 Pa. The report shows these as minimum and maximum.
  sedbedmodule::setsedbeddrydensityconst(basin->bed, 3);
  setsedcoeffdatacritsheareroscell(coeff, 1, 0.01);
  setsedcoeffdatacritshearerosparamcell(coeff, 2, 0.01, 2);
  setsedcoeffdataerosratecoeffconst(coeff, 1);
  EXPECT_EQ(report(true), "    Sediment Coefficient Data:\n"
                          "      Sheet and Splash Erodibility Coefficient:\n"
                          "        Min       Max         Avg\n"
                          "        1.000E+00  3.000E+00  2.000E+00\n"
                          "      Particle Fall Velocity (m/s):\n"
                          "         Grain    Minimum    Maximum    Average\n"
                          "           1     3.048E-02  3.048E-02  3.048E-02\n"
                          "           2     3.048E-02  3.048E-02  3.048E-02\n"
                          "      Critical Shields Parameter (-):\n"
                          "         Grain     Minimum    Maximum    Average\n"
                          "           1        0.0300     0.0300     0.0300\n"
                          "           2        0.0300     0.0300     0.0300\n"
                          "      Cohesives:                               Minimum    Maximum    Average\n"
                          "        Critical Shear for Erosion (Pa):      4.788E-01  4.309E+00  2.394E+00\n"
                          "        Erosion Rate Coefficient (Pa/hr):     4.788E+01  4.788E+01  4.788E+01\n"
                          "        Nonlinear Erosion Exponent (-):          1.000E+00  1.000E+00  1.000E+00\n"
                          "    Manning's Total Roughness Coefficient (s/m^(1/3)):\n"
                          "       Minimum     Maximum     Average\n"
                          "      2.000E-02   2.000E-02   2.000E-02\n");

  control.erostotwetcohmethodid = eros::linear;
  setsedcoeffdatamasserosratecoeffconst(coeff, 5);
  // Without SI units the stored rate is converted back, so the report shows the 5 that was set.
  EXPECT_NE(report(false).find("Mass Erosion Rate Coeff. (lb/ft^2/hr):   5.000E+00"), std::string::npos);
  control.erostotwetcohmethodid = eros::adaptation;
  // With this method no row about cohesives follows their heading, and the section on roughness
  // comes directly after it.
  EXPECT_NE(report(false).find("Average\n    Manning's"), std::string::npos);
}

} // namespace
