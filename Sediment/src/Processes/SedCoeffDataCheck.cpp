// The check of the coefficients, once all their parameters have been given.
#include "Sediment/src/Processes/SedCoeffDataAdvCoeff.h"
#include "Sediment/src/Processes/SedCoeffDataBedRoughness.h"
#include "Sediment/src/Processes/SedCoeffDataCorFac.h"
#include "Sediment/src/Processes/SedCoeffDataDiffCoeff.h"
#include "Sediment/src/Processes/SedCoeffDataStep.h"
#include "Sediment/src/Setup/SedGrains.h"
#include "Sediment/src/Setup/SedMessenger.h"

namespace surface::sedcoeffdatamodule {

using namespace sedmessengermodule;

namespace {

// Sets a lower bound in place; values already at or above it are unchanged.
void raise(double& value, double least)
{
  if (value < least) value = least;
}

void raise(View1<double> values, double least)
{
  for (double& value : values) raise(value, least);
}

void clipparameters(sedcoeffdatatype& sedcoeffdata)
{
  constexpr double leastrillspacing = 0.01; // ft
  raise(sedcoeffdata.rillspacing, leastrillspacing);
  for (Array1<double>* erodibility : {&sedcoeffdata.kss, &sedcoeffdata.keff, &sedcoeffdata.komega})
    raise(*erodibility, 0);
  // The bound is applied column by column, because raise takes one-dimensional views.
  for (Array2<double>* byclass :
       {&sedcoeffdata.dstar, &sedcoeffdata.fallvelgrain, &sedcoeffdata.thetacr, &sedcoeffdata.taucr})
    for (int w = 1; w <= byclass->columns(); ++w) raise(byclass->column(w), 0);
}

void checkdiameters(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains)
{
  // Both arrays must exist before raise and the percentile computation use them, so a missing one
  // is reported first.
  if (!sedcoeffdata.d50.allocated()) errorsedmsggen("CHECKSedCoeffData: D50 must be allocated");
  if (!sedcoeffdata.d90.allocated()) errorsedmsggen("CHECKSedCoeffData: D90 must be allocated");
  raise(sedcoeffdata.d50, 0);
  raise(sedcoeffdata.d90, 0);
  // With several classes the percentiles follow from the bed's composition. The rest of the
  // function handles a single class, whose diameter is every percentile.
  if (sedgrains.numgrains != 1) return computesedcoeffperdiam(sedcoeffdata, *sedcoeffdata.sedbed, sedgrains);
  for (const percentile& row : percentiles) {
    (sedcoeffdata.*row.ofsubregions).fill(sedgrains.diam(1));
    (sedcoeffdata.*row.wet).fill(sedgrains.diam(1));
    // Marks the filled values as current, for the subregions and for the wetted bed alike, so that
    // they count as already computed.
    sedcoeffdata.*row.uptodate = sedcoeffdata.*row.uptodatewet = true;
  }
  // The only class makes up the whole wetted bed.
  sedcoeffdata.cellfracgrainwet.fill(1);
  sedcoeffdata.uptodatefracgrainwet = true;
}

// Mass erosion begins no sooner than erosion, and is no slower.
void ordercohesivepairs(sedcoeffdatatype& sedcoeffdata)
{
  int withoutthreshold = 0;
  for (int j = 1; j <= sedcoeffdata.numcellsint; ++j) {
    raise(sedcoeffdata.cellshearerosa(j), 0);
    raise(sedcoeffdata.cellerosratecoeffa(j), 0);
    // Uses the erosion coefficient after it was raised to 0, so the order matters: values of -1
    // and -2 both end as 0, and 0.3 with 0.1 ends as 0.3 for both.
    raise(sedcoeffdata.cellmasserosratecoeffa(j), sedcoeffdata.cellerosratecoeffa(j));
    // The mass erosion threshold is lifted to the erosion threshold only where both b values are
    // negative; elsewhere the a values are left in their given relation.
    if (sedcoeffdata.cellshearerosb(j) < 0 && sedcoeffdata.cellshearmasserosb(j) < 0)
      raise(sedcoeffdata.cellshearmasserosa(j), sedcoeffdata.cellshearerosa(j));
    // Adds 1 for a cell whose threshold is 0 after the clipping above, so negative input is
    // counted too.
    withoutthreshold += !(sedcoeffdata.cellshearerosa(j) > 0);
  }
  if (withoutthreshold > 0)
    warningsedmsgint4(
        "CHECKSedCoeffData: Cells without a positive critical shear, whose cohesives will not erode: ",
        withoutthreshold);
}

void checkcohesivepairs(sedcoeffdatatype& sedcoeffdata, const sedcontroltype& sedcontrol)
{
  // Pairs that the settings do not read give up their storage, so nothing may index them
  // afterwards.
  for (const cohesivepair& pair : cohesivepairs::all)
    if (readscohesivepair(sedcontrol, pair))
      preparecohesivepair(sedcoeffdata, pair);
    else {
      (sedcoeffdata.*pair.a).release();
      (sedcoeffdata.*pair.b).release();
    }
  // The ordering indexes the arrays of several pairs, so it runs only when the settings read them.
  if (readscohesivepairs(sedcontrol)) ordercohesivepairs(sedcoeffdata);
}

void setgivenroughness(sedhydrotype& sedhydro, const sedcontroltype& sedcontrol)
{
  using namespace sedhydromodule;
  // Comes first so that a total taken from the flow finds the flow's coefficients in the cells.
  computesedhydrocellmanningflow(sedhydro);
  if (sedcontrol.roughtotalmethodid == roughtotal::flow)
    computesedhydrocellmanningtotalfromflow(sedhydro, sedcontrol);
  if (sedcontrol.roughtotalmethodid == roughtotal::manning)
    setsedhydrocellmanningtotalconst(sedhydro, sedcontrol.manningtotalconst);
  if (sedcontrol.roughgrainmethodid == roughgrain::manning)
    setsedhydrocellmanningskinconst(sedhydro, sedcontrol.manninggrainconst);
}

// Values that the settings give by class are stored here, once, and no step writes them again.
void setgivencoefficients(sedcoeffdatatype& sedcoeffdata, const sedcontroltype& sedcontrol, loadkind kind)
{
  using namespace transportcoeffdata;
  const loadcoefficient correction = corfacof(sedcontrol, kind), advection = advcoeffof(sedcontrol, kind),
                        diffusion = diffcoeffof(sedcontrol, kind);
  trancoeffdatatype& trancoeffdata = trancoeffdataof(sedcoeffdata, kind);
  if (correction.methodid == corfac::grain) settrancoeffdatacellbetastates(trancoeffdata, correction.values);
  seddataof(sedcoeffdata, kind).celladvcoeff.fill(1); // an earlier check may have had another method
  // Each class has one constant, written both to the load's own data and to its transport
  // coefficients, so that the two agree.
  if (advection.methodid == advcoeff::grain)
    for (int g = 1; g <= sedcoeffdata.numgrains; ++g) {
      const double given = advection.values(g);
      seddataof(sedcoeffdata, kind).celladvcoeff.column(g).fill(given);
      advectioncoefficients(trancoeffdata).column(g).fill(given);
    }
  if (diffusion.methodid == diffcoeff::grain)
    settrancoeffdatafacediffcoeffbystate(trancoeffdata, diffusion.values.view());
}

void setgivenadaptation(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                        const sedcontroltype& sedcontrol)
{
  // Only noncohesive classes get the given values. With 2 cohesive classes out of 5, columns 3 to
  // 5 are filled.
  for (int g = sedgrains.numcohesive + 1; g <= sedgrains.numgrains; ++g) {
    if (sedcontrol.adaptsusmethodid == adaptsus::coefficient)
      sedcoeffdata.celladaptcoeffsus.column(g).fill(sedcontrol.adaptcoeffsus);
    if (sedcontrol.adaptbedmethodid == adaptbed::length)
      sedcoeffdata.celladaptlengthbed.column(g).fill(sedcontrol.adaptlengthbed);
  }
}

void checkeddyviscosity(const sedhydrotype& sedhydro, sedcontroltype& sedcontrol)
{
  // An eddy viscosity array of size 1 is taken as the sign of a solver that has no value for each
  // face, which the Schmidt method would need.
  if (sedcontrol.diffcoeffsusmethodid != diffcoeff::schmidt || sedhydro.faceeddyvis.size() != 1) return;
  warningsedmsggen("CHECKSedCoeffData: Cannot use SCHMIDT diffusion coefficient method with Diffusion Wave "
                   "Solver. Switching to CUSH.");
  // Changes the caller's settings, so later steps use the replacement as well.
  sedcontrol.diffcoeffsusmethodid = diffcoeff::cush;
}

void checkrainlinks(const sedcoeffdatatype& sedcoeffdata, int method)
{
  // A null data pointer means that the rain array was never linked. Method wei needs both arrays,
  // momentum only the precipitation, and other methods pass unchecked.
  const bool hasprecip = sedcoeffdata.precipvel.data(), hasexcess = sedcoeffdata.excessvel.data();
  if (method == eros::wei && !(hasprecip && hasexcess))
    errorsedmsggen("CHECKSedCoeffData: Precip or Excess have not been linked correctly");
  if (method == eros::momentum && !hasprecip)
    errorsedmsggen("CHECKSedCoeffData: Precip has not been linked correctly");
}

} // namespace

void checksedcoeffdata(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                       sedcontroltype& sedcontrol)
{
  clipparameters(sedcoeffdata);
  foreachsolvedload(
      sedcontrol, [&](loadkind kind) { seddataloadmodule::checkseddataload(seddataof(sedcoeffdata, kind)); });
  checkdiameters(sedcoeffdata, sedgrains);
  checkcohesivepairs(sedcoeffdata, sedcontrol);
  // The given roughness has to be in place before the bed roughness is computed, which holds its
  // coefficients at or below the flow's.
  setgivenroughness(sedcoeffdata.sedhydro, sedcontrol);
  computesedcoeffdatabedroughness(sedcoeffdata, sedgrains, sedcontrol);

  // Precedes the loop below, which writes the given values into this transport data.
  prepareneededtrancoeffdata(sedcoeffdata, sedcontrol);
  for (const loadkind kind : loadkinds) setgivencoefficients(sedcoeffdata, sedcontrol, kind);
  // Must come before the diffusion coefficients at the end, which depend on the method that may be
  // switched here.
  checkeddyviscosity(sedcoeffdata.sedhydro, sedcontrol);
  setgivenadaptation(sedcoeffdata, sedgrains, sedcontrol);
  fitbedslopearrays(sedcoeffdata, sedcontrol.calcbedslopeterm);

  computewatervalues(sedcoeffdata, sedgrains, sedcontrol);
  updatesedcoeffdataperdiam(sedcoeffdata, *sedcoeffdata.sedbed, sedgrains);
  checkrainlinks(sedcoeffdata, sedcontrol.erostotdrymethodid);

  preprocesssedcoeffdatabed(sedcoeffdata, sedgrains, sedcontrol);
  preprocesssedcoeffdatasus(sedcoeffdata, sedgrains, sedcontrol);
  // The total load comes after both of its parts, because the weighted correction factor combines
  // the factors of bed and suspended load.
  computesedcoeffdatacorfactot(sedcoeffdata, sedcontrol);
  computesedcoeffdataadvcoefftot(sedcoeffdata, sedgrains, sedcontrol);
  computesedcoeffdatadiffcoefftot(sedcoeffdata, sedgrains, sedcontrol);
}

} // namespace surface::sedcoeffdatamodule
