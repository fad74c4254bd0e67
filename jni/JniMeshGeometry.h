// A subbasin's mesh as the host's object holds it.
#pragma once

#include <jni.h>

#include <vector>

struct MeshGeometry {
  jint numCells = 0;
  jint numberInternalCells = 0;
  jint numFaces = 0;
  jint numNodes = 0;
  jint numCellFaces = 0;
  jint numNodeCells = 0;
  jint maxNumberNodesPerCell = 0;
  std::vector<double> cellCoordinates;
  std::vector<double> cellBathAreas;
  std::vector<jint> cellFaceOrientationInfo;
  std::vector<jint> cellFaceOrientationValues;
  std::vector<jint> cellNodeIndices;
  std::vector<jint> nodeCellInfo;
  std::vector<jint> nodeCellValues;
  std::vector<double> nodeCoordinates;
  std::vector<jint> nodeFaceOrientationInfo;
  std::vector<jint> nodeFaceOrientationValues;
  std::vector<jint> faceNodeIndices;
  std::vector<double> faceNormalVector;
  std::vector<double> faceVectorLength;
};

// False, after a message, when a field is missing or an array too short.
bool getMeshGeometryFromJObject(JNIEnv* environment, jobject object, MeshGeometry* mesh);
void clearGeometry(MeshGeometry* mesh);
