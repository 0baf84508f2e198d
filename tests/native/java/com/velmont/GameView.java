package com.velmont;

/** The view that shows the game. These functions are in the game's library. */
public final class GameView {
  public static native void nativeSetFolders(String content, String data);

  public static native boolean nativeInit(int width, int height);

  public static native boolean nativeRender(float seconds);

  public static native void nativeOnPause();

  public static native void nativeOnResume();

  public static native void nativeEnd();

  /** The phases are 0 for the begin of a touch, 1 for a movement and 2 for its end. */
  public static native void nativeTouch(int phase, int id, float x, float y);

  /** Called for the back key, which also closes the on-screen keyboard. */
  public static native void nativeBackKey();

  public static native void nativeInsertText(String text);

  public static native void nativeDeleteBackward();

  public static native void nativePressReturn();
}
