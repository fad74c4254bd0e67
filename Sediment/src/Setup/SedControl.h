// The settings of a sediment region. Lengths are in ft, times in s, concentrations and densities in slug/ft3,
// stresses in lb/ft2. "Tot", "bed" and "sus" are the total, the bed and the suspended load.
#pragma once

#include "Common/src/Arrays.h"
#include "Common/src/Numbers.h"
#include "Sediment/src/Setup/SedMethods.h"
#include "Transport/src/Settings/TranControl.h"

namespace surface {

struct sedgrainstype;
struct sedparalleltype;
struct sedsizetype;
struct solvercontroltype;

enum class loadkind { total, bed, suspended };
inline constexpr loadkind loadkinds[] = {loadkind::total, loadkind::bed, loadkind::suspended};

// The one of three twins that belongs to a load.
template <class T>
constexpr T& ofload(loadkind kind, T& total, T& bed, T& suspended)
{
  return kind == loadkind::total ? total : kind == loadkind::bed ? bed : suspended;
}

// Arrays have an entry for each grain class, but for the columns of tables.
struct sedcontroltype {
  bool calcsed = false;
  bool calcsubcellmorphchgfrac = false;
  bool calcsubfacemorphchgfrac = false;
  int numthreads = 1; // as requested; 0 asks for all processors
  int numgrains = 0;
  int numwater = 1;
  int inittype = transportcontrol::firststep; // at nostep all sediment stands still

  // Time
  double dt = 0;
  double dtmorph = 0; // what the bed ages in a step
  double dtmorphinv = 1;
  int periodmultiplier = 1; // steps of the flow in one of the sediment
  double periodlength = 0;
  double dtstep = 0; // of the flow

  // What is computed. The update derives the switches of the loads, the check the others.
  int sedtranmodel = tranmodel::total;
  bool calctrantot = true;
  bool calctranbed = false;
  bool calctransus = false;
  bool calcnoncohesives = true;
  bool calccohesives = false;
  bool calcflocculation = false;

  // Erosion and deposition
  double erosrateconst = -1; // slug/(ft2 s); negative: not given
  int erostotwetnoncohmixedmethodid = erosmixed::limited;
  double fraccohminerosmixed = 0.05; // cohesive fractions between which that limit sets in
  double fraccohmaxerosmixed = 0.3;
  int erostotwetnoncohmethodid = eros::adaptation;
  int depototwetnoncohmethodid = depo::adaptation;
  int erostotwetcohmethodid = eros::linear;
  int depototwetcohmethodid = depo::winterwerp;
  double depocritshear = 0;
  int erostotdrymethodid = eros::none;
  int erossubcellmethodid = erossubcell::constant;
  int deposubcellmethodid = deposubcell::constant;
  double erossubcellexp = 0.2; // of the depth, as a weight
  double deposubcellexp = 0.2;

  // Transport potential
  int tranpottotwetmethodid = tranpot::none; // methods that are left open follow from this formula
  int tranpotbedwetmethodid = tranpot::none;
  int tranpotsuswetmethodid = tranpot::none;
  bool tranpotlim = false;
  int tranpottotrillmethodid = tranpot::none;

  // Adaptation
  bool adaptcoefflim = false;
  int adapttotmethodid = adapttot::none;
  double adaptlengthtot = 30;
  double adapteroslengthtot = 10;
  double adaptdepolengthtot = 30;
  double adapttimetot = 5;
  double adaptcoefftot = 0.1;
  int adaptbedmethodid = adaptbed::none;
  double adaptlengthbed = 30;
  double adapteroslengthbed = 30;
  double adaptdepolengthbed = 30;
  double adapttimebed = 5;
  double adaptdepthfactorbed = 7;
  int adaptsusmethodid = adaptsus::none;
  double adaptlengthsus = 30;
  double adapteroslengthsus = 30;
  double adaptdepolengthsus = 30;
  double adapttimesus = 5;
  double adaptcoeffsus = 0.5;

  // Outer iterations
  int minouteriter = 1;
  int maxouteriter = 3;
  double tolconccormaxabs = 1.9403203259303517e-08; // 0.01 mg/L
  double tolconccorrms = 1.9403203259303514e-09;    // 0.001 mg/L
  double tolfracgrain = 1e-5;                       // of a class's fraction of the active layer

  // Coefficients of single formulas
  double coeffmpm = 8; // Meyer-Peter and Muller
  double expmpm = 1.5;
  double coefflc = 0.01; // Laursen and Copeland
  double explc = 1;
  double expenrichment = 0.2; // erosion of dry areas
  double dripdiam = 0.0016764;
  double covdrain = 0.5;
  int critsheardrydensitymethodid = critsheardrydensity::none;
  double betaowen = 2.4;
  double knicholson = 1e-5;
  double nnicholson = 1.5;

  // Scale factors
  double scaletot = 1;
  double scalebed = -1; // negative: that of the total load
  double scalesus = -1;
  double scalemorph = 1;
  double scalemobility = 1;

  // Bed change
  bool updatebedelevation = false;
  bool calcbedslopeterm = false;
  double coeffbedslopebase = 0;
  bool depthchangeconccorr = true;
  const double* grav = nullptr; // the flow's, ft/s2
  bool calcaval = false;
  int maxiteraval = 0;
  double relaxaval = 0.25;
  double sloperepose = 0.624869351909327; // tangent of 32 degrees

  // Dry density and consolidation
  int drydensitymethodid = drydensitybulk::constant;
  int drydensitydepononcohmethodid = drydensitydepononcoh::colby;
  int drydensitydepocohmethodid = drydensitydepocoh::colby;
  int drydensitydepomixedmethodid = drydensitydepomixed::colby;
  bool calcconsol = false;
  int consolmethodid = consol::none;
  int numconsol = 0; // rows of the table: natural logarithms of dry density by age
  Array1<double> logdrydensitytable;
  Array1<double> logtimetable;
  double consolcoeffsandgravel = 0;
  double consolcoeffsilt = 5.7;
  double consolcoeffclay = 16;

  // Coefficients of the transport equations
  double maxconctot = 2.890528365955755;
  double maxconcbed = 2.890528365955755;
  double maxconcsus = 2.890528365955755;
  int bedloadvelmethodid = bedloadvel::none;
  int corfactotmethodid = corfac::none;
  int corfacbedmethodid = corfac::none;
  int corfacsusmethodid = corfac::none;
  Array1<double> corfactot, corfacbed, corfacsus;
  int advcoefftotmethodid = advcoeff::none;
  int advcoeffbedmethodid = advcoeff::none;
  int advcoeffsusmethodid = advcoeff::none;
  Array1<double> advcoefftot, advcoeffbed, advcoeffsus;
  double coeffdiffbed = 0.1;
  double coeffdiffsus = 0.2;
  int schmidtmethodid = schmidt::vanrijn;
  double schmidtconst = 1;
  int diffcoefftotmethodid = diffcoeff::none;
  int diffcoeffbedmethodid = diffcoeff::none;
  int diffcoeffsusmethodid = diffcoeff::none;
  Array1<double> diffcoefftot, diffcoeffsus, diffcoeffbed; // ft2/s

  // Incipient motion
  int incipmotionnoncohmethodid = incipmotion::unassigned;
  Array1<double> thetacruser; // critical Shields numbers and shears; absent until given
  Array1<double> taucruser;
  int incipmotionmixedmethodid = incipmotionmixed::none;
  double fraccohmin = 0.05; // cohesive fractions between which that correction sets in
  double fraccohmax = 0.3;
  int incipmotionslopemethodid = incipmotionslope::none;
  bool calccritshearcor = false; // which critical value the corrections act on: one at most
  bool calccritshieldscor = false;
  bool calccritcurvelcor = false;

  // Fall velocity
  int fallvelgrainmethodid = fallvelgrain::vanrijn;
  int fallvelflocmethodid = fallvelfloc::none;
  int fallvelhindmethodid = fallvelhind::none;
  int numfloc = 0; // rows of the table: fall velocity by concentration
  Array1<double> concfloc;
  Array1<double> fallvelfloc;
  Array1<double> logconcfloc;
  Array1<double> logfallvelfloc;
  int indmax = 0;                      // the first row with the greatest velocity
  double afloc = 0.32808398950131235;  // Hwang's coefficients: 0.1 m/s
  double bfloc = 0.019403203259303514; // 10 kg/m3
  double cmfloc = 2;
  double cnfloc = 2;
  double enrz = 4; // the exponent of Richardson and Zaki

  // Hiding and exposure
  int hidexpmethodid = hidexp::unassigned;
  double cmhidexp = -1;     // the exponent; negative: that of the transport formula
  double varsigmamin = 0.1; // bounds of the correction
  double varsigmamax = 10;

  int fracsusmethodid = fracsus::none;

  // Bed layers. "db1" is the thickness of the active layer, "db" that of one below it.
  bool updatebedgradation = false;
  int bedsortingmethodid = bedsorting::none;
  int activelayerthicknessmethodid = activelayer::none;
  double f1d90 = 3;  // the active layer as a multiple of d90
  double dbini = -1; // negative: not given
  double db1const = -1;
  double db1min = 0.001;
  double db1max = 0.5;
  double dbmin = 0.01;
  double dbmax = 1;
  double depoexchparam = 0; // of Toro-Escobar

  // Bedforms and roughness
  int ripplemethodid = ripple::none;
  double ripplebiodegradhalflife = 180000;
  double rippleresbioroughness = 0.001;
  int dunemethodid = dune::none;
  int roughtotalmethodid = roughtotal::unassigned;
  double roughscaletotal = 1;
  double manningtotalconst = unsetnumber;
  int roughgrainmethodid = roughgrain::unassigned;
  double roughscalegrain = 1;
  double manninggrainconst = unsetnumber;
  int roughtransportmethodid = roughtransport::unassigned;
  double roughscaletransport = 1;
  int roughripplemethodid = roughripple::unassigned;
  double roughscaleripple = 1;
  int roughmegaripplemethodid = roughmegaripple::unassigned;
  double roughscalemegaripple = 1;
  int roughdunemethodid = roughdune::unassigned;
  double roughscaledune = 1;
  bool updatehydroroughness = false; // the flow takes the bed's roughness

  // All three are initialised, whichever loads are solved.
  trancontroltype trancontroltot, trancontrolbed, trancontrolsus;
  sedparalleltype* sedparallel = nullptr;

  trancontroltype& trancontrol(loadkind kind)
  {
    return ofload(kind, trancontroltot, trancontrolbed, trancontrolsus);
  }
  const trancontroltype& trancontrol(loadkind kind) const
  {
    return ofload(kind, trancontroltot, trancontrolbed, trancontrolsus);
  }
};

inline bool bankscanslide(const sedcontroltype& sedcontrol)
{
  return sedcontrol.maxiteraval > 0 && sedcontrol.relaxaval > 1e-30;
}

// The total load is solved alone; without it the bed load, the suspended load, or both.
inline bool issolvedload(const sedcontroltype& sedcontrol, loadkind kind)
{
  if (sedcontrol.calctrantot) return kind == loadkind::total;
  return ofload(kind, sedcontrol.calctrantot, sedcontrol.calctranbed, sedcontrol.calctransus);
}

template <class Work>
void foreachsolvedload(const sedcontroltype& sedcontrol, const Work& work)
{
  for (const loadkind kind : loadkinds)
    if (issolvedload(sedcontrol, kind)) work(kind);
}

// A coefficient of one load: its method, and the values by class that it may choose.
struct loadcoefficient {
  int methodid;
  const Array1<double>& values;
};
inline loadcoefficient corfacof(const sedcontroltype& sedcontrol, loadkind kind)
{
  return {
      ofload(kind, sedcontrol.corfactotmethodid, sedcontrol.corfacbedmethodid, sedcontrol.corfacsusmethodid),
      ofload(kind, sedcontrol.corfactot, sedcontrol.corfacbed, sedcontrol.corfacsus)};
}
inline loadcoefficient advcoeffof(const sedcontroltype& sedcontrol, loadkind kind)
{
  return {ofload(kind, sedcontrol.advcoefftotmethodid, sedcontrol.advcoeffbedmethodid,
                 sedcontrol.advcoeffsusmethodid),
          ofload(kind, sedcontrol.advcoefftot, sedcontrol.advcoeffbed, sedcontrol.advcoeffsus)};
}
inline loadcoefficient diffcoeffof(const sedcontroltype& sedcontrol, loadkind kind)
{
  return {ofload(kind, sedcontrol.diffcoefftotmethodid, sedcontrol.diffcoeffbedmethodid,
                 sedcontrol.diffcoeffsusmethodid),
          ofload(kind, sedcontrol.diffcoefftot, sedcontrol.diffcoeffbed, sedcontrol.diffcoeffsus)};
}

// The load that stands for all where there is room for only one.
inline loadkind firstsolvedload(const sedcontroltype& sedcontrol)
{
  for (const loadkind kind : loadkinds)
    if (issolvedload(sedcontrol, kind)) return kind;
  return loadkind::total;
}

namespace sedcontrolmodule {

// Whether bed change and sorting are solved together, in every region. Each class then keeps its mass only
// with updatebedgradation. No card sets this.
extern constinit bool isbedchangesortsemicoupled;

// Keeps all choices made so far, but for values by class and tables.
void initsedcontrol(sedcontroltype& sedcontrol, const sedsizetype& sedsize, sedparalleltype& sedparallel,
                    const solvercontroltype& control);
void allocatesedcontrol(sedcontroltype& sedcontrol, int numgrains);
// Single numbers and methods keep their values.
void deallocatesedcontrol(sedcontroltype& sedcontrol);

// Before every step: hands the time step and the switches to the transport of the solved loads.
void updatesedcontrol(sedcontroltype& sedcontrol);
void setsedcontrolnumthreads(sedcontroltype& sedcontrol, int numthreads);

// Chooses what was left open, and stops the process at settings that can't be run.
void checksedcontrol(sedcontroltype& sedcontrol, const sedgrainstype& sedgrains, int maxsedsubcells);
void printsedcontrol(const sedcontroltype& sedcontrol, bool issi);

inline double getsedcontrolbedlayerthicknessmin(const sedcontroltype& sedcontrol) { return sedcontrol.dbmin; }
inline double getsedcontrolbedlayerthicknessmax(const sedcontroltype& sedcontrol) { return sedcontrol.dbmax; }

} // namespace sedcontrolmodule
} // namespace surface
