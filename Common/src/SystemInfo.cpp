/*
 * Counts processors and sockets, and limits the number of threads to the processors there are. The
 * number and names of the sockets come from /proc/cpuinfo, which is read anew at each call; if it
 * can't be opened, there are no sockets.
 */
#include "Common/src/SystemInfo.h"

#include <omp.h>
#include <unistd.h>

#include <algorithm>
#include <fstream>
#include <map>
#include <string>

namespace surface::systeminfomodule {

namespace {

// The name of the processor in each socket, from what the system says of every logical processor.
std::map<std::string, std::string> sockets()
{
  std::map<std::string, std::string> names;
  std::ifstream file("/proc/cpuinfo");
  std::string name;
  for (std::string line; std::getline(file, line);) {
    // Skips the colon and the blank behind it; min keeps the start within a line that is empty.
    const std::string value = line.substr(std::min(line.size(), line.find(':') + 2));
    if (line.starts_with("model name")) name = value;
    // The name must come before the id in the file. Logical processors of one socket repeat its
    // id, and emplace keeps the first name.
    if (line.starts_with("physical id")) names.emplace(value, name);
  }
  return names;
}

} // namespace

int getnumberthreads(int numthreads)
{
  const int cores = getnumbercores();
  return numthreads <= 0 ? cores : std::min(numthreads, cores);
}

int getnumberthreads(int numthreads, int numsize, int minserial)
{
  const int count = getnumberthreads(numthreads);
  return numsize < count || numsize < minserial ? 1 : count;
}

int getnumbercores() { return omp_get_num_procs(); }

int getnumberlogicalprocessors() { return int(sysconf(_SC_NPROCESSORS_ONLN)); }

int getnumbersockets() { return int(sockets().size()); }

int getnumberdevices() { return getnumbersockets(); }

void getdevicenames(View1<Text<64>> names)
{
  names.fill({});
  int i = 0;
  for (const auto& [socket, name] : sockets())
    if (i < names.size()) names(++i) = name;
}

} // namespace surface::systeminfomodule
