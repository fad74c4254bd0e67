// Whether a sediment step needs another outer iteration: the transport and the bed both have a say.
#pragma once

#include "Common/src/Arrays.h"
#include "Common/src/Text.h"
#include "Sediment/src/Setup/SedControl.h"
#include "Transport/src/Settings/TranConv.h"

#include <string>

namespace surface {

// With `continuing` the iterations have run out, and the step goes on with what it has.
namespace sedstatus {
enum : int { divergent = -1, converged, iterating, continuing };
}

// The transport's records point at iterouter, so the record stays where it was initialised.
struct sedconvtype {
  int idx = 0;
  Text<64> name;
  int numcells = 0; // 0: not initialised
  int numcellsint = 0;
  int numgrains = 0;
  int maxouteriter = 0;
  int status = sedstatus::continuing;
  int statusbed = sedstatus::continuing;
  int statustran = sedstatus::continuing;
  int iterouter = 0; // 0 before the first

  // The largest change of a fraction of the active layer, and where it is: by (iteration, class), and over
  // all classes by iteration.
  Array2<double> errfk1;
  Array1<double> errf1;
  Array1<int> grainmaxerrfk1;
  Array2<int> cellmaxerrfk1;
  Array2<int> submaxerrfk1;
  Array2<int> statusouterfk1;

  // Avalanching: its sweeps, the moves of the last one, and its largest change of the bed, ft.
  int iteraval = 0;
  int numaval = 0;
  int cellmaxdeltazbaval = 0;
  double deltazbavalmax = 0;

  // All three are initialised, whichever loads are solved.
  tranconvtype tranconvtot, tranconvbed, tranconvsus;

  tranconvtype& tranconv(loadkind kind) { return ofload(kind, tranconvtot, tranconvbed, tranconvsus); }
  const tranconvtype& tranconv(loadkind kind) const
  {
    return ofload(kind, tranconvtot, tranconvbed, tranconvsus);
  }
};

namespace sedconvmodule {

void initsedconv(sedconvtype& sedconv, const sedcontroltype& sedcontrol, int regionindex,
                 std::string_view regionname, View1<const Text<32>> grainnames, int numcells,
                 int numcellsint);
void allocatesedconv(sedconvtype& sedconv, const sedcontroltype& sedcontrol);
// The transport's records are left to their owner.
void deallocatesedconv(sedconvtype& sedconv);
// Makes room for as many iterations as the settings now allow.
void checksedconv(sedconvtype& sedconv, const sedcontroltype& sedcontrol);

// At the start of a step.
void resetsedconv(sedconvtype& sedconv);
// After each outer iteration. The last one that has a row never ends with `iterating`.
void computesedconv(sedconvtype& sedconv, const sedcontroltype& sedcontrol, int numhardcells);
void updatesedconvstatustran(sedconvtype& sedconv, int statusouterall);
void updatesedconvstatusbed(sedconvtype& sedconv, const sedcontroltype& sedcontrol);

inline bool continuesedconv(const sedconvtype& sedconv) { return sedconv.status == sedstatus::continuing; }

// Reports. They count iterations, and the bed's cells and sub-regions, from 0.
std::string_view computesedconvstatusname(int status);
void statussedconvtran(const sedconvtype& sedconv, const sedcontroltype& sedcontrol);
void statussedconvbed(const sedconvtype& sedconv, const sedcontroltype& sedcontrol, int maxsedsubcells);
// One line. While the step iterates, what msg held stays in front of it.
void messagesedconv(const sedconvtype& sedconv, const sedcontroltype& sedcontrol, std::string& msg);

} // namespace sedconvmodule
} // namespace surface
