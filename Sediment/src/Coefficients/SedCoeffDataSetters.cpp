/*
 * Stores the user's erosion parameters in the coefficient record, from one value for all cells,
 * one for a single cell, or an array. The plain coefficients are filled or copied straight into
 * their fields, while the cohesive ones pass through setfixed or setpowerlaw to store, which
 * writes the two numbers of a pair. A second number of -1 goes with a fixed value; as setpowerlaw
 * refuses negatives, the two kinds stay distinct. Unusable cohesive values are skipped silently
 * and leave what was there.
 */
#include "Sediment/src/Coefficients/SedCoeffDataSetters.h"

#include "Sediment/src/Setup/SedGrains.h"
#include "Sediment/src/Setup/SedMessenger.h"

namespace surface::sedcoeffdatamodule {

using namespace sedmessengermodule;

namespace {

// Completes the setter's name for the message, as in SETSedCoeffDataRillSpacingVar. A longer array
// passes, and its surplus entries are not copied.
void requireeachcell(const sedcoeffdatatype& sedcoeffdata, std::string_view setter,
                     View1<const double> values)
{
  if (values.size() < sedcoeffdata.numcellsint)
    errorsedmsgint4(std::string(setter) + "Var: Fewer values than cells: ", values.size());
}

void requirecell(const sedcoeffdatatype& sedcoeffdata, std::string_view setter, std::string_view form,
                 int cell)
{
  if (cell < 1 || cell > sedcoeffdata.numcellsint)
    errorsedmsgint4(std::string(setter).append(form) + ": Invalid cell: ", cell);
}

void seteachcell(sedcoeffdatatype& sedcoeffdata, Array1<double>& field, std::string_view setter,
                 View1<const double> values, double factor = 1)
{
  requireeachcell(sedcoeffdata, setter, values);
  field.resize(sedcoeffdata.numcellsint);
  for (int j = 1; j <= sedcoeffdata.numcellsint; ++j) field(j) = values(j) * factor;
}

// An empty array keeps the present thresholds. Otherwise value g fills row g, so with {0.1, 0.2,
// 0.3} all of row 2 becomes 0.2. The count is checked against the grain record but the loop runs
// to the coefficient record's own numgrains, so both must agree.
void seteachclass(const sedcoeffdatatype& sedcoeffdata, Array2<double>& field, View1<const double> values,
                  std::string_view wrongcount)
{
  if (values.empty()) return;
  if (values.size() != sedcoeffdata.sedgrains->numgrains) errorsedmsggen(wrongcount);
  for (int g = 1; g <= sedcoeffdata.numgrains; ++g) field.row(g).fill(values(g));
}

void store(sedcoeffdatatype& sedcoeffdata, const cohesivepair& pair, int j, double a, double b)
{
  // The pair has to be ready before its two arrays are indexed, so this stays first.
  preparecohesivepair(sedcoeffdata, pair);
  (sedcoeffdata.*pair.a)(j) = a;
  (sedcoeffdata.*pair.b)(j) = b;
}

// A rate comes as weight per hour and is stored as mass per second: 7200 becomes 2 *
// massperweight. Other families are stored as given.
void setfixed(sedcoeffdatatype& sedcoeffdata, const cohesivefamily& family, int j, double value,
              bool takeszero)
{
  constexpr double secondsperhour = 3600;
  if (!isfixedvalue(value) || (value == 0 && !takeszero)) return;
  store(sedcoeffdata, family.pair, j,
        family.israte ? value * sedgrainsmodule::massperweight / secondsperhour : value, -1);
}

// Both numbers must be usable, or neither is stored; there is no conversion and no upper limit
// here.
void setpowerlaw(sedcoeffdatatype& sedcoeffdata, const cohesivefamily& family, int j, double a, double b)
{
  if (a >= 0 && b >= 0) store(sedcoeffdata, family.pair, j, a, b);
}

} // namespace

void setsedcoeffdatarillspacingconst(sedcoeffdatatype& sedcoeffdata, double rillspacing)
{
  if (rillspacing > 0) sedcoeffdata.rillspacing.fill(rillspacing);
}

void setsedcoeffdatarillspacingvar(sedcoeffdatatype& sedcoeffdata, View1<const double> rillspacing)
{
  // One positive entry is enough to store the whole array: {0, 2, 0} replaces the spacing of all
  // three cells, zeros included.
  if (std::ranges::any_of(rillspacing, [](double spacing) { return spacing > 0; }))
    seteachcell(sedcoeffdata, sedcoeffdata.rillspacing, "SETSedCoeffDataRillSpacing", rillspacing);
}

void setsedcoeffdatasheetsplasherodcoeffconst(sedcoeffdatatype& sedcoeffdata, double kss)
{
  sedcoeffdata.kss.fill(kss);
}

void setsedcoeffdatasheetsplasherodcoeffvar(sedcoeffdatatype& sedcoeffdata, View1<const double> kss)
{
  seteachcell(sedcoeffdata, sedcoeffdata.kss, "SETSedCoeffDataSheetSplashErodCoeff", kss);
}

void setsedcoeffdataconcflowerodfacconst(sedcoeffdatatype& sedcoeffdata, double keff)
{
  sedcoeffdata.keff.fill(atleast(atmost(keff, 1.0), 0.0));
}

void setsedcoeffdataconcflowerodfacvar(sedcoeffdatatype& sedcoeffdata, View1<const double> keff)
{
  seteachcell(sedcoeffdata, sedcoeffdata.keff, "SETSedCoeffDataConcFlowErodFac", keff);
  // The limits are applied to the record's copy, so the caller's array keeps its numbers; 1.4 is
  // stored as 1 and -0.2 as 0.
  for (double& factor : sedcoeffdata.keff) factor = atleast(atmost(factor, 1.0), 0.0);
}

void setsedcoeffdatastreampowererodcoeffconst(sedcoeffdatatype& sedcoeffdata, double komega)
{
  sedcoeffdata.komega.fill(komega * squaremetres);
}

void setsedcoeffdatastreampowererodcoeffvar(sedcoeffdatatype& sedcoeffdata, View1<const double> komega)
{
  seteachcell(sedcoeffdata, sedcoeffdata.komega, "SETSedCoeffDataStreamPowerErodCoeff", komega, squaremetres);
}

void setsedcoeffdatacriticalshear(sedcoeffdatatype& sedcoeffdata, View1<const double> taucr)
{
  seteachclass(
      sedcoeffdata, sedcoeffdata.taucr, taucr,
      "SETSedCoeffDataCriticalShear: Number of critical shear stresses does not match grain classes");
}

void setsedcoeffdatacriticalshieldsconst(sedcoeffdatatype& sedcoeffdata, double thetacr)
{
  sedcoeffdata.thetacr.fill(thetacr);
}

void setsedcoeffdatacriticalshieldsvar(sedcoeffdatatype& sedcoeffdata, View1<const double> thetacr)
{
  seteachclass(
      sedcoeffdata, sedcoeffdata.thetacr, thetacr,
      "SETSedCoeffDataCriticalShields: Number of critical Shields parameters does not match grain classes");
}

void setcohesiveconst::operator()(sedcoeffdatatype& sedcoeffdata, double value) const
{
  for (int j = 1; j <= sedcoeffdata.numcellsint; ++j)
    setfixed(sedcoeffdata, *family, j, value, family->singletakeszero);
}

void setcohesivecell::operator()(sedcoeffdatatype& sedcoeffdata, int cell, double value) const
{
  requirecell(sedcoeffdata, family->setter, "Cell", cell);
  setfixed(sedcoeffdata, *family, cell, value, family->singletakeszero);
}

void setcohesivevar::operator()(sedcoeffdatatype& sedcoeffdata, View1<const double> values) const
{
  requireeachcell(sedcoeffdata, family->setter, values);
  // Each entry is judged by itself: a skipped one leaves only its own cell unchanged, and whether
  // 0 counts is the family's rule for arrays, not the one for single values.
  for (int j = 1; j <= sedcoeffdata.numcellsint; ++j)
    setfixed(sedcoeffdata, *family, j, values(j), family->arraytakeszero);
}

void setcohesiveparamconst::operator()(sedcoeffdatatype& sedcoeffdata, double a, double b) const
{
  for (int j = 1; j <= sedcoeffdata.numcellsint; ++j) setpowerlaw(sedcoeffdata, *family, j, a, b);
}

void setcohesiveparamcell::operator()(sedcoeffdatatype& sedcoeffdata, int cell, double a, double b) const
{
  requirecell(sedcoeffdata, family->setter, "ParamCell", cell);
  setpowerlaw(sedcoeffdata, *family, cell, a, b);
}

} // namespace surface::sedcoeffdatamodule
