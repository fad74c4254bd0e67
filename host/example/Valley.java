package example;

import java.io.IOException;
import java.io.PrintWriter;
import java.nio.file.Files;
import java.nio.file.Path;
import java.util.Arrays;
import qiv.surface.MeshBathymetry;
import qiv.surface.Native2DSolver;
import qiv.surface.RectangularMesh;

/**
 * A rainstorm over a small valley of sandy loam. A creek comes in at its head, and all water leaves at its
 * foot, with the soil that it has taken up.
 */
public final class Valley {
  private static final String NAME = "Valley";
  private static final double BED_SLOPE = 0.002;
  private static final double BANK_SLOPE = 0.02;
  private static final int HOURS = 10;
  private static final int RAINY_HOURS = 3;
  private static final double RAIN = 1.0 / 12 / 3600; // an inch an hour, ft/s
  private static final double TOLERANCE = 1e-4; // of a balance

  private static final String[] CLASSES = {"Clay", "Silt", "Sand", "Gravel"};
  private static final double[] LIMITS = {0.001, 0.004, 0.0625, 2, 64}; // mm
  private static final double[] FRACTIONS = {0.05, 0.15, 0.7, 0.1};
  private static final double[] DRY_WEIGHTS = {30, 65, 93, 93}; // lb/ft3

  private static final double ACRE = 43560; // ft2
  private static final double TON = 2000; // lb
  private static final double MG_PER_L = 6.242796e-5; // lb/ft3

  private final RectangularMesh mesh = new RectangularMesh(60, 21, 50);
  private final int cells = mesh.internalCells();
  private final MeshBathymetry terrain = mesh.bathymetry(Valley::ground, 0.04, 20);
  private final double[] cellArea = Arrays.copyOf(mesh.geometry._cellBathAreas, cells);
  private final double area = Arrays.stream(cellArea).sum();

  // Since the start: ft3 of water, and tons of each class.
  private double waterIn;
  private double waterOut;
  private final double[] loadIn = new double[CLASSES.length];
  private final double[] loadOut = new double[CLASSES.length];

  public static void main(String[] arguments) throws IOException {
    Path folder = Path.of(arguments[0]);
    Valley valley = new Valley();
    valley.setUp(folder.resolve("log.txt"));
    double unaccounted;
    // The solver's own lines fill standard output.
    try (PrintWriter report = new PrintWriter(Files.newBufferedWriter(folder.resolve("report.txt")))) {
      valley.run(report);
      unaccounted = Math.max(valley.balanceWater(report), valley.balanceSediment(report));
    }
    Native2DSolver.releaseSubbasins();
    if (!(unaccounted <= TOLERANCE)) {
      System.out.printf("A balance is off by %.4f %%.%n", 100 * unaccounted);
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
    Native2DSolver.setupBasinSediment(1, new String[] {NAME});
    Native2DSolver.initializeSubbasinGeometry(NAME, mesh.geometry);
    Native2DSolver.initializeSubbasinBathymetry(NAME, terrain);
    Native2DSolver.setBoundaryFlow(NAME, "Creek", mesh.boundary(RectangularMesh.Side.WEST), 0, BED_SLOPE);
    Native2DSolver.setBoundaryNormalDepth(NAME, "Foot", mesh.boundary(RectangularMesh.Side.EAST), BED_SLOPE);
    Native2DSolver.setSubbasinNumberThreads(NAME, 1); // more pay from some thousand cells on
    Native2DSolver.setSubbasinImplicitFactor(NAME, 1);
    Native2DSolver.setSubbasinControlParameters(NAME, 0.4, 60, 1e-5, 1e-5, 40);
    Native2DSolver.initializeSubbasinFlow(NAME);
    setUpSediment();
    Native2DSolver.initializeSubbasinFlowState(NAME);
  }

  private void setUpSediment() {
    double[] limits = Arrays.stream(LIMITS).map(millimetres -> millimetres / 304.8).toArray();
    Native2DSolver.setSedimentProperties(
        limits, limits.length, 2.65, DRY_WEIGHTS[0], DRY_WEIGHTS[1], DRY_WEIGHTS[2]);
    Native2DSolver.initializeSubbasinSediment(NAME);
    double[] fractions = new double[cells * CLASSES.length];
    Arrays.setAll(fractions, i -> FRACTIONS[i % CLASSES.length]);
    Native2DSolver.setGrainSizeFractions(NAME, fractions, cells, CLASSES.length);
    Native2DSolver.setTransportPotentialMethod(NAME, "Wu");
    // Clay and silt erode from 0.06 lb/ft2 on, and in lumps from 0.5.
    Native2DSolver.setCohesiveTransportMethod(
        NAME, "Linear", everywhere(0.06), everywhere(0.2), everywhere(0.5), everywhere(2), cells);
    Native2DSolver.setRhemParameters(NAME, everywhere(2000), everywhere(1), cells, 1, 0.5);
    Native2DSolver.checkSedimentSetup(NAME);
  }

  private void run(PrintWriter report) {
    report.printf(
        "A storm over a valley of %.0f acres: an inch of rain an hour, for %d hours%n%n",
        area / ACRE, RAINY_HOURS);
    report.println("       Comes in (ft3/s)        In the valley       Leaves at the foot");
    report.println("Hour     Rain    Creek   Acre-feet  Deepest ft     mg/L    ft3/s");
    for (int hour = 0; hour < HOURS; ++hour) {
      double rain = hour < RAINY_HOURS ? RAIN : 0;
      double[] cellFlow = Arrays.stream(cellArea).map(square -> square * rain).toArray();
      Native2DSolver.setBoundaryValueFlow(NAME, "Creek", 10);
      Native2DSolver.subbasinSolvePeriodSediment(
          NAME, hour, 3600, cellFlow, everywhere(rain), everywhere(rain), cells);

      double creek = -outflow("Creek"), foot = outflow("Foot");
      waterIn += 3600 * (rain * area + creek);
      waterOut += 3600 * foot;
      for (int grain = 0; grain < CLASSES.length; ++grain) {
        loadIn[grain] -= load("Creek", grain);
        loadOut[grain] += load("Foot", grain);
      }
      double[] concentration = new double[1];
      Native2DSolver.getBoundaryTotalConcentration(NAME, "Foot", concentration);
      report.printf(
          "%4d %8.1f %8.1f %11.2f %11.2f %8.0f %8.1f %s%n",
          hour + 1, rain * area, creek, Arrays.stream(volumes()).sum() / ACRE, deepest(), concentration[0],
          foot, "~".repeat((int) Math.round(foot / 3)));
    }
  }

  /** Answers the share of the water that is unaccounted for. */
  private double balanceWater(PrintWriter report) {
    double stored = Arrays.stream(volumes()).sum();
    double unaccounted = Math.abs(waterIn - waterOut - stored) / waterIn;
    report.printf(
        "%nIn all, %.2f acre-feet came in, %.2f left, %.2f are still there; %.4f %% is unaccounted for.%n",
        waterIn / ACRE, waterOut / ACRE, stored / ACRE, 100 * unaccounted);
    return unaccounted;
  }

  /** Answers the share of the sediment that is unaccounted for, in the worst of the classes. */
  private double balanceSediment(PrintWriter report) {
    double bulk = 0; // of a pound of the bed, ft3
    for (int grain = 0; grain < CLASSES.length; ++grain) bulk += FRACTIONS[grain] / DRY_WEIGHTS[grain];
    double[] bedChange = new double[cells];
    double[] concentration = new double[cells];
    double worst = 0;
    report.printf("%nTons      Came in    Eroded      Left  Suspended  Unaccounted for%n");
    for (int grain = 0; grain < CLASSES.length; ++grain) {
      Native2DSolver.getSubbasinCellBedChange(NAME, bedChange, cells, grain);
      Native2DSolver.getSubbasinCellConcentration(NAME, concentration, cells, grain);
      double eroded = 0 - sumOfProducts(bedChange, cellArea) / bulk / TON;
      double suspended = sumOfProducts(concentration, volumes()) * MG_PER_L / TON;
      double missing = Math.abs(loadIn[grain] + eroded - loadOut[grain] - suspended);
      double unaccounted = missing == 0 ? 0 : missing / (loadIn[grain] + Math.abs(eroded));
      report.printf(
          "%-7s %9.3f %9.3f %9.3f %10.3f %14.4f %%%n",
          CLASSES[grain], loadIn[grain], eroded, loadOut[grain], suspended, 100 * unaccounted);
      worst = Math.max(worst, unaccounted);
    }
    return worst;
  }

  private static double outflow(String boundary) {
    double[] flow = new double[1];
    Native2DSolver.getBoundaryOutflow(NAME, boundary, flow);
    return flow[0];
  }

  private static double load(String boundary, int grain) {
    double[] tons = new double[1];
    Native2DSolver.getBoundaryLoad(NAME, boundary, tons, grain);
    return tons[0];
  }

  private double[] volumes() {
    double[] volume = new double[cells];
    Native2DSolver.getSubbasinCellVolume(NAME, volume, cells);
    return volume;
  }

  /** Greatest depth of water over the lowest ground of a cell. */
  private double deepest() {
    double[] level = new double[cells];
    Native2DSolver.getSubbasinCellWaterSurface(NAME, level, cells);
    double deepest = 0;
    for (int c = 0; c < cells; ++c) {
      int lowestRow = terrain._cellVolumeElevationInfo[c][0];
      deepest = Math.max(deepest, level[c] - terrain._cellVolumeElevationValues[lowestRow][0]);
    }
    return deepest;
  }

  private double[] everywhere(double value) {
    double[] values = new double[cells];
    Arrays.fill(values, value);
    return values;
  }

  private static double sumOfProducts(double[] first, double[] second) {
    double sum = 0;
    for (int i = 0; i < first.length; ++i) sum += first[i] * second[i];
    return sum;
  }
}
