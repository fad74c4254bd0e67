/*
 * Gives boundaries their sediment conditions and feeds them to the transport setup. The init calls
 * record a kind of load on a boundary; linking then fits the tables to the grain classes and
 * registers the outer cells. The host's loads come in tons and are kept per class in pounds. For
 * each period they become mass rates, shared among the cells by what their inflow could carry.
 * Linking must therefore come after the boundaries are defined and before the loads are spread,
 * since spreading looks for the rows that linking registers.
 */
#include "Surface/src/Boundaries/SubbasinBcSediment.h"

#include "Common/src/Copies.h"
#include "Common/src/Log.h"
#include "Common/src/Process.h"
#include "Sediment/src/Bed/SedBedAccessors.h"
#include "Surface/src/Registry/ModS2d.h"

namespace surface::subbasinbcmodule {

namespace {

constexpr double poundsperton = 2000;

// Boundaries are defined before the classes exist.
void fittoclasses(bctype& bc, int numgrains)
{
  // A table that already has the right number of columns is left alone and keeps its values.
  for (Array2<double> bctype::*table : loadtables)
    if ((bc.*table).columns() != numgrains) (bc.*table).allocate(bc.numboundarycells, numgrains);
  if (bc.sedboundarytype == loadboundary) bc.totalloads.resize(numgrains);
}

// Answers how many boundaries had no kind.
int completekinds(subbasinbctype& subbasinbc)
{
  // A second run finds nothing left to complete and answers 0, so it may be repeated freely.
  int count = 0;
  for (bctype& bc : subbasinbc.bcarray) {
    if (bc.sedboundarytype != noboundary) continue;
    bc.sedboundarytype = equilibriumload;
    ++count;
  }
  // The position lists go by kind, so they must follow the change; takecells and the loops over
  // indexeqbc rely on them.
  updatesubbasinbclist(subbasinbc);
  return count;
}

// Until the initial state looks them up again, the cells of a boundary may be those of an earlier mesh.
bool isoutercell(const sedregiontype& sedregion, int cell)
{
  // The outer cells are numbered after the inner ones: with 100 inner cells of 120 in all, they
  // are 101 to 120. The upper limit also keeps an old cell number from reaching past istaken.
  return cell > sedregion.sedsize->numcellsint && cell <= sedregion.sedsize->numcells;
}

// The outer cells of the boundaries in these lists, as far as they aren't taken yet.
Array1<int> takecells(const subbasinbctype& subbasinbc, const sedregiontype& sedregion,
                      std::initializer_list<View1<const int>> lists, Array1<bool>& istaken)
{
  // Sized for the most cells possible and cut to the count at the end. The exchange tests and
  // marks a cell at once, so a cell shared by two boundaries is listed once, for the first that
  // claims it. The marks stay with the caller and carry over to its next call.
  Array1<int> cells(istaken.size());
  int count = 0;
  for (const View1<const int>& positions : lists)
    for (const int i : positions)
      for (const int cell : subbasinbc.bc(i).boundarycells)
        if (isoutercell(sedregion, cell) && !std::exchange(istaken(cell), true)) cells(++count) = cell;
  cells.resize(count);
  return cells;
}

void printkind(const subbasinbctype& subbasinbc, std::string_view kind, View1<const int> positions)
{
  printline("DEBUG: INITSubbasinBCSediment: Number of ", kind, " BC's: ", positions.size());
  for (const int i : positions) {
    printline("  Boundary Name: ", subbasinbc.bc(i).boundaryname.field());
    printline("  Boundary Number of Cells: ", subbasinbc.bc(i).numboundarycells);
  }
}

// None, after a message, when the load has no place to go.
bctype* findloadboundary(std::string_view caller, std::string_view subbasinname,
                         std::string_view boundaryname, double load)
{
  // An unknown boundary gets a message, but one of another sediment kind is passed over silently.
  bctype* bc = getsubbasinbcboundary(subbasinname, boundaryname);
  if (!bc) printline("ERROR: ", caller, ": Boundary not found: ", trimmed(boundaryname));
  if (!bc || bc->sedboundarytype != loadboundary) return nullptr;
  // Tested after scaling, because a finite number of tons can overflow in pounds: 1e305 * 2000 is
  // beyond the range of a double.
  if (!isfinitevalue(subbasinname, boundaryname, load * poundsperton)) return nullptr;
  // The boundary may have been defined when the number of classes was still different.
  bc->totalloads.resize(mod_s2d::numgrains());
  return bc;
}

// What would enter through an outer cell if its water carried all it can, slug/s. The floor gives every
// inflow a share, also onto a bed that doesn't move.
double carryinginflow(const sedregiontype& sedregion, int face, int inner)
{
  constexpr double leastconcentration = 1e-6;
  const trancoeffdatatype& transport = sedregion.sedengine.sedcoeffdata.trancoeffdatatot;
  double concentration = 0;
  for (int g = 1; g <= transport.numstates; ++g)
    concentration += atleast(transportcoeffdata::computetrancoeffdataeqstatecellstate(transport, inner, g),
                             leastconcentration);
  // A negative face flow runs into the mesh, so an outflow gets a share of 0. With class
  // concentrations of 2e-4 and 0, the floor makes the sum 2.01e-4, and a face flow of -50 gives
  // 0.01005.
  return concentration * atleast(-sedregion.sedengine.sedcoeffdata.sedhydro.faceflow(face), 0.0);
}

// Goes over the cells twice: first to add up the shares, then to write each cell's part, as no
// part is known before the sum is. Of warmfac, 1 gives the full load and 0.5 half of it.
void spreadload(bctype& bc, sedregiontype& sedregion, double warmfac)
{
  transetuptype& transetup = sedregion.sedsetup.transetuptot;
  const auto foreachrow = [&](const auto& work) {
    foreachoutercell(bc, [&](int cell, int face, int k) {
      // A cell has no row if it wasn't registered as a load cell; it then takes no part in either
      // pass, and the others carry the whole load.
      const int row =
          transportsetup::rowinlist(transetup, transetup.cellbdryextflux, transportsetup::loadcell, cell);
      if (row > 0) work(row, carryinginflow(sedregion, face, bc.boundaryinternalcells(k)));
    });
  };
  const double pounds = sedimentlibrarymodule::sum(bc.totalloads);
  const double mass = pounds * sedgrainsmodule::massperweight * warmfac;
  // The load is for the whole period, so it is divided by the period's length. The cut-off also
  // covers a load of 0, which would otherwise lead to a division by zero pounds below.
  const double rate = mass < 1e-15 ? 0 : mass / sedregion.sedcontrol.periodlength;
  double allshares = 0;
  foreachrow([&](int, double share) { allshares += share; });

  const bool enters = rate > 0 && allshares > 0;
  const View2<double> bdryftk = transportsetup::gettransetupbdryextfluxvals(transetup);
  // With a rate of 6, shares of 1 and 3, and classes of 100 and 300 pounds, the first cell's first
  // class gets 6 * 1/4 * 1/4 = 0.375, and all entries add up to 6. When nothing enters, zeros are
  // written so that the fluxes of the last period don't go on.
  foreachrow([&](int row, double share) {
    for (int g = 1; g <= bdryftk.columns(); ++g)
      bdryftk(row, g) = enters ? rate * (share / allshares) * (bc.totalloads(g) / pounds) : 0;
  });
  // A load worth mentioning that finds no inflow is reported once per boundary and period;
  // resetsubbasinbc clears the mark. The exchange stands last, so the mark is set only when a load
  // was really lost.
  if (enters || !(rate > 1e-6) || std::exchange(bc.haslostload, true)) return;
  printline("ERROR: SETUPSubbasinBCSedimentExternal: Problem Computing Sediment Load Series Boundary Flux");
  printline("  Boundary name: ", bc.boundaryname.field());
}

} // namespace

void initsubbasinbceqload(std::string_view subbasinname, std::string_view boundaryname,
                          View1<const int> boundaryfaces, View1<const double> boundaryfractions)
{
  printline("DEBUG: INITSubbasinBCEqLoad: subbasinName: ", trimmed(subbasinname));
  if (preparebc(subbasinname, boundaryname, noboundary, equilibriumload, boundaryfaces, boundaryfractions))
    printline("DEBUG: INITSubbasinBCEqLoad: Pass: ");
}

void initsubbasinbctotalload(std::string_view subbasinname, std::string_view boundaryname,
                             View1<const int> boundaryfaces, View1<const double> boundaryfractions)
{
  printline("DEBUG: INITSubbasinBCTotalLoad: subbasinName: ", trimmed(subbasinname));
  bctype* bc =
      preparebc(subbasinname, boundaryname, noboundary, loadboundary, boundaryfaces, boundaryfractions);
  if (!bc) return;
  // Sized by the classes known so far; linking and the update calls fit it again if their number
  // changes.
  bc->totalloads.allocate(mod_s2d::numgrains());
  printline("DEBUG: INITSubbasinBCTotalLoad: Pass: ");
}

void initsubbasinbcloadratingcurve(std::string_view subbasinname, std::string_view boundaryname,
                                   View1<const int> boundaryfaces, View1<const double> boundaryfractions,
                                   View1<const double> stagevals, View2<const double> stageloads)
{
  printline("DEBUG: INITSubbasinBCLoadRatingCurve: subbasinName: ", trimmed(subbasinname));
  bctype* bc =
      preparebc(subbasinname, boundaryname, noboundary, loadratingcurve, boundaryfaces, boundaryfractions);
  if (!bc) return;
  // Stages and loads are copied, so the host may reuse its arrays after the call. The loads go
  // over column by column, one for each grain class.
  bc->stagevals = copyof(stagevals);
  bc->stageloads.allocate(stageloads.rows(), stageloads.columns());
  for (int g = 1; g <= stageloads.columns(); ++g)
    std::ranges::copy(stageloads.column(g), bc->stageloads.column(g).begin());
  printline("DEBUG: INITSubbasinBCLoadRatingCurve: Pass");
}

// Does nothing until both the boundaries and the sediment region exist.
void initsubbasinbcsediment(std::string_view subbasinname)
{
  printline("DEBUG: INITSubbasinBCSediment: subbasinName: ", trimmed(subbasinname));
  subbasinbctype* subbasinbc = getsubbasinbc(subbasinname);
  sedregiontype* sedregion = mod_s2d::getsedregion(subbasinname);
  if (!subbasinbc || !sedregion) return;
  // The call inside this message does real work: it gives boundaries without a kind the
  // equilibrium load. Without it the lists printed next would lack them.
  printline("DEBUG: INITSubbasinBCSediment: Unassinged BC's: ", completekinds(*subbasinbc));
  printkind(*subbasinbc, "Equilibrium", subbasinbc->indexeqbc);
  printkind(*subbasinbc, "Load", subbasinbc->indexloadbc);
  printkind(*subbasinbc, "Load Rating Curve", subbasinbc->indexloadratingcurvebc);
  linksubbasinbcsediment(*subbasinbc, *sedregion);
  printline("DEBUG: INITSubbasinBCSediment: Pass");
}

// Must be run again when the mesh or the number of grain classes changes, as every size here
// follows from them. Kinds come first, because the cell lists are built from them.
void linksubbasinbcsediment(subbasinbctype& subbasinbc, sedregiontype& sedregion)
{
  const int numcells = sedregion.sedsize->numcells, numgrains = sedregion.sedsize->numgrains;
  subbasinbc.numgrains = numgrains;
  completekinds(subbasinbc);
  for (bctype& bc : subbasinbc.bcarray) fittoclasses(bc, numgrains);

  transetuptype& transetup = sedregion.sedsetup.transetuptot;
  Array1<bool> istaken(numcells);
  // Clears the earlier registration before the new cells go in.
  transportsetup::resettranindexedbc(transetup);
  // The load cells are taken before the equilibrium cells, with the same marks: an outer cell that
  // belongs to both kinds of boundary gets the load, and no cell has two conditions.
  transportsetup::inittransetupbdryextflux(
      transetup,
      takecells(subbasinbc, sedregion, {subbasinbc.indexloadbc, subbasinbc.indexloadratingcurvebc}, istaken));
  transportsetup::inittransetupbdryexteqstate(
      transetup, takecells(subbasinbc, sedregion, {subbasinbc.indexeqbc}, istaken));

  subbasinbc.cellseddischarge.allocate(numcells, numgrains);
  subbasinbc.cellbedchange.allocate(numcells, numgrains);
  for (Array1<double>* values :
       {&subbasinbc.cellbedchangetotal, &subbasinbc.cellprecip, &subbasinbc.cellexcess})
    values->allocate(numcells);
  // Linked after the allocation, so that the coefficients refer to arrays of the present size;
  // setupsubbasinbcsedimentinternal fills them later.
  sedcoeffdatamodule::linksedcoeffdatapreciprate(sedregion.sedengine.sedcoeffdata, subbasinbc.cellprecip);
  sedcoeffdatamodule::linksedcoeffdataexcessratedry(sedregion.sedengine.sedcoeffdata, subbasinbc.cellexcess);
}

// Divides a total in tons over the grain classes in the proportions of the active bed layer next
// to the boundary. This replaces the loads of all classes, including those set one by one.
void updatesubbasintotalloadbc(std::string_view subbasinname, std::string_view boundaryname, double totalload)
{
  bctype* bc = findloadboundary("UPDATESubbasinTotalLoadBC", subbasinname, boundaryname, totalload);
  if (!bc) return;
  const sedregiontype* sedregion = mod_s2d::getsedregion(subbasinname);
  if (!sedregion) {
    printline("ERROR: UPDATESubbasinTotalLoadBC: Could not find subbasin: ", trimmed(subbasinname));
    stopprocess();
  }

  // Two inner cells with fractions 0.6, 0.4 and 0.8, 0.2 add up to 1.4 and 0.6, which normalise to
  // 0.7 and 0.3. A load of 10 tons then becomes 14000 and 6000 pounds.
  Array1<double> gradation(bc->totalloads.size());
  for (const int cell : bc->boundarycells) {
    if (!isoutercell(*sedregion, cell)) continue;
    for (int g = 1; g <= gradation.size(); ++g)
      gradation(g) += sedbedmodule::getsedbedactivelayerfraccellsubregiongrain(
          sedregion->sedengine.sedbed, sedregion->sedsetup.cellbdryicell(cell), 1, g);
  }
  const double weight = sedimentlibrarymodule::sum(gradation);
  // The negated test also catches a sum that isn't a number. Equal weights then give each class
  // the same part.
  if (!(weight > 0 && weight < largestnumber)) gradation.fill(1); // no cells, or no fractions yet
  sedimentlibrarymodule::normalise(gradation);
  for (int g = 1; g <= gradation.size(); ++g) bc->totalloads(g) = totalload * gradation(g) * poundsperton;
}

// Replaces the load of one class and leaves the others as they are, so a full gradation takes one
// call per class.
void updatesubbasintotalloadgrainbc(std::string_view subbasinname, std::string_view boundaryname, double load,
                                    int grain)
{
  bctype* bc = findloadboundary("UPDATESubbasinTotalLoadGrainBC", subbasinname, boundaryname, load);
  if (!bc) return;
  if (grain < 1 || grain > bc->totalloads.size())
    return printline("ERROR: UPDATESubbasinTotalLoadGrainBC: Subbasin ", trimmed(subbasinname),
                     " has no grain class ", grain, ", counted from 1");
  bc->totalloads(grain) = load * poundsperton;
}

// Prepares a normal period: the full load, without a warm-up factor, and a bed that stays as it
// is. The face flows of the sediment engine must be current, because they decide how the load is
// shared.
void setupsubbasinbcsediment(subbasinbctype& subbasinbc, sedregiontype& sedregion,
                             View1<const double> cellexcess, View1<const double> cellprecip)
{
  setupsubbasinbcsedimentinternal(subbasinbc, cellexcess, cellprecip);
  setupsubbasinbcsedimentexternal(subbasinbc, sedregion, 1);
  fixsubbasinbed(sedregion);
}

void setupsubbasinbcsedimentinternal(subbasinbctype& subbasinbc, View1<const double> cellexcess,
                                     View1<const double> cellprecip)
{
  // Only the inner cells are written. Negative rates from the caller become 0.
  foreachitem(subbasinbc.numcellsint, [&](int j) {
    subbasinbc.cellprecip(j) = atleast(cellprecip(j), 0.0);
    subbasinbc.cellexcess(j) = atleast(cellexcess(j), 0.0);
  });
}

// Only boundaries of the total load kind are spread here; the factor lets a warm-up bring in part
// of the load.
void setupsubbasinbcsedimentexternal(subbasinbctype& subbasinbc, sedregiontype& sedregion, double warmfac)
{
  for (const int i : subbasinbc.indexloadbc) spreadload(subbasinbc.bc(i), sedregion, warmfac);
}

// Both switches stay off until other code turns them on again.
void fixsubbasinbed(sedregiontype& sedregion)
{
  sedregion.sedcontrol.updatebedgradation = false;
  sedregion.sedcontrol.updatebedelevation = false;
}

} // namespace surface::subbasinbcmodule
