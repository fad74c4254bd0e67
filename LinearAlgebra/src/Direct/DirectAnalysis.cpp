// Symbolic factorisation for the multifrontal method (Duff and Reid, ACM Trans. Math. Softw. 9, 1983).
#include "LinearAlgebra/src/Direct/DirectAnalysis.h"

#include "Common/src/Numbers.h"
#include "LinearAlgebra/src/Direct/DirectOrdering.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace surface::direct {
namespace {

Array1<int> inverse(View1<const int> order)
{
  Array1<int> place(order.size());
  for (int i = 1; i <= order.size(); ++i) place(order(i)) = i;
  return place;
}

// The elimination tree (Liu, ACM Trans. Math. Softw. 12, 1986): the first later column that each column
// changes.
Array1<int> eliminationtree(const Lists<int>& graph)
{
  const int n = graph.size();
  Array1<int> parent(n), ancestor(n);
  for (int j = 1; j <= n; ++j)
    for (int i : graph(j))
      while (i != 0 && i < j) {
        const int next = std::exchange(ancestor(i), j);
        if (next == 0) parent(i) = j;
        i = next;
      }
  return parent;
}

// Nodes below each node of a tree whose parents have higher numbers.
Array1<int> countdescendants(View1<const int> parent)
{
  Array1<int> descendants(parent.size());
  for (int i = 1; i <= parent.size(); ++i)
    if (parent(i) != 0) descendants(parent(i)) += descendants(i) + 1;
  return descendants;
}

// The tree's nodes in an order that lists every subtree as one block, its root last.
Array1<int> postorder(View1<const int> parent)
{
  const int n = parent.size();
  const Array1<int> descendants = countdescendants(parent);
  Array1<int> order(n), last(n); // last free place below each node
  int lastroot = n;
  for (int i = n; i >= 1; --i) {
    int& place = parent(i) != 0 ? last(parent(i)) : lastroot;
    order(place) = i;
    last(i) = place - 1;
    place -= descendants(i) + 1;
  }
  return order;
}

// Entries in each column of L, from the elimination tree in postorder (Gilbert, Ng and Peyton, SIAM J. Matrix
// Anal. Appl. 15, 1994). The columns with an entry in row i form a subtree that ends at i. Each of its leaves
// brings a path of columns, and where two paths meet, one of them ends.
Array1<int> columncounts(const Lists<int>& graph, View1<const int> parent)
{
  const int n = graph.size();
  const Array1<int> descendants = countdescendants(parent);
  Array1<int> count(n), lastleaf(n), ancestor(n);
  std::iota(ancestor.begin(), ancestor.end(), 1);
  const auto root = [&](int column) {
    int top = column;
    while (ancestor(top) != top) top = ancestor(top);
    while (column != top) column = std::exchange(ancestor(column), top);
    return top;
  };
  for (int j = 1; j <= n; ++j) {
    if (descendants(j) == 0) ++count(j);
    for (const int i : graph(j)) {
      if (i < j || lastleaf(i) >= j - descendants(j)) continue;
      ++count(j);
      if (lastleaf(i) != 0) --count(root(lastleaf(i)));
      lastleaf(i) = j;
    }
    if (parent(j) == 0) continue;
    --count(parent(j));
    ancestor(j) = parent(j);
  }
  for (int j = 1; j <= n; ++j)
    if (parent(j) != 0) count(parent(j)) += count(j);
  return count;
}

// Fronts while they are formed. Their parents have higher numbers.
struct fronttree {
  Array1<int> parent;
  Array1<int> pivots;
  Array1<int> rows;
  Array1<int> frontof; // of each column
  int size() const { return parent.size(); }
};

// Joins each column to the next as long as L has the same rows in both.
fronttree supernodes(View1<const int> parent, View1<const int> count)
{
  const int n = parent.size();
  fronttree tree;
  tree.frontof.allocate(n);
  int fronts = 0;
  for (int j = 1; j <= n; ++j) {
    const bool joins = j > 1 && parent(j - 1) == j && count(j - 1) == count(j) + 1;
    fronts += !joins;
    tree.frontof(j) = fronts;
  }
  for (Array1<int>* array : {&tree.parent, &tree.pivots, &tree.rows}) array->allocate(fronts);
  for (int j = n; j >= 1; --j) {
    const int f = tree.frontof(j);
    if (tree.pivots(f)++ == 0 && parent(j) != 0) tree.parent(f) = tree.frontof(parent(j));
    tree.rows(f) = count(j);
  }
  return tree;
}

// Merges fronts with their parents where one front with a few zeros takes less time than two (after Ashcraft
// and Grimes, ACM Trans. Math. Softw. 15, 1989).
fronttree amalgamated(fronttree tree)
{
  const int fronts = tree.size();
  Array1<int> children(fronts);
  for (const int parent : tree.parent)
    if (parent != 0) ++children(parent);
  Lists<int> childrenof(children);
  Array1<int> next = childrenof.start;
  for (int f = 1; f <= fronts; ++f)
    if (tree.parent(f) != 0) childrenof.items(next(tree.parent(f))++) = f;

  Array1<std::uint8_t> merged(fronts);
  for (int f = 1; f <= fronts; ++f) {
    const View1<int> candidates = childrenof(f);
    std::stable_sort(candidates.begin(), candidates.end(),
                     [&](int a, int b) { return tree.rows(a) > tree.rows(b); });
    for (const int child : candidates) {
      const double apart =
          fronttime(tree.pivots(child), tree.rows(child)) + fronttime(tree.pivots(f), tree.rows(f));
      const int pivots = tree.pivots(child) + tree.pivots(f), rows = tree.pivots(child) + tree.rows(f);
      if (apart <= fronttime(pivots, rows)) continue;
      tree.pivots(f) = pivots;
      tree.rows(f) = rows;
      merged(child) = true;
    }
  }

  Array1<int> remaining(fronts); // the number that each front has in the end
  fronttree result;
  const int left = int(std::count(merged.begin(), merged.end(), 0));
  for (Array1<int>* array : {&result.parent, &result.pivots, &result.rows}) array->allocate(left);
  for (int f = fronts, number = left; f >= 1; --f) {
    const int parent = tree.parent(f) != 0 ? remaining(tree.parent(f)) : 0;
    if (merged(f)) {
      remaining(f) = parent;
      continue;
    }
    result.parent(number) = parent;
    result.pivots(number) = tree.pivots(f);
    result.rows(number) = tree.rows(f);
    remaining(f) = number--;
  }
  for (int& f : tree.frontof) f = remaining(f);
  result.frontof = std::move(tree.frontof);
  return result;
}

// Renumbers the fronts so that every subtree is one block, and answers the columns in the order of their
// fronts.
Array1<int> sortfronts(fronttree& tree)
{
  const Array1<int> order = postorder(tree.parent), place = inverse(order);
  const fronttree old = tree;
  Array1<int> next(tree.size() + 1); // place for the next column of each front
  next(1) = 1;
  for (int f = 1; f <= tree.size(); ++f) {
    const int from = order(f);
    tree.parent(f) = old.parent(from) != 0 ? place(old.parent(from)) : 0;
    tree.pivots(f) = old.pivots(from);
    tree.rows(f) = old.rows(from);
    next(f + 1) = next(f) + tree.pivots(f);
  }
  Array1<int> columns(tree.frontof.size());
  for (int j = 1; j <= columns.size(); ++j) columns(next(place(old.frontof(j)))++) = j;
  for (int f = 1, j = 1; f <= tree.size(); ++f)
    for (; j < next(f); ++j) tree.frontof(j) = f;
  return columns;
}

// Panels of many rows keep off strides that are multiples of 4096 bytes, which share their places in the
// cache.
int panelstride(int rows)
{
  if (rows < 256) return (rows + 3) / 4 * 4;
  return (rows + 7) / 16 * 16 + 8;
}

// The records but for the places of the update matrices.
Array1<front> makefronts(const fronttree& tree)
{
  const Array1<int> descendants = countdescendants(tree.parent);
  Array1<front> fronts(tree.size() + 1);
  front next{};
  for (int f = 1; f <= tree.size(); ++f) {
    next.pivots = tree.pivots(f);
    next.updates = tree.rows(f) - tree.pivots(f);
    next.stride = panelstride(next.rows());
    next.updatestride = (next.updates + 4) / 4 * 4; // the right-hand side is a row, but no column
    next.descendants = descendants(f);
    next.parent = tree.parent(f) != 0 ? tree.parent(f) - f : 0;
    fronts(f) = next;
    next.firstpivot += next.pivots;
    next.panel += std::int64_t(next.stride) * next.pivots + margin;
    next.vector += (next.rows() + 3) / 4 * 4;
  }
  fronts(tree.size() + 1) = next;
  return fronts;
}

template <class Use>
void foreachchild(int f, const front& parent, const Array1<front>& fronts, Use&& use)
{
  for (int child = f - 1; child >= f - parent.descendants; child -= fronts(child).descendants + 1) use(child);
}

// The columns of the update rows of each front, ascending.
Lists<int> updaterows(const Array1<front>& fronts, const Lists<int>& graph)
{
  const int n = fronts.size() - 1;
  Array1<int> length(n), seen(graph.size());
  for (int f = 1; f <= n; ++f) length(f) = fronts(f).updates;
  Lists<int> rows(length);
  for (int f = 1; f <= n; ++f) {
    const int nextcolumn = fronts(f + 1).firstpivot + 1;
    int next = rows.start(f);
    const auto add = [&](int row) {
      if (row >= nextcolumn && std::exchange(seen(row), f) != f) rows.items(next++) = row;
    };
    for (int column = fronts(f).firstpivot + 1; column < nextcolumn; ++column)
      for (const int row : graph(column)) add(row);
    foreachchild(f, fronts(f), fronts, [&](int child) {
      for (const int row : rows(child)) add(row);
    });
    std::sort(rows(f).begin(), rows(f).end());
  }
  return rows;
}

// Offset of a column's row in the panel.
int panelrow(const front& front, View1<const int> updates, int column)
{
  const int pivot = column - 1 - front.firstpivot;
  if (pivot < front.pivots) return pivot;
  return front.pivots + int(std::lower_bound(updates.begin(), updates.end(), column) - updates.begin());
}

// Where each matrix entry is added, column by column.
void placeentries(analysis& result, const fronttree& tree, const Lists<int>& updates, View1<const int> ia,
                  View1<const int> ja)
{
  const int n = result.cells.size();
  const Array1<int> column = inverse(result.cells);
  const auto foreachentry = [&](auto&& use) {
    for (int i = 1; i <= n; ++i)
      for (int k = ia(i); k < ia(i + 1); ++k)
        if (ja(k) >= i) use(i, k, std::min(column(i), column(ja(k))));
  };
  Array1<int> length(n);
  foreachentry([&](int, int, int pivot) { ++length(pivot); });
  Lists<entry> entries(length);
  Array1<int> next = entries.start;
  foreachentry([&](int i, int k, int pivot) {
    entries.items(next(pivot)++) = {k - 1, std::max(column(i), column(ja(k)))};
  });

#pragma omp parallel for schedule(static) if (tree.size() > serialitems)
  for (int f = 1; f <= tree.size(); ++f) {
    front& here = result.fronts(f);
    here.entry = entries.start(here.firstpivot + 1) - 1;
    for (int pivot = 0; pivot < here.pivots; ++pivot) {
      const View1<entry> list = entries(here.firstpivot + pivot + 1);
      for (entry& one : list) one.place = pivot * here.stride + panelrow(here, updates(f), one.place);
    }
  }
  result.fronts(tree.size() + 1).entry = entries.items.size();
  result.entries = std::move(entries.items);
}

// Where each front's update rows and the right-hand side lie in the parent, and which of them are neighbours
// in both.
void placeupdates(analysis& result, const Lists<int>& updates)
{
  Array1<front>& fronts = result.fronts;
  const int n = fronts.size() - 1;
  for (int f = 1; f <= n; ++f) fronts(f + 1).place = fronts(f).place + fronts(f).updates + 1;
  result.places.allocate(fronts(n + 1).place);
  const auto placesof = [&](int f) {
    return result.places.view().part(fronts(f).place + 1, fronts(f + 1).place);
  };
  const auto foreachrun = [&](int f, auto&& use) {
    if (fronts(f).parent == 0) return;
    const View1<const int> places = placesof(f);
    int start = 1;
    use(0);
    for (int i = 2; i <= places.size(); ++i)
      if (places(i) != places(i - 1) + 1 || i - start == longestrun || i == fronts(f).joined + 1)
        use((start = i) - 1);
    use(places.size());
  };
#pragma omp parallel for schedule(static) if (n > serialitems)
  for (int f = 1; f <= n; ++f) {
    front& here = fronts(f);
    if (here.parent == 0) continue;
    const int parent = f + here.parent;
    const View1<int> places = placesof(f);
    for (int i = 1; i <= here.updates; ++i) {
      places(i) = panelrow(fronts(parent), updates(parent), updates(f)(i));
      here.joined += places(i) < fronts(parent).pivots;
    }
    places(here.updates + 1) = fronts(parent).rows() - 1;
    foreachrun(f, [&](int) { ++fronts(f + 1).run; });
  }
  for (int f = 1; f <= n; ++f) fronts(f + 1).run += fronts(f).run;
  result.runs.allocate(fronts(n + 1).run);
#pragma omp parallel for schedule(static) if (n > serialitems)
  for (int f = 1; f <= n; ++f) {
    int next = fronts(f).run;
    foreachrun(f, [&](int start) { result.runs(++next) = start; });
  }
}

} // namespace

double fronttime(double pivots, double rows)
{
  const double updates = rows - pivots;
  return 70 + 50 * std::ceil(pivots / 4) + 0.7 * pivots * rows +
         0.011 * pivots * (rows * rows - pivots * rows + pivots * pivots / 3) + 0.33 * updates * updates;
}

analysis analysepattern(int n, View1<const int> ia, View1<const int> ja)
{
  analysis result;
  Lists<int> graph = patterngraph(n, ia, ja, true);
  result.cells.allocate(n);
  std::iota(result.cells.begin(), result.cells.end(), 1);
  const auto reorder = [&](View1<const int> order) {
    const Array1<int> cells = result.cells;
    for (int i = 1; i <= n; ++i) result.cells(i) = cells(order(i));
    graph = renumbered(graph, order);
  };
  reorder(eliminationorder(graph));
  reorder(postorder(eliminationtree(graph)));
  const Array1<int> parent = eliminationtree(graph);
  fronttree tree = amalgamated(supernodes(parent, columncounts(graph, parent)));
  reorder(sortfronts(tree));
  result.fronts = makefronts(tree);
  const Lists<int> updates = updaterows(result.fronts, graph);
  placeentries(result, tree, updates, ia, ja);
  placeupdates(result, updates);
  return result;
}

} // namespace surface::direct
