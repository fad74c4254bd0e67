// The bed's shape in a restart file: elevations and counts. All else follows from the mesh.
#include "Common/src/Records.h"
#include "Sediment/src/Setup/SedMessenger.h"
#include "Sediment/src/Terrain/SedBathyTables.h"
#include "Solver/src/Setup/Geometry2d.h"

namespace surface::sedbathymodule {

namespace {

// What to say when a record is wrong, and of which cell or face, if any.
struct fault {
  // The reader puts this after the name of the routine. The writer takes a fault too, but does not
  // use it, as it has one message for every failure.
  std::string_view text;
  // Cells and faces count from 1, so 0 is free to mean that the fault belongs to neither.
  int item = 0;
};

// Has the same members as reader, so that walkrecords can take either one. The order of the
// records is then written down once and cannot differ between the two ways.
struct writer {
  int unit;

  static void expect(bool done)
  {
    if (!done) sedmessengermodule::errorsedmsggen("RESTARTSedBathy: Problem writing restart file");
  }
  // T comes from the argument, so the casts in walkrecords pick the type of a record for both
  // ways. To change a cast is to change the file's format.
  template <class T>
  void count(T value, fault) const
  {
    expect(records::writenumber<T>(unit, value));
  }
  template <class View>
  void values(View numbers, double, fault) const
  {
    expect(records::writevalues(unit, numbers));
  }
  // The tables are the source here, so there is nothing to put back.
  void celltable(int, View1<const double>) const {}
  void facetable(int, View1<const double>) const {}
};

struct reader {
  int unit;
  sedbathytype& sedbathy;

  static void expect(bool done, fault error)
  {
    if (done) return;
    const std::string text = "RESTARTSedBathy: " + std::string(error.text);
    if (error.item == 0) sedmessengermodule::errorsedmsggen(text);
    // The message counts cells and faces from 0: item 1 is told as 0.
    sedmessengermodule::errorsedmsgint4(text, error.item - 1);
  }
  // The value comes by copy, so a number from the file can only be compared with the mesh's own
  // and never replaces it. A file from another mesh stops at the first count that differs.
  template <class T>
  void count(T value, fault error) const
  {
    expect(records::expectnumber<T>(unit, value), error);
  }
  template <class View>
  void values(View numbers, double bound, fault error) const
  {
    expect(records::readvalues(unit, numbers, -bound, bound), error);
  }
  void celltable(int j, View1<const double> elevations) const
  {
    // This also puts the rows in order, renews the volumes and marks the cell's faces as stale,
    // all before the first face record is read.
    replacecellelevations(sedbathy, j, elevations);
  }
  void facetable(int k, View1<const double> elevations) const
  {
    // The flag is only ever raised here. A face whose own elevations are unchanged may be stale
    // already because of a cell beside it, and must stay so.
    if (replacecolumn(sedbathy.geom2d->bathygeom.bathfaces(k).faceh(), elevations))
      sedbathy.isfacestale(k) = true;
  }
};

// A column of a table as one record, which leaves its values in the buffer.
template <class File>
View1<double> walkcolumn(const File& file, TableColumn<const double> column, Array1<double>& buffer,
                         fault error)
{
  // The buffer only grows, so it may be longer than this column; the part below cuts it to the
  // column's rows.
  if (buffer.size() < column.size()) buffer.allocate(column.size());
  const View1<double> elevations = buffer.view().part(1, column.size());
  replacecolumn(elevations, column);
  file.values(elevations, highestelevation, error);
  return elevations;
}

// All records in their order, for writing and for reading.
template <class File>
void walkrecords(sedbathytype& sedbathy, const File& file)
{
  completesedbathy(sedbathy);
  const bathymetry& bathy = sedbathy.geom2d->bathygeom;
  Array1<double> buffer;
  file.count(std::int16_t(sedbathy.numgrains), {"Invalid number of grain classes"});
  file.count(sedbathy.numcellsint, {"Invalid number of grain cells"});
  for (int j = 1; j <= sedbathy.numcellsint; ++j) {
    // A cell is a set of views of the arrays in sedbathy. Reading into this constant copy
    // therefore fills the arrays themselves.
    const sedbathycelltype cell = sedbathy.cells(j);
    const fault badvalue = {"Invalid bed elevations at cell: ", j};
    file.count(j, {"Invalid cell ID at cell: ", j});
    file.count(std::int8_t(cell.numsubregions), {"Invalid number of sediment subregions at cell: ", j});
    file.values(cell.subcellzb, highestelevation, badvalue);
    file.values(cell.subcelldelzbk, highestelevation, badvalue);
    file.values(cell.subcellhardzb, largestnumber, badvalue);
    // A view of one entry, so that a single mean is written and read in place like any other
    // array.
    file.values(sedbathy.cellzb.view().part(j, j), highestelevation, badvalue);
    file.count(bathy.bathcells(j).num, {"Invalid number of hydraulic subregions at cell: ", j});
    file.celltable(j, walkcolumn(file, bathy.bathcells(j).cellh(), buffer, badvalue));
  }
  file.count(sedbathy.numfaces, {"Invalid number of faces "});
  for (int k = 1; k <= sedbathy.numfaces; ++k) {
    const sedbathyfacetype face = sedbathy.faces(k);
    const fault badvalue = {"Invalid bed elevations at face: ", k};
    file.count(k, {"Invalid face ID at face: ", k});
    file.count(face.numsubregions, {"Invalid number of sediment subsegments at faces: ", k});
    file.values(face.subfacezb, highestelevation, badvalue);
    file.values(face.subfacedelzbk, highestelevation, badvalue);
    file.values(face.subfacehardzb, largestnumber, badvalue);
    file.count(bathy.bathfaces(k).num, {"Invalid number of hydraulic subsegments at faces: ", k});
    file.facetable(k, walkcolumn(file, bathy.bathfaces(k).faceh(), buffer, badvalue));
  }
}

} // namespace

void writesedbathy(sedbathytype& sedbathy, int fid)
{
  walkrecords(sedbathy, writer{fid});
  // Writes may wait in a buffer, and a failure can then show only when it is emptied.
  writer::expect(flushunit(fid) == 0);
}

void restartsedbathy(sedbathytype& sedbathy, int fid)
{
  walkrecords(sedbathy, reader{fid, sedbathy});
  bathymetry& bathy = sedbathy.geom2d->bathygeom;
  // Each stale face is rebuilt once, after all records are in. A face between two changed cells
  // would otherwise be done twice.
  foreachstaleface(sedbathy, [&](int k) { finishfacetable(bathy, sedbathy, k); });
  announcetablechange(bathy, sedbathy);

  // The restored bed is also the new start. The tables are copied below only after the faces are
  // finished, because that can still raise elevations that were just read.
  sedbathy.subcellzbstart = sedbathy.subcellzb;
  sedbathy.subfacezbstart = sedbathy.subfacezb;
  for (int j = 1; j <= sedbathy.numcellsint; ++j)
    replacecolumn(sedbathy.bathstartcells(j).cellh(), bathy.bathcells(j).cellh());
  for (int k = 1; k <= sedbathy.numfaces; ++k)
    replacecolumn(sedbathy.bathstartfaces(k).faceh(), bathy.bathfaces(k).faceh());
  // The file holds the elevations of the hard bottoms but no lists of them, so these are made
  // anew.
  listhardbottoms(sedbathy);
  forgetaverages(sedbathy);
}

} // namespace surface::sedbathymodule
