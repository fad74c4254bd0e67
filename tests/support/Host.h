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
  field(std::string_view name) : text(name) {}
  field(const char* name) : text(name) {}
  operator const char*() const { return text.field().data(); }

private:
  surface::Text<32> text;
};

inline constexpr int width = 32;

// Creates the subbasins, in place of all earlier ones.
inline void createbasin(const std::vector<std::string>& names)
{
  std::string block;
  for (const std::string& name : names) block.append(field(name), width);
  const int count = int(names.size());
  INITBASINFLOW(&count, block.data(), width);
}

// The outer faces that look in a direction.
inline std::vector<int> outerfaces(const meshes::hostarrays& mesh, double x, double y)
{
  std::vector<int> faces;
  for (int cell = mesh.numcellsint; cell < mesh.numcells; ++cell) {
    const int face = mesh.cellfaceorienval[2 * mesh.cellfaceorieninfo[2 * cell]];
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
    setmesh(std::forward<Mesh>(mesh));
    settables(std::forward<Tables>(tables));
  }

  // The entry points count from 1 in the host's arrays, so they get copies, or what the caller gives away.
  void setmesh(const meshes::hostarrays& mesh) { setmesh(meshes::hostarrays(mesh)); }
  void setmesh(meshes::hostarrays&& mesh)
  {
    numcells = mesh.numcells;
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
    const int rows = int(stages.size());
    define(INITBOUNDARYRATINGCURVE, boundary, list, &rows, stages.data(), flows.data());
  }

  void threads(int number) const { SETSUBBASINNUMBERTHREADS(name, &number, width); }
  void implicitfactor(double theta) const { SETSUBBASINIMPLICITFACTOR(name, &theta, width); }
  // A Courant limit below 0 switches it off.
  void control(double courant, double timestep, double tolerance = 1e-5, int iterations = 40) const
  {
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
    inflow.resize(numcells);
    SOLVESUBBASINFLOW(name, &numcells, inflow.data(), &hour, &seconds, width);
  }

  std::vector<double> volumes() const { return results(GETSUBBASINCELLVOLUME, numcells); }
  std::vector<double> levels() const { return results(GETSUBBASINCELLWATERLEVEL, numcells); }
  std::vector<double> wetareas() const { return results(GETSUBBASINCELLAREAWET, numcells); }
  std::vector<double> velocities() const { return results(GETSUBBASINCELLVELOCITY, numcells); }
  std::vector<double> facevelocities() const { return results(GETSUBBASINFACEVELOCITY, numfaces); }
  double outflow(field boundary) const { return result(GETBOUNDARYOUTFLOW, boundary); }
  double waterlevel(field boundary) const { return result(GETBOUNDARYSTAGE, boundary); }

  // What a getter leaves alone stays as it is here.
  static constexpr double untouched = -7;

  field name;
  int numcells = 0;
  int numfaces = 0;

private:
  template <class Entrypoint, class... Values>
  void define(Entrypoint entrypoint, const field& boundary, faces list, const Values*... values) const
  {
    const int count = int(list.size());
    const std::vector<double> fractions(count, 1.0 / count);
    entrypoint(name, boundary, &count, list.data(), fractions.data(), values..., width, width);
  }
  template <class Getter>
  std::vector<double> results(Getter getter, int count) const
  {
    std::vector<double> values(count, untouched);
    getter(name, values.data(), &count);
    return values;
  }
  template <class Getter>
  double result(Getter getter, const field& boundary) const
  {
    double value = untouched;
    getter(name, boundary, &value);
    return value;
  }
};

} // namespace host
