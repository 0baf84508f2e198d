package com.velmont;

import java.util.ArrayList;
import java.util.List;

/** Answers for the platform side. It knows no MAC address and has no external storage. */
public final class Utils {
  /** What the game has asked for, in this order. */
  public static final List<String> calls = new ArrayList<>();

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

  static String getIMEI() {
    throw new IllegalStateException("This device does not tell; the game goes on.");
  }

  static void sayHello(String[] texts) {
    calls.add("sayHello " + String.join("|", texts));
  }
}
