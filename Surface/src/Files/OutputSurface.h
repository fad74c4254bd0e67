// What a caller wants written of each subbasin, and how often. The order of calls: create the sets, then
// their boundaries, add variables and step logs, and call writeoutsurface after every step, or after
// several with all their seconds.
#pragma once

#include "Common/src/Arrays.h"
#include "Common/src/Text.h"

#include <deque>
#include <string>
#include <string_view>

namespace surface {

struct subbasinbctype;

// One quantity with its file: a map of the cells or faces, or the series of one boundary.
struct outvartype {
  bool iswrite = false;   // due at the present call
  int ind = 0;            // position of a map's set
  double timehrs = 0;     // of the next row
  double timeelapsed = 0; // s since it was due
  double outintsec = 0;
  Text<32> subbasinname;
  Text<32> boundaryname; // blank for a map
  Text<64> varname;
  std::string filename;
  int num = 0;           // values that the header announces
  int inc = 0;           // rows so far; the first one creates the file
  bool iswarned = false; // that the region has no values for it
};
using outvarbctype = outvartype;

struct outbctype {
  int idx = 0;        // position in the subbasin's boundary set
  double timehrs = 0; // of the present call
  double dt = 0;
  Text<32> subbasinname;
  Text<32> boundaryname;
  std::deque<outvarbctype> outvarbc;

  int numoutvarbc() const { return int(outvarbc.size()); }
};

// The output of one subbasin. Its variables and boundaries never move.
struct outsurfacetype {
  int idx = 0; // position of the subbasin in every set
  Text<32> subbasinname;
  double timehrs = 0; // of the present call
  double dt = 0;      // s since the call before

  // Of each step log: due at the present call, interval and time since the last row in s, number of that row,
  // and the file, which is empty until a set-up has succeeded.
  bool iswritelogflow = false;
  double outintlogflow = 0;
  double timeelaplogflow = 0;
  int inclogflow = 0;
  std::string logfileflow;
  bool iswritelogsed = false;
  double outintlogsed = 0;
  double timeelaplogsed = 0;
  int inclogsediment = 0;
  std::string logfilesediment;

  // Room for one map, on the mesh of the latest call
  int numcellsint = 0;
  int numfaces = 0;
  Array1<double> cellvar;
  Array1<double> facevar;

  std::deque<outvartype> outvar;
  std::deque<outbctype> outbc;

  int numoutvar() const { return int(outvar.size()); }
  int numoutbc() const { return int(outbc.size()); }
};

namespace outputsurfacemodule {

Array1<outsurfacetype>& outsurfacearray();
inline int numoutsurface() { return outsurfacearray().size(); }
// Folder and base name of the log file, as they were when the sets were created.
std::string_view outpathname();
std::string_view outrunname();

// In place of all earlier sets. The names are those of the basin, in fields of 32 characters.
void initoutputsurfacearray(int numsubbasins, std::string_view subbasinnames);
void initoutputsurface(outsurfacetype& outsurface, int idx, std::string_view subbasinname);
void deallocateoutputsurface();

// An output boundary for each of the subbasin's. One that is there under the same name keeps its variables.
void initoutsurfacebc(const subbasinbctype& subbasinbc);
void initoutbc(outbctype& outbc, int idx, std::string_view subbasinname, std::string_view boundaryname);

// A map for all sets or one, and a boundary variable for all boundaries of a set or one. A variable is
// refused when its file would be that of another.
void addoutsurfacearraymapvariable(std::string_view varname, double outintsec);
void addoutsurfacemapvariable(outsurfacetype& outsurface, std::string_view varname, double outintsec);
void addoutsurfacebcvariable(int idx, std::string_view varname, double outintsec);
void addoutbcvariable(outbctype& outbc, std::string_view varname, double outintsec);
void initoutvar(outvartype& outvar, int idx, std::string_view subbasinname, std::string_view varname,
                double outintsec);
void initoutvarbc(outvarbctype& outvarbc, std::string_view subbasinname, std::string_view boundaryname,
                  std::string_view varname, double outintsec);

outsurfacetype* getoutsurfacebyname(std::string_view subbasinname);
// The first variable of the name, or none; a missing map draws a warning. Each look-up counts the step
// towards the variable's interval and sets its iswrite, so there must be one for each call. At time 0 all are
// due.
outvartype* getoutvarbyname(outsurfacetype& outsurface, std::string_view varname);
outvarbctype* getoutbcvarbyname(outbctype& outbc, std::string_view varname);
// Counts a step, in s. An interval that is full starts again from 0, whatever was left over.
bool isdue(double& elapsed, double dt, double interval);

// Writes what is due of the subbasin at this position, after a step of dt seconds.
void writeoutsurface(int idx, double dt, double timehrs, bool issediment);

} // namespace outputsurfacemodule
} // namespace surface
