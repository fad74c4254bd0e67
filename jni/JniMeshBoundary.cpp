/*
 * Copies a boundary's face indices and fractions out of the host's object; the number of indices
 * sets how many fractions must be there.
 */
#include "jni/JniMeshBoundary.h"

#include "jni/JavaObject.h"

bool getMeshBoundaryFromJObject(JNIEnv* environment, jobject object, MeshBoundary* boundary)
{
  JavaObject host(environment, object, "mesh boundary ");
  boundary->faceIndex = host.integers("_faceIndex");
  boundary->numFaces = jint(boundary->faceIndex.size());
  boundary->faceFraction = host.reals("_faceFraction", boundary->numFaces);
  return host.sound();
}

void clearBoundary(MeshBoundary* boundary) { *boundary = {}; }
