/*
 * Turns unit names into a linear conversion, a factor and an offset, through one table of known
 * units. A lookup scans the table for the name and gives the matching row; the conversion then
 * divides the row sizes, which are held in the reference unit of their kind, so two units of a
 * kind need no entry for their pair. Blank and percent names are settled on the rows before any
 * division. Unknown names give a message and an identity conversion, while rows that can't be
 * converted into each other end the process. The table is constant, so calls share no changing
 * state.
 */
#include "UnitConversion/src/UnitConversion.h"

#include "Common/src/Log.h"
#include "Common/src/Process.h"
#include "Common/src/Text.h"

namespace surface::unitconversionmodule {

namespace {

// Reference units: radian, second, metre, metre per second, kelvin, kilogram, kg/m3, pascal, kg/kg, m3/s, m3,
// m/s2, m2/s, kg/(m2 s2), plain fraction, kg/(m2 s).
constexpr unittype units[] = {
    {nounit, 0, 0, ",!,#,-"},
    {angle, 1, 1, "rad,radian,radians"},
    {angle, 2, 0.017453292519943295, "deg,\272,degree,degrees"},
    {time, 1, 1, "s,sec,second,seconds"},
    {time, 2, 60, "min,minute,minutes"},
    {time, 3, 3600, "h,hr,hrs,hour,hours"},
    {time, 4, 86400, "d,dy,day,days"},
    {time, 5, 604800, "w,wk,week,weeks"},
    {time, 6, 31536000, "y,yr,yrs,year,years"},
    {length, 1, 1e-6, "um,micron,microns"},
    {length, 2, 0.001, "mm,millimeter,millimeters"},
    {length, 3, 0.01, "cm,centimeter,centimeters"},
    {length, 4, 1, "m,meter,meters"},
    {length, 5, 1000, "km,kilometer,kilometers"},
    {length, 6, 0.0254, "in,inch,inches"},
    {length, 7, 0.3048, "ft,feet,foot"},
    {length, 8, 0.9144, "yd,yds,yard,yards"},
    {length, 9, 1609.344, "sm,smi,mile,mi,statutemile,statmi"},
    {length, 10, 1852, "nm,nmi,nauticalmile,nautmi"},
    {velocity, 1, 0.001, "mmps,mm/s,mm/sec,millimeter/second,millimeters/second"},
    {velocity, 2, 0.01, "cmps,cm/s,cm/sec,centimeter/second,centimeters/second"},
    {velocity, 3, 1, "mps,m/s,m/sec,meter/second,meters/second"},
    {velocity, 4, 1 / 3.6, "kph,km/hr,km/h,kilometer/hour,kilometers/hour"},
    {velocity, 5, 0.3048, "fps,ftps,ft/s,ft/sec,feet/sec,feet/second,foot/second"},
    {velocity, 6, 1852.0 / 3600, "knot,knots"},
    {velocity, 7, 0.44704, "mph,mile/hr,mi/hr,miles/hour,mile/hour"},
    {velocity, 8, 1.0 / 60, "m/min,meter/minute,meters/minute"},
    {velocity, 9, 1.0 / 3600, "m/hr,m/hrs,meter/hour,meters/hour,meters/hours"},
    {velocity, 10, 0.0254 / 60, "in/min,ipm,inch/min,inch/minute"},
    {velocity, 11, 0.3048 / 60, "ft/min,fpm,feet/min,foot/min"},
    {velocity, 12, 0.0254 / 3600,
     "in/hr,in/hrs,in/hour,in/hours,inch/hr,inch/hrs,inch/hour,inch/hours,inches/hour"},
    {velocity, 13, 0.3048 / 3600, "ft/hr,ft/hrs,ft/hour,ft/hours,feet/hr,feet/hrs,feet/hour,feet/hours"},
    {velocity, 14, 0.01 / 3600,
     "cm/hr,cm/hrs,cm/hour,cm/hours,centimeter/hr,centimeter/hrs,centimeter/hour,centimeter/hours"},
    {velocity, 15, 0.01 / 86400, "cm/d,cm/dy,cm/day,cm/days,centimeter/day,centimeter/days"},
    {velocity, 16, 0.0254 / 86400, "in/day,in/dy,in/days,inch/day,inch/days,inches/day,inches/days"},
    {temperature, 1, 1, "\272c,c,celsius,cel,centigrade,cen", 273.15},
    {temperature, 2, 1 / 1.8, "\272f,f,fahrenheit,fah", 459.67},
    {temperature, 3, 1, "\272k,k,kelvin,kel"},
    {temperature, 4, 1 / 1.8, "\272r,r,rankine,ran"},
    {mass, 1, 1e-6, "mg,milligram"},
    {mass, 2, 1e-5, "cg,centigram"},
    {mass, 3, 0.001, "g,gram"},
    {mass, 4, 1, "kg,kilogram"},
    {mass, 5, 0.028349523, "oz,once"},
    {mass, 6, 0.45359237, "lb,pound"},
    {mass, 7, 1016.046909, "tonlong,tonimperial,tonimp"},
    {mass, 8, 907.18474, "ton,tonshort,tonus"},
    {mass, 9, 1000, "tonne,tonsi"},
    {mass, 10, 14.593903, "slug"},
    {density, 1, 1000, "g/cm^3,g/cm3,gram/cm^3,gram/centimeter^3"},
    {density, 2, 0.001, "g/m^3,g/m3,gram/meter^3,mg/l"},
    {density, 3, 1, "kg/m^3,kg/m3,kilogram/meter^3,g/l"},
    {density, 4, 7.4891342, "oz/gal"},
    {density, 5, 1729.99, "oz/in^3,oz/in3,oz/cin"},
    {density, 6, 27680, "lb/in^3,lbs/in^3,lb/in3,lbs/in3,lb/cin,lbs/cin"},
    {density, 7, 16.0184259, "lb/ft^3,lb/ft3,lb/cft,lb/cf,lbs/ft^3,lbs/ft3,lbs/cft,lbs/cf"},
    {density, 8, 0.593275034, "lb/yd^3,lb/yd3,lb/cyd,lbs/yd^3,lbs/yd3,lbs/cyd"},
    {density, 9, 1328.93608, "tonuk/yd^3,tonuk/yd3,tonuk/cyd"},
    {density, 10, 1186.55007, "tonus/yd^3,tonus/yd3,tonus/cyd"},
    {density, 11, 515.377614, "slug/ft^3,slug/ft3,slug/cft"},
    {density, 12, 19.08806, "slug/yd^3,slug/yd3,slug/cyd"},
    {pressure, 1, 1, "pa,pascal,pascals"},
    {pressure, 2, 100, "hpa,heptopascal,heptopascals"},
    {pressure, 3, 1000, "kpa,kilopascal,kilopascals"},
    {pressure, 4, 98066.5, "kg/cm^2"},
    {pressure, 5, 9.80665, "kg/m^2"},
    {pressure, 6, 100, "mb,millibar,mbar"},
    {pressure, 7, 100000, "b,bar"},
    {pressure, 8, 133.322387415, "mmhg"},
    {pressure, 9, 3386.389, "inhg"},
    {pressure, 10, 47.88025888889, "slug/ft/s^2,slugs/ft/s^2,slugs/ft/s2,slug/ft/s2"},
    {pressure, 11, 47.88025888889,
     "psf,lb/ft^2,lb/ft2,lb/foot^2,lb/foot2,lbf/ft^2,lbf/ft2,lbf/foot^2,lbf/foot2,lbs/ft^2,lbs/ft2,"
     "lbs/foot^2,lbs/foot2"},
    {pressure, 12, 6894.75728,
     "psi,lb/in^2,lb/inch^2,lb/in2,lb/inch2,lbf/in^2,lbf/inch^2,lbf/in2,lbf/inch2,lbs/in^2,lbs/inch^2,"
     "lbs/in2,lbs/inch2"},
    {pressure, 13, 101325, "atm,atmosphere"},
    {massratio, 1, 0.01, "pph"},
    {massratio, 2, 0.001, "ppt,g/kg,psu"},
    {massratio, 3, 1e-6, "ppm,mg/kg,mgr/kg"},
    {massratio, 4, 1, "kg/kg,g/g"},
    {discharge, 1, 1, "cms,m^3/s,cu m/s,m^3/sec,meter^3/second,meter^3/seconds"},
    {discharge, 2, 1.0 / 3600, "cmh,m^3/hr,cu m/hr,m^3/hour,meter^3/hour,meter^3/hours"},
    {discharge, 3, 1.0 / 86400, "cmd,m^3/d,cu m/d,m^3/day,meter^3/day,meter^3/days"},
    {discharge, 4, 0.02831685, "cfs,ft^3/s,cu ft/s,ft^3/sec,feet^3/second,feet^3/seconds"},
    {discharge, 5, 0.02831685 / 3600, "cfh,ft^3/hr,cu ft/hr,ft^3/hour,feet^3/hour,feet^3/hours"},
    {discharge, 6, 0.02831685 / 86400, "cfd,ft^3/d,cu ft/d,ft^3/day,feet^3/day,feet^3/days"},
    {discharge, 7, 0.001, "ls,l/s,l/sec,l/second,l/seconds"},
    {discharge, 8, 0.001 / 3600, "lh,l/h,l/hr,l/hour,l/hours"},
    {discharge, 9, 0.001 / 86400, "ld,l/d,l/day,l/days"},
    {discharge, 10, 0.7645549, "cys,yd^3/s,cu yd/s,yd^3/sec,yard^3/second,yard^3/seconds"},
    {discharge, 11, 0.7645549 / 3600, "cyh,yd^3/hr,cu yd/hr,yard^3/hour,yard^3/hours"},
    {discharge, 12, 0.7645549 / 86400, "cyd,yd^3/d,cu yd/d,yd^3/day,yard^3/day,yard^3/days"},
    {volume, 1, 1e-9, "mm^3,millimeter^3,cu millimeter,cu millimeters"},
    {volume, 2, 1e-6, "cm^3,centimeter^3,cu centimeter,cu centimeters"},
    {volume, 3, 1, "m^3,cu m,cu meter,cu meters"},
    {volume, 4, 1e9, "km^3,cu kilometer,cu kilometers"},
    {volume, 5, 1.63871e-05, "in^3,inch^3,cu inch,cu inches"},
    {volume, 6, 0.0283168, "ft^3,feet^3,foot^3"},
    {volume, 7, 0.764555, "yd^3,yds^3,yard^3,cu yards"},
    {volume, 8, 4168180000, "sm^3,smi^3,mile^3,cu mile,mi^3,cu mi,statutemile^3,statmi^3"},
    {volume, 9, 6352182000, "nm^3,nmi^3,nauticalmile^3,cu nauticalmile,nautmi^3"},
    {volume, 10, 0.00378541, "gal,gallon,gallons"},
    {volume, 11, 1e-6, "ml,mililiter,mililitre"},
    {volume, 12, 0.001, "l,liter,litre"},
    {acceleration, 1, 1, "m/s^2,meter/second^2,m/sec^2"},
    {acceleration, 2, 0.3048, "ft/s^2,feet/second^2,ft/sec^2"},
    {areapertime, 1, 1, "m^2/s,meter^2/second,m^2/sec"},
    {areapertime, 2, 0.09290304, "ft^2/s,feet^2/second,ft^2/sec"},
    {massfluxrate, 1, 1, "kg/m^2/s^2,kg/m^2/sec^2,kg/(m^2/s^2),kg/(m^2/sec^2)"},
    {massfluxrate, 2, 4.882427636, "lb/ft^2/s^2,lb/ft^2/sec^2,lb/(ft^2/s^2),lb/(ft^2/sec^2)"},
    {percentage, 1, 0.01, "%"},
    {massflux, 1, 1, "kg/m^2/s,kg/m^2/sec,kg/(m^2/s),kg/(m^2/sec)"},
    {massflux, 2, 4.882427636, "lb/ft^2/s,lb/ft^2/sec,lb/(ft^2/s),lb/(ft^2/sec)"},
    {massflux, 3, 0, "n/m^2/s,n/m^2/sec,n/(m^2/s),n/(m^2/sec)"},
    {massflux, 4, 0, "lbf/ft^2/s,lbf/ft^2/sec,lbf/(ft^2/s),lbf/(ft^2/sec)"}};

// What a number without a unit is beside a percentage
constexpr unittype fraction{percentage, 2, 1, ""};

// Gives the default conversion, factor 1 and offset 0, so a caller that applies it leaves its
// values as they were. The side is the word "from" or "to", which tells the user which of the two
// names wasn't found.
conversion refuse(std::string_view side, std::string_view name)
{
  printline("ERROR: Unit conversion error: Unknown \"", side, "\" unit type: ", trimmed(name));
  printline("  Not applying any unit conversion");
  return {};
}

// Takes the names as the caller wrote them, not the rows, so that the message shows the user's own
// spelling. It must not return: the caller divides by a row size straight after it, and relies on
// the process having ended.
[[noreturn]] void stopatmismatch(std::string_view fromunits, std::string_view tounits)
{
  printline("Unit conversion error: \"To\" and \"from\" units do not match ");
  printline("   \"To\" Units: ", trimmed(tounits));
  printline("   \"From\" Units: ", trimmed(fromunits));
  waitandstop();
}

} // namespace

// The result points into the constant table, so it stays valid for the whole run and nobody has to
// free it. Synonyms share a row: "ft" and "foot" give the same pointer, which lets the caller
// compare units by address. The first matching row wins, so a name added to two rows would only
// ever reach the earlier one.
const unittype* unitcodes(std::string_view aunits)
{
  // The table is in small letters, so the name is lowered once before the scan. Case therefore
  // can't tell units apart: "NM" and "nm" are both the nautical mile.
  const std::string name = lowercase(aunits);
  for (const unittype& unit : units)
    if (islisted(unit.names, name)) return &unit;
  return nullptr;
}

// The order of the tests matters: unknown names first, then percent beside blank, then the cases
// without conversion, and last the mismatch that ends the process.
conversion unitconv_var(std::string_view fromunits, std::string_view tounits)
{
  // An unknown "from" returns at once, so when both names are unknown only this one is reported.
  const unittype* from = unitcodes(fromunits);
  if (!from) return refuse("from", fromunits);
  const unittype* to = unitcodes(tounits);
  if (!to) return refuse("to", tounits);
  // A blank beside "%" is swapped for the fraction row, which isn't in the table and so can't be
  // found by name. From "%" to blank the factor is 0.01 / 1 = 0.01, making 50 into 0.5; the other
  // way it is 1 / 0.01 = 100. At most one of these two lines acts.
  if (from->type == percentage && to->type == nounit) to = &fraction;
  if (to->type == percentage && from->type == nounit) from = &fraction;
  // This has to come before the test of sizes. The row for no unit has size 0, and so have some
  // rows of mass flux; a blank name, or such a unit converted to itself, must give the identity
  // and not end the process.
  if (from == to || from->type == nounit || to->type == nounit) return {};
  // Size 0 marks a unit without a conversion, so it ends the process even within one kind, and the
  // division below never meets a zero.
  if (from->type != to->type || from->size == 0 || to->size == 0) stopatmismatch(fromunits, tounits);
  // For example, miles to kilometres gives 1609.344 / 1000 = 1.609344.
  const double factor = from->size / to->size;
  // A value v is (v + from zero) * from size in the reference unit; dividing by the other size and
  // taking off its zero leaves this offset. Fahrenheit to Celsius: the factor is 1 / 1.8 and the
  // offset 459.67 / 1.8 - 273.15 = -17.78, so 32 becomes 0. Other kinds have zeros of 0, hence no
  // offset.
  return {factor, from->zero * factor - to->zero};
}

} // namespace surface::unitconversionmodule
