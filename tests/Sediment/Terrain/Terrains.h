// Sediment regions over given elevation tables, and bed change by hand.
#pragma once

#include "Sediment/src/Terrain/SedBathyChange.h"
#include "tests/support/Sediment.h"

#include <gtest/gtest.h>

#include <numeric>

namespace terrains {

using namespace surface;
using cellrows = std::vector<tables::cellrow>;
using facerows = std::vector<tables::facerow>;

// A cell of 10 ft2 whose wet area grows by steps, (2, 4, 8, 10); its mean bed is 1.6. And a face of 5 ft.
inline const cellrows stepped = {{0, 0}, {1, 2}, {2, 6}, {3, 14}};
inline const facerows notch = {{0, 0, 0, 0.03}, {1, 2, 4, 0.03}, {2, 6, 6, 0.03}};

// cell(j) and face(k) answer the rows; numbers count from 1.
template <class Cell, class Face>
std::unique_ptr<solverregiontype> flowover(const meshes::hostarrays& mesh, const Cell& cell, const Face& face,
                                           bool split = false, double theta = 1)
{
  tables::hostarrays rows;
  for (int j = 1; j <= mesh.numcells; ++j) rows.addcell(j <= mesh.numcellsint ? cell(j) : cellrows());
  for (int k = 1; k <= mesh.numfaces; ++k) rows.addface(face(k));
  auto flow = std::make_unique<solverregiontype>();
  regions::build(*flow, mesh, rows, theta, 1e-8);
  if (split) {
    gridbathymetry::preprocessbathcellsnp(flow->geom2d.bathygeom);
    solverregion2d::initregionsolver(*flow, 1);
    regions::start(*flow, flow->geom2d.bathygeom.cellz);
  }
  return flow;
}

// Cells of 2 by 5 ft side by side. The faces along the row are walls; face 2 lies between the first two
// cells.
inline std::unique_ptr<sediment::basin> row(const std::vector<cellrows>& cells,
                                            const sediment::options& given = {},
                                            const facerows& across = notch, bool split = false)
{
  const meshes::hostarrays mesh = meshes::rectangle(int(cells.size()), 1, 2, 5);
  const auto face = [&](int k) { return mesh.facelength[k - 1] > 3 ? across : facerows(); };
  return sediment::build(flowover(
                             mesh, [&](int j) { return cells[j - 1]; }, face, split),
                         given);
}

inline Array1<int> upto(int count)
{
  Array1<int> numbers(count);
  std::iota(numbers.begin(), numbers.end(), 1);
  return numbers;
}

// The step begins from the present bed.
inline void beginstep(sediment::basin& basin)
{
  basin.setup.subcellzbini = basin.bathy.subcellzb;
  sedbathymodule::preprocesssedbathy(basin.bathy);
}

// A sub-region rises by this much on average, all of it under water.
inline void deposit(sediment::basin& basin, int j, int i, double change)
{
  const sedbathycelltype cell = basin.bathy.cells(j);
  cell.subcelldeltazb(i) = change;
  cell.subcelldeltazbwet(i) = sedbathymodule::wetbedchange(change, 0, cell.subcellfracwet(i));
}

inline void push(sediment::basin& basin, View1<const int> cells, View1<const int> faces)
{
  solverenginetype& flow = basin.flow->solver;
  sedbathymodule::udatehydrobathy(basin.flow->geom2d.bathygeom, basin.bathy, flow.cellbathstate.cellhstate,
                                  flow.cellh, cells, faces);
}

// The step's change goes to all cells and faces, and into the flow's tables.
inline void movebed(sediment::basin& basin)
{
  const Array1<int> cells = upto(basin.bathy.numcellsint), faces = upto(basin.bathy.numfaces);
  sedbathymodule::udpatesedbathysubcellbedelevation(basin.bathy, basin.setup, cells);
  sedbathymodule::updatesedbathyfacesinterp(basin.bathy, faces);
  push(basin, cells, faces);
}

inline void expectvalues(TableColumn<const double> values, const std::vector<double>& expected,
                         double tolerance = 1e-6)
{
  ASSERT_EQ(values.size(), int(expected.size()));
  for (int i = 1; i <= values.size(); ++i)
    EXPECT_NEAR(values(i), expected[i - 1], tolerance) << "entry " << i;
}

} // namespace terrains
