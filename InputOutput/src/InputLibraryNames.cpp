/*
 * Finds methods in tables and tidies names. A table is searched from the top, so the first match
 * decides. computestringname reduces a written name by repeated calls of computestringremove.
 */
#include "InputOutput/src/InputLibraryNames.h"

#include <algorithm>

namespace surface::inputlibrary {

std::optional<int> findmethodid(std::span<const methodnames> family, std::string_view name)
{
  for (const methodnames& method : family)
    if (islisted(method.accepted, name)) return method.id;
  return {};
}

std::string_view findmethodname(std::span<const methodnames> family, int id)
{
  for (const methodnames& method : family)
    if (method.id == id) return method.name;
  return {};
}

std::string computestringname(std::string_view str)
{
  const std::size_t end = std::min({str.find('!'), str.find('('), str.find("et al")});
  // A blank ends the name, so that a trailing word "and" goes as well.
  std::string name = computestringuppercase(str.substr(0, end)) + ' ';
  // The order matters: were blanks dropped first, "Ackers and White" would keep its AND.
  for (const char* text : {"_AND_", " AND ", " ", "&", "_", "-"}) name = computestringremove(name, text);
  return name;
}

std::string computestringremove(std::string_view strin, std::string_view text)
{
  std::string result(strin);
  // An empty text would be found at 0 for ever, and the loop wouldn't end.
  if (text.empty()) return result;
  // Each search starts afresh: aabb without ab turns into ab, then into nothing.
  for (std::size_t at; (at = result.find(text)) != result.npos;) result.erase(at, text.size());
  return result;
}

void deblank(std::string& str)
{
  std::erase_if(str, [](char letter) { return letter == ' ' || letter == '\t'; });
}

void removeleadingspacessingle(std::string& str)
{
  // Tabs go first, as blanks behind a leading one would otherwise stay.
  std::erase(str, '\t');
  str.erase(0, str.find_first_not_of(' '));
}

void removeleadingspacesarray(View1<std::string> str)
{
  for (std::string& text : str) removeleadingspacessingle(text);
}

} // namespace surface::inputlibrary
