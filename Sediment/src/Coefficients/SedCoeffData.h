// All coefficients that a sediment step computes before it solves the transport. Feet, seconds, slugs and
// pounds.
#pragma once

#include "Common/src/Loops.h"
#include "Common/src/Text.h"
#include "Sediment/src/Coefficients/SedDataLoad.h"
#include "Sediment/src/Coefficients/SedHydro.h"
#include "Sediment/src/Formulas/SedimentLibraryBed.h"
#include "Sediment/src/Setup/SedControl.h"
#include "Transport/src/Setup/TranCoeffData.h"

#include <optional>

namespace surface {

struct bathstatetype;
struct sedbedtype;
struct sedgrainstype;
struct sedparalleltype;
struct sedsetuptype;
struct sedsizetype;
struct solverenginetype;

// The sub-regions of one cell.
struct sedcoeffdatacelltype {
  int numsubregions = 0;
  View1<double> d16, d50, d65, d84, d90; // of the active layer
  View1<double> wsfall50;                // fall velocity of d50
  // (sub-region, grain): the factor of hiding and exposure, and the critical values with it
  View2<double> fachidexp, critshearcor, critshieldscor, critcurvelcor;
  View2<double> bedslopeterm; // (grain, sub-region)
};

// What the coefficient record owns. A cell is an internal one unless it says otherwise.
struct sedcoeffdataarrays {
  // In ascending order: cells with water and faces with a flow area, and the others.
  Array1<int> indexcellactive, indexcellinactive, indexfaceactive, indexfaceinactive;

  // Upland erosion: the rills, and the erodibilities for sheet and splash, concentrated flow and stream power
  Array1<double> rillspacing, rillwidth, kss, keff, komega;

  Array2<double> dstar, fallvelgrain, thetacr, taucr; // (grain, water)
  Array2<double> fallvel;                             // (grain, cell): with flocculation and hindering
  Array1<double> faccrslope;                          // the bed slope's factor of the critical shear

  // See cohesivepair. The check releases those that the erosion method doesn't read.
  Array1<double> cellshearerosa, cellshearerosb, cellshearmasserosa, cellshearmasserosb;
  Array1<double> cellerosratecoeffa, cellerosratecoeffb, cellmasserosratecoeffa, cellmasserosratecoeffb;
  Array1<double> cellerosexpa, cellerosexpb;

  // Of the wetted part of a cell
  Array2<double> cellfracgrainwet; // (grain, cell)
  Array1<double> d16wet, d50wet, d65wet, d84wet, d90wet;
  Array1<double> taucr50wet, thetacr50wet, dstar50wet, fallvel50wet;
  Array1<double> roughnessheightwet, roughnessheightgrainwet, roughnessheighttransportwet;
  Array1<double> roughnessheightripplewet, roughnessheightdunewet;
  Array1<double> cellfactorripplewet, rippleheightwet, ripplelengthwet;
  Array1<double> cellfactordunewet, duneheightwet, dunelengthwet;

  Array2<double> cellbedloadvel;                        // (grain, cell)
  Array2<double> facebedslopeflux, facebedslopecoeff;   // (grain, face); only with the bed-slope term
  Array2<double> cellfracsus;                           // (cell, grain), boundary cells included
  Array2<double> facefracsus;                           // (face, grain)
  Array2<double> celladaptcoeffsus, celladaptlengthbed; // (cell, grain)

  // What single processes keep for themselves
  Array1<double> cellvolnet;                   // the water of cells with split tables, ft3
  Array1<double> rippleheightfull;             // without the ripple factor, carried from step to step
  Array2<double> hidexpexposure, hidexphiding; // (grain, grain)
  Array1<double> bedloadlayer;                 // of each class
  Array2<double> enrichmentshares;             // (grain, water): of what the rain erodes

  // By sub-region number
  Array1<double> d16, d50, d65, d84, d90, wsfall50;
  // Only the cell record knows the order within a cell's block.
  Array2<double> fachidexp, critshearcor, critshieldscor, critcurvelcor, bedslopeterm;
};

// The bed and the transport point into it, so it stays where it was made.
struct sedcoeffdatatype : sedcoeffdataarrays {
  int idx = 0; // of the region
  Text<16> name;
  int numwater = 0, numcells = 0, numcellsint = 0, numfaces = 0, numgrains = 0;
  int numcellsactive = 0, numcellsinactive = 0, numfacesactive = 0, numfacesinactive = 0;

  // Whoever reads a value that has a flag calls its update first. Updates serve the active cells.
  bool uptodated16 = false, uptodated50 = false, uptodated65 = false, uptodated84 = false,
       uptodated90 = false;
  bool uptodated16wet = false, uptodated50wet = false, uptodated65wet = false, uptodated84wet = false;
  bool uptodated90wet = false, uptodatefracgrainwet = false;
  bool uptodatetaucr50wet = false, uptodatethetacr50wet = false, uptodatedstar50wet = false;
  bool uptodatefallvel50wet = false, wsfall50uptodate = false;
  bool uptodatebedloadvel = false, uptodateripplegeom = false, uptodatedunegeom = false;
  bool uptodatecellfracsus = false, uptodatefacefracsus = false;
  std::int64_t watersedid = -1;    // the water that the values by class and water belong to
  std::int64_t perdiamstateid = 0; // the bed's gradation that the diameters belong to

  sedhydrotype sedhydro;
  seddataloadtype seddatatot, seddatabed, seddatasus;
  // Those of the bed and the suspended load have nothing but cellbeta until somebody needs more: see
  // preparetrancoeffdata.
  trancoeffdatatype trancoeffdatatot, trancoeffdatabed, trancoeffdatasus;

  // Of other owners
  View1<const int> subregionstart;
  const sedsizetype* sedsize = nullptr;
  const sedparalleltype* sedparallel = nullptr;
  const sedgrainstype* sedgrains = nullptr;
  sedbedtype* sedbed = nullptr;
  sedbathytype* sedbathy = nullptr;
  geom2dtype* geom2d = nullptr;
  bathstatetype* cellbathstate = nullptr;
  bathstatetype* facebathstate = nullptr;
  View1<const double> precipvel, excessvel; // rain, and what runs off of it, ft/s

  sedcoeffdatatype() = default;
  sedcoeffdatatype(const sedcoeffdatatype&) = delete;
  sedcoeffdatatype& operator=(const sedcoeffdatatype&) = delete;

  [[gnu::always_inline]] sedcoeffdatacelltype cells(int j) const
  {
    const subregionrange own(subregionstart, j);
    return {own.count,
            own.of(d16),
            own.of(d50),
            own.of(d65),
            own.of(d84),
            own.of(d90),
            own.of(wsfall50),
            own.turned(fachidexp),
            own.turned(critshearcor),
            own.turned(critshieldscor),
            own.turned(critcurvelcor),
            own.of(bedslopeterm)};
  }
  View1<const int> activecells() const { return indexcellactive.view().part(1, numcellsactive); }
  View1<const int> inactivecells() const { return indexcellinactive.view().part(1, numcellsinactive); }
  View1<const int> activefaces() const { return indexfaceactive.view().part(1, numfacesactive); }
  View1<const int> inactivefaces() const { return indexfaceinactive.view().part(1, numfacesinactive); }
};

// The turns run side by side: each writes its own cell or face, and sets no flag.
template <class Work>
void foreachactivecell(const sedcoeffdatatype& sedcoeffdata, const Work& work)
{
  foreachlisted(sedcoeffdata.activecells(), work);
}
template <class Work>
void foreachinactivecell(const sedcoeffdatatype& sedcoeffdata, const Work& work)
{
  foreachlisted(sedcoeffdata.inactivecells(), work);
}
template <class Work>
void foreachactiveface(const sedcoeffdatatype& sedcoeffdata, const Work& work)
{
  foreachlisted(sedcoeffdata.activefaces(), work);
}
template <class Work>
void foreachinactiveface(const sedcoeffdatatype& sedcoeffdata, const Work& work)
{
  foreachlisted(sedcoeffdata.inactivefaces(), work);
}

// The records of one load.
inline auto& seddataof(auto& sedcoeffdata, loadkind kind)
{
  return ofload(kind, sedcoeffdata.seddatatot, sedcoeffdata.seddatabed, sedcoeffdata.seddatasus);
}
inline auto& trancoeffdataof(auto& sedcoeffdata, loadkind kind)
{
  return ofload(kind, sedcoeffdata.trancoeffdatatot, sedcoeffdata.trancoeffdatabed,
                sedcoeffdata.trancoeffdatasus);
}

// A parameter of cohesive erosion in each cell: a times the dry density to the power b, or just a where b is
// not above 0. An a of -1 was never given.
struct cohesivepair {
  Array1<double> sedcoeffdataarrays::*a, sedcoeffdataarrays::*b;
  double initial = -1; // of a
};
namespace cohesivepairs {
inline constexpr cohesivepair sheareros{&sedcoeffdatatype::cellshearerosa, &sedcoeffdatatype::cellshearerosb};
inline constexpr cohesivepair shearmasseros{&sedcoeffdatatype::cellshearmasserosa,
                                            &sedcoeffdatatype::cellshearmasserosb};
inline constexpr cohesivepair erosratecoeff{&sedcoeffdatatype::cellerosratecoeffa,
                                            &sedcoeffdatatype::cellerosratecoeffb};
inline constexpr cohesivepair masserosratecoeff{&sedcoeffdatatype::cellmasserosratecoeffa,
                                                &sedcoeffdatatype::cellmasserosratecoeffb};
inline constexpr cohesivepair erosexp{&sedcoeffdatatype::cellerosexpa, &sedcoeffdatatype::cellerosexpb, 1};
inline constexpr cohesivepair all[] = {sheareros, shearmasseros, erosratecoeff, masserosratecoeff, erosexp};
} // namespace cohesivepairs

inline bool readscohesivepairs(const sedcontroltype& sedcontrol)
{
  return sedcontrol.calccohesives && sedcontrol.erostotwetcohmethodid != eros::adaptation &&
         sedcontrol.erostotwetcohmethodid != eros::constant;
}

inline bool readscohesivepair(const sedcontroltype& sedcontrol, const cohesivepair& pair)
{
  return readscohesivepairs(sedcontrol) &&
         (pair.a != cohesivepairs::erosexp.a || sedcontrol.erostotwetcohmethodid == eros::nonlinear);
}

inline double cohesivevalue(const sedcoeffdatatype& sedcoeffdata, const cohesivepair& pair, int j,
                            double drydensity)
{
  const double a = (sedcoeffdata.*pair.a)(j), b = (sedcoeffdata.*pair.b)(j);
  return b > 0 ? sedimentlibrarymodule::sed_cohesive_powerlaw_eval(drydensity, a, b) : a;
}

namespace sedcoeffdatamodule {

// Leaves the faces' state at the dry level, where the cells' roughness is taken.
void initsedcoeffdata(sedcoeffdatatype& sedcoeffdata, const sedparalleltype& sedparallel, geom2dtype& geom2d,
                      const bathstatetype& cellbathstate, bathstatetype& facebathstate,
                      const sedsizetype& sedsize, const sedcontroltype& sedcontrol, sedbathytype& sedbathy,
                      sedbedtype& sedbed, const sedgrainstype& sedgrains, const std::int64_t& waterstateid);
void allocatesedcoeffdata(sedcoeffdatatype& sedcoeffdata, const sedsizetype& sedsize);
// For the arrays as they come from the allocation.
void defaultsedcoeffdata(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains);
// Sizes, flags and links stay.
void deallocatesedcoeffdata(sedcoeffdatatype& sedcoeffdata);
inline void deallocatesedcoeffdatacell(sedcoeffdatacelltype& sedcoeffdatacell) { sedcoeffdatacell = {}; }
// Gives a released pair its arrays again, with nothing given.
void preparecohesivepair(sedcoeffdatatype& sedcoeffdata, const cohesivepair& pair);
// Arrays for the bed-slope term, or none; once switched off, it no longer acts.
void fitbedslopearrays(sedcoeffdatatype& sedcoeffdata, bool calcbedslopeterm);

void linksedcoeffdata(sedcoeffdatatype& sedcoeffdata, const sedcontroltype& sedcontrol, geom2dtype& geom2d,
                      bathstatetype& facebathstate, solverenginetype& engine);
void linksedcoeffdatapreciprate(sedcoeffdatatype& sedcoeffdata, View1<const double> precipvel);
void linksedcoeffdataexcessratedry(sedcoeffdatatype& sedcoeffdata, View1<const double> excessveldry);
// Initialises and links a load's transport coefficients, unless that has been done.
void preparetrancoeffdata(sedcoeffdatatype& sedcoeffdata, const sedcontroltype& sedcontrol, loadkind kind);
// Does so for the loads that are solved, and for those whose coefficients a method writes or reads.
void prepareneededtrancoeffdata(sedcoeffdatatype& sedcoeffdata, const sedcontroltype& sedcontrol);
// Shows each prepared transport the flow of its step: that of the flow's last step, or the means of a period.
// To be called before every step.
void linktrancoeffdataflow(sedcoeffdatatype& sedcoeffdata, const sedcontroltype& sedcontrol);

// Sorts cells and faces into active and inactive ones.
void computesedcoeffdataactive(sedcoeffdatatype& sedcoeffdata);

// The diameter that so many percent of the bed's surface are finer than.
struct percentile {
  int percent;
  Array1<double> sedcoeffdataarrays::*ofsubregions, sedcoeffdataarrays::*wet;
  bool sedcoeffdatatype::*uptodate, sedcoeffdatatype::*uptodatewet;
};
inline constexpr percentile percentiles[] = {
    {16, &sedcoeffdatatype::d16, &sedcoeffdatatype::d16wet, &sedcoeffdatatype::uptodated16,
     &sedcoeffdatatype::uptodated16wet},
    {50, &sedcoeffdatatype::d50, &sedcoeffdatatype::d50wet, &sedcoeffdatatype::uptodated50,
     &sedcoeffdatatype::uptodated50wet},
    {65, &sedcoeffdatatype::d65, &sedcoeffdatatype::d65wet, &sedcoeffdatatype::uptodated65,
     &sedcoeffdatatype::uptodated65wet},
    {84, &sedcoeffdatatype::d84, &sedcoeffdatatype::d84wet, &sedcoeffdatatype::uptodated84,
     &sedcoeffdatatype::uptodated84wet},
    {90, &sedcoeffdatatype::d90, &sedcoeffdatatype::d90wet, &sedcoeffdatatype::uptodated90,
     &sedcoeffdatatype::uptodated90wet}};

struct updatediameter {
  const percentile& row;
  void operator()(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains) const;
};
inline constexpr updatediameter updatesedcoeffdatad16{percentiles[0]};
inline constexpr updatediameter updatesedcoeffdatad50{percentiles[1]};
inline constexpr updatediameter updatesedcoeffdatad65{percentiles[2]};
inline constexpr updatediameter updatesedcoeffdatad84{percentiles[3]};
inline constexpr updatediameter updatesedcoeffdatad90{percentiles[4]};

struct updatewetdiameter {
  const percentile& row;
  void operator()(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains) const;
};
inline constexpr updatewetdiameter updatesedcoeffdatad16wet{percentiles[0]};
inline constexpr updatewetdiameter updatesedcoeffdatad50wet{percentiles[1]};
inline constexpr updatewetdiameter updatesedcoeffdatad65wet{percentiles[2]};
inline constexpr updatewetdiameter updatesedcoeffdatad84wet{percentiles[3]};
inline constexpr updatewetdiameter updatesedcoeffdatad90wet{percentiles[4]};

// All percentiles at once, whatever the flags say. The wetted part gets those of the lowest sub-region.
void computesedcoeffperdiam(sedcoeffdatatype& sedcoeffdata, const sedbedtype& sedbed,
                            const sedgrainstype& sedgrains);
// The gradations of the wet sub-regions, weighted by their wetted areas.
void updatesedcoeffdatafracgrainwet(sedcoeffdatatype& sedcoeffdata, const sedbathytype& sedbathy,
                                    const sedbedtype& sedbed, const sedgrainstype& sedgrains);
// The bed's gradation has changed: all that follows from it is out of date.
void updatesedcoeffdataperdiam(sedcoeffdatatype& sedcoeffdata, const sedbedtype& sedbed,
                               const sedgrainstype& sedgrains);
// The values at d50wet are out of date.
void outdatemedianvalues(sedcoeffdatatype& sedcoeffdata);
// Brings a value at d50wet up to date, by interpolation between those of the classes: (grain, water).
void updatemedianvalue(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains, bool& uptodate,
                       View2<const double> byclass, View1<double> atmedian);
void updatesedcoeffdatadstar(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                             const sedcontroltype& sedcontrol);
void updatesedcoeffdatadstar50(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains);
double computesedcoeffdatacohfrac(int numgrains, int numcohesive, View1<const double> frac);

void updatesedcoeffdatabedloadvel(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                  const sedcontroltype& sedcontrol);
void computesedcoeffdatabedloadvelcurrent(sedcoeffdatatype& sedcoeffdata);
void computesedcoeffdatabedloadvelvanrijn(sedcoeffdatatype& sedcoeffdata, const sedhydrotype& sedhydro,
                                          const sedgrainstype& sedgrains, const sedcontroltype& sedcontrol);
void computesedcoeffdatabedloadvelvanrijnwu(sedcoeffdatatype& sedcoeffdata, const sedhydrotype& sedhydro,
                                            const sedgrainstype& sedgrains, const sedcontroltype& sedcontrol);
void computesedcoeffdatabedloadvelphillips(sedcoeffdatatype& sedcoeffdata, const sedhydrotype& sedhydro,
                                           const sedgrainstype& sedgrains);

// For the classes that are not cohesive; 0 on dry faces and on the boundary.
void computesedcoeffdatabedslopecoeff(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                      const sedcontroltype& sedcontrol);
void computesedcoeffdatabedslopecoeffface(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                          const sedcontroltype& sedcontrol, int k);

// Erosion and deposition of the total load as the transport's sources, slug/s, and sink coefficients, ft3/s.
// Where they would balance above the largest concentration, the cell's erosion is scaled down.
void computesedcoeffdatasourcesinktot(sedcoeffdatatype& sedcoeffdata, const sedcontroltype& sedcontrol);
void computesedcoeffdatasourcesinktotcell(sedcoeffdatatype& sedcoeffdata, const sedcontroltype& sedcontrol,
                                          int j);
// The sources of the active cells alone, and without the limit.
void computesedcoeffdatasourcetot(sedcoeffdatatype& sedcoeffdata);
void computesedcoeffdatasourcetotcell(sedcoeffdatatype& sedcoeffdata, int j);

// Boundary cells take the values of the cells beside them; closed walls take valueclosedbc, if there is one.
void computesedcoeffdatacopytobdry1(const sedcoeffdatatype& sedcoeffdata, const sedsetuptype& sedsetup,
                                    View1<double> cellvar, std::optional<double> valueclosedbc = {});
void computesedcoeffdatacopytobdry2(const sedcoeffdatatype& sedcoeffdata, const sedsetuptype& sedsetup,
                                    View2<double> cellvar, std::optional<double> valueclosedbc = {});

} // namespace sedcoeffdatamodule
} // namespace surface
