// The settings of a sediment region in a card file.
#pragma once

#include "Sediment/src/Setup/SedControl.h"

namespace surface::sedcontrolmodule {

// Each reads the block that the file stands at into initialised settings, and answers how the block ended.
int readsedcontrol(sedcontroltype& sedcontrol, int fileunit);

// The blocks within it.
int readsedcontroltot(sedcontroltype& sedcontrol, int fileunit);
int readsedcontrolbed(sedcontroltype& sedcontrol, int fileunit);
int readsedcontrolsus(sedcontroltype& sedcontrol, int fileunit);
int readsedcontrolflocculationtable(sedcontroltype& sedcontrol, int fileunit);
int readsedcontrolconsolidationtable(sedcontroltype& sedcontrol, int fileunit);

} // namespace surface::sedcontrolmodule
