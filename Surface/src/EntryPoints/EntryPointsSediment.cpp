// The sediment model isn't part of the system yet: each of its entry points says so and returns.
#include "Common/src/Log.h"
#include "Surface/src/EntryPoints/EntryPoints.h"

namespace {

void refuse(std::string_view entrypoint)
{
  surface::printline("ERROR: ", entrypoint, ": This version computes no sediment");
}

} // namespace

void INITBASINSEDIMENT(const std::int32_t*, const char*, std::int64_t) { refuse("INITBasinSediment"); }

void SETSEDIMENTPROPERTIES(const std::int32_t*, const double*, const double*, const double*, const double*,
                           const double*)
{
  refuse("SETSedimentProperties");
}

void INITSUBBASINSEDIMENT(const char*, std::int64_t) { refuse("INITSubbasinSediment"); }

void SETGRAINSIZEFRACTIONS(const char*, const std::int32_t*, const std::int32_t*, const double*, std::int64_t)
{
  refuse("SETGrainSizeFractions");
}

void SETSEDIMENTTRANSPORTPARAMETERS(const char*, const double*, const std::int32_t*, const double*,
                                    const double*, const double*, std::int64_t)
{
  refuse("SETSedimentTransportParameters");
}

void SETTRANSPORTPOTENTIALMETHOD(const char*, const char*, std::int64_t, std::int64_t)
{
  refuse("SETTransportPotentialMethod");
}

void SETFALLVELOCITYMETHOD(const char*, const char*, std::int64_t, std::int64_t)
{
  refuse("SETFallVelocityMethod");
}

void SETCOHESIVETRANSPORTMETHOD(const char*, const char*, const std::int32_t*, const double*, const double*,
                                const double*, const double*, std::int64_t, std::int64_t)
{
  refuse("SETCohesiveTransportMethod");
}

void CHECKSEDIMENTSETUP(const char*, std::int64_t) { refuse("CHECKSedimentSetup"); }

void SETSUBBASINMOBILITYFACTOR(const char*, const double*, std::int64_t)
{
  refuse("SETSubbasinMobilityFactor");
}

void INITBOUNDARYEQUILIBRIUMLOAD(const char*, const char*, const std::int32_t*, std::int32_t*, const double*,
                                 std::int64_t, std::int64_t)
{
  refuse("INITBoundaryEquilibriumLoad");
}

void INITBOUNDARYTOTALLOAD(const char*, const char*, const std::int32_t*, std::int32_t*, const double*,
                           std::int64_t, std::int64_t)
{
  refuse("INITBoundaryTotalLoad");
}

void SETBOUNDARYVALUETOTALLOAD(const char*, const char*, const double*, std::int64_t, std::int64_t)
{
  refuse("SETBoundaryValueTotalLoad");
}

void SETBOUNDARYVALUETOTALLOADGRAIN(const char*, const char*, const double*, const std::int32_t*,
                                    std::int64_t, std::int64_t)
{
  refuse("SETBoundaryValueTotalLoadGrain");
}

void SOLVESUBBASINFLOWSEDIMENT(const char*, const std::int32_t*, const double*, const double*, const double*,
                               const double*, const double*, std::int64_t)
{
  refuse("SOLVESubbasinFlowSediment");
}

void GETSUBBASINCELLBEDCHANGE(const char*, double*, const std::int32_t*)
{
  refuse("GETSubbasinCellBedChange");
}

void GETSUBBASINCELLBEDCHANGEGRAIN(const char*, double*, const std::int32_t*, const std::int32_t*)
{
  refuse("GETSubbasinCellBedChangeGrain");
}

void GETSUBBASINCELLACTIVEFRACTION(const char*, double*, const std::int32_t*, const std::int32_t*)
{
  refuse("GETSubbasinCellActiveFraction");
}

void GETSUBBASINCELLTOTALCONCENTRATION(const char*, double*, const std::int32_t*)
{
  refuse("GETSubbasinCellTotalConcentration");
}

void GETSUBBASINCELLTOTALCONCENTRATIONGRAIN(const char*, double*, const std::int32_t*, const std::int32_t*)
{
  refuse("GETSubbasinCellTotalConcentrationGrain");
}

void GETBOUNDARYTOTALLOAD(const char*, const char*, double*) { refuse("GETBoundaryTotalLoad"); }

void GETBOUNDARYTOTALLOADGRAIN(const char*, const char*, double*, const std::int32_t*)
{
  refuse("GETBoundaryLoad");
}

void GETBOUNDARYTOTALCONCENTRATION(const char*, const char*, double*)
{
  refuse("GETBoundaryTotalConcentration");
}

void GETBOUNDARYTOTALCONCENTRATIONGRAIN(const char*, const char*, double*, const std::int32_t*)
{
  refuse("GETBoundaryTotalConcentrationGrain");
}
