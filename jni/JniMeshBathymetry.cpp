/*
 * Flattens four arrays of rows from the host's object into a MeshBathymetry and derives the counts
 * from the flattened lengths. A failed read leaves an empty vector or a partly filled one, so the
 * tables are usable only when the result is true.
 */
#include "jni/JniMeshBathymetry.h"

#include "jni/JavaObject.h"

bool getMeshBathymetryFromJObject(JNIEnv* environment, jobject object, MeshBathymetry* tables)
{
  JavaObject host(environment, object, "mesh bathymetry ");
  tables->cellVolumeElevationInfo = host.integerrows("_cellVolumeElevationInfo", 2);
  tables->numCells = jint(tables->cellVolumeElevationInfo.size() / 2);
  tables->cellVolumeElevationValues = host.realrows("_cellVolumeElevationValues", 2);
  tables->numCellBathy = jint(tables->cellVolumeElevationValues.size() / 2);
  tables->faceAreaElevationInfo = host.integerrows("_faceAreaElevationInfo", 2);
  tables->numFaces = jint(tables->faceAreaElevationInfo.size() / 2);
  tables->faceAreaElevationValues = host.realrows("_faceAreaElevationValues", 4);
  // Rows of 4 values: 12 values make 3 rows.
  tables->numFaceBathy = jint(tables->faceAreaElevationValues.size() / 4);
  return host.sound();
}

void clearBathymetry(MeshBathymetry* tables) { *tables = {}; }
