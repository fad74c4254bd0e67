// Nested dissection (George, SIAM J. Numer. Anal. 10, 1973): a few cells cut
// the mesh in two halves that know nothing of each other. The halves come
// first, each cut in the same way, and the separating cells last. Each cut is
// the smallest one near the middle, found as a maximum flow (Dinic, Soviet
// Math. Dokl. 11, 1970).
#include "LinearAlgebra/src/DirectOrdering.h"

#include <algorithm>
#include <atomic>
#include <bit>
#include <cmath>
#include <cstdint>
#include <vector>

namespace surface::direct {
namespace {

constexpr int leafcells = 60;     // parts up to this size are ordered by minimum degree
constexpr int taskcells = 3000;   // parts above this size are worth a task of their own
constexpr double bandshare = 0.3; // the cut is sought among this share of the
                                  // cells on either side of the middle,
constexpr double bandrows = 100;  // and at most this many times the root of their number

// Vertices between sources, which come first, and sinks, which come last. Flow
// runs along paths from a source to a sink, and every vertex lies on one path
// at most.
struct flownetwork {
  static constexpr int outside = -1; // what a path has before its source and after its sink
  Lists<int> neighbours;
  int lastsource = 0;
  int firstsink = 0;
  Array1<int> before, after;    // on the path through each vertex; 0: no path
  Array1<std::uint8_t> entered; // vertices that more flow could enter,
  Array1<int> level;            // and those that it could leave again, by the steps from a
                                // source; 0: none
  Array1<int> tried;            // neighbours of each vertex that the present level has done with
  Array1<int> queue,
      through; // vertices left by a new path, and the vertex entered after each

  flownetwork(Lists<int> graph, int lastsource, int firstsink)
      : neighbours(std::move(graph)), lastsource(lastsource), firstsink(firstsink)
  {
    const int n = neighbours.size();
    for (Array1<int>* array : {&before, &after, &level, &tried, &queue, &through}) array->allocate(n);
    entered.allocate(n);
  }
  bool isfree(int vertex) const { return before(vertex) == 0; }
  // Flow that enters a free vertex leaves it again. On another's path it takes
  // over the rest of that path, whose own flow is thrown back to the vertex
  // before.
  int leavesfrom(int vertex) const { return isfree(vertex) ? vertex : before(vertex); }
};

// Finds out how far more flow can come. Answers whether it reaches a sink.
bool findlevels(flownetwork& net)
{
  net.entered.fill(0);
  net.level.fill(0);
  int found = 0;
  bool reached = false;
  for (int source = 1; source <= net.lastsource; ++source) {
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
      if (left >= net.firstsink)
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

// Lays the new path through the vertices left, and takes apart the old ones
// that it crosses.
void addpath(flownetwork& net, int length)
{
  net.before(net.queue(1)) = flownetwork::outside;
  for (int step = 1; step <= length; ++step) {
    const int vertex = net.queue(step), entered = net.through(step);
    net.level(vertex) = 0;
    if (entered == vertex)
      net.before(vertex) = net.after(vertex) = 0;
    else {
      net.after(vertex) = entered;
      net.before(entered) = vertex;
    }
  }
  const int sink = net.through(length);
  net.after(sink) = flownetwork::outside;
  net.level(sink) = 0;
}

// Looks for a path from the source that climbs one level a step. A vertex that
// leads nowhere isn't tried again.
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
    if (left >= net.firstsink) return addpath(net, length);
    net.queue(++length) = left;
  }
}

// Afterwards the vertices that more flow could enter but not leave are a
// smallest cut between sources and sinks.
void maximiseflow(flownetwork& net)
{
  while (findlevels(net)) {
    net.tried.fill(0);
    for (int source = 1; source <= net.lastsource; ++source)
      if (net.isfree(source)) climb(net, source);
  }
}

// The mesh while it is cut up. A part is a segment of the order and is named by
// its first position: no two parts share a name, so threads can work on
// different parts, and the result doesn't depend on them.
struct dissection {
  const Lists<int>& neighbours;
  Array1<int> order;    // cells, part by part
  Array1<int> part;     // of each cell
  Array1<int> queue;    // room for searches; a part uses its own segment
  Array1<int> distance; // of each cell from the start of the latest search,
                        // counted from 1
  Array1<int> place;    // of each cell on the way through its part
  Array1<int> vertex;   // of each cell in the graph that its part is looking at; 0: none

  explicit dissection(const Lists<int>& graph) : neighbours(graph)
  {
    for (Array1<int>* array : {&order, &part, &queue, &distance, &place, &vertex})
      array->allocate(graph.size());
  }
};

// Another thread may be cutting a neighbour's part meanwhile; whatever is read
// then is never the name of ours.
int partof(dissection& mesh, int cell)
{
  return std::atomic_ref(mesh.part(cell)).load(std::memory_order_relaxed);
}

void setpart(dissection& mesh, int cell, int part)
{
  std::atomic_ref(mesh.part(cell)).store(part, std::memory_order_relaxed);
}

// Searches breadth-first from the start through the cells of the part that have
// no distance yet. Puts them into the queue and answers their number.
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

void cleardistance(dissection& mesh, View1<const int> cells)
{
  for (const int cell : cells) mesh.distance(cell) = 0;
}

// Sorts a connected part from one far end to the other: by the distance from
// the first end minus that from the second. This place differs by at most 2
// between neighbours. The queue holds a search through the part, whose last
// cell is the first end.
void sortbetweenends(dissection& mesh, int part, View1<int> cells, View1<int> queue)
{
  const int n = cells.size();
  const int firstend = queue(n);
  cleardistance(mesh, cells);
  search(mesh, part, firstend, queue);
  const int secondend = queue(n);
  const int length = mesh.distance(secondend);
  for (const int cell : cells) mesh.place(cell) = length + mesh.distance(cell);
  cleardistance(mesh, cells);
  search(mesh, part, secondend, queue);

  Array1<int> next(2 * length, 0); // position for the next cell of each place
  for (const int cell : cells) {
    mesh.place(cell) -= mesh.distance(cell);
    ++next(mesh.place(cell) + 1);
  }
  next(1) = 1;
  for (int place = 2; place <= next.size(); ++place) next(place) += next(place - 1);
  for (const int cell : queue) cells(next(mesh.place(cell))++) = cell;
}

// The cells around the middle of a sorted part, between those that surely lie
// on either side.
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

// The band's cells as vertices, numbered in their order.
Lists<int> bandgraph(dissection& mesh, int part, View1<const int> cells)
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

struct halves {
  int left, right; // numbers of cells; the separating ones follow them
};

// Cuts a connected part in two and puts the cells of the halves before those of
// the cut.
halves cut(dissection& mesh, int part, View1<int> cells, View1<int> queue)
{
  sortbetweenends(mesh, part, cells, queue);
  const band middle = middleband(mesh, cells);
  const int skipped = middle.first - 1;
  flownetwork net(bandgraph(mesh, part, cells.part(middle.first, middle.last)), middle.lastsource - skipped,
                  middle.firstsink - skipped);
  maximiseflow(net);

  std::copy(cells.begin(), cells.end(), queue.begin());
  const int n = cells.size();
  int next = 0;
  const auto take = [&](auto&& belongs) {
    const int before = next;
    for (int i = 1; i <= n; ++i)
      if (belongs(i)) cells(++next) = queue(i);
    return next - before;
  };
  const auto isleft = [&](int i) {
    return i < middle.first || (i <= middle.last && net.level(i - skipped) != 0);
  };
  const auto iscut = [&](int i) {
    return i >= middle.first && i <= middle.last && net.entered(i - skipped) && net.level(i - skipped) == 0;
  };
  halves result;
  result.left = take(isleft);
  result.right = take([&](int i) { return !isleft(i) && !iscut(i); });
  take(iscut);
  return result;
}

// Orders a small part by minimum degree (Tinney and Walker, Proc. IEEE 55,
// 1967). A word of bits holds the neighbours of each cell; cells outside the
// part, which all come later, count as far as there are bits for them.
void minimumdegree(dissection& mesh, int part, View1<int> cells)
{
  int known[64];
  int bits = cells.size();
  std::copy(cells.begin(), cells.end(), known);
  for (int i = 0; i < cells.size(); ++i) mesh.vertex(known[i]) = i + 1;
  std::uint64_t neighbours[leafcells] = {};
  for (int i = 0; i < cells.size(); ++i)
    for (const int other : mesh.neighbours(known[i])) {
      int bit = partof(mesh, other) == part
                    ? mesh.vertex(other) - 1
                    : int(std::find(known + cells.size(), known + bits, other) - known);
      if (bit == bits && bits < 64) known[bits++] = other;
      if (bit < bits) neighbours[i] |= std::uint64_t(1) << bit;
    }
  std::uint64_t left = ~std::uint64_t(0) >> (64 - cells.size());
  for (int& cell : cells) {
    int best = 0, least = 65;
    for (std::uint64_t rest = left; rest != 0; rest &= rest - 1) {
      const int i = std::countr_zero(rest);
      const int degree = std::popcount(neighbours[i]);
      if (degree < least) {
        least = degree;
        best = i;
      }
    }
    cell = known[best];
    mesh.vertex(cell) = 0;
    left &= ~(std::uint64_t(1) << best);
    for (std::uint64_t rest = neighbours[best] & left; rest != 0; rest &= rest - 1) {
      const int i = std::countr_zero(rest);
      neighbours[i] =
          (neighbours[i] | neighbours[best]) & ~(std::uint64_t(1) << i) & ~(std::uint64_t(1) << best);
    }
  }
}

void namepart(dissection& mesh, int first, int last)
{
  for (int i = first; i <= last; ++i) setpart(mesh, mesh.order(i), first);
}

// Orders the cells of a part that has its name.
void dissect(dissection& mesh, int first, int last)
{
  const View1<int> cells = mesh.order.view().part(first, last);
  const View1<int> queue = mesh.queue.view().part(first, last);
  const int n = cells.size();
  if (n <= leafcells) return minimumdegree(mesh, first, cells);

  std::vector<int> firsts; // of the parts that it falls into
  cleardistance(mesh, cells);
  const int found = search(mesh, first, cells(1), queue);
  if (found == n) {
    const halves sides = cut(mesh, first, cells, queue);
    firsts = {first, first + sides.left, first + sides.left + sides.right};
    namepart(mesh, firsts[2], last);
  } else {
    firsts = {first, first + found};
    int next = found;
    for (const int cell : cells)
      if (mesh.distance(cell) == 0) {
        next += search(mesh, first, cell, queue.part(next + 1, n));
        firsts.push_back(first + next);
      }
    std::copy(queue.begin(), queue.end(), cells.begin());
  }
  const int parts = int(firsts.size()) - 1;
  for (int i = 1; i < parts; ++i) namepart(mesh, firsts[i], firsts[i + 1] - 1);
  for (int i = 0; i < parts; ++i) {
    dissection* const whole = &mesh; // the task may outlive this call, and
                                     // takes along what is no reference
    const int from = firsts[i], to = firsts[i + 1] - 1;
#pragma omp task if (to - from >= taskcells) firstprivate(whole, from, to)
    dissect(*whole, from, to);
  }
}

// All cells in the order of breadth-first searches, so that neighbours lie
// close in memory.
Array1<int> searchorder(const Lists<int>& neighbours)
{
  dissection mesh(neighbours);
  int found = 0;
  for (int cell = 1; cell <= neighbours.size(); ++cell)
    if (mesh.distance(cell) == 0)
      found += search(mesh, 0, cell, mesh.queue.view().part(found + 1, neighbours.size()));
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
  for (int i = 1; i <= n; ++i)
    std::transform(graph(order(i)).begin(), graph(order(i)).end(), result(i).begin(),
                   [&](int other) { return number(other); });
  return result;
}

Array1<int> eliminationorder(const Lists<int>& neighbours)
{
  const Array1<int> cells = searchorder(neighbours);
  const Lists<int> graph = renumbered(neighbours, cells);
  dissection mesh(graph);
  for (int i = 1; i <= graph.size(); ++i) mesh.order(i) = i;
  namepart(mesh, 1, graph.size());
#pragma omp parallel if (graph.size() > taskcells)
#pragma omp single
  dissect(mesh, 1, graph.size());
  Array1<int> order(graph.size());
  for (int i = 1; i <= graph.size(); ++i) order(i) = cells(mesh.order(i));
  return order;
}

} // namespace surface::direct
