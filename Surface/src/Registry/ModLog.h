// The log file's name and its banners.
#pragma once

#include "Common/src/Text.h"

#include <string_view>

namespace surface::mod_log {

extern constinit Text<256> logfilename;

void setlogfilename(std::string_view filename);
// Connects the log unit and writes the opening banner. Answers 0, or the system's error code.
int openlogfile();
// Connects the log unit, unless it is, and keeps what the file holds.
void joinlogfile();
void closelogfile();
void writelogfiledatetime(int unit);
// Has nothing to do: the host keeps its own log.
inline void sendlogmessage(std::string_view) {}

} // namespace surface::mod_log
