package qiv.surface;

/**
 * The mesh of one subbasin. Cells, faces and nodes count from 0; boundary cells follow the internal ones. An
 * info row holds where an item's list begins and how long it is. All lists run counter-clockwise. Feet.
 */
public class MeshGeometry {
  public int _numberInternalCells;
  public int _maxNumberNodesPerCell;
  public double[][] _cellCoordinates; // a point of each cell, such as its centre
  public double[] _cellBathAreas; // plan area
  public int[][] _cellFaceOrientationInfo;
  public int[][] _cellFaceOrientationValues; // face, and 1 where its normal leaves the cell, else -1
  public int[][] _cellNodeIndices; // filled up with -1
  public double[][] _nodeCoordinates;
  public int[][] _nodeCellInfo;
  public int[] _nodeCellValues;
  public int[][] _nodeFaceOrientationInfo;
  public int[][] _nodeFaceOrientationValues; // face, and 1 where it ends at the node, else -1
  public double[][] _faceNormalVector;
  public double[] _faceVectorLength;
  public int[][] _faceNodeIndices; // tail, head: the cell that the normal leaves lies on the left
}
