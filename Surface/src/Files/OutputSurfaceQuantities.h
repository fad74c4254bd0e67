// The quantities that a writer knows are the rows of a table: one pass over it looks them up, computes and
// converts those that are due, and writes them.
#pragma once

#include "Common/src/Factors.h"
#include "Surface/src/Files/OutputSurfaceWriters.h"

#include <limits>
#include <span>

namespace surface {

struct gridgeomtype;

namespace outputsurfacemodule {

// Where values come from. A writer gives the records that its quantities read.
struct source {
  solverregiontype* flow = nullptr;
  sedregiontype* sediment = nullptr;
  const subbasinbctype* subbasinbc = nullptr;
  const bctype* bc = nullptr; // from the pass
  int grain = 0;              // from the quantity's row
};

// What a value is multiplied by in each system of units.
struct conversion {
  double metric = 1;
  double customary = 1;
};
inline constexpr conversion asgiven, length{metresperfoot}, area{squaremetres}, flowrate{cubicmetres};

// What a row has a value for: every internal cell, every face of the mesh or the boundary, or the boundary.
enum class per { cell, face, boundary };

struct quantity {
  std::string_view name;
  per item;
  void (*fill)(const source& from, View1<double> values);
  conversion factors = asgiven;
  int grain = 0;                                          // its class, if it has one
  bool issummed = false;                                  // by a host's periods alone
  double limit = std::numeric_limits<double>::infinity(); // of the magnitude that is written
};

void writemaps(std::span<const quantity> table, outsurfacetype& outsurface, const gridgeomtype& mesh,
               const source& from);
void writeboundary(std::string_view procedure, std::span<const quantity> table, outbctype& outbc, double dt,
                   double timehrs, source from);

// Fills the values from the beginning of an array that may go on with boundary cells.
inline void copyfirst(View1<const double> all, View1<double> values)
{
  std::ranges::copy(all.part(1, values.size()), values.begin());
}

} // namespace outputsurfacemodule
} // namespace surface
