#include "LinearAlgebra/src/Direct/DirectSchedule.h"

#include <algorithm>
#include <vector>

namespace surface::direct {
namespace {

// In nanoseconds.
constexpr double leastsubtree = 5e3; // less isn't worth handing over
constexpr double leastshared = 70e3;
// Subtrees above this share of the time are divided. It doesn't depend on the threads, since a subtree is
// also what keeps or renews its factors as a whole.
constexpr double mostsubtrees = 100;

constexpr double leastwide = 400e3; // numbers in a panel that more than one thread should read

std::int64_t updatesize(const front& here) { return std::int64_t(here.updatestride) * here.updates + margin; }

// Places the update matrices below a subtree's root on two stacks, one for each parity of the depth. A front
// pushes its own on one stack; what its children left on the other is free afterwards.
void fillstacks(Array1<front>& fronts, const part& tree, std::int64_t (&size)[2])
{
  for (int f = tree.root - 1; f >= tree.first; --f)
    fronts(f).store = fronts(f + fronts(f).parent).store == evenstack ? oddstack : evenstack;
  std::int64_t top[2] = {};
  for (int f = tree.first; f < tree.root; ++f) {
    front& here = fronts(f);
    here.update = top[here.store];
    top[here.store] += updatesize(here);
    size[here.store] = std::max(size[here.store], top[here.store]);
    for (int child = f - 1; child >= f - here.descendants; child -= fronts(child).descendants + 1)
      top[fronts(child).store] = fronts(child).update;
  }
}

template <class T>
Array1<T> arrayof(const std::vector<T>& list)
{
  Array1<T> array(int(list.size()));
  std::copy(list.begin(), list.end(), array.begin());
  return array;
}

} // namespace

schedule makeschedule(Array1<front>& fronts)
{
  const int n = fronts.size() - 1;
  schedule plan;
  Array1<double> time(n); // of each front with all below it
  for (int f = 1; f <= n; ++f) {
    const double own = fronttime(fronts(f).pivots, fronts(f).rows());
    plan.time += own;
    time(f) += own;
    if (fronts(f).parent != 0) time(f + fronts(f).parent) += time(f);
  }

  const double mostsubtree = std::max(plan.time / mostsubtrees, leastsubtree);
  const auto isupper = [&](int f) { return fronts(f).descendants > 0 && time(f) > mostsubtree; };
  std::vector<part> parts;
  std::vector<subtree> subtrees;
  std::vector<upperfront> upper;
  std::vector<int> shared, wide;
  Array1<int> children(n);
  plan.isshared.allocate(n);
  plan.iswide.allocate(n);
  double start = 0;
  for (int f = 1; f <= n; ++f) {
    front& here = fronts(f);
    const int parent = here.parent != 0 ? f + here.parent : 0;
    if (!isupper(f) && parent != 0 && !isupper(parent)) continue;
    here.store = common;
    here.update = plan.commonsize;
    plan.commonsize += updatesize(here);
    if (!isupper(f)) {
      parts.push_back({f - here.descendants, f});
      subtrees.push_back({parts.back(), start});
      start += time(f);
      fillstacks(fronts, parts.back(), plan.stacksize);
    } else {
      parts.push_back({f, f});
      upper.push_back({f, children(f)});
      plan.isshared(f) = fronttime(here.pivots, here.rows()) > leastshared;
      plan.iswide(f) |= double(here.pivots) * here.rows() > leastwide;
      if (parent != 0) plan.iswide(parent) |= plan.iswide(f);
      if (plan.isshared(f)) shared.push_back(f);
      if (plan.iswide(f)) wide.push_back(f);
    }
    if (parent != 0) ++children(parent);
  }
  subtrees.push_back({{n + 1, n}, start});
  plan.parts = arrayof(parts);
  plan.subtrees = arrayof(subtrees);
  plan.upper = arrayof(upper);
  plan.shared = arrayof(shared);
  plan.wide = arrayof(wide);
  return plan;
}

} // namespace surface::direct
