// File names on cards, and files of numbers.
#pragma once

#include "Common/src/Arrays.h"

#include <string>
#include <string_view>

namespace surface::inputlibrary {

// Both kinds of slash separate folders.
struct fileparts {
  std::string path; // with its last separator
  std::string name;
  std::string extension; // without its dot
};
fileparts computefileparts(std::string_view astr);
std::string computefilepath(std::string_view astr);

// All numbers of a file with so many in a row. A short line goes on in the next one. Answers 0, -1 when the
// file ends too soon, or 1 at a row that isn't numbers; only the rows before that are good.
int readcsvdata(std::string_view filecsv, int numcols, Array2<double>& dat);

// The file that the latest card names. What the name lacks comes from the defaults; the default extension
// brings its dot.
std::string readcarddatafilepath(int inunit, std::string_view defaultfile, std::string_view defaultpath,
                                 std::string_view defaultext);
// The latest card's file, with the place of the data inside one of type h5 or hdf. Answers -1 when the card
// lacks that.
int readcardfilepath(int inunit, std::string_view defaultfile, std::string_view defaultpath,
                     std::string_view defaultext, std::string& filename, std::string& datapath);

} // namespace surface::inputlibrary
