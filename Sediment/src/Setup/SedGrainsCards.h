// Grain classes from a card file.
#pragma once

#include "Sediment/src/Setup/SedGrains.h"

namespace surface::sedgrainsmodule {

// Reads the file from its start for blocks of grain classes. Each answers the status of the last card.
int readsedgrains(sedgrainstype& sedgrains, int fileunit);
// One block, from the card behind its begin.
int readsedgrainsblock(sedgrainstype& sedgrains, int fileunit);
int readsedgrainclassblock(sedgrainstype& sedgrains, int grain, int fileunit);

} // namespace surface::sedgrainsmodule
