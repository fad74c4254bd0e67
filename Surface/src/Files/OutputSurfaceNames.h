// What the result files are called, and which names are taken.
#pragma once

#include <initializer_list>
#include <string>
#include <string_view>

namespace surface::outputsurfacemodule {

// Takes folder and run name from the log file's name, and frees all names.
void startfilenames();

// The run's name and these, joined by hyphens. Whatever they hold, the file lies in the log file's folder.
std::string resultfilename(std::initializer_list<std::string_view> names, std::string_view ending);

// False, after the procedure's refusal, when the file belongs to somebody else.
bool claimfilename(std::string_view procedure, std::string_view subbasinname, const std::string& filename);
void freefilename(const std::string& filename);
void freefilenames();

} // namespace surface::outputsurfacemodule
