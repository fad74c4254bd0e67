// Drives the entry points as a host does: names in fields, every value by address.
#pragma once

#include "Common/src/Text.h"
#include "Surface/src/EntryPoints/EntryPoints.h"
#include "tests/support/Meshes.h"
#include "tests/support/Tables.h"

#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace host {

// A name as the entry points take it.
class field {
public:
  // Both constructors are needed for literals: going through string_view first would take two
  // user-defined conversions, and the language allows only one implicitly.
  field(std::string_view name) : text(name) {}
  field(const char* name) : text(name) {}
  operator const char*() const { return text.field().data(); }

private:
  surface::Text<32> text;
};

// Set-up and solve calls that take names expect this length by value behind the other arguments,
// once for each name argument; the getters take none. It must agree with the size of Text in
// field.
inline constexpr int width = 32;

// Creates the subbasins, in place of all earlier ones.
inline void createbasin(const std::vector<std::string>& names, bool withsediment = false)
{
  // The names stand back to back without separators, 32 characters each, so two names make a block
  // of 64. Appending by count keeps every name at its full width.
  std::string block;
  for (const std::string& name : names) block.append(field(name), width);
  const int count = int(names.size());
  INITBASINFLOW(&count, block.data(), width);
  if (withsediment) INITBASINSEDIMENT(&count, block.data(), width);
}

// Classes of quartz between these limits in mm, with the usual dry weights.
inline void defineclasses(std::vector<double> limits)
{
  // The entry point takes feet, and a foot has 304.8 mm, so a limit of 2 mm becomes about 0.00656.
  // The list is a copy, which leaves the caller's limits in mm.
  for (double& limit : limits) limit /= 304.8;
  const int count = int(limits.size());
  const double usual = 0;
  SETSEDIMENTPROPERTIES(&count, limits.data(), &usual, &usual, &usual, &usual);
}

// The outer faces that look in a direction.
inline std::vector<int> outerfaces(const meshes::hostarrays& mesh, double x, double y)
{
  std::vector<int> faces;
  for (int cell = mesh.numcellsint; cell < mesh.numcells; ++cell) {
    // A boundary cell has one face. The info pair gives the place of its first entry, and the
    // entries are pairs of face and orientation, hence the two factors of 2.
    const int face = mesh.cellfaceorienval[2 * mesh.cellfaceorieninfo[2 * cell]];
    // Normals of outer faces point out of the mesh. With a direction of length 1, the limit of
    // 0.99 admits about 8 degrees to either side. In meshes::rectangle(2, 1), direction (1, 0)
    // finds face 5 alone.
    if (mesh.facenormal[2 * face] * x + mesh.facenormal[2 * face + 1] * y > 0.99) faces.push_back(face);
  }
  return faces;
}

// Stands for one subbasin, with everything counted from 0. Set-up calls come first, then start, then the
// periods.
class Subbasin {
public:
  template <class Mesh, class Tables>
  Subbasin(std::string_view name, Mesh&& mesh, Tables&& tables) : name(name)
  {
    // The mesh has to come first, because settables passes on the counts that setmesh stores.
    // Forwarding picks the copying overload for arrays the caller keeps and the other one for
    // arrays it gives away.
    setmesh(std::forward<Mesh>(mesh));
    settables(std::forward<Tables>(tables));
  }

  // The entry points count from 1 in the host's arrays, so they get copies, or what the caller gives away.
  void setmesh(const meshes::hostarrays& mesh) { setmesh(meshes::hostarrays(mesh)); }
  void setmesh(meshes::hostarrays&& mesh)
  {
    numcells = mesh.numcells;
    numcellsint = mesh.numcellsint;
    numfaces = mesh.numfaces;
    INITSUBBASINGEOMETRY(name, &mesh.numcells, &mesh.numcellsint, &mesh.numcellfaces, &mesh.maxnodespercell,
                         mesh.cellcoord.data(), mesh.cellbatha.data(), mesh.cellfaceorieninfo.data(),
                         mesh.cellfaceorienval.data(), mesh.cellnodeidx.data(), &mesh.numnodes,
                         &mesh.numnodecells, mesh.nodecoord.data(), mesh.nodecellinfo.data(),
                         mesh.nodecellval.data(), mesh.nodefaceorieninfo.data(), mesh.nodefaceorienval.data(),
                         &mesh.numfaces, mesh.facenormal.data(), mesh.facelength.data(),
                         mesh.facenodeidx.data(), width);
  }
  void settables(const tables::hostarrays& tables) const { settables(tables::hostarrays(tables)); }
  void settables(tables::hostarrays&& tables) const
  {
    const int cellrows = tables.numcellbathy(), facerows = tables.numfacebathy();
    INITSUBBASINBATHYMETRY(name, &numcells, &cellrows, &numfaces, &facerows, tables.cellvolelevinfo.data(),
                           tables.cellvolelevval.data(), tables.faceareaelevinfo.data(),
                           tables.faceareaelevval.data(), width);
  }

  using faces = std::vector<int>;
  void normaldepth(field boundary, const faces& list, double slope) const
  {
    define(INITBOUNDARYNORMALDEPTH, boundary, list, &slope);
  }
  void stage(field boundary, const faces& list, double slope) const
  {
    define(INITBOUNDARYSTAGE, boundary, list, &slope);
  }
  void flow(field boundary, const faces& list, double slope) const
  {
    define(INITBOUNDARYFLOW, boundary, list, &slope);
  }
  void ratingcurve(field boundary, const faces& list, const std::vector<double>& stages,
                   const std::vector<double>& flows) const
  {
    // The number of rows comes from the stages alone, so there must be at least as many flows.
    const int rows = int(stages.size());
    define(INITBOUNDARYRATINGCURVE, boundary, list, &rows, stages.data(), flows.data());
  }

  void loadboundary(field boundary, const faces& list) const
  {
    define(INITBOUNDARYTOTALLOAD, boundary, list);
  }

  // One mixture for all cells.
  void fractions(const std::vector<double>& shares) const
  {
    // The shares of one cell stand together: 0.3 and 0.7 for two cells become 0.3, 0.7, 0.3, 0.7.
    std::vector<double> all;
    for (int cell = 0; cell < numcellsint; ++cell) all.insert(all.end(), shares.begin(), shares.end());
    const int classes = int(shares.size());
    SETGRAINSIZEFRACTIONS(name, &numcellsint, &classes, all.data(), width);
  }
  void formula(field method) const { SETTRANSPORTPOTENTIALMETHOD(name, method, width, width); }
  // lb/ft2 and lb/(ft2 h); mass erosion sets in at twice the threshold, with twice the rate.
  void cohesive(field method, double threshold, double rate) const
  {
    // The temporary arrays last until the end of this statement, so their addresses hold for the
    // call and no longer.
    SETCOHESIVETRANSPORTMETHOD(name, method, &numcellsint, everywhere(threshold).data(),
                               everywhere(rate).data(), everywhere(2 * threshold).data(),
                               everywhere(2 * rate).data(), width, width);
  }
  void parameters(double kss, double adaptation, double manningfactor = 1, double loadfactor = 1) const
  {
    SETSEDIMENTTRANSPORTPARAMETERS(name, everywhere(kss).data(), &numcellsint, &manningfactor, &loadfactor,
                                   &adaptation, width);
  }
  // In place of start: choose() sets the sediment up.
  template <class Choices>
  void startwithsediment(const Choices& choose) const
  {
    // The order matters: choose() needs the flow and sediment records of the subbasin, the check
    // has to see its choices, and the flow state comes last.
    INITSUBBASINFLOW(name, width);
    INITSUBBASINSEDIMENT(name, width);
    choose();
    CHECKSEDIMENTSETUP(name, width);
    INITSUBBASINFLOWSTATE(name, width);
  }

  void threads(int number) const { SETSUBBASINNUMBERTHREADS(name, &number, width); }
  void implicitfactor(double theta) const { SETSUBBASINIMPLICITFACTOR(name, &theta, width); }
  // A Courant limit below 0 switches it off.
  void control(double courant, double timestep, double tolerance = 1e-5, int iterations = 40) const
  {
    // One tolerance serves for both tolerance arguments.
    SETSUBBASINCONTROLPARAMETERS(name, &courant, &timestep, &tolerance, &tolerance, &iterations, width);
  }
  // Every cell is dry afterwards.
  void start() const
  {
    INITSUBBASINFLOW(name, width);
    INITSUBBASINFLOWSTATE(name, width);
  }
  void warmup(double minutes, double fraction) const { INITSUBBASINWARMUP(name, &minutes, &fraction, width); }

  void setflow(field boundary, double value) const
  {
    SETBOUNDARYVALUEFLOW(name, boundary, &value, width, width);
  }
  void setstage(field boundary, double value) const
  {
    SETBOUNDARYVALUESTAGE(name, boundary, &value, width, width);
  }
  // One period with these inflows of the first cells, ft3/s; the others have none.
  void solve(double hour, double seconds, std::vector<double> inflow = {}) const
  {
    // Missing inflows become 0 and surplus ones are cut off. With {5} and 12 cells, the first cell
    // gets 5 and the other eleven get 0. The count includes the boundary cells, unlike that in
    // solvesediment.
    inflow.resize(numcells);
    SOLVESUBBASINFLOW(name, &numcells, inflow.data(), &hour, &seconds, width);
  }

  // One period with sediment, under rain that all runs off, ft/s; the inflows must hold its water.
  void solvesediment(double hour, double seconds, std::vector<double> inflow = {}, double rain = 0) const
  {
    inflow.resize(numcellsint);
    const std::vector<double> rates = everywhere(rain);
    // The same rates go in twice, as the rain and as the part of it that runs off.
    SOLVESUBBASINFLOWSEDIMENT(name, &numcellsint, inflow.data(), rates.data(), rates.data(), &hour, &seconds,
                              width);
  }
  std::vector<double> everywhere(double value) const { return std::vector<double>(numcellsint, value); }

  // Flow results for cells cover the boundary cells too, while the sediment results below stop at
  // the internal cells.
  std::vector<double> volumes() const { return results(GETSUBBASINCELLVOLUME, numcells); }
  std::vector<double> levels() const { return results(GETSUBBASINCELLWATERLEVEL, numcells); }
  std::vector<double> wetareas() const { return results(GETSUBBASINCELLAREAWET, numcells); }
  std::vector<double> velocities() const { return results(GETSUBBASINCELLVELOCITY, numcells); }
  std::vector<double> facevelocities() const { return results(GETSUBBASINFACEVELOCITY, numfaces); }
  double outflow(field boundary) const { return result(GETBOUNDARYOUTFLOW, boundary); }
  double waterlevel(field boundary) const { return result(GETBOUNDARYSTAGE, boundary); }
  // Of all classes, or of one.
  std::vector<double> concentrations() const
  {
    return results(GETSUBBASINCELLTOTALCONCENTRATION, numcellsint);
  }
  std::vector<double> concentrations(int grain) const
  {
    return results(GETSUBBASINCELLTOTALCONCENTRATIONGRAIN, numcellsint, &grain);
  }
  std::vector<double> bedchanges() const { return results(GETSUBBASINCELLBEDCHANGE, numcellsint); }
  std::vector<double> bedchanges(int grain) const
  {
    return results(GETSUBBASINCELLBEDCHANGEGRAIN, numcellsint, &grain);
  }
  std::vector<double> activefractions(int grain) const
  {
    return results(GETSUBBASINCELLACTIVEFRACTION, numcellsint, &grain);
  }
  double load(field boundary) const { return result(GETBOUNDARYTOTALLOAD, boundary); }
  double load(field boundary, int grain) const { return result(GETBOUNDARYTOTALLOADGRAIN, boundary, &grain); }
  double concentration(field boundary) const { return result(GETBOUNDARYTOTALCONCENTRATION, boundary); }

  // What a getter leaves alone stays as it is here.
  static constexpr double untouched = -7;

  field name;
  // Set by setmesh and 0 before it; later calls size their arrays by these counts and pass their
  // addresses.
  int numcells = 0;
  int numcellsint = 0;
  int numfaces = 0;

private:
  template <class Entrypoint, class... Values>
  void define(Entrypoint entrypoint, const field& boundary, faces list, const Values*... values) const
  {
    // The list is a copy because the entry points may renumber it in place. Each face gets an
    // equal share of the boundary, so four faces get 0.25 each. The values of the particular
    // boundary kind go between the shares and the two name lengths.
    const int count = int(list.size());
    const std::vector<double> fractions(count, 1.0 / count);
    entrypoint(name, boundary, &count, list.data(), fractions.data(), values..., width, width);
  }
  std::vector<double> results(auto getter, int count, const auto*... grain) const
  {
    // Filling the array beforehand shows which entries a getter skipped: they still hold -7. The
    // optional grain follows the count by address, and without one the getter is called with three
    // arguments.
    std::vector<double> values(count, untouched);
    getter(name, values.data(), &count, grain...);
    return values;
  }
  double result(auto getter, const field& boundary, const auto*... grain) const
  {
    // A boundary that the getter doesn't answer for gives -7 rather than a chance value.
    double value = untouched;
    getter(name, boundary, &value, grain...);
    return value;
  }
};

} // namespace host
