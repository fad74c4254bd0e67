// A subbasin's elevation tables as the host's object holds them.
#pragma once

#include <jni.h>

#include <vector>

struct MeshBathymetry {
  jint numCells = 0;
  jint numCellBathy = 0;
  jint numFaces = 0;
  jint numFaceBathy = 0;
  std::vector<jint> cellVolumeElevationInfo;
  std::vector<double> cellVolumeElevationValues;
  std::vector<jint> faceAreaElevationInfo;
  std::vector<double> faceAreaElevationValues;
};

// False, after a message, when a field is missing or an array too short.
bool getMeshBathymetryFromJObject(JNIEnv* environment, jobject object, MeshBathymetry* tables);
void clearBathymetry(MeshBathymetry* tables);
