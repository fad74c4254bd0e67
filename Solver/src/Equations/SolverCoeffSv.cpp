/*
 * Works out the momentum side of a step: what each face velocity would be before the new water
 * levels act on it, and the full velocities afterwards. preprocesssv sets the velocities at the
 * start of the step. precoeffsv then follows the water at each face back to where it came from,
 * takes its velocity there and sums up facebterm. Once the rise of the levels is known,
 * postcoeffsv makes face velocities of it, and from these the vectors at faces and nodes. All of
 * them share coeffsvdata, and facejointarea passes from computeuvsv to a later precoeffsv.
 */
#include "Solver/src/Equations/SolverCoeffSv.h"

#include "Common/src/WholeArrays.h"
#include "Solver/src/Mesh/FaceLoops.h"
#include "Solver/src/Mesh/GridGeometryInterpolation.h"
#include "Solver/src/Operators/NodeInterp.h"

#include <cmath>

namespace surface::solvercoeffsv {

using namespace solvercoeff;

namespace {

// Allocating, releasing and clearing all run over these two lists, so an array added here gets all
// three.
constexpr Array1<double> coeffsvdata::*nodeterms[] = {&coeffsvdata::nodeutrack, &coeffsvdata::nodevtrack};
constexpr Array1<double> coeffsvdata::*faceterms[] = {&coeffsvdata::faceunadv, &coeffsvdata::faceutadv};

struct vector {
  double u = 0;
  double v = 0;
};

// At the start of the step, as the cell sees it.
vector velocityat(const coeffsvdata& coeffdata, int cell, const outlinepoint& point)
{
  vector at;
  // Node zero means that the point lies on a face, at weight between its ends. Nodes and faces
  // hold separate values for the cells that meet there, so the cell has to be given as well.
  if (point.node)
    gridgeometry::pwlininterpnode2(*coeffdata.gridgeom, cell, point.node, coeffdata.nodeiniu,
                                   coeffdata.nodeiniv, at.u, at.v);
  else
    gridgeometry::pwlininterpface2(*coeffdata.gridgeom, cell, point.face, point.weight, coeffdata.faceiniulr,
                                   coeffdata.faceinivlr, coeffdata.nodeiniu, coeffdata.nodeiniv, at.u, at.v);
  return at;
}

// Needs no cell, unlike velocityat, since a node or face has a single Laplacian.
vector laplacianat(const turbulencetype& turb, const outlinepoint& point)
{
  if (point.node) return {turb.nodelaplu(point.node), turb.nodelaplv(point.node)};
  vector at;
  gridgeometry::pwlininterpfacel2(*turb.gridgeom, point.face, point.weight, turb.facelaplu, turb.facelaplv,
                                  turb.nodelaplu, turb.nodelaplv, at.u, at.v);
  return at;
}

template <class Field>
vector atfoot(const trackfoot& foot, const Field& field)
{
  const vector from = field(foot.point0), to = field(foot.point1);
  const double share = foot.weight01;
  return {(1 - share) * from.u + share * to.u, (1 - share) * from.v + share * to.v};
}

// The track starts in the middle of the face with the velocity interpolated there. It reads the
// node velocities held by advect, so initadvectionvels must have run with the current ones.
trackfoot trackback(const coeffsvdata& coeffdata, double dt, int face)
{
  const advectiontype& advect = coeffdata.advect;
  double nu, nv;
  gridgeometry::neglininterpface2(*advect.gridgeom, face, 0.5, advect.nodeutrk, advect.nodevtrk, nu, nv);
  return advection::advfromedge(advect, face, 0.5, dt, nu, nv);
}

// A film that runs down a bank doesn't move with the river below, so its face counts as dry.
void findbanks(coeffsvdata& coeffdata, bool useprt, const gridprtgeomtype* prtgrid)
{
  constexpr double film = 0.1; // of the depth beside it
  const gridgeomtype& gridgeom = *coeffdata.gridgeom;
  const bathymetry& bathy = *coeffdata.facebathstate.bathy;
  const View1<const double> cellh = coeffdata.cellbathstate->cellhstate;
  foreachface(gridgeom, useprt, prtgrid, [&](int k) {
    const int left = gridgeom.facelcell(k), right = gridgeom.facercell(k);
    double level = cellh(left), depth = level - bathy.cellz(left);
    // A cell numbered above mi isn't an internal one, so the left cell alone then decides.
    if (right <= gridgeom.mi) {
      level = atleast(cellh(right), level);
      depth = atleast(cellh(right) - bathy.cellz(right), depth);
    }
    // With the level at 10, a depth of 8 and film 0.1, a face bed at 9.5 has 0.5 of water over it,
    // less than 0.8, and is a bank. A bed at 9 has 1 and is not.
    const bool isbank = level - bathy.facez(k) < film * depth;
    // faceareastate keeps its value; the zero only cuts the face out where velocities are joined.
    coeffdata.facejointarea(k) = isbank ? 0 : coeffdata.facebathstate.faceareastate(k);
  });
}

// The fit takes what stands behind a bank for water at rest, which would hold the river back. So the nodes on
// banks move with the water of their other faces.
void freebanknodes(coeffsvdata& coeffdata, const gridprtgeomtype* prtgrid)
{
  const gridgeomtype& gridgeom = *coeffdata.gridgeom;
  const View1<const double> area = coeffdata.facejointarea;
  // The pointer also stands in for the useprt flag.
  foreachnode(gridgeom, prtgrid, prtgrid, [&](int i) {
    const View1<const int> faces = gridgeometry::getccwfacesaroundnode(gridgeom, i);
    double all = 0;
    bool isonbank = false;
    for (const int k : faces) {
      all += area(k);
      // The exact comparison works because findbanks writes a plain 0. Faces that are simply dry
      // count as well.
      isonbank = isonbank || area(k) == 0;
    }
    // Away from banks the fit stays. It also stays where no face has any area, which would
    // otherwise mean a division by zero.
    if (!isonbank || all == 0) return;
    vector mean;
    for (const int k : faces) {
      // The half averages the two sides of the face. Areas 30, 10 and 0 give shares of 0.375,
      // 0.125 and 0, so the faces weigh 3/4, 1/4 and nothing.
      const double share = 0.5 * area(k) / all;
      mean.u += share * (coeffdata.faceiniulr(1, k) + coeffdata.faceiniulr(2, k));
      mean.v += share * (coeffdata.faceinivlr(1, k) + coeffdata.faceinivlr(2, k));
    }
    coeffdata.nodeutrack(i) = mean.u;
    coeffdata.nodevtrack(i) = mean.v;
  });
}

// A loss of head K u^2 / 2g, spread over the distance between the cells.
void subtractminorlosses(coeffsvdata& coeffdata, const hydraulicsetuptype& setup, double dt,
                         const gridprtgeomtype* prtgrid, View1<const double> facevel)
{
  for (int i = 1; i <= setup.facebdryminorlossface.size(); ++i) {
    const int k = setup.facebdryminorlossface(i);
    // facebterm is not written anew outside the partial grid, so a loss taken there would pile up
    // with every call.
    if (prtgrid && prtgrid->prtfacefromface(k) < 1) continue;
    // The sign of the velocity is kept, so the loss works against the flow both ways. With dt = 2,
    // K = 0.5, a distance of 100 and a velocity of 4 it takes off 2 * 0.5 * 16 / 200 = 0.08; at -4
    // it adds as much.
    coeffdata.facebterm(k) -= dt * setup.facebdryminorlosscoef(i) * facevel(k) * std::abs(facevel(k)) /
                              (2 * coeffdata.gridgeom->facedistcentroids(k));
  }
}

} // namespace

// Allocation has to precede initadvectiongeom, because it begins by releasing everything, the
// advection data included.
void initcoeffsvdata(coeffsvdata& coeffdata, geom2dtype& geom2d, const bathstatetype& cellbathstate)
{
  const gridgeomtype& gridgeom = geom2d.gridgeom;
  allocatecoeffsvdata(coeffdata, gridgeom.m, gridgeom.mi, gridgeom.n, gridgeom.e, gridgeom.maxcn);
  initcommon(coeffdata, geom2d, cellbathstate);
  advection::initadvectiongeom(coeffdata.advect, gridgeom, geom2d.bdrygeom);
}

// Releases what was there first, so it can be called again for a grid of another size.
void allocatecoeffsvdata(coeffsvdata& coeffdata, int mm, int mi, int nn, int ee, int maxcn)
{
  deallocatecoeffsvdata(coeffdata, false);
  allocatecommon(coeffdata, mm, mi, ee);
  // One value for each sector around a node, whereas nodeterms have one for the whole node.
  for (Array2<double>* sectors : {&coeffdata.nodeiniu, &coeffdata.nodeiniv}) sectors->allocate(maxcn, nn);
  for (const auto array : nodeterms) (coeffdata.*array).allocate(nn);
  for (const auto array : faceterms) (coeffdata.*array).allocate(ee);
  coeffdata.facejointarea.allocate(ee);
}

// The flag only reaches the common part; the arrays named here are released either way.
void deallocatecoeffsvdata(coeffsvdata& coeffdata, bool inclhardpntrs)
{
  deallocatecommon(coeffdata, inclhardpntrs);
  for (Array2<double>* sectors : {&coeffdata.nodeiniu, &coeffdata.nodeiniv}) sectors->release();
  for (const auto array : nodeterms) (coeffdata.*array).release();
  for (const auto array : faceterms) (coeffdata.*array).release();
  coeffdata.facejointarea.release();
  advection::deallocateadvection(coeffdata.advect);
}

void preprocesssv(coeffsvdata& coeffdata, const solvercontroltype& control, View1<const double> faceinivel,
                  View2<const double> faceulr, View2<const double> facevlr, View2<const double> nodeu,
                  View2<const double> nodev)
{
  preprocesscommon(coeffdata, control, faceinivel, faceulr, facevlr);
  // No earlier result exists yet, so the vectors are built from the face velocities over the whole
  // grid. This also fills facejointarea, which freebanknodes reads before postcoeffsv has run.
  if (control.inittype == solvercontrol::firststep)
    computeuvsv(coeffdata, faceinivel, coeffdata.faceiniulr, coeffdata.faceinivlr, coeffdata.nodeiniu,
                coeffdata.nodeiniv, false, nullptr, true);
  // The result of the last step becomes the start of this one. Under any other inittype the node
  // velocities stay as they are.
  if (control.inittype == solvercontrol::nextstep) {
    copyarray(nodeu, coeffdata.nodeiniu);
    copyarray(nodev, coeffdata.nodeiniv);
  }
  if (control.usemixing) computevelperot(coeffdata, faceinivel, false, nullptr);
}

// Hands the start velocities to the caller, so preprocesssv must come first. On a next step the
// caller's node arrays were themselves the source, and nothing needs to go back.
void computeinivelsv(const coeffsvdata& coeffdata, const solvercontroltype& control,
                     View1<const double> faceinivel, View1<double> facevel, View2<double> faceulr,
                     View2<double> facevlr, View2<double> nodeu, View2<double> nodev)
{
  if (control.inittype == solvercontrol::nextstep) return;
  computeinivelcommon(coeffdata, control, faceinivel, facevel, faceulr, facevlr);
  copyarray(coeffdata.nodeiniu, nodeu);
  copyarray(coeffdata.nodeiniv, nodev);
}

void precoeffsv(coeffsvdata& coeffdata, const solvercontroltype& control, hydraulicsetuptype& setup,
                const outeriteration& iteration)
{
  const gridprtgeomtype* prtgrid = iteration.prtgrid;
  beginprestep(coeffdata, control, setup, iteration);
  if (!iteration.updateinterp && prtgrid) { // all around it is dry
    // The loops below write inside the partial grid only; nodes and faces outside would keep the
    // terms of an earlier call.
    for (const auto array : nodeterms) cleararray(coeffdata.*array);
    for (const auto array : faceterms) cleararray(coeffdata.*array);
  }
  // Iterations with updateinterp on reuse these depths and the mixing.
  if (!iteration.updateinterp && control.usemixing) {
    computefacedepthbar(coeffdata, iteration.cellinivol, setup.cellinih, prtgrid, prtgrid);
    computemixing(coeffdata, control, coeffdata.facebathstate.faceareastate, iteration);
  }

  // Later iterations trace the path, and take the minor losses, with the newest velocity. What is
  // picked up at the foot remains the velocity from the start of the step.
  const View1<const double> facevel = iteration.updateinterp ? coeffdata.facevelinterm : setup.faceinivel;
  if (control.useadvection) {
    fitinterp::computefitinterpnodes(coeffdata.velinterpnode, *coeffdata.gridgeom, facevel,
                                     coeffdata.nodeutrack, coeffdata.nodevtrack, prtgrid, prtgrid);
    // Overwrites part of the fit just made, so it must follow the fit and precede the tracks.
    freebanknodes(coeffdata, prtgrid);
    computefaceadvvarsall(coeffdata, setup, coeffdata.nodeutrack, coeffdata.nodevtrack, control.dt,
                          control.usemixing, control.useconservativemixing, prtgrid, prtgrid);
  } else
    computefacenoadvvarsall(coeffdata, setup, prtgrid, prtgrid);
  computefacebtermall(coeffdata, control, setup, prtgrid, prtgrid, facevel);
  endprestep(coeffdata, control, setup, iteration);
}

void computefacedepthbar(coeffsvdata& coeffdata, View1<const double> cellinivol, View1<const double> cellinih,
                         bool useprt, const gridprtgeomtype* prtgrid)
{
  const gridgeomtype& gridgeom = *coeffdata.gridgeom;
  computecellinidepth(coeffdata, cellinivol, cellinih, useprt ? prtgrid : nullptr);
  foreachface(gridgeom, useprt, prtgrid, [&](int k) {
    // A boundary face goes by its own area: 60 ft2 over a length of 20 ft makes 3 ft. The others
    // take the mean depth.
    coeffdata.facehbar(k) = coeffdata.bdrycellfromface(k) > 0
                                ? coeffdata.facebathstate.faceareastate(k) * gridgeom.facelengthinv(k)
                                : meandepth(coeffdata, k);
  });
}

void computefaceadvvarsall(coeffsvdata& coeffdata, const hydraulicsetuptype& setup,
                           View1<const double> nodeutrack, View1<const double> nodevtrack, double dt,
                           bool usemixing, bool useconservativemixing, bool useprt,
                           const gridprtgeomtype* prtgrid)
{
  // Every trackback in the loop reads these velocities, so computefaceadvvarsone can't be called
  // on its own before this.
  advection::initadvectionvels(coeffdata.advect, nodeutrack, nodevtrack);
  foreachface(*coeffdata.gridgeom, useprt, prtgrid, [&](int k) {
    computefaceadvvarsone(coeffdata, setup, dt, usemixing, useconservativemixing, k);
  });
}

void computefaceadvvarsone(coeffsvdata& coeffdata, const hydraulicsetuptype& setup, double dt, bool usemixing,
                           bool useconservativemixing, int face)
{
  // A wall gets an empty foot and so ends in the same branch as a track without a cell: it carries
  // no velocity or mixing, and no cell 0 is looked up.
  const trackfoot foot = iswall(coeffdata, setup, face) ? trackfoot() : trackback(coeffdata, dt, face);
  if (foot.celltrk == 0) {
    coeffdata.faceunadv(face) = coeffdata.faceutadv(face) = 0;
    if (usemixing) coeffdata.turb.faceeddydiff(face) = 0;
    return;
  }
  const auto [u, v] =
      atfoot(foot, [&](const outlinepoint& point) { return velocityat(coeffdata, foot.celltrk, point); });
  const double nx = coeffdata.gridgeom->facenormx(face), ny = coeffdata.gridgeom->facenormy(face);
  // The velocity is split along the normal and along the normal turned a quarter to the left. For
  // a normal (0.6, 0.8) and a velocity (5, 0) the parts are 3 and -4.
  coeffdata.faceunadv(face) = nx * u + ny * v;
  coeffdata.faceutadv(face) = nx * v - ny * u;
  if (!usemixing) return;

  turbulencetype& turb = coeffdata.turb;
  // Taken at the same foot as the velocity, so the mixing belongs to the water that arrives at the
  // face.
  const vector laplacian = atfoot(foot, [&](const outlinepoint& point) { return laplacianat(turb, point); });
  if (useconservativemixing)
    turbulence::computeturbconseddydiffadvone(turb, laplacian.u, laplacian.v, face);
  else
    turbulence::computeturbnonconseddydiffone(turb, laplacian.u, laplacian.v, face);
}

void computefacenoadvvarsall(coeffsvdata& coeffdata, const hydraulicsetuptype& setup, bool useprt,
                             const gridprtgeomtype* prtgrid)
{
  foreachface(*coeffdata.gridgeom, useprt, prtgrid,
              [&](int k) { computefacenoadvvarsone(coeffdata, setup, k); });
}

void computefacenoadvvarsone(coeffsvdata& coeffdata, const hydraulicsetuptype& setup, int face)
{
  const gridgeomtype& gridgeom = *coeffdata.gridgeom;
  // The water stays where it is, so the face keeps its start velocity in every iteration and the
  // advection term for output comes out as zero.
  coeffdata.faceunadv(face) = setup.faceinivel(face);
  // The tangential part comes from side 1 of the face alone.
  coeffdata.faceutadv(face) = gridgeom.facenormx(face) * coeffdata.faceinivlr(1, face) -
                              gridgeom.facenormy(face) * coeffdata.faceiniulr(1, face);
}

void computefacebtermall(coeffsvdata& coeffdata, const solvercontroltype& control,
                         const hydraulicsetuptype& setup, bool useprt, const gridprtgeomtype* prtgrid,
                         View1<const double> facevel)
{
  // The Coriolis force turns the velocity; it is weighted between old and new like the slope.
  const double turn = control.dt * control.flat, divisor = 1 + control.cn * control.cn * turn * turn;
  // These solve the two coupled equations for the normal and tangential velocity, with the new
  // tangential one eliminated. For turn = 0.2 and both weights 0.5 the divisor is 1.01, coeffn
  // 0.980 and coefft 0.198; their squares add up to 1, so the speed is kept. Without Coriolis they
  // are 1 and 0.
  const double coeffn = (1 - control.cn * control.cncomplement * turn * turn) / divisor,
               coefft = turn / divisor;
  foreachface(*coeffdata.gridgeom, useprt, prtgrid, [&](int k) {
    coeffdata.facebterm(k) = coeffn * coeffdata.faceunadv(k) + coefft * coeffdata.faceutadv(k) +
                             control.dt * faceacceleration(coeffdata, control, setup, k);
  });
  // Must come after the loop, which overwrites facebterm. Without useprt the null pointer keeps
  // any listed face from being skipped.
  subtractminorlosses(coeffdata, setup, control.dt, useprt ? prtgrid : nullptr, facevel);
}

void postcoeffsv(coeffsvdata& coeffdata, const solvercontroltype& control, const hydraulicsetuptype& setup,
                 View1<double> facevel, View2<double> faceulr, View2<double> facevlr, View2<double> nodeu,
                 View2<double> nodev, View1<const double> cellhrise, bool useprt,
                 const gridprtgeomtype* prtgrid)
{
  // The face velocities come first, as the vectors are built from them.
  computecoeffsvfacevel(coeffdata, control, setup, facevel, cellhrise, useprt, prtgrid);
  computeuvsv(coeffdata, facevel, faceulr, facevlr, nodeu, nodev, useprt, prtgrid, true);
}

void computeuvsv(coeffsvdata& coeffdata, View1<const double> facevel, View2<double> faceulr,
                 View2<double> facevlr, View2<double> nodeu, View2<double> nodev, bool useprt,
                 const gridprtgeomtype* prtgrid, bool computenodevel)
{
  // Both interpolations below read the areas set here, and the one for the nodes also needs the
  // finished face vectors. If computenodevel is off, nodeu and nodev are left untouched.
  findbanks(coeffdata, useprt, prtgrid);
  faceinterp::computeinterpwetfaces(coeffdata.velfaceinterp, *coeffdata.gridgeom, coeffdata.facejointarea,
                                    coeffdata.bdrycellfromface, facevel, faceulr, facevlr, useprt, prtgrid);
  if (computenodevel)
    nodeinterp::computeinterpwetnodes(*coeffdata.gridgeom, coeffdata.facejointarea, coeffdata.isnodebdry,
                                      faceulr, facevlr, nodeu, nodev, useprt, prtgrid);
}

// The acceleration due to advection, from the faceunadv of the last precoeffsv: a start velocity
// of 3, 2.5 at the foot and dt = 10 give 0.05.
void computefaceadvectiontermsv_r(const coeffsvdata& coeffdata, const solvercontroltype& control,
                                  const hydraulicsetuptype& setup, View1<float> term)
{
  foreachitem(coeffdata.gridgeom->e,
              [&](int k) { term(k) = float((setup.faceinivel(k) - coeffdata.faceunadv(k)) / control.dt); });
}

void computefacecoriolistermsv_r(const coeffsvdata& coeffdata, const solvercontroltype& control,
                                 const hydraulicsetuptype&, View1<float> term)
{
  // Uses the tangential velocity at the foot as it is, without the weights between old and new in
  // computefacebtermall.
  foreachitem(coeffdata.gridgeom->e, [&](int k) { term(k) = float(control.flat * coeffdata.faceutadv(k)); });
}

} // namespace surface::solvercoeffsv
