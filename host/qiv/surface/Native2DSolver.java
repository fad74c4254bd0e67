package qiv.surface;

/**
 * The solver, called in this order: log file and units; setupBasinFlow with all subbasins; for each subbasin
 * its geometry, bathymetry, boundaries and parameters, then initializeSubbasinFlow and
 * initializeSubbasinFlowState, and perhaps a warm-up; for each period the boundary values, the solve and the
 * results; last releaseSubbasins.
 *
 * <p>Calls must not overlap, not even for different subbasins. Feet, seconds and ft3/s; the start of a period
 * is in hours. Names have up to 32 characters. What the solver has to say goes to standard output.
 */
public final class Native2DSolver {
  static {
    System.loadLibrary("SurfaceNative");
  }

  private Native2DSolver() {}

  public static native void setFortranLogFile(String filename);

  /** 1 prints settings in metric units; the numbers exchanged stay in feet. */
  public static native void setUnitSystem(int ismetric);

  public static native void setupBasinFlow(int numsubbasins, String[] subbasinnames);

  public static native void setupBasinSediment(int numsubbasins, String[] subbasinnames);

  public static native void initializeSubbasinGeometry(String subbasinname, MeshGeometry geometry);

  public static native void initializeSubbasinBathymetry(String subbasinname, MeshBathymetry bathymetry);

  /** Water leaves at the depth of uniform flow on the slope. */
  public static native void setBoundaryNormalDepth(
      String subbasinname, String boundaryname, MeshBoundary boundary, double slope);

  public static native void setBoundaryFlow(
      String subbasinname, String boundaryname, MeshBoundary boundary, double unused, double slope);

  public static native void setBoundaryStage(
      String subbasinname, String boundaryname, MeshBoundary boundary, double unused, double slope);

  public static native void setBoundaryRatingCurve(
      String subbasinname,
      String boundaryname,
      MeshBoundary boundary,
      int numstages,
      double[] stages,
      double[] flows);

  /** 0 takes all processors. */
  public static native void setSubbasinNumberThreads(String subbasinname, int numthreads);

  public static native void setSubbasinImplicitFactor(String subbasinname, double theta);

  public static native void setSubbasinMobilityFactor(String subbasinname, double mobilityfactor);

  /** A Courant limit below 0 switches it off: all time steps have the greatest length then. */
  public static native void setSubbasinControlParameters(
      String subbasinname,
      double courantmax,
      double timestepmaxsec,
      double toleranceinner,
      double tolerance,
      int maxiterations);

  public static native void initializeSubbasinFlow(String subbasinname);

  public static native void setSedimentProperties(
      double[] grainsizelimits,
      int numberlimits,
      double specificgravity,
      double unitweightclay,
      double unitweightsilt,
      double unitweightsand);

  public static native void initializeSubbasinSediment(String subbasinname);

  public static native void setGrainSizeFractions(
      String subbasinname, double[] fractions, int numcells, int numfractions);

  /** Of manningscalefactors only the second entry counts, the one at index 1. */
  public static native void setRhemParameters(
      String subbasinname,
      double[] kss,
      double[] manningscalefactors,
      int numbercells,
      double loadscalefactor,
      double adaptationcoeff);

  public static native void setTransportPotentialMethod(String subbasinname, String methodname);

  public static native void setFallVelocityMethod(String subbasinname, String methodname);

  public static native void setCohesiveTransportMethod(
      String subbasinname,
      String methodname,
      double[] shearthreshold,
      double[] erosionrate,
      double[] masserosionthreshold,
      double[] masserosionrate,
      int numbercells);

  public static native void checkSedimentSetup(String subbasinname);

  /** Every cell starts dry. */
  public static native void initializeSubbasinFlowState(String subbasinname);

  /** Minutes; the flows of the boundaries rise from 0 over the fraction of that time, their stages stand. */
  public static native void initializeWarmUp(
      String subbasinname, double warmupperiod, double warmupfraction);

  /** Flow into the mesh at the end of the next period. The first starts from 0, even after a warm-up. */
  public static native void setBoundaryValueFlow(String subbasinname, String boundaryname, double flow);

  public static native void setBoundaryValueStage(String subbasinname, String boundaryname, double stage);

  public static native void setBoundaryValueLoad(
      String subbasinname, String boundaryname, double totalload);

  /** The flow into each cell, such as its rain, stays the same over the period. */
  public static native void subbasinSolvePeriodFlow(
      String subbasinname, double timebegperiodhrs, double timeperiodsec, double[] cellflow, int numcells);

  public static native void subbasinSolvePeriodSediment(
      String subbasinname,
      double timebegperiodhrs,
      double timeperiodsec,
      double[] cellflow,
      double[] cellexcess,
      double[] cellprecip,
      int numcells);

  // The results of a boundary come in the first entry of the array.

  /** Average flow out of the mesh over the last period. */
  public static native void getBoundaryOutflow(String subbasinname, String boundaryname, double[] outflow);

  public static native void getBoundaryStage(String subbasinname, String boundaryname, double[] stage);

  public static native void getBoundaryTotalLoad(
      String subbasinname, String boundaryname, double[] totalload);

  public static native void getBoundaryTotalConcentration(
      String subbasinname, String boundaryname, double[] totalconcentration);

  public static native void getBoundaryLoad(
      String subbasinname, String boundaryname, double[] load, int grainindex);

  public static native void getBoundaryConcentration(
      String subbasinname, String boundaryname, double[] concentration, int grainindex);

  public static native void getSubbasinCellWetArea(String subbasinname, double[] cellareawet, int numcells);

  public static native void getSubbasinCellVolume(String subbasinname, double[] cellvolume, int numcells);

  public static native void getSubbasinCellWaterSurface(
      String subbasinname, double[] cellwaterlevel, int numcells);

  public static native void getSubbasinCellVelocity(
      String subbasinname, double[] cellvelocity, int numcells);

  /** Along the face's normal. */
  public static native void getSubbasinFaceVelocity(
      String subbasinname, double[] facevelocity, int numfaces);

  public static native void getSubbasinCellTotalConcentration(
      String subbasinname, double[] cellconcentration, int numcells);

  public static native void getSubbasinCellConcentration(
      String subbasinname, double[] cellconcentration, int numcells, int grainindex);

  public static native void getSubbasinCellTotalBedChange(
      String subbasinname, double[] cellbedchange, int numcells);

  public static native void getSubbasinCellBedChange(
      String subbasinname, double[] cellbedchange, int numcells, int grainindex);

  public static native void getSubbasinCellActiveFraction(
      String subbasinname, double[] cellfraction, int numcells, int grainindex);

  public static native void releaseSubbasins();
}
