// Text files of a linear system, and a picture of its pattern.
#pragma once

#include "LinearAlgebra/src/Matrices/Matrices.h"

#include <string_view>

namespace surface::slsinputoutputmodule {

// Without a right-hand side or a first guess, these parts are left out.
void writesls(std::string_view filematrix, const dmatrix& mat, View1<const double> rhs = {},
              View1<const double> x0 = {});
// A file that can't be read ends the process.
void readsls(std::string_view filematrix, dmatrix& mat, Array1<double>& rhs, Array1<double>* x0 = nullptr);
// A page of PostScript with a mark for each stored entry.
void plotmatrix(std::string_view fileplot, const dmatrix& mat);

} // namespace surface::slsinputoutputmodule
