package com.dunmarsh.vorn;

/** The publisher's SDK. */
public final class ThirdPartSdk {
  public static native void startGame(String loginData, String account, String timeStamp);
}
