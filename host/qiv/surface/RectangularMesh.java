package qiv.surface;

import java.util.ArrayList;
import java.util.Arrays;
import java.util.List;
import java.util.function.DoubleBinaryOperator;
import java.util.function.ToDoubleFunction;

/** A mesh of equal square cells over a terrain. Cell i + columns * j stands in column i and row j. */
public final class RectangularMesh {
  public enum Side {
    SOUTH,
    NORTH,
    WEST,
    EAST
  }

  private static final int PARTS = 8; // of a cell's side, along each of which the ground rises evenly
  private static final int ROWS = 9; // of each table

  public final int columns;
  public final int rows;
  public final double size; // of a cell, ft
  public final MeshGeometry geometry = new MeshGeometry();

  public RectangularMesh(int columns, int rows, double size) {
    this.columns = columns;
    this.rows = rows;
    this.size = size;
    buildFaces();
    buildCells();
    buildNodes();
  }

  /** With the boundary cells, one beyond each outer face. */
  public int cells() {
    return internalCells() + 2 * (columns + rows);
  }

  public int internalCells() {
    return columns * rows;
  }

  public int faces() {
    return columns * (rows + 1) + (columns + 1) * rows;
  }

  /** The outer faces on one side of the mesh, from its west or south end on. */
  public MeshBoundary boundary(Side side) {
    boolean vertical = side == Side.WEST || side == Side.EAST;
    MeshBoundary boundary = new MeshBoundary();
    boundary._faceIndex = new int[vertical ? rows : columns];
    boundary._faceFraction = new double[boundary._faceIndex.length];
    Arrays.fill(boundary._faceFraction, 1.0 / boundary._faceIndex.length);
    for (int k = 0; k < boundary._faceIndex.length; ++k)
      boundary._faceIndex[k] =
          switch (side) {
            case SOUTH -> faceSouthOf(k, 0);
            case NORTH -> faceSouthOf(k, rows);
            case WEST -> faceWestOf(0, k);
            case EAST -> faceWestOf(columns, k);
          };
    return boundary;
  }

  /**
   * What the terrain stores in each cell and lets through each face, up to a height above it. It answers
   * the ground's elevation x ft east and y ft north of the mesh's south-west corner.
   */
  public MeshBathymetry bathymetry(DoubleBinaryOperator terrain, double manning, double height) {
    return bathymetry(terrain, manning, height, false);
  }

  /**
   * With terraces, cells on even slopes are level, and the faces around them begin no lower. Runoff then
   * erodes them by its shear, and no longer by the formula for rain.
   */
  public MeshBathymetry bathymetry(
      DoubleBinaryOperator terrain, double manning, double height, boolean terraces) {
    MeshBathymetry tables = new MeshBathymetry();
    List<double[]> tableRows = new ArrayList<>();
    double part = size / PARTS;
    DoubleBinaryOperator[] faceTerrain = new DoubleBinaryOperator[faces()];
    tables._cellVolumeElevationInfo = new int[cells()][2]; // boundary cells have no rows
    for (int c = 0; c < internalCells(); ++c) {
      DoubleBinaryOperator cellTerrain = terraces ? terrace(terrain, c) : terrain;
      for (int k = 4 * c; k < 4 * c + 4; ++k) {
        int face = geometry._cellFaceOrientationValues[k][0];
        faceTerrain[face] = higher(faceTerrain[face], cellTerrain);
      }
      tables._cellVolumeElevationInfo[c] = new int[] {tableRows.size(), ROWS};
      List<Ramp> ground = new ArrayList<>(); // along both diagonals of each small square
      for (int i = 0; i < PARTS; ++i)
        for (int j = 0; j < PARTS; ++j) {
          double west = size * (c % columns) + part * i, south = size * (c / columns) + part * j;
          ground.add(ramp(cellTerrain, west, south, west + part, south + part));
          ground.add(ramp(cellTerrain, west, south + part, west + part, south));
        }
      for (double level : levels(ground, height))
        tableRows.add(new double[] {level, size * size * mean(ground, ramp -> ramp.depth(level))});
    }
    tables._cellVolumeElevationValues = tableRows.toArray(new double[0][]);

    tableRows.clear();
    tables._faceAreaElevationInfo = new int[faces()][];
    for (int f = 0; f < faces(); ++f) {
      tables._faceAreaElevationInfo[f] = new int[] {tableRows.size(), ROWS};
      double[] tail = geometry._nodeCoordinates[geometry._faceNodeIndices[f][0]];
      double[] normal = geometry._faceNormalVector[f];
      double east = -normal[1] * part, north = normal[0] * part;
      List<Ramp> ground = new ArrayList<>();
      for (int i = 0; i < PARTS; ++i) {
        double x = tail[0] + i * east, y = tail[1] + i * north;
        ground.add(ramp(faceTerrain[f], x, y, x + east, y + north));
      }
      for (double level : levels(ground, height)) {
        double area = size * mean(ground, ramp -> ramp.depth(level));
        double perimeter = size * mean(ground, ramp -> ramp.wetShare(level));
        tableRows.add(new double[] {level, area, perimeter, manning});
      }
    }
    tables._faceAreaElevationValues = tableRows.toArray(new double[0][]);
    return tables;
  }

  /**
   * The cell's mean height, if the terrain strays from a plane by at most a tenth of its fall there, and goes
   * on falling beyond it. In a valley, a terrace would dam the creek at its foot.
   */
  private DoubleBinaryOperator terrace(DoubleBinaryOperator terrain, int c) {
    double[] middle = geometry._cellCoordinates[c];
    double half = size / 2;
    DoubleBinaryOperator ground = // from side to side of the cell, x and y go from -1 to 1
        (x, y) -> terrain.applyAsDouble(middle[0] + half * x, middle[1] + half * y);
    double west = ground.applyAsDouble(-1, 0), east = ground.applyAsDouble(1, 0);
    double south = ground.applyAsDouble(0, -1), north = ground.applyAsDouble(0, 1);
    double mean = (west + east + south + north) / 4;
    double eastward = (east - west) / 2, northward = (north - south) / 2; // rise from the middle
    double rise = Math.abs(eastward) + Math.abs(northward); // to the highest corner
    if (rise == 0) return terrain;

    for (int i = 0; i <= PARTS; ++i)
      for (int j = 0; j <= PARTS; ++j) {
        double x = 2.0 * i / PARTS - 1, y = 2.0 * j / PARTS - 1;
        double stray = ground.applyAsDouble(x, y) - (mean + x * eastward + y * northward);
        if (!(Math.abs(stray) <= 0.2 * rise)) return terrain;
      }

    double step = size / Math.max(Math.abs(eastward), Math.abs(northward)); // to the next cell downhill
    double x = within(middle[0] - step * eastward, columns * size);
    double y = within(middle[1] - step * northward, rows * size);
    return terrain.applyAsDouble(x, y) <= mean - 0.8 * rise ? (anyX, anyY) -> mean : terrain;
  }

  private static double within(double position, double length) {
    return Math.max(0, Math.min(position, length));
  }

  private static DoubleBinaryOperator higher(DoubleBinaryOperator first, DoubleBinaryOperator second) {
    return first == null ? second : (x, y) -> Math.max(first.applyAsDouble(x, y), second.applyAsDouble(x, y));
  }

  /** Ground that rises evenly from one point to another. */
  private record Ramp(double low, double high) {
    double wetShare(double level) {
      return level >= high ? 1 : level <= low ? 0 : (level - low) / (high - low);
    }

    /** The mean, with 0 where it is dry. */
    double depth(double level) {
      return wetShare(level) * (level - (low + Math.min(level, high)) / 2);
    }
  }

  private static Ramp ramp(DoubleBinaryOperator terrain, double x1, double y1, double x2, double y2) {
    double first = terrain.applyAsDouble(x1, y1), second = terrain.applyAsDouble(x2, y2);
    return new Ramp(Math.min(first, second), Math.max(first, second));
  }

  private static double mean(List<Ramp> ground, ToDoubleFunction<Ramp> value) {
    return ground.stream().mapToDouble(value).average().orElseThrow();
  }

  /** From the lowest to the highest ground, closest at the bottom, and a last one above all. */
  private static double[] levels(List<Ramp> ground, double height) {
    double low = ground.stream().mapToDouble(Ramp::low).min().orElseThrow();
    double high = ground.stream().mapToDouble(Ramp::high).max().orElseThrow();
    double rise = Math.max(high - low, 0.1); // also where it is level
    double[] levels = new double[ROWS];
    for (int r = 0; r < ROWS - 1; ++r) levels[r] = low + rise * Math.pow(r / (ROWS - 2.0), 2);
    levels[ROWS - 1] = levels[ROWS - 2] + height;
    return levels;
  }

  /** One step outside the mesh stands the boundary cell. */
  private int cell(int column, int row) {
    int outer = internalCells();
    if (row < 0) return outer + column;
    if (row == rows) return outer + columns + column;
    if (column < 0) return outer + 2 * columns + row;
    if (column == columns) return outer + 2 * columns + rows + row;
    return column + columns * row;
  }

  private int node(int column, int row) {
    return column + (columns + 1) * row;
  }

  /** Of a cell, which may lie beyond the mesh. */
  private int faceSouthOf(int column, int row) {
    return column + columns * row;
  }

  private int faceWestOf(int column, int row) {
    return columns * (rows + 1) + column + (columns + 1) * row;
  }

  /** Normals point north or east, but out of the mesh at its edge. */
  private void buildFaces() {
    geometry._faceNormalVector = new double[faces()][];
    geometry._faceNodeIndices = new int[faces()][];
    geometry._faceVectorLength = new double[faces()];
    Arrays.fill(geometry._faceVectorLength, size);
    for (int j = 0; j <= rows; ++j)
      for (int i = 0; i < columns; ++i)
        setFace(faceSouthOf(i, j), 0, j == 0 ? -1 : 1, node(i, j), node(i + 1, j));
    for (int j = 0; j < rows; ++j)
      for (int i = 0; i <= columns; ++i)
        setFace(faceWestOf(i, j), i == 0 ? -1 : 1, 0, node(i, j + 1), node(i, j));
  }

  /** The nodes as they follow each other along a normal to the south or west. */
  private void setFace(int face, double x, double y, int first, int second) {
    boolean forward = x + y < 0;
    geometry._faceNormalVector[face] = new double[] {x, y};
    geometry._faceNodeIndices[face] = forward ? new int[] {first, second} : new int[] {second, first};
  }

  private void buildCells() {
    geometry._numberInternalCells = internalCells();
    geometry._maxNumberNodesPerCell = 4;
    geometry._cellCoordinates = new double[cells()][];
    geometry._cellBathAreas = new double[cells()];
    geometry._cellFaceOrientationInfo = new int[cells()][];
    geometry._cellFaceOrientationValues = new int[2 * faces()][];
    geometry._cellNodeIndices = new int[cells()][];
    for (int j = 0; j < rows; ++j)
      for (int i = 0; i < columns; ++i) {
        int c = cell(i, j);
        geometry._cellCoordinates[c] = new double[] {size * (i + 0.5), size * (j + 0.5)};
        geometry._cellBathAreas[c] = size * size;
        geometry._cellNodeIndices[c] =
            new int[] {node(i, j), node(i + 1, j), node(i + 1, j + 1), node(i, j + 1)};
        geometry._cellFaceOrientationInfo[c] = new int[] {4 * c, 4};
        int[][] sides = {
          {faceSouthOf(i, j), j == 0 ? 1 : -1},
          {faceWestOf(i + 1, j), 1},
          {faceSouthOf(i, j + 1), 1},
          {faceWestOf(i, j), i == 0 ? 1 : -1}
        };
        System.arraycopy(sides, 0, geometry._cellFaceOrientationValues, 4 * c, 4);
      }
    for (int i = 0; i < columns; ++i) {
      setBoundaryCell(cell(i, -1), faceSouthOf(i, 0));
      setBoundaryCell(cell(i, rows), faceSouthOf(i, rows));
    }
    for (int j = 0; j < rows; ++j) {
      setBoundaryCell(cell(-1, j), faceWestOf(0, j));
      setBoundaryCell(cell(columns, j), faceWestOf(columns, j));
    }
  }

  /** It is no more than the outer side of its face. */
  private void setBoundaryCell(int c, int face) {
    int[] nodes = geometry._faceNodeIndices[face];
    int position = 3 * internalCells() + c;
    geometry._cellNodeIndices[c] = new int[] {nodes[1], nodes[0], -1, -1};
    geometry._cellFaceOrientationInfo[c] = new int[] {position, 1};
    geometry._cellFaceOrientationValues[position] = new int[] {face, -1};
    geometry._cellCoordinates[c] =
        new double[] {
          0.5 * size * (nodes[0] % (columns + 1) + nodes[1] % (columns + 1)),
          0.5 * size * (nodes[0] / (columns + 1) + nodes[1] / (columns + 1))
        };
  }

  private void buildNodes() {
    List<Integer> cellList = new ArrayList<>();
    List<int[]> faceList = new ArrayList<>();
    int nodes = (columns + 1) * (rows + 1);
    geometry._nodeCoordinates = new double[nodes][];
    geometry._nodeCellInfo = new int[nodes][];
    geometry._nodeFaceOrientationInfo = new int[nodes][];
    for (int n = 0; n < nodes; ++n) {
      int i = n % (columns + 1), j = n / (columns + 1);
      int firstCell = cellList.size(), firstFace = faceList.size();
      // Face k lies between cells k and k + 1.
      int[][] cells = {{i, j - 1}, {i, j}, {i - 1, j}, {i - 1, j - 1}};
      int[] faces = {
        i < columns ? faceSouthOf(i, j) : -1,
        j < rows ? faceWestOf(i, j) : -1,
        i > 0 ? faceSouthOf(i - 1, j) : -1,
        j > 0 ? faceWestOf(i, j - 1) : -1
      };
      int start = 0; // at the edge of the mesh, behind the outside
      for (int k = 0; k < 4; ++k) if (faces[k] >= 0 && faces[(k + 3) % 4] < 0) start = k;
      for (int k = start; k < start + 4 && faces[k % 4] >= 0; ++k) {
        int face = faces[k % 4], next = (k + 1) % 4;
        cellList.add(cell(cells[k % 4][0], cells[k % 4][1]));
        faceList.add(new int[] {face, geometry._faceNodeIndices[face][0] == n ? -1 : 1});
        if (faces[next] < 0) cellList.add(cell(cells[next][0], cells[next][1]));
      }
      geometry._nodeCoordinates[n] = new double[] {size * i, size * j};
      geometry._nodeCellInfo[n] = new int[] {firstCell, cellList.size() - firstCell};
      geometry._nodeFaceOrientationInfo[n] = new int[] {firstFace, faceList.size() - firstFace};
    }
    geometry._nodeCellValues = cellList.stream().mapToInt(Integer::intValue).toArray();
    geometry._nodeFaceOrientationValues = faceList.toArray(new int[0][]);
  }
}
