// Sediment at a subbasin's boundaries: what they bring in each time step, and what passed through them. A ton
// is 2000 lb. Loads and discharges are positive out of the mesh, but the host's load is one that comes in.
#pragma once

#include "Surface/src/Boundaries/SubbasinBc.h"

namespace surface {

struct sedregiontype;

namespace subbasinbcmodule {

// Water that enters carries what its cell neither takes up nor drops. Every boundary has this kind unless it
// is given another.
void initsubbasinbceqload(std::string_view subbasinname, std::string_view boundaryname,
                          View1<const int> boundaryfaces, View1<const double> boundaryfractions);
// It carries the load that the host gives for each period.
void initsubbasinbctotalload(std::string_view subbasinname, std::string_view boundaryname,
                             View1<const int> boundaryfaces, View1<const double> boundaryfractions);
// Keeps a table (stage, class), and brings clear water.
void initsubbasinbcloadratingcurve(std::string_view subbasinname, std::string_view boundaryname,
                                   View1<const int> boundaryfaces, View1<const double> boundaryfractions,
                                   View1<const double> stagevals, View2<const double> stageloads);

// Hands the boundaries to the sediment's transport, and starts without rain and bed change.
void linksubbasinbcsediment(subbasinbctype& subbasinbc, sedregiontype& sedregion);
// Reports the subbasin's boundaries, and links them.
void initsubbasinbcsediment(std::string_view subbasinname);

// Tons in the next period: shared out like the bed's surface beside the boundary, or of one class.
void updatesubbasintotalloadbc(std::string_view subbasinname, std::string_view boundaryname,
                               double totalload);
void updatesubbasintotalloadgrainbc(std::string_view subbasinname, std::string_view boundaryname, double load,
                                    int grain);

// Before a time step: the rain, the loads and the bed.
void setupsubbasinbcsediment(subbasinbctype& subbasinbc, sedregiontype& sedregion,
                             View1<const double> cellexcess, View1<const double> cellprecip);
// The period's rain and what runs off of it, ft/s.
void setupsubbasinbcsedimentinternal(subbasinbctype& subbasinbc, View1<const double> cellexcess,
                                     View1<const double> cellprecip);
// Shares each load among the faces through which the flow's last step let water in; warmfac scales it.
void setupsubbasinbcsedimentexternal(subbasinbctype& subbasinbc, sedregiontype& sedregion, double warmfac);
// In a period the bed is a store without end: it neither sorts nor moves.
void fixsubbasinbed(sedregiontype& sedregion);

// After a time step: count what passed through the boundaries, and what the bed gained.
void postprocesssubbasinbcloads(subbasinbctype& subbasinbc, sedregiontype& sedregion);
// From discharges in tons per day.
void postprocessbcloads(bctype& bc, double dt, View2<const double> cellseddischarge);
void postprocesssubbasinbcbedchange(subbasinbctype& subbasinbc, const sedregiontype& sedregion);

// The least and the greatest bed change of the last step, ft, and their cells.
struct bedchangestats {
  double dzbmin = largestnumber;
  int celldzbmin = 0;
  double dzbmax = unsetnumber;
  int celldzbmax = 0;
};
bedchangestats computesubbasinbcbedchangestats(const sedregiontype& sedregion);

// Of the last time step: discharges in tons per day, concentrations in mg/L. A face inside the mesh has 0.
double computeboundarysedimentdischargetotal(const bctype& bc, const subbasinbctype& subbasinbc);
double computeboundarysedimentconcentrationtotal(const bctype& bc, const subbasinbctype& subbasinbc);
double computeboundarysedimentconcentrationgrain(const bctype& bc, const subbasinbctype& subbasinbc,
                                                 int grain);
void computeboundaryfacesedimentdischargetotal(const bctype& bc, const subbasinbctype& subbasinbc,
                                               View1<double> facedischargetotal);
void computeboundaryfacesedimentconcentrationtotal(const bctype& bc, const subbasinbctype& subbasinbc,
                                                   View1<double> faceconctotal);
void computeboundaryfacesedimentconcentrationgrain(const bctype& bc, const subbasinbctype& subbasinbc,
                                                   int grain, View1<double> faceconcgrain);
// Of the period so far; 0 when no time or no water has passed.
double computeboundaryaveragesedimentdischargetotal(const bctype& bc, const subbasinbctype& subbasinbc);
void computeboundaryaveragefacesedimentdischargetotal(const bctype& bc, const subbasinbctype& subbasinbc,
                                                      View1<double> facedischargetotal);
double computeboundaryaveragesedimentconcentrationtotal(const bctype& bc, const subbasinbctype& subbasinbc);

// The sum of a table (face, class) of loads, and such a load in each ft3 that has passed.
double sumofloads(View2<const double> loads);
double loadpervolume(const bctype& bc, double load);

} // namespace subbasinbcmodule
} // namespace surface
