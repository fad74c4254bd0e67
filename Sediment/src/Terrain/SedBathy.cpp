/*
 * Builds and maintains the sediment's record of the bed, in which the values of all cells and
 * faces stand in long arrays that cells(j) and faces(k) cut into views. initsedbathy links the
 * flow's data, sizes the arrays and takes the bed from the flow's tables; completesedbathy adds
 * later what a moving bed needs, and initsedbathystart makes the present bed the new reference.
 * checksedbathy lists the hard bottoms and lifts the bed to them. At each step preprocesssedbathy
 * drops the flags of the averages and shares the flow's wet area out over the sub-regions, on
 * which the wet averages then rest.
 */
#include "Sediment/src/Terrain/SedBathy.h"

#include "Sediment/src/Setup/SedControl.h"
#include "Sediment/src/Setup/SedMessenger.h"
#include "Sediment/src/Setup/SedSize.h"
#include "Sediment/src/Terrain/SedBathyAverages.h"
#include "Sediment/src/Terrain/SedBathyTables.h"
#include "Solver/src/Setup/Geometry2d.h"

namespace surface::sedbathymodule {

namespace {

constexpr int statuslines = 100;
constexpr double gridnormaltol = 1.0e-10;
constexpr std::string_view badnumbering = "INITSedBathy: Problem computing subgrid indeces";

// Where each of the lists begins when they stand one after the other.
Array1<int> startsof(View1<const int> lengths, int count, int total, std::string_view error)
{
  // One entry more than there are lists, so that start(i + 1) - start(i) is a length for the last
  // list too. Lengths 2, 0 and 3 give 1, 3, 3, 6: the empty list shares its start with the next
  // one, and the total has to be 5.
  Array1<int> start(count + 1);
  start(1) = 1;
  for (int i = 1; i <= count; ++i) start(i + 1) = start(i) + lengths(i);
  if (start(count + 1) - 1 != total) sedmessengermodule::errorsedmsggen(error);
  return start;
}

// Sets both the present and the greatest number of sub-segments of a face to the rows of its
// table. It has to run before the arrays are allocated, because their size and the starts of the
// faces come from these counts.
void givefacesallrows(sedsizetype& sedsize, const bathymetry& bathy)
{
  bool changed = false;
  for (int k = 1; k <= sedsize.numfaces; ++k) {
    const int rows = bathy.bathfaces(k).num;
    // Compares before the next line overwrites the counts; the totals are computed again only if
    // some face differed.
    changed = changed || sedsize.facenumsedsubsegments(k) != rows || sedsize.facemaxsedsubsegments(k) != rows;
    sedsize.facenumsedsubsegments(k) = sedsize.facemaxsedsubsegments(k) = rows;
  }
  if (changed) sedsizemodule::computesedsizefacetotals(sedsize);
}

template <class... Array>
void allocateall(int size, Array&... arrays)
{
  (arrays.allocate(size), ...);
}

// Copies of the first tables, in one arena. Only split tables need memory of their own.
template <class Table>
TableArena copytables(Array1<Table>& copies, const Array1<Table>& tables, int count)
{
  // The second row of info tells placetables how many rows each copy needs. The copies must have
  // their places before the values are assigned, and the caller has to keep the returned arena for
  // as long as it uses them.
  Array2<int> info(2, count);
  for (int i = 1; i <= count; ++i) info(2, i) = tables(i).num;
  copies.allocate(count);
  TableArena arena = placetables(copies, info);
  foreachitem(count, [&](int i) { copies(i) = tables(i); });
  return arena;
}

void rememberelevations(sedbathytype& sedbathy)
{
  // cellzb also has room for the boundary cells and cellzbstart has not, so the copy stops after
  // the inner cells instead of assigning the whole array.
  std::copy_n(sedbathy.cellzb.begin(), sedbathy.numcellsint, sedbathy.cellzbstart.begin());
  sedbathy.subcellzbstart = sedbathy.subcellzb;
  sedbathy.facezbstart = sedbathy.facezb;
}

// Needs the sub-segments' elevations and the flow's tables as they are at the reference time, so
// it must run before either of them moves.
void remembertables(sedbathytype& sedbathy)
{
  const bathymetry& bathy = sedbathy.geom2d->bathygeom;
  sedbathy.subfacezbstart = sedbathy.subfacezb;
  sedbathy.startcellmemory = copytables(sedbathy.bathstartcells, bathy.bathcells, sedbathy.numcellsint);
  sedbathy.startfacememory = copytables(sedbathy.bathstartfaces, bathy.bathfaces, sedbathy.numfaces);
}

// Lists the cells or faces with any hard bottom among their values, and answers their number.
template <class Values>
int listhard(View1<int> list, const Values& hardzb)
{
  // The count can't pass i, so a list with one place for each cell or face is always long enough,
  // and its entries come out ascending. Entries after the count keep whatever they held.
  int count = 0;
  for (int i = 1; i <= list.size(); ++i) {
    const View1<const double> values = hardzb(i);
    if (std::any_of(values.begin(), values.end(), ishardbottom)) list(++count) = i;
  }
  return count;
}

// Entries without a hard bottom hold nohardbottom, which lies below any real bed, so they stay as
// they are and the whole array can be passed without a test.
void raisetohardbottom(View1<double> zb, View1<const double> hardzb)
{
  for (int i = 1; i <= zb.size(); ++i) zb(i) = atleast(hardzb(i), zb(i));
}

// The water fills the sub-regions in their order.
[[gnu::always_inline]] inline void sharewetarea(const sedbathycelltype& cell, double careawet)
{
  // Starts at 1 because the first sub-region counts as wet even in a dry cell; loops up to
  // numsubregionswet thus have at least one turn.
  int numwet = 1;
  for (int i = 1; i <= cell.numsubregions; ++i) {
    const double below = i > 1 ? cell.subcellarea(i - 1) : 0.0;
    double fraction = 0;
    // The water gets into a sub-region only when its area exceeds that of all those below. With
    // areas of 40 and 60, subcellarea is 40 and 100; a wet area of 70 gives the fractions 1 and
    // (70 - 40) / 60 = 0.5, the wet parts 40 and 30, and numwet 2.
    if (i == 1 || careawet > below) {
      // The cap also serves an upper sub-region without area of its own: water beyond it makes the
      // quotient infinite, and the fraction becomes 1.
      fraction = atmost((careawet - below) / cell.subcelldiffarea(i), 1.0);
      numwet = i;
    }
    cell.subcellfracwet(i) = fraction;
    cell.subcelldiffareawet(i) = fraction * cell.subcelldiffarea(i);
  }
  cell.numsubregionswet = numwet;
}

} // namespace

void initsedbathy(sedbathytype& sedbathy, sedsizetype& sedsize, const sedparalleltype& sedparallel,
                  geom2dtype& geom2d, View1<const double> cellareawet, bool& uptodatecellbath)
{
  // The links are set before allocatesedbathy, which clears the record but carries them over. The
  // hard bottoms and the gradient method follow it, since the arrays don't exist earlier.
  sedbathy.geom2d = &geom2d;
  sedbathy.cellareawet = cellareawet;
  sedbathy.sedsize = &sedsize;
  sedbathy.sedparallel = &sedparallel;
  sedbathy.uptodatecellbath = &uptodatecellbath;
  givefacesallrows(sedsize, geom2d.bathygeom);
  allocatesedbathy(sedbathy, sedsize);
  sedbathy.subcellhardzb.fill(nohardbottom);
  sedbathy.cellhardzb.fill(nohardbottom);
  sedbathy.cellgradmethodid = transportcellgradient::leastsquares;
  computesedbathyfromgeom(sedbathy);
  // Comes last, so that the start elevations equal the bed just taken from the tables and the
  // change since the start is zero.
  rememberelevations(sedbathy);
}

void completesedbathy(sedbathytype& sedbathy)
{
  // Lets any routine that needs the complete record call this first; later calls return at once,
  // until deallocatesedbathy lowers iscomplete again.
  if (sedbathy.iscomplete) return;
  geom2dtype& geom2d = *sedbathy.geom2d;
  const bathymetry& bathy = geom2d.bathygeom;
  foreachitem(sedbathy.numcellsint, [&](int j) {
    // Each cell's rows have their own stretch of rowweights, so the cells can be handled
    // independently of each other.
    const bathyindextype rows = sedbathy.bathyindexcells(j);
    foreachrow(bathy.bathcells(j),
               [&](int p, double, double weight) { sedbathy.rowweights(rows.idx(p)) = weight; });
  });
  foreachitem(sedbathy.numfaces, [&](int k) {
    computesedbathyfromgeomface(sedbathy.faces(k), bathy.bathfaces(k));
    sedbathy.facecrest(k) = bathy.facez(k) - higherbed(bathy, k);
  });
  // Wipes the hard bottoms of all faces, so a face can be given one only after the record is
  // complete.
  sedbathy.subfacehardzb.fill(nohardbottom);
  // Has to follow the loop over the faces, which fills the subfacezb that is copied here.
  remembertables(sedbathy);
  transportcellgradient::inittrancellgrad(sedbathy.trancellgrad, sedbathy.cellgradmethodid, geom2d.gridgeom,
                                          geom2d.bdrygeom);
  transportfacenormalgradient::inittranfacengrad(sedbathy.tranfacengrad, geom2d.gridgeom, geom2d.bdrygeom,
                                                 gridnormaltol, sedbathy.facengradmethodid);
  sedbathy.iscomplete = true;
}

void initsedbathystart(sedbathytype& sedbathy)
{
  // Comes first, because the face means and the start tables below use values that exist only in a
  // complete record.
  completesedbathy(sedbathy);
  sedbathy.isuptodatecellzb = sedbathy.isuptodatefacezb = false; // the bed may have moved since
  updatesedbathycellaveragebedelevation(sedbathy);
  updatesedbathyfaceaveragemorphchange(sedbathy);
  // The means must be fresh by now, for they are copied as the new reference.
  rememberelevations(sedbathy);
  remembertables(sedbathy);
  // The sums by class are cleared together with their means, so both agree whether or not the
  // flags call the means up to date. The boundary cells' columns are left alone.
  sedbathy.celldelzbk.view().part(1, sedbathy.numcellsint).fill(0);
  for (Array2<double>* change : {&sedbathy.subcelldelzbk, &sedbathy.facedelzbk, &sedbathy.subfacedelzbk})
    change->fill(0);
}

void computesedbathycellindex(sedbathytype& sedbathy, const sedsizetype& sedsize)
{
  // A view of the size's own list, not a copy: sedsize has to stay in place while the record is
  // used. The two lists below belong to the record.
  sedbathy.subregionstart = sedsize.subregionstart;
  sedbathy.slotstart =
      startsof(sedsize.cellmaxsedsubregions, sedbathy.numcellsint, sedsize.maxsedsubcelltotal, badnumbering);
  sedbathy.rowstart =
      startsof(sedsize.cellnumflowsubregions, sedbathy.numcellsint, sedsize.numflowsubcelltotal,
               "INITSedBathy: Problem computing hydraulic elevation table indeces");
}

void computesedbathyfaceindex(sedbathytype& sedbathy, const sedsizetype& sedsize)
{
  sedbathy.subsegmentstart =
      startsof(sedsize.facemaxsedsubsegments, sedbathy.numfaces, sedsize.maxsedsubfacetotal, badnumbering);
}

// Starts from a cleared record, so it may be called again for a new size; iscomplete is then false
// and the sub-segments have to be filled anew.
void allocatesedbathy(sedbathytype& sedbathy, const sedsizetype& sedsize)
{
  deallocatesedbathy(sedbathy);
  sedbathytype& b = sedbathy;
  const int grains = b.numgrains = sedsize.numgrains;
  b.numcellsint = sedsize.numcellsint;
  b.numfaces = sedsize.numfaces;
  computesedbathycellindex(b, sedsize);
  computesedbathyfaceindex(b, sedsize);
  // Cells get room for the sub-regions they have, faces for the most they may have. Each total
  // must match the starts by which cells(j) and faces(k) find their entries.
  const int subregions = sedsize.numsedsubcelltotal, subsegments = sedsize.maxsedsubfacetotal;

  b.cellzb.allocate(sedsize.numcells);
  b.celldelzbk.allocate(grains, sedsize.numcells);
  allocateall(b.numcellsint, b.cellzbstart, b.cellzbwet, b.celldeltazb, b.cellbedslopewetx,
              b.cellbedslopewety, b.cellbedslopewet, b.idhardcell, b.cellhardzb, b.numsubregionswet,
              b.cellzbaval, b.celldeltazbaval, b.cellhardzbaval, b.cellshareaval);
  allocateall(subregions, b.subflowstart, b.subflowend, b.subcellzb, b.subcellzbstart, b.subcellhardzb,
              b.subcellarea, b.subcelldiffarea, b.subcelldiffareawet, b.subcellfracwet, b.subcelldeltazb,
              b.subcelldeltazbwet, b.subcelldeltazbdry);
  for (Array2<double>* change : {&b.subcelldeltazbk, &b.subcelldeltambk, &b.subcelldelzbk})
    change->allocate(grains, subregions);
  b.rowweights.allocate(sedsize.numflowsubcelltotal);

  allocateall(b.numfaces, b.facezb, b.facezbstart, b.facebedslopen, b.idhardface, b.facecrest, b.isfacestale);
  b.facedelzbk.allocate(grains, b.numfaces);
  allocateall(subsegments, b.subfacezb, b.subfacezbstart, b.subfacehardzb, b.subfacelength,
              b.subfacedifflength, b.subfaceshapefactor, b.subfacedeltazb, b.subfacedeltazbl,
              b.subfacedeltazbr);
  for (Array2<double>* change : {&b.subfacedeltazbk, &b.subfacedelzbk}) change->allocate(grains, subsegments);
  b.statusmsg.resize(statuslines);
}

// Moves the fields to be kept into an empty record and then moves that back, which frees the
// arrays and returns all other fields to their defaults. A new field that has to survive a
// reallocation must be named in one of the keep calls.
void deallocatesedbathy(sedbathytype& sedbathy)
{
  sedbathytype empty;
  const auto keep = [&](auto... field) { ((empty.*field = std::move(sedbathy.*field)), ...); };
  using T = sedbathytype;
  keep(&T::numgrains, &T::numfaces, &T::numcellsint, &T::cellgradmethodid, &T::facengradmethodid);
  keep(&T::sedsize, &T::sedparallel, &T::geom2d, &T::cellareawet, &T::uptodatecellbath);
  keep(&T::nummsg, &T::statusmsg);
  sedbathy = std::move(empty);
}

// Writes through the views into the region's arrays. numsubregionswet is not touched, so it holds
// its old value until the wet area is shared out again.
void allocatesedbathycell(const sedbathycelltype& cell)
{
  cell.subflowstart.fill(0);
  cell.subflowend.fill(0);
  for (const View1<double> values :
       {cell.subcellzb, cell.subcellzbstart, cell.subcellarea, cell.subcelldiffarea, cell.subcelldiffareawet,
        cell.subcellfracwet, cell.subcelldeltazb, cell.subcelldeltazbwet, cell.subcelldeltazbdry})
    values.fill(0);
  for (const View2<double> values : {cell.subcelldeltazbk, cell.subcelldeltambk, cell.subcelldelzbk})
    values.fill(0);
  cell.subcellhardzb.fill(nohardbottom);
}

void allocatesedbathyface(const sedbathyfacetype& face)
{
  for (const View1<double> values :
       {face.subfacezb, face.subfacezbstart, face.subfacelength, face.subfacedifflength,
        face.subfaceshapefactor, face.subfacedeltazb, face.subfacedeltazbl, face.subfacedeltazbr})
    values.fill(0);
  for (const View2<double> values : {face.subfacedeltazbk, face.subfacedelzbk}) values.fill(0);
  face.subfacehardzb.fill(nohardbottom);
}

void listhardbottoms(sedbathytype& sedbathy)
{
  sedbathy.numhardcells =
      listhard(sedbathy.idhardcell, [&](int j) { return sedbathy.cells(j).subcellhardzb; });
  foreachitem(sedbathy.numcellsint, [&](int j) {
    const View1<double> hardzb = sedbathy.cells(j).subcellhardzb;
    // A cell with a single sub-region free of rock gets nohardbottom: the lowest value decides.
    // Each inner cell needs at least one sub-region, since the minimum of an empty range can't be
    // read.
    sedbathy.cellhardzb(j) = atleast(*std::min_element(hardzb.begin(), hardzb.end()), nohardbottom);
  });
  // Whoever gives a face a hard bottom completes the record.
  if (sedbathy.iscomplete)
    sedbathy.numhardfaces =
        listhard(sedbathy.idhardface, [&](int k) { return sedbathy.faces(k).subfacehardzb; });
}

void checksedbathy(sedbathytype& sedbathy, const sedcontroltype& sedcontrol)
{
  // Must precede the listing, which passes over the faces as long as the record is incomplete.
  if (sedcontrol.updatebedelevation) completesedbathy(sedbathy);
  listhardbottoms(sedbathy);
  raisetohardbottom(sedbathy.subcellzb, sedbathy.subcellhardzb);
  foreachlisted(sedbathy.idhardface.view().part(1, sedbathy.numhardfaces), [&](int k) {
    const sedbathyfacetype face = sedbathy.faces(k);
    // While the flow's tables still lead, the sub-segments are taken from them afresh before they
    // are raised. Once the tables follow this record, that would overwrite the record's own bed.
    if (!sedbathy.hasmovedtables) {
      const bathymetryface& table = sedbathy.geom2d->bathygeom.bathfaces(k);
      computesedbathyfromgeomface(face, table);
      sedbathy.facezb(k) =
          computebathyfaceaveragebedelevation(table, sedbathy.geom2d->gridgeom.facelengthinv(k));
    }
    raisetohardbottom(face.subfacezb, face.subfacehardzb);
  });
  for (double& fraction : sedbathy.subcellfracwet)
    if (fraction < 0) fraction = 0;
}

void preprocesssedbathy(sedbathytype& sedbathy)
{
  // The wet means and slopes rest on the fractions computed next, so their flags have to fall
  // whenever the fractions change.
  forgetaverages(sedbathy);
  computesedbathyfracwet(sedbathy);
}

// Assigns only the base part of the record, so the flags return to false and everything else
// stays. A flag added to sedbathyflags is covered without a change here.
void forgetaverages(sedbathytype& sedbathy) { static_cast<sedbathyflags&>(sedbathy) = {}; }

// Reads the wet areas through the view of the flow's array, so it sees their present values. It
// lowers no flags; a caller other than preprocesssedbathy has to do that itself.
void computesedbathyfracwet(sedbathytype& sedbathy)
{
  foreachitem(sedbathy.numcellsint, [&](int j) { sharewetarea(sedbathy.cells(j), sedbathy.cellareawet(j)); });
}

void computesedbathyfracwetcell(const sedbathycelltype& sedbathycell, double careawet)
{
  sharewetarea(sedbathycell, careawet);
}

} // namespace surface::sedbathymodule
