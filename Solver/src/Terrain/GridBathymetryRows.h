// Memory of the elevation tables of cells and faces.
#pragma once

#include "Common/src/Arrays.h"
#include "Common/src/Interval.h"

#include <cstdint>

namespace surface {

// Keeps the interval that a lookup found. Mostly it is the old one, and then the table's memory stays clean.
inline void keepinterval(int& npoint, int j, int num)
{
  j = std::min(j, num);
  if (npoint != j) __atomic_store_n(&npoint, j, __ATOMIC_RELAXED);
}

// Calls the rows of a later table from memory, so that they are there when a pass over all tables comes to
// it. A table at or below its first row is mostly a dry one, which is left alone. Another thread may be
// moving the interval just now; any value will do. Always in line, since the compiler drops a call that does
// nothing else.
template <class Table>
[[gnu::always_inline]] inline void fetchahead(const Array1<Table>& tables, int k)
{
  constexpr int ahead = 16;
  const Table& table = tables(std::min(k + ahead, tables.size()));
  const int npoint = __atomic_load_n(&table.npoint, __ATOMIC_RELAXED);
  if (npoint < 2) return;
  const double* upper = table.memory.data() + Table::rowsize * (npoint - 1);
  __builtin_prefetch(upper - Table::rowsize);
  __builtin_prefetch(upper + Table::rowsize - 1);
}

// The numbers of one table. They are its own, or have their place among those of all tables of a region, so
// that a pass over the region reads its memory in order. A copy has numbers of its own, but an assignment
// between tables of one size keeps their places.
class TableMemory {
public:
  TableMemory() = default;
  explicit TableMemory(int size) : first(new double[size]()), count(size), own(true) {}
  TableMemory(double* place, int size) : first(place), count(size) {}
  TableMemory(const TableMemory& other) { *this = other; }
  TableMemory(TableMemory&& other) noexcept { swap(other); }
  ~TableMemory()
  {
    if (own) delete[] first;
  }
  TableMemory& operator=(const TableMemory& other)
  {
    if (this == &other) return *this;
    if (count != other.count) *this = TableMemory(other.count);
    std::copy_n(other.first, count, first);
    return *this;
  }
  TableMemory& operator=(TableMemory&& other) noexcept
  {
    TableMemory old(std::move(other));
    swap(old);
    return *this;
  }
  void swap(TableMemory& other) noexcept
  {
    std::swap(first, other.first);
    std::swap(count, other.count);
    std::swap(own, other.own);
  }
  const double* data() const { return first; }
  int size() const { return count; }
  TableColumn<double> column(int offset, int rows, int step) { return {first, offset, rows, step}; }
  TableColumn<const double> column(int offset, int rows, int step) const
  {
    return {first, offset, rows, step};
  }

private:
  double* first = nullptr;
  int count = 0;
  bool own = false;
};

// The memory of all tables of a region. It begins with a cache line, so that rows of 32 bytes lie in one
// each.
class TableArena {
public:
  TableArena() = default;
  explicit TableArena(std::ptrdiff_t size) : memory(size + doublesperline, 0.0) {}
  double* data() const
  {
    const auto place = reinterpret_cast<std::uintptr_t>(memory.get()) / sizeof(double);
    return memory.get() + (doublesperline - place % doublesperline);
  }

private:
  static constexpr int doublesperline = 8;
  Storage<double> memory;
};

// Gives every table its number of rows, all zero, in an arena of their own. The second row of the info array
// holds the numbers.
template <class Table>
TableArena placetables(Array1<Table>& tables, View2<const int> info)
{
  std::ptrdiff_t size = 0;
  for (int i = 1; i <= tables.size(); ++i) size += Table::numbers(info(2, i));
  TableArena arena(size);
  double* place = arena.data();
  for (int i = 1; i <= tables.size(); ++i) {
    const int num = info(2, i);
    tables(i).num = num;
    tables(i).npoint = 1;
    tables(i).memory = TableMemory(place, Table::numbers(num));
    place += Table::numbers(num);
  }
  return arena;
}

} // namespace surface
