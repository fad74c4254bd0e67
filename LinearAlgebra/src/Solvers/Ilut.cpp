#include "LinearAlgebra/src/Solvers/Ilut.h"

#include "LinearAlgebra/src/Solvers/SparseKernels.h"

#include <cmath>
#include <functional>
#include <limits>
#include <queue>
#include <vector>

namespace surface::ilutmodule {

using namespace sparsekernels;

namespace {

enum fault : int { nodiagonal = -101, nomemory = -104 };
constexpr codetable::row faults[] = {{nodiagonal, "Missing Diagonal Element"},
                                     {nomemory, "Insufficient Memory"},
                                     {101, "Max Fill Greater than N"},
                                     {103, "Absolute Tolerance Greater than dpar(31)"}};

// Room for as many entries as the limit allows.
void allocate(iluttype& ilut, int n, int maxfill)
{
  const std::int64_t band = maxfill;
  const std::int64_t most = (2 * band + 1) * n - band * (band + 1) + 1;
  if (most > std::numeric_limits<int>::max()) messageilut(nomemory);
  ilut.bilut.resize(int(most));
  ilut.jbilut.resize(int(most));
  ilut.ibilut.resize(n + 1);
  ilut.trvect.resize(n);
}

// The factorisation with its row in hand.
struct workrow {
  iluttype& ilut;
  View1<double> values = ilut.trvect;              // by column
  Array1<int> owner = Array1<int>(values.size());  // last row that had an entry in the column
  Array1<int> pivots = Array1<int>(values.size()); // position of each finished row's diagonal
  std::priority_queue<int, std::vector<int>, std::greater<>> waiting = {}; // columns left of the diagonal
  std::vector<int> lower = {};                                             // those that are done
  std::vector<int> upper = {};
  int next = 1; // free position

  bool exceeds(int j, double limit) const { return std::abs(values(j)) > limit; }

  void add(int i, int j, double value)
  {
    if (owner(j) == i) {
      values(j) += value;
      return;
    }
    owner(j) = i;
    values(j) = value;
    if (j < i) waiting.push(j);
    if (j > i) upper.push_back(j);
  }

  // Takes multiples of the finished rows out of row i until nothing is left of the diagonal but they.
  void eliminate(int i, double limit)
  {
    while (!waiting.empty()) {
      const int j = waiting.top();
      waiting.pop();
      if (!exceeds(j, limit)) continue;
      values(j) /= ilut.bilut(pivots(j));
      lower.push_back(j);
      for (int k = pivots(j) + 1; k < ilut.ibilut(j + 1); ++k)
        add(i, ilut.jbilut(k), -values(j) * ilut.bilut(k));
    }
    std::erase_if(upper, [&](int j) { return !exceeds(j, limit); });
  }

  void store(int j)
  {
    ilut.jbilut(next) = j;
    ilut.bilut(next++) = values(j);
  }

  // Stores the columns with the largest values, in ascending order, and forgets them all.
  void storelargest(std::vector<int>& columns, int most)
  {
    if (int(columns.size()) > most) {
      std::nth_element(columns.begin(), columns.begin() + most, columns.end(), [&](int i, int j) {
        const double a = std::abs(values(i)), b = std::abs(values(j));
        return a > b || (a == b && i < j);
      });
      columns.resize(most);
    }
    std::sort(columns.begin(), columns.end());
    for (const int j : columns) store(j);
    columns.clear();
  }
};

} // namespace

// Y. Saad, "ILUT: a dual threshold incomplete LU factorization" (1994).
void computeilut(iluttype& ilut, const dmatrix& mat, double tolilut, int maxfillilut)
{
  const int n = mat.ia.size() - 1;
  const int maxfill = std::clamp(maxfillilut, 0, std::max(n - 1, 0));
  allocate(ilut, n, maxfill);
  workrow row{ilut};
  ilut.ibilut(1) = 1;
  for (int i = 1; i <= n; ++i) {
    double square = 0;
    for (int k = mat.ia(i); k < mat.ia(i + 1); ++k) {
      row.add(i, mat.ja(k), mat.a(k));
      square += mat.a(k) * mat.a(k);
    }
    if (row.owner(i) != i) messageilut(nodiagonal);
    const double norm = std::sqrt(square), leastpivot = std::max(tolilut, 1e-20) * norm;
    row.eliminate(i, tolilut * norm);
    double& pivot = row.values(i);
    if (std::abs(pivot) < leastpivot) pivot = std::copysign(leastpivot, pivot);

    row.storelargest(row.lower, maxfill);
    row.pivots(i) = row.next;
    row.store(i);
    row.storelargest(row.upper, maxfill);
    ilut.ibilut(i + 1) = row.next;
  }
  messageilut(0);
}

void messageilut(int ierr) { slsmessengermodule::reportcode("ILUT", {faults}, ierr); }

void solveilut(iluttype& ilut, View1<const double> v, View1<double> z)
{
  solvelower(ilut.ibilut, ilut.jbilut, ilut.bilut, Diagonal::ones, v, ilut.trvect);
  solveupper(ilut.ibilut, ilut.jbilut, ilut.bilut, ilut.trvect, z);
}

} // namespace surface::ilutmodule
