// The numbers of the multifrontal method (Liu, SIAM Rev. 34, 1992), and how threads share the work. Each
// number comes about by the same operations in the same order, whichever threads do them.
#include "LinearAlgebra/src/Direct/DirectSymmetric.h"

#include <algorithm>
#include <chrono>
#include <limits>
#include <new>
#include <omp.h>
#include <sys/mman.h>
#include <thread>

namespace surface::direct {
namespace {

constexpr double nomatrix = std::numeric_limits<double>::quiet_NaN(); // equals no coefficient
constexpr double serialtime = 25e3; // nanoseconds of work that aren't worth a parallel region
constexpr int block = 64;           // pivots and rows in a piece of a front that all threads share,
constexpr int slice = 16;           // and columns where children are added, whose sizes vary

int blocks(int count, int size = block) { return (count + size - 1) / size; }

// One thread in a run.
struct worker {
  symmetricfactors& all;
  const kernels& use;
  const double* a; // new matrix, or null
  workspace work;
  double negligible; // solution, where the right-hand side is 0
  int thread, threads;
};

// Whoever waits leaves the processor to others. Sleeping is for long waits, as waking up takes longer than a
// small mesh's whole solve.
template <class Ready>
void waitfor(Ready&& ready)
{
  constexpr int spins = 1000, yields = 10000;
  for (int looks = 0; !ready(); ++looks)
    if (looks < spins)
      __builtin_ia32_pause();
    else if (looks < spins + yields)
      std::this_thread::yield();
    else
      std::this_thread::sleep_for(std::chrono::microseconds(50));
}

const front* frontof(const worker& me, int f) { return &me.all.pattern.fronts(f); }

void notebad(worker& me, const front* here, int pivot)
{
  if (pivot == 0) return;
  const int column = here->firstpivot + pivot;
  std::atomic<int>& first = me.all.now.badcolumn;
  for (int known = first; (known == 0 || column < known) && !first.compare_exchange_weak(known, column);) {
  }
}

// Takes the new coefficients, and answers whether any differs from the old.
bool takecoefficients(worker& me, const part& here)
{
  if (!me.a) return false;
  constexpr int ahead = 48;
  const Array1<entry>& entries = me.all.pattern.entries;
  const int end = frontof(me, here.root)[1].entry;
  bool isnew = false;
  for (int i = frontof(me, here.first)->entry; i < end; ++i) {
    __builtin_prefetch(me.a + entries(std::min(i + ahead, end - 1) + 1).input);
    const double value = me.a[entries(i + 1).input];
    double& known = me.all.coefficients[i];
    isnew |= value != known;
    known = value;
  }
  return isnew;
}

// The parts right below a part. A subtree has none.
template <class Use>
void foreachchild(const worker& me, const part& here, Use&& use)
{
  if (here.first != here.root) return;
  const int last = here.root - frontof(me, here.root)->descendants;
  for (int child = here.root - 1; child >= last; child -= frontof(me, child)->descendants + 1) use(child);
}

// Whether a part needs new factors: for itself or because of a child.
bool findrenewal(worker& me, const part& here)
{
  std::vector<std::uint8_t>& renewed = me.all.now.renewed;
  renewed[here.root] = takecoefficients(me, here);
  foreachchild(me, here, [&](int child) { renewed[here.root] |= renewed[child]; });
  me.all.now.quiet[here.root] = false; // as far as is known yet
  return renewed[here.root];
}

// Whether the right-hand side is 0 in a part and in all below it. Fronts that all threads substitute together
// never count as quiet.
bool isquiet(const worker& me, const part& here)
{
  const int* const cells = me.work.cells;
  const auto iszero = [&](int cell) { return me.work.b[cell - 1] == 0; };
  bool quiet = !me.all.plan.iswide(here.root);
  foreachchild(me, here, [&](int child) { quiet = quiet && me.all.now.quiet[child]; });
  return quiet && std::all_of(cells + frontof(me, here.first)->firstpivot,
                              cells + frontof(me, here.root)[1].firstpivot, iszero);
}

// Solves forward with the present factors.
void passforward(worker& me, const part& here)
{
  const front* const root = frontof(me, here.root);
  double* const updates = me.work.vectors + root->vector + root->pivots;
  std::uint8_t& quiet = me.all.now.quiet[here.root];
  quiet = isquiet(me, here);
  if (quiet)
    std::fill_n(updates, root->updates, 0);
  else
    for (int f = here.first; f <= here.root; ++f) me.use.forward(me.work, frontof(me, f));
  // A parent that is factorised finds the right-hand side in the last row of the update matrix.
  double* const row = me.work.updates[common] + root->update + root->updates;
  for (int i = 0; i < root->updates; ++i) row[std::int64_t(i) * root->updatestride] = updates[i];
}

// Eliminates the pivots of a part after those below it.
void eliminate(worker& me, const part& here, bool isnew)
{
  if (isnew)
    for (int f = here.first; f <= here.root; ++f)
      notebad(me, frontof(me, f), me.use.factorise(me.work, frontof(me, f)));
  else if (me.work.b)
    passforward(me, here);
}

// Does pieces of the next step until none is left, and waits until the other threads are through with theirs.
// Others may join at any time.
template <class Piece>
void together(progress::step*& next, int pieces, Piece&& piece)
{
  progress::step& step = *next++;
  for (int i; (i = step.taken++) < pieces; ++step.done) piece(i);
  waitfor([&] { return step.done == pieces; });
}

int factorisesteps(const front& here) { return 2 + 2 * blocks(here.pivots); }
int substitutesteps(const front& here) { return 1 + blocks(here.pivots); }

// A front by several threads: first the columns come together; then a block of pivots is factorised, the rows
// below it are solved, their product is taken off the later pivots, and so on; the update matrix comes last.
void factorisetogether(worker& me, int f)
{
  const front* const here = frontof(me, f);
  const int pivots = here->pivots, rows = here->rows();
  progress::step* next = &me.all.now.steps[me.all.now.firststep[f]];
  const auto factorise = [&](int first) {
    const int end = std::min(first + block, pivots);
    notebad(me, here, me.use.factorisecolumns(me.work, here, first, end, end));
  };
  together(next, blocks(pivots, slice),
           [&](int i) { me.use.assemble(me.work, here, i * slice, std::min((i + 1) * slice, pivots)); });
  together(next, 1, factorise);
  for (int first = 0; first < pivots; first += block) {
    const int end = std::min(first + block, pivots), below = (end + 3) / 4 * 4;
    together(next, blocks(rows - below), [&](int i) {
      const int row = below + i * block;
      me.use.solverows(me.work, here, first, end, row, std::min(row + block, rows));
    });
    if (end == pivots) break;
    const int height = blocks(rows - end);
    together(next, height * blocks(pivots - end), [&](int i) {
      const int row = end + i % height * block, column = end + i / height * block;
      if (row < column) return;
      me.use.subtractcolumns(me.work, here, first, end, column, std::min(column + block, pivots), row,
                             std::min(row + block, rows));
      if (i == 0) factorise(end); // the next pivots needn't wait for the rest
    });
  }
  together(next, blocks(here->updates, slice),
           [&](int i) { me.use.update(me.work, here, i * slice, std::min((i + 1) * slice, here->updates)); });
}

// Helps with large fronts until all are eliminated.
void help(worker& me)
{
  progress& now = me.all.now;
  while (now.left != 0) {
    const int* found;
    const Array1<int>& shared = me.all.plan.shared;
    waitfor([&] {
      found = std::find_if(shared.begin(), shared.end(), [&](int f) { return now.open[f] != 0; });
      return found != shared.end() || now.left == 0;
    });
    if (found != shared.end()) factorisetogether(me, *found);
  }
}

// Solves for the pivots of a front by all threads, a block at a time from the last. What is known goes into
// the sums of all earlier pivots.
void substitutetogether(worker& me, int f)
{
  const front* const here = frontof(me, f);
  double* const products = me.all.products.get();
  progress::step* next = &me.all.now.steps[me.all.now.firststep[f] + factorisesteps(*here)];
  together(next, 1, [&](int) {
    me.use.receive(me.work, here);
    std::fill_n(products, 4 * (here->pivots + 3), 0);
  });
  for (int known = here->rows(), end = here->pivots; end > 0;) {
    const int row = (end + 3) / 4 * 4, pieces = blocks(end);
    together(next, pieces, [&](int i) {
      const int first = (pieces - 1 - i) * block, last = std::min(first + block, end);
      me.use.collect(me.work, here, first, last, row, known, products);
      if (i == 0) me.use.substitute(me.work, here, first, last, row, products);
    });
    known = row;
    end = (pieces - 1) * block;
  }
}

// Calls use(subtree) for subtrees that nobody has taken in this stage: first those of this thread's own
// share, whose panels may still be in its cache from the last run, then what others leave.
template <class Use>
void takesubtrees(worker& me, int stage, Use&& use)
{
  const Array1<subtree>& subtrees = me.all.plan.subtrees;
  const double time = subtrees(subtrees.size()).start;
  const auto begin = [&](int thread) {
    const auto isbefore = [&](const subtree& one) { return one.start * me.threads < time * thread; };
    return int(std::partition_point(subtrees.begin(), subtrees.end() - 1, isbefore) - subtrees.begin());
  };
  const auto take = [&](int i) {
    std::atomic<int>& taken = me.all.now.taken[i];
    int last = taken; // may be the next stage already
    if (last < stage && taken.compare_exchange_strong(last, stage)) use(subtrees(i + 1).fronts);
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
  while (const int parent = frontof(me, f)->parent) {
    f += parent;
    if (--now.missing[f] != 0) return;
    const bool isnew = findrenewal(me, {f, f});
    if (isnew && me.all.plan.isshared(f)) {
      now.open[f] = true;
      factorisetogether(me, f);
      now.open[f] = false;
    } else
      eliminate(me, {f, f}, isnew);
    --now.left;
  }
  now.done[f] = now.stage;
}

// A quiet part may hear too little of its surroundings to answer. Otherwise the substitution needs its
// right-hand side.
bool staysquiet(worker& me, const part& here)
{
  const front* const first = frontof(me, here.first);
  const front* const root = frontof(me, here.root);
  double* const z = me.work.vectors + root->vector;
  me.use.receive(me.work, root);
  const bool stays = std::all_of(z + root->pivots, z + root->pivots + root->updates,
                                 [&](double value) { return std::abs(value) <= me.negligible; });
  if (stays) {
    std::fill_n(z, root->pivots, 0);
    for (int i = first->firstpivot; i < root[1].firstpivot; ++i) me.work.x[me.work.cells[i] - 1] = 0;
  } else
    for (const front* one = first; one <= root; ++one) {
      double* const row = me.work.panels + one->panel + one->rows() - 1;
      for (int pivot = 0; pivot < one->pivots; ++pivot) row[pivot * one->stride] = 0;
    }
  return stays;
}

// Solves for the pivots of a part after those of the parent.
void substitute(worker& me, const part& here)
{
  if (me.all.now.quiet[here.root] && staysquiet(me, here)) return;
  for (int f = here.root; f >= here.first; --f) me.use.backward(me.work, frontof(me, f));
}

void waitforparent(worker& me, int f)
{
  progress& now = me.all.now;
  if (const int parent = frontof(me, f)->parent)
    waitfor([&] { return now.done[f + parent] == now.stage + 1; });
  else
    waitfor([&] { return now.done[f] == now.stage; });
}

void runtogether(worker& me)
{
  progress& now = me.all.now;
  const schedule& plan = me.all.plan;
  takesubtrees(me, now.stage, [&](const part& tree) {
    eliminate(me, tree, findrenewal(me, tree));
    eliminateupwards(me, tree.root);
  });
  help(me);
  if (!me.work.b) return;
  for (int i = plan.wide.size(); i >= 1; --i) {
    const int f = plan.wide(i);
    // The elimination of a root ends that of all below it.
    if (frontof(me, f)->parent == 0) waitfor([&] { return now.done[f] >= now.stage; });
    substitutetogether(me, f);
    now.done[f] = now.stage + 1;
  }
  for (int i; (i = plan.upper.size() - now.substituted++) >= 1;) {
    const int f = plan.upper(i).front;
    if (plan.iswide(f)) continue;
    waitforparent(me, f);
    substitute(me, {f, f});
    now.done[f] = now.stage + 1;
  }
  takesubtrees(me, now.stage + 1, [&](const part& tree) {
    waitforparent(me, tree.root);
    substitute(me, tree);
  });
}

void runalone(worker& me)
{
  const Array1<part>& parts = me.all.plan.parts;
  for (const part& here : parts) eliminate(me, here, findrenewal(me, here));
  if (!me.work.b) return;
  for (int i = parts.size(); i >= 1; --i) substitute(me, parts(i));
}

// Nothing is done yet in the next run.
void reset(progress& now, const schedule& plan)
{
  now.stage += 2;
  now.badcolumn = 0;
  now.substituted = 0;
  now.left = plan.upper.size();
  for (progress::step& step : now.steps) step.taken = step.done = 0;
  for (const auto [f, children] : plan.upper) now.missing[f] = children;
}

// On a busy machine, and where threads fall asleep between the runs, they wait for each other longer than the
// work takes. After losing a millisecond that way, one thread works alone for 20 times as long. What the
// threads have gained before makes up for a hitch.
void judge(rhythm& pace, bool together, double seconds)
{
  if (!together) {
    pace.alone = seconds;
    pace.pause -= seconds;
    return;
  }
  constexpr double credit = 20e-3;
  pace.lost = std::max(pace.lost + seconds - pace.alone, -credit);
  if (pace.lost < 1e-3) return;
  pace.pause = 20 * pace.lost;
  pace.lost = 0;
}

bool isallrenewed(const symmetricfactors& factors)
{
  const Array1<subtree>& trees = factors.plan.subtrees;
  return std::all_of(trees.begin(), trees.end() - 1,
                     [&](const subtree& tree) { return factors.now.renewed[tree.fronts.root] != 0; });
}

} // namespace

numbers::numbers(std::int64_t size)
{
  constexpr std::size_t page = 2 << 20;
  std::size_t bytes = sizeof(double) * std::size_t(size);
  const bool islong = bytes >= page;
  if (islong) bytes = (bytes + page - 1) / page * page;
  first.reset(static_cast<double*>(islong ? std::aligned_alloc(page, bytes) : std::malloc(bytes)));
  if (!first) throw std::bad_alloc();
  if (islong) madvise(first.get(), bytes, MADV_HUGEPAGE);
}

void analysesymmetric(symmetricfactors& factors, int n, View1<const int> ia, View1<const int> ja)
{
  factors.pattern = analysepattern(n, ia, ja);
  Array1<front>& fronts = factors.pattern.fronts;
  const schedule& plan = factors.plan = makeschedule(fronts);
  factors.panels = numbers(fronts(fronts.size()).panel + margin);
  factors.vectors = numbers(fronts(fronts.size()).vector);
  factors.updates = numbers(plan.commonsize);

  progress& now = factors.now;
  now.taken = std::vector<std::atomic<int>>(plan.subtrees.size());
  now.done = std::vector<std::atomic<int>>(fronts.size());
  now.missing = std::vector<std::atomic<int>>(fronts.size());
  now.renewed.assign(fronts.size(), false);
  now.quiet.assign(fronts.size(), false);
  factors.coefficients.assign(factors.pattern.entries.size(), nomatrix);
  now.open = std::vector<std::atomic<int>>(fronts.size());
  now.firststep.assign(fronts.size(), 0);
  int steps = 0, longest = 0;
  for (const auto [f, children] : plan.upper) {
    if (!plan.isshared(f) && !plan.iswide(f)) continue;
    now.firststep[f] = steps;
    steps += factorisesteps(fronts(f)) + substitutesteps(fronts(f));
    longest = std::max(longest, fronts(f).pivots);
  }
  factors.products = numbers(4 * (longest + 3));
  now.steps = std::vector<progress::step>(steps);
  factors.pace.alone = 2e-9 * plan.time;
}

int runsymmetric(symmetricfactors& factors, const double* a, const double* b, double* x, double negligible)
{
  const double start = omp_get_wtime();
  const bool istogether =
      factors.plan.time > serialtime && factors.pace.pause <= 0 && omp_get_max_threads() > 1;
  const int threads = istogether ? omp_get_max_threads() : 1;
  std::vector<numbers>& stacks = factors.stacks;
  while (int(stacks.size()) < 2 * threads) stacks.emplace_back(factors.plan.stacksize[stacks.size() % 2]);
  reset(factors.now, factors.plan);

#pragma omp parallel num_threads(threads) if (istogether)
  {
    const int thread = omp_get_thread_num();
    const analysis& pattern = factors.pattern;
    worker me{factors,
              fastestkernels(),
              a,
              {.entries = pattern.entries.data(),
               .places = pattern.places.data(),
               .runs = pattern.runs.data(),
               .cells = pattern.cells.data(),
               .panels = factors.panels.get(),
               .vectors = factors.vectors.get(),
               .updates = {stacks[2 * thread].get(), stacks[2 * thread + 1].get(), factors.updates.get()},
               .coefficients = factors.coefficients.data(),
               .b = b,
               .x = x},
              negligible,
              thread,
              omp_get_num_threads()};
    if (me.threads > 1)
      runtogether(me);
    else
      runalone(me);
  }
  const bool isfirst = factors.now.stage == 2; // it also takes the memory
  if (b && !isfirst && isallrenewed(factors)) judge(factors.pace, istogether, omp_get_wtime() - start);
  const int bad = factors.now.badcolumn;
  if (bad != 0) std::fill(factors.coefficients.begin(), factors.coefficients.end(), nomatrix);
  return bad == 0 ? 0 : factors.pattern.cells(bad);
}

} // namespace surface::direct
