package com.velmont;

/** The surface that the game draws on, as the library knows it. */
public final class GameView {
  public static native void nativeSetFolders(String content, String data);

  public static native boolean nativeInit(int width, int height);

  public static native boolean nativeRender(float seconds);

  public static native void nativeOnPause();

  public static native void nativeOnResume();

  public static native void nativeEnd();

  public static native void nativeTouch(int phase, int id, float x, float y);

  /** Also for the key that puts the on-screen keyboard away. */
  public static native void nativeBackKey();

  public static native void nativeInsertText(String text);

  public static native void nativeDeleteBackward();

  public static native void nativePressReturn();
}
