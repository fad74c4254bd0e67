/*
 * Runs an operation on each flow region of a set, one after another or several at a time, and
 * hands single regions to the solverregion2d functions. The set-wide steps go through one helper,
 * which reads solveparallel and numthreads from the set, so both have to be set before the step
 * that should use them. Regions are numbered from 1. Printing and status stay serial, which keeps
 * their output in region order.
 */
#include "Solver/src/Regions/SolverMultiple2d.h"

#include <omp.h>

namespace surface::solvermultiple2d {

namespace {

// Each region may open parallel loops of its own. Within another loop, even one of a single thread, the
// runtime starts new threads for every one of those.
template <class Operation>
void forallregions(solvermultipletype& solvermulti, Operation operation)
{
  const View1<solverregiontype> regions = solvermulti.solverregions;
  if (!solvermulti.solveparallel) {
    for (solverregiontype& region : regions) operation(region);
    return;
  }
  // Two active levels let the loops inside a region run on several threads too; with one level
  // each of them would get a single thread. The loop below ends with a barrier, so all regions are
  // done when this returns. Operations may run at the same time and must not write to anything
  // that regions share.
  omp_set_max_active_levels(2);
#pragma omp parallel for schedule(static) num_threads(solvermulti.numthreads)
  for (int i = 1; i <= regions.size(); ++i) operation(regions(i));
}

} // namespace

void allocatemultiplegeometries(solvermultipletype& solvermulti, int numreg)
{
  deallocatemultiplegeometries(solvermulti);
  solvermulti.solverregions.allocate(numreg);
}

void deallocatemultiplegeometries(solvermultipletype& solvermulti, bool)
{
  // Regions give up their parts before the array that holds them goes. The current pointer leads
  // into that array, so it has to be cleared as well.
  forallregions(solvermulti,
                [](solverregiontype& region) { solverregion2d::deallocatesolverregion(region); });
  solvermulti.solverregions.release();
  solvermulti.current = nullptr;
}

void rescalemultiplegeometries(solvermultipletype& solvermulti, double lengthmultiplier)
{
  forallregions(solvermulti, [=](solverregiontype& region) {
    solverregion2d::rescalesolvergeometry(region, lengthmultiplier);
  });
}

void initmultiple2dparallel(solvermultipletype& solvermulti, bool parallel)
{
  solvermulti.solveparallel = parallel;
}

void initmultiple2dnumthreads(solvermultipletype& solvermulti, int numthreads)
{
  const int most = omp_get_max_threads();
  // With a runtime maximum of 8 this gives 4, with 7 it gives 7. The maximum is the present
  // setting of the calling thread, which setparallel changes when regions run serially, so the
  // result depends on what ran before.
  solvermulti.numthreads = numthreads > 0 ? numthreads : most % 2 == 0 ? most / 2 : most;
}

void initmultiplesolvers(solvermultipletype& solvermulti)
{
  const solverregiontype* first = solvermulti.solverregions.data();
  forallregions(solvermulti, [=](solverregiontype& region) {
    // The place comes from the address, as the array is contiguous: the region at first + 2 gets
    // 3, the number that regidx takes elsewhere.
    solverregion2d::initregionsolver(region, int(&region - first) + 1);
  });
}

void printsmultiple2d(const solvermultipletype& solvermulti, bool issi, int fileunit)
{
  for (const solverregiontype& region : solvermulti.solverregions)
    solverregion2d::printsolverregion(region, issi, fileunit);
}

void presolvemultiple2d(solvermultipletype& solvermulti)
{
  forallregions(solvermulti, solverregion2d::presolveregion);
}

void presolveoneregion2d(solvermultipletype& solvermulti, int regidx)
{
  solverregion2d::presolveregion(solvermulti.solverregions(regidx));
}

void getinivelmultiple2d(solvermultipletype& solvermulti)
{
  forallregions(solvermulti, solverregion2d::getinivelregion);
}

void getiniveloneregion2d(solvermultipletype& solvermulti, int regidx)
{
  solverregion2d::getinivelregion(solvermulti.solverregions(regidx));
}

void solvemultiple2d(solvermultipletype& solvermulti)
{
  forallregions(solvermulti, solverregion2d::solveregion);
}

void solveoneregion2d(solvermultipletype& solvermulti, int regidx)
{
  solverregion2d::solveregion(solvermulti.solverregions(regidx));
}

void statusmultiple2d(const solvermultipletype& solvermulti)
{
  for (const solverregiontype& region : solvermulti.solverregions) solverregion2d::statussolverregion(region);
}

void postprocessoneregionbcvol(solvermultipletype& solvermulti, View1<double> cellbcvol, int regidx)
{
  solverregion2d::postprocessregionbcvol(solvermulti.solverregions(regidx), cellbcvol);
}

void postprocessoneregionbcflow(solvermultipletype& solvermulti, View1<double> cellbcflow, int regidx)
{
  solverregion2d::postprocessregionbcflow(solvermulti.solverregions(regidx), cellbcflow);
}

double getoneregionvolume(solvermultipletype& solvermulti, int regidx)
{
  return solverregion2d::getregionvolume(solvermulti.solverregions(regidx));
}

int getnumregions(const solvermultipletype& solvermulti) { return solvermulti.solverregions.size(); }

solverregiontype* getregbyname(solvermultipletype& solvermulti, std::string_view namereg)
{
  return solverregion2d::getregionbyname(solvermulti.solverregions, Text<16>(namereg));
}

} // namespace surface::solvermultiple2d
