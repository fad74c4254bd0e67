// Included by DirectKernels.cpp once for each kind of processor, which gives the number of lanes in its
// vectors.

using vec = double __attribute__((vector_size(8 * lanes)));
using quad = double __attribute__((vector_size(32)));
using octet = double __attribute__((vector_size(64)));
using quadmask = long long __attribute__((vector_size(32)));
using octetmask = long long __attribute__((vector_size(64)));

// Copies bytes instead of dereferencing, so the address needs no alignment. Panels are read at any
// group of rows, and addcolumns reads its masks from the middle of an array.
template <class V>
inline V load(const void* from)
{
  V value;
  __builtin_memcpy(&value, from, sizeof(V));
  return value;
}

template <class V>
inline void store(double* to, const V& value)
{
  __builtin_memcpy(to, &value, sizeof(V));
}

template <int lane>
inline quad broadcast(const quad& a)
{
  return __builtin_shuffle(a, quadmask{lane, lane, lane, lane});
}

inline int smaller(int a, int b) { return a < b ? a : b; }
inline int larger(int a, int b) { return a > b ? a : b; }
// Rows are processed in groups of 4.
inline int grouped(int rows) { return (rows + 3) & ~3; }

// Calls use<i>() for i from 0 to N - 1.
template <int N, int i = 0, class Use>
inline void foreachindex(Use&& use)
{
  // The index is a template argument, so the loop is unrolled and the index may choose a lane or
  // test a constexpr condition in the body.
  if constexpr (i < N) {
    use.template operator()<i>();
    foreachindex<N, i + 1>(use);
  }
}

// Calls use<vector, number>(row) for blocks of up to so many vectors that together cover whole groups of
// rows.
template <int most, class Use>
inline void foreachblock(int row, int end, Use&& use)
{
  // The largest blocks go first, then ever smaller ones take the rest. With 8 lanes and at most 3
  // vectors, 44 rows go as 24, 16 and a last quad of 4. The range must be a multiple of 4 rows, or
  // some would be left out or touched behind the end.
  for (; row + most * lanes <= end; row += most * lanes) use.template operator()<vec, most>(row);
  if constexpr (most > 1)
    foreachblock<most - 1>(row, end, use);
  else if constexpr (lanes > 4)
    if (row < end) use.template operator()<quad, 1>(row);
}

// Calls use<N>(column) for columns from first to end, 4 at a time and then the rest.
template <class Use>
inline void foreachgroup(int first, int end, Use&& use)
{
  // Only the last group can be narrower than 4: 10 columns from 0 on go as 0 to 3, 4 to 7, and a
  // pair at 8. An empty range calls nothing.
  for (; first + 4 <= end; first += 4) use.template operator()<4>(first);
  switch (end - first) {
  case 1: return use.template operator()<1>(first);
  case 2: return use.template operator()<2>(first);
  case 3: return use.template operator()<3>(first);
  }
}

// The block is indexed by vector of rows first and column second, so i % M steps down a column and
// i / M goes to the next.
template <class V, int M, int N>
inline void loadblock(const double* from, int stride, V (&c)[M][N])
{
  foreachindex<M * N>(
      [&]<int i> { c[i % M][i / M] = load<V>(from + i / M * stride + i % M * (sizeof(V) / 8)); });
}

template <class V, int M, int N>
inline void storeblock(double* to, int stride, const V (&c)[M][N])
{
  foreachindex<M * N>([&]<int i> { store(to + i / M * stride + i % M * (sizeof(V) / 8), c[i % M][i / M]); });
}

// c -= a b, where a has M vectors of rows and b has N values in each of the columns.
template <class V, int M, int N>
inline void subtractproduct(int columns, const double* a, const double* b, int stride, V (&c)[M][N])
{
  // Both pointers move one panel column per step, so b's N values stand below each other in one
  // column. They are thus a row group of the panel, and the product is one with a transpose. With
  // 0 columns c stays as it is.
  for (int k = 0; k < columns; ++k, a += stride, b += stride) {
    V rows[M];
    foreachindex<M>([&]<int m> { rows[m] = load<V>(a + m * (sizeof(V) / 8)); });
    foreachindex<M * N>([&]<int i> { c[i % M][i / M] -= rows[i % M] * b[i / M]; });
  }
}

// Adds the given columns of a child's update matrix to a matrix over all rows of the parent.
inline void addcolumns(const workspace& work, const front* child, int first, int end, double* target,
                       int stride)
{
  // Columns are taken 64 at a time over all runs, so that a column's next run is reached while the
  // column is still in the cache.
  constexpr int columnblock = 64; // what the cache holds of long columns from one run to the next
  // Eight words of ones, then eight of zeros. Loading at 8 less the run's length gives as many
  // ones as the run has rows: a run of 3 loads from word 5 and gets three ones and five zeros. A
  // run longer than longestrun would load from before the array.
  alignas(64) static constexpr long long masks[2 * longestrun] = {-1, -1, -1, -1, -1, -1, -1, -1};
  const double* const updates = work.updates[child->store] + child->update;
  const int* const places = work.places + child->place;
  // Each front's runs close with the end of its last one, so the entry before the next front's
  // first run is an end and starts no run.
  const int* const lastrun = work.runs + child[1].run - 1;
  for (int block = first; block < end; block += columnblock) {
    const int blockend = smaller(block + columnblock, end);
    for (const int* run = work.runs + child->run; run < lastrun; ++run) {
      // Rows behind the run get 0 added. What a run has above the diagonal comes along and is never used.
      const octetmask inrun = load<octetmask>(masks + longestrun - (run[1] - run[0]));
      // Columns from the run's end on have only rows above the diagonal here, so they are skipped.
      const int columnend = smaller(run[1], blockend);
      for (int column = block; column < columnend; ++column) {
        // Places index both rows and columns of the target. One address serves the whole run
        // because its rows are neighbours in the parent too.
        double* const to = target + places[column] * stride + places[run[0]];
        const octetmask from = load<octetmask>(updates + column * child->updatestride + run[0]) & inrun;
        // Always writes 8 numbers, whatever the run's length. The ones behind the run are written
        // back unchanged, which is why matrices need the margin behind them.
        store(to, load<octet>(to) + (octet)from);
      }
    }
  }
}

template <class Use>
inline void foreachchild(const front* here, Use&& use)
{
  // The front right before this one is its last child. Going back over a child and its descendants
  // leads to the next child: with this front at 10, 6 descendants, and 2 below the child at 9, the
  // next child is at 6.
  for (const front* child = here - 1; child >= here - here->descendants; child -= child->descendants + 1)
    use(child);
}

// Works on the pivot columns from first to end alone, so pieces with separate columns write
// separate parts of the panel. The children's update matrices must be complete.
void assemble(const workspace& work, const front* here, int first, int end)
{
  double* const panel = work.panels + here->panel;
  const int begin = first * here->stride, size = (end - first) * here->stride;
  // Clears first because everything but the right-hand side is added. It also leaves the
  // right-hand side at 0 when b is null.
  __builtin_memset(panel + begin, 0, sizeof(double) * size);
  int next = here->entry;
  while (next < here[1].entry && work.entries[next].place < begin) ++next;
  // Places are offsets from the panel's start and ascend, so the loop can stop at the first one
  // behind the piece. Entries with the same place add up.
  for (; next < here[1].entry && work.entries[next].place < begin + size; ++next)
    panel[work.entries[next].place] += work.coefficients[next];
  if (work.b) {
    double* const rightside = panel + here->rows() - 1;
    const int* const cells = work.cells + here->firstpivot;
    for (int pivot = first; pivot < end; ++pivot) rightside[pivot * here->stride] = work.b[cells[pivot] - 1];
  }
  foreachchild(here, [&](const front* child) {
    const int* const places = work.places + child->place;
    // Only the first joined columns of a child lie among the pivots. Their places ascend, so
    // trimming both ends leaves just those that fall into this piece.
    int column = 0, columnend = child->joined;
    while (column < columnend && places[column] < first) ++column;
    while (column < columnend && places[columnend - 1] >= end) --columnend;
    addcolumns(work, child, column, columnend, panel, here->stride);
  });
}

// Factorises the N pivots from column j on, over their own group of rows, given what earlier columns change.
// The pivots' own rows keep L D L^T: an entry of L counts times its column's diagonal. Answers the first bad
// pivot's number.
template <int N>
inline int factorisegroup(double* panel, int stride, int first, int j)
{
  // The rows of this group in the columns from first on. Columns before first are not looked at:
  // their part must have been subtracted already.
  const double* const before = panel + first * stride + j;
  double* const diagonal = panel + j * stride + j;
  quad block[1][N], multipliers[1][N];
  loadblock(diagonal, stride, block);
  // Rows of earlier columns' later groups hold plain entries of L, with the root of the pivot
  // included, so their product needs no diagonal between.
  subtractproduct(j - first, before, before, stride, block);
  double reciprocals[N];
  int bad = 0;
  foreachindex<N>([&]<int n> {
    const quad column = block[0][n];
    quad pivot = broadcast<n>(column);
    if (!(pivot[0] > 0 && pivot[0] < 1e300)) {
      // Keeps the first bad pivot, counted from 1 within the front, and goes on with 1 in its
      // place so that the division and the root stay defined. The negated test above catches NaN
      // as well.
      if (bad == 0) bad = j + n + 1;
      pivot = quad{} + 1;
    }
    const quad reciprocal = 1 / pivot;
    reciprocals[n] = reciprocal[0];
    multipliers[0][n] = column * reciprocal;
    foreachindex<N>([&]<int m> {
      if constexpr (m > n) block[0][m] -= multipliers[0][n] * broadcast<m>(column);
    });
  });
  // Within the group the pivots' rows keep multipliers. For the matrix with rows 4 2 and 2 5, the
  // first column keeps the reciprocal root 0.5 and the multiplier 2 / 4 = 0.5, where plain L would
  // have 1. The second pivot is 5 - 0.5 * 2 = 4. The next loop overwrites the diagonal, and the
  // rows behind the last pivot of a narrow group with plain L.
  storeblock(diagonal, stride, multipliers);
  foreachindex<N>([&]<int n> {
    const double root = __builtin_sqrt(reciprocals[n]);
    foreachindex<4>([&]<int m> {
      if constexpr (m >= N) diagonal[n * stride + m] = block[0][n][m] * root;
    });
    diagonal[n * stride + n] = root;
  });
  return bad;
}

// L of the N pivots from column j on, in later groups of rows.
template <int N>
inline void solvegroup(double* panel, int stride, int first, int j, int row, int end)
{
  const double* const diagonal = panel + j * stride + j;
  foreachblock<4>(row, end, [&]<class V, int M>(int i) {
    V block[M][N];
    loadblock(panel + j * stride + i, stride, block);
    subtractproduct(j - first, panel + first * stride + i, panel + first * stride + j, stride, block);
    // Eliminates with the multipliers while the columns are still unscaled; the reciprocal roots
    // come only afterwards. With the matrix 4 2, 2 5, a row 2 3 becomes 2 and 3 - 2 * 0.5 = 2,
    // then 1 and 1 after scaling by 0.5. Scaling earlier would give wrong results, as the
    // multipliers belong to unscaled columns.
    foreachindex<N>([&]<int n> {
      foreachindex<M * n>(
          [&]<int k> { block[k % M][n] -= block[k % M][k / M] * diagonal[k / M * stride + n]; });
    });
    foreachindex<M * N>([&]<int k> { block[k % M][k / M] *= diagonal[k / M * (stride + 1)]; });
    storeblock(panel + j * stride + i, stride, block);
  });
}

[[gnu::flatten]] int factorisecolumns(const workspace& work, const front* here, int first, int end, int rows)
{
  double* const panel = work.panels + here->panel;
  int bad = 0;
  foreachgroup(first, end, [&]<int N>(int j) {
    const int found = factorisegroup<N>(panel, here->stride, first, j);
    // Only the first bad pivot counts, since later ones were computed with a replacement.
    if (bad == 0) bad = found;
    // The rows below must be finished before the next group starts, because that group subtracts
    // their products with the columns so far.
    solvegroup<N>(panel, here->stride, first, j, j + 4, grouped(rows));
  });
  return bad;
}

// Reads the multipliers and roots of these pivots, so factorisecolumns must have finished the same
// range, with the same first.
[[gnu::flatten]] void solverows(const workspace& work, const front* here, int first, int end, int row,
                                int rowend)
{
  foreachgroup(first, end, [&]<int N>(int j) {
    solvegroup<N>(work.panels + here->panel, here->stride, first, j, row, grouped(rowend));
  });
}

// Subtracts from a matrix, on and below its diagonal, the product of the given rows in some columns of a
// panel with their transpose. A fresh matrix counts as 0.
template <bool fresh>
inline void subtractsquare(int columns, const double* rows, int stride, double* target, int targetstride,
                           int column, int columnend, int row, int rowend)
{
  // Each strip of columns starts at its own diagonal or at the given row, whichever is lower down.
  // The blocks are rectangles, so a few numbers above the diagonal are written too.
  const auto strip = [&]<int N>(int j) {
    foreachblock<lanes == 2 ? 2 : 3>(larger(row, j), rowend, [&]<class V, int M>(int i) {
      double* const place = target + j * targetstride + i;
      // A fresh target is never read, so its memory may hold anything before.
      V block[M][N] = {};
      if constexpr (!fresh) loadblock(place, targetstride, block);
      subtractproduct(columns, rows + i, rows + j, stride, block);
      storeblock(place, targetstride, block);
    });
  };
  if constexpr (lanes == 8)
    for (; column + 8 <= columnend; column += 8) strip.template operator()<8>(column);
  foreachgroup(column, columnend, strip);
}

[[gnu::flatten]] void subtractcolumns(const workspace& work, const front* here, int first, int end,
                                      int column, int columnend, int row, int rowend)
{
  double* const panel = work.panels + here->panel;
  // Source and target are the same panel, so the target columns must lie behind end.
  subtractsquare<false>(end - first, panel + first * here->stride, here->stride, panel, here->stride, column,
                        columnend, row, grouped(rowend));
}

[[gnu::flatten]] void update(const workspace& work, const front* here, int first, int end)
{
  constexpr int pivotblock = 64, rowblock = 128; // what the second cache holds
  const double* const rows = work.panels + here->panel + here->pivots;
  double* const target = work.updates[here->store] + here->update;
  const int stride = here->updatestride;
  // Rows above first are above the diagonal of all columns asked for. The stride serves as the
  // number of rows, so it takes in the right-hand side and the padding.
  for (int row = first; row < stride; row += rowblock)
    for (int pivot = 0; pivot < here->pivots; pivot += pivotblock) {
      const auto subtract = [&]<bool fresh>() {
        subtractsquare<fresh>(smaller(pivotblock, here->pivots - pivot), rows + pivot * here->stride,
                              here->stride, target, stride, first, end, row, smaller(row + rowblock, stride));
      };
      // The first block of pivots overwrites the target and later ones subtract from it. With 150
      // pivots the blocks are 64, 64 and 22, and only the first is fresh.
      if (pivot == 0)
        subtract.template operator()<true>();
      else
        subtract.template operator()<false>();
    }

  // Must follow the products, since the fresh block would wipe out anything added before.
  foreachchild(here, [&](const front* child) {
    const int* const places = work.places + child->place;
    int column = child->joined, columnend = child->updates;
    while (column < columnend && places[column] < here->pivots + first) ++column;
    while (column < columnend && places[columnend - 1] >= here->pivots + end) --columnend;
    // Places count from the parent's first pivot, the update matrix from its first update row, so
    // the target is moved back by that many columns and rows. With 4 pivots and stride 8, column 5
    // and row 6 give 5 * 8 + 6 - 36 = 10, which is column 1, row 2.
    addcolumns(work, child, column, columnend, target - here->pivots * (stride + 1), stride);
  });
}

// Asks the memory for a panel that comes next.
template <bool towrite>
inline void prefetch(const workspace& work, const front* next)
{
  constexpr int line = 8, most = 1024;
  const double* const panel = work.panels + next->panel;
  // A closing front without pivots gives size 0, so nothing is asked for.
  const int size = smaller(next->stride * next->pivots, most);
  for (int i = 0; i < size; i += line) __builtin_prefetch(panel + i, towrite);
}

int factorise(const workspace& work, const front* here)
{
  // Looking one front ahead relies on the front that closes the list.
  prefetch<true>(work, here + 1);
  assemble(work, here, 0, here->pivots);
  const int bad = factorisecolumns(work, here, 0, here->pivots, here->rows());
  if (here->updates > 0) update(work, here, 0, here->updates);
  // The update matrix is computed even after a bad pivot; the caller must look at the answer.
  return bad;
}

// Solves forward for the N pivots from j on and subtracts what they change in later rows. The last row takes
// the result.
template <int N>
inline void passgroup(double* panel, int stride, int last, double* z, int j)
{
  double* const columns = panel + j * stride;
  double values[N];
  // Mirrors how factorisegroup stores the group: multipliers act on the unscaled values of its
  // pivots, plain L on the scaled ones in the rows behind. With the matrix 4 2, 2 5 and right-hand
  // side 2 3, the second value becomes 3 - 0.5 * 2 = 2, and both results are 1.
  foreachindex<N>([&]<int n> {
    const double* const column = columns + n * stride + j;
    for (int m = n + 1; m < N; ++m) z[j + m] -= column[m] * z[j + n];
    values[n] = z[j + n] * column[n];
    for (int m = N; m < 4; ++m) z[j + m] -= column[m] * values[n];
  });
  // Rounding up may take in the right-hand side's own row of z. What lands there does not matter,
  // because receive sets it anew.
  foreachblock<2>(j + 4, grouped(last), [&]<class V, int M>(int row) {
    V rows[M][1];
    loadblock(z + row, 0, rows);
    foreachindex<N * M>([&]<int i> {
      rows[i % M][0] -= load<V>(columns + i / M * stride + row + i % M * (sizeof(V) / 8)) * values[i / M];
    });
    storeblock(z + row, 0, rows);
  });
  // Puts the result where factorise leaves it, so that backward works the same after either.
  foreachindex<N>([&]<int n> { columns[n * stride + last] = values[n]; });
}

[[gnu::flatten]] void forward(const workspace& work, const front* here)
{
  prefetch<false>(work, here + 1);
  double* const z = work.vectors + here->vector;
  // Update rows gather only what this front and its children subtract, starting from 0; b enters
  // at the pivots, where it must not be null.
  __builtin_memset(z + here->pivots, 0, sizeof(double) * here->updates);
  for (int pivot = 0; pivot < here->pivots; ++pivot)
    z[pivot] = work.b[work.cells[here->firstpivot + pivot] - 1];
  // In the order of a factorisation, which adds what children have for later columns at the end.
  const auto addchildren = [&](bool topivots) {
    foreachchild(here, [&](const front* child) {
      const int* const places = work.places + child->place;
      const double* const updates = work.vectors + child->vector + child->pivots;
      const int end = topivots ? child->joined : child->updates;
      for (int i = topivots ? 0 : child->joined; i < end; ++i) z[places[i]] += updates[i];
    });
  };
  // The pivots must have all of their children's changes before they are solved.
  addchildren(true);
  foreachgroup(0, here->pivots, [&]<int N>(int j) {
    passgroup<N>(work.panels + here->panel, here->stride, here->rows() - 1, z, j);
  });
  addchildren(false);
}

// The sums of 4 vectors.
inline void computesums(const quad (&a)[4], quad& sums)
{
  using order = long long __attribute__((vector_size(32)));
  constexpr order even = {0, 4, 2, 6}, odd = {1, 5, 3, 7}, low = {0, 1, 4, 5}, high = {2, 3, 6, 7};
  // Adds neighbouring lanes of two vectors at once, and the last step joins the halves: 1 2 3 4
  // gives 3 and 7, then 10. Sum number i belongs to vector i.
  const quad first = __builtin_shuffle(a[0], a[1], even) + __builtin_shuffle(a[0], a[1], odd);
  const quad second = __builtin_shuffle(a[2], a[3], even) + __builtin_shuffle(a[2], a[3], odd);
  sums = __builtin_shuffle(first, second, low) + __builtin_shuffle(first, second, high);
}

// Adds the products of 4 columns with the solution at some rows, the last first.
template <int N>
inline void addproducts(const double* columns, int stride, const double* z, int row, int end,
                        quad (&products)[4])
{
  // Going from the last rows to the first lets substitute carry on from collect's products in the
  // order of an undivided run.
  for (end -= 4; end >= row; end -= 4)
    for (int n = 0; n < N; ++n) products[n] += load<quad>(columns + n * stride + end) * load<quad>(z + end);
}

void receive(const workspace& work, const front* here)
{
  double* const z = work.vectors + here->vector;
  // Clears the padding behind the last row, which the grouped products read. It must come before
  // the other values, as the group may hold update rows too.
  store(z + grouped(here->rows()) - 4, quad{});
  z[here->rows() - 1] = -1; // so that the right-hand side is subtracted as one more row
  if (here->parent == 0) return;
  const double* const parent = work.vectors + here[here->parent].vector;
  const int* const places = work.places + here->place;
  // Copies from the parent's vector, which must already hold the solution at both its pivots and
  // its update rows.
  for (int i = 0; i < here->updates; ++i) z[here->pivots + i] = parent[places[i]];
}

[[gnu::flatten]] void collect(const workspace& work, const front* here, int first, int end, int row,
                              int rowend, double* products)
{
  const double* const panel = work.panels + here->panel;
  foreachgroup(first, end, [&]<int N>(int j) {
    quad sums[1][4];
    // Adds to what is there, so the products must start at 0. Even a narrow group reads and writes
    // 16 numbers, so there must be room for whole groups of 4 pivots.
    loadblock(products + 4 * j, 4, sums);
    addproducts<N>(panel + j * here->stride, here->stride, work.vectors + here->vector, row, grouped(rowend),
                   sums[0]);
    storeblock(products + 4 * j, 4, sums);
  });
}

[[gnu::flatten]] void substitute(const workspace& work, const front* here, int first, int end, int rows,
                                 const double* products)
{
  double* const z = work.vectors + here->vector;
  const int stride = here->stride;
  const auto solvepivots = [&]<int N>(int j) {
    const double* const columns = work.panels + here->panel + j * stride;
    // Lanes behind the group's last pivot already hold the solution at later rows; the pivots'
    // lanes are filled from the last to the first.
    quad sums[1][4] = {}, known, group = load<quad>(z + j);
    if (products) loadblock(products + 4 * j, 4, sums);
    addproducts<N>(columns, stride, z, j + 4, grouped(rows), sums[0]);
    computesums(sums[0], known);
    for (int n = N - 1; n >= 0; --n) {
      const double* const column = columns + n * stride + j;
      double value = known[n];
      for (int m = N; m < 4; ++m) value += column[m] * group[m];
      // The sum holds the right-hand side times -1, so the negative reciprocal root gives the
      // right sign. Plain L must be added before this scaling, and the multipliers after it. With
      // the matrix 4 2, 2 5 and forward results 1 1, the last value is 0.5 and the first 0.5 - 0.5
      // * 0.5 = 0.25.
      value *= -column[n];
      for (int m = n + 1; m < N; ++m) value -= column[m] * group[m];
      group[n] = value;
    }
    store(z + j, group);
  };
  const int whole = end & ~3;
  // The narrow group has the last pivots, so it goes first: 10 pivots are solved as 8 and 9, then
  // from 4, then from 0.
  foreachgroup(whole, end, solvepivots);
  for (int j = whole - 4; j >= first; j -= 4) solvepivots.template operator()<4>(j);
  for (int pivot = first; pivot < end; ++pivot) work.x[work.cells[here->firstpivot + pivot] - 1] = z[pivot];
}

void backward(const workspace& work, const front* here)
{
  // A panel at offset 0 is taken as the first, with none before it to ask for.
  if (here->panel > 0) prefetch<false>(work, here - 1);
  receive(work, here);
  substitute(work, here, 0, here->pivots, here->rows(), nullptr);
}

// The order must be that of the members of kernels. Several share a signature, so the compiler
// would not notice if forward and backward were exchanged.
constexpr kernels procedures = {factorise, assemble, factorisecolumns, solverows, subtractcolumns, update,
                                forward,   backward, receive,          collect,   substitute};
