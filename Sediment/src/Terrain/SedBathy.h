// The sediment's view of the bed: every cell's elevation table cut into a few sub-regions, from the lowest
// up, and every face's into one sub-segment for each row. Lengths in ft; a bed change is positive upwards.
#pragma once

#include "Common/src/Arrays.h"
#include "Common/src/Numbers.h"
#include "Common/src/Text.h"
#include "Sediment/src/Setup/SedSubregions.h"
#include "Solver/src/Terrain/GridBathCell.h"
#include "Solver/src/Terrain/GridBathFace.h"
#include "Transport/src/Operators/TranCellGrad.h"
#include "Transport/src/Operators/TranFaceNGrad.h"

namespace surface {

struct geom2dtype;
struct sedcontroltype;
struct sedparalleltype;
struct sedsizetype;

// A hard bottom is rock: the bed cannot erode below it.
inline constexpr double nohardbottom = unsetnumber;
constexpr bool ishardbottom(double elevation) { return elevation > -1.0e20; }

// The places of one cell's or face's values in an array of the whole region.
struct bathyindextype {
  int num = 0;
  int first = 1;
  int idx(int i) const { return first + i - 1; }
};

// Views of one cell's entries, by sub-region or by (grain, sub-region).
struct sedbathycelltype {
  int numsubregions;
  int& numsubregionswet; // the highest one that the water reaches, at least 1
  bathyindextype slots;  // in the arrays of callers, which leave room for the most sub-regions allowed
  View1<int> subflowstart, subflowend; // rows of the flow's table
  View1<double> subcellzb, subcellzbstart, subcellhardzb;
  View1<double> subcellarea;     // plan area of this sub-region and all below it
  View1<double> subcelldiffarea; // of this one alone; may be 0
  View1<double> subcelldiffareawet, subcellfracwet;
  // Bed change in this step: of the whole sub-region, of its wet part and of its dry part
  View1<double> subcelldeltazb, subcelldeltazbwet, subcelldeltazbdry;
  View2<double> subcelldeltazbk;
  View2<double> subcelldeltambk; // slug/ft²
  View2<double> subcelldelzbk;   // since the start

  int idx(int i) const { return slots.idx(i); }
};

// Views of one face's entries, by sub-segment or by (grain, sub-segment). A wall has none.
struct sedbathyfacetype {
  int numsubregions;
  bathyindextype slots;
  View1<double> subfacezb, subfacezbstart, subfacehardzb;
  View1<double> subfacelength;      // wet length from this row up to the next
  View1<double> subfacedifflength;  // of this sub-segment alone
  View1<double> subfaceshapefactor; // wetted perimeter over sloped length
  // Bed change in this step, and what the left and the right cell make of it
  View1<double> subfacedeltazb, subfacedeltazbl, subfacedeltazbr;
  View2<double> subfacedeltazbk;
  View2<double> subfacedelzbk; // since the start

  int idx(int i) const { return slots.idx(i); }
};

// Each mean or slope is computed at the first request in a step, and then stays.
struct sedbathyflags {
  bool isuptodatecellzb = false, isuptodatecellzbwet = false, isuptodatecelldeltazb = false;
  bool isuptodatecelldelzbk = false, isuptodatefacezb = false, isuptodatefacedelzbk = false;
  bool isuptodatebedslopewet = false;
};

struct sedbathytype : sedbathyflags {
  int numgrains = 0;
  int numfaces = 0;
  int numcellsint = 0;

  // These stay where they are while the record is used.
  const sedsizetype* sedsize = nullptr;
  const sedparalleltype* sedparallel = nullptr;
  geom2dtype* geom2d = nullptr;
  View1<const double> cellareawet;  // the flow's
  bool* uptodatecellbath = nullptr; // the flow's: its volumes belong to its tables

  // Means over cells and faces, and slopes
  Array1<double> cellzb; // with room for the boundary cells
  Array1<double> cellzbstart;
  Array1<double> cellzbwet;
  Array1<double> celldeltazb;
  Array2<double> celldelzbk; // (grain, cell), with room for the boundary cells
  Array1<double> facezb;
  Array1<double> facezbstart;
  Array2<double> facedelzbk;                                          // (grain, face)
  Array1<double> cellbedslopewetx, cellbedslopewety, cellbedslopewet; // gradient of cellzbwet
  Array1<double> facebedslopen;                                       // from the left cell to the right
  int cellgradmethodid = 1;
  int facengradmethodid = 1;

  // Cells and faces with a hard bottom, ascending
  int numhardcells = 0;
  Array1<int> idhardcell;
  Array1<double> cellhardzb; // for each cell: the lowest of its sub-regions'
  int numhardfaces = 0;
  Array1<int> idhardface;
  // Cells whose bed stays where it is
  int numpass = 0;
  Array1<int> idpasscell;

  // Avalanching: work arrays, and the report of the last one
  Array1<double> cellzbaval, celldeltazbaval, cellhardzbaval, cellshareaval;
  int nummsg = 0;
  Array1<Text<128>> statusmsg;

  // Sub-region i of cell j is entry subregionstart(j) + i - 1 of the arrays below; cells(j) shows them.
  View1<const int> subregionstart;
  Array1<int> slotstart, rowstart; // the same for callers' arrays of sub-regions, and of table rows
  Array1<int> numsubregionswet;    // for each cell
  Array1<int> subflowstart, subflowend;
  Array1<double> subcellzb, subcellzbstart, subcellhardzb;
  Array1<double> subcellarea, subcelldiffarea, subcelldiffareawet, subcellfracwet;
  Array1<double> subcelldeltazb, subcelldeltazbwet, subcelldeltazbdry;
  Array2<double> subcelldeltazbk, subcelldeltambk, subcelldelzbk;

  // Fixed terrain needs none of the rest, so it has no values until completesedbathy.
  bool iscomplete = false;
  bool hasmovedtables = false; // the flow's tables follow this record now, and no longer lead it
  Array1<int> subsegmentstart;
  Array1<double> subfacezb, subfacezbstart, subfacehardzb;
  Array1<double> subfacelength, subfacedifflength, subfaceshapefactor;
  Array1<double> subfacedeltazb, subfacedeltazbl, subfacedeltazbr;
  Array2<double> subfacedeltazbk, subfacedelzbk;
  Array1<bathymetrycell> bathstartcells; // the flow's tables at the start
  Array1<bathymetryface> bathstartfaces;
  TableArena startcellmemory, startfacememory;
  Array1<double> rowweights;        // the plan area whose bed lies at each row of the cells' tables
  Array1<double> facecrest;         // how far each inner face stands above both beds at first
  Array1<std::uint8_t> isfacestale; // its table is to be rebuilt
  trancellgradtype trancellgrad;
  tranfacengradtype tranfacengrad;

  // A view can write, whoever made it.
  [[gnu::always_inline]] sedbathycelltype cells(int j) const
  {
    const subregionrange own(subregionstart, j);
    return {.numsubregions = own.count,
            .numsubregionswet = const_cast<int&>(numsubregionswet(j)),
            .slots = placesof(slotstart, j),
            .subflowstart = own.of(subflowstart),
            .subflowend = own.of(subflowend),
            .subcellzb = own.of(subcellzb),
            .subcellzbstart = own.of(subcellzbstart),
            .subcellhardzb = own.of(subcellhardzb),
            .subcellarea = own.of(subcellarea),
            .subcelldiffarea = own.of(subcelldiffarea),
            .subcelldiffareawet = own.of(subcelldiffareawet),
            .subcellfracwet = own.of(subcellfracwet),
            .subcelldeltazb = own.of(subcelldeltazb),
            .subcelldeltazbwet = own.of(subcelldeltazbwet),
            .subcelldeltazbdry = own.of(subcelldeltazbdry),
            .subcelldeltazbk = own.of(subcelldeltazbk),
            .subcelldeltambk = own.of(subcelldeltambk),
            .subcelldelzbk = own.of(subcelldelzbk)};
  }
  [[gnu::always_inline]] sedbathyfacetype faces(int k) const
  {
    const subregionrange own(subsegmentstart, k);
    return {.numsubregions = own.count,
            .slots = placesof(subsegmentstart, k),
            .subfacezb = own.of(subfacezb),
            .subfacezbstart = own.of(subfacezbstart),
            .subfacehardzb = own.of(subfacehardzb),
            .subfacelength = own.of(subfacelength),
            .subfacedifflength = own.of(subfacedifflength),
            .subfaceshapefactor = own.of(subfaceshapefactor),
            .subfacedeltazb = own.of(subfacedeltazb),
            .subfacedeltazbl = own.of(subfacedeltazbl),
            .subfacedeltazbr = own.of(subfacedeltazbr),
            .subfacedeltazbk = own.of(subfacedeltazbk),
            .subfacedelzbk = own.of(subfacedelzbk)};
  }
  bathyindextype bathyindexcells(int j) const { return placesof(rowstart, j); }

private:
  static bathyindextype placesof(View1<const int> start, int i)
  {
    return {start(i + 1) - start(i), start(i)};
  }
};

namespace sedbathymodule {

// Takes the bed from the flow's tables: no hard bottom, no change yet, and nothing wet.
// Whatever the size allows, a face gets one sub-segment for each row.
void initsedbathy(sedbathytype& sedbathy, sedsizetype& sedsize, const sedparalleltype& sedparallel,
                  geom2dtype& geom2d, View1<const double> cellareawet, bool& uptodatecellbath);
// Makes, once, what only a moving bed needs: the values of the sub-segments, the start tables and the
// gradient operators. For serial code, and before any table of the flow moves.
void completesedbathy(sedbathytype& sedbathy);
// From now on, change is measured from the present bed.
void initsedbathystart(sedbathytype& sedbathy);

void allocatesedbathy(sedbathytype& sedbathy, const sedsizetype& sedsize);
// Where each cell's and face's entries begin. A size whose totals disagree with its counts stops the run.
void computesedbathycellindex(sedbathytype& sedbathy, const sedsizetype& sedsize);
void computesedbathyfaceindex(sedbathytype& sedbathy, const sedsizetype& sedsize);
// Keeps the counts, the links, the methods and the last report.
void deallocatesedbathy(sedbathytype& sedbathy);
// The region owns the entries: these only clear them.
void allocatesedbathycell(const sedbathycelltype& sedbathycell);
void allocatesedbathyface(const sedbathyfacetype& sedbathyface);

// Answers inputlibrary::endofblock or endoffile.
int readsedbathy(sedbathytype& sedbathy, int fileunit);
// Lists the cells and faces with a hard bottom, and raises their bed to it.
void checksedbathy(sedbathytype& sedbathy, const sedcontroltype& sedcontrol);
// Only the lists, and cellhardzb.
void listhardbottoms(sedbathytype& sedbathy);
void printsedbathy(const sedbathytype& sedbathy, bool issi);
void statussedbathy(sedbathytype& sedbathy, const sedcontroltype& sedcontrol, bool issi);

void writesedbathy(sedbathytype& sedbathy, int fid);
// Moves the flow's tables too. Water levels are the caller's: set them afterwards.
void restartsedbathy(sedbathytype& sedbathy, int fid);

// A step begins: all means are stale, and the flow's wet area is shared out over the sub-regions.
void preprocesssedbathy(sedbathytype& sedbathy);
void forgetaverages(sedbathytype& sedbathy);
// The end of a step asks nothing of the bed's shape.
inline void postprocesssedbathy(sedbathytype&) {}
void computesedbathyfracwet(sedbathytype& sedbathy);
void computesedbathyfracwetcell(const sedbathycelltype& sedbathycell, double careawet);

} // namespace sedbathymodule
} // namespace surface
