// The transports of the loads that a region solves.
#pragma once

#include "Sediment/src/Engine/SedEngine.h"

namespace surface::sedenginemodule {

// The records of one load's transport.
struct transport {
  // References, so work on a transport changes the region's own records; the record must not
  // outlive the engine, control and setup it was made from.
  tranenginetype& engine;
  trancoeffdatatype& coeffdata;
  trancontroltype& control;
  transetuptype& setup;
};

inline transport transportof(sedenginetype& sedengine, sedcontroltype& sedcontrol, sedsetuptype& sedsetup,
                             loadkind kind)
{
  return {tranengineof(sedengine, kind), trancoeffdataof(sedengine.sedcoeffdata, kind),
          sedcontrol.trancontrol(kind), sedsetup.transetup(kind)};
}

template <class Work>
void foreachtransport(sedenginetype& sedengine, sedcontroltype& sedcontrol, sedsetuptype& sedsetup,
                      const Work& work)
{
  // Each record is a temporary, so work can't take it by non-const reference, though it can still
  // change what the members refer to.
  foreachsolvedload(sedcontrol,
                    [&](loadkind kind) { work(transportof(sedengine, sedcontrol, sedsetup, kind)); });
}

} // namespace surface::sedenginemodule
