// The boundaries of one region: the kind of every cell and face, and for each kind its cells or faces with
// their values. A flow is positive when it takes water away.
#pragma once

#include "Common/src/Arrays.h"

#include <cstdint>

namespace surface {

struct bathstatetype;
struct ratcstatetype;

// Each kind has a list of cells or faces, and values in the order of the list. The setters replace list and
// values as a whole, so views taken before are dead.
struct hydraulicsetuptype {
  // The start of the current step; the largest number where nothing was given.
  Array1<double> cellinih;    // water level, ft
  Array1<double> faceinivel;  // ft/s
  Array1<double> faceiniarea; // ft2

  Array1<std::int8_t> cellbdrytype; // kind, see hydraulicsetup::cellkind
  Array1<int> cellbdryidx;          // place in the list of that kind, 0 without one
  Array1<std::int8_t> facebdrytype; // see hydraulicsetup::facekind
  Array1<int> facebdryidx;

  // Cells. The "inival" arrays keep a step's values before they are limited.
  Array1<int> cellintbdryflowcell; // inner cells with a flow, ft3/s
  Array1<double> cellintbdryflowval;
  Array1<double> cellintbdryflowinival;
  Array1<int> cellintbdryflowdropcell;
  Array1<double> cellintbdryflowdropval;
  Array1<int> cellintbdrypumpcell;
  Array1<double> cellintbdrypumpval;
  Array1<int> cellextbdryhcell; // stage, ft
  Array1<double> cellextbdryhval;
  Array1<int> cellextbdryflowcell; // flow, ft3/s
  Array1<double> cellextbdryflowval;
  Array1<double> cellextbdryflowinival;
  Array1<int> cellextbdrygradcell; // slopes of the water surface along the outward normal
  Array1<double> cellextbdrygradval;
  Array1<int> cellextbdryfgradcell; // normal depth: the friction slope, negated
  Array1<double> cellextbdryfgradval;
  Array1<int> cellextbdryigradcell;
  Array1<double> cellextbdryigradval;
  Array2<int> cellextbdryflowvelcellface; // a column for each: cell, face
  Array2<double> cellextbdryflowvelval;   // flow, velocity, water level (unsetnumber: none)
  Array2<double> cellextbdryflowvelinival;
  Array1<int> cellextbdryratccell;
  Array1<int> cellextbdryratccurve; // number of the rating curve
  Array1<double> cellextbdryratcval;
  Array1<double> cellextbdryratcinival;
  Array1<int> cellextbdrypipeoutletcell;
  Array1<int> cellextbdrypipeoutlettype; // 2: the value is a water level
  Array1<double> cellextbdrypipeoutletval;

  // Faces
  Array1<int> facebdryhdrface;
  Array1<double> facebdryhdrval;
  Array1<int> facebdryhulface;
  Array1<double> facebdryhulval;
  Array1<int> facebdryflowface;
  Array1<double> facebdryflowval;
  Array1<int> facebdryratcface;
  Array1<double> facebdryratcval;
  Array1<double> facebdryratcgradvalup;
  Array1<double> facebdryratcgradvaldn;
  Array1<int> facebdryinlnface;
  Array1<double> facebdryinlnval;
  Array1<double> facebdryinlngradvalup;
  Array1<double> facebdryinlngradvaldn;
  Array1<int> facebdrylatrface;
  Array1<int> facebdrylatrstruc; // number of the structure
  Array1<double> facebdrylatrval;
  Array1<double> facebdrylatrgradvalup;
  Array1<double> facebdrylatrgradvaldn;
  Array1<int> facebdrypnjnctface;
  Array1<double> facebdrypnjnctslope;
  Array1<double> facebdrypnjnctval;
  Array1<std::uint8_t> facebdrypnjnctflag;

  // Coefficients of faces of any kind
  Array1<int> facebdryecfrcface;
  Array2<double> facebdryecfrccoef; // two for each face
  Array1<int> facebdryminorlossface;
  Array1<double> facebdryminorlosscoef;

  // Rating curves that act on zones of the mesh; the tables have a row for each boundary.
  int numbdryfmrc = 0;
  Array1<int> facebdryfmrcface;
  Array2<int> infofacesbdryfmrc;
  Array1<int> facebdryfmrcfaceall; // faces of the zones
  Array2<int> infofacesbdryfmrcall;
  Array1<int> cellbdryfmrccellall; // cells of the zones
  Array2<int> infocellsbdryfmrcall;
  Array1<double> facebdryfmrcval; // factor of the face's friction
  Array1<double> facebdryfmrcgradvalup;
  Array1<double> facebdryfmrcgradvaldn;
  Array1<double> facebdryfmrcfrictcoeff;

  bool hasintbdryflow = false;    // some entry of cellintbdryflow is not 0
  Array1<double> cellintbdryflow; // for every cell, ft3/s
  bool hasfacebdrywfrc = false;   // some entry of facebdrywfrc is not 0
  Array1<double> facebdrywfrc;    // wind: an acceleration along the normal of every face, ft/s2

  View1<const int> facefrombdrycell; // the boundary geometry's face of each boundary cell
};

namespace hydraulicsetup {

// Negative kinds are inner cells, the others boundary cells.
enum cellkind : std::int8_t {
  closedcell = 1,
  stagecell = 2,
  flowcell = 3,
  gradientcell = 4,
  frictionslopecell = 5,
  igradientcell = 6,
  ratingcurvecell = 8,
  pipeoutletcell = 9,
  flowvelocitycell = 107,
  innercell = -1,
  innerflowcell = -3,
  flowdropcell = -4,
  pumpcell = -11,
  curvezonecell = -19
};

enum facekind : std::int8_t {
  plainface = -1,
  flowface = -3,
  ratingcurveface = -8,
  curvezoneface = -9,
  inlineface = -10,
  lateralface = -12,
  junctionface = -14,
  hdrface = -22,
  hulface = -32
};

// A set-up without boundaries. It keeps the view of the boundary geometry's faces.
void inithydraulicsetup(hydraulicsetuptype& setup, View1<const int> facefrombdrycell,
                        View1<const std::uint8_t> iscellbdry, int numcells, int numfaces, int numsides,
                        bool allocateinivel, bool allocateintbdryflow, bool allocatefacebdrywfrc);
void allocatehydraulicsetup(hydraulicsetuptype& setup, int numcells, int numfaces, int numsides,
                            bool allocateinivel, bool allocateintbdryflow, bool allocatefacebdrywfrc);
void deallocatehydraulicsetup(hydraulicsetuptype& setup);
// Empties every kind. Without the flags each cell stays on its side.
void resethydraulicindexedbc(hydraulicsetuptype& setup, View1<const std::uint8_t> iscellbdry = {});

// The listed cells or faces have no condition from now on, whatever they had.
void sethydraulicsintbdrynone(hydraulicsetuptype& setup, View1<const int> bccells);
void sethydraulicsextbdrynone(hydraulicsetuptype& setup, View1<const int> bccells);
void sethydraulicsfacebdrynone(hydraulicsetuptype& setup, View1<const int> bcfaces);

// Gives a kind to the listed cells or faces, and takes it from all others that had it. Values start at 0.
// Without a list the kind ends empty.
template <class Kind>
struct kindsetter {
  Kind kind;
  Array1<int> hydraulicsetuptype::*list;
  Array1<double> hydraulicsetuptype::*values[3]; // the kind has up to three
  void operator()(hydraulicsetuptype& setup, View1<const int> items = {}) const;
};
using fields = hydraulicsetuptype;
using cellsetter = kindsetter<cellkind>;
using facesetter = kindsetter<facekind>;

inline constexpr cellsetter sethydraulicsintbdryflow{
    innerflowcell,
    &fields::cellintbdryflowcell,
    {&fields::cellintbdryflowval, &fields::cellintbdryflowinival}};
inline constexpr cellsetter sethydraulicsintbdryflowdrop{
    flowdropcell, &fields::cellintbdryflowdropcell, {&fields::cellintbdryflowdropval}};
inline constexpr cellsetter sethydraulicsintbdrypump{
    pumpcell, &fields::cellintbdrypumpcell, {&fields::cellintbdrypumpval}};
inline constexpr cellsetter sethydraulicsextbdryh{
    stagecell, &fields::cellextbdryhcell, {&fields::cellextbdryhval}};
inline constexpr cellsetter sethydraulicsextbdryflow{
    flowcell, &fields::cellextbdryflowcell, {&fields::cellextbdryflowval, &fields::cellextbdryflowinival}};
inline constexpr cellsetter sethydraulicsextbdrygrad{
    gradientcell, &fields::cellextbdrygradcell, {&fields::cellextbdrygradval}};
inline constexpr cellsetter sethydraulicsextbdryfgrad{
    frictionslopecell, &fields::cellextbdryfgradcell, {&fields::cellextbdryfgradval}};
inline constexpr cellsetter sethydraulicsextbdryigrad{
    igradientcell, &fields::cellextbdryigradcell, {&fields::cellextbdryigradval}};
inline constexpr facesetter sethydraulicsfacebdryhdr{
    hdrface, &fields::facebdryhdrface, {&fields::facebdryhdrval}};
inline constexpr facesetter sethydraulicsfacebdryhul{
    hulface, &fields::facebdryhulface, {&fields::facebdryhulval}};
inline constexpr facesetter sethydraulicsfacebdryflow{
    flowface, &fields::facebdryflowface, {&fields::facebdryflowval}};
inline constexpr facesetter sethydraulicsfacebdryratc{
    ratingcurveface,
    &fields::facebdryratcface,
    {&fields::facebdryratcval, &fields::facebdryratcgradvalup, &fields::facebdryratcgradvaldn}};
inline constexpr facesetter sethydraulicsfacebdryinln{
    inlineface,
    &fields::facebdryinlnface,
    {&fields::facebdryinlnval, &fields::facebdryinlngradvalup, &fields::facebdryinlngradvaldn}};

void sethydraulicsextbdrypipeoutlet(hydraulicsetuptype& setup, View1<const int> bccells = {});
void sethydraulicsfacebdrypnjnct(hydraulicsetuptype& setup, View1<const int> bcfaces = {});
// Lists that don't fit each other count as empty.
void sethydraulicsextbdryflowvel(hydraulicsetuptype& setup, View1<const int> bccells = {},
                                 View1<const int> bcfaces = {});
void sethydraulicsextbdryratc(hydraulicsetuptype& setup, View1<const int> bccells = {},
                              View1<const int> bccurves = {});
void sethydraulicsfacebdrylatr(hydraulicsetuptype& setup, View1<const int> bcfaces = {},
                               View1<const int> bcstrucs = {});
// The faces keep their kind.
void sethydraulicsfacebdryec(hydraulicsetuptype& setup, View1<const int> bcfaces = {});
void sethydraulicsfacebdryminorloss(hydraulicsetuptype& setup, View1<const int> bcfaces = {});
// A table of another shape than two columns and a row for each boundary ends the process.
void sethydraulicsfacebdryfmrc(hydraulicsetuptype& setup, View1<const int> bcfaces = {},
                               View2<const int> bcfaceinfo = {}, View1<const int> bcfacesall = {},
                               View2<const int> bcfaceinfoall = {}, View1<const int> bccellsall = {},
                               View2<const int> bccellinfoall = {});

// Views of the set-up's arrays, to read and to write.
template <auto field>
struct fieldview {
  auto operator()(hydraulicsetuptype& setup) const { return (setup.*field).view(); }
};
inline constexpr fieldview<&fields::cellintbdryflow> gethydraulicsintbdryflow;
inline constexpr fieldview<&fields::cellintbdryflowval> gethydraulicsintbdryflowval;
inline constexpr fieldview<&fields::cellintbdryflowdropcell> gethydraulicsintbdryflowdrop;
inline constexpr fieldview<&fields::cellintbdryflowdropval> gethydraulicsintbdryflowdropval;
inline constexpr fieldview<&fields::cellintbdrypumpval> gethydraulicsintbdrypumpval;
inline constexpr fieldview<&fields::cellextbdryhval> gethydraulicsextbdryhval;
inline constexpr fieldview<&fields::cellextbdryflowval> gethydraulicsextbdryflowval;
inline constexpr fieldview<&fields::cellextbdrygradval> gethydraulicsextbdrygradval;
inline constexpr fieldview<&fields::cellextbdryfgradcell> gethydraulicsextbdryfgrad;
inline constexpr fieldview<&fields::cellextbdryfgradval> gethydraulicsextbdryfgradval;
inline constexpr fieldview<&fields::cellextbdryigradval> gethydraulicsextbdryigradval;
inline constexpr fieldview<&fields::cellextbdryflowvelval> gethydraulicsextbdryflowvelval;
inline constexpr fieldview<&fields::cellextbdryratcval> gethydraulicsextbdryratcval;
inline constexpr fieldview<&fields::cellextbdrypipeoutletcell> gethydraulicsextbdrypipeoutletcells;
inline constexpr fieldview<&fields::cellextbdrypipeoutletval> gethydraulicsextbdrypipeoutletval;
inline constexpr fieldview<&fields::cellextbdrypipeoutlettype> gethydraulicsextbdrypipeoutlettype;
inline constexpr fieldview<&fields::facebdryhdrval> gethydraulicsfacebdryhdrval;
inline constexpr fieldview<&fields::facebdryhulval> gethydraulicsfacebdryhulval;
inline constexpr fieldview<&fields::facebdryflowval> gethydraulicsfacebdryflowval;
inline constexpr fieldview<&fields::facebdryratcval> gethydraulicsfacebdryratcval;
inline constexpr fieldview<&fields::facebdryratcgradvalup> gethydraulicsfacebdryratcgradvalup;
inline constexpr fieldview<&fields::facebdryratcgradvaldn> gethydraulicsfacebdryratcgradvaldn;
inline constexpr fieldview<&fields::facebdryinlnval> gethydraulicsfacebdryinlnval;
inline constexpr fieldview<&fields::facebdryinlngradvalup> gethydraulicsfacebdryinlngradvalup;
inline constexpr fieldview<&fields::facebdryinlngradvaldn> gethydraulicsfacebdryinlngradvaldn;
inline constexpr fieldview<&fields::facebdrylatrval> gethydraulicsfacebdrylatrval;
inline constexpr fieldview<&fields::facebdrylatrgradvalup> gethydraulicsfacebdrylatrgradvalup;
inline constexpr fieldview<&fields::facebdrylatrgradvaldn> gethydraulicsfacebdrylatrgradvaldn;
inline constexpr fieldview<&fields::facebdrypnjnctslope> gethydraulicsfacebdrypnjnctslope;
inline constexpr fieldview<&fields::facebdrypnjnctflag> gethydraulicsfacebdrypnjnctflag;
inline constexpr fieldview<&fields::facebdryecfrccoef> gethydraulicsfacebdryecfrccoef;
inline constexpr fieldview<&fields::facebdryminorlosscoef> gethydraulicsfacebdryminorlosscoef;
inline constexpr fieldview<&fields::facebdryfmrcval> gethydraulicsfacebdryfmrcval;
inline constexpr fieldview<&fields::facebdryfmrcgradvalup> gethydraulicsfacebdryfmrcgradvalup;
inline constexpr fieldview<&fields::facebdryfmrcgradvaldn> gethydraulicsfacebdryfmrcgradvaldn;
inline constexpr fieldview<&fields::facebdrywfrc> gethydraulicsfacebdrywfrc;

// One row of the flow-velocity boundaries, with an entry for each.
template <int row>
struct flowvelrow {
  TableColumn<double> operator()(hydraulicsetuptype& setup) const
  {
    return setup.cellextbdryflowvelval.allocated() ? setup.cellextbdryflowvelval.row(row)
                                                   : TableColumn<double>();
  }
};
inline constexpr flowvelrow<1> gethydraulicsextbdryflowvelvalonlyflow;
inline constexpr flowvelrow<2> gethydraulicsextbdryflowvelvalonlyvel;
inline constexpr flowvelrow<3> gethydraulicsextbdryflowvelvalonlyh;
// Flow over velocity at flow-velocity boundary ctr; the largest number when nothing moves.
double gethydraulicsextbdryflowvelonlyarea(const hydraulicsetuptype& setup, int ctr);

// At the start of a step: is there any flow into cells, and any wind.
void updatehydraulicsetup(hydraulicsetuptype& setup);
void updatehydraulicsetuphasintbdryflow(hydraulicsetuptype& setup);
void updatehydraulicsetuphasfacebdrywfrc(hydraulicsetuptype& setup);
// Shares the flow of each rating curve among its cells by the conveyance of their faces. These are new
// flows: both cellextbdryratcval and cellextbdryratcinival take them.
void updatehydraulicsetupbcratingcurves(hydraulicsetuptype& setup, ratcstatetype& rcstate,
                                        const bathstatetype& bathstate, View1<const int> facefrombdrycell);

// Write what the boundaries impose over what was computed. No level falls below the cell's bottom.
void overridehydraulicsbdryh(const hydraulicsetuptype& setup, bathstatetype& facebathstate,
                             View1<double> cellh, View1<const double> cellz);
void overridehydraulicscellextbdryh(const hydraulicsetuptype& setup, View1<double> cellh,
                                    View1<const double> cellz);
void overridehydraulicsfacebcvelfromflowvel(const hydraulicsetuptype& setup, View1<double> facevel);
void overridehydraulicsfacebcflowfromflowvel(const hydraulicsetuptype& setup, View1<double> faceflow);
void overridehydraulicsfacebcflow(const hydraulicsetuptype& setup, View1<double> faceflow);
void overridehydraulicsfacebcvelfromflow(const hydraulicsetuptype& setup, View1<double> facevel,
                                         View1<const double> facearea);
void copyhydraulicsintbdryflowval_r(const hydraulicsetuptype& setup, View1<float> cellintbdryflowval_r,
                                    bool issi);

} // namespace hydraulicsetup
} // namespace surface
