package qiv.surface;

/** What lies below the mesh: tables by rising elevation. Feet; Manning's n as usual. */
public class MeshBathymetry {
  public int[][] _cellVolumeElevationInfo; // first row and number of rows
  public double[][] _cellVolumeElevationValues; // elevation, stored volume
  public int[][] _faceAreaElevationInfo;
  public double[][] _faceAreaElevationValues; // elevation, flow area, wetted perimeter, Manning's n
}
