// The faces of one boundary as the host's object holds them.
#pragma once

#include <jni.h>

#include <vector>

struct MeshBoundary {
  jint numFaces = 0;
  std::vector<double> faceFraction;
  std::vector<jint> faceIndex;
};

// False, after a message, when a field is missing or an array too short.
bool getMeshBoundaryFromJObject(JNIEnv* environment, jobject object, MeshBoundary* boundary);
void clearBoundary(MeshBoundary* boundary);
