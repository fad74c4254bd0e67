package test;

import java.lang.reflect.Method;
import java.lang.reflect.Modifier;
import java.util.Arrays;
import java.util.function.DoubleBinaryOperator;
import qiv.surface.MeshBathymetry;
import qiv.surface.MeshBoundary;
import qiv.surface.Native2DSolver;
import qiv.surface.RectangularMesh;

/** Drives the natives as a host does. The first failure ends the process. */
public final class NativeTest {
  private static final String NAME = "A creek with a name as long as a"; // 32 characters

  private final RectangularMesh mesh = new RectangularMesh(2, 1, 100);
  private final MeshBoundary east = mesh.boundary(RectangularMesh.Side.EAST);
  private final int cells = mesh.cells();

  public static void main(String[] arguments) throws ReflectiveOperationException {
    everyNativeSurvivesEmptyArguments();
    tablesFollowTheGround();
    evenSlopesBecomeTerraces();
    NativeTest test = new NativeTest();
    test.closedBasinKeepsItsWater();
    test.equalInflowLeavesTheWaterAtRest();
    test.unitsAndPeriodsChangeNothing();
    test.hostArraysStayAsTheyWere();
    test.unsoundArgumentsAreRefused();
    Native2DSolver.releaseSubbasins();
    System.out.println("All host tests passed");
  }

  /** Each of them is there, and survives null and 0. */
  private static void everyNativeSurvivesEmptyArguments() throws ReflectiveOperationException {
    for (Method method : Native2DSolver.class.getDeclaredMethods()) {
      if (!Modifier.isNative(method.getModifiers())) continue;
      Object[] nothing =
          Arrays.stream(method.getParameterTypes())
              .map(type -> type == int.class ? (Object) 0 : type == double.class ? (Object) 0.0 : null)
              .toArray();
      method.invoke(null, nothing);
    }
  }

  /** A cell of 50 ft on a plane of 5 %, which falls east to 0 ft, and its southern face. */
  private static void tablesFollowTheGround() {
    MeshBathymetry tables = new RectangularMesh(1, 1, 50).bathymetry((x, y) -> 0.05 * (50 - x), 0.04, 10);
    near("lowest ground", tables._cellVolumeElevationValues[0][0], 0, 0);
    for (int r = 0; r < tables._cellVolumeElevationInfo[0][1]; ++r) {
      double[] cell = tables._cellVolumeElevationValues[r], face = tables._faceAreaElevationValues[r];
      double depth = cell[0], length = Math.min(depth / 0.05, 50); // of the water, at the foot and uphill
      double section = length * (depth - 0.05 * length / 2);
      near("volume up to " + depth, cell[1], 50 * section, 1e-9);
      near("flow area up to " + depth, face[1], section, 1e-9);
      near("wetted perimeter up to " + depth, face[2], length, 1e-9);
    }
  }

  /** A slope fills the first of four cells, a bank crosses the second, and a creek parts the others. */
  private static void evenSlopesBecomeTerraces() {
    RectangularMesh four = new RectangularMesh(4, 1, 50);
    DoubleBinaryOperator terrain =
        (x, y) -> 0.05 * Math.abs(x - 150) + 3 * Math.min(Math.max(8 - x / 10, 0), 1);
    MeshBathymetry tables = four.bathymetry(terrain, 0.04, 10, true);
    double[] bottoms = {9.25, 2.5, 0, 0}, easternFaces = {9.25, 2.5, 0, 2.5};
    for (int c = 0; c < 4; ++c) {
      int face = four.geometry._cellFaceOrientationValues[4 * c + 1][0];
      int cellRow = tables._cellVolumeElevationInfo[c][0], faceRow = tables._faceAreaElevationInfo[face][0];
      near("bottom of cell " + c, tables._cellVolumeElevationValues[cellRow][0], bottoms[c], 1e-12);
      near("its eastern face", tables._faceAreaElevationValues[faceRow][0], easternFaces[c], 1e-12);
    }
  }

  /** A flat bed at 0 ft, and perhaps an outlet. */
  private void setUp(MeshBoundary outlet) {
    MeshBathymetry flat = new MeshBathymetry();
    flat._cellVolumeElevationInfo = new int[cells][];
    for (int c = 0; c < cells; ++c) flat._cellVolumeElevationInfo[c] = new int[] {0, c < 2 ? 2 : 1};
    flat._cellVolumeElevationValues = new double[][] {{0, 0}, {10, 100000}};
    flat._faceAreaElevationInfo = new int[mesh.faces()][];
    Arrays.fill(flat._faceAreaElevationInfo, new int[] {0, 2});
    flat._faceAreaElevationValues = new double[][] {{0, 0, 100, 0.05}, {10, 1000, 100, 0.05}};

    Native2DSolver.setupBasinFlow(2, new String[] {"Another", NAME + " creek can have"});
    Native2DSolver.initializeSubbasinGeometry(NAME, mesh.geometry);
    Native2DSolver.initializeSubbasinBathymetry(NAME, flat);
    if (outlet != null) Native2DSolver.setBoundaryNormalDepth(NAME, "Out", outlet, 0.001);
    Native2DSolver.setSubbasinNumberThreads(NAME, 1);
    Native2DSolver.setSubbasinImplicitFactor(NAME, 1);
    Native2DSolver.setSubbasinControlParameters(NAME, -1, 60, 1e-5, 1e-5, 40);
    Native2DSolver.initializeSubbasinFlow(NAME);
    Native2DSolver.initializeSubbasinFlowState(NAME);
  }

  private void solve(double hour, double seconds, double... inflow) {
    Native2DSolver.subbasinSolvePeriodFlow(NAME, hour, seconds, Arrays.copyOf(inflow, cells), cells);
  }

  private double[] volumes() {
    double[] volume = new double[cells];
    Native2DSolver.getSubbasinCellVolume(NAME, volume, cells);
    return volume;
  }

  private void closedBasinKeepsItsWater() {
    setUp(null);
    solve(0, 3600, 2, 0);
    near("stored after the inflow", Arrays.stream(volumes()).sum(), 7200, 1e-6);
    solve(1, 3600);
    double[] volume = volumes();
    double[] level = new double[cells];
    Arrays.fill(level, -7);
    Native2DSolver.getSubbasinCellWaterSurface(NAME, level, cells);
    for (int c = 0; c < cells; ++c) {
      near("volume of cell " + c, volume[c], c < 2 ? 3600 : 0, 18);
      near("level of cell " + c, level[c], c < 2 ? 0.36 : -7, 0.002);
    }
  }

  private void equalInflowLeavesTheWaterAtRest() {
    setUp(null);
    solve(0, 3600, 1, 1);
    double[] velocity = new double[mesh.faces()];
    Arrays.fill(velocity, -7);
    Native2DSolver.getSubbasinFaceVelocity(NAME, velocity, velocity.length);
    // Levels that differ by rounding, 1e-15 ft over 100 ft, drive 5e-8 ft/s by Manning's formula.
    check("nothing moves", Arrays.stream(velocity).allMatch(v -> Math.abs(v) < 1e-7));
    near("volume", volumes()[1], 3600, 1e-6);
  }

  private void unitsAndPeriodsChangeNothing() {
    double[][] volume = new double[3][];
    for (int run = 0; run < 3; ++run) {
      Native2DSolver.setUnitSystem(run == 1 ? 1 : 0);
      setUp(east);
      solve(0, run == 2 ? 1800 : 3600, 2, 0);
      if (run == 2) solve(0.5, 1800, 2, 0);
      volume[run] = volumes();
      double[] outflow = {-1};
      Native2DSolver.getBoundaryOutflow(NAME, "Out", outflow);
      check("water leaves", outflow[0] > 0);
    }
    check("units change nothing", Arrays.equals(volume[0], volume[1]));
    for (int c = 0; c < 2; ++c) near("volume in two periods", volume[2][c], volume[0][c], 1e-6);
  }

  private void hostArraysStayAsTheyWere() {
    RectangularMesh fresh = new RectangularMesh(2, 1, 100);
    setUp(east);
    int[] faces = fresh.boundary(RectangularMesh.Side.EAST)._faceIndex;
    int[][] cellFaces = fresh.geometry._cellFaceOrientationValues;
    int[][] cellNodes = fresh.geometry._cellNodeIndices;
    check("faces of the boundary", Arrays.equals(east._faceIndex, faces));
    check("faces of the cells", Arrays.deepEquals(mesh.geometry._cellFaceOrientationValues, cellFaces));
    check("nodes of the cells", Arrays.deepEquals(mesh.geometry._cellNodeIndices, cellNodes));
  }

  private void unsoundArgumentsAreRefused() {
    setUp(null);
    solve(0, 600, 1, 1);
    double[] one = {-7, -7};
    Native2DSolver.getSubbasinCellVolume(NAME, one, 1);
    near("the only value asked for", one[0], 600, 1e-6);
    near("the next one", one[1], -7, 0);
    Native2DSolver.getSubbasinCellVolume(NAME, one, 3);
    Native2DSolver.getSubbasinCellVolume(NAME, one, -1);
    Native2DSolver.getSubbasinCellVolume(null, one, 2);
    near("refused calls write nothing", one[1], -7, 0);

    int[][] rows = mesh.geometry._cellNodeIndices;
    mesh.geometry._cellNodeIndices = new int[][] {{0, 1}};
    Native2DSolver.initializeSubbasinGeometry(NAME, mesh.geometry);
    mesh.geometry._cellNodeIndices = rows;
    near("a refused mesh leaves the old one", volumes()[0], 600, 1e-6);

    double[] none = {0};
    Native2DSolver.getSubbasinCellVolume("Another", none, 1);
    near("a subbasin without flow", none[0], -Double.MAX_VALUE, 0);
  }

  private static void near(String what, double value, double expected, double tolerance) {
    if (!(Math.abs(value - expected) <= tolerance)) fail(what + ": " + value + " instead of " + expected);
  }

  private static void check(String what, boolean holds) {
    if (!holds) fail(what);
  }

  private static void fail(String message) {
    System.err.println("FAILED: " + message);
    System.exit(1);
  }
}
