// Setters and getters of a record's table that has a row for each cell or face, and a column for each state.
#pragma once

#include "Common/src/Loops.h"

namespace surface::transporttables {

// `table` is the member, or a function that answers it.
template <auto table>
decltype(auto) tableof(auto& record)
{
  if constexpr (std::is_member_object_pointer_v<decltype(table)>)
    return (record.*table).view();
  else
    return table(record);
}

// As many as the target has room for.
template <class Source, class Target>
void copyentries(const Source& source, const Target& target)
{
  using entry = std::remove_reference_t<decltype(target(1))>;
  for (int i = 1; i <= target.size(); ++i) target(i) = entry(source(i));
}

// The leading rows of a large table, by all threads.
inline void copyrows(int rows, View2<const double> source, View2<double> target)
{
  foreachitem(rows, [&](int i) {
    for (int s = 1; s <= target.columns(); ++s) target(i, s) = source(i, s);
  });
}

// Every row: one value, a value for each state, or the same row of another table.
template <auto table>
struct setall {
  void operator()(auto& record, double value) const { tableof<table>(record).fill(value); }
  void operator()(auto& record, View1<const double> bystate) const
  {
    const View2<double> target = tableof<table>(record);
    for (int s = 1; s <= target.columns(); ++s) target.column(s).fill(bystate(s));
  }
  void operator()(auto& record, View2<const double> values) const
  {
    const View2<double> target = tableof<table>(record);
    copyrows(target.rows(), values, target);
  }
};

// One state, the first unless it is named before or behind the values.
template <auto table>
struct setstate {
  void operator()(auto& record, View1<const double> values, int state = 1) const
  {
    copyentries(values, tableof<table>(record).column(state));
  }
  void operator()(auto& record, int state, View1<const double> values) const
  {
    (*this)(record, values, state);
  }
};
template <auto table>
struct fillstate {
  void operator()(auto& record, double value, int state) const
  {
    tableof<table>(record).column(state).fill(value);
  }
};

// All states of one row, or one of them.
template <auto table>
struct setrow {
  void operator()(auto& record, double value, int row) const { tableof<table>(record).row(row).fill(value); }
  void operator()(auto& record, double value, int row, int state) const
  {
    tableof<table>(record)(row, state) = value;
  }
};

// These answer views into the table, or the entry itself.
template <auto table>
struct getall {
  auto operator()(auto& record) const { return tableof<table>(record); }
};
template <auto table>
struct getstate {
  auto operator()(auto& record, int state) const { return tableof<table>(record).column(state); }
};
template <auto table>
struct getrow {
  auto operator()(auto& record, int row) const { return tableof<table>(record).row(row); }
  auto& operator()(auto& record, int row, int state) const { return tableof<table>(record)(row, state); }
};

// Copies in the caller's precision. That of a state covers as many rows as the caller has room for.
template <auto table, class T = double>
struct copyrow {
  void operator()(const auto& record, View1<T> values, int row) const
  {
    const auto source = tableof<table>(record).row(row);
    copyentries(source, values.part(1, source.size()));
  }
  void operator()(const auto& record, T& value, int row, int state) const
  {
    value = T(tableof<table>(record)(row, state));
  }
};
template <auto table, class T>
struct copystate {
  void operator()(const auto& record, View1<T> values, int state) const
  {
    const auto source = tableof<table>(record).column(state);
    copyentries(source, values.part(1, std::min(values.size(), source.size())));
  }
};

// Over the states, in their order.
inline double rowsum(View2<const double> table, int row)
{
  double sum = 0;
  for (int s = 1; s <= table.columns(); ++s) sum += table(row, s);
  return sum;
}

} // namespace surface::transporttables
