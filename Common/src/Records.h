// The records of restart files, each of one number or one array. Every function answers whether all went
// well.
#pragma once

#include "Common/src/Arrays.h"
#include "Common/src/FileUnits.h"
#include "Common/src/Numbers.h"

#include <algorithm>
#include <type_traits>

namespace surface::records {

// The type is the width in the file, and is always named: writenumber<std::int16_t>(unit, numgrains).
template <class T>
bool writenumber(int unit, std::type_identity_t<T> number)
{
  return writerecord(unit, std::as_bytes(std::span(&number, 1))) == 0;
}

template <class T>
bool readnumber(int unit, T& number)
{
  return readrecord(unit, std::as_writable_bytes(std::span(&number, 1))) == 0;
}

// The next record must hold this number.
template <class T>
bool expectnumber(int unit, std::type_identity_t<T> expected)
{
  T number;
  return readnumber(unit, number) && number == expected;
}

template <class T>
std::span<T> entries(View2<T> values)
{
  return {values.data(), std::size_t(values.rows()) * values.columns()};
}

inline bool writevalues(int unit, View2<const double> values)
{
  return writerecord(unit, std::as_bytes(entries(values))) == 0;
}
inline bool writevalues(int unit, View1<const double> values)
{
  return writevalues(unit, View2<const double>(values.data(), values.size(), 1));
}

// Every value must lie within the bounds, and so be finite. After a failure the values are worthless.
inline bool readvalues(int unit, View2<double> values, double least = -largestnumber,
                       double most = largestnumber)
{
  const std::span<double> all = entries(values);
  return readrecord(unit, std::as_writable_bytes(all)) == 0 &&
         std::all_of(all.begin(), all.end(), [&](double value) { return value >= least && value <= most; });
}
inline bool readvalues(int unit, View1<double> values, double least = -largestnumber,
                       double most = largestnumber)
{
  return readvalues(unit, View2<double>(values.data(), values.size(), 1), least, most);
}

} // namespace surface::records
