// The procedures of sparse matrices under a name for each type: _d double, _r float, _i integer.
#pragma once

#include "Common/src/Sorting.h"
#include "LinearAlgebra/src/Matrices/Matrices.h"
#include "LinearAlgebra/src/Matrices/MatricesDense.h"
#include "LinearAlgebra/src/Matrices/MatricesProducts.h"
#include "LinearAlgebra/src/Matrices/MatricesTransforms.h"

#include <utility>

namespace surface::matrices {

// Defines an object, not a function: a generic lambda that fixes the first template argument to T
// and leaves the others, and the choice among overloads, to the call. Hence detmatrix2_d and
// detmatrix3_d can both forward to detmatrix<double>; the argument types decide, not the digit.
// Forwarding keeps lvalues and rvalues apart, and decltype(auto) lets a returned reference stay a
// reference. Default arguments still work, so filtercoeff_d may be called without keepdiag. An
// object cannot be overloaded, so each alias needs a name of its own, such as setentry_d_jaidx
// beside setentry_d.
#define ALIAS(alias, name, T)                                                                                \
  inline constexpr auto alias = [](auto&&... arguments) -> decltype(auto) {                                  \
    return name<T>(std::forward<decltype(arguments)>(arguments)...);                                         \
  };
// Makes the _d and _r aliases and no _i one: REALTWINSOF(invmatrix2, invmatrix) yields
// invmatrix2_d, which calls invmatrix<double>, and invmatrix2_r, which calls invmatrix<float>. The
// suffix is pasted here, before ALIAS receives the name. ALIAS ends in its own semicolon, so the
// uses below have none.
#define REALTWINSOF(alias, name) ALIAS(alias##_d, name, double) ALIAS(alias##_r, name, float)
// Adds the _i alias for int to the other two. With two names, one template can serve under
// several: nullifystr_d and deallocatestr_d make the same call.
#define TWINSOF(alias, name) REALTWINSOF(alias, name) ALIAS(alias##_i, name, int)
// For templates whose alias differs from them by the suffix alone; the suffix also keeps the
// object from clashing with the template in this namespace.
#define REALTWINS(name) REALTWINSOF(name, name)
// The same with int included. These macros expand where they are used, down to ALIAS, so all five
// must stay defined until the last entry of the list.
#define TWINS(name) TWINSOF(name, name)

// Allocation and release
TWINS(allocatestr)
TWINS(allocatediag)
TWINS(allocatecoeff)
TWINS(hardallocatematrix)
TWINSOF(hardnewmatrix, hardallocatematrix)
TWINS(emptymatrix)
TWINSOF(nullifystr, deallocatestr)
TWINSOF(nullifydiag, deallocatediag)
TWINS(deallocatestr)
TWINS(deallocatediag)
TWINS(deallocatecoeff)
TWINS(deallocatematrix)
TWINS(harddeallocatematrix)
TWINS(softdeallocatematrix)

// Builds and copies
TWINS(associatestr)
TWINS(associatediag)
TWINS(hardbuildmatrix)
TWINS(softbuildmatrix)
TWINS(hardcopystr)
TWINS(hardcopy)
TWINS(softcopystr)
TWINS(softcopy)

// Sorting and packing
TWINS(sortarray)
ALIAS(sortarray_id, sortbykeys, double)
ALIAS(sortarray_ir, sortbykeys, float)
ALIAS(sortarray_ii, sortbykeys, int)
TWINS(rankarray)
TWINS(sortja)
TWINS(sortmatrix)
TWINS(sortmatrixrow)
TWINS(packmatrix)

// Entries
TWINS(setentry)
TWINS(addtoentry)
TWINS(getentry)
TWINS(setdiagentry)
TWINS(addtodiagentry)
TWINS(getdiagentry)
ALIAS(setentry_d_jaidx, setentry_jaidx, double)
ALIAS(setentry_r_jaidx, setentry_jaidx, float)
ALIAS(setentry_i_jaidx, setentry_jaidx, int)
ALIAS(addtoentry_d_jaidx, addtoentry_jaidx, double)
ALIAS(addtoentry_r_jaidx, addtoentry_jaidx, float)
ALIAS(addtoentry_i_jaidx, addtoentry_jaidx, int)
ALIAS(getentry_d_jaidx, getentry_jaidx, double)
ALIAS(getentry_r_jaidx, getentry_jaidx, float)
ALIAS(getentry_i_jaidx, getentry_jaidx, int)
TWINS(zeromatrix)
TWINS(zeromatrixrow)
TWINS(computediag)

// Sizes and rows
TWINS(numrows)
TWINS(numnz)
TWINS(numcols)
TWINS(rownzlength)
TWINS(getrowidx)
TWINS(getrowval)
TWINS(scalarprodrow)
ALIAS(scalarprodrow_d_row, scalarprodrow_row, double)
ALIAS(scalarprodrow_r_row, scalarprodrow_row, float)
ALIAS(scalarprodrow_i_row, scalarprodrow_row, int)
TWINS(setrow)
TWINS(app2row)

// Filter, scaling, permutation, copies, check
REALTWINS(filtercoeff)
REALTWINS(computelocaldroptolerancenull)
REALTWINS(computelocaldroptolerancerms)
REALTWINS(computelocaldroptolerancemax)
REALTWINS(scalerowsl1)
REALTWINS(scalerowsl2)
REALTWINS(scalerowslinf)
REALTWINS(scalerowsdiag)
REALTWINS(scalerowscolumnsl1)
REALTWINS(scalerowscolumnsl2)
REALTWINS(scalerowscolumnslinf)
REALTWINS(scalerowscolumnsdiag)
TWINS(permutematrixrows)
TWINS(permutematrixcolumns)
TWINS(permutematrixrowscolumns)
REALTWINS(copymatrixcsrtodense)
TWINS(copymatrixrow)
REALTWINS(checkmatrix)

// Small full matrices
TWINSOF(detmatrix2, detmatrix)
TWINSOF(detmatrix3, detmatrix)
REALTWINSOF(solvematrix2, solvematrix)
REALTWINSOF(solvematrix3, solvematrix)
REALTWINSOF(invmatrix2, invmatrix)
REALTWINSOF(invmatrix3, invmatrix)
REALTWINSOF(invmatrix4, invmatrix)
REALTWINS(solvematrixdiag)

// Products
TWINS(prodentry_mv)
TWINS(prodentries_mv)
TWINS(prod_mv)
TWINS(prodentry_mm)
TWINS(prod_mm)
TWINS(produppertri_mv)
TWINS(prod2entry_mmv)
TWINS(prodentries_mmv)
TWINS(prod_mmv)
TWINS(prod_mu)
TWINS(prod2entry_muu)
TWINS(prod_mmu)
TWINS(prod2entry_mmu)
TWINS(prod2entry_mvv)
TWINS(prodentries_mvv)
TWINS(prod_mvv)
TWINS(prod2entry_mmvv)
TWINS(prodentries_mmvv)
TWINS(prod_mmvv)

// Algebra
TWINS(eyematrix)
TWINS(transpstrmatrix)
TWINS(transpmatrix)
TWINS(summatrix)
TWINS(subtrmatrix)
TWINS(prod1)

#undef TWINS
#undef REALTWINS
#undef TWINSOF
#undef REALTWINSOF
#undef ALIAS

} // namespace surface::matrices
