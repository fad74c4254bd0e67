// The moves from which layerings are made, on the layers of one sub-region.
#pragma once

#include "Sediment/src/Bed/SedBed.h"
#include "Sediment/src/Formulas/SedimentLibrary.h"

#include <cmath>

namespace surface::sedbedmodule {

// An array that is left out stays as it is, whatever happens to the layers.
struct layerstack {
  View1<double> thickness;
  View2<double> fractions;
  View1<double> density = {};
  View2<double> masses = {};

  int size() const { return thickness.size(); }
  bool isempty(int l) const { return thickness(l) < leastthickness; }
  bool hasmasses() const { return masses.columns() > 0; }
  // What mixes in proportion to thickness, and so is conserved.
  View1<double> composition(int l) const { return (hasmasses() ? masses : fractions).column(l); }

  void copymakeup(int from, int to) const
  {
    std::ranges::copy(fractions.column(from), fractions.column(to).begin());
    if (!density.empty()) density(to) = density(from);
    if (hasmasses()) std::ranges::copy(masses.column(from), masses.column(to).begin());
  }
  void copy(int from, int to) const
  {
    thickness(to) = thickness(from);
    copymakeup(from, to);
  }
  void empty(int l) const
  {
    thickness(l) = 0;
    fractions.column(l).fill(0);
    if (!density.empty()) density(l) = 0;
    if (hasmasses()) masses.column(l).fill(0);
  }
  void emptyfrom(int first) const
  {
    for (int l = first; l <= size(); ++l) empty(l);
  }

  // Layer `gone` is overwritten, and the lowest stands twice.
  void moveup(int gone) const
  {
    for (int l = gone; l < size(); ++l) copy(l + 1, l);
  }
  // Layer `twice` stands twice, and layer `gone`, further down, is overwritten.
  void movedown(int twice, int gone) const
  {
    for (int l = gone; l > twice; --l) copy(l - 1, l);
  }
  // Into so many equal layers, which push others off the bottom.
  void divide(int l, int parts) const
  {
    thickness(l) /= parts;
    for (int part = 2; part <= parts; ++part) movedown(l, size());
  }

  // Adds a height of other material to layer l, or takes it out. Answers false if that leaves nothing; the
  // layer then keeps its composition.
  bool mix(int l, View1<const double> other, double height) const
  {
    const View1<double> own = composition(l);
    const double before = thickness(l);
    const double after = thickness(l) += height;
    if (std::abs(after) < leastthickness) return false;
    const auto mixed = [&](int k) { return (own(k) * before + other(k) * height) / after; };
    bool isleft = false;
    for (int k = 1; k <= own.size() && !isleft; ++k) isleft = mixed(k) > 0;
    if (!isleft) return false;
    for (int k = 1; k <= own.size(); ++k) own(k) = mixed(k);
    return true;
  }

  // Makes a changed composition sound: nothing below 0, fractions that add up to 1, and the density of the
  // masses. Where no mass is left, the layer is again what its fractions and density still say.
  void settle(int l) const
  {
    const View1<double> shares = fractions.column(l);
    if (!hasmasses()) {
      for (double& share : shares) share = clamped(share, 0, 1);
      return sedimentlibrarymodule::normalise(shares);
    }
    for (double& mass : masses.column(l)) mass = atleast(mass, 0.0);
    const double total = sedimentlibrarymodule::sum(masses.column(l));
    if (total == 0) return derivemasses(l);
    density(l) = total;
    for (int k = 1; k <= shares.size(); ++k) shares(k) = masses(k, l) / total;
  }
  void derivemasses(int l) const
  {
    for (int k = 1; k <= masses.rows(); ++k) masses(k, l) = fractions(k, l) * density(l);
  }
};

inline layerstack stackof(const sedbedsubregiontype& sub)
{
  return {sub.layerthickness, sub.fracgrain, sub.layerdrydensity, sub.fracmass};
}

} // namespace surface::sedbedmodule
