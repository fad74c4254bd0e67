/*
 * Divides a region's cells, faces and water among threads as ranges of indices that start at 1 and
 * include both ends. initsedparallel chooses the number of threads, allocates the arrays, copies
 * the counts and keeps a pointer to the sizes; computesedparallelfull then fills the ranges. A
 * later change of the thread count also allocates first and then computes, because the division
 * depends on the length of the arrays.
 */
#include "Sediment/src/Setup/SedParallel.h"

#include "Common/src/Format.h"
#include "Common/src/Numbers.h"
#include "Common/src/SystemInfo.h"
#include "Sediment/src/Setup/SedMessenger.h"
#include "Sediment/src/Setup/SedSize.h"

#include <array>

namespace surface::sedparallelmodule {

using namespace sedmessengermodule;

namespace {

// A new partition leaves fewer cells to one thread.
constexpr int fewestcells = 64;

// The one list that both allocation and release walk through, so a new range array belongs here
// too. The pointers refer to p and are valid only as long as it lives.
auto ranges(sedparalleltype& p)
{
  return std::array{&p.cellstart,       &p.cellend,      &p.facestart,       &p.faceend,
                    &p.waterstart,      &p.waterend,     &p.subcellstart,    &p.subcellend,
                    &p.subfacestart,    &p.subfaceend,   &p.prtcellstart,    &p.prtcellend,
                    &p.prtfacestart,    &p.prtfaceend,   &p.subprtcellstart, &p.subprtcellend,
                    &p.subprtfacestart, &p.subprtfaceend};
}

bool hasroom(const sedparalleltype& sedparallel, int numthreads)
{
  // Release leaves numthreads as it was, so the count alone does not show that there is room.
  // cellstart stands for all the arrays, which are allocated and released together.
  return numthreads == sedparallel.numthreads && sedparallel.cellstart.allocated();
}

// In both divisions the last thread takes what remains.
void divideequally(int count, View1<int> start, View1<int> end)
{
  // With 10 items and 3 threads the share is 3, giving 1-3, 4-6 and 7-10. With 2 items and 3
  // threads it is 0: the first two get the empty range 1-0 and the last gets 1-2.
  const int share = count / start.size();
  for (int i = 1; i <= start.size(); ++i) {
    start(i) = share * (i - 1) + 1;
    end(i) = i < start.size() ? share * i : count;
  }
}

// A block ends with the item that completes its share of the weight.
void dividebyweight(View1<const int> weights, int totalweight, View1<int> start, View1<int> end)
{
  // Weights 1, 1, 4, 1, 1 for 2 threads give a share of 8 / 2 = 4: the first block reaches 6 at
  // item 3, and the second takes 4-5. sum starts anew for each block while taken runs on; once the
  // items are used up, further blocks are empty.
  const int share = totalweight / start.size();
  int taken = 0;
  for (int i = 1; i <= start.size(); ++i) {
    start(i) = taken + 1;
    for (int sum = 0; taken < weights.size();)
      if ((sum += weights(++taken)) >= share) break;
    end(i) = i < start.size() ? taken : weights.size();
  }
}

void printranges(View1<const int> cellstart, View1<const int> cellend, View1<const int> facestart,
                 View1<const int> faceend)
{
  for (int i = 1; i <= cellstart.size(); ++i)
    messagesedmsggen("          " + integer(i, 2) + "   " + integer(cellstart(i), 6) + "  " +
                     integer(cellend(i), 6) + "   " + integer(facestart(i), 6) + "  " +
                     integer(faceend(i), 6));
}

} // namespace

void initsedparallel(sedparalleltype& sedparallel, const sedsizetype& sedsize, int numthreadsin)
{
  // The branch for small regions also keeps the upper bound of the clamp from falling below 1,
  // which std::clamp does not allow.
  allocatesedparallel(
      sedparallel, sedsize.numcellsint < fewestcells ? 1 : std::clamp(numthreadsin, 1, sedsize.numcellsint));
  // Only the address is kept, so sedsize must outlive its use through this record.
  sedparallel.sedsize = &sedsize;
  sedparallel.idx = sedsize.idx;
  sedparallel.name = sedsize.name;
  sedparallel.numcellsint = sedsize.numcellsint;
  sedparallel.numfaces = sedsize.numfaces;
  sedparallel.numwater = sedsize.numwater;
  computesedparallelfull(sedparallel);
}

void allocatesedparallel(sedparalleltype& sedparallel, int numthreads)
{
  if (hasroom(sedparallel, numthreads)) return;
  sedparallel.numthreads = numthreads;
  for (Array1<int>* array : ranges(sedparallel)) array->allocate(numthreads);
}

void deallocatesedparallel(sedparalleltype& sedparallel)
{
  for (Array1<int>* array : ranges(sedparallel)) array->release();
}

void checksedparallel(const sedparalleltype& sedparallel)
{
  if (sedparallel.numthreads == 0) errorsedmsggen("CHECKSedParallel: SedParallel NOT initialized");
}

void setsedparallelnumthreads(sedparalleltype& sedparallel, int numthreads)
{
  const int count =
      systeminfomodule::getnumberthreads(std::max(numthreads, 0), sedparallel.numcellsint, serialitems);
  // With an unchanged count the ranges stay as they are, without a new division.
  if (hasroom(sedparallel, count)) return;
  allocatesedparallel(sedparallel, count);
  computesedparallelfull(sedparallel);
}

void computesedparallelfull(sedparalleltype& sedparallel)
{
  if (!sedparallel.sedsize || sedparallel.cellstart.empty()) return;
  const sedsizetype& sedsize = *sedparallel.sedsize;
  divideequally(sedparallel.numcellsint, sedparallel.cellstart, sedparallel.cellend);
  divideequally(sedparallel.numfaces, sedparallel.facestart, sedparallel.faceend);
  dividebyweight(sedsize.cellnumsedsubregions, sedsize.numsedsubcelltotal, sedparallel.subcellstart,
                 sedparallel.subcellend);
  dividebyweight(sedsize.facenumsedsubsegments, sedsize.numsedsubfacetotal, sedparallel.subfacestart,
                 sedparallel.subfaceend);
  if (sedsize.numwater == 1) {
    for (int i = 1; i <= sedparallel.numthreads; ++i)
      sedparallel.waterstart(i) = sedparallel.waterend(i) = i == 1 ? 1 : 0;
  } else {
    // Here water is divided like the cells, so a thread has the same indices in both.
    sedparallel.waterstart = sedparallel.cellstart;
    sedparallel.waterend = sedparallel.cellend;
  }
}

void printsedparallel(const sedparalleltype& sedparallel)
{
  messagesedmsggen("     Sediment Parallelization: ");
  messagesedmsgint4("       Number of Threads: ", sedparallel.numthreads);
  messagesedmsggen("       Non-Subgrid:");
  messagesedmsggen("                     Start  End     Start  End");
  messagesedmsggen("           Thread    Cell   Cell    Face   Face");
  printranges(sedparallel.cellstart, sedparallel.cellend, sedparallel.facestart, sedparallel.faceend);
  messagesedmsggen("       Subgrid:");
  messagesedmsggen("                   Start  End     Start  End");
  messagesedmsggen("         Thread    Cell   Cell    Face   Face");
  printranges(sedparallel.subcellstart, sedparallel.subcellend, sedparallel.subfacestart,
              sedparallel.subfaceend);
}

} // namespace surface::sedparallelmodule
