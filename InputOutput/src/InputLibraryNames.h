// Names of methods as people write them.
#pragma once

#include "Common/src/Arrays.h"
#include "Common/src/Text.h"

#include <optional>
#include <span>
#include <string>
#include <string_view>

namespace surface {

// One method of a family: the name that stands for it in print (none if empty), and the names that choose it,
// separated by commas. "NONE," also accepts a blank name.
struct methodnames {
  int id;
  std::string_view name;
  std::string_view accepted;
};

namespace inputlibrary {

// The identifier of an accepted name, compared as it stands but for trailing blanks.
std::optional<int> findmethodid(std::span<const methodnames> family, std::string_view name);
// The name of an identifier; empty if it has none.
std::string_view findmethodname(std::span<const methodnames> family, int id);

// The bare name of a method: "Ackers & White (1973)" gives "ACKERSWHITE", "Wu et al. (2000)" gives "WU".
std::string computestringname(std::string_view str);

inline std::string computestringuppercase(std::string_view str) { return inuppercase(str); }
inline std::string computestringlowercase(std::string_view str) { return inlowercase(str); }
// Without any occurrence of the text, also those that a deletion forms.
std::string computestringremove(std::string_view strin, std::string_view text);

// Drops every blank and tab.
void deblank(std::string& str);
// Drops leading blanks, and every tab.
void removeleadingspacessingle(std::string& str);
void removeleadingspacesarray(View1<std::string> str);

} // namespace inputlibrary

} // namespace surface
