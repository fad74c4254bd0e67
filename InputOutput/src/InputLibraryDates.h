// Dates and times on cards. One that makes no sense ends the process.
#pragma once

#include <string_view>

namespace surface::inputlibrary {

// 2021-03-07 14:05:00. A date that can't be read only gets a warning, and stays as it was.
void readcarddatetime(int inunit, int& iyr, int& imo, int& iday, int& ihr, int& imin, int& isec);
// 7 March 2021
void readcarddate(int inunit, int& iyr, int& imo, int& iday);
// 14:05
void readcardtime(int inunit, int& ihr, int& imin);

// "March" or "Mar", in just these letters
int computemonthnumber(std::string_view monthname);

} // namespace surface::inputlibrary
