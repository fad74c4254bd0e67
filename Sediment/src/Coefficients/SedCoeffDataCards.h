// A region's block of coefficient cards, and the block of each load within it.
#pragma once

namespace surface {

struct sedcoeffdatatype;
struct sedcontroltype;

namespace sedcoeffdatamodule {

// Each reads to its end card and answers inputlibrary::endofblock; the end of the file stops the process.
int readsedcoeffdata(sedcoeffdatatype& sedcoeffdata, const sedcontroltype& sedcontrol, int fileunit);
int readsedcoeffdatatot(sedcoeffdatatype& sedcoeffdata, const sedcontroltype& sedcontrol, int fileunit);
int readsedcoeffdatabed(sedcoeffdatatype& sedcoeffdata, const sedcontroltype& sedcontrol, int fileunit);
int readsedcoeffdatasus(sedcoeffdatatype& sedcoeffdata, const sedcontroltype& sedcontrol, int fileunit);

} // namespace sedcoeffdatamodule
} // namespace surface
