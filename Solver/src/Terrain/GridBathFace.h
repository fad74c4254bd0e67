// Elevation tables of faces: the cross-section below each water level.
#pragma once

#include "Solver/src/Terrain/GridBathymetryRows.h"

namespace surface {

// Columns: elevation; flow area; hydraulic radius, 0 where dry; Manning's n.
struct bathymetryface {
  int num = 0;    // rows, by rising elevation; a face without rows is a wall
  int npoint = 0; // upper row of the last lookup's interval: 1 at or below the first row, num above the last
  double length = 0; // of the face: the top width at the last row
  TableMemory memory;

  double& faceh(int i) { return faceh()(i); }
  double& facearea(int i) { return facearea()(i); }
  double& facehydrad(int i) { return facehydrad()(i); }
  double& facemanning(int i) { return facemanning()(i); }
  double faceh(int i) const { return faceh()(i); }
  double facearea(int i) const { return facearea()(i); }
  double facehydrad(int i) const { return facehydrad()(i); }
  double facemanning(int i) const { return facemanning()(i); }
  // Top width from row i to the next, which is how fast the area grows there. Between rows at one elevation
  // it is that of the interval above.
  double facewidth(int i) const
  {
    while (i < num && faceh(i + 1) == faceh(i)) ++i;
    return i < num ? (facearea(i + 1) - facearea(i)) / (faceh(i + 1) - faceh(i)) : length;
  }

  TableColumn<double> faceh() { return memory.column(0, num, rowsize); }
  TableColumn<double> facearea() { return memory.column(1, num, rowsize); }
  TableColumn<double> facehydrad() { return memory.column(2, num, rowsize); }
  TableColumn<double> facemanning() { return memory.column(3, num, rowsize); }
  TableColumn<const double> faceh() const { return memory.column(0, num, rowsize); }
  TableColumn<const double> facearea() const { return memory.column(1, num, rowsize); }
  TableColumn<const double> facehydrad() const { return memory.column(2, num, rowsize); }
  TableColumn<const double> facemanning() const { return memory.column(3, num, rowsize); }

  static constexpr int rowsize = 4;
  static constexpr int numbers(int rows) { return rowsize * rows; }
};

namespace gridbathface {

// All rows zero.
void allocatebathface(bathymetryface& bathyface, int num);
void deallocatebathface(bathymetryface& bathyface);
void rescalebathface(bathymetryface& bathyface, double lengthmultiplier);
void setbathfacemanningvalue(bathymetryface& bathyface, double facemanning);

// Flow area, hydraulic radius and Manning's n at a water level. Callers keep the last level asked (fh) beside
// the answer, and a level that stays costs one comparison. Above the table the face is a wall-sided channel
// of its length flength.
inline void updatebathface(bathymetryface& bathyface, double wsel, double flength, double& fh, double& farea,
                           double& fhydrad, double& fmanning);
// The answers within the interval that the last lookup found.
inline void bathfaceget(const bathymetryface& bathyface, double wsel, double& farea, double& fhydrad,
                        double& fmanning);
// Top width within the interval that the last lookup found.
double bathfacegetwidth(const bathymetryface& bathyface, double wsel);

// Flow area alone, without a trace in the table.
double computebathfacearea(const bathymetryface& bathyface, double wsel, double flength);
// Flow area at a level within interval np.
double interpbathfacearea(const bathymetryface& bathyface, int np, double wsel);
// The level at a flow area, without a trace in the table.
inline double computebathfacelevel(const bathymetryface& bathyface, double area)
{
  const int num = bathyface.num, j = findinterval(bathyface.facearea(), num, area, bathyface.npoint);
  if (j <= 1) return bathyface.faceh(1);
  if (j > num) return bathyface.faceh(num) + (area - bathyface.facearea(num)) / bathyface.length;
  return interpolate(bathyface.faceh(), j, intervalshare(bathyface.facearea(), j, area));
}

inline void bathfaceget(const bathymetryface& bathyface, double wsel, double& farea, double& fhydrad,
                        double& fmanning)
{
  const int j = bathyface.npoint;
  const double share = intervalshare(bathyface.faceh(), j, wsel);
  farea = interpolate(bathyface.facearea(), j, share);
  fhydrad = interpolate(bathyface.facehydrad(), j, share);
  fmanning = interpolate(bathyface.facemanning(), j, share);
}

inline void updatebathface(bathymetryface& bathyface, double wsel, double flength, double& fh, double& farea,
                           double& fhydrad, double& fmanning)
{
  if (wsel == fh) return;
  fh = wsel;
  const bathymetryface& table = bathyface;
  const int num = table.num;
  if (num == 0) {
    farea = fhydrad = fmanning = 0;
    return;
  }
  const int j = findinterval(table.faceh(), num, wsel, table.npoint);
  if (j == 0) return;
  keepinterval(bathyface.npoint, j, num);
  if (j > 1 && j <= num) return bathfaceget(table, wsel, farea, fhydrad, fmanning);
  const int end = bathyface.npoint;
  farea = table.facearea(end);
  fhydrad = table.facehydrad(end);
  fmanning = table.facemanning(end);
  if (j > num) {
    const double rise = wsel - table.faceh(num);
    const double top = farea;
    farea += flength * rise;
    fhydrad = fhydrad > 0 ? fhydrad * farea / top : rise;
  }
}

} // namespace gridbathface
} // namespace surface
