// What the sediment formulas share. Where a formula names no units, it takes any consistent system; the
// sediment engine passes feet, seconds and slugs.
#pragma once

#include "Common/src/Arrays.h"
#include "Common/src/Numbers.h"
#include "Common/src/WaterAndGrain.h"

namespace surface {

// Mass rates per unit width.
struct sedload {
  double bed = 0;
  double sus = 0;
  double tot = 0;
};

namespace sedimentlibrarymodule {

inline sedload splitload(double bed, double sus) { return {bed, sus, bed + sus}; }

template <class T, int size>
View1<const T> column(const T (&values)[size])
{
  return {values, size};
}

inline double sum(View1<const double> values)
{
  double total = 0;
  for (const double value : values) total += value;
  return total;
}

// Sum of the products, over the entries of the first array.
inline double dot(View1<const double> a, View1<const double> b)
{
  double total = 0;
  for (int k = 1; k <= a.size(); ++k) total += a(k) * b(k);
  return total;
}

// Sum of the quotients.
inline double dotinverse(View1<const double> a, View1<const double> b)
{
  double total = 0;
  for (int k = 1; k <= a.size(); ++k) total += a(k) / b(k);
  return total;
}

// Scales the shares so that they add up to the total; shares of nothing stay 0.
inline void normalise(View1<double> shares, double total = 1)
{
  const double present = sum(shares);
  if (present == 0) return;
  for (double& share : shares) share = share / present * total;
}

} // namespace sedimentlibrarymodule
} // namespace surface
