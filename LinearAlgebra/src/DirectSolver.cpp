// Numerical factorisation and solution by the multifrontal method (Liu, SIAM
// Rev. 34, 1992), and how threads share them. Every number comes about by the
// same operations in the same order, whichever threads do them.
#include "LinearAlgebra/src/DirectSolver.h"

#include "LinearAlgebra/src/DirectGeneral.h"
#include "LinearAlgebra/src/DirectSchedule.h"

#include <algorithm>
#include <atomic>
#include <cstdlib>
#include <new>
#include <omp.h>
#include <sys/mman.h>
#include <thread>
#include <vector>

namespace surface {
namespace direct {
namespace {

constexpr double serialtime = 25e3; // nanoseconds of work that aren't worth a parallel region

// Memory without values, in large pages, which save the processor the search
// for many addresses.
class numbers {
public:
  numbers() = default;
  explicit numbers(std::int64_t size)
  {
    constexpr std::size_t page = 2 << 20;
    std::size_t bytes = sizeof(double) * std::size_t(size);
    const bool islarge = bytes >= page;
    if (islarge) bytes = (bytes + page - 1) / page * page;
    first.reset(static_cast<double*>(islarge ? std::aligned_alloc(page, bytes) : std::malloc(bytes)));
    if (!first) throw std::bad_alloc();
    if (islarge) madvise(first.get(), bytes, MADV_HUGEPAGE);
  }
  double* get() const { return first.get(); }

private:
  struct Free {
    void operator()(double* memory) const { std::free(memory); }
  };
  std::unique_ptr<double[], Free> first;
};

// What threads tell each other. The stages of all runs are numbered through: a
// run first eliminates, in an even stage, and then substitutes, in the next.
struct progress {
  int stage = 0;
  std::vector<std::atomic<int>> taken;   // the last stage that took each subtree
  std::vector<std::atomic<int>> done;    // the last stage through with each front that others wait for
  std::vector<std::atomic<int>> missing; // children that each front above the subtrees still waits for
  std::atomic<int> substituted = 0;      // fronts above the subtrees, from the end
  std::atomic<int> badcolumn = 0;        // the first, or 0

  // Work that all threads do together, in steps of many pieces.
  struct step {
    std::atomic<int> taken = 0, done = 0;
  };
  std::vector<step> steps;
};

} // namespace

struct factorisation {
  Kind kind = Kind::symmetric;
  generalfactors general;

  analysis pattern;
  schedule plan;
  numbers panels, vectors, updates;
  std::vector<numbers> stacks; // two for each thread
  double secondsalone = 0;     // that one thread needs for a run
  double timealone = 0;        // seconds of work before all threads are tried again
  progress now;
};

namespace {

constexpr int pivotblock = 64; // a front that all threads share is cut into blocks of so many pivots
constexpr int rowblock = 128;  // and rows

int blocks(int count, int size) { return (count + size - 1) / size; }

// One thread in a run.
struct worker {
  factorisation& all;
  const kernels& use;
  workspace work;
  int thread, threads;
  int steps = 0; // of the work done together
};

template <class Ready>
void waitfor(Ready&& ready)
{
  for (int looks = 0; !ready(); ++looks)
    if (looks < 1000)
      __builtin_ia32_pause();
    else
      std::this_thread::yield();
}

// Does pieces until none is left, and waits until the other threads are through
// with theirs.
template <class Piece>
void together(worker& me, int pieces, Piece&& piece)
{
  progress::step& step = me.all.now.steps[me.steps++];
  for (int i; (i = step.taken++) < pieces; ++step.done) piece(i);
  waitfor([&] { return step.done == pieces; });
}

void notebad(worker& me, const front& here, int pivot)
{
  if (pivot == 0) return;
  const int column = here.firstpivot + pivot;
  std::atomic<int>& first = me.all.now.badcolumn;
  for (int old = first; (old == 0 || column < old) && !first.compare_exchange_weak(old, column);) {
  }
}

// Eliminates the pivots of a front whose children are done.
void eliminate(worker& me, int f)
{
  const front* const here = &me.all.pattern.fronts(f);
  if (me.work.a)
    notebad(me, *here, me.use.factorise(me.work, here));
  else
    me.use.forward(me.work, here);
}

int sharedsteps(const front& here) { return 3 + 2 * blocks(here.pivots, pivotblock); }

// The same by all threads: a block of pivots, the rows below, their product off
// the later pivots, and so on.
void eliminatetogether(worker& me, int f)
{
  const front* const here = &me.all.pattern.fronts(f);
  const int pivots = here->pivots, rows = here->rows();
  const auto factoriseblock = [&](int first) {
    const int end = std::min(first + pivotblock, pivots);
    notebad(me, *here, me.use.factorisecolumns(me.work, here, first, end, end));
  };
  if (me.work.a) {
    constexpr int columns = 32;
    together(me, blocks(pivots, columns), [&](int i) {
      me.use.assemble(me.work, here, i * columns, std::min((i + 1) * columns, pivots));
    });
    together(me, 1, [&](int) { factoriseblock(0); });
    for (int first = 0; first < pivots; first += pivotblock) {
      const int end = std::min(first + pivotblock, pivots), below = (end + 3) / 4 * 4;
      together(me, blocks(rows - below, rowblock), [&](int i) {
        const int row = below + i * rowblock;
        me.use.solverows(me.work, here, first, end, row, std::min(row + rowblock, rows));
      });
      if (end == pivots) break;
      const int next = std::min(end + pivotblock, pivots), belownext = (next + 3) / 4 * 4;
      int pieces = 1 + blocks(rows - belownext, rowblock);
      for (int column = next; column < pivots; column += pivotblock)
        pieces += blocks(rows - column, rowblock);
      together(me, pieces, [&](int i) {
        if (i == 0) { // the next block can be factorised as soon as it is complete
          me.use.subtractcolumns(me.work, here, first, end, end, next, end, next);
          return factoriseblock(end);
        }
        int column = end, row = belownext;
        for (--i; i >= blocks(rows - row, rowblock); row = column) {
          i -= blocks(rows - row, rowblock);
          column += pivotblock;
        }
        row += i * rowblock;
        me.use.subtractcolumns(me.work, here, first, end, column, std::min(column + pivotblock, pivots), row,
                               std::min(row + rowblock, rows));
      });
    }
  }
  const int strips = me.work.a ? blocks(here->updates, pivotblock) : 0;
  together(me, 1 + strips, [&](int i) {
    if (i > 0)
      return me.use.update(me.work, here, (i - 1) * pivotblock, std::min(i * pivotblock, here->updates));
    if (!me.work.a) me.use.forward(me.work, here);
    me.all.now.done[f] = me.all.now.stage;
  });
}

// Calls use(subtree) for subtrees that nobody has taken in this stage: first
// those of this thread's own share, whose panels may still be in its cache from
// the last run, then what others leave.
template <class Use>
void takesubtrees(worker& me, int stage, Use&& use)
{
  const Array1<subtree>& subtrees = me.all.plan.subtrees;
  const double time = subtrees(subtrees.size()).start;
  const auto begin = [&](int thread) {
    return int(
        std::partition_point(subtrees.begin(), subtrees.end() - 1,
                             [&](const subtree& one) { return one.start * me.threads < time * thread; }) -
        subtrees.begin());
  };
  const auto take = [&](int i) {
    std::atomic<int>& taken = me.all.now.taken[i];
    int last = taken; // may be the next stage already
    if (last < stage && taken.compare_exchange_strong(last, stage)) use(subtrees(i + 1));
  };
  for (int i = begin(me.thread); i < begin(me.thread + 1); ++i) take(i);
  for (int other = me.thread + 1; other < me.thread + me.threads; ++other) {
    const int thread = other % me.threads;
    for (int i = begin(thread + 1) - 1; i >= begin(thread); --i) take(i);
  }
}

// Whoever finishes the last child of a front goes on with that front.
void eliminateupwards(worker& me, int f)
{
  progress& now = me.all.now;
  while (me.all.pattern.fronts(f).parent != 0) {
    f += me.all.pattern.fronts(f).parent;
    if (--now.missing[f] != 0) return;
    eliminate(me, f);
  }
  now.done[f] = now.stage;
}

// The pivots of a front, whose parent comes first.
void substitute(worker& me, int f)
{
  progress& now = me.all.now;
  const front* const here = &me.all.pattern.fronts(f);
  if (here->parent != 0)
    waitfor([&] { return now.done[f + here->parent] == now.stage + 1; });
  else
    waitfor([&] { return now.done[f] == now.stage; });
  me.use.backward(me.work, here);
}

void runtogether(worker& me)
{
  progress& now = me.all.now;
  const schedule& plan = me.all.plan;
  takesubtrees(me, now.stage, [&](const subtree& tree) {
    for (int f = tree.first; f <= tree.root; ++f) eliminate(me, f);
    eliminateupwards(me, tree.root);
  });
  for (int i = plan.firstshared; i <= plan.upper.size(); ++i) {
    const int f = plan.upper(i).front;
    waitfor([&] { return now.missing[f] == 1; });
    eliminatetogether(me, f);
  }
  if (!me.work.b) return;
  for (int i; (i = plan.upper.size() - now.substituted++) >= 1;) {
    const int f = plan.upper(i).front;
    substitute(me, f);
    now.done[f] = now.stage + 1;
  }
  takesubtrees(me, now.stage + 1, [&](const subtree& tree) {
    substitute(me, tree.root);
    for (int f = tree.root - 1; f >= tree.first; --f) me.use.backward(me.work, &me.all.pattern.fronts(f));
  });
}

void runalone(worker& me)
{
  const int n = me.all.pattern.fronts.size() - 1;
  for (int f = 1; f <= n; ++f) eliminate(me, f);
  if (me.work.b)
    for (int f = n; f >= 1; --f) me.use.backward(me.work, &me.all.pattern.fronts(f));
}

// Starts a new run with nothing done.
void reset(factorisation& all)
{
  progress& now = all.now;
  now.stage += 2;
  now.badcolumn = 0;
  now.substituted = 0;
  for (progress::step& step : now.steps) step.taken = step.done = 0;
  for (int i = 1; i <= all.plan.upper.size(); ++i) {
    const upperfront& upper = all.plan.upper(i);
    // One too many keeps single threads from going on with a front that is for
    // all.
    now.missing[upper.front] = upper.children + (i >= all.plan.firstshared);
  }
}

// Whether all threads or one do the next run. On a busy machine threads wait
// for each other longer than the work takes.
bool istogether(const factorisation& all)
{
  return omp_get_max_threads() > 1 && all.plan.time > serialtime && all.timealone <= 0;
}

// After a run in which threads lost more time than they saved, one thread works
// alone for 20 times as long.
void judge(factorisation& all, bool together, double seconds)
{
  if (!together) {
    all.timealone -= seconds;
    all.secondsalone = seconds;
  } else if (seconds > all.secondsalone)
    all.timealone = 20 * seconds;
}

// Factorises if there is a matrix, and solves if there is a right-hand side.
int execute(factorisation& all, const double* a, const double* b, double* x)
{
  const double start = omp_get_wtime();
  const bool together = istogether(all);
  const int threads = together ? omp_get_max_threads() : 1;
  while (int(all.stacks.size()) < 2 * threads)
    all.stacks.emplace_back(all.plan.stacksize[all.stacks.size() % 2]);
  reset(all);
  const auto work = [&](int thread, int team) {
    const analysis& pattern = all.pattern;
    const workspace memory{
        pattern.entries.data(),
        pattern.places.data(),
        pattern.runs.data(),
        pattern.cells.data(),
        all.panels.get(),
        all.vectors.get(),
        {all.stacks[2 * thread].get(), all.stacks[2 * thread + 1].get(), all.updates.get()},
        a,
        b,
        x};
    worker me{all, fastestkernels(), memory, thread, team};
    if (team > 1)
      runtogether(me);
    else
      runalone(me);
  };
  if (together) {
#pragma omp parallel num_threads(threads)
    work(omp_get_thread_num(), omp_get_num_threads());
  } else
    work(0, 1);
  if (a && b && all.now.stage > 2)
    judge(all, together,
          omp_get_wtime() - start); // the first run has new memory
  const int bad = all.now.badcolumn;
  return bad == 0 ? 0 : all.pattern.cells(bad);
}

} // namespace

void analyse(directsolver& solver, Kind kind, int n, View1<const int> ia, View1<const int> ja)
{
  solver.factors.reset(new factorisation);
  factorisation& all = *solver.factors;
  all.kind = kind;
  if (kind == Kind::general) return analysegeneral(all.general, n, ia, ja);
  all.pattern = analysepattern(n, ia, ja);
  Array1<front>& fronts = all.pattern.fronts;
  all.plan = makeschedule(fronts, omp_get_max_threads());
  all.secondsalone = 2e-9 * all.plan.time;
  all.panels = numbers(fronts(fronts.size()).panel + margin);
  all.vectors = numbers(fronts(fronts.size()).vector);
  all.updates = numbers(all.plan.commonsize + margin);
  all.now.taken = std::vector<std::atomic<int>>(all.plan.subtrees.size());
  all.now.done = std::vector<std::atomic<int>>(fronts.size() + 1);
  all.now.missing = std::vector<std::atomic<int>>(fronts.size() + 1);
  int steps = 0;
  for (int i = all.plan.firstshared; i <= all.plan.upper.size(); ++i)
    steps += sharedsteps(fronts(all.plan.upper(i).front));
  all.now.steps = std::vector<progress::step>(steps);
}

int factorise(directsolver& solver, View1<const double> a)
{
  factorisation& all = *solver.factors;
  return all.kind == Kind::general ? factorisegeneral(all.general, a)
                                   : execute(all, a.data(), nullptr, nullptr);
}

void solve(directsolver& solver, View1<const double> b, View1<double> x)
{
  factorisation& all = *solver.factors;
  if (all.kind == Kind::general)
    solvegeneral(all.general, b, x);
  else
    execute(all, nullptr, b.data(), x.data());
}

int factoriseandsolve(directsolver& solver, View1<const double> a, View1<const double> b, View1<double> x)
{
  factorisation& all = *solver.factors;
  if (all.kind == Kind::symmetric) return execute(all, a.data(), b.data(), x.data());
  const int bad = factorisegeneral(all.general, a);
  if (bad == 0) solvegeneral(all.general, b, x);
  return bad;
}

} // namespace direct

void directsolver::Release::operator()(direct::factorisation* factors) const { delete factors; }

} // namespace surface
