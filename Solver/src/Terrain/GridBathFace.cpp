/*
 * Builds, scales and reads the cross-section tables of faces. The width comes from the interval
 * that the last lookup stored in npoint, so that lookup has to come first, while the area
 * functions don't depend on it for their result or take the interval as an argument.
 */
#include "Solver/src/Terrain/GridBathFace.h"

namespace surface::gridbathface {

void allocatebathface(bathymetryface& bathyface, int num)
{
  bathyface.num = std::max(num, 0);
  bathyface.npoint = 1;
  bathyface.length = 0;
  bathyface.memory = TableMemory(bathymetryface::numbers(bathyface.num));
}

void deallocatebathface(bathymetryface& bathyface) { bathyface = {}; }

// Manning's n keeps its value, as only lengths and areas are scaled.
void rescalebathface(bathymetryface& bathyface, double lengthmultiplier)
{
  const double square = lengthmultiplier * lengthmultiplier;
  for (int i = 1; i <= bathyface.num; ++i) {
    bathyface.faceh(i) *= lengthmultiplier;
    bathyface.facearea(i) *= square;
    bathyface.facehydrad(i) *= lengthmultiplier;
  }
  bathyface.length *= lengthmultiplier;
}

void setbathfacemanningvalue(bathymetryface& bathyface, double facemanning)
{
  for (int i = 1; i <= bathyface.num; ++i) bathyface.facemanning(i) = facemanning;
}

double bathfacegetwidth(const bathymetryface& bathyface, double wsel)
{
  const int j = bathyface.npoint;
  const int num = bathyface.num;
  if (num == 0) return 0;
  // At or below the first row there is no lower row to interpolate from.
  if (j == 1) return bathyface.facewidth(1);
  if (wsel >= bathyface.faceh(num)) return bathyface.facewidth(num);
  // A bed that has risen since the lookup may have left the interval no height.
  if (bathyface.faceh(j) == bathyface.faceh(j - 1)) return bathyface.facewidth(j);
  const auto widths = [&](int i) { return bathyface.facewidth(i); };
  // Interpolating the widths of the two rows avoids a jump at each row: between widths 4 and 10,
  // halfway up gives 7.
  return interpolate(widths, j, intervalshare(bathyface.faceh(), j, wsel));
}

double computebathfacearea(const bathymetryface& bathyface, double wsel, double flength)
{
  const int num = bathyface.num;
  const int j = num > 0 ? findinterval(bathyface.faceh(), num, wsel, bathyface.npoint) : 0;
  if (j == 0) return 0;
  if (j == 1) return bathyface.facearea(1);
  // Above the table the area grows by flength per unit of height: area 50 at the last row, flength
  // 20 and 2 more of height give 90.
  if (j > num) return bathyface.facearea(num) + flength * (wsel - bathyface.faceh(num));
  return interpbathfacearea(bathyface, j, wsel);
}

double interpbathfacearea(const bathymetryface& bathyface, int np, double wsel)
{
  return interpolate(bathyface.facearea(), np, intervalshare(bathyface.faceh(), np, wsel));
}

} // namespace surface::gridbathface
