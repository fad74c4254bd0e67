// Small elevation tables for tests, as a host describes them: rows count from 0.
#pragma once

#include "Solver/src/Mesh/BdryGeometry.h"
#include "Solver/src/Terrain/GridBathymetry.h"
#include "tests/support/Meshes.h"

#include <algorithm>
#include <array>
#include <string_view>
#include <vector>

namespace tables {

using cellrow = std::array<double, 2>; // elevation, volume
using facerow = std::array<double, 4>; // elevation, flow area, wetted perimeter, Manning's n

// The arrays in the order in which the host hands them over; an info pair holds first row and number of rows.
struct hostarrays {
  std::vector<int> cellvolelevinfo;
  std::vector<double> cellvolelevval;
  std::vector<int> faceareaelevinfo;
  std::vector<double> faceareaelevval;

  int numcellbathy() const { return int(cellvolelevval.size() / 2); }
  int numfacebathy() const { return int(faceareaelevval.size() / 4); }

  void addcell(const std::vector<cellrow>& rows)
  {
    cellvolelevinfo.insert(cellvolelevinfo.end(), {numcellbathy(), int(rows.size())});
    for (const cellrow& row : rows) cellvolelevval.insert(cellvolelevval.end(), row.begin(), row.end());
  }
  // Anew: the same rows above the bed of each internal cell, and none for the cells behind them.
  void setcells(const std::vector<double>& beds, const std::vector<cellrow>& rows)
  {
    const std::size_t size = cellvolelevinfo.size();
    cellvolelevinfo.clear();
    cellvolelevval.clear();
    for (const double bed : beds) {
      std::vector<cellrow> raised = rows;
      for (cellrow& row : raised) row[0] += bed;
      addcell(raised);
    }
    while (cellvolelevinfo.size() < size) addcell({});
  }
  void addface(const std::vector<facerow>& rows)
  {
    faceareaelevinfo.insert(faceareaelevinfo.end(), {numfacebathy(), int(rows.size())});
    for (const facerow& row : rows) faceareaelevval.insert(faceareaelevval.end(), row.begin(), row.end());
  }
};

// Flat beds between vertical walls: one bed level for each internal cell. A face stands on the higher of the
// beds beside it, and is so wide that its hydraulic radius is the depth. Boundary cells have no tables.
inline hostarrays flat(const meshes::hostarrays& mesh, const std::vector<double>& beds, double manning = 0.03)
{
  constexpr double height = 10;
  hostarrays result;
  std::vector<double> inverts(mesh.numfaces, -1e30);
  for (int cell = 0; cell < mesh.numcells; ++cell) {
    if (cell >= mesh.numcellsint) {
      result.addcell({});
      continue;
    }
    const double bed = beds[cell];
    result.addcell({{bed, 0}, {bed + height, height * mesh.cellbatha[cell]}});
    const int first = mesh.cellfaceorieninfo[2 * cell], num = mesh.cellfaceorieninfo[2 * cell + 1];
    for (int k = first; k < first + num; ++k) {
      double& invert = inverts[mesh.cellfaceorienval[2 * k]];
      invert = std::max(invert, bed);
    }
  }
  for (int face = 0; face < mesh.numfaces; ++face) {
    const double invert = inverts[face], length = mesh.facelength[face];
    result.addface({{invert, 0, 0, manning}, {invert + height, height * length, length, manning}});
  }
  return result;
}

// One row of rectangles, in which the ground falls evenly to the east: this far within each cell.
inline hostarrays slope(const meshes::hostarrays& mesh, double top, double fall)
{
  std::vector<double> beds;
  for (int j = 1; j <= mesh.numcellsint; ++j) beds.push_back(top - fall * j);
  hostarrays result = flat(mesh, beds);
  std::vector<cellrow> wedge;
  const double area = mesh.cellbatha[0];
  for (double height = 0; height < 1.01; height += 0.05)
    wedge.push_back({height * fall, area * fall * height * height / 2});
  wedge.push_back({fall + 10, area * (fall / 2 + 10)});
  result.setcells(beds, wedge);
  const int western = mesh.cellfaceorienval[2 * 3];
  for (const int row : {0, 4}) result.faceareaelevval[8 * western + row] += fall;
  return result;
}

// Flat faces around cells whose area grows to the whole over this height: rain finds dry ground in them.
inline hostarrays hollow(const meshes::hostarrays& mesh, const std::vector<double>& beds, double relief,
                         double manning = 0.03)
{
  hostarrays result = flat(mesh, beds, manning);
  result.cellvolelevinfo.clear();
  result.cellvolelevval.clear();
  for (int cell = 0; cell < mesh.numcellsint; ++cell) {
    const double bed = beds[cell], rise = relief * mesh.cellbatha[cell];
    result.addcell(
        {{bed, 0}, {bed + relief / 2, rise / 8}, {bed + relief, rise / 2}, {bed + 10 * relief, 9.5 * rise}});
  }
  for (int cell = mesh.numcellsint; cell < mesh.numcells; ++cell) result.addcell({});
  return result;
}

// Takes the tables in as the entry point does: rows count from 1, and Manning's n is for feet.
inline bool build(surface::bathymetry& bathy, const surface::gridgeomtype& gridgeom,
                  const surface::bdrygeomtype& bdrygeom, hostarrays arrays,
                  std::string_view subbasinname = "Elm Creek")
{
  for (std::vector<int>* info : {&arrays.cellvolelevinfo, &arrays.faceareaelevinfo})
    for (std::size_t i = 0; i < info->size(); i += 2) ++(*info)[i];
  for (std::size_t i = 3; i < arrays.faceareaelevval.size(); i += 4)
    arrays.faceareaelevval[i] *= 0.672984384975506;
  using surface::View2;
  return surface::gridbathymetry::initbathymetry(
      bathy, gridgeom, bdrygeom,
      View2<const int>(arrays.cellvolelevinfo.data(), 2, int(arrays.cellvolelevinfo.size() / 2)),
      View2<const double>(arrays.cellvolelevval.data(), 2, arrays.numcellbathy()),
      View2<const int>(arrays.faceareaelevinfo.data(), 2, int(arrays.faceareaelevinfo.size() / 2)),
      View2<const double>(arrays.faceareaelevval.data(), 4, arrays.numfacebathy()), subbasinname);
}

} // namespace tables
