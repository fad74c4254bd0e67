// The place of a value in a rising column.
#pragma once

namespace surface {

// The interval of the rows 1 to num that holds the key: j when column(j - 1) < key <= column(j), 1 at or
// below the first row, num + 1 above the last, and 0 for a key that isn't a number. The walk begins at the
// interval start (1 to num), since keys move little between lookups.
template <class Column>
int findinterval(const Column& column, int num, double key, int start)
{
  int j = start;
  while (j <= num && key > column(j)) ++j;
  if (j > start) return j;
  while (j > 1 && key <= column(j - 1)) --j;
  return key <= column(j) ? j : 0;
}

// How far the key lies beyond row j, as a share of the way from row j - 1: -1 to 0 within interval j.
template <class Column>
double intervalshare(const Column& column, int j, double key)
{
  return (column(j) - key) / (column(j - 1) - column(j));
}

// The value there, on the straight line through rows j - 1 and j.
template <class Column>
double interpolate(const Column& values, int j, double share)
{
  return share * (values(j) - values(j - 1)) + values(j);
}

} // namespace surface
