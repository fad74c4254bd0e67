// Reads the fields of a host's object.
#pragma once

#include <jni.h>

#include <string>
#include <string_view>
#include <vector>

// Copies arrays out of one object. After the first fault, which is reported, nothing more is read.
class JavaObject {
public:
  // What is the object's name in messages.
  JavaObject(JNIEnv* environment, jobject object, std::string_view what);
  JavaObject(const JavaObject&) = delete;
  ~JavaObject();

  bool sound() const { return good; }
  int number(const char* name);
  // Array of numbers; with a count, so many are read.
  std::vector<jint> integers(const char* name, int count = all);
  std::vector<double> reals(const char* name, int count = all);
  // Array of rows, row after row in one block; of each row the first entries are read.
  std::vector<jint> integerrows(const char* name, int width, int count = all);
  std::vector<double> realrows(const char* name, int width, int count = all);

private:
  static constexpr int all = -1;

  template <class T>
  std::vector<T> values(const char* name, int count);
  template <class T>
  std::vector<T> rows(const char* name, int width, int count);
  template <class Array>
  Array field(const char* name, const char* signature, int& count);
  jfieldID identifier(const char* name, const char* signature);
  void fault(std::string_view name, std::string_view reason);

  JNIEnv* environment;
  jobject object;
  jclass type = nullptr;
  std::string what;
  bool good = true;
};
