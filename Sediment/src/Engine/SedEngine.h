// The engine of one sediment region: its bed, its terrain, its coefficients and the transport of its loads.
#pragma once

#include "Sediment/src/Bed/SedBed.h"
#include "Sediment/src/Coefficients/SedCoeffData.h"
#include "Sediment/src/Setup/SedControl.h"
#include "Sediment/src/Setup/SedConvergence.h"
#include "Sediment/src/Setup/SedSetup.h"
#include "Sediment/src/Terrain/SedBathy.h"
#include "Transport/src/Engine/TranEngine.h"

namespace surface {

struct solverenginetype;

// The members point into each other and into the flow region, which must outlive them: an engine never moves.
struct sedenginetype {
  int idx = 0; // of the region
  Text<16> name;
  int numgrains = 0;
  int numcellsint = 0;
  int numcells = 0;
  int numfaces = 0;
  int periodcounter = 0;

  // Not its own
  sedgrainstype* sedgrains = nullptr;
  sedparalleltype* sedparallel = nullptr;
  sedcontroltype* sedcontrol = nullptr;
  View1<double> flowlevels; // of all cells; that of a dry cell moves with its bed

  sedbedtype sedbed;
  sedbathytype sedbathy;
  sedcoeffdatatype sedcoeffdata;
  // Their states are the concentrations of the classes, slug/ft3. Only those of the solved loads have arrays.
  tranenginetype tranenginetot;
  tranenginetype tranenginebed;
  tranenginetype tranenginesus;

  // Scratch of a step, made when the settings first ask for it
  Array2<double> settlingstate; // (cell, class): total load between the start and the end of the step
  Array1<int> indexcellmoved;   // the cells whose bed the step moves

  sedenginetype() = default;
  sedenginetype(const sedenginetype&) = delete;
  sedenginetype& operator=(const sedenginetype&) = delete;
};

namespace sedenginemodule {

inline auto& tranengineof(auto& sedengine, loadkind kind)
{
  return ofload(kind, sedengine.tranenginetot, sedengine.tranenginebed, sedengine.tranenginesus);
}

void initsedengine(sedenginetype& sedengine, sedsizetype& sedsize, sedcontroltype& sedcontrol,
                   sedgrainstype& sedgrains, sedparalleltype& sedparallel, solverenginetype& engine,
                   geom2dtype& geom2d, bathstatetype& facebathstate);
// Leaves a transport engine for each solved load and for no other, as after cards have chosen another model.
void initsedenginetransport(sedenginetype& sedengine, sedcontroltype& sedcontrol);
void allocatesedengine(sedenginetype& sedengine, const sedsizetype& sedsize);
void deallocatesedengine(sedenginetype& sedengine);

// Checks the members, and settles the limits of the outer iterations.
void checksedengine(sedenginetype& sedengine, sedcontroltype& sedcontrol);
void printsedengine(sedenginetype& sedengine, sedcontroltype& sedcontrol, bool issi);
void statussedenginetran(sedenginetype& sedengine, sedcontroltype& sedcontrol);
void writesedenginelinearsystem(sedenginetype& sedengine, sedcontroltype& sedcontrol);

// Restart records. The reader needs an engine of the same size with the same loads.
void writesedengine(sedenginetype& sedengine, sedcontroltype& sedcontrol, int fid);
void restartsedengine(sedenginetype& sedengine, sedcontroltype& sedcontrol, int fid);

// The total load of one class in all internal cells, slug/ft3.
void setsedengineconctotarray_r(sedenginetype& sedengine, int grain, View1<const float> conctotarray);

} // namespace sedenginemodule
} // namespace surface
