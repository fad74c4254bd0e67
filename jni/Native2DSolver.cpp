// The native methods of the host's class qiv.surface.Native2DSolver. Each converts its arguments and calls
// one entry point.
#include "Common/src/Log.h"
#include "Surface/src/EntryPoints/EntryPoints.h"
#include "jni/JavaMessage.h"
#include "jni/JniMeshBathymetry.h"
#include "jni/JniMeshBoundary.h"
#include "jni/JniMeshGeometry.h"
#include "qiv_surface_Native2DSolver.h" // from the class: a native that differs doesn't compile

#include <algorithm>
#include <deque>
#include <string>
#include <vector>

// The JVM finds a native by this pattern: Java_, then package and class with underscores for dots,
// then the method. Without extern "C" the name would be mangled and the lookup would fail.
#define NATIVE(name) extern "C" JNIEXPORT void JNICALL Java_qiv_surface_Native2DSolver_##name

namespace {

// Widths in bytes, not characters. The setters pass the same constant to the padding and to the
// entry point, so the two agree.
constexpr std::int64_t MAX_SUBBASIN_NAME = 32;
constexpr std::int64_t MAX_BOUNDARY_NAME = 32;
constexpr std::int64_t MAX_METHOD_NAME = 32;
constexpr std::int64_t MAX_LOG_NAME = 256;

// The arguments of one native call. The first unsound one is reported, nothing more is read, and the entry
// point is not called.
class Arguments {
public:
  // The method is the native's name for messages. The pointer is kept, not the text, so it must
  // outlive the object; the natives pass string literals.
  Arguments(JNIEnv* environment, const char* method) : environment(environment), method(method) {}
  Arguments(const Arguments&) = delete;
  ~Arguments()
  {
    // Mode 0 copies the elements back into the Java array and frees the buffer. As the object
    // lives to the end of the native, this happens after the entry point has written its results,
    // and also when a fault kept it from being called.
    for (const Pinned& array : pinned) environment->ReleaseDoubleArrayElements(array.owner, array.first, 0);
  }

  bool sound() const { return good; }

  // The bytes of the text, padded with blanks to the width.
  std::string padded(jstring text, std::size_t width)
  {
    // After an earlier fault the text isn't touched. A null from GetStringUTFChars, as when memory
    // runs out, ends in the same branch as a null text.
    const char* characters = good && text ? environment->GetStringUTFChars(text, nullptr) : nullptr;
    std::string bytes;
    if (characters) {
      bytes = characters;
      environment->ReleaseStringUTFChars(text, characters);
    } else {
      // Also reached when an earlier fault skipped the read; then good is already false and
      // nothing more is printed.
      fault("a text is null");
    }
    // Pads but doesn't cut: at width 32 a name of 4 bytes gets 28 blanks, while one of 40 bytes
    // stays at 40. Callers that need a fixed size cut it themselves.
    if (bytes.size() < width) bytes.resize(width, ' ');
    return bytes;
  }

  // The text for an entry point, which reads no further than the width.
  const char* field(jstring text, std::size_t width)
  {
    // The returned pointer leads into the stored string, so it holds as long as this object does.
    fields.push_back(padded(text, width));
    return fields.back().data();
  }

  // The elements of an array that holds at least so many. Changes reach the host when the call ends.
  double* values(jdoubleArray array, int needed)
  {
    if (!good) return nullptr;
    if (!array) {
      fault("an array is null");
      return nullptr;
    }
    const int length = environment->GetArrayLength(array);
    // A longer array is accepted, and a need of 0 is met by an empty one. The check comes before
    // the elements are fetched, so a short array has nothing to release.
    if (length < needed) {
      fault("an array holds " + std::to_string(length) + " of " + std::to_string(needed) + " values");
      return nullptr;
    }
    double* first = environment->GetDoubleArrayElements(array, nullptr);
    // Recorded only when the elements were obtained, so the destructor releases exactly what was
    // taken.
    if (first)
      pinned.push_back({array, first});
    else
      fault("an array can't be read");
    return first;
  }

  // Public because setupbasin reports a check of its own. Only the first reason is printed, since
  // what follows it may be a mere consequence.
  void fault(const std::string& reason)
  {
    if (good) surface::printline("ERROR: Native2DSolver: ", method, ": ", reason);
    good = false;
  }

private:
  // Release needs both the Java array and the pointer got from it, so they are kept as a pair.
  struct Pinned {
    jdoubleArray owner;
    double* first;
  };

  JNIEnv* environment;
  const char* method;
  bool good = true;
  // A deque leaves its strings in place when it grows at the end. A vector could move them, and
  // the pointer to the subbasin's name would dangle once a second name is added.
  std::deque<std::string> fields;
  // One entry per successful fetch; the cohesive method's four arrays make four entries.
  std::vector<Pinned> pinned;
};

// Entry points that take a subbasin's name and perhaps one value.
template <class Entrypoint, class... Value>
void callsubbasin(JNIEnv* environment, const char* method, Entrypoint entrypoint, jstring subbasinname,
                  Value... value)
{
  Arguments arguments(environment, method);
  const char* subbasin = arguments.field(subbasinname, MAX_SUBBASIN_NAME);
  // The pack expands to one address per value, in the order given: a single theta makes the call
  // entrypoint(subbasin, &theta, 32). The addresses are those of this function's own copies, so
  // they hold just for the call.
  if (arguments.sound()) entrypoint(subbasin, &value..., MAX_SUBBASIN_NAME);
}

using Basin = void (*)(const std::int32_t*, const char*, std::int64_t);

// Joins the first count names into one block without separators, in slots of 32 bytes: name i
// starts at byte 32 * i, and three names take 96 bytes.
void setupbasin(JNIEnv* environment, const char* method, Basin entrypoint, jint count, jobjectArray names)
{
  Arguments arguments(environment, method);
  // Checked before the loop, because reading past the end of a Java array would raise an exception
  // there. More names than the count are accepted, and the rest are ignored.
  if (!names || environment->GetArrayLength(names) < count) return arguments.fault("names are missing");
  std::string block;
  for (int i = 0; i < count; ++i) {
    const auto name = static_cast<jstring>(environment->GetObjectArrayElement(names, i));
    // Padding gives at least 32 bytes and the cut gives at most 32. Without the cut, one long name
    // would shift the names behind it out of their slots.
    block += arguments.padded(name, MAX_SUBBASIN_NAME).substr(0, MAX_SUBBASIN_NAME);
    // Frees the reference per name, so that the number of subbasins doesn't run into the limit on
    // local references.
    environment->DeleteLocalRef(name);
  }
  if (arguments.sound()) entrypoint(&count, block.data(), MAX_SUBBASIN_NAME);
}

using BoundaryWithSlope = void (*)(const char*, const char*, const std::int32_t*, std::int32_t*,
                                   const double*, const double*, std::int64_t, std::int64_t);

// Shared by the boundary kinds whose entry point takes the faces and a slope. The faces are a
// local copy that is gone on return, so an entry point must copy what it needs later.
void setboundary(JNIEnv* environment, const char* method, BoundaryWithSlope entrypoint, jstring subbasinname,
                 jstring boundaryname, jobject boundary, jdouble slope)
{
  Arguments arguments(environment, method);
  const char* subbasin = arguments.field(subbasinname, MAX_SUBBASIN_NAME);
  const char* name = arguments.field(boundaryname, MAX_BOUNDARY_NAME);
  MeshBoundary faces;
  // The boundary is read only if both names are sound. A failure in it is reported by JavaObject,
  // so no second message is made here. The indices are passed as writable, but a change reaches
  // just this copy and not the Java array.
  if (arguments.sound() && getMeshBoundaryFromJObject(environment, boundary, &faces))
    entrypoint(subbasin, name, &faces.numFaces, faces.faceIndex.data(), faces.faceFraction.data(), &slope,
               MAX_SUBBASIN_NAME, MAX_BOUNDARY_NAME);
}

using BoundaryValue = void (*)(const char*, const char*, const double*, std::int64_t, std::int64_t);

// For a boundary's value alone, without its faces. The two widths at the end follow the order of
// the two names.
void setboundaryvalue(JNIEnv* environment, const char* method, BoundaryValue entrypoint, jstring subbasinname,
                      jstring boundaryname, jdouble value)
{
  Arguments arguments(environment, method);
  const char* subbasin = arguments.field(subbasinname, MAX_SUBBASIN_NAME);
  const char* boundary = arguments.field(boundaryname, MAX_BOUNDARY_NAME);
  if (arguments.sound()) entrypoint(subbasin, boundary, &value, MAX_SUBBASIN_NAME, MAX_BOUNDARY_NAME);
}

// Getters of one value per boundary; some ask for a grain class.
template <class... Grain>
void getboundary(JNIEnv* environment, const char* method,
                 void (*entrypoint)(const char*, const char*, double*, const Grain*...), jstring subbasinname,
                 jstring boundaryname, jdoubleArray holder, Grain... grainindex)
{
  // The holder is how a double gets back to Java: the entry point writes to the fetched element,
  // and the destructor copies it into the array.
  Arguments arguments(environment, method);
  const char* subbasin = arguments.field(subbasinname, MAX_SUBBASIN_NAME);
  const char* boundary = arguments.field(boundaryname, MAX_BOUNDARY_NAME);
  double* result = arguments.values(holder, 1);
  // The pack is empty or holds the grain index, and its type must match the entry point's last
  // parameter or the call doesn't compile. No widths are passed here, unlike in the setters.
  if (arguments.sound()) entrypoint(subbasin, boundary, result, &grainindex...);
}

// Getters of one value per cell or face; some ask for a grain class.
template <class... Grain>
void getvalues(JNIEnv* environment, const char* method,
               void (*entrypoint)(const char*, double*, const std::int32_t*, const Grain*...),
               jstring subbasinname, jdoubleArray values, jint count, Grain... grainindex)
{
  Arguments arguments(environment, method);
  const char* subbasin = arguments.field(subbasinname, MAX_SUBBASIN_NAME);
  // The count has two uses: the array must hold that many values before the entry point may write,
  // and the entry point is told the same number. With 100 cells an array of 99 is refused.
  double* result = arguments.values(values, count);
  if (arguments.sound()) entrypoint(subbasin, result, &count, &grainindex...);
}

using Method = void (*)(const char*, const char*, std::int64_t, std::int64_t);

// Here method is the native's name for messages, and methodname is the text from the host. That
// text is padded and passed on without a check of whether it is a known one.
void setmethod(JNIEnv* environment, const char* method, Method entrypoint, jstring subbasinname,
               jstring methodname)
{
  Arguments arguments(environment, method);
  const char* subbasin = arguments.field(subbasinname, MAX_SUBBASIN_NAME);
  const char* name = arguments.field(methodname, MAX_METHOD_NAME);
  if (arguments.sound()) entrypoint(subbasin, name, MAX_SUBBASIN_NAME, MAX_METHOD_NAME);
}

} // namespace

NATIVE(setFortranLogFile)(JNIEnv* environment, jclass, jstring filename)
{
  // A JNI environment belongs to the thread it was given to, so the one of the present call is
  // handed over first. The two solve natives do the same.
  setJavaEnvironment(environment);
  Arguments arguments(environment, "setFortranLogFile");
  // Uses padded, not field, because the real size is needed: a path of 20 bytes is passed as 256,
  // and one of 300 bytes keeps its 300, so a long path isn't cut.
  const std::string name = arguments.padded(filename, MAX_LOG_NAME);
  if (arguments.sound()) SETLOGFILE(name.data(), std::int64_t(name.size()));
}

// Needs no Arguments, as a plain number can't be null or too short; the value goes on as it came.
NATIVE(setUnitSystem)(JNIEnv*, jclass, jint ismetric) { SETUNITSYSTEM(&ismetric); }

NATIVE(setupBasinFlow)(JNIEnv* environment, jclass, jint numsubbasins, jobjectArray subbasinnames)
{
  // Flow and sediment setup take the same list of names and differ just in the entry point.
  setupbasin(environment, "setupBasinFlow", INITBASINFLOW, numsubbasins, subbasinnames);
}

NATIVE(setupBasinSediment)(JNIEnv* environment, jclass, jint numsubbasins, jobjectArray subbasinnames)
{
  setupbasin(environment, "setupBasinSediment", INITBASINSEDIMENT, numsubbasins, subbasinnames);
}

NATIVE(initializeSubbasinGeometry)(JNIEnv* environment, jclass, jstring subbasinname, jobject geometry)
{
  Arguments arguments(environment, "initializeSubbasinGeometry");
  const char* subbasin = arguments.field(subbasinname, MAX_SUBBASIN_NAME);
  MeshGeometry mesh;
  // The mesh is read only once the name is sound. Many parameters share a type, so two counts or
  // two arrays in the wrong order would still compile; keep the order of the entry point. The
  // vectors are freed on return.
  if (arguments.sound() && getMeshGeometryFromJObject(environment, geometry, &mesh))
    INITSUBBASINGEOMETRY(subbasin, &mesh.numCells, &mesh.numberInternalCells, &mesh.numCellFaces,
                         &mesh.maxNumberNodesPerCell, mesh.cellCoordinates.data(), mesh.cellBathAreas.data(),
                         mesh.cellFaceOrientationInfo.data(), mesh.cellFaceOrientationValues.data(),
                         mesh.cellNodeIndices.data(), &mesh.numNodes, &mesh.numNodeCells,
                         mesh.nodeCoordinates.data(), mesh.nodeCellInfo.data(), mesh.nodeCellValues.data(),
                         mesh.nodeFaceOrientationInfo.data(), mesh.nodeFaceOrientationValues.data(),
                         &mesh.numFaces, mesh.faceNormalVector.data(), mesh.faceVectorLength.data(),
                         mesh.faceNodeIndices.data(), MAX_SUBBASIN_NAME);
}

NATIVE(initializeSubbasinBathymetry)(JNIEnv* environment, jclass, jstring subbasinname, jobject bathymetry)
{
  Arguments arguments(environment, "initializeSubbasinBathymetry");
  const char* subbasin = arguments.field(subbasinname, MAX_SUBBASIN_NAME);
  MeshBathymetry tables;
  // The counts come from the lengths of the tables just read, so they fit the arrays passed beside
  // them.
  if (arguments.sound() && getMeshBathymetryFromJObject(environment, bathymetry, &tables))
    INITSUBBASINBATHYMETRY(subbasin, &tables.numCells, &tables.numCellBathy, &tables.numFaces,
                           &tables.numFaceBathy, tables.cellVolumeElevationInfo.data(),
                           tables.cellVolumeElevationValues.data(), tables.faceAreaElevationInfo.data(),
                           tables.faceAreaElevationValues.data(), MAX_SUBBASIN_NAME);
}

NATIVE(setBoundaryNormalDepth)
(JNIEnv* environment, jclass, jstring subbasinname, jstring boundaryname, jobject boundary, jdouble slope)
{
  // A normal depth boundary has no further number before the slope, unlike the flow and stage ones
  // below.
  setboundary(environment, "setBoundaryNormalDepth", INITBOUNDARYNORMALDEPTH, subbasinname, boundaryname,
              boundary, slope);
}

// The unnamed jdouble is there because the Java declaration has it, and its value isn't passed on.
// Of the two numbers it is the second, the slope, that reaches the entry point.
NATIVE(setBoundaryFlow)
(JNIEnv* environment, jclass, jstring subbasinname, jstring boundaryname, jobject boundary, jdouble,
 jdouble slope)
{
  setboundary(environment, "setBoundaryFlow", INITBOUNDARYFLOW, subbasinname, boundaryname, boundary, slope);
}

NATIVE(setBoundaryStage)
(JNIEnv* environment, jclass, jstring subbasinname, jstring boundaryname, jobject boundary, jdouble,
 jdouble slope)
{
  // As for flow, the number before the slope is taken but not passed on.
  setboundary(environment, "setBoundaryStage", INITBOUNDARYSTAGE, subbasinname, boundaryname, boundary,
              slope);
}

NATIVE(setBoundaryRatingCurve)
(JNIEnv* environment, jclass, jstring subbasinname, jstring boundaryname, jobject boundary, jint numstages,
 jdoubleArray stages, jdoubleArray flows)
{
  // Written out rather than sent through setboundary, because the entry point takes a table in
  // place of a slope.
  Arguments arguments(environment, "setBoundaryRatingCurve");
  const char* subbasin = arguments.field(subbasinname, MAX_SUBBASIN_NAME);
  const char* name = arguments.field(boundaryname, MAX_BOUNDARY_NAME);
  // Both arrays must hold at least numstages values: with 4 stages, 4 stages and 3 flows are
  // refused.
  const double* stage = arguments.values(stages, numstages);
  const double* flow = arguments.values(flows, numstages);
  MeshBoundary faces;
  if (arguments.sound() && getMeshBoundaryFromJObject(environment, boundary, &faces))
    INITBOUNDARYRATINGCURVE(subbasin, name, &faces.numFaces, faces.faceIndex.data(),
                            faces.faceFraction.data(), &numstages, stage, flow, MAX_SUBBASIN_NAME,
                            MAX_BOUNDARY_NAME);
}

NATIVE(setSubbasinNumberThreads)(JNIEnv* environment, jclass, jstring subbasinname, jint numthreads)
{
  // The pack takes its type from the argument, so the entry point gets a pointer to a jint here
  // and to a jdouble for the two factors below.
  callsubbasin(environment, "setSubbasinNumberThreads", SETSUBBASINNUMBERTHREADS, subbasinname, numthreads);
}

NATIVE(setSubbasinImplicitFactor)(JNIEnv* environment, jclass, jstring subbasinname, jdouble theta)
{
  callsubbasin(environment, "setSubbasinImplicitFactor", SETSUBBASINIMPLICITFACTOR, subbasinname, theta);
}

NATIVE(setSubbasinMobilityFactor)(JNIEnv* environment, jclass, jstring subbasinname, jdouble mobilityfactor)
{
  callsubbasin(environment, "setSubbasinMobilityFactor", SETSUBBASINMOBILITYFACTOR, subbasinname,
               mobilityfactor);
}

NATIVE(setSubbasinControlParameters)
(JNIEnv* environment, jclass, jstring subbasinname, jdouble courantmax, jdouble timestepmaxsec,
 jdouble toleranceinner, jdouble tolerance, jint maxiterations)
{
  // Five values in one pack: four doubles, then an int. Two doubles in the wrong order would
  // compile, so keep them in the entry point's order.
  callsubbasin(environment, "setSubbasinControlParameters", SETSUBBASINCONTROLPARAMETERS, subbasinname,
               courantmax, timestepmaxsec, toleranceinner, tolerance, maxiterations);
}

NATIVE(initializeSubbasinFlow)(JNIEnv* environment, jclass, jstring subbasinname)
{
  // With no extra value the pack is empty, and the call is just the name and its width.
  callsubbasin(environment, "initializeSubbasinFlow", INITSUBBASINFLOW, subbasinname);
}

NATIVE(setSedimentProperties)
(JNIEnv* environment, jclass, jdoubleArray grainsizelimits, jint numberlimits, jdouble specificgravity,
 jdouble unitweightclay, jdouble unitweightsilt, jdouble unitweightsand)
{
  Arguments arguments(environment, "setSedimentProperties");
  // The limits are the one argument that can be unsound. No name is passed, so no width follows at
  // the end.
  const double* limits = arguments.values(grainsizelimits, numberlimits);
  if (arguments.sound())
    SETSEDIMENTPROPERTIES(&numberlimits, limits, &specificgravity, &unitweightclay, &unitweightsilt,
                          &unitweightsand);
}

NATIVE(initializeSubbasinSediment)(JNIEnv* environment, jclass, jstring subbasinname)
{
  callsubbasin(environment, "initializeSubbasinSediment", INITSUBBASINSEDIMENT, subbasinname);
}

NATIVE(setGrainSizeFractions)
(JNIEnv* environment, jclass, jstring subbasinname, jdoubleArray fractions, jint numcells, jint numfractions)
{
  Arguments arguments(environment, "setGrainSizeFractions");
  const char* subbasin = arguments.field(subbasinname, MAX_SUBBASIN_NAME);
  // Taken in 64 bits: 70,000 cells with 40,000 fractions need 2,800,000,000 values, which as an
  // int would wrap to a negative number and pass the length check.
  const std::int64_t needed = std::int64_t(numcells) * numfractions;
  // Capped at the largest int so the conversion keeps a large need large, and a shorter array is
  // refused.
  const double* values = arguments.values(fractions, int(std::min<std::int64_t>(needed, INT32_MAX)));
  if (arguments.sound()) SETGRAINSIZEFRACTIONS(subbasin, &numcells, &numfractions, values, MAX_SUBBASIN_NAME);
}

NATIVE(setRhemParameters)
(JNIEnv* environment, jclass, jstring subbasinname, jdoubleArray kss, jdoubleArray manningscalefactors,
 jint numbercells, jdouble loadscalefactor, jdouble adaptationcoeff)
{
  Arguments arguments(environment, "setRhemParameters");
  const char* subbasin = arguments.field(subbasinname, MAX_SUBBASIN_NAME);
  const double* erodibility = arguments.values(kss, numbercells);
  // The host's factor is the second of its array, which has one for each cell.
  const int place = numbercells == 1 ? 0 : 1;
  // Asks for no more than the entry used: with 500 cells place is 1 and two entries must exist,
  // while with a single cell place is 0 and one is enough.
  const double* scales = arguments.values(manningscalefactors, place + 1);
  if (arguments.sound())
    SETSEDIMENTTRANSPORTPARAMETERS(subbasin, erodibility, &numbercells, &scales[place], &loadscalefactor,
                                   &adaptationcoeff, MAX_SUBBASIN_NAME);
}

NATIVE(setTransportPotentialMethod)(JNIEnv* environment, jclass, jstring subbasinname, jstring methodname)
{
  // The text is passed on as it is, so an unknown name is the entry point's to handle.
  setmethod(environment, "setTransportPotentialMethod", SETTRANSPORTPOTENTIALMETHOD, subbasinname,
            methodname);
}

NATIVE(setFallVelocityMethod)(JNIEnv* environment, jclass, jstring subbasinname, jstring methodname)
{
  setmethod(environment, "setFallVelocityMethod", SETFALLVELOCITYMETHOD, subbasinname, methodname);
}

NATIVE(setCohesiveTransportMethod)
(JNIEnv* environment, jclass, jstring subbasinname, jstring methodname, jdoubleArray shearthreshold,
 jdoubleArray erosionrate, jdoubleArray masserosionthreshold, jdoubleArray masserosionrate, jint numbercells)
{
  Arguments arguments(environment, "setCohesiveTransportMethod");
  const char* subbasin = arguments.field(subbasinname, MAX_SUBBASIN_NAME);
  const char* method = arguments.field(methodname, MAX_METHOD_NAME);
  // The four arrays are checked one after another against the number of cells. Once one is short,
  // the later calls return null at once and the single message names the first problem.
  const double* threshold = arguments.values(shearthreshold, numbercells);
  const double* rate = arguments.values(erosionrate, numbercells);
  const double* massthreshold = arguments.values(masserosionthreshold, numbercells);
  const double* massrate = arguments.values(masserosionrate, numbercells);
  // The arrays share a type, so their order here decides which is which. The widths follow the
  // order of the two texts.
  if (arguments.sound())
    SETCOHESIVETRANSPORTMETHOD(subbasin, method, &numbercells, threshold, rate, massthreshold, massrate,
                               MAX_SUBBASIN_NAME, MAX_METHOD_NAME);
}

NATIVE(checkSedimentSetup)(JNIEnv* environment, jclass, jstring subbasinname)
{
  callsubbasin(environment, "checkSedimentSetup", CHECKSEDIMENTSETUP, subbasinname);
}

NATIVE(initializeSubbasinFlowState)(JNIEnv* environment, jclass, jstring subbasinname)
{
  callsubbasin(environment, "initializeSubbasinFlowState", INITSUBBASINFLOWSTATE, subbasinname);
}

NATIVE(initializeWarmUp)
(JNIEnv* environment, jclass, jstring subbasinname, jdouble warmupperiod, jdouble warmupfraction)
{
  // Both values are doubles, so a swap of period and fraction would compile unnoticed.
  callsubbasin(environment, "initializeWarmUp", INITSUBBASINWARMUP, subbasinname, warmupperiod,
               warmupfraction);
}

NATIVE(setBoundaryValueFlow)
(JNIEnv* environment, jclass, jstring subbasinname, jstring boundaryname, jdouble flow)
{
  // Takes just the names and one number; the faces were given with setBoundaryFlow.
  setboundaryvalue(environment, "setBoundaryValueFlow", SETBOUNDARYVALUEFLOW, subbasinname, boundaryname,
                   flow);
}

NATIVE(setBoundaryValueStage)
(JNIEnv* environment, jclass, jstring subbasinname, jstring boundaryname, jdouble stage)
{
  setboundaryvalue(environment, "setBoundaryValueStage", SETBOUNDARYVALUESTAGE, subbasinname, boundaryname,
                   stage);
}

NATIVE(setBoundaryValueLoad)
(JNIEnv* environment, jclass, jstring subbasinname, jstring boundaryname, jdouble totalload)
{
  // The load passed here is the total, without a grain index.
  setboundaryvalue(environment, "setBoundaryValueLoad", SETBOUNDARYVALUETOTALLOAD, subbasinname, boundaryname,
                   totalload);
}

NATIVE(subbasinSolvePeriodFlow)
(JNIEnv* environment, jclass, jstring subbasinname, jdouble timebegperiodhrs, jdouble timeperiodsec,
 jdoubleArray cellflow, jint numcells)
{
  setJavaEnvironment(environment);
  Arguments arguments(environment, "subbasinSolvePeriodFlow");
  const char* subbasin = arguments.field(subbasinname, MAX_SUBBASIN_NAME);
  // The entry point gets the flow as const, but the array is fetched like a result: it is held
  // during the solve and copied back unchanged afterwards.
  const double* flow = arguments.values(cellflow, numcells);
  // The count and the flows go before the times, though the Java method has the times first.
  if (arguments.sound())
    SOLVESUBBASINFLOW(subbasin, &numcells, flow, &timebegperiodhrs, &timeperiodsec, MAX_SUBBASIN_NAME);
}

NATIVE(subbasinSolvePeriodSediment)
(JNIEnv* environment, jclass, jstring subbasinname, jdouble timebegperiodhrs, jdouble timeperiodsec,
 jdoubleArray cellflow, jdoubleArray cellexcess, jdoubleArray cellprecip, jint numcells)
{
  setJavaEnvironment(environment);
  Arguments arguments(environment, "subbasinSolvePeriodSediment");
  const char* subbasin = arguments.field(subbasinname, MAX_SUBBASIN_NAME);
  // The three arrays must each hold numcells values; a short one stops the call before the solve
  // starts.
  const double* flow = arguments.values(cellflow, numcells);
  const double* excess = arguments.values(cellexcess, numcells);
  const double* precip = arguments.values(cellprecip, numcells);
  if (arguments.sound())
    SOLVESUBBASINFLOWSEDIMENT(subbasin, &numcells, flow, excess, precip, &timebegperiodhrs, &timeperiodsec,
                              MAX_SUBBASIN_NAME);
}

NATIVE(getBoundaryOutflow)
(JNIEnv* environment, jclass, jstring subbasinname, jstring boundaryname, jdoubleArray holder)
{
  // Without a grain index the pack is empty, and the entry point takes just two names and the
  // result.
  getboundary(environment, "getBoundaryOutflow", GETBOUNDARYOUTFLOW, subbasinname, boundaryname, holder);
}

NATIVE(getBoundaryStage)
(JNIEnv* environment, jclass, jstring subbasinname, jstring boundaryname, jdoubleArray holder)
{
  getboundary(environment, "getBoundaryStage", GETBOUNDARYSTAGE, subbasinname, boundaryname, holder);
}

NATIVE(getBoundaryTotalLoad)
(JNIEnv* environment, jclass, jstring subbasinname, jstring boundaryname, jdoubleArray holder)
{
  getboundary(environment, "getBoundaryTotalLoad", GETBOUNDARYTOTALLOAD, subbasinname, boundaryname, holder);
}

NATIVE(getBoundaryTotalConcentration)
(JNIEnv* environment, jclass, jstring subbasinname, jstring boundaryname, jdoubleArray holder)
{
  getboundary(environment, "getBoundaryTotalConcentration", GETBOUNDARYTOTALCONCENTRATION, subbasinname,
              boundaryname, holder);
}

NATIVE(getBoundaryLoad)
(JNIEnv* environment, jclass, jstring subbasinname, jstring boundaryname, jdoubleArray holder,
 jint grainindex)
{
  // The grain index goes on unchanged, so the host must count grain classes the way the entry
  // point does.
  getboundary(environment, "getBoundaryLoad", GETBOUNDARYTOTALLOADGRAIN, subbasinname, boundaryname, holder,
              grainindex);
}

NATIVE(getBoundaryConcentration)
(JNIEnv* environment, jclass, jstring subbasinname, jstring boundaryname, jdoubleArray holder,
 jint grainindex)
{
  getboundary(environment, "getBoundaryConcentration", GETBOUNDARYTOTALCONCENTRATIONGRAIN, subbasinname,
              boundaryname, holder, grainindex);
}

NATIVE(getSubbasinCellWetArea)
(JNIEnv* environment, jclass, jstring subbasinname, jdoubleArray cellareawet, jint numcells)
{
  // The host allocates the array and states its size; values beyond numcells aren't asked for.
  getvalues(environment, "getSubbasinCellWetArea", GETSUBBASINCELLAREAWET, subbasinname, cellareawet,
            numcells);
}

NATIVE(getSubbasinCellVolume)
(JNIEnv* environment, jclass, jstring subbasinname, jdoubleArray cellvolume, jint numcells)
{
  getvalues(environment, "getSubbasinCellVolume", GETSUBBASINCELLVOLUME, subbasinname, cellvolume, numcells);
}

NATIVE(getSubbasinCellWaterSurface)
(JNIEnv* environment, jclass, jstring subbasinname, jdoubleArray cellwaterlevel, jint numcells)
{
  getvalues(environment, "getSubbasinCellWaterSurface", GETSUBBASINCELLWATERLEVEL, subbasinname,
            cellwaterlevel, numcells);
}

NATIVE(getSubbasinCellVelocity)
(JNIEnv* environment, jclass, jstring subbasinname, jdoubleArray cellvelocity, jint numcells)
{
  getvalues(environment, "getSubbasinCellVelocity", GETSUBBASINCELLVELOCITY, subbasinname, cellvelocity,
            numcells);
}

NATIVE(getSubbasinFaceVelocity)
(JNIEnv* environment, jclass, jstring subbasinname, jdoubleArray facevelocity, jint numfaces)
{
  // The same helper serves faces, since it deals in a plain count; here that must be the number of
  // faces, not of cells.
  getvalues(environment, "getSubbasinFaceVelocity", GETSUBBASINFACEVELOCITY, subbasinname, facevelocity,
            numfaces);
}

NATIVE(getSubbasinCellTotalConcentration)
(JNIEnv* environment, jclass, jstring subbasinname, jdoubleArray cellconcentration, jint numcells)
{
  getvalues(environment, "getSubbasinCellTotalConcentration", GETSUBBASINCELLTOTALCONCENTRATION, subbasinname,
            cellconcentration, numcells);
}

NATIVE(getSubbasinCellConcentration)
(JNIEnv* environment, jclass, jstring subbasinname, jdoubleArray cellconcentration, jint numcells,
 jint grainindex)
{
  // The grain index comes after the count, as the entry point has it. Both are ints, so a swap
  // would compile.
  getvalues(environment, "getSubbasinCellConcentration", GETSUBBASINCELLTOTALCONCENTRATIONGRAIN, subbasinname,
            cellconcentration, numcells, grainindex);
}

NATIVE(getSubbasinCellTotalBedChange)
(JNIEnv* environment, jclass, jstring subbasinname, jdoubleArray cellbedchange, jint numcells)
{
  // The change over the grain classes together; the native below asks for one class.
  getvalues(environment, "getSubbasinCellTotalBedChange", GETSUBBASINCELLBEDCHANGE, subbasinname,
            cellbedchange, numcells);
}

NATIVE(getSubbasinCellBedChange)
(JNIEnv* environment, jclass, jstring subbasinname, jdoubleArray cellbedchange, jint numcells,
 jint grainindex)
{
  getvalues(environment, "getSubbasinCellBedChange", GETSUBBASINCELLBEDCHANGEGRAIN, subbasinname,
            cellbedchange, numcells, grainindex);
}

NATIVE(getSubbasinCellActiveFraction)
(JNIEnv* environment, jclass, jstring subbasinname, jdoubleArray cellfraction, jint numcells, jint grainindex)
{
  // Asks for one grain class, so a host that wants them all calls it once per class with its own
  // array or a reused one.
  getvalues(environment, "getSubbasinCellActiveFraction", GETSUBBASINCELLACTIVEFRACTION, subbasinname,
            cellfraction, numcells, grainindex);
}

// Takes no name, so it can't be used to release a single subbasin.
NATIVE(releaseSubbasins)(JNIEnv*, jclass) { DEALLOCATESUBBASINS(); }
