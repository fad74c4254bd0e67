// What all results of a sediment engine share: units, and the shapes of their calls. A result shows the last
// step, and changes nothing that a later step or result reads. Arrays by cell get the internal cells only.
#pragma once

#include "Common/src/Factors.h"
#include "Sediment/src/Engine/SedEngine.h"
#include "Sediment/src/Processes/SedCoeffDataClasses.h"

#include <optional>

namespace surface::sedenginemodule {

using sedcoeffdatamodule::classrange;

// True asks for SI units, false for US customary ones; without a value, results stay in slugs, feet and
// seconds.
using unitflag = std::optional<bool>;

// The factors of one quantity.
struct outputunits {
  double si, us;
  constexpr double operator()(unitflag issi) const { return !issi ? 1 : *issi ? si : us; }
};

inline classrange everyclass(const sedenginetype& sedengine) { return {1, sedengine.numgrains}; }

// Adds term(g) in the order of the classes.
template <class T = double, class Term>
T sumofclasses(classrange classes, const Term& term)
{
  T sum = 0;
  for (int g = classes.first; g <= classes.last; ++g) sum += T(term(g));
  return sum;
}

// The other transport models have no such engine. What would be read from it is then 0.
inline bool hastotalload(const sedenginetype& sedengine) { return sedengine.tranenginetot.numstates > 0; }

// The share of the total load that travels as this kind.
constexpr double shareofload(loadkind kind, double fracsus)
{
  return kind == loadkind::total ? 1 : kind == loadkind::bed ? 1 - fracsus : fracsus;
}

// The shapes. More stands for the records that a result takes behind the engine.
template <class Engine, class T, class... More>
struct inunits {
  void (*fill)(Engine&, View1<T>, unitflag, More&...);
  void operator()(Engine& sedengine, More&... more, View1<T> result, unitflag issi = {}) const
  {
    fill(sedengine, result, issi, more...);
  }
};

template <class Engine, class T, class... More>
struct ofallclasses {
  void (*fill)(Engine&, View1<T>, classrange, unitflag, More&...);
  void operator()(Engine& sedengine, More&... more, View1<T> result, unitflag issi = {}) const
  {
    fill(sedengine, result, everyclass(sedengine), issi, more...);
  }
};

template <class Engine, class T, class... More>
struct ofoneclass {
  void (*fill)(Engine&, View1<T>, classrange, unitflag, More&...);
  void operator()(Engine& sedengine, More&... more, View1<T> result, int grain, unitflag issi = {}) const
  {
    fill(sedengine, result, {grain, grain}, issi, more...);
  }
};

template <class Engine, class T, class... More>
struct withclassfirst {
  void (*fill)(Engine&, View1<T>, classrange, unitflag, More&...);
  void operator()(Engine& sedengine, More&... more, int grain, View1<T> result, unitflag issi = {}) const
  {
    fill(sedengine, result, {grain, grain}, issi, more...);
  }
};

} // namespace surface::sedenginemodule
