// The set-up of the sediment: grain classes, a subbasin's bed and methods, and the check that closes it.
#include "Common/src/Log.h"
#include "Common/src/Process.h"
#include "InputOutput/src/InputLibraryNames.h"
#include "Sediment/src/Bed/SedBedAccessors.h"
#include "Sediment/src/Bed/SedBedSetters.h"
#include "Sediment/src/Coefficients/SedCoeffDataSetters.h"
#include "Sediment/src/Engine/SedEngineStep.h"
#include "Sediment/src/Setup/SedControlSetters.h"
#include "Sediment/src/Setup/SedGrainsSetters.h"
#include "Sediment/src/Setup/SedMessenger.h"
#include "Surface/src/Boundaries/SubbasinBcSediment.h"
#include "Surface/src/EntryPoints/EntryPoints.h"
#include "Surface/src/EntryPoints/Subbasin.h"
#include "Surface/src/Registry/ModLog.h"
#include "Surface/src/Registry/ModQ2d.h"
#include "Surface/src/Registry/ModS2d.h"
#include "Surface/src/Registry/SubbasinControl.h"

#include <cmath>

using namespace surface;
using namespace surface::sedcontrolmodule;

namespace {

// Decides what findopenregion does about a subbasin that isn't found. A set-up that is already
// closed is refused in either case and doesn't end the process.
enum class ifmissing { goon, stop };

// The region whose methods the caller is about to choose. None, after a message, when it is missing or its
// set-up is closed: the check has derived defaults from the methods, and released what they don't need.
sedregiontype* findopenregion(std::string_view entrypoint, std::string_view subbasinname, ifmissing then)
{
  sedregiontype* sedregion = mod_s2d::getsedregion(subbasinname);
  if (!sedregion) {
    printline("ERROR: ", entrypoint, ": Could not find subbasin: ", trimmed(subbasinname));
    if (then == ifmissing::stop) stopprocess();
    return nullptr;
  }
  // calcsed doubles as the mark of a closed set-up: CHECKSEDIMENTSETUP sets it, and from then on
  // this function no longer hands the region out.
  if (!sedregion->sedcontrol.calcsed) return sedregion;
  refuse(entrypoint, subbasinname, "The sediment set-up has been checked already");
  return nullptr;
}

// Returns a reference, so its callers need no test for null; that relies on stopprocess not
// returning. It doesn't look at calcsed, so it also serves the entry points that may be called
// after the check.
sedregiontype& requireregion(std::string_view entrypoint, std::string_view subbasinname)
{
  if (sedregiontype* sedregion = mod_s2d::getsedregion(subbasinname)) return *sedregion;
  logline(logunit, "ERROR: ", entrypoint, ": Could not find SedRegion");
  printline("ERROR: ", entrypoint, ": Could not find SedRegion of subbasin ", trimmed(subbasinname));
  stopprocess();
}

bool coverscells(std::string_view entrypoint, std::string_view subbasinname, const sedregiontype& sedregion,
                 int count)
{
  // More values than cells are accepted and the surplus goes unread; fewer would let the setters
  // read past the host's array. This has to be asked before a view over the region's cells is laid
  // on the host's pointer.
  if (count >= sedregion.sedsize->numcellsint) return true;
  refuse(entrypoint, subbasinname, count, " values for ", sedregion.sedsize->numcellsint, " cells");
  return false;
}

// The one line about values that the setters ignore.
void warnofdropped(std::string_view entrypoint, std::string_view subbasinname, std::string_view quantity)
{
  printline("WARNING: ", entrypoint, ": Subbasin ", trimmed(subbasinname),
            ": Ignored, as not from 0 to below 1e6: ", quantity);
}

// Of the specific gravity, the three dry weights and the limits. Empty when there is none.
std::string_view faultofproperties(View1<const double> given)
{
  // The positions are those in which SETSEDIMENTPROPERTIES packs the values: the specific gravity,
  // then clay, silt and sand, then the limits from 5 on.
  const double specificgravity = given(1);
  const View1<const double> dryweights = given.part(2, 4), limits = given.part(5, given.size());
  // Two limits enclose one grain class, the least there can be.
  if (limits.size() < 2) return "There are fewer than two grain size limits";
  if (!allfinite(given)) return "A value isn't a finite number";
  // The search finds the first pair in which the left value is equal to or greater than the right.
  // Limits of 0.1, 0.2, 0.2 are therefore refused, since the last class would have no width.
  if (!(limits(1) > 0) || std::ranges::adjacent_find(limits, std::greater_equal<>()) != limits.end())
    return "The grain size limits must be positive and ascending";
  // A gravity of 0 or below isn't a fault: it passes both tests and makes the default density
  // apply below. A value of 1 is refused and 2.65 is accepted.
  if (specificgravity > 0 && specificgravity <= 1) return "Grains of this specific gravity don't sink";
  if (specificgravity > 25) return "No grains have this specific gravity, which is a ratio to water";
  using namespace sedgrainsmodule;
  const double density = specificgravity > 0 ? specificgravity * waterdensity : sed_grain_density_default;
  // The dry weights become densities before they are compared. With water near 62.4 lb/ft3, a
  // gravity of 2.65 makes a solid of about 165 lb/ft3, so a dry weight of 93 passes and one of 170
  // doesn't.
  if (std::ranges::max(dryweights) * massperweight >= density)
    return "A dry weight, in lb/ft3, must be below that of the solid";
  return {};
}

// The fourth class stands for gravel of 11.3 mm, where that leaves the classes in their order.
void placegravel(sedgrainstype& sedgrains)
{
  constexpr int gravel = 4;
  constexpr double diameter = 0.03707349;
  // The diameter is in feet: 0.03707349 times 304.8 gives 11.3 mm. It must not lie below the lower
  // limit of the fourth class, or that class would be finer than its own range.
  if (sedgrains.numgrains < gravel || diameter < sedgrains.diamlim(gravel)) return;
  // The upper limit counts only if a fifth class follows. With exactly four classes the last one
  // takes the diameter even beyond its upper limit, as there is no coarser class to get out of
  // order with.
  if (sedgrains.numgrains == gravel || diameter <= sedgrains.diamlim(gravel + 1))
    sedgrains.diam(gravel) = diameter;
}

void releaseregionsofoldclasses()
{
  // Without an initialised region nothing is lost, so the first call for a basin passes without
  // the warning.
  if (std::ranges::none_of(mod_s2d::sedmulti().sedregionarray, sedregionmodule::isinitialised)) return;
  printline(
      "WARNING: SETSedimentProperties: The grain classes change; the sediment of every subbasin must be set "
      "up again");
  // The beds were sized for the old number of classes and their coefficients were worked out per
  // diameter, so no region can be kept when the classes change.
  for (int idx = 1; idx <= mod_s2d::numsedregions(); ++idx) mod_s2d::releasesedregion(idx);
}

// What the host never chooses.
void choosemodel(sedcontroltype& sedcontrol)
{
  // These choices are made before the region is initialised, as INITSUBBASINSEDIMENT calls this
  // first.
  setsedcontroltransportmodelname(sedcontrol, "TOTAL");
  setsedcontrolupdatebedelevation(sedcontrol, false);
  setsedcontroldepthchangeconccorr(sedcontrol, false);
  // The mixture of grains in the bed may change while its elevation stays put, as set two lines
  // above. Periods switch this off, and INITSubbasinSedimentState switches it on again.
  setsedcontrolupdatebedgradation(sedcontrol, true);
  setsedcontroldrydensitymethodname(sedcontrol, "CONSTANT");
  setsedcontrolbedsortingmethodname(sedcontrol, "ACTIVE_LAYER");
  setsedcontrolactivelayerthicknessmethodname(sedcontrol, "CONSTANT");
  setsedcontrolactivelayerthicknessconst(sedcontrol, 0.2);
  setsedcontrolerossubcellmethodname(sedcontrol, "CONSTANT");
  setsedcontroldeposubcellmethodname(sedcontrol, "CONSTANT");
}

void printerodibility(std::string_view entrypoint, View1<const double> kss)
{
  // The search starts from the two extremes, so that the first value replaces both. For an array
  // without values the extremes themselves are printed.
  double least = largestnumber, greatest = unsetnumber;
  for (const double value : kss) {
    least = atmost(value, least);
    greatest = atleast(value, greatest);
  }
  printline("DEBUG: ", entrypoint, ": Begin");
  printline("DEBUG: ", entrypoint, ": numberCells = ", kss.size());
  printline("DEBUG: ", entrypoint, ": minval(Kss) = ", least);
  printline("DEBUG: ", entrypoint, ": maxval(Kss) = ", greatest);
}

// Rain erodes when any cell is erodible. Answers whether the values were sound.
bool takeerodibility(std::string_view entrypoint, std::string_view subbasinname, sedregiontype& sedregion,
                     View1<const double> kss)
{
  // The number is checked first, because the view is then cut to the region's cells. Surplus
  // values of the host are neither checked for being finite nor passed on.
  if (!coverscells(entrypoint, subbasinname, sedregion, kss.size())) return false;
  kss = kss.part(1, sedregion.sedsize->numcellsint);
  if (!allfinite(kss)) {
    refuse(entrypoint, subbasinname, "An erodibility isn't a finite number");
    return false;
  }
  // Without a positive value the method and the coefficients stay as they are. This counts as
  // success, so the caller goes on with its other settings.
  if (std::ranges::none_of(kss, [](double value) { return value > 0; })) return true;
  setsedcontrolerostotdrymethodname(sedregion.sedcontrol, "WEI");
  sedcoeffdatamodule::setsedcoeffdatasheetsplasherodcoeffvar(sedregion.sedengine.sedcoeffdata, kss);
  return true;
}

// The bed is as rough as the flow's faces. What its grains add is left for the check to choose.
void chooseroughness(sedcontroltype& sedcontrol)
{
  // Undoing these choices after the check would also undo the defaults it has derived for the
  // unassigned ones, so the caller asks for calcsed first.
  setsedcontrolroughtotalmethodname(sedcontrol, "FLOW");
  setsedcontrolroughgrainmethodname(sedcontrol, "UNASSIGNED");
  setsedcontrolroughtransportmethodname(sedcontrol, "NONE");
  setsedcontrolroughripplemethodname(sedcontrol, "UNASSIGNED");
  setsedcontrolroughmegaripplemethodname(sedcontrol, "NONE");
  setsedcontrolroughdunemethodname(sedcontrol, "UNASSIGNED");
}

// Makes of a checked bed what the check would make of the given fractions.
void laybedanew(sedregiontype& sedregion)
{
  using namespace sedcoeffdatamodule;
  const Array2<double>& fractions = sedregion.givenfractions;
  sedenginetype& sedengine = sedregion.sedengine;
  sedbedtype& sedbed = sedengine.sedbed;
  const sedgrainstype& sedgrains = mod_s2d::sedgrains();
  // The fractions must be in the bed before it is laid, and the bed must be checked before
  // coefficients are derived from it. The bed is saved last, so that the saved state is the new
  // one.
  sedbedmodule::setsedbedfractionsvar1d(sedbed, fractions);
  // The first column is the mixture of cell 1. CHECKSEDIMENTSETUP also lays its bed from the
  // fractions of cell 1, which is what makes the two results agree.
  mod_s2d::laybed(sedbed, fractions.column(1), sedgrains);
  sedbedmodule::checksedbed(sedbed, sedengine.sedbathy, sedgrains, sedregion.sedcontrol);
  // With a single class this computation is skipped, but the update that follows is needed in
  // either case.
  if (sedgrains.numgrains > 1) computesedcoeffperdiam(sedengine.sedcoeffdata, sedbed, sedgrains);
  updatesedcoeffdataperdiam(sedengine.sedcoeffdata, sedbed, sedgrains);
  sedenginemodule::savesedenginebed(sedengine, sedregion.sedsetup);
}

// The grain roughness and the thresholds of a step read what the step before has left here.
void forgetflow(sedhydrotype& sedhydro, const sedcontroltype& sedcontrol)
{
  for (Array1<double>* values :
       {&sedhydro.cellvx, &sedhydro.cellvy, &sedhydro.cellvm, &sedhydro.celldeepening,
        &sedhydro.cellbedsheartotal, &sedhydro.cellbedshearskin})
    values->fill(0);
  // That of other methods may have been given.
  if (sedcontrol.roughgrainmethodid == roughgrain::laursencopeland) sedhydro.cellmanningskin.fill(0);
  // The flow without sediment that SOLVESUBBASINFLOW had marked no longer matters, since the
  // fields that held an older flow are now 0.
  sedhydro.hasmissedflow = false;
}

// One outer iteration.
void choosesolver(sedcontroltype& sedcontrol, int cells)
{
  // This switch isn't part of sedcontrol, so it holds for every subbasin and not just for the one
  // being checked.
  isbedchangesortsemicoupled = false;
  setsedcontrolminouteriterations(sedcontrol, 1);
  setsedcontrolmaxouteriterations(sedcontrol, 1);
  setsedcontrolouterconccormaxabstol(sedcontrol, 1.9403203259303517e-08);
  setsedcontrolouterconccorrmstol(sedcontrol, 1.9403203259303514e-09);

  printline("DEBUG: CheckSedimentSetup: Matrix Solver: FGMRES ");
  mod_s2d::chooselinearsolver(sedcontrol, cells);
}

} // namespace

void INITBASINSEDIMENT(const std::int32_t* numsubbasins, const char* subbasinnames, std::int64_t)
{
  printnames("INITBasinSediment", *numsubbasins, subbasinnames);
  printline("DEBUG: INITBasinSediment: numSubbasins", *numsubbasins);
  // The basin's control learns of the sediment here, before any region exists.
  subbasincontrolmodule::setsubbasinscontrolcalcsediment(true);
  printline("DEBUG: INITBasinSediment: logFileName: ", mod_log::logfilename.trim());
  // The log is joined before the messenger is set up, because that is given the same unit and
  // name.
  mod_log::joinlogfile();
  sedmessengermodule::initsedmsg(false, logunit, mod_log::logfilename, 6);

  // Regions go by position, so every subbasin has one, however many names there are.
  const int count = mod_q2d::solvermulti().solverregions.size();
  // The number comes from the flow regions, so INITBASINFLOW must have run. The host's
  // numsubbasins is used for the messages alone.
  sedmultimodule::allocatesedmulti(mod_s2d::sedmulti(), count);
  mod_s2d::sedsizearray().allocate(count);
  // INITSUBBASINSEDIMENT refuses its work until this is set, so it comes after the arrays that
  // function relies on.
  mod_s2d::sedmulti().calc = mod_s2d::is_s2d = true;
  printline("DEBUG: INITBasinSediment: Pass");
}

void SETSEDIMENTPROPERTIES(const std::int32_t* numberlimits, const double* grainsizelimits,
                           const double* specificgravity, const double* unitweightclay,
                           const double* unitweightsilt, const double* unitweightsand)
{
  const View1<const double> limits = hostarray(grainsizelimits, *numberlimits);
  printline("DEBUG: SETSedimentProperties: Begin");
  printlist("DEBUG: SETSedimentProperties: grainSizeLimits: ", limits);
  printline("DEBUG: SETSedimentProperties: specificGravity: ", *specificgravity);
  printline("DEBUG: SETSedimentProperties: UnitWeightClay: ", *unitweightclay);
  printline("DEBUG: SETSedimentProperties: UnitWeightSilt: ", *unitweightsilt);
  printline("DEBUG: SETSedimentProperties: UnitWeightSand: ", *unitweightsand);
  // The values are packed in the order that faultofproperties reads, and the same array later
  // tells whether anything has changed.
  Array1<double> given{*specificgravity, *unitweightclay, *unitweightsilt, *unitweightsand};
  given.resize(given.size() + limits.size());
  // Places the limits behind the four single values. Three limits make the array grow from 4 to 7,
  // and they fill positions 5 to 7.
  std::ranges::copy_backward(limits, given.end());
  // The test comes before any release, so refused properties leave the former classes and the
  // regions built on them untouched.
  if (const std::string_view fault = faultofproperties(given); !fault.empty())
    return printline("ERROR: SETSedimentProperties: ", fault);

  // A host may repeat the same properties without loss. Only a difference in some value, or in the
  // number of limits, makes the regions go.
  if (!std::ranges::equal(given, mod_s2d::grainproperties())) {
    using namespace sedgrainsmodule;
    // The regions are released before the classes, since each was initialised with them.
    releaseregionsofoldclasses();
    mod_s2d::releasesedgrains();
    mod_s2d::grainproperties() = given;
    sedgrainstype& sedgrains = mod_s2d::sedgrains();
    // There is one class fewer than there are limits: six limits make five classes.
    initsedgrains(sedgrains, limits.size() - 1);
    setsedgrainsdiameterlimitsall(sedgrains, limits);
    setsedgrainsspecificgravityconst(sedgrains, *specificgravity);
    setsedgrainsdryweightclay(sedgrains, *unitweightclay);
    setsedgrainsdryweightsilt(sedgrains, *unitweightsilt);
    setsedgrainsdryweightsandgravel(sedgrains, *unitweightsand);
    // Comes after the limits have been set, because it compares its diameter with them.
    placegravel(sedgrains);
  }
  printline("DEBUG: SETSedimentProperties: Pass");
}

void INITSUBBASINSEDIMENT(const char* subbasinname, std::int64_t)
{
  constexpr std::string_view entrypoint = "InitSubbasinSediment";
  const std::string_view name = namefield(subbasinname);
  printline("DEBUG: InitSubbasinSediment: subbasinName: ", trimmed(name));
  // One index serves flow and sediment, as the regions of both stand in the order of the
  // subbasins. It is 0 when the name isn't known, and must be refused before it is used on the
  // arrays, which count from 1.
  const int idx = mod_q2d::getsolverregionindex(name);
  printline("DEBUG: InitSubbasinSediment: idx: ", idx);
  if (idx == 0) return refuse(entrypoint, name, "There is no such subbasin");
  solverregiontype& flow = mod_q2d::solvermulti().solverregions(idx);
  if (!mod_s2d::is_s2d) return refuse(entrypoint, name, "The basin has no sediment");
  // The bed is sized by the number of classes, so SETSEDIMENTPROPERTIES has to come first. The
  // flow must be initialised as well, which shows in its initial depths having been allocated.
  if (mod_s2d::numgrains() == 0) return refuse(entrypoint, name, "There are no grain classes");
  if (flow.setup.cellinih.empty()) return refuse(entrypoint, name, "The flow hasn't been initialised");

  const int cells = flow.geom2d.gridgeom.mi;
  printline("DEBUG: InitSubbasinSediment: numCellsInt", cells);
  printline("DEBUG: InitSubbasinSediment: size(SedSizeArray): ", mod_s2d::sedsizearray().size());
  // A second call for the same subbasin starts from an empty region. Bed, methods and fractions
  // must then be given again.
  mod_s2d::releasesedregion(idx);
  sedregiontype& sedregion = mod_s2d::sedmulti().sedregionarray(idx);
  sedsizetype& sedsize = mod_s2d::sedsizearray()(idx);
  // Every cell gets the same, greatest number of layers and of subregions. The region is then
  // initialised with these sizes, so they have to be complete before it.
  sedsizemodule::initsedsize(sedsize, idx, name, flow.geom2d, mod_s2d::numgrains(),
                             Array1<int>(cells, mod_s2d::maxsedbedlayer),
                             Array1<int>(cells, mod_s2d::maxsedsubregion));
  printline("DEBUG: InitSubbasinSediment: SETSedControl");
  choosemodel(sedregion.sedcontrol);
  printline("DEBUG: InitSubbasinSediment: INITSedRegion");
  sedregionmodule::initsedregion(sedregion, idx, sedsize, mod_s2d::sedgrains(), flow);
  printline("DEBUG: InitSubbasinSediment: StatusInterval");
  subbasincontrolmodule::setsubbasinscontrolstatusincrement(60);
  printline("DEBUG: InitSubbasinSediment: numThreads: ", flow.control.numthreads);
  // The threads are taken from the flow now, and again in beginsediment before each period or
  // warm-up, so a later change of the flow's number still reaches the sediment.
  setsedcontrolnumthreads(sedregion.sedcontrol, flow.control.numthreads);
  printline("DEBUG: InitSubbasinSediment: Pass");
}

void SETGRAINSIZEFRACTIONS(const char* subbasinname, const std::int32_t* numcells,
                           const std::int32_t* numfractions, const double* fractions, std::int64_t)
{
  constexpr std::string_view entrypoint = "SETGrainSizeFractions";
  const std::string_view name = namefield(subbasinname);
  sedregiontype* sedregion = mod_s2d::getsedregion(name);
  if (!sedregion) return refuse(entrypoint, name, "It has no sediment");
  sedbedtype& sedbed = sedregion->sedengine.sedbed;
  // The table has a row per grain class and a column per cell, so the fractions of one cell lie
  // side by side in the host's array.
  const View2<const double> given(fractions, *numfractions, *numcells);
  if (given.rows() != sedbed.numgrains || given.columns() != sedbed.numcellsint)
    return sedbedmodule::setsedbedfractionsvar1d(sedbed, given); // ends the process

  // What the host has formed as the remainder of the other shares may lie below 0 by its rounding, also in
  // per cent and from floats.
  constexpr double rounding = 1e-4;
  Array2<double> shares(given.rows(), given.columns());
  for (int j = 1; j <= given.columns(); ++j) {
    for (int g = 1; g <= given.rows(); ++g) {
      const double share = given(g, j);
      // A share of -0.00005 is taken as 0, while one of -0.001 is refused. The message counts
      // cells from 0, hence the j - 1. A share that isn't a number passes here and is caught by
      // its cell's total.
      if (share < -rounding) return refuse(entrypoint, name, "A fraction of cell ", j - 1, " is ", share);
      shares(g, j) = share < 0 ? 0 : share;
    }
    const double total = sedimentlibrarymodule::sum(shares.column(j));
    // The test is written as a negation so that a total that isn't a number fails it too. It also
    // keeps the division below from a total of 0.
    if (!(total > 0 && std::isfinite(total)))
      return refuse(entrypoint, name, "The fractions of cell ", j - 1, " add up to ", total);
    // Scaling by the total lets the host give fractions or per cent: 20, 30 and 50 add up to 100
    // and become 0.2, 0.3 and 0.5. It also makes up for shares that were raised to 0.
    for (int g = 1; g <= given.rows(); ++g) shares(g, j) /= total;
  }
  // The shares are taken over after the last cell has passed, so a refusal leaves the former ones
  // in place. They are kept because INITSubbasinSedimentState lays the bed from them again.
  sedregion->givenfractions = std::move(shares);
  // Before the check it is enough to store the fractions, as the check lays the bed itself. After
  // it the bed must be laid here.
  if (sedregion->sedcontrol.calcsed)
    laybedanew(*sedregion);
  else
    sedbedmodule::setsedbedfractionsvar1d(sedbed, sedregion->givenfractions);
}

void SETSUBBASINMOBILITYFACTOR(const char* subbasinname, const double* mobilityfactor, std::int64_t)
{
  constexpr std::string_view entrypoint = "SETSubbasinMobilityFactor";
  const std::string_view name = namefield(subbasinname);
  sedregiontype* sedregion = mod_s2d::getsedregion(name);
  if (!sedregion) return refuse(entrypoint, name, "It has no sediment");
  // A value that isn't accepted leaves the present factor and the thresholds alone. The factor may
  // also change after the check, so the region isn't asked for through findopenregion.
  if (!setsedcontrolscalemobility.accepts(*mobilityfactor))
    return warnofdropped(entrypoint, name, "mobility factor");
  setsedcontrolscalemobility(sedregion->sedcontrol, *mobilityfactor);
  sedregion->sedengine.sedcoeffdata.watersedid = -1; // the next step finds the thresholds by class anew
}

void SETCOHESIVETRANSPORTMETHOD(const char* subbasinname, const char* methodname,
                                const std::int32_t* numbercells, const double* shearthreshold,
                                const double* erosionrate, const double* masserosionthreshold,
                                const double* masserosionrate, std::int64_t, std::int64_t)
{
  constexpr std::string_view entrypoint = "SETCohesiveTransportMethod";
  const std::string_view name = namefield(subbasinname), method = trimmed(namefield(methodname));
  printline("DEBUG: SETCohesiveTransportMethod: subbasinName: ", trimmed(name));
  printline("DEBUG: SETCohesiveTransportMethod: numberCells: ", *numbercells);
  sedregiontype* sedregion = findopenregion(entrypoint, name, ifmissing::stop);
  if (!sedregion) return;
  printline("DEBUG: SETCohesiveTransportMethod: methodName = ", method);
  sedcontroltype& sedcontrol = sedregion->sedcontrol;
  // Without cohesive transport the number of cells and the four arrays aren't looked at, so a host
  // may leave them unfilled. Erosion and deposition are switched off together, just as the other
  // branch chooses both.
  if (inputlibrary::computestringname(method) == "NONE") {
    setsedcontrolerostotwetcohmethodname(sedcontrol, "NONE");
    setsedcontroldepototwetcohmethodname(sedcontrol, "NONE");
  } else {
    // The views below take their length from the region and not from the host, so its number must
    // be large enough before they are formed.
    if (!coverscells(entrypoint, name, *sedregion, *numbercells)) return;
    printline("DEBUG: SETCohesiveTransportMethod: shearThreshold = ", *shearthreshold);
    printline("DEBUG: SETCohesiveTransportMethod: erosionRate = ", *erosionrate);
    printline("DEBUG: SETCohesiveTransportMethod: massErosionThreshold = ", *masserosionthreshold);
    printline("DEBUG: SETCohesiveTransportMethod: massErosionRate = ", *masserosionrate);
    setsedcontrolerostotwetcohmethodname(sedcontrol, "LINEAR");
    setsedcontroldepototwetcohmethodname(sedcontrol, "WINTERWERP");
    printline("DEBUG: SETCohesiveTransportMethod: calcCohesives = ", sedcontrol.calccohesives ? "T" : "F");

    using namespace sedcoeffdatamodule;
    sedcoeffdatatype& sedcoeffdata = sedregion->sedengine.sedcoeffdata;
    // Ties each array to its setter and to the word used for it in the warning. The loop handles
    // the four alike, so another quantity takes one more row.
    const struct {
      std::string_view quantity;
      const double* first;
      const setcohesivevar& set;
    } given[] = {{"threshold", shearthreshold, setsedcoeffdatacritshearerosvar},
                 {"rate", erosionrate, setsedcoeffdataerosratecoeffvar},
                 {"mass threshold", masserosionthreshold, setsedcoeffdatacritshearmasserosvar},
                 {"mass rate", masserosionrate, setsedcoeffdatamasserosratecoeffvar}};
    std::string dropped;
    for (const auto& [quantity, first, set] : given) {
      // An array with some unusable values still goes to its setter, which ignores those alone.
      // The names are gathered so that one warning serves the call, for instance with "threshold,
      // mass rate".
      const View1<const double> values = hostarray(first, sedcoeffdata.numcellsint);
      if (!std::ranges::all_of(values, isfixedvalue))
        dropped.append(dropped.empty() ? "" : ", ").append(quantity);
      set(sedcoeffdata, values);
    }
    if (!dropped.empty()) warnofdropped(entrypoint, name, dropped);
  }
  printline("DEBUG: SETCohesiveTransportMethod: Pass");
}

// An unknown subbasin ends the process here, while the transport potential below goes on after the
// message. Both refuse a set-up that the check has closed.
void SETFALLVELOCITYMETHOD(const char* subbasinname, const char* methodname, std::int64_t, std::int64_t)
{
  const std::string_view name = namefield(subbasinname);
  if (sedregiontype* sedregion = findopenregion("SETFallVelocityMethod", name, ifmissing::stop))
    setsedcontrolfallvelgrainmethodname(sedregion->sedcontrol, trimmed(namefield(methodname)));
}

void SETTRANSPORTPOTENTIALMETHOD(const char* subbasinname, const char* methodname, std::int64_t, std::int64_t)
{
  const std::string_view name = namefield(subbasinname), method = trimmed(namefield(methodname));
  printline("DEBUG: SETTransportPotentialMethod: Subbasin: ", trimmed(name));
  printline("   Transport Potential Method: ", method);
  sedregiontype* sedregion = findopenregion("SETTransportPotentialMethod", name, ifmissing::goon);
  if (!sedregion) return;
  // The name is passed without its padding. It has to be chosen before the check, which derives
  // further settings from it.
  setsedcontroltranpottotwetmethodname(sedregion->sedcontrol, method);
  printline("DEBUG: SETTransportPotentialMethod: SUCESSS");
}

void SETSEDIMENTTRANSPORTPARAMETERS(const char* subbasinname, const double* kss,
                                    const std::int32_t* numbercells, const double* manningscalefactor,
                                    const double* loadscalefactor, const double* adaptationcoeff,
                                    std::int64_t)
{
  constexpr std::string_view entrypoint = "SETSubbasinTransportParameters";
  const std::string_view name = namefield(subbasinname);
  printerodibility(entrypoint, hostarray(kss, *numbercells));
  printline("DEBUG: SETSubbasinTransportParameters: manningScaleFactor = ", *manningscalefactor);
  printline("DEBUG: SETSubbasinTransportParameters: loadScaleFactor: ", *loadscalefactor);
  printline("DEBUG: SETSubbasinTransportParameters: adaptationCoeff: ", *adaptationcoeff);
  sedregiontype& sedregion = requireregion(entrypoint, name);
  // The three numbers are tested together before the first setting changes, so that a bad one
  // doesn't leave the region half set.
  for (const auto& [quantity, value] : {std::pair{"Manning factor", *manningscalefactor},
                                        {"load factor", *loadscalefactor},
                                        {"adaptation coefficient", *adaptationcoeff}})
    if (!std::isfinite(value)) return refuse(entrypoint, name, "The ", quantity, " isn't a finite number");
  // Erodibility comes ahead of the factors, so when it is refused none of them is changed.
  if (!takeerodibility(entrypoint, name, sedregion, hostarray(kss, *numbercells))) return;

  sedcontroltype& sedcontrol = sedregion.sedcontrol;
  setsedcontrolroughtotalscalefactor(sedcontrol, *manningscalefactor);
  // The roughness methods are chosen while the set-up is open. After the check just the factors
  // and the erodibility may still change, which lets a host adjust them between periods.
  if (!sedcontrol.calcsed) chooseroughness(sedcontrol);
  if (!setsedcontrolscaletot.accepts(*loadscalefactor)) warnofdropped(entrypoint, name, "load factor");
  // The setter is called with a refused value too and ignores it, so the warning above is all that
  // differs.
  setsedcontrolscaletot(sedcontrol, *loadscalefactor);
  if (sedcontrol.calcsed) { // the check has copied the total load's to the others
    setsedcontrolscalebed(sedcontrol, *loadscalefactor);
    setsedcontrolscalesus(sedcontrol, *loadscalefactor);
  }
  if (*adaptationcoeff >= 1e6)
    warnofdropped(entrypoint, name, "adaptation coefficient");
  else if (sedcontrol.calcnoncohesives) // without a formula nothing adapts
    setsedcontroladapttotcoeff(sedcontrol, *adaptationcoeff);
  printline("DEBUG: SETSubbasinTransportParameters: Pass");
}

// Sets the erodibility in the same way as SETSEDIMENTTRANSPORTPARAMETERS but touches no factor or
// roughness. It may be called before or after the check.
void setsubbasinsheetsplasherodibility_(const char* subbasinname, const double* kss,
                                        const std::int32_t* numbercells, std::int64_t)
{
  constexpr std::string_view entrypoint = "SETSubbasinSheetSplashErodibility";
  const std::string_view name = namefield(subbasinname);
  printerodibility(entrypoint, hostarray(kss, *numbercells));
  if (takeerodibility(entrypoint, name, requireregion(entrypoint, name), hostarray(kss, *numbercells)))
    printline("DEBUG: SETSubbasinSheetSplashErodibility: Pass");
}

void CHECKSEDIMENTSETUP(const char* subbasinname, std::int64_t)
{
  constexpr std::string_view entrypoint = "CheckSedimentSetup";
  const std::string_view name = namefield(subbasinname);
  sedregiontype* sedregion = findopenregion(entrypoint, name, ifmissing::goon);
  if (!sedregion) return;
  sedcontroltype& sedcontrol = sedregion->sedcontrol;
  sedbedtype& sedbed = sedregion->sedengine.sedbed;
  // One cell is enough to ask, because SETGRAINSIZEFRACTIONS hands over the shares of all cells in
  // one call. The same view then serves to lay the bed.
  const View1<const double> fractions = sedbedmodule::getsedbedactivelayerfraccellsubregion(sedbed, 1, 1);
  if (fractions(1) == sedbedmodule::notgiven)
    return refuse(entrypoint, name, "It has no grain size fractions");

  printline("DEBUG: CheckSedimentSetup: call CHECKSedGrains");
  // The classes are checked before the bed is laid, since that reads them.
  sedgrainsmodule::checksedgrains(mod_s2d::sedgrains());
  // From here on the set-up counts as closed: findopenregion refuses the region, and new fractions
  // lay the bed at once.
  sedcontrol.calcsed = true;
  mod_s2d::laybed(sedbed, fractions, mod_s2d::sedgrains());
  // Fills in for a host that hasn't called SETSEDIMENTTRANSPORTPARAMETERS, which chooses the same
  // method.
  if (sedcontrol.roughtotalmethodid == roughtotal::unassigned)
    setsedcontrolroughtotalmethodname(sedcontrol, "FLOW");
  choosesolver(sedcontrol, sedbed.numcellsint);
  printline("DEBUG: CheckSedimentSetup: call INITSubbasinBCSediment ");
  // The sediment's boundaries are set up ahead of the region's own check. Those defined later are
  // linked by INITSubbasinSedimentState.
  subbasinbcmodule::initsubbasinbcsediment(name);
  printline("DEBUG: CheckSedimentSetup: call CHECKSedRegion");
  sedregionmodule::checksedregion(*sedregion);
  printline("DEBUG: CheckSedimentSetup: call PRINTSedGrains");
  sedgrainsmodule::printsedgrains(mod_s2d::sedgrains(), mod_q2d::is_metric);
  printline("DEBUG: CheckSedimentSetup: call PRINTSedRegion");
  sedregionmodule::printsedregion(*sedregion, mod_q2d::is_metric);
  printline("DEBUG: CheckSedimentSetup: Success");
}

void initsubbasinsedimentstate_(const char* subbasinname, std::int64_t)
{
  const std::string_view name = namefield(subbasinname);
  printline("DEBUG: INITSubbasinSedimentState: subbasinName: ", trimmed(name));
  sedregiontype& sedregion = requireregion("INITSubbasinSedimentState", name);
  // The starting concentration can be set before the check as well; what follows needs a region
  // that has been checked.
  sedsetupmodule::setsedsetupcontotiniconst(sedregion.sedsetup, 0);
  // Boundaries may have come since the check, and a run may lie behind.
  if (sedregion.sedcontrol.calcsed) {
    subbasinbcmodule::linksubbasinbcsediment(*subbasinbcmodule::getsubbasinbc(name), sedregion);
    // Clears the concentrations of a run that may lie behind, just as forgetflow clears what its
    // flow has left.
    transportengine::settranenginecellstateconst(sedregion.sedengine.tranenginetot, 0);
    forgetflow(sedregion.sedengine.sedcoeffdata.sedhydro, sedregion.sedcontrol);
    if (sedregion.givenfractions.allocated()) {
      laybedanew(sedregion);
      // Undoes the nextstep that advancesediment leaves behind, so the next sediment step begins
      // afresh from the bed just laid.
      setsedcontrolinittype(sedregion.sedcontrol, transportcontrol::firststep);
      setsedcontrolupdatebedgradation(sedregion.sedcontrol, true); // the periods have switched it off
    }
  }
  printline("DEBUG: INITSubbasinSedimentState: Pass");
}
