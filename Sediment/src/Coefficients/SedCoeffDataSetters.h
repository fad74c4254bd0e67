// The user's parameters of erosion. An array has an entry for each internal cell, or more; a shorter one, and
// a cell that isn't internal, stop the process.
#pragma once

#include "Sediment/src/Coefficients/SedCoeffData.h"

namespace surface::sedcoeffdatamodule {

// In ft. Nothing changes unless a value is above 0.
void setsedcoeffdatarillspacingconst(sedcoeffdatatype& sedcoeffdata, double rillspacing);
void setsedcoeffdatarillspacingvar(sedcoeffdatatype& sedcoeffdata, View1<const double> rillspacing);
void setsedcoeffdatasheetsplasherodcoeffconst(sedcoeffdatatype& sedcoeffdata, double kss);
void setsedcoeffdatasheetsplasherodcoeffvar(sedcoeffdatatype& sedcoeffdata, View1<const double> kss);
// Held to 0 to 1.
void setsedcoeffdataconcflowerodfacconst(sedcoeffdatatype& sedcoeffdata, double keff);
void setsedcoeffdataconcflowerodfacvar(sedcoeffdatatype& sedcoeffdata, View1<const double> keff);
// Per square metre.
void setsedcoeffdatastreampowererodcoeffconst(sedcoeffdatatype& sedcoeffdata, double komega);
void setsedcoeffdatastreampowererodcoeffvar(sedcoeffdatatype& sedcoeffdata, View1<const double> komega);

// A value for each class, or none; shears in lb/ft2.
void setsedcoeffdatacriticalshear(sedcoeffdatatype& sedcoeffdata, View1<const double> taucr);
// One value goes to every class, so there is no count to check.
void setsedcoeffdatacriticalshieldsconst(sedcoeffdatatype& sedcoeffdata, double thetacr);
void setsedcoeffdatacriticalshieldsvar(sedcoeffdatatype& sedcoeffdata, View1<const double> thetacr);

// Fixed values are in lb/ft2 and lb/(ft2 h), and are skipped unless they lie from 0 to below 1e6. Power laws
// are stored as they come, unless a number is negative.
constexpr bool isfixedvalue(double value) { return value >= 0 && value < 1e6; }
// What sets one cohesive parameter apart from the others. The setters below share their code and
// read from here which pair to write, how to name themselves in messages, whether to convert, and
// whether 0 is stored or skipped.
struct cohesivefamily {
  // Held by reference, so the pair must outlive the family; the families below refer to constants
  // of cohesivepairs.
  const cohesivepair& pair;
  std::string_view setter; // for messages
  // Converts fixed values from weight per hour to mass per second; power laws are not converted.
  bool israte = false;
  // Whether a fixed 0 is stored when it comes as a single value, and when it comes in an array. If
  // not, the cell keeps its earlier numbers.
  bool singletakeszero = true, arraytakeszero = true;
};
namespace cohesivefamilies {
inline constexpr cohesivefamily rate{cohesivepairs::erosratecoeff, "SETSedCoeffDataErosRateCoeff", true};
// In an array, 0 leaves a cell alone: {0, 3600} keeps cell 1 as it was and gives cell 2 the
// numbers massperweight and -1. A single 0 is stored.
inline constexpr cohesivefamily massrate{.pair = cohesivepairs::masserosratecoeff,
                                         .setter = "SETSedCoeffDataMassErosRateCoeff",
                                         .israte = true,
                                         .arraytakeszero = false};
inline constexpr cohesivefamily shear{cohesivepairs::sheareros, "SETSedCoeffDataCritShearEros"};
// The reverse of massrate: a single 0 is skipped, while a 0 in an array is stored.
inline constexpr cohesivefamily massshear{.pair = cohesivepairs::shearmasseros,
                                          .setter = "SETSedCoeffDataCritShearMassEros",
                                          .singletakeszero = false};
inline constexpr cohesivefamily exponent{cohesivepairs::erosexp, "SETSedCoeffDataErosExponent"};
} // namespace cohesivefamilies

// The setters are objects that hold only a pointer to their family, so one operator serves all
// five parameters and they are still called like functions. This one offers the same value to each
// internal cell, so an unusable value changes none.
struct setcohesiveconst {
  const cohesivefamily* family;
  void operator()(sedcoeffdatatype& sedcoeffdata, double value) const;
};
struct setcohesivecell {
  const cohesivefamily* family;
  void operator()(sedcoeffdatatype& sedcoeffdata, int cell, double value) const;
};
// Only the first numcellsint entries are used, each under the family's array rule for 0.
struct setcohesivevar {
  const cohesivefamily* family;
  void operator()(sedcoeffdatatype& sedcoeffdata, View1<const double> values) const;
};
// A fixed value is stored with -1 as its second number, so a power law with a negative b would
// look like one; such a law is skipped.
struct setcohesiveparamconst {
  const cohesivefamily* family;
  void operator()(sedcoeffdatatype& sedcoeffdata, double a, double b) const;
};
struct setcohesiveparamcell {
  const cohesivefamily* family;
  void operator()(sedcoeffdatatype& sedcoeffdata, int cell, double a, double b) const;
};

// Five setters for each family follow, in the same order: all cells, one cell, an array, and the
// power law for all cells or one. A new parameter needs a family and these five constants.
inline constexpr setcohesiveconst setsedcoeffdataerosratecoeffconst{&cohesivefamilies::rate};
inline constexpr setcohesivecell setsedcoeffdataerosratecoeffcell{&cohesivefamilies::rate};
inline constexpr setcohesivevar setsedcoeffdataerosratecoeffvar{&cohesivefamilies::rate};
inline constexpr setcohesiveparamconst setsedcoeffdataerosratecoeffparamconst{&cohesivefamilies::rate};
inline constexpr setcohesiveparamcell setsedcoeffdataerosratecoeffparamcell{&cohesivefamilies::rate};

inline constexpr setcohesiveconst setsedcoeffdatamasserosratecoeffconst{&cohesivefamilies::massrate};
inline constexpr setcohesivecell setsedcoeffdatamasserosratecoeffcell{&cohesivefamilies::massrate};
inline constexpr setcohesivevar setsedcoeffdatamasserosratecoeffvar{&cohesivefamilies::massrate};
inline constexpr setcohesiveparamconst setsedcoeffdatamasserosratecoeffparamconst{
    &cohesivefamilies::massrate};
inline constexpr setcohesiveparamcell setsedcoeffdatamasserosratecoeffparamcell{&cohesivefamilies::massrate};

inline constexpr setcohesiveconst setsedcoeffdatacritshearerosconst{&cohesivefamilies::shear};
inline constexpr setcohesivecell setsedcoeffdatacritsheareroscell{&cohesivefamilies::shear};
inline constexpr setcohesivevar setsedcoeffdatacritshearerosvar{&cohesivefamilies::shear};
inline constexpr setcohesiveparamconst setsedcoeffdatacritshearerosparamconst{&cohesivefamilies::shear};
inline constexpr setcohesiveparamcell setsedcoeffdatacritshearerosparamcell{&cohesivefamilies::shear};

// Passing 0 to this setter or the next leaves the record unchanged, since massshear takes no
// single zero.
inline constexpr setcohesiveconst setsedcoeffdatacritshearmasserosconst{&cohesivefamilies::massshear};
inline constexpr setcohesivecell setsedcoeffdatacritshearmasseroscell{&cohesivefamilies::massshear};
inline constexpr setcohesivevar setsedcoeffdatacritshearmasserosvar{&cohesivefamilies::massshear};
inline constexpr setcohesiveparamconst setsedcoeffdatacritshearmasserosparamconst{
    &cohesivefamilies::massshear};
inline constexpr setcohesiveparamcell setsedcoeffdatacritshearmasserosparamcell{&cohesivefamilies::massshear};

inline constexpr setcohesiveconst setsedcoeffdataerosexponentconst{&cohesivefamilies::exponent};
inline constexpr setcohesivecell setsedcoeffdataerosexponentcell{&cohesivefamilies::exponent};
inline constexpr setcohesivevar setsedcoeffdataerosexponentvar{&cohesivefamilies::exponent};
inline constexpr setcohesiveparamconst setsedcoeffdataerosexponentparamconst{&cohesivefamilies::exponent};
inline constexpr setcohesiveparamcell setsedcoeffdataerosexponentparamcell{&cohesivefamilies::exponent};

} // namespace surface::sedcoeffdatamodule
