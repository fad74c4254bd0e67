/*
 * Tests how densely deposits and bed layers pack, how they consolidate with age, and how mud, sand
 * and density are averaged over grains, subregions and faces. The packing tests first let the
 * chosen relations fill the layer densities and then compute the solidity of fresh deposits, which
 * should agree for equal grain fractions. Consolidation is checked for density, thickness and mass
 * together, because a denser layer must become thinner by the same factor.
 */
#include "Sediment/src/Bed/SedBedPacking.h"
#include "Sediment/src/Bed/SedBedMeasures.h"
#include "Solver/src/Setup/Geometry2d.h"
#include "tests/Sediment/Bed/Beds.h"

using namespace beds;

namespace {

// One cohesive class and two of sand, at variable density.
struct muddysand : region {
  explicit muddysand(const numbers& rhosed = {5, 5, 5}) : region({3, 3, {3}})
  {
    control.drydensitymethodid = drydensitybulk::variable;
    grains.diam = {0.01 / 304.8, 0.25 / 304.8, 1 / 304.8};
    grains.rhosed = rhosed;
    grains.rhodry = {0.4 * rhosed(1), 0.56 * rhosed(2), 0.56 * rhosed(3)};
    // Comes last, so that it sees the new diameters and densities and not those of the base
    // region.
    sedgrainsmodule::checksedgrains(grains);
  }

  // Both ways to each relation.
  void pack(int sand, int mixed, int numsubregionswet)
  {
    control.drydensitydepocohmethodid = drydensitydepocoh::colby;
    control.drydensitydepononcohmethodid = sand;
    control.drydensitydepomixedmethodid = mixed;
    // Packs the layers by the relations set just above, which must therefore be chosen first; the
    // calls below handle only the deposits.
    initsedbeddrydensity(bed, control, grains);
    if (sand == drydensitydepononcoh::colby)
      computesedbedporositydepocolbycell(bed.cells(1), grains, numsubregionswet);
    else if (mixed == drydensitydepomixed::colby)
      computesedbedporositydepomixedcolbyx2woostercell(bed.cells(1), numsubregionswet, grains);
    else
      computesedbedporositydepomixedwucolbywoostercell(bed.cells(1), grains, numsubregionswet);
  }
};

constexpr int colby = drydensitydepononcoh::colby, wooster = drydensitydepononcoh::wooster;
constexpr int beside = drydensitydepomixed::colby, wu = drydensitydepomixed::wu;

} // namespace

// Calculated from the formulas, apart from this code.
TEST(SedBedPacking, PacksDepositsAndLayers)
{
  // In the first case mud packs to 0.4 and sand to 0.56, and 1 / (0.2 / 0.4 + 0.8 / 0.56) =
  // 0.518519. In the second the sand mixture alone reaches 0.606710, as the fourth case shows, and
  // 1 / (0.2 / 0.4 + 0.8 / 0.606710) = 0.549877.
  const struct {
    int sand, mixed;
    numbers fractions;
    double solidity;
  } cases[] = {{colby, beside, {0.2, 0.4, 0.4}, 0.518519},
               {wooster, beside, {0.2, 0.4, 0.4}, 0.549877},
               {wooster, wu, {0.2, 0.4, 0.4}, 0.653995},
               {wooster, beside, {0, 0.5, 0.5}, 0.606710},
               {wooster, wu, {0, 0.5, 0.5}, 0.606710},
               {wooster, beside, {1, 0, 0}, 0.4},
               {wooster, wu, {1, 0, 0}, 0.4},
               {wooster, wu, {0, 0, 0}, 0.3}};
  for (const auto& c : cases) {
    SCOPED_TRACE(&c - cases);
    muddysand r;
    setsedbedfractionsconst(r.bed, c.fractions);
    // A density of 1.5 over a solid density of 5 is a solidity of 0.3. A layer without grains
    // keeps it, so the last case expects the same number for the layer as for the deposit, which
    // falls back on the active solidity of 0.3.
    setsedbeddrydensityconst(r.bed, 1.5);
    std::ranges::copy(c.fractions, r.sub().fracgraindepo.begin());
    r.bed.solidityactive = {0.3, 0.2, 0.1};
    r.pack(c.sand, c.mixed, 1);
    EXPECT_NEAR(r.sub().soliditydepo, c.solidity, 1e-6);
    EXPECT_NEAR(r.sub(1, 3).layerdrydensity(3) / 5, c.solidity, 1e-6);
    // Only one subregion is wet, so subregion 3 has no deposit to pack. It shows its own active
    // solidity of 0.1 with colby, and otherwise 0.3, the value of subregion 1.
    EXPECT_EQ(r.sub(1, 3).soliditydepo, c.sand == colby ? 0.1 : 0.3);
  }
}

TEST(SedBedPacking, LayersCountTheirGrainsByVolume)
{
  muddysand r({2.5, 5, 5});
  setsedbedfractionsconst(r.bed, numbers{0.2, 0.4, 0.4});
  r.pack(colby, wu, 0); // no relation of that name
  EXPECT_EQ(r.sub().layerdrydensity(1), notgiven);
  r.pack(colby, beside, 0);
  // With solid densities that differ, adding volumes per mass matters: the dry densities are 0.4 *
  // 2.5 = 1 and 0.56 * 5 = 2.8, which gives about 2.06.
  EXPECT_NEAR(r.sub().layerdrydensity(1), 1 / (0.2 / 1 + 0.8 / 2.8), 1e-12);
}

TEST(SedBedPacking, SandOfOneSizeIsLoose)
{
  region r;
  r.control.drydensitymethodid = drydensitybulk::variable;
  r.control.drydensitydepononcohmethodid = wooster;
  setsedbedfractionsconst(r.bed, numbers{0, 1});
  // The deposit is all of class 1 and the layers all of class 2, yet both pack to 0.379: a single
  // size has no spread to fill its pores.
  std::ranges::copy(numbers{1, 0}, r.sub().fracgraindepo.begin());
  initsedbeddrydensity(r.bed, r.control, r.grains);
  computesedbedporositydepowoostercell(r.bed.cells(1), r.grains, 1);
  EXPECT_NEAR(r.sub().layerdrydensity(5), 0.379 * r.grains.rhosed(2), 1e-9);
  EXPECT_NEAR(r.sub().soliditydepo, 0.379, 1e-9);
}

// By hand: the density doubles from an age of 1 s to 100 s; in 9 s mud ages by 9 s, and sand by 36 s.
TEST(SedBedPacking, ConsolidatesAndKeepsTheMass)
{
  // Mud of density 1 starts at an age of 1 s and reaches 10 s, where the density is 2^(ln 10 / ln
  // 100) = 1.414214. Sand reaches 37 s and 1.722019.
  const struct {
    numbers fractions;
    double density;
  } cases[] = {{{1, 0, 0}, 1.414214}, {{0, 1, 0}, 1.722019}};
  for (const bool hasmasses : {false, true})
    for (const auto& c : cases) {
      muddysand r;
      r.control.numconsol = 2;
      r.control.logtimetable = {0, std::log(100)};
      r.control.logdrydensitytable = {0, std::log(2)};
      r.control.dtmorph = 9;
      setsedbedfractionsconst(r.bed, c.fractions);
      setsedbeddrydensityconst(r.bed, 1);
      if (hasmasses) r.check();
      const sedbedsubregiontype sub = r.sub();
      // An empty layer must keep its density and pass on no thickness.
      sub.layerthickness(2) = 0;

      // Layer 3 begins in the rock.
      const double settlement = computesedbedsubregionconsolidation(sub, r.grains, r.control, 10, -1, 8.5);
      // The result is a change of height, so it is negative: mud shrinks from 1 to 0.7071 and
      // gives -0.2929.
      EXPECT_NEAR(settlement, 1 / c.density - 1, 1e-6);
      expectnear(sub.layerdrydensity, {c.density, 1, 1}, 1e-6);
      expectnear(sub.layerthickness, {1 / c.density, 0, 1}, 1e-6);
      // Masses grow with the density where they are present, and stay zero where the check has not
      // filled them.
      EXPECT_NEAR(sub.fracmass(1, 1) + sub.fracmass(2, 1), hasmasses ? c.density : 0, 1e-6);

      // A layer ages from the density of the one above it.
      const sedbedsubregiontype deep = r.sub(1, 2);
      computesedbedsubregionconsolidation(deep, r.grains, r.control, 10, 0, nohardbottom);
      // Layer 2 starts at the age layer 1 has just reached, 10 s for mud or 37 s for sand, and
      // adds 9 s or 36 s. Its density grows by the ratio of the two table values, for mud about
      // 1.558 / 1.414 = 1.10.
      const double age = c.fractions(1) == 1 ? 19 : 73;
      EXPECT_NEAR(deep.layerdrydensity(2), std::pow(2, std::log(age) / std::log(100)) / c.density, 1e-6);
      EXPECT_NEAR(deep.layerdrydensity(2) * deep.layerthickness(2), 1, 1e-12);
    }
}

TEST(SedBedMeasures, DescribeMudAndSand)
{
  muddysand r;
  const numbers diam = {1e-5, 0.001, 0.002};
  setsedbedfractionslayers(r.bed, table({{0.2, 0.3, 0.5}, {1, 0, 0}}));
  EXPECT_DOUBLE_EQ(computesedbedfraccoh(r.bed, 1, 1, 1, 1), 0.2);
  // The sand fractions are rescaled without the mud: (0.3 * 0.001 + 0.5 * 0.002) / 0.8 = 0.001625.
  EXPECT_DOUBLE_EQ(computesedbeddiamnoncoh(r.bed, 1, diam, 1, 1, 1), 0.001625);
  // Layer 2 is all mud, so there is no sand to average and the first sand diameter is returned.
  // When all three classes are cohesive, as in the next call, the answer is 0.
  EXPECT_EQ(computesedbeddiamnoncoh(r.bed, 1, diam, 1, 1, 2), 0.001);
  EXPECT_EQ(computesedbeddiamnoncoh(r.bed, 3, diam, 1, 1, 1), 0);
}

TEST(SedBedMeasures, AverageOverCellsAndFaces)
{
  region r({.subregions = {2, 1}});
  geom2dtype geom2d;
  geom2d.gridgeom.cellbathainv = {0.01, 0.01};
  // The region has two cells, so numbers 3 and 4 stand for the outside, and faces 2 and 3 have a
  // bed on one side only.
  geom2d.gridgeom.facelcell = {1, 2, 4};
  geom2d.gridgeom.facercell = {2, 3, 1};
  r.bathy.geom2d = &geom2d;
  r.bathy.subcelldiffarea = {30, 70, 90};
  r.sub(1, 1).fracgrain(2, 1) = 0.4;
  r.sub(1, 2).fracgrain(2, 1) = 0.1;
  setsedbeddrydensityconst(r.bed, 2);
  setsedbedactivelayerdrydensitycellsubregion(r.bed, 3, 1, 2);
  // Weighted by area: 0.3 * 2 + 0.7 * 3 = 2.7.
  EXPECT_DOUBLE_EQ(computesedbedcelldrydensity(r.bed, r.bathy, 1), 2.7);
  // Cell 1 has 0.3 * 0.4 + 0.7 * 0.1 = 0.19 and cell 2 has 0.9 * 0.5 = 0.45. Face 1 takes their
  // mean, 0.32, and the other faces take the one cell they have.
  const numbers atfaces = {0.32, 0.45, 0.19};
  for (int face = 1; face <= 3; ++face)
    EXPECT_NEAR(computesedbedactivelayerfacefraction(r.bed, r.bathy, face, 2), atfaces(face), 1e-12);
}
