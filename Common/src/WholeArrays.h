// Whole arrays, copied and cleared by all threads.
#pragma once

#include "Common/src/Loops.h"

namespace surface {

// Copies into the present memory of the target.
inline void copyarray(View1<const double> from, View1<double> to)
{
  foreachitem(from.size(), [&](int i) { to(i) = from(i); });
}
inline void copyarray(View2<const double> from, View2<double> to)
{
  foreachitem(from.columns(), [&](int j) {
    for (int i = 1; i <= from.rows(); ++i) to(i, j) = from(i, j);
  });
}

// Memory that nobody has written costs nothing, and stays so.
inline void cleararray(View1<double> values)
{
  foreachitem(values.size(), [&](int i) {
    if (values(i) != 0) values(i) = 0;
  });
}
// Clears a handful of values, by the calling thread.
inline void clearfew(View1<double> values)
{
  for (double& value : values)
    if (value != 0) value = 0;
}
inline void cleararray(View2<double> values)
{
  foreachitem(values.columns(), [&](int j) { clearfew(values.column(j)); });
}

} // namespace surface
