// Short lists put in order, in place.
#pragma once

#include "Common/src/Arrays.h"

#include <functional>
#include <utility>

namespace surface {

// Each key passes the earlier ones that aren't less than it, so equal keys come out in reverse order and
// nothing stops at a NaN. Companions move with their keys.
template <class Less, class Key, class... Companion>
void insertionsort(const Less& isless, View1<Key> keys, View1<Companion>... companions)
{
  for (int i = 2; i <= keys.size(); ++i)
    for (int j = i; j > 1 && !isless(keys(j - 1), keys(j)); --j) {
      std::swap(keys(j - 1), keys(j));
      (std::swap(companions(j - 1), companions(j)), ...);
    }
}

template <class Number>
void sortarray(View1<Number> array)
{
  insertionsort(std::less(), array);
}

template <class Companion>
void sortbykeys(View1<int> keys, View1<Companion> companions)
{
  insertionsort(std::less(), keys, companions);
}

// rank(k) is the place of the k-th smallest entry; of equal ones the later comes first.
template <class Number>
void rankarray(View1<const Number> array, View1<int> rank)
{
  for (int k = 1; k <= array.size(); ++k) rank(k) = k;
  insertionsort([&](int a, int b) { return array(a) < array(b); }, rank.part(1, array.size()));
}

} // namespace surface
