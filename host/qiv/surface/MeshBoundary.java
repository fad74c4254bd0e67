package qiv.surface;

/** The faces of one boundary, counted from 0, and the share of each. */
public class MeshBoundary {
  public int[] _faceIndex;
  public double[] _faceFraction;
}
