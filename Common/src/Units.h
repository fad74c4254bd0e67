// Text files by unit number: the log file, card files and result files.
#pragma once

#include <string>
#include <string_view>

namespace surface {

inline constexpr int logunit = 7;

enum class Opening { read, append, overwrite };

// Connects the unit to the file, and closes what the unit held before. Answers 0, or the system's error code.
int connectunit(int unit, std::string_view file, Opening how);
// Like appending, but the first time that this process names the file as its log, an older file is emptied.
int connectlog(int unit, std::string_view file);
void disconnectunit(int unit);
bool isconnected(int unit);
// The unit that holds the file, or 0.
int connectedunit(std::string_view file);

// Writes one line and flushes it. Answers 0, or the system's error code; without a file the line is dropped.
int writeline(int unit, std::string_view line);
// Reads the next line, without its end; false at the end of the file.
bool readline(int unit, std::string& line);
// The next line read is the last one again.
void stepback(int unit);
// The next line read is the first one. Answers 0, or the system's error code.
int rewindunit(int unit);

} // namespace surface
