// Factorising and solving with new coefficients again and again, as the flow does, against Eigen's Cholesky
// solver:
//   bench-solver [quads|triangles cells]...
#include "LinearAlgebra/src/Direct/DirectSolver.h"

#include <Eigen/SparseCholesky>

#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstdint>
#include <cstdio>
#include <cstdlib>
#include <numeric>
#include <random>
#include <string>
#include <unistd.h>
#include <utility>
#include <vector>

using namespace surface;

namespace {

// Cells, and which of them are neighbours.
struct mesh {
  // Cells count from 1, as the arrays of the matrix do. Each face stands in the list once, with
  // its two cells in either order.
  int cells;
  std::vector<std::pair<int, int>> faces;
};

mesh quads(int cells)
{
  // Rounds to the nearest square, so 100,000 cells become 316 * 316 = 99,856.
  const int side = int(std::lround(std::sqrt(cells)));
  mesh result{side * side, {}};
  for (int j = 0; j < side; ++j)
    for (int i = 1; i <= side; ++i) {
      // Each cell adds only the faces to the next cell in its row and to the one in the next row,
      // so no face comes twice. With a side of 100, cell 1 adds 2 and 101.
      const int cell = j * side + i;
      if (i < side) result.faces.push_back({cell, cell + 1});
      if (j + 1 < side) result.faces.push_back({cell, cell + side});
    }
  return result;
}

// Delaunay triangulation of points that come one by one (Bowyer, Comput. J. 24, 1981), in exact whole
// numbers.
struct triangulation {
  using wide = __int128;
  struct point {
    std::int64_t x, y;
  };
  struct triangle {
    int corner[3]; // counterclockwise
    int across[3]; // the triangle beyond the side that faces each corner, or -1
    // The last point whose hole took in this triangle. Every point has a new number, so the marks
    // never need clearing.
    int visit = -1;
  };
  std::vector<point> points;
  std::vector<triangle> triangles;

  // Starts from one large triangle around the square from 0 to size, in which all points have to
  // lie. Its corners are points 0, 1 and 2.
  explicit triangulation(std::int64_t size)
      : points{{-4 * size, -4 * size}, {8 * size, -4 * size}, {0, 8 * size}}, triangles{
                                                                                  {{0, 1, 2}, {-1, -1, -1}}}
  {
  }

  // Above 0 where a, b and c turn left.
  wide turn(int a, int b, int c) const
  {
    const point p = points[a], q = points[b], r = points[c];
    return wide(q.x - p.x) * (r.y - p.y) - wide(q.y - p.y) * (r.x - p.x);
  }

  // Whether p lies strictly inside the circle through the corners. The sign holds only for
  // counterclockwise corners, and a point on the circle counts as outside.
  bool incircle(const triangle& t, int p) const
  {
    // Coordinates reach 2^27, so the squares can near 2^57 and their products 2^114, far beyond 64
    // bits.
    wide x[3], y[3], square[3];
    for (int i = 0; i < 3; ++i) {
      x[i] = points[t.corner[i]].x - points[p].x;
      y[i] = points[t.corner[i]].y - points[p].y;
      square[i] = x[i] * x[i] + y[i] * y[i];
    }
    return square[0] * (x[1] * y[2] - x[2] * y[1]) + square[1] * (x[2] * y[0] - x[0] * y[2]) +
               square[2] * (x[0] * y[1] - x[1] * y[0]) >
           0;
  }

  void add(point newpoint)
  {
    const int p = int(points.size());
    points.push_back(newpoint);
    // The last triangle belongs to the fan of the previous point. Points that come in an order of
    // neighbours therefore need only a short walk.
    int t = int(triangles.size()) - 1;
    for (int i = 0; i < 3; ++i) // walk towards the point
      if (turn(triangles[t].corner[(i + 1) % 3], triangles[t].corner[(i + 2) % 3], p) < 0) {
        t = triangles[t].across[i];
        // Starts again with the first side of the new triangle. The walk ends in a triangle where
        // the point lies to the right of no side.
        i = -1;
      }
    // The triangles whose circles hold the point give way to a fan around it.
    struct side {
      int from, to, beyond;
    };
    std::vector<int> hole{t};
    std::vector<side> rim;
    triangles[t].visit = p;
    // The hole grows while the loop runs through it, until no neighbour's circle holds the point.
    // A side between two triangles of the hole vanishes; the others form the rim, still
    // counterclockwise as seen from inside.
    for (std::size_t next = 0; next < hole.size(); ++next)
      for (int i = 0; i < 3; ++i) {
        const triangle& inside = triangles[hole[next]];
        const int beyond = inside.across[i];
        if (beyond >= 0 && triangles[beyond].visit == p) continue;
        if (beyond >= 0 && incircle(triangles[beyond], p)) {
          triangles[beyond].visit = p;
          hole.push_back(beyond);
        } else
          rim.push_back({inside.corner[(i + 1) % 3], inside.corner[(i + 2) % 3], beyond});
      }
    // A rim has two sides more than the hole has triangles. The fan reuses the places of the hole
    // and appends two: a hole of one triangle has three sides, and so needs two new places.
    for (std::size_t i = 0; i < rim.size(); ++i) {
      if (i >= hole.size()) {
        hole.push_back(int(triangles.size()));
        triangles.emplace_back();
      }
      // The new point is corner 0, so the first neighbour is the one beyond the rim. The
      // assignment also sets the visit back to -1.
      triangles[hole[i]] = {{p, rim[i].from, rim[i].to}, {rim[i].beyond, -1, -1}};
      if (rim[i].beyond >= 0)
        for (int k = 0; k < 3; ++k)
          if (triangles[rim[i].beyond].corner[(k + 1) % 3] == rim[i].to)
            triangles[rim[i].beyond].across[k] = hole[i];
    }
    // Where one side of the rim ends and another begins, their two triangles share the edge to the
    // new point. That edge faces corner 1 of the former and corner 2 of the latter.
    for (std::size_t i = 0; i < rim.size(); ++i)
      for (std::size_t j = 0; j < rim.size(); ++j)
        if (rim[i].to == rim[j].from) {
          triangles[hole[i]].across[1] = hole[j];
          triangles[hole[j]].across[2] = hole[i];
        }
  }
};

// Triangles of random points that stand closer along a winding channel, numbered at random.
mesh triangles(int cells)
{
  constexpr std::int64_t size = 1 << 24;
  std::mt19937 random(1);
  std::uniform_real_distribution<double> share(0, 1);
  const int rows = std::max(int(std::sqrt(cells) / 4), 1);
  std::vector<std::pair<int, triangulation::point>>
      points; // row by row, in turns to the right and to the left
  // A triangulation has about twice as many triangles as points, so half the number of cells is
  // enough. The mesh comes out near the number asked for, not exactly at it.
  while (int(points.size()) < cells / 2) {
    const double x = share(random), y = share(random);
    const double distance = std::abs(y - 0.5 - 0.2 * std::sin(6 * x));
    // On the channel every point stays. At a distance of 0.25 it stays with a chance of 0.5^4 =
    // 0.0625, and from 0.45 on with 0.0001.
    if (share(random) > std::pow(std::max(1 - 2 * distance, 0.1), 4)) continue;
    points.push_back({int(y * rows), {std::int64_t(x * size), std::int64_t(y * size)}});
  }
  std::sort(points.begin(), points.end(), [](const auto& a, const auto& b) {
    return a.first != b.first ? a.first < b.first : (a.first % 2 == 0) == (a.second.x < b.second.x);
  });
  triangulation all(size);
  for (const auto& [row, point] : points) all.add(point);

  std::vector<int> number(all.triangles.size());
  std::iota(number.begin(), number.end(), 1);
  // Leaves out the triangles that touch a corner of the large starting triangle, and the -1 that
  // stands for no neighbour.
  const auto isinside = [&](int t) {
    return t >= 0 && *std::min_element(all.triangles[t].corner, all.triangles[t].corner + 3) > 2;
  };
  mesh result{0, {}};
  for (int t = 0; t < int(number.size()); ++t)
    if (isinside(t)) number[t] = ++result.cells;
  std::vector<int> shuffled(result.cells);
  std::iota(shuffled.begin(), shuffled.end(), 1);
  std::shuffle(shuffled.begin(), shuffled.end(), random);
  for (int t = 0; t < int(number.size()); ++t)
    for (const int other : all.triangles[t].across)
      if (other > t && isinside(t) && isinside(other))
        result.faces.push_back({shuffled[number[t] - 1], shuffled[number[other] - 1]});
  return result;
}

// Upper triangle of a matrix like the flow's: exchange through the faces, and storage in the cells.
struct linearsystem {
  // Row i occupies ia(i) to ia(i + 1) - 1, with its diagonal first and then the later columns in
  // ascending order.
  Array1<int> ia, ja;
  Array1<double> a, b;
};

linearsystem systemof(const mesh& mesh)
{
  const int n = mesh.cells, entries = n + int(mesh.faces.size());
  std::mt19937 random(2);
  std::uniform_real_distribution<double> exponent(-3, 3), value(-1, 1);
  linearsystem system{Array1<int>(n + 1), Array1<int>(entries), Array1<double>(entries), Array1<double>(n)};
  std::vector<std::vector<int>> later(n + 1);
  for (const auto& [i, j] : mesh.faces) later[std::min(i, j)].push_back(std::max(i, j));
  system.ia(1) = 1;
  for (int i = 1; i <= n; ++i) {
    int next = system.ia(i);
    system.ja(next++) = i;
    std::sort(later[i].begin(), later[i].end());
    for (const int j : later[i]) system.ja(next++) = j;
    system.ia(i + 1) = next;
    system.b(i) = value(random);
  }
  for (int i = 1; i <= n; ++i) {
    // Adds instead of assigning, because rows before this one may already have put their exchange
    // on this diagonal.
    system.a(system.ia(i)) += 1;
    for (int k = system.ia(i) + 1; k < system.ia(i + 1); ++k) {
      const double exchange = std::pow(10, exponent(random));
      system.a(k) = -exchange;
      // The exchange enters both diagonals, so every row of the whole matrix sums to 1 and the
      // matrix is positive definite, as Cholesky needs. Two cells with an exchange of 10 have 11
      // on the diagonal and -10 beside it.
      system.a(system.ia(i)) += exchange;
      system.a(system.ia(system.ja(k))) += exchange;
    }
  }
  return system;
}

template <class Run>
double seconds(Run&& run)
{
  const auto start = std::chrono::steady_clock::now();
  run();
  return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

// The median of so many runs as half a second holds, but of 3 at least.
template <class Run>
double typicalseconds(Run&& run)
{
  std::vector<double> times;
  for (double sum = 0; sum < 0.5 || times.size() < 3; sum += times.back()) times.push_back(seconds(run));
  std::nth_element(times.begin(), times.begin() + times.size() / 2, times.end());
  return times[times.size() / 2];
}

void measure(const std::string& kind, int cells)
{
  const mesh mesh = kind == "quads" ? quads(cells) : triangles(cells);
  linearsystem system = systemof(mesh);
  const int n = mesh.cells;

  directsolver solver;
  Array1<double> x(n);
  const double analysis =
      seconds([&] { direct::analyse(solver, direct::Kind::symmetric, n, system.ia, system.ja); });
  direct::factoriseandsolve(solver, system.a, system.b, x); // takes the memory
  Array1<double> others = system.a; // factors of old coefficients would stay as they are
  for (double& coefficient : others) coefficient *= 1.5;
  const double ours = typicalseconds([&] {
    // Swapping before each solution gives every run other coefficients than the last. Afterwards
    // system.a still holds those that x belongs to, and Eigen gets the same ones below.
    system.a.swap(others);
    direct::factoriseandsolve(solver, system.a, system.b, x);
  });

  std::vector<Eigen::Triplet<double>> entries;
  for (int i = 1; i <= n; ++i)
    for (int k = system.ia(i); k < system.ia(i + 1); ++k)
      entries.emplace_back(system.ja(k) - 1, i - 1, system.a(k));
  Eigen::SparseMatrix<double> lower(n, n);
  lower.setFromTriplets(entries.begin(), entries.end());
  Eigen::SimplicialLLT<Eigen::SparseMatrix<double>> eigen;
  eigen.analyzePattern(lower);
  const Eigen::Map<const Eigen::VectorXd> b(system.b.data(), n);
  Eigen::VectorXd y;
  const double theirs = typicalseconds([&] {
    eigen.factorize(lower);
    y = eigen.solve(b);
  });

  // Relative to the size of Eigen's solution.
  const double difference = (Eigen::Map<const Eigen::VectorXd>(x.data(), n) - y).norm() / y.norm();
  std::printf("%s %d ratio %.1f   %.3f ms against %.3f ms, analysis %.1f ms, solutions differ by %.0e\n",
              kind.c_str(), cells, theirs / ours, 1e3 * ours, 1e3 * theirs, 1e3 * analysis, difference);
  std::fflush(stdout);
}

} // namespace

int main(int count, char** arguments)
{
  // Waiting threads that spin for long take the cores from the working ones. OpenMP reads this when it is
  // loaded.
  if (!std::getenv("GOMP_SPINCOUNT")) {
    setenv("GOMP_SPINCOUNT", "1000", 1);
    // The new process finds the variable set and doesn't come here again. If execv fails it
    // returns, and the measurements run in this process.
    execv("/proc/self/exe", arguments);
  }
  if (count < 3)
    for (const int cells : {10'000, 100'000, 1'000'000})
      for (const char* kind : {"quads", "triangles"}) measure(kind, cells);
  // Arguments count in pairs, and a last one without its partner is ignored.
  for (int i = 1; i + 1 < count; i += 2) measure(arguments[i], std::atoi(arguments[i + 1]));
}
