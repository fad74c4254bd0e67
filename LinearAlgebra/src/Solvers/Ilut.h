// Preconditioner 2: incomplete LU factors with a drop tolerance and a limit of fill in each row.
#pragma once

#include "LinearAlgebra/src/Matrices/Matrices.h"
#include "LinearAlgebra/src/Settings/SlsMessenger.h"

namespace surface {

struct iluttype {
  // U with its diagonal, and L left of it, whose own diagonal is 1. Row i holds the positions ibilut(i) to
  // ibilut(i + 1) - 1.
  Array1<double> bilut;
  Array1<int> ibilut;
  Array1<int> jbilut;
  Array1<double> trvect;
};

namespace ilutmodule {

// Drops what is below tolilut times a row's norm, and then all but the maxfillilut largest entries on either
// side of the diagonal.
void computeilut(iluttype& ilut, const dmatrix& mat, double tolilut, int maxfillilut);
// Approximates the solution z of A z = v.
void solveilut(iluttype& ilut, View1<const double> v, View1<double> z);
// Ends the process for every code of the factorisation but 0.
void messageilut(int ierr = slsmessengermodule::slsmsg.ierr);
// The factors have nothing to report.
inline void printilut(const iluttype&) {}
inline void statusilut(const iluttype&) {}

inline View1<const double> getilutb(const iluttype& ilut) { return ilut.bilut; }
inline View1<const int> getilutib(const iluttype& ilut) { return ilut.ibilut; }
inline View1<const int> getilutjb(const iluttype& ilut) { return ilut.jbilut; }

} // namespace ilutmodule

} // namespace surface
