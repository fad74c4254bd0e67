// Nested dissection (George, SIAM J. Numer. Anal. 10, 1973): a few cells cut the mesh in two halves that know
// nothing of each other. The halves come first, each cut in the same way, and the separating cells last. Each
// cut is a smallest one near the middle, found as a maximum flow (Dinic, Soviet Math. Dokl. 11, 1970).
#include "LinearAlgebra/src/Direct/DirectOrdering.h"

#include "Common/src/Numbers.h"

#include <algorithm>
#include <atomic>
#include <bit>
#include <cmath>
#include <cstdint>
#include <numeric>
#include <utility>
#include <vector>

namespace surface::direct {
namespace {

constexpr int leafcells = 60;   // parts up to this size are ordered by minimum degree
constexpr int taskcells = 3000; // parts above this size are worth a task of their own
// The cut is sought among this share of a part's cells on either side of the middle, and among so many times
// the root of their number at most.
constexpr double bandshare = 0.25;
constexpr double bandrows = 100;

// Vertices between sources, which come first, and sinks, which come last. Flow runs along paths from a source
// to a sink, and every vertex lies on one path at most.
struct flownetwork {
  static constexpr int outside = -1; // what a path has before its source and after its sink
  struct range {
    int first, last;
    bool holds(int vertex) const { return vertex >= first && vertex <= last; }
  };
  Lists<int> neighbours;
  range sources, sinks;
  Array1<int> before, after; // on the path through each vertex; 0: no path

  // The latest search: the vertices that more flow could enter, and those that it could leave again, with the
  // steps that it needs from a source; 0: it can't.
  Array1<std::uint8_t> entered;
  Array1<int> level;
  Array1<int> queue;
  Array1<int> tried;   // neighbours of each vertex that are done with at its level
  Array1<int> through; // the vertices that a new path enters, each after the one in the queue

  flownetwork(Lists<int> graph, int lastsource, int firstsink)
      : neighbours(std::move(graph)), sources{1, lastsource}, sinks{firstsink, neighbours.size()}
  {
    for (Array1<int>* array : {&before, &after, &level, &queue, &tried, &through})
      array->allocate(sinks.last);
    entered.allocate(sinks.last);
  }
  bool isfree(int vertex) const { return before(vertex) == 0; }
  // Flow that enters a free vertex leaves it again. On another's path it takes over the rest of that path,
  // whose own flow is thrown back to the vertex before.
  int leavesfrom(int vertex) const { return isfree(vertex) ? vertex : before(vertex); }
};

// Finds out how far more flow can come. Answers whether it reaches a sink.
bool findlevels(flownetwork& net)
{
  net.entered.fill(0);
  net.level.fill(0);
  int found = 0;
  bool reached = false;
  for (int source = net.sources.first; source <= net.sources.last; ++source) {
    net.entered(source) = 1;
    if (!net.isfree(source)) continue;
    net.level(source) = 1;
    net.queue(++found) = source;
  }
  for (int next = 1; next <= found; ++next) {
    const int vertex = net.queue(next);
    const auto enter = [&](int other) {
      if (net.entered(other)) return;
      net.entered(other) = 1;
      const int left = net.leavesfrom(other);
      if (left == flownetwork::outside || net.level(left) != 0) return;
      net.level(left) = net.level(vertex) + 1;
      if (net.sinks.holds(left))
        reached = true;
      else
        net.queue(++found) = left;
    };
    for (const int other : net.neighbours(vertex))
      if (other != net.after(vertex)) enter(other);
    if (!net.isfree(vertex)) enter(vertex);
  }
  return reached;
}

// Lays the new path, and takes apart the old ones that it crosses.
void addpath(flownetwork& net, int length)
{
  net.before(net.queue(1)) = flownetwork::outside;
  for (int step = 1; step <= length; ++step) {
    const int vertex = net.queue(step), next = net.through(step);
    net.level(vertex) = 0;
    if (next == vertex)
      net.before(vertex) = net.after(vertex) = 0;
    else {
      net.after(vertex) = next;
      net.before(next) = vertex;
    }
  }
  const int sink = net.through(length);
  net.after(sink) = flownetwork::outside;
  net.level(sink) = 0;
}

// Looks for a path from the source that climbs one level a step. A vertex that leads nowhere isn't tried
// again.
void climb(flownetwork& net, int source)
{
  int length = 1;
  net.queue(1) = source;
  while (length > 0) {
    const int vertex = net.queue(length);
    const int degree = net.neighbours.length(vertex);
    const int trial = ++net.tried(vertex);
    if (trial > degree + !net.isfree(vertex)) {
      net.level(vertex) = 0;
      --length;
      continue;
    }
    const int other = trial <= degree ? net.neighbours(vertex)(trial) : vertex;
    if (other == net.after(vertex)) continue;
    const int left = net.leavesfrom(other);
    if (left == flownetwork::outside || net.level(left) != net.level(vertex) + 1) continue;
    net.through(length) = other;
    if (net.sinks.holds(left)) return addpath(net, length);
    net.queue(++length) = left;
  }
}

// Afterwards the vertices that more flow could enter but not leave are the smallest cut nearest to the
// sources.
void maximiseflow(flownetwork& net)
{
  while (findlevels(net)) {
    net.tried.fill(0);
    for (int source = net.sources.first; source <= net.sources.last; ++source)
      if (net.isfree(source)) climb(net, source);
  }
}

// Turns the network around: its flow then goes from the sinks to the sources.
void reverse(flownetwork& net)
{
  std::swap(net.sources, net.sinks);
  net.before.swap(net.after);
  findlevels(net);
}

// The mesh while it is cut up. A part is a segment of the order and is named by its first position: no two
// parts share a name, so threads can work on different parts, and the result doesn't depend on them.
struct dissection {
  const Lists<int>& neighbours;
  Array1<int> order;    // cells, part by part
  Array1<int> part;     // of each cell
  Array1<int> queue;    // room for searches; a part uses its own segment
  Array1<int> distance; // of each cell from the start of the latest search, counted from 1
  Array1<int> place;    // of each cell on the way through its part
  Array1<int> vertex;   // of each cell in the graph that its part is looking at; 0: none

  explicit dissection(const Lists<int>& graph) : neighbours(graph)
  {
    for (Array1<int>* array : {&order, &part, &queue, &distance, &place, &vertex})
      array->allocate(graph.size());
  }
};

// Another thread may be cutting a neighbour's part meanwhile; whatever is read then is never the name of
// ours.
int partof(dissection& mesh, int cell)
{
  return std::atomic_ref(mesh.part(cell)).load(std::memory_order_relaxed);
}

void namepart(dissection& mesh, int first, int last)
{
  for (int i = first; i <= last; ++i)
    std::atomic_ref(mesh.part(mesh.order(i))).store(first, std::memory_order_relaxed);
}

// Searches breadth-first from the start through the cells of the part that have no distance yet. Puts them
// into the queue and answers their number.
int search(dissection& mesh, int part, int start, View1<int> queue)
{
  int found = 1;
  queue(1) = start;
  mesh.distance(start) = 1;
  for (int next = 1; next <= found; ++next) {
    const int cell = queue(next);
    for (const int other : mesh.neighbours(cell))
      if (partof(mesh, other) == part && mesh.distance(other) == 0) {
        mesh.distance(other) = mesh.distance(cell) + 1;
        queue(++found) = other;
      }
  }
  return found;
}

// Forgets the distances of the queue's cells, and searches from the start. Answers the cell found last.
int searchafresh(dissection& mesh, int part, int start, View1<int> queue)
{
  for (const int cell : queue) mesh.distance(cell) = 0;
  return queue(search(mesh, part, start, queue));
}

// Sorts a connected part from one far end to the other: by the distance from the first end minus that from
// the second. This place differs by at most 2 between neighbours. The queue holds the cells in the order of a
// search, so that the last one is the first end.
void sortbetweenends(dissection& mesh, int part, View1<int> cells, View1<int> queue)
{
  const int firstend = queue(queue.size());
  const int secondend = searchafresh(mesh, part, firstend, queue);
  const int length = mesh.distance(secondend);
  for (const int cell : cells) mesh.place(cell) = length + mesh.distance(cell);
  searchafresh(mesh, part, secondend, queue);

  Array1<int> next(2 * length); // position for the next cell of each place
  for (const int cell : cells) {
    mesh.place(cell) -= mesh.distance(cell);
    ++next(mesh.place(cell) + 1);
  }
  next(1) = 1;
  for (int place = 2; place <= next.size(); ++place) next(place) += next(place - 1);
  for (const int cell : queue) cells(next(mesh.place(cell))++) = cell;
}

// The cells around the middle of a sorted part, between those that surely lie on either side.
struct band {
  int first, last;           // positions in the part
  int lastsource, firstsink; // where the sides begin
};

// Of the sides only the cells that may touch the others belong to the band.
band middleband(const dissection& mesh, View1<const int> cells)
{
  const int n = cells.size();
  const int half = int(std::min(bandshare * n, bandrows * std::sqrt(n)));
  band middle;
  middle.lastsource = middle.first = n / 2 - half;
  middle.firstsink = middle.last = n / 2 + half;
  const int lowest = mesh.place(cells(middle.lastsource + 1)) - 2;
  const int highest = mesh.place(cells(middle.firstsink - 1)) + 2;
  while (middle.first > 1 && mesh.place(cells(middle.first - 1)) >= lowest) --middle.first;
  while (middle.last < n && mesh.place(cells(middle.last + 1)) <= highest) ++middle.last;
  return middle;
}

// These cells as vertices, numbered in their order.
Lists<int> subgraph(dissection& mesh, int part, View1<const int> cells)
{
  const int n = cells.size();
  for (int i = 1; i <= n; ++i) mesh.vertex(cells(i)) = i;
  const auto foreachneighbour = [&](int i, auto&& use) {
    for (const int other : mesh.neighbours(cells(i)))
      if (partof(mesh, other) == part && mesh.vertex(other) != 0) use(mesh.vertex(other));
  };
  Array1<int> degree(n);
  for (int i = 1; i <= n; ++i) foreachneighbour(i, [&](int) { ++degree(i); });
  Lists<int> graph(degree);
  for (int i = 1; i <= n; ++i) {
    int next = graph.start(i);
    foreachneighbour(i, [&](int other) { graph.items(next++) = other; });
  }
  for (const int cell : cells) mesh.vertex(cell) = 0;
  return graph;
}

enum Side : std::uint8_t { left, right, between };

// Where the latest search, which came from one side, leaves each vertex.
void findsides(const flownetwork& net, Side from, View1<Side> sides)
{
  const Side opposite = from == left ? right : left;
  for (int i = 1; i <= sides.size(); ++i)
    sides(i) = net.level(i) != 0 ? from : net.entered(i) ? between : opposite;
}

int unbalance(const Array1<Side>& sides)
{
  return std::abs(
      int(std::count(sides.begin(), sides.end(), left) - std::count(sides.begin(), sides.end(), right)));
}

// Finds a cut through the middle of a sorted part. Of the smallest ones it takes the nearest to one side or
// to the other, whichever leaves more equal halves.
Array1<Side> cut(dissection& mesh, int part, View1<const int> cells)
{
  const band middle = middleband(mesh, cells);
  const int skipped = middle.first - 1;
  flownetwork net(subgraph(mesh, part, cells.part(middle.first, middle.last)), middle.lastsource - skipped,
                  middle.firstsink - skipped);
  maximiseflow(net);
  Array1<Side> sides(cells.size());
  std::fill(sides.begin() + middle.last, sides.end(), right);
  Array1<Side> others = sides;
  findsides(net, left, sides.view().part(middle.first, middle.last));
  reverse(net);
  findsides(net, right, others.view().part(middle.first, middle.last));
  return unbalance(sides) <= unbalance(others) ? sides : others;
}

// Orders a small part by minimum degree (Tinney and Walker, Proc. IEEE 55, 1967). A word of bits holds the
// neighbours of each cell; cells outside the part, which all come later, count as far as there are bits for
// them.
void minimumdegree(dissection& mesh, int part, View1<int> cells)
{
  using bits = std::uint64_t;
  constexpr int most = 64;
  const int n = cells.size();
  int known[most], count = n;
  std::copy(cells.begin(), cells.end(), known);
  for (int i = 0; i < n; ++i) mesh.vertex(known[i]) = i + 1;
  bits neighbours[leafcells] = {};
  for (int i = 0; i < n; ++i)
    for (const int other : mesh.neighbours(known[i])) {
      const int number = partof(mesh, other) == part
                             ? mesh.vertex(other) - 1
                             : int(std::find(known + n, known + count, other) - known);
      if (number == most) continue;
      if (number == count) known[count++] = other;
      neighbours[i] |= bits(1) << number;
    }

  const auto foreachbit = [](bits set, auto&& use) {
    for (; set != 0; set &= set - 1) use(std::countr_zero(set));
  };
  bits waiting = ~bits(0) >> (most - n);
  for (int& cell : cells) {
    int best = 0, least = most + 1;
    foreachbit(waiting, [&](int i) {
      if (const int degree = std::popcount(neighbours[i]); degree < least) {
        least = degree;
        best = i;
      }
    });
    cell = known[best];
    mesh.vertex(cell) = 0;
    waiting &= ~(bits(1) << best);
    foreachbit(neighbours[best] & waiting, [&](int i) {
      neighbours[i] = (neighbours[i] | neighbours[best]) & ~(bits(1) << i) & ~(bits(1) << best);
    });
  }
}

// Puts the cells of a part's smaller parts one after the other. Answers their first positions, and the end of
// the last; what lies behind that is ordered already.
std::vector<int> split(dissection& mesh, int first, View1<int> cells, View1<int> queue)
{
  const int n = cells.size();
  for (const int cell : cells) mesh.distance(cell) = 0;
  int found = search(mesh, first, cells(1), queue);
  std::vector<int> firsts{first, first + found};
  if (found < n) { // it isn't connected
    for (const int cell : cells)
      if (mesh.distance(cell) == 0) {
        found += search(mesh, first, cell, queue.part(found + 1, n));
        firsts.push_back(first + found);
      }
    std::copy(queue.begin(), queue.end(), cells.begin());
    return firsts;
  }
  sortbetweenends(mesh, first, cells, queue);
  const Array1<Side> sides = cut(mesh, first, cells);
  std::copy(cells.begin(), cells.end(), queue.begin());
  int next = 0;
  firsts = {first};
  for (const Side side : {left, right, between}) {
    for (int i = 1; i <= n; ++i)
      if (sides(i) == side) cells(++next) = queue(i);
    if (side != between) firsts.push_back(first + next);
  }
  return firsts;
}

// Orders the cells of a part.
void dissect(dissection& mesh, int first, int last)
{
  const View1<int> cells = mesh.order.view().part(first, last);
  if (cells.size() <= leafcells) return minimumdegree(mesh, first, cells);
  const std::vector<int> firsts = split(mesh, first, cells, mesh.queue.view().part(first, last));
  const int parts = int(firsts.size()) - 1;
  for (int i = 1; i < parts; ++i) namepart(mesh, firsts[i], firsts[i + 1] - 1);
  if (firsts[parts] <= last) namepart(mesh, firsts[parts], last);
  for (int i = 0; i < parts; ++i) {
    dissection* const whole = &mesh; // a task may outlive this call and its references
    const int from = firsts[i], to = firsts[i + 1] - 1;
#pragma omp task if (to - from >= taskcells) firstprivate(whole, from, to)
    dissect(*whole, from, to);
  }
}

// All cells in the order of breadth-first searches, so that neighbours lie close in memory.
Array1<int> searchorder(const Lists<int>& neighbours)
{
  const int n = neighbours.size();
  dissection mesh(neighbours);
  int found = 0;
  for (int cell = 1; cell <= n; ++cell)
    if (mesh.distance(cell) == 0) found += search(mesh, 0, cell, mesh.queue.view().part(found + 1, n));
  return mesh.queue;
}

} // namespace

Lists<int> patterngraph(int n, View1<const int> ia, View1<const int> ja, bool upper)
{
  const auto foreachpair = [&](auto&& use) {
    for (int i = 1; i <= n; ++i)
      for (int k = ia(i); k < ia(i + 1); ++k)
        if (upper ? ja(k) > i : ja(k) != i) use(i, ja(k));
  };
  Array1<int> degree(n);
  foreachpair([&](int i, int j) { ++degree(i), ++degree(j); });
  Lists<int> graph(degree);
  Array1<int> next = graph.start;
  foreachpair([&](int i, int j) {
    graph.items(next(i)++) = j;
    graph.items(next(j)++) = i;
  });
  return graph;
}

Lists<int> renumbered(const Lists<int>& graph, View1<const int> order)
{
  const int n = graph.size();
  Array1<int> number(n), length(n);
  for (int i = 1; i <= n; ++i) {
    number(order(i)) = i;
    length(i) = graph.length(order(i));
  }
  Lists<int> result(length);
#pragma omp parallel for schedule(static) if (n > serialitems)
  for (int i = 1; i <= n; ++i) {
    const View1<const int> old = graph(order(i));
    std::transform(old.begin(), old.end(), result(i).begin(), [&](int other) { return number(other); });
  }
  return result;
}

Array1<int> eliminationorder(const Lists<int>& neighbours)
{
  const int n = neighbours.size();
  const Array1<int> cells = searchorder(neighbours);
  const Lists<int> graph = renumbered(neighbours, cells);
  dissection mesh(graph);
  std::iota(mesh.order.begin(), mesh.order.end(), 1);
  namepart(mesh, 1, n);
#pragma omp parallel if (n > taskcells)
#pragma omp single
  dissect(mesh, 1, n);
  Array1<int> order(n);
  for (int i = 1; i <= n; ++i) order(i) = cells(mesh.order(i));
  return order;
}

} // namespace surface::direct
