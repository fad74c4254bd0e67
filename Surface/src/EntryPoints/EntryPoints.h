// What the host can ask for. Every argument comes by address, except the lengths of the texts at the end.
// A name is a field of 32 characters, padded with blanks; cells, faces and nodes count from 0.
#pragma once

#include <cstdint>

extern "C" {

// The whole basin.
void SETLOGFILE(const char* filename, std::int64_t length);
void SETUNITSYSTEM(const std::int32_t* ismetric);
void INITBASINFLOW(const std::int32_t* numsubbasins, const char* subbasinnames, std::int64_t length);
void INITBASINSEDIMENT(const std::int32_t* numsubbasins, const char* subbasinnames, std::int64_t length);
void DEALLOCATESUBBASINS();

// Mesh and tables of a subbasin. The index arrays count from 1 afterwards, and Manning's n has its inner
// unit.
void INITSUBBASINGEOMETRY(const char* subbasinname, const std::int32_t* numcells,
                          const std::int32_t* numcellsint, const std::int32_t* numcellfaces,
                          const std::int32_t* maxnodespercell, const double* cellcoord,
                          const double* cellbatha, std::int32_t* cellfaceorieninfo,
                          std::int32_t* cellfaceorienval, std::int32_t* cellnodeidx,
                          const std::int32_t* numnodes, const std::int32_t* numnodecells,
                          const double* nodecoord, std::int32_t* nodecellinfo, std::int32_t* nodecellval,
                          std::int32_t* nodefaceorieninfo, std::int32_t* nodefaceorienval,
                          const std::int32_t* numfaces, const double* facenormal, const double* facelength,
                          std::int32_t* facenodeidx, std::int64_t length);
void INITSUBBASINBATHYMETRY(const char* subbasinname, const std::int32_t* numcells,
                            const std::int32_t* numcellbathy, const std::int32_t* numfaces,
                            const std::int32_t* numfacebathy, std::int32_t* cellvolelevinfo,
                            const double* cellvolelevval, std::int32_t* faceareaelevinfo,
                            double* faceareaelevval, std::int64_t length);

// Boundaries by name. The faces count from 1 afterwards.
void INITBOUNDARYNORMALDEPTH(const char* subbasinname, const char* boundaryname,
                             const std::int32_t* numboundaryfaces, std::int32_t* boundaryfaces,
                             const double* boundaryfractions, const double* slope, std::int64_t length1,
                             std::int64_t length2);
void INITBOUNDARYSTAGE(const char* subbasinname, const char* boundaryname,
                       const std::int32_t* numboundaryfaces, std::int32_t* boundaryfaces,
                       const double* boundaryfractions, const double* slope, std::int64_t length1,
                       std::int64_t length2);
void INITBOUNDARYFLOW(const char* subbasinname, const char* boundaryname,
                      const std::int32_t* numboundaryfaces, std::int32_t* boundaryfaces,
                      const double* boundaryfractions, const double* slope, std::int64_t length1,
                      std::int64_t length2);
void INITBOUNDARYRATINGCURVE(const char* subbasinname, const char* boundaryname,
                             const std::int32_t* numboundaryfaces, std::int32_t* boundaryfaces,
                             const double* boundaryfractions, const std::int32_t* numstages,
                             const double* stages, const double* flows, std::int64_t length1,
                             std::int64_t length2);
void INITBOUNDARYEQUILIBRIUMLOAD(const char* subbasinname, const char* boundaryname,
                                 const std::int32_t* numboundaryfaces, std::int32_t* boundaryfaces,
                                 const double* boundaryfractions, std::int64_t length1, std::int64_t length2);
void INITBOUNDARYTOTALLOAD(const char* subbasinname, const char* boundaryname,
                           const std::int32_t* numboundaryfaces, std::int32_t* boundaryfaces,
                           const double* boundaryfractions, std::int64_t length1, std::int64_t length2);

// Series instead of values for each period. These faces count from 1.
void INITSubbasinStageHydrographBC(const char* subbasinname, const char* boundaryname,
                                   const std::int32_t* numboundaryfaces, const std::int32_t* boundaryfaces,
                                   const double* boundaryfractions, const std::int32_t* numtimestages,
                                   const double* timehours, const double* timestages, const double* slope,
                                   std::int64_t length1, std::int64_t length2);
void INITSubbasinFlowHydrographBC(const char* subbasinname, const char* boundaryname,
                                  const std::int32_t* numboundaryfaces, const std::int32_t* boundaryfaces,
                                  const double* boundaryfractions, const std::int32_t* numtimeflows,
                                  const double* timehours, const double* timeflows, std::int64_t length1,
                                  std::int64_t length2);
void INITSubbasinBCPrecipHyetograph(const char* subbasinname, const std::int32_t* numtimes,
                                    const double* times, const double* percumdepths, std::int64_t length);

// Values of a boundary for the next period: ft3/s, ft, and the short tons that enter in it. The class of a
// load counts from 1.
void SETBOUNDARYVALUEFLOW(const char* subbasinname, const char* boundaryname, const double* flow,
                          std::int64_t length1, std::int64_t length2);
void SETBOUNDARYVALUESTAGE(const char* subbasinname, const char* boundaryname, const double* stage,
                           std::int64_t length1, std::int64_t length2);
void SETBOUNDARYVALUETOTALLOAD(const char* subbasinname, const char* boundaryname, const double* totalload,
                               std::int64_t length1, std::int64_t length2);
void SETBOUNDARYVALUETOTALLOADGRAIN(const char* subbasinname, const char* boundaryname, const double* load,
                                    const std::int32_t* grainindex, std::int64_t length1,
                                    std::int64_t length2);

// Run parameters and the initial state.
void SETSUBBASINNUMBERTHREADS(const char* subbasinname, const std::int32_t* numthreads, std::int64_t length);
void SETSUBBASINIMPLICITFACTOR(const char* subbasinname, const double* theta, std::int64_t length);
void SETSUBBASINMOBILITYFACTOR(const char* subbasinname, const double* mobilityfactor, std::int64_t length);
void SETSUBBASINCONTROLPARAMETERS(const char* subbasinname, const double* courantmax,
                                  const double* timestepmaxsec, const double* toleranceinner,
                                  const double* tolerance, const std::int32_t* maxiterations,
                                  std::int64_t length);
void INITSUBBASINFLOW(const char* subbasinname, std::int64_t length);
void INITSUBBASINFLOWSTATE(const char* subbasinname, std::int64_t length);

// Sediment: feet and pounds, whatever the unit system. Fractions are by (class, cell).
void SETSEDIMENTPROPERTIES(const std::int32_t* numberlimits, const double* grainsizelimits,
                           const double* specificgravity, const double* unitweightclay,
                           const double* unitweightsilt, const double* unitweightsand);
void INITSUBBASINSEDIMENT(const char* subbasinname, std::int64_t length);
void SETGRAINSIZEFRACTIONS(const char* subbasinname, const std::int32_t* numcells,
                           const std::int32_t* numfractions, const double* fractions, std::int64_t length);
void SETSEDIMENTTRANSPORTPARAMETERS(const char* subbasinname, const double* kss,
                                    const std::int32_t* numbercells, const double* manningscalefactor,
                                    const double* loadscalefactor, const double* adaptationcoeff,
                                    std::int64_t length);
void SETTRANSPORTPOTENTIALMETHOD(const char* subbasinname, const char* methodname, std::int64_t length1,
                                 std::int64_t length2);
void SETFALLVELOCITYMETHOD(const char* subbasinname, const char* methodname, std::int64_t length1,
                           std::int64_t length2);
void SETCOHESIVETRANSPORTMETHOD(const char* subbasinname, const char* methodname,
                                const std::int32_t* numbercells, const double* shearthreshold,
                                const double* erosionrate, const double* masserosionthreshold,
                                const double* masserosionrate, std::int64_t length1, std::int64_t length2);
void setsubbasinsheetsplasherodibility_(const char* subbasinname, const double* kss,
                                        const std::int32_t* numbercells, std::int64_t length);
void CHECKSEDIMENTSETUP(const char* subbasinname, std::int64_t length);
// Clear water over the bed that was given, and no bed change; a part of INITSUBBASINFLOWSTATE.
void initsubbasinsedimentstate_(const char* subbasinname, std::int64_t length);

// Time: the start of a period in hours, its length in seconds, the warm-up in minutes.
void INITSUBBASINWARMUP(const char* subbasinname, const double* warmupperiod, const double* warmupfraction,
                        std::int64_t length);
void SOLVESUBBASINFLOW(const char* subbasinname, const std::int32_t* numcells, const double* cellflow,
                       const double* timebegperiodhrs, const double* timeperiodsec, std::int64_t length);
void SOLVESUBBASINFLOWSEDIMENT(const char* subbasinname, const std::int32_t* numcells, const double* cellflow,
                               const double* cellexcess, const double* cellprecip,
                               const double* timebegperiodhrs, const double* timeperiodsec,
                               std::int64_t length);

// Results of cells and faces; the count says how many values the caller has room for.
void GETSUBBASINCELLAREAWET(const char* subbasinname, double* cellareawet, const std::int32_t* numcells);
void GETSUBBASINCELLVOLUME(const char* subbasinname, double* cellvolume, const std::int32_t* numcells);
void GETSUBBASINCELLWATERLEVEL(const char* subbasinname, double* cellwaterlevel,
                               const std::int32_t* numcells);
void GETSUBBASINCELLVELOCITY(const char* subbasinname, double* cellvelocity, const std::int32_t* numcells);
void GETSUBBASINFACEVELOCITY(const char* subbasinname, double* facevelocity, const std::int32_t* numfaces);
void GETSUBBASINCELLBEDCHANGE(const char* subbasinname, double* cellbedchange, const std::int32_t* numcells);
void GETSUBBASINCELLBEDCHANGEGRAIN(const char* subbasinname, double* cellbedchange,
                                   const std::int32_t* numcells, const std::int32_t* grainindex);
void GETSUBBASINCELLACTIVEFRACTION(const char* subbasinname, double* cellfraction,
                                   const std::int32_t* numcells, const std::int32_t* grainindex);
void GETSUBBASINCELLTOTALCONCENTRATION(const char* subbasinname, double* cellconcentration,
                                       const std::int32_t* numcells);
void GETSUBBASINCELLTOTALCONCENTRATIONGRAIN(const char* subbasinname, double* cellconcentration,
                                            const std::int32_t* numcells, const std::int32_t* grainindex);
// Concentration times unit flow, mg/L × ft2/s.
void GETSUBBASINCELLTOTALTRANSPORTRATE(const char* subbasinname, double* celltransportrate,
                                       const std::int32_t* numcells);
void GETSUBBASINCELLTOTALTRANSPORTRATEGRAIN(const char* subbasinname, double* celltransportrate,
                                            const std::int32_t* numcells, const std::int32_t* grainindex);
// The load isn't split: bed load and suspended load are given as the total concentration.
void getsubbasincellbedtransportrate_(const char* subbasinname, double* values, const std::int32_t* numcells);
void getsubbasincellbedtransportrategrain_(const char* subbasinname, double* values,
                                           const std::int32_t* numcells, const std::int32_t* grainindex);
void getsubbasincellsuspendedconcentration_(const char* subbasinname, double* values,
                                            const std::int32_t* numcells);
void getsubbasincellsuspendedconcentrationgrain_(const char* subbasinname, double* values,
                                                 const std::int32_t* numcells,
                                                 const std::int32_t* grainindex);

// Results of boundaries over the last period.
void GETBOUNDARYOUTFLOW(const char* subbasinname, const char* boundaryname, double* outflow);
void GETBOUNDARYSTAGE(const char* subbasinname, const char* boundaryname, double* stage);
void GETBOUNDARYTOTALLOAD(const char* subbasinname, const char* boundaryname, double* totalload);
void GETBOUNDARYTOTALLOADGRAIN(const char* subbasinname, const char* boundaryname, double* load,
                               const std::int32_t* grainindex);
void GETBOUNDARYTOTALCONCENTRATION(const char* subbasinname, const char* boundaryname,
                                   double* totalconcentration);
void GETBOUNDARYTOTALCONCENTRATIONGRAIN(const char* subbasinname, const char* boundaryname,
                                        double* concentration, const std::int32_t* grainindex);
// The load isn't split at a boundary either: the suspended concentration is given as 0.
void getboundarysuspendedconcentration_(const char* subbasinname, const char* boundaryname,
                                        double* concentration);
void getboundarysuspendedconcentrationgrain_(const char* subbasinname, const char* boundaryname,
                                             double* concentration, const std::int32_t* grainindex);
void GETSUBBASINOUTFLOW(const char* subbasinname, double* outflow);

// The latest time step as a row of a step log: positions 3 to 20 for the flow and 3 to 27 for the sediment,
// as far as the array has them. Only the flow's row follows the unit system.
void GETSUBBASINLOGFLOW(const char* subbasinname, const std::int32_t* numarray, double* array);
void GETSUBBASINLOGSEDIMENT(const char* subbasinname, const std::int32_t* numarray, double* array);
// Prints a block about the flow. The three numbers say where the caller stands in its period.
void statussubbasin(const char* subbasinname, const double* timebegstephrs, const std::int32_t* substep,
                    const double* timeremainingsec, std::int64_t length);
}
