package com.velmont;

import java.util.ArrayList;
import java.util.HashMap;
import java.util.List;
import java.util.Map;

/**
 * The platform side, whose methods the game calls. It has no methods for external storage and the MAC address, because
 * the game must work without them.
 */
public final class Utils {
  /** The game's calls in their order. Each entry has the name of the method and its arguments. */
  public static final List<String> calls = new ArrayList<>();

  private static final Map<String, String> secrets = new HashMap<>();

  public static native void nativeSetJniClassName(String name);

  public static native void nativeSetVoPath(String path);

  public static native void nativeGetVerFromDB(int version);

  public static native void nativeLoginCallback(String userId, String token);

  public static native void nativeLogoutCallback();

  public static native void nativePauseMusic();

  public static native int nativeGetLumoMoney();

  public static native void nativeOpenLumoGlintExchangeLayer();

  static String getAppVersion() {
    calls.add("getAppVersion");
    return "1.0.0";
  }

  static int getVornAppVersion() {
    calls.add("getVornAppVersion");
    return 0x010203;
  }

  /** Returns 1 so that game.log contains all messages, and not only the important ones. */
  static int wantsDetailedLog() {
    return 1;
  }

  static String getIMEI() {
    throw new IllegalStateException("The game must continue after an exception.");
  }

  /**
   * Shows the on-screen keyboard. The typed text is passed to GameView.nativeInsertText.
   *
   * @param kind "text", "number", "email" or "url", followed by any of the words "password", "capitals" and "done"
   * @return the part of the screen that the keyboard covers, in percent
   */
  static int openKeyboard(String kind) {
    calls.add("openKeyboard " + kind);
    return 45;
  }

  static void closeKeyboard() {
    calls.add("closeKeyboard");
  }

  /** Returns a password from the secure storage of the device, or "". */
  static String fetchSecret(String name) {
    return secrets.getOrDefault(name, "");
  }

  /** Returns 1 if the password was stored. */
  static int storeSecret(String name, String secret) {
    secrets.put(name, secret);
    return 1;
  }

  static void sayHello(String[] texts) {
    calls.add("sayHello " + String.join("|", texts));
  }
}
