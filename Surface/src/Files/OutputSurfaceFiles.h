// The comma-separated file of a variable. It is open only while a line is written.
#pragma once

#include "Surface/src/Files/OutputSurface.h"

namespace surface::outputsurfacemodule {

// One row: its number, the variable's time and the values. The first row creates the file. A row that doesn't
// fit the header is refused, and a file that can't be written ends the process.
void writeoutvar(outvartype& outvar, View1<const double> values);
void writeoutvarbcarray(outvarbctype& outvarbc, View1<const int> indeces, View1<const double> values);
void writeoutvarbcscalar(outvarbctype& outvarbc, double value);

// A new file in place of an older one. Its header counts cells and faces from 0; the indeces count from 1.
void openoutvar(outvartype& outvar, int num);
void openoutvarbcarray(outvarbctype& outvarbc, View1<const int> indeces);
void openoutvarbcscalar(outvarbctype& outvarbc);

void appendoutvar(outvartype& outvar, View1<const double> values);
void appendoutvarbcarray(outvarbctype& outvarbc, View1<const double> values);
void appendoutvarbcscalar(outvarbctype& outvarbc, double value);

// How a line fared on its way into a file.
struct filefault {
  int code = 0; // the system's
  bool isopened = false;

  explicit operator bool() const { return code != 0; }
};
filefault createfile(const std::string& filename, std::string_view header);
filefault appendtofile(const std::string& filename, std::string_view row);
// The file's name and the system's reason, for a message.
std::string describe(const std::string& filename, filefault fault);

} // namespace surface::outputsurfacemodule
