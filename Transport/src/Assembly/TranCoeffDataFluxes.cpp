/*
 * Adds up what crosses each face by the terms that the settings switch on, for each state apart or
 * summed over the states. Both templates take their fluxes from one helper, so the table and the
 * sum agree in their terms. The deferred corrections are read from the record and not computed
 * here, so they must already belong to the states that are passed in.
 */
#include "Transport/src/Assembly/TranCoeffDataFluxes.h"

#include "Transport/src/Settings/TranControl.h"

namespace surface::transportcoeffdata {

namespace {

double wholeflux(const trancoeffdatatype& trancoeffdata, const trancontroltype& trancontrol,
                 View2<const double> cellstate, int face, int state)
{
  double flux = upwindflux(trancoeffdata, cellstate, face, state);
  if (trancontrol.advdefcor) flux += advectivecorrection(trancoeffdata, cellstate, face, state);
  if (!trancontrol.calcdiff) return flux;
  flux += centralflux(trancoeffdata, cellstate, face, state);
  // The diffusive correction goes in only along with diffusion itself, while the advective one
  // needs just its own switch.
  if (trancontrol.diffdefcor) flux += diffusivecorrection(trancoeffdata, cellstate, face, state);
  return flux;
}

} // namespace

template <class T>
void computetrancoeffdatafacefluxall(const trancoeffdatatype& trancoeffdata,
                                     const trancontroltype& trancontrol, View2<const double> cellstate,
                                     View2<T> faceflux)
{
  foreachitem(faceflux.rows(), [&](int face) {
    for (int s = 1; s <= faceflux.columns(); ++s)
      faceflux(face, s) = T(wholeflux(trancoeffdata, trancontrol, cellstate, face, s));
  });
}

template <class T>
void computetrancoeffdatafacefluxsum(const trancoeffdatatype& trancoeffdata,
                                     const trancontroltype& trancontrol, View2<const double> cellstate,
                                     View1<T> facefluxsum)
{
  // An array longer than the number of faces keeps its tail as it was; a shorter one gets just its
  // first faces.
  foreachitem(std::min(facefluxsum.size(), trancoeffdata.numfaces), [&](int face) {
    double sum = 0;
    for (int s = 1; s <= trancoeffdata.numstates; ++s)
      sum += wholeflux(trancoeffdata, trancontrol, cellstate, face, s);
    // The sum is kept in double and rounded once, so a float result gathers no rounding from state
    // to state.
    facefluxsum(face) = T(sum);
  });
}

#define INSTANTIATE(T)                                                                                       \
  template void computetrancoeffdatafacefluxall(const trancoeffdatatype&, const trancontroltype&,            \
                                                View2<const double>, View2<T>);                              \
  template void computetrancoeffdatafacefluxsum(const trancoeffdatatype&, const trancontroltype&,            \
                                                View2<const double>, View1<T>);
INSTANTIATE(double)
INSTANTIATE(float)

} // namespace surface::transportcoeffdata
