/*
 * Keeps open C streams in one process-wide table by unit number, and reads and writes lines or
 * length-framed records through them. Connecting puts a stream into the table, the other calls
 * look it up there, and disconnecting erases the entry, which closes the file. Text lines are
 * flushed one by one, whereas records stay buffered until a flush or the closing.
 */
#include "Common/src/FileUnits.h"

#include "Common/src/Log.h"
#include "Common/src/Text.h"

#include <cerrno>
#include <cstdint>
#include <cstdio>
#include <limits>
#include <map>
#include <memory>
#include <set>

namespace surface {

namespace {

struct Close {
  void operator()(std::FILE* file) const { std::fclose(file); }
};

struct Connection {
  std::string name;
  std::unique_ptr<std::FILE, Close> file;
  long lastline = 0; // where the line read last begins
};

struct Registry {
  std::map<int, Connection> units;
  std::set<std::string, std::less<>> logs; // named as a log by this process
};

Registry& registry()
{
  // Never destroyed, so destructors of static objects can still write to the log while the process
  // ends.
  static Registry& only = *new Registry;
  return only;
}

// The pointer holds until the unit is disconnected or connected anew; other units may come and go,
// as map entries don't move.
Connection* connection(int unit)
{
  const auto found = registry().units.find(unit);
  return found == registry().units.end() ? nullptr : &found->second;
}

int writeline(std::FILE* file, std::string_view line)
{
  const bool written = (line.empty() || std::fwrite(line.data(), 1, line.size(), file) == line.size()) &&
                       std::fputc('\n', file) != EOF && std::fflush(file) == 0;
  return written ? 0 : errno;
}

using recordlength = std::int32_t;

// The unlocked calls skip the stream's lock, so threads must not share a unit without a lock of
// their own.
bool put(std::FILE* file, const void* bytes, std::size_t count)
{
  return count == 0 || fwrite_unlocked(bytes, 1, count, file) == count;
}

bool get(std::FILE* file, void* bytes, std::size_t count)
{
  return count == 0 || fread_unlocked(bytes, 1, count, file) == count;
}

bool getlength(std::FILE* file, std::size_t expected)
{
  recordlength length;
  return get(file, &length, sizeof length) && length >= 0 && std::size_t(length) == expected;
}

} // namespace

int connectunit(int unit, std::string_view file, Opening how)
{
  // Closes first, so that buffered output reaches the disk before the same file is opened again.
  // If opening then fails, the unit stays without a file.
  disconnectunit(unit);
  const std::string name(trimmed(file));
  const char* mode = how == Opening::read ? "r" : how == Opening::append ? "a" : "w";
  std::FILE* opened = std::fopen(name.c_str(), mode);
  if (!opened) return errno;
  Connection& made = registry().units[unit];
  made.name = name;
  made.file.reset(opened);
  return 0;
}

int connectlog(int unit, std::string_view file)
{
  const bool first = !registry().logs.contains(trimmed(file));
  const int status = connectunit(unit, file, first ? Opening::overwrite : Opening::append);
  // Noted only on success: after a failed attempt the next one still empties the file.
  if (status == 0) registry().logs.emplace(trimmed(file));
  return status;
}

void disconnectunit(int unit) { registry().units.erase(unit); }

bool isconnected(int unit) { return connection(unit) != nullptr; }

int connectedunit(std::string_view file)
{
  // Compares names as text, so two paths to one file count as different. The lowest matching unit
  // wins.
  for (const auto& [unit, made] : registry().units)
    if (made.name == trimmed(file)) return unit;
  return 0;
}

int writeline(int unit, std::string_view line)
{
  Connection* to = connection(unit);
  return to ? writeline(to->file.get(), line) : 0;
}

int writeoutput(std::string_view line) { return writeline(stdout, line); }

bool readline(int unit, std::string& line)
{
  line.clear();
  Connection* from = connection(unit);
  if (!from) return false;
  std::FILE* file = from->file.get();
  from->lastline = std::ftell(file);
  int character = std::fgetc(file);
  // Only an end before the first character counts as the end of the file; a last line without a
  // newline is still returned.
  if (character == EOF) return false;
  for (; character != EOF && character != '\n'; character = std::fgetc(file)) line += char(character);
  if (line.ends_with('\r')) line.pop_back();
  return true;
}

void stepback(int unit)
{
  // After a failed read at the end, lastline is the end itself, so this doesn't bring back the
  // line before it.
  if (Connection* from = connection(unit)) std::fseek(from->file.get(), from->lastline, SEEK_SET);
}

int rewindunit(int unit)
{
  Connection* from = connection(unit);
  if (!from) return EBADF;
  return std::fseek(from->file.get(), 0, SEEK_SET) == 0 ? 0 : errno;
}

int writerecord(int unit, std::span<const std::byte> payload)
{
  Connection* to = connection(unit);
  if (!to) return EBADF;
  // The length field is a signed 32-bit number, which limits a payload to 2147483647 bytes.
  if (payload.size() > std::size_t(std::numeric_limits<recordlength>::max())) return EOVERFLOW;
  std::FILE* file = to->file.get();
  const auto length = recordlength(payload.size());
  const bool written = put(file, &length, sizeof length) && put(file, payload.data(), payload.size()) &&
                       put(file, &length, sizeof length);
  return written ? 0 : errno;
}

int readrecord(int unit, std::span<std::byte> payload)
{
  Connection* from = connection(unit);
  if (!from) return EBADF;
  std::FILE* file = from->file.get();
  // The second length reveals a record that was cut short or has another size. On failure the
  // payload may be partly overwritten, and the file stands somewhere inside the record.
  const bool whole = getlength(file, payload.size()) && get(file, payload.data(), payload.size()) &&
                     getlength(file, payload.size());
  return whole ? 0 : EBADMSG;
}

int flushunit(int unit)
{
  Connection* to = connection(unit);
  if (!to) return EBADF;
  if (std::fflush(to->file.get()) != 0) return errno;
  // An earlier failed write may leave nothing to flush, so fflush succeeds; the stream's error
  // flag still remembers it.
  return std::ferror(to->file.get()) ? EIO : 0;
}

} // namespace surface
