// Setters that only keep their value.
#pragma once

namespace surface {

template <auto field>
struct fieldsetter {
  void operator()(auto& record, auto value) const { record.*field = value; }
};

} // namespace surface
