// The arithmetic of the symmetric factorisation, compiled for several kinds of x86-64 processors. Offsets and
// numbers of rows in these records count from 0.
#pragma once

#include <cstdint>

namespace surface::direct {

// Kernels may touch this many numbers behind a panel or an update matrix.
inline constexpr int margin = 8;
// Rows in the longest run.
inline constexpr int longestrun = 8;

// A front is a few neighbouring columns of the factor L, its pivots, kept dense over all rows that they
// touch. Its update rows are those of later columns. The right-hand side is one more row at the end, so that
// factorising also solves forward. The panel holds all this column by column, with the reciprocals of L on
// the diagonal. The update matrix is what the pivots and the children's updates add to later columns, over
// the update rows and on and below its diagonal only. It goes to the parent, the front with the first of
// these rows among its pivots.
struct front {
  int firstpivot;
  int pivots;
  int updates;         // rows of later columns
  int stride;          // of the panel's columns
  int updatestride;    // of the update matrix's columns
  int descendants;     // the fronts right before this one, which depend on nothing but each other
  int parent;          // how far behind this front; 0: none
  int joined;          // update rows that are pivots of the parent
  int entry;           // first of its matrix entries
  int place;           // first of its update rows' places
  int run;             // first of its runs
  int store;           // which memory holds its update matrix
  std::int64_t update; // and where
  std::int64_t panel;
  std::int64_t vector;
  int rows() const { return pivots + updates + 1; }
};

// A matrix entry and where it belongs in the panel. The entries stand column by column.
struct entry {
  int input;
  int place;
};

// What the fronts share. A front's update rows and its right-hand side have places: rows of the parent's
// panel. Runs are rows that are neighbours in both; none goes on from the parent's pivots to its update rows.
struct workspace {
  const entry* entries;
  const int* places;
  const int* runs;  // the first row of each, and the end of a front's last
  const int* cells; // of the columns; they count from 1
  double* panels;
  double* vectors;            // for each front the solution at its rows
  double* updates[3];         // update matrices: this thread's two stacks, and the memory of all threads
  const double* coefficients; // of the entries
  const double* b;            // right-hand side; null: 0
  double* x;                  // solution
};

// The procedures for one kind of processor. Fronts are given as pointers into their list, ranges as the first
// and the one behind the last. Pieces of one front start at whole groups of 4 rows or columns.
struct kernels {
  // Fills the panel and the update matrix after the children's. Answers 0, or the number of the first pivot
  // that is not above 0.
  int (*factorise)(const workspace& work, const front* here);

  // factorise in pieces. First the matrix and the children's updates in the pivot columns from first to end,
  void (*assemble)(const workspace& work, const front* here, int first, int end);
  // then L for some pivots, after all earlier ones are subtracted, down to a row; and for further rows,
  int (*factorisecolumns)(const workspace& work, const front* here, int first, int end, int rows);
  void (*solverows)(const workspace& work, const front* here, int first, int end, int row, int rowend);
  // then their product subtracted from a block of later pivot columns,
  void (*subtractcolumns)(const workspace& work, const front* here, int first, int end, int column,
                          int columnend, int row, int rowend);
  // and in the end some columns of the update matrix.
  void (*update)(const workspace& work, const front* here, int first, int end);

  // Puts another right-hand side into the panel, after the children.
  void (*forward)(const workspace& work, const front* here);
  // Solves for the pivots, after the parent.
  void (*backward)(const workspace& work, const front* here);

  // backward in pieces. First the solution at the update rows,
  void (*receive)(const workspace& work, const front* here);
  // then the products of some pivots' columns with the solution at some rows, 4 sums for each pivot,
  void (*collect)(const workspace& work, const front* here, int first, int end, int row, int rowend,
                  double* products);
  // and the solution for these pivots, after the products with all from the given row on.
  void (*substitute)(const workspace& work, const front* here, int first, int end, int rows,
                     const double* products);
};

enum class Processor { any, avx2, avx512 };
// Null where this machine lacks the instructions.
const kernels* kernelsfor(Processor processor);
const kernels& fastestkernels();

} // namespace surface::direct
