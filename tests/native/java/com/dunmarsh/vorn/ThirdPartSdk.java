package com.dunmarsh.vorn;

/** The publisher's SDK, which calls the game after the player has logged in to the publisher. */
public final class ThirdPartSdk {
  public static native void startGame(String loginData, String account, String timeStamp);
}
