package qiv.surface;

/** The faces of one boundary, counted from 0. Its flow is shared by conveyance, whatever the fractions. */
public class MeshBoundary {
  public int[] _faceIndex;
  public double[] _faceFraction;
}
