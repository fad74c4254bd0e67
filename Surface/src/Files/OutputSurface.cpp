/*
 * Keeps one output set for each subbasin and decides at each call which of its variables are due.
 * Adding a variable builds its file name and claims it, so that two variables don't write to one
 * file. At a call, writeoutsurface checks that the set still fits the basin, stores step and time
 * in it, and passes it to the flow and sediment writers. Look-ups by variable name then use that
 * step to advance each variable's clock and set its iswrite.
 */
#include "Surface/src/Files/OutputSurface.h"

#include "Surface/src/Boundaries/SubbasinBc.h"
#include "Surface/src/EntryPoints/Subbasin.h"
#include "Surface/src/Files/OutputSurfaceNames.h"
#include "Surface/src/Files/OutputSurfaceWriters.h"
#include "Surface/src/Registry/ModS2d.h"
#include "Surface/src/Registry/SubbasinControl.h"

#include <cmath>

namespace surface::outputsurfacemodule {

namespace {

using variables = std::deque<outvartype>;

// None, after a refusal, when the position has no set.
outsurfacetype* setat(std::string_view procedure, int idx)
{
  // Positions count from 1, so 0 and anything beyond the last set are refused.
  if (idx >= 1 && idx <= numoutsurface()) return &outsurfacearray()(idx);
  printline("ERROR: ", procedure, ": No subbasin has an output set at position ", idx);
  return nullptr;
}

// None too when the basin has another subbasin there: sets can outlive their basin.
outsurfacetype* setofsubbasin(std::string_view procedure, int idx)
{
  // The set's name is looked up in the basin again and must come back with the same position. A
  // missing set passes through as null, since setat has already printed the error.
  outsurfacetype* outsurface = setat(procedure, idx);
  if (!outsurface || subbasincontrolmodule::getsubbasincontrolindex(outsurface->subbasinname) == idx)
    return outsurface;
  refuse(procedure, outsurface->subbasinname, "The basin doesn't have it at position ", idx);
  return nullptr;
}

outvartype* findvariable(variables& all, std::string_view varname)
{
  // The first match wins, which is why a repeated name further back is never reached. The pointer
  // stays valid when more variables are added at the end, as a deque doesn't move its elements
  // then.
  const auto found = std::ranges::find_if(all, [&](const outvartype& one) { return one.varname == varname; });
  return found == all.end() ? nullptr : &*found;
}

// A name that comes again shares the file of the first, since no look-up ever reaches it.
bool admit(std::string_view procedure, variables& all, const outvartype& variable)
{
  // The test for a known name comes first, so a repeat skips the claim, which would otherwise meet
  // the name its twin already holds.
  if (!findvariable(all, variable.varname) &&
      !claimfilename(procedure, variable.subbasinname, variable.filename))
    return false;
  all.push_back(variable);
  return true;
}

void define(outvartype& variable, std::string_view subbasinname, std::string_view varname, double outintsec)
{
  variable.iswrite = false;
  variable.timeelapsed = 0;
  variable.outintsec = outintsec;
  variable.subbasinname = subbasinname;
  variable.varname = varname;
}

void defineatboundary(outvarbctype& variable, std::string_view subbasinname, std::string_view boundaryname,
                      std::string_view varname, double outintsec)
{
  define(variable, subbasinname, varname, outintsec);
  variable.inc = 0;
  variable.boundaryname = boundaryname;
  // Built from the stored fields and not from the arguments, so those have to be filled first.
  variable.filename =
      resultfilename({variable.subbasinname, variable.boundaryname, variable.varname}, ".csv");
}

void printfilename(const outvarbctype& variable) { printline("      File Name: ", variable.filename); }

outvartype* lookup(variables& all, std::string_view varname, double dt, double timehrs)
{
  outvartype* variable = findvariable(all, varname);
  if (!variable) return nullptr;
  // The margin of 1e-6 hours is 0.0036 s. At the start the clock is reset and isdue is skipped, so
  // that call's step isn't counted. With an interval of 60 s and steps of 20 s, rows fall at 0, 60
  // and 120 s.
  const bool isstart = std::abs(timehrs) < 1e-6;
  if (isstart) variable->timeelapsed = 0;
  variable->iswrite = isstart || isdue(variable->timeelapsed, dt, variable->outintsec);
  variable->timehrs = timehrs;
  return variable;
}

// The variables of a boundary that has gone would put another's values into its files.
void dropstalevariables(outbctype& outbc, const subbasinbctype& subbasinbc)
{
  if (describedboundary(outbc, subbasinbc)) return;
  // The names are given back before the variables are cleared, because they are stored nowhere
  // else here. After that another variable can claim them.
  for (const outvarbctype& variable : outbc.outvarbc) freefilename(variable.filename);
  outbc.outvarbc.clear();
}

} // namespace

Array1<outsurfacetype>& outsurfacearray()
{
  // Created at the first call and never destroyed, so code that runs while the process exits can
  // still reach the sets.
  static auto& only = *new Array1<outsurfacetype>;
  return only;
}

void initoutputsurfacearray(int numsubbasins, std::string_view subbasinnames)
{
  startfilenames();
  printline("DEBUG: INITOutputSurfaceArray: outPathName: ", outpathname());
  printline("DEBUG: INITOutputSurfaceArray: outRunName:  ", outrunname());
  outsurfacearray().allocate(numsubbasins);
  for (int i = 1; i <= numsubbasins; ++i) {
    // Takes at most 32 characters and then steps on by what it took, so a short list can't be
    // overrun. From 40 characters the first set gets 32, the second 8 and a third a blank name.
    const std::string_view name = subbasinnames.substr(0, namewidth);
    initoutputsurface(outsurfacearray()(i), i, name);
    subbasinnames.remove_prefix(name.size());
  }
}

void initoutputsurface(outsurfacetype& outsurface, int idx, std::string_view subbasinname)
{
  outsurface.idx = idx;
  // Stores the name as the basin has it. getoutsurfacebyname converts its argument in the same
  // way, which lets the two be compared directly.
  outsurface.subbasinname = subbasincontrolmodule::registeredname(subbasinname);
}

void deallocateoutputsurface()
{
  outsurfacearray().release();
  freefilenames();
}

void initoutsurfacebc(const subbasinbctype& subbasinbc)
{
  outsurfacetype* outsurface = setofsubbasin("INITOutSurfaceBC", subbasinbc.idx);
  if (!outsurface) return;
  // Has to run before the resize, which would destroy surplus boundaries with their file names
  // still claimed. If 3 boundaries become 2, the third no longer matches, gives its names back and
  // is then cut off.
  for (outbctype& outbc : outsurface->outbc) dropstalevariables(outbc, subbasinbc);
  outsurface->outbc.resize(subbasinbc.numbc());
  int i = 0;
  for (outbctype& outbc : outsurface->outbc) {
    ++i;
    initoutbc(outbc, i, subbasinbc.name, subbasinbc.bc(i).boundaryname);
  }
}

void initoutbc(outbctype& outbc, int idx, std::string_view subbasinname, std::string_view boundaryname)
{
  outbc.idx = idx;
  outbc.subbasinname = subbasinname;
  outbc.boundaryname = boundaryname;
}

const bctype* describedboundary(const outbctype& outbc, const subbasinbctype& subbasinbc)
{
  // A boundary that resize has just added still has idx 0 and so describes none.
  if (outbc.idx < 1 || outbc.idx > subbasinbc.numbc()) return nullptr;
  const bctype& bc = subbasinbc.bc(outbc.idx);
  return bc.boundaryname == outbc.boundaryname.trim() ? &bc : nullptr;
}

void addoutsurfacearraymapvariable(std::string_view varname, double outintsec)
{
  // Each set gets its own copy, with its own clock and file. A refusal for one doesn't stop the
  // others.
  for (outsurfacetype& outsurface : outsurfacearray())
    addoutsurfacemapvariable(outsurface, varname, outintsec);
}

void addoutsurfacemapvariable(outsurfacetype& outsurface, std::string_view varname, double outintsec)
{
  outvartype variable;
  initoutvar(variable, outsurface.idx, outsurface.subbasinname, varname, outintsec);
  admit("ADDOutSurfaceMapVariable", outsurface.outvar, variable);
}

void addoutsurfacebcvariable(int idx, std::string_view varname, double outintsec)
{
  outsurfacetype* outsurface = setat("ADDOutSurfaceBCVariable", idx);
  if (!outsurface) return;
  printline("DEBUG: ADDOutSurfaceBCVariable: numOutBC: ", outsurface->numoutbc());
  // Adds nothing while the set has no boundaries, so initoutsurfacebc must come first.
  for (outbctype& outbc : outsurface->outbc) addoutbcvariable(outbc, varname, outintsec);
}

void addoutbcvariable(outbctype& outbc, std::string_view varname, double outintsec)
{
  outvarbctype variable;
  defineatboundary(variable, outbc.subbasinname, outbc.boundaryname, varname, outintsec);
  if (!admit("ADDOutBCVariable", outbc.outvarbc, variable)) return;
  printline("DEBUG: ADDOutBCVariable: OutBC%numOutVarBC: ", outbc.numoutvarbc());
  printfilename(variable);
}

void initoutvar(outvartype& outvar, int idx, std::string_view subbasinname, std::string_view varname,
                double outintsec)
{
  define(outvar, subbasinname, varname, outintsec);
  outvar.ind = idx;
  outvar.filename = resultfilename({outvar.subbasinname, outvar.varname}, ".csv");
}

void initoutvarbc(outvarbctype& outvarbc, std::string_view subbasinname, std::string_view boundaryname,
                  std::string_view varname, double outintsec)
{
  defineatboundary(outvarbc, subbasinname, boundaryname, varname, outintsec);
  printfilename(outvarbc);
}

outsurfacetype* getoutsurfacebyname(std::string_view subbasinname)
{
  const Text<32> name = subbasincontrolmodule::registeredname(subbasinname);
  for (outsurfacetype& outsurface : outsurfacearray())
    if (outsurface.subbasinname == name.trim()) return &outsurface;
  return nullptr;
}

outvartype* getoutvarbyname(outsurfacetype& outsurface, std::string_view varname)
{
  outvartype* variable = lookup(outsurface.outvar, varname, outsurface.dt, outsurface.timehrs);
  if (!variable) printline("WARNING: GETOutVarByName: Variable Not found: ", trimmed(varname));
  return variable;
}

outvarbctype* getoutbcvarbyname(outbctype& outbc, std::string_view varname)
{
  return lookup(outbc.outvarbc, varname, outbc.dt, outbc.timehrs);
}

bool isdue(double& elapsed, double dt, double interval)
{
  // The 1e-10 absorbs rounding: ten steps of 0.1 add up to slightly less than 1 and still fill an
  // interval of 1. An interval of 0 is due at every step.
  elapsed += dt;
  const bool isfull = elapsed >= interval - 1e-10;
  if (isfull) elapsed = 0;
  return isfull;
}

void writeoutsurface(int idx, double dt, double timehrs, bool issediment)
{
  constexpr std::string_view procedure = "WRITEOutSurface";
  outsurfacetype* outsurface = setofsubbasin(procedure, idx);
  // The flow is looked up only for a valid set, so a failed position gives one error line and not
  // two.
  solverregiontype* solverregion = outsurface ? findflow(procedure, outsurface->subbasinname) : nullptr;
  if (!solverregion) return;
  const subbasinbctype& subbasinbc = subbasinbcmodule::subbasinbcarray()(idx);
  // Must precede the writers: getoutvarbyname reads step and time from the set.
  outsurface->dt = dt;
  outsurface->timehrs = timehrs;
  writeoutsurfaceflow(*outsurface, *solverregion, subbasinbc);
  if (!issediment) return;
  // The flow has been written by now, so missing sediment costs only the sediment part.
  if (sedregiontype* sedregion = findsediment(procedure, outsurface->subbasinname))
    writeoutsurfacesediment(*outsurface, *sedregion, subbasinbc);
}

sedregiontype* findsediment(std::string_view procedure, std::string_view subbasinname)
{
  // The registry of sediment is asked only when sediment is switched on; otherwise the result is
  // none.
  sedregiontype* sedregion = mod_s2d::is_s2d ? mod_s2d::getcheckedsedregion(subbasinname) : nullptr;
  if (!sedregion)
    refuse(procedure, subbasinname,
           "It has no sediment: its set-up hasn't been checked, or the card SEDIMENT_TRANSPORT isn't ON");
  return sedregion;
}

} // namespace surface::outputsurfacemodule
