// The end of the process.
#pragma once

namespace surface {

// Flushes all output and leaves with a non-zero status, without running destructors under a live Java
// machine.
[[noreturn]] void stopprocess();

// Waits for one line on standard input, or its end, so that a person can read the last message.
void waitforline();
// Waits for a line, and then stops the process.
[[noreturn]] void waitandstop();

} // namespace surface
