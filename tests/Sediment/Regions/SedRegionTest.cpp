/*
 * Takes sediment regions through set-up, check, steps, release and renewed set-up, and drives
 * several of them together with cards, restart files and time steps. The tests of one region get a
 * basin from the helpers in namespace sediment. Those of several regions use model, which owns the
 * water, grain classes and sizes that its regions are set up with. Its step advances the water
 * first, and the sediment follows with the same time step. The test that starts threads must stay
 * behind those that fork.
 */
#include "Common/src/Factors.h"
#include "Sediment/src/Regions/SedMultiple.h"
#include "Sediment/src/Setup/SedMessenger.h"
#include "tests/Sediment/Setup/Settings.h"
#include "tests/support/Cards.h"
#include "tests/support/Logs.h"
#include "tests/support/Sediment.h"

#include <omp.h>

using namespace surface;
using namespace surface::sedmultimodule;
using namespace surface::sedregionmodule;

namespace {

// A row of cells of 10 ft, in which water runs from the left to the right.
std::unique_ptr<solverregiontype> channel(int cells = 4)
{
  auto flow = regions::flat(meshes::rectangle(cells, 1, 10, 10), std::vector<double>(cells, 0));
  std::vector<double> levels(cells, 1);
  // Over a flat bed the drop from level 2 to level 1 is what sets the water in motion.
  levels[0] = 2;
  regions::start(*flow, levels);
  return flow;
}

// Three subbasins with two classes; the middle one has no sediment.
struct model : sedmultitype {
  sedgrainstype grains;
  std::unique_ptr<solverregiontype> flows[2] = {channel(4), channel(3)};
  sedsizetype sizes[2];

  explicit model(const std::string& formula = "Wu")
  {
    calc = true;
    allocatesedmulti(*this, 3);
    sediment::definegrains(grains, {0.25, 1});
    flows[1]->name = "Oak Run";
    for (int i = 0; i < 2; ++i) {
      // For i = 0 this is region 1 and for i = 1 region 3, the one with the water named Oak Run;
      // region 2 stays allocated but not initialised.
      sediment::initialise(sedregionarray(2 * i + 1), sizes[i], grains, *flows[i], {.formula = formula});
      sedregionarray(2 * i + 1).sedcontrol.calcsed = true;
    }
  }

  void step(double dt)
  {
    for (const auto& flow : flows) {
      regions::step(*flow, dt);
      // Prepares the flow just computed for the sediment, so it belongs between the water's step
      // and the solve.
      solverengine::postprocessforsediment(flow->solver, flow->control, flow->setup);
    }
    for (sedregiontype& region : sedregionarray)
      sedcontrolmodule::setsedcontroltimestep(region.sedcontrol, dt);
    solvesedmulti(*this);
    // Set after the solve, so that the first step starts as set up and the later ones count as
    // continuations.
    for (sedregiontype& region : sedregionarray)
      sedcontrolmodule::setsedcontrolinittype(region.sedcontrol, transportcontrol::nextstep);
  }

  static constexpr int unit = 33;
  std::string saved(const std::string& file)
  {
    connectunit(unit, file, Opening::overwrite);
    writesedmulti(*this, unit);
    disconnectunit(unit);
    return logs::contents(file);
  }
  void restore(const std::string& file, const std::string& bytes)
  {
    // The temporary stream closes at the end of this statement, so the bytes are in the file when
    // the unit opens it.
    std::ofstream(file) << bytes;
    connectunit(unit, file, Opening::read);
    restartsedmulti(*this, unit);
    disconnectunit(unit);
  }
};

} // namespace

TEST(SedRegion, TheCheckKeepsTheBedAsTheInitialOne)
{
  const auto basin = sediment::checked(channel(), {.fractions = {0.2, 0.3, 0.5}});
  const sedsetupcelltype cell = basin->setup.cells(4);
  EXPECT_EQ(cell.subcellzbini(1), basin->bathy.cells(4).subcellzb(1));
  EXPECT_EQ(cell.subregions(1).layerthicknessini(1), basin->bed.cells(4).subregions(1).layerthickness(1));
  EXPECT_NEAR(cell.subregions(1).fracgrain1ini(3), 0.5, 1e-15);
  expectlines(screen([&] { printsedregion(basin->region, false); }),
              {"  Region Name: Elm Creek", "  Sediment Control:", "      Number of grain classes:        3",
               "    Sediment Setup:"});
}

TEST(SedRegion, TheCheckTellsOfAShearThatIgnoresTheMesh)
{
  for (const int method : {roughtotal::unassigned, roughtotal::manning, roughtotal::flow}) {
    const auto basin = sediment::build(channel());
    basin->control.roughtotalmethodid = method;
    // The comparison becomes 1 or 0: one warning is due for the unassigned and the Manning method,
    // none for the flow's own.
    EXPECT_EQ(occurrences(screen([&] { sediment::check(*basin); }), "WARNING: "), method != roughtotal::flow);
  }
}

TEST(SedRegion, StopsAtGrainsThatCannotSettle)
{
  const struct {
    // A pointer to member lets one loop spoil different properties. The density in the second case
    // equals that of water, a specific gravity of exactly 1, the edge of the rule.
    Array1<double> sedgrainstype::*property;
    double value;
    const char* message;
  } faults[] = {{&sedgrainstype::diam, -1, "ERROR: CHECKSedRegion: No positive diameter for grain class: +2"},
                {&sedgrainstype::rhosed, sedgrainsmodule::waterdensity,
                 "ERROR: CHECKSedRegion: No specific gravity above 1 for grain class: +2"}};
  const auto basin = sediment::build(channel());
  // The fault is set inside the lambda, in the forked process that stops, so the bad diameter of
  // the first case does not reach the second.
  for (const auto& fault : faults)
    stops::expectstop(
        [&] {
          (basin->grains.*fault.property)(2) = fault.value;
          sediment::check(*basin);
        },
        fault.message);

  sedgrainsmodule::deallocatesedgrains(basin->grains);
  stops::expectstop([&] { initsedregion(basin->region, 1, basin->size, basin->grains, *basin->flow); },
                    "ERROR: INITSedRegion: There are no grain classes");
}

TEST(SedRegion, AReleasedRegionRestsAndCanBeBuiltAgain)
{
  const auto basin = sediment::checked(channel());
  sediment::step(*basin, 1);
  // The water goes first, so neither the release nor the solve of the released region may reach
  // into it.
  basin->flow.reset();
  deallocatesedregion(basin->region);
  solvesedregion(basin->region);

  basin->flow = channel(5);
  sediment::initialise(basin->region, basin->size, basin->grains, *basin->flow);
  sediment::check(*basin);
  sediment::step(*basin, 1);
  EXPECT_GT(basin->engine.tranenginetot.cellstate(2, 1), 0);

  basin->flow->control.solvertype = solvercontrol::noequations;
  stops::expectstop([&] { initsedregion(basin->region, 1, basin->size, basin->grains, *basin->flow); },
                    "INITSedRegion: Invalid solver type");
}

TEST(SedRegion, TheLogShowsConcentrationsInMilligramsPerLitre)
{
  const auto basin = sediment::checked(channel());
  Array1<float> bed(13, 1), transport(18, 1);
  postprocesssedregionlogrecordarraytrans_r(basin->region, transport);
  EXPECT_EQ(std::ranges::count(transport, 0), 18);

  sediment::step(*basin, 1);
  tranenginetype& engine = basin->engine.tranenginetot;
  transportengine::settranenginecellstateconst(engine, 0);
  // The one entry that is not zero, cell 3 and class 2, is 1000 mg/L in internal units; slots 4
  // and 6 must show 1000 again.
  engine.cellstate(3, 2) = 1000 / milligramsperlitre;
  postprocesssedregionlogrecordarraytrans_r(basin->region, transport);
  const std::pair<int, float> slots[] = {{3, 0}, {4, 1000}, {5, 2}, {6, 1000}, {7, 2}, {8, 2}, {12, 100}};
  for (const auto& [slot, value] : slots) EXPECT_FLOAT_EQ(transport(slot), value) << slot;

  postprocesssedregionlogrecordarraybed_r(basin->region, bed);
  EXPECT_TRUE(issedregioncontinue(basin->region));
  EXPECT_EQ(bed(1), sedstatus::continuing);
  EXPECT_GT(bed(4), 0);
  // Slot 7 holds the class with which errfk1 is read, and slot 4 shows that entry times 100.
  EXPECT_FLOAT_EQ(bed(4), float(100 * basin->conv.errfk1(1, int(bed(7)))));
  stops::expectstop([&] { postprocesssedregionlogrecordarraytrans_r(basin->region, bed); }, "too short");
}

TEST(SedRegion, AnOrdinaryStepIsReportedOnlyInDetail)
{
  const auto basin = sediment::checked(channel());
  sediment::step(*basin, 30);
  const auto status = [&](int level) {
    sedmessengermodule::sedmsg.msglevel = level;
    return screen([&] { statussedregion(basin->region, 12.5, false); });
  };
  expectlines(status(4), {"STATUS: Sediment: Elm Creek, Time (hrs): 12.50000, Time Step (s): 30.0000"});
  EXPECT_EQ(status(1), "");
}

TEST(SedMultiple, CardsCanChooseAnotherTransportModel)
{
  model basin;
  readsedmulti(basin,
               cards::open("TIME_STEP 10\n"
                           "BEGIN_SEDIMENT_REGION\n"
                           "  NAME 'Oak Run'\n"
                           "  BEGIN_CONTROL\n"
                           "    TRANSPORT_MODEL BED_SUS\n"
                           "    OUTER_ITER_MAX 4\n"
                           "    TOTAL_LOAD_BEGIN\n SCALE_FACTOR 0.5\n END\n"
                           "    SUS_LOAD_BEGIN\n"
                           "      DIFFUSION_COEFF 2\n"
                           "      TRANSPORT_BEGIN\n DIFFUSION_SCHEME LS\n END\n"
                           "    END\n"
                           "  END\n"
                           "  BEGIN_SETUP\n"
                           "    BED_LOAD_BEGIN\n TRANSPORT_BEGIN\n INITIAL_STATE 100 'mg/L'\n END\n END\n"
                           "  END\n"
                           "END\n"));
  const sedregiontype& region = basin.sedregionarray(3);
  const sedcontroltype& control = region.sedcontrol;
  // Read before the first step, this is the value from the cards. It is given once for both
  // classes: class 2 is tested here, class 1 after the steps.
  EXPECT_NEAR(region.sedsetup.transetupbed.cellstateini(2, 2) * milligramsperlitre, 100, 1e-3);
  checksedmulti(basin);
  basin.step(1);
  basin.step(1);

  // Region 1 has no cards and keeps its total load, while Oak Run changes to separate bed and
  // suspended loads.
  EXPECT_TRUE(basin.sedregionarray(1).sedcontrol.calctrantot);
  for (const loadkind kind : {loadkind::bed, loadkind::suspended}) {
    EXPECT_EQ(control.trancontrol(kind).minstate(2), 0);
    EXPECT_NEAR(control.trancontrol(kind).maxstate(2), 2.890528, 1e-6);
    EXPECT_EQ(control.trancontrol(kind).maxouteriter, 4);
  }
  EXPECT_NEAR(region.sedengine.tranenginebed.cellstate(2, 1) * milligramsperlitre, 100, 0.1);
  EXPECT_EQ(control.scalebed, 0.5);
  EXPECT_EQ(control.trancontrolsus.diffschemeid, transportcontrol::gettrandiffusionschemeid("LS"));
  EXPECT_FALSE(control.trancontrolbed.calcdiff);
  EXPECT_EQ(occurrences(screen([&] { printsedmulti(basin, true); }), "Sediment 2D Region\n"), 2);
}

TEST(SedMultiple, CardsForAMissingRegionEndTheProcess)
{
  model basin;
  const auto read = [&](int unit) { readsedmulti(basin, unit); };
  cards::expectstop("BEGIN_SEDIMENT_REGION\nNAME Ash\n", read,
                    "READSedMultiRegion: Could not find region: Ash");
  EXPECT_EQ(getsedmultiregionidx(basin, 0), nullptr);
  // With region 1 released, cards without a name must stop the process, although region 3 is still
  // initialised.
  deallocatesedregion(basin.sedregionarray(1));
  cards::expectstop("BEGIN_SEDIMENT_REGION\nBEGIN_BED\n", read, "No initialized region");
  deallocatesedmulti(basin);
  cards::expectstop("BEGIN_SEDIMENT_REGION\nBEGIN_BED\n", read, "No initialized region");
}

TEST(SedMultiple, AllRegionsComeBackFromARestartFile)
{
  const std::string file = logs::fresh("SedMultiple.restart");
  model stepped, fresh;
  checksedmulti(stepped);
  checksedmulti(fresh);
  stepped.step(1);
  stepped.step(1);
  const std::string before = fresh.saved(file), bytes = stepped.saved(file);
  // Had the steps changed nothing, the restores below would prove nothing.
  ASSERT_NE(bytes, before);

  // An empty file and a changed byte at offset 4 both count as a file without sediment, a changed
  // byte at offset 20 as another version. In these cases the reader warns once and leaves the
  // state as it was.
  const std::pair<std::string, std::string> foreign[] = {
      {"", "without 2D sediment"},
      {std::string(bytes).replace(4, 1, 1, 'Z'), "without 2D sediment"},
      {std::string(bytes).replace(20, 1, 1, 2), "version different"}};
  for (const auto& other : foreign) {
    EXPECT_EQ(occurrences(screen([&] { fresh.restore(file, other.first); }), other.second), 1);
    EXPECT_EQ(fresh.saved(file), before);
  }
  // The first 22 bytes include the one at offset 20 that tells the version, so the header passes
  // and the stop comes from the data that should follow.
  stops::expectstop([&] { fresh.restore(file, bytes.substr(0, 22)); }, "RESTARTSedMulti: Problem reading");
  // On Linux, writing to this device fails as if the disk were full.
  stops::expectstop([&] { fresh.saved("/dev/full"); }, "WRITESedMulti: Problem writing");

  fresh.restore(file, bytes);
  EXPECT_EQ(fresh.saved(file), bytes);
}

TEST(SedMultiple, TheFirstStepAfterAPauseOrARestartKnowsTheFlow)
{
  const std::string file = logs::fresh("SedMultiple.flow.restart");
  for (const bool isrestart : {false, true}) {
    model unbroken("Laursen-Copeland"), other("Laursen-Copeland");
    // The reference picks what rests during the 50 steps: the whole set before a restart, region 1
    // alone for a pause.
    bool& isrunning = isrestart ? other.calc : other.sedregionarray(1).sedcontrol.calcsed;
    isrunning = false;
    for (model* basin : {&unbroken, &other}) {
      regions::inflow(*basin->flows[0], 1, 20);
      regions::inflow(*basin->flows[0], 4, -20);
      basin->sedregionarray(1).sedcontrol.corfactotmethodid = corfac::weighted;
      checksedmulti(*basin);
      for (int step = 1; step <= 50; ++step) basin->step(10);
    }
    if (isrestart) other.restore(file, unbroken.saved(file));
    isrunning = true;
    const auto skinshear = [](model& basin) {
      basin.step(10);
      return getsedregionsedhydro(basin.sedregionarray(1)).cellbedshearskin(2);
    };
    EXPECT_NEAR(skinshear(unbroken), 0.0156, 1e-4);
    EXPECT_NEAR(skinshear(other), 0.0156, 1e-4);
    const auto load = [](model& basin) {
      return basin.sedregionarray(1).sedengine.tranenginetot.cellstate(2, 1);
    };
    // A paused region has missed 50 steps of transport, so its load may differ. After a restart
    // the load comes from the file and must agree within 0.1 %.
    if (!isrestart) continue;
    EXPECT_NEAR(load(other) / load(unbroken), 1, 1e-3);
  }
}

// Last, since a process with threads is no longer safe to fork.
TEST(SedThreads, AStepRunsOnNoMoreThreadsThanItsCellsKeepBusy)
{
  // The limits fit one thread per 1000 cells: 5000 cells allow 5 threads, of which a request for 2
  // takes 2, and 500 cells get 1 although 2 are asked for. A request of -1 adds no limit of its
  // own.
  const struct {
    int cells, request, most;
  } cases[] = {{5000, 2, 2}, {5000, -1, 5}, {500, 2, 1}};
  for (const auto& c : cases) {
    const auto basin =
        sediment::checked(regions::flat(meshes::rectangle(c.cells / 50, 50), std::vector<double>(c.cells, 0)),
                          {.diameters = {1}});
    sedcontrolmodule::setsedcontrolnumthreads(basin->control, c.request);
    sediment::step(*basin, 1);
    EXPECT_EQ(omp_get_max_threads(), std::min(c.most, omp_get_num_procs()));
    EXPECT_EQ(basin->control.numthreads, c.request);
  }
}
