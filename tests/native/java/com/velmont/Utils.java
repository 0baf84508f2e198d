package com.velmont;

import java.util.ArrayList;
import java.util.HashMap;
import java.util.List;
import java.util.Map;

/** Answers for the platform side. It knows no MAC address and has no external storage. */
public final class Utils {
  /** What the game has asked for, in this order. */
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

  /** Otherwise game.log has only a line for what matters. */
  static int wantsDetailedLog() {
    return 1;
  }

  static String getIMEI() {
    throw new IllegalStateException("This device does not tell; the game goes on.");
  }

  /**
   * Shows the on-screen keyboard; what is typed goes to GameView.nativeInsertText. The kind begins with text, number,
   * email or url; password, capitals and done follow as they apply.
   *
   * @return how many hundredths of the screen the keyboard covers
   */
  static int openKeyboard(String kind) {
    calls.add("openKeyboard " + kind);
    return 45;
  }

  static void closeKeyboard() {
    calls.add("closeKeyboard");
  }

  /** The device's own store for passwords. */
  static String fetchSecret(String name) {
    return secrets.getOrDefault(name, "");
  }

  /** Whether it is kept. */
  static int storeSecret(String name, String secret) {
    secrets.put(name, secret);
    return 1;
  }

  static void sayHello(String[] texts) {
    calls.add("sayHello " + String.join("|", texts));
  }
}
