/*
 * Exercises the sediment settings through their setters, through check() and through the printed
 * report. A setter stores a value or picks a method; check() then fills in what was left open,
 * replaces combinations that do not go together and ends the process for settings that cannot run.
 * Most tests therefore call the setters first, then check(), and only then look at the fields or
 * at the report. Quantities are held in feet, slugs and seconds and converted when printed, so the
 * expected texts also pin down the units.
 */
#include "Common/src/Factors.h"
#include "tests/Sediment/Setup/Settings.h"
#include "tests/support/Stops.h"

#include <cmath>
#include <functional>
#include <set>

using namespace surface;
using namespace surface::sedcontrolmodule;

namespace {

using list = Array1<double>;

// Returns the printed settings as text, in SI units if issi is true and in US customary units
// otherwise.
std::string report(const sedcontroltype& control, bool issi = false)
{
  return screen([&] { printsedcontrol(control, issi); });
}

} // namespace

TEST(SedControl, WhatIsLeftOpenFollowsTheFormula)
{
  // Only the formula is an input. The other columns are what check() must choose for it, spelled
  // as the report prints them, and the last is the warning it must give.
  const struct {
    std::string formula, motion, roughness, hiding, exponent, suspended, warning;
  } cases[] = {{"Ackers & White (1973)", "SOULSBY", "LI_LIU", "PROFFITT_SUTHERLAND", "", "VAN_RIJN", ""},
               {"MPM-Toffaleti", "MEYER_PETER_MULLER", "TOFFALETI", "NONE", "", "TRANSPORT", ""},
               {"Wilcock-Crowe", "WILCOCK_CROWE", "WILCOCK", "WILCOCK_CROWE", "", "VAN_RIJN", ""},
               {"Wu et al. (2000)", "WU", "LI_LIU", "WU", "0.6000", "TRANSPORT", ""},
               {"Yalin", "SOULSBY", "LI_LIU", "WU", "0.3000", "VAN_RIJN",
                "for transport potential formula ID:      14"},
               {"Lund-CIRP", "SOULSBY", "LI_LIU", "WU", "1.0000", "TRANSPORT",
                "CHECKSedControl: LUND_CIRP is not available; its transport potential is 0"}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.formula);
    settings control;
    setsedcontroltranpottotwetmethodname(control, c.formula);
    // With a single outer iteration the report must call the coupling Decoupled.
    setsedcontrolmaxouteriterations(control, 1);
    const std::string warnings = screen([&] { control.check(); });
    // The count is tested as well as the text, so an additional warning for any formula fails the
    // test.
    EXPECT_EQ(occurrences(warnings, "WARNING"), c.warning.empty() ? 0 : 1);
    EXPECT_NE(warnings.find(c.warning), warnings.npos);

    const std::string text = report(control);
    expectlines(text, {"      Noncohesives Method:     " + c.motion,
                       "      Grain Roughness Method:           " + c.roughness,
                       "    Hiding and Exposure Method:     " + c.hiding,
                       "    Fraction of Suspended Sediments Method: " + c.suspended,
                       "      Coupling Method: Decoupled", "      Total-load (mg/L):   1.490E+06",
                       "        Constant active layer thickness (ft):        0.2000"});
    // Where a row has no exponent, the search is for the label alone, which must then be missing
    // from the report altogether.
    EXPECT_EQ(occurrences(text, "Exposure Exponent:       " + c.exponent), c.exponent.empty() ? 0 : 1);
    // The same settings are printed a second time in metres: 0.2 ft is 0.06096 m, shown as 0.0610.
    expectlines(report(control, true), {"        Constant active layer thickness (m):         0.0610"});
  }
}

TEST(SedControl, TheClassesDecideWhatIsComputed)
{
  // The report for these classes has no noncohesive part, so check() must drop the Yang formula
  // chosen below, and must do so without printing anything.
  settings mud(3, 3);
  setsedcontroltranpottotwetmethodname(mud, "Yang");
  EXPECT_EQ(screen([&] { mud.check(); }), "");
  const std::string text = report(mud);
  expectlines(text, {"      Total-load Method:      NONE\n    Adaptation Coefficient Parameters:",
                     "        Method:               NONE", "      Cohesives:"});
  EXPECT_EQ(occurrences(text, "Noncohesives:"), 0);

  // With one class there is nothing to sort or to hide behind, so those methods end as NONE. The
  // cohesive erosion method set here does not switch cohesive calculations on.
  settings uniform(1);
  setsedcontroltranpottotwetmethodname(uniform, "Yang");
  setsedcontrolerostotwetcohmethodname(uniform, "Linear");
  uniform.check();
  EXPECT_FALSE(uniform.calccohesives);
  expectlines(report(uniform),
              {"    Bed Sorting Method:               NONE", "    Dry Density Method:       NONE",
               "    Hiding and Exposure Method:     NONE"});
}

TEST(SedControl, MethodsBringTheirPartners)
{
  // Sets a few methods and expects check() to supply or replace the ones that depend on them. The
  // fields are read only after check(), as the setters alone do not settle the combination.
  settings control(3, 1);
  setsedcontroltranpottotwetmethodname(control, "van Rijn");
  setsedcontrolcorfactotmethodname(control, "Weighted");
  setsedcontroladvcoefftotmethodname(control, "Weighted");
  setsedcontrolcorfacsusconst(control, 0.8);
  setsedcontrolactivelayerthicknessmethodname(control, "D90 bedform");
  setsedcontroldepototwetcohmethodname(control, "Krone");
  setsedcontroldeposubcellmethodname(control, "Capacity");
  setsedcontrolscaletot(control, 2);
  setsedcontrolscalemorph(control, 1e-10);
  // The request to update the bed is made last and still ends as false, because the morphologic
  // scale of 1e-10 set just before is practically zero.
  setsedcontrolupdatebedelevation(control, true);
  // The replacement of the Capacity method is announced on the screen; the veneer method of this
  // message is the one identified as deposubcell::constant.
  expectlines(screen([&] { control.check(3); }), {"\n  Setting Subcell deposition to veneer method."});

  // Weighted was asked for both the total correction factor and the total advection coefficient;
  // the coefficient gives way and ends as none.
  EXPECT_EQ(control.advcoefftotmethodid, advcoeff::none);
  EXPECT_EQ(control.corfacbedmethodid, corfac::bedloadvelocity);
  EXPECT_EQ(control.bedloadvelmethodid, bedloadvel::vanrijnwu);
  // The single factor of 0.8 ends up under the method that holds one value for each grain class.
  EXPECT_EQ(control.corfacsusmethodid, corfac::grain);
  EXPECT_TRUE(control.trancontrolsus.usebeta);
  EXPECT_EQ(control.ripplemethodid, ripple::raudkivi);
  EXPECT_EQ(control.dunemethodid, dune::vanrijn);
  EXPECT_EQ(control.depototwetcohmethodid, depo::winterwerp); // Krone's method has no shear
  EXPECT_EQ(control.deposubcellmethodid, deposubcell::constant);
  // The scale of 2 was given for the total load only and is passed on to the bed load.
  EXPECT_EQ(control.scalebed, 2);
  EXPECT_FALSE(control.updatebedelevation);
  EXPECT_TRUE(control.calccritcurvelcor);
}

TEST(SedControl, EveryAcceptedNameCanBeReached)
{
  // A newly added family of names has to be entered in this list by hand, or its names go
  // untested.
  for (const family* names : {&tranmodelnames,
                              &tranpotnames,
                              &erosnames,
                              &deponames,
                              &depononcohnames,
                              &erosmixednames,
                              &critsheardrydensitynames,
                              &erossubcellnames,
                              &deposubcellnames,
                              &incipmotionnames,
                              &incipmotionmixednames,
                              &incipmotionslopenames,
                              &incipmotionslopesetternames,
                              &hidexpnames,
                              &fracsusnames,
                              &corfactotnames,
                              &corfacbednames,
                              &corfacsusnames,
                              &advcoefftotnames,
                              &advcoeffbednames,
                              &advcoeffsusnames,
                              &diffcoeffnames,
                              &schmidtnames,
                              &adapttotnames,
                              &adapttotsetternames,
                              &adapttotcombinednames,
                              &adaptbednames,
                              &adaptsusnames,
                              &fallvelgrainnames,
                              &fallvelflocnames,
                              &fallvelhindnames,
                              &bedloadvelnames,
                              &drydensitybulknames,
                              &drydensitysetternames,
                              &drydensitydepononcohnames,
                              &drydensitydepocohnames,
                              &drydensitydepomixednames,
                              &bedsortingnames,
                              &bedsortingsetternames,
                              &activelayernames,
                              &ripplenames,
                              &dunenames,
                              &roughtotalnames,
                              &roughgrainnames,
                              &roughtransportnames,
                              &roughripplenames,
                              &roughmegaripplenames,
                              &roughdunenames}) {
    SCOPED_TRACE(names->badname);
    // Starts afresh for each family: a name may occur in two families, but twice within one would
    // make its method ambiguous.
    std::set<std::string_view> seen;
    // The accepted names of a method form one text separated by commas. For "AB,CD" the loop takes
    // "AB" at 0, moves to 3, takes "CD" and moves to 6, past the length of 5. A method without
    // accepted names is skipped, as it cannot be chosen by name.
    for (const methodnames& method : names->methods)
      for (std::size_t from = 0; !method.accepted.empty() && from <= method.accepted.size();) {
        const std::string_view name = method.accepted.substr(from, method.accepted.find(',', from) - from);
        // The extra 1 steps over the comma; after the last name it carries the position past the
        // end, which stops the loop.
        from += name.size() + 1;
        EXPECT_TRUE(seen.insert(name).second) << name;
        EXPECT_EQ(findmethod(*names, name), method.id) << name;
      }
  }
}

TEST(SedControl, SomeNamesChooseTwoMethodsOrNone)
{
  settings control;
  // The order within the combined name matters: the two names set the same pair of numbers, 5 and
  // 4, with erosion and deposition exchanged.
  setsedcontrolerosdepototwetcohmethodname(control, "Krone-Partheniades");
  EXPECT_EQ(std::pair(control.erostotwetcohmethodid, control.depototwetcohmethodid), std::pair(5, 4));
  setsedcontrolerosdepototwetcohmethodname(control, "Partheniades-Krone");
  EXPECT_EQ(std::pair(control.erostotwetcohmethodid, control.depototwetcohmethodid), std::pair(4, 5));
  // Either name sets the bed correction method and the bedload velocity method together.
  for (const char* name : {"VRW", "Julien"}) {
    setsedcontrolcorfacbedmethodname(control, name);
    EXPECT_EQ(std::pair(control.corfacbedmethodid, control.bedloadvelmethodid), std::pair(3, 3));
  }
  setsedcontrolroughgrainmethodname(control, "Karim");
  EXPECT_EQ(getsedcontrolroughgrainmethodname(control), "KARIM");
  EXPECT_EQ(computesedcontroltranpotmethodid("Laursen (Copeland)"), tranpot::laursen);

  // Some names are accepted without selecting a method of their own: Owen leaves none, and a name
  // of blanks leads to adaptation instead of ending the process.
  setsedcontrolcritsheardrydensitymethodname(control, "Owen");
  EXPECT_EQ(control.critsheardrydensitymethodid, critsheardrydensity::none);
  setsedcontrolerostotwetnoncohmethodname(control, "  ");
  EXPECT_EQ(control.erostotwetnoncohmethodid, eros::adaptation);
  setsedcontrolincipientmotion(control, "Critical Shields", list{0.03, 0.04, 0.05}, "NONE", 0, 0.4);
  EXPECT_EQ(control.thetacruser.size(), 3);
}

TEST(SedControl, NumbersOutsideTheirWindowChangeNothing)
{
  // Values strictly between -1e-6 and 1e6 are accepted, and slightly negative ones become 0.
  // Others, NaN included, leave the initial 1 in place, which is why each case starts with a new
  // object.
  const std::pair<double, double> cases[] = {{-1e-7, 0}, {-1e-6, 1}, {1e6, 1}, {NAN, 1}, {999999, 999999}};
  for (const auto& [given, stored] : cases) {
    sedcontroltype control;
    setsedcontrolscaletot(control, given);
    EXPECT_EQ(control.scaletot, stored) << given;
  }
  settings control;
  // A rejected time must not select the time method either, whereas the coefficient of 0.001 below
  // is raised to 0.01 and does select its method.
  setsedcontroladapttottime(control, INFINITY);
  EXPECT_EQ(control.adapttotmethodid, adapttot::none);
  setsedcontroladapttotcoeff(control, 0.001);
  EXPECT_EQ(control.adaptcoefftot, 0.01);
  EXPECT_EQ(control.adapttotmethodid, adapttot::coefficient);
  // The larger value comes first, so the second pass shows that the term is also switched off
  // again. The 1.5e-10 merely separates the two inputs.
  for (const double coefficient : {2e-10, 1e-10}) {
    setsedcontrolcoeffbedslopebase(control, coefficient);
    EXPECT_EQ(control.calcbedslopeterm, coefficient > 1.5e-10);
  }
  setsedcontrolinittype(control, 7);
  EXPECT_EQ(control.trancontroltot.inittype, transportcontrol::firststep);
  // A list with nothing above 0 leaves the method at none; in the next list the -1 is stored as 0
  // and the other values are kept.
  setsedcontroladvcoeffsusgrain(control, list{-1, 0});
  EXPECT_EQ(control.advcoeffsusmethodid, advcoeff::none);
  setsedcontroladvcoeffsusgrain(control, list{-1, 0.5, 2});
  EXPECT_TRUE(std::ranges::equal(control.advcoeffsus, list{0, 0.5, 2}));
}

TEST(SedControl, TablesAreReportedInTheUnitsThatPeopleRead)
{
  settings control(2, 1);
  setsedcontroltranpottotwetmethodname(control, "MPM");
  // Dividing by the factor turns 1000 mg/L into the stored unit. The velocity of 0.01 ft/s is
  // reported as 3.048 mm/s, or as 0.12 inches per second in US units.
  setsedcontrolflocculationtable(control, list{0, 1000 / milligramsperlitre}, list{0.001, 0.01});
  // Times are stored in seconds and reported in days, so 86400 prints as 1.000. A density of 2
  // slugs per cubic foot prints as 1030.76 kg per cubic metre.
  setsedcontrolconsolidationtable(control, list{0, 86400}, list{1, 2});
  setsedcontrolincipientmotion(control, "SHEAR", list{0.01, 0.02}, "LIN", 0, 0);
  setsedcontroldiffcoefftotgrain(control, list{1, 10});
  setsedcontrolavalanchemaxiterations(control, 5);
  control.check();
  expectlines(report(control, true),
              {"          1000.000       3.0480E+00", "    Consolidation:  ON",
               "          1.000         1030.76", "               1   0.47880", "           2     0.92903",
               "      Critical Slope (deg):      32.0000"});
  expectlines(report(control), {"          1000.000       1.2000E-01", "          0.000           32.17"});

  // Choosing another method after the table replaces what the report shows, here without a further
  // check().
  setsedcontrolfallvelflocmethodname(control, "Hwang");
  expectlines(report(control, true), {"          b (mg/L):   10000.0000"});
}

TEST(SedControl, SettingsThatCannotRunEndTheProcess)
{
  using s = settings&;
  // Pairs a setting with part of the message it must cause. The stop may come from the setter or
  // from check(), since both run for each case.
  const std::pair<std::function<void(s)>, std::string> cases[] = {
      {[](s c) { setsedcontrolincipientmotionnoncohmethodname(c, "Shields"); },
       "Critical Shields Number must be"},
      {[](s c) {
         setsedcontrolincipientmotion(c, "Shear", list{1, 2}, "None", 0, 0);
       },
       "Critical Shear must be"},
      {[](s c) { setsedcontroltranpottotwetmethodname(c, "Unassigned"); }, "formula is UNASSIGNED"},
      {[](s c) { setsedcontrolerostotwetnoncohmethodname(c, "Constant"); }, "Erosion rate must be specified"},
      {[](s c) { setsedcontrolfallvelflocmethodname(c, "Table"); }, "Flocculation table needs"},
      {[](s c) {
         // Concentrations have to increase down the table; these fall from 2 to 1.
         setsedcontrolflocculationtable(c, list{2, 1}, list{1, 1});
       },
       "Flocculation table needs"},
      {[](s c) {
         // A fall velocity of 0 is refused, as the table is also kept as logarithms.
         setsedcontrolflocculationtable(c, list{1, 2}, list{1, 0});
       },
       "Flocculation table needs"},
      {[](s c) {
         setsedcontrolconsolidationtable(c, list{1, 2}, list{0, 0});
       },
       "Consolidation table needs"},
      {[](s c) {
         // Density may not decrease with time, and here it drops from 2 to 1.
         setsedcontrolconsolidationtable(c, list{1, 2}, list{2, 1});
       },
       "Consolidation table needs"},
      {[](s c) {
         // Two times with one density are refused with a message of their own, apart from the test
         // of the values.
         setsedcontrolconsolidationtable(c, list{1, 2}, list{2});
       },
       "columns differ in length"},
      {[](s c) {
         setsedcontrolcorfacbedgrain(c, list{1, 0, 1});
       },
       "SETSedControlCorFacBedGrain: Every correction"},
      {[](s c) {
         setsedcontroldiffcoefftotgrain(c, list{1, 1});
       },
       "SETSedControlDiffCoeffTotGrain: One value"},
      {[](s c) {
         setsedcontrolfallvelflocmethodname(c, "Hwang");
         // The condition ties two parameters together, so 0.9 is too small only in relation to the
         // n that is already in the settings.
         setsedcontrolfallvelflochwangm(c, 0.9);
       },
       "m > n/2 is required"},
      {[](s c) { setsedcontroltransportmodelname(c, "total_load"); },
       "Invalid Transport Model Name: total_load"},
      {[](s c) { setsedcontrolroughtotalmethodname(c, "NONE"); },
       "Invalid Total Roughness Method Name: NONE"},
      {[](s c) { setsedcontrolroughtotalmethodid(c, 7); }, "Invalid Total Roughness Method ID:       7"},
      {[](s c) { setsedcontroltranpottotwetmethodid(c, 255); },
       "Invalid Transport Potential Formula:     255"}};
  for (const auto& fault : cases)
    stops::expectstop(
        [&] {
          // Built inside the call, so that no case inherits settings from the one before.
          settings control;
          fault.first(control);
          control.check();
        },
        fault.second);
}
