// What every equation set keeps for its region, beside its own terms.
#pragma once

#include "LinearAlgebra/src/Matrices/Matrices.h"
#include "Solver/src/Equations/SolverCoeffNn.h"
#include "Solver/src/Operators/FaceGradient.h"
#include "Solver/src/Operators/FaceInterp.h"
#include "Solver/src/Setup/Geometry2d.h"
#include "Solver/src/Setup/HydraulicSetup.h"
#include "Solver/src/Setup/RatingCurveState.h"
#include "Solver/src/Setup/SolverControl.h"
#include "Solver/src/Setup/Water.h"
#include "Solver/src/Terrain/GridBathState.h"

#include <cstdint>

namespace surface {

struct gridprtgeomtype;
struct solverprtgridtype;

// The sub-records point at each other, so the record never moves.
struct coeffdatatype {
  coeffdatanntype coeffdatann;
  faceinterptype velfaceinterp;
  bathstatetype facebathstate;
  ratcstatetype rcstate;
  facegradtype facegrad;
  // Flow of an outlet for each ft3 in the cell inside, 1/s, by boundary cell; 0 where it doesn't depend on
  // that.
  Array1<double> outletrate;
  Array1<double> velocityhead; // before a given stage, by boundary cell, ft; 0 in diffusion waves

  // The region's geometry, and the engine's cells
  const gridgeomtype* gridgeom = nullptr;
  const bathstatetype* cellbathstate = nullptr;
  View1<const int> bdrycellfromface;
  View1<const int> facefrombdrycell;
  View1<const std::uint8_t> isnodebdry;

  coeffdatatype() = default;
  coeffdatatype(const coeffdatatype&) = delete;
  coeffdatatype& operator=(const coeffdatatype&) = delete;
};

} // namespace surface
