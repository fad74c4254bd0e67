package example;

import java.io.IOException;
import java.io.PrintWriter;
import java.nio.file.Files;
import java.nio.file.Path;
import java.util.Arrays;
import qiv.surface.MeshBathymetry;
import qiv.surface.Native2DSolver;
import qiv.surface.RectangularMesh;

/** A rainstorm over a small valley. A creek comes in at its head, and all water leaves at its foot. */
public final class Valley {
  private static final String NAME = "Valley";
  private static final double BED_SLOPE = 0.002;
  private static final double BANK_SLOPE = 0.02;
  private static final double ACRE = 43560; // ft2
  private static final double TOLERANCE = 1e-4; // of a balance
  private static final int HOURS = 10;
  private static final int RAINY_HOURS = 3;

  private final RectangularMesh mesh = new RectangularMesh(60, 21, 50);
  private final MeshBathymetry terrain = mesh.bathymetry(Valley::ground, 0.04, 20);
  private final double area = Arrays.stream(mesh.geometry._cellBathAreas).sum();

  public static void main(String[] arguments) throws IOException {
    Path folder = Path.of(arguments[0]);
    Valley valley = new Valley();
    valley.setUp(folder.resolve("log.txt"));
    double unaccounted;
    // The solver's own lines fill standard output.
    try (PrintWriter report = new PrintWriter(Files.newBufferedWriter(folder.resolve("report.txt")))) {
      unaccounted = valley.run(report);
    }
    Native2DSolver.releaseSubbasins();
    if (!(unaccounted <= TOLERANCE)) {
      System.out.printf("The balance is off by %.4f %%.%n", 100 * unaccounted);
      System.exit(1);
    }
  }

  /** The valley runs east, 3000 ft long; its bed lies in the middle of 1050 ft. */
  private static double ground(double x, double y) {
    return BED_SLOPE * (3000 - x) + BANK_SLOPE * Math.abs(y - 525);
  }

  private void setUp(Path log) {
    Native2DSolver.setFortranLogFile(log.toString());
    Native2DSolver.setupBasinFlow(1, new String[] {NAME});
    Native2DSolver.initializeSubbasinGeometry(NAME, mesh.geometry);
    Native2DSolver.initializeSubbasinBathymetry(NAME, terrain);
    Native2DSolver.setBoundaryFlow(NAME, "Creek", mesh.boundary(RectangularMesh.Side.WEST), 0, BED_SLOPE);
    Native2DSolver.setBoundaryNormalDepth(NAME, "Foot", mesh.boundary(RectangularMesh.Side.EAST), BED_SLOPE);
    Native2DSolver.setSubbasinNumberThreads(NAME, 1); // more pay from some thousand cells on
    Native2DSolver.setSubbasinImplicitFactor(NAME, 1);
    Native2DSolver.setSubbasinControlParameters(NAME, -1, 60, 1e-5, 1e-5, 40);
    Native2DSolver.initializeSubbasinFlow(NAME);
    Native2DSolver.initializeSubbasinFlowState(NAME);
  }

  /** Answers the share of the water that is unaccounted for. */
  private double run(PrintWriter report) {
    double[] cellFlow = new double[mesh.cells()];
    double[] volume = new double[mesh.cells()];
    double[] creek = new double[1];
    double[] foot = new double[1];
    double received = 0, left = 0, stored = 0;

    report.printf(
        "A storm over a valley of %.0f acres: an inch of rain an hour, for %d hours%n%n",
        area / ACRE, RAINY_HOURS);
    report.println("       Comes in (ft3/s)        In the valley    Leaves at the foot (ft3/s)");
    report.println("Hour     Rain    Creek   Acre-feet  Deepest ft");
    for (int hour = 0; hour < HOURS; ++hour) {
      double rain = hour < RAINY_HOURS ? area / 12 / 3600 : 0; // ft3/s
      Arrays.fill(cellFlow, 0, mesh.internalCells(), rain / mesh.internalCells());
      Native2DSolver.setBoundaryValueFlow(NAME, "Creek", 10);
      Native2DSolver.subbasinSolvePeriodFlow(NAME, hour, 3600, cellFlow, cellFlow.length);

      Native2DSolver.getBoundaryOutflow(NAME, "Creek", creek);
      Native2DSolver.getBoundaryOutflow(NAME, "Foot", foot);
      Native2DSolver.getSubbasinCellVolume(NAME, volume, volume.length);
      received += 3600 * (rain - creek[0]);
      left += 3600 * foot[0];
      stored = Arrays.stream(volume).sum();
      report.printf(
          "%4d %8.1f %8.1f %11.2f %11.2f %8.1f %s%n",
          hour + 1, rain, -creek[0], stored / ACRE, deepest(), foot[0],
          "~".repeat((int) Math.round(foot[0] / 3)));
    }
    double unaccounted = Math.abs(received - left - stored) / received;
    report.printf(
        "%nIn all, %.2f acre-feet came in, %.2f left, %.2f are still there; %.4f %% is unaccounted for.%n",
        received / ACRE, left / ACRE, stored / ACRE, 100 * unaccounted);
    return unaccounted;
  }

  /** Greatest depth of water over the lowest ground of a cell. */
  private double deepest() {
    double[] level = new double[mesh.internalCells()];
    Native2DSolver.getSubbasinCellWaterSurface(NAME, level, level.length);
    double deepest = 0;
    for (int c = 0; c < level.length; ++c) {
      int lowestRow = terrain._cellVolumeElevationInfo[c][0];
      deepest = Math.max(deepest, level[c] - terrain._cellVolumeElevationValues[lowestRow][0]);
    }
    return deepest;
  }
}
