package zal;

/** Where the native library leaves its texts for the host. */
public final class ErrorProcessor {
  private ErrorProcessor() {}

  public static void processCodedMessage(String message) {
    System.out.println(message);
  }
}
