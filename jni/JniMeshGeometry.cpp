/*
 * Copies a mesh out of the host's object into flat vectors. The order of the reads matters: the
 * first array of a kind fixes a count, such as numCells from _cellBathAreas or numNodes from
 * _nodeCoordinates, and later arrays must hold at least that many rows. One array that falls short
 * fails the whole read.
 */
#include "jni/JniMeshGeometry.h"

#include "jni/JavaObject.h"

bool getMeshGeometryFromJObject(JNIEnv* environment, jobject object, MeshGeometry* mesh)
{
  JavaObject host(environment, object, "mesh geometry ");
  mesh->cellBathAreas = host.reals("_cellBathAreas");
  mesh->numCells = jint(mesh->cellBathAreas.size());
  mesh->numberInternalCells = host.number("_numberInternalCells");
  mesh->maxNumberNodesPerCell = host.number("_maxNumberNodesPerCell");
  mesh->cellCoordinates = host.realrows("_cellCoordinates", 2, mesh->numCells);
  mesh->cellFaceOrientationInfo = host.integerrows("_cellFaceOrientationInfo", 2, mesh->numCells);
  mesh->cellFaceOrientationValues = host.integerrows("_cellFaceOrientationValues", 2);
  mesh->numCellFaces = jint(mesh->cellFaceOrientationValues.size() / 2);
  // The width comes from the object itself, so it must be read first: with 4 nodes per cell, the
  // indices of cell 3 start at entry 12.
  mesh->cellNodeIndices = host.integerrows("_cellNodeIndices", mesh->maxNumberNodesPerCell, mesh->numCells);
  mesh->nodeCoordinates = host.realrows("_nodeCoordinates", 2);
  mesh->numNodes = jint(mesh->nodeCoordinates.size() / 2);
  mesh->nodeCellInfo = host.integerrows("_nodeCellInfo", 2, mesh->numNodes);
  mesh->nodeCellValues = host.integers("_nodeCellValues");
  mesh->numNodeCells = jint(mesh->nodeCellValues.size());
  mesh->nodeFaceOrientationInfo = host.integerrows("_nodeFaceOrientationInfo", 2, mesh->numNodes);
  mesh->nodeFaceOrientationValues = host.integerrows("_nodeFaceOrientationValues", 2, mesh->numCellFaces);
  mesh->faceNormalVector = host.realrows("_faceNormalVector", 2);
  mesh->numFaces = jint(mesh->faceNormalVector.size() / 2);
  mesh->faceVectorLength = host.reals("_faceVectorLength", mesh->numFaces);
  mesh->faceNodeIndices = host.integerrows("_faceNodeIndices", 2, mesh->numFaces);
  return host.sound();
}

void clearGeometry(MeshGeometry* mesh) { *mesh = {}; }
