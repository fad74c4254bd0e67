// Files by unit number: the log file, card files, result files and restart files.
#pragma once

#include <cstddef>
#include <span>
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

// A record is its length in 4 bytes, the payload, and the length again. Each of these answers 0, or an error
// code; a unit without a file is an error. Writing doesn't flush, so a full disk may show only in flushunit.
int writerecord(int unit, std::span<const std::byte> payload);
// Both lengths in the file must be that of the payload.
int readrecord(int unit, std::span<std::byte> payload);
int flushunit(int unit);

} // namespace surface
