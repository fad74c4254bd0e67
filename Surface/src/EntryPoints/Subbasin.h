// What the entry points share: a host's arguments, and a subbasin's records.
#pragma once

#include "Common/src/Arrays.h"
#include "Common/src/Log.h"
#include "Common/src/Numbers.h"
#include "Common/src/Text.h"
#include "Solver/src/Mesh/GridGeometryHost.h"

#include <cstdint>
#include <string_view>

namespace surface {

struct sedregiontype;
struct solverregiontype;
struct subbasinbctype;
struct subbasincontroltype;

// A name in a host's field, which has 32 characters whatever length came with it.
inline constexpr int namewidth = 32;
inline std::string_view namefield(const char* first) { return {first, namewidth}; }

// Traces a list of such fields.
void printnames(std::string_view caller, std::int32_t count, const char* names);

// A host's array; a count below 0 counts as 0.
template <class T>
View1<T> hostarray(T* first, std::int32_t count)
{
  return {first, atleast(count, 0)};
}

bool allfinite(View1<const double> values);

// The one line about a request that has no effect.
template <class... Items>
void refuse(std::string_view caller, std::string_view subbasinname, const Items&... fault)
{
  printline("ERROR: ", caller, ": Subbasin ", trimmed(subbasinname), ": ", fault...);
}

// A subbasin whose water can move.
struct subbasin {
  solverregiontype* region = nullptr;
  subbasincontroltype* control = nullptr;
  subbasinbctype* bc = nullptr;
  sedregiontype* sediment = nullptr; // none until its set-up has been checked

  explicit operator bool() const { return region; }
};

// None, after an error line that names the caller, when the subbasin doesn't exist or its flow has no initial
// state.
subbasin findsubbasin(std::string_view caller, std::string_view subbasinname);
solverregiontype* findflow(std::string_view caller, std::string_view subbasinname);

// Refuses the caller's request when there are no sums to answer it: cards have set up the sediment.
bool hassums(std::string_view caller, const subbasinbctype& subbasinbc);

// Its mesh and tables were taken in.
bool hasgeometry(const solverregiontype& region);

} // namespace surface
