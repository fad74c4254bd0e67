/*
 * Copies int and array fields of a Java object into C++ values through JNI. A read looks the field
 * up with identifier, fetches the array with field, which settles the count, and copies the
 * elements with copyregion, so the results outlive the Java references. The reads share the flag
 * good: fault clears it and prints just the first reason, after which lookups yield null and later
 * reads return zero or an empty vector. Callers can thus read many fields in a row and ask sound
 * once at the end.
 */
#include "jni/JavaObject.h"

#include "Common/src/Log.h"

#include <cstdint>
#include <type_traits>

namespace {

void copyregion(JNIEnv* environment, jintArray from, int count, jint* to)
{
  environment->GetIntArrayRegion(from, 0, count, to);
}

void copyregion(JNIEnv* environment, jdoubleArray from, int count, double* to)
{
  environment->GetDoubleArrayRegion(from, 0, count, to);
}

template <class T>
using arrayof = std::conditional_t<std::is_same_v<T, jint>, jintArray, jdoubleArray>;

} // namespace

JavaObject::JavaObject(JNIEnv* environment, jobject object, std::string_view what)
    : environment(environment), object(object), what(what)
{
  if (object)
    type = environment->GetObjectClass(object);
  else
    fault("object", "is null");
}

JavaObject::~JavaObject()
{
  if (type) environment->DeleteLocalRef(type);
}

void JavaObject::fault(std::string_view name, std::string_view reason)
{
  if (good) surface::printline("ERROR: Native2DSolver: ", what, name, " ", reason);
  good = false;
}

jfieldID JavaObject::identifier(const char* name, const char* signature)
{
  if (!good) return nullptr;
  const jfieldID found = environment->GetFieldID(type, name, signature);
  if (!found) {
    // A failed GetFieldID leaves a Java exception pending, under which further JNI calls are not
    // allowed and which would be thrown in the host on return.
    environment->ExceptionClear();
    fault(name, "is not declared");
  }
  return found;
}

int JavaObject::number(const char* name)
{
  const jfieldID found = identifier(name, "I");
  return found ? environment->GetIntField(object, found) : 0;
}

// The array in the field, with at least as many entries as the count asks for.
template <class Array>
Array JavaObject::field(const char* name, const char* signature, int& count)
{
  const jfieldID found = identifier(name, signature);
  if (!found) return nullptr;
  const auto array = static_cast<Array>(environment->GetObjectField(object, found));
  if (!array) {
    fault(name, "is null");
    return nullptr;
  }
  const int length = environment->GetArrayLength(array);
  // The count goes back to the caller by reference: an array of 5 entries turns -1 into 5, while a
  // request for 3 stays 3.
  if (count == all) count = length;
  if (length < count) fault(name, "is too short");
  return array;
}

template <class T>
std::vector<T> JavaObject::values(const char* name, int count)
{
  const auto array = field<arrayof<T>>(name, std::is_same_v<T, jint> ? "[I" : "[D", count);
  std::vector<T> result;
  if (good) {
    result.resize(count);
    copyregion(environment, array, count, result.data());
  }
  environment->DeleteLocalRef(array);
  return result;
}

template <class T>
std::vector<T> JavaObject::rows(const char* name, int width, int count)
{
  const auto array = field<jobjectArray>(name, std::is_same_v<T, jint> ? "[[I" : "[[D", count);
  std::vector<T> result;
  if (good) {
    // The product is taken in 64 bits: width 2 with 1,500,000,000 rows gives 3,000,000,000, which
    // an int can't hold.
    if (width >= 0 && std::int64_t(width) * count <= INT32_MAX)
      result.resize(std::size_t(width) * count);
    else
      fault(name, "is too large");
  }
  for (int r = 0; good && r < count; ++r) {
    const auto row = static_cast<arrayof<T>>(environment->GetObjectArrayElement(array, r));
    if (row && environment->GetArrayLength(row) >= width)
      copyregion(environment, row, width, result.data() + std::size_t(width) * r);
    else
      fault(name, "holds a row that is too short");
    // Dropped inside the loop, or a large mesh would pile up one local reference per row until the
    // native call returns.
    environment->DeleteLocalRef(row);
  }
  environment->DeleteLocalRef(array);
  return result;
}

std::vector<jint> JavaObject::integers(const char* name, int count) { return values<jint>(name, count); }
std::vector<double> JavaObject::reals(const char* name, int count) { return values<double>(name, count); }
std::vector<jint> JavaObject::integerrows(const char* name, int width, int count)
{
  return rows<jint>(name, width, count);
}
std::vector<double> JavaObject::realrows(const char* name, int width, int count)
{
  return rows<double>(name, width, count);
}
