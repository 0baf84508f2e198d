package com.velmont.emberglade;

import com.dunmarsh.vorn.ThirdPartSdk;
import com.velmont.GameView;
import com.velmont.Utils;
import java.nio.file.Files;
import java.nio.file.Path;
import java.util.Comparator;
import java.util.List;
import java.util.stream.Stream;

/** The app, as a phone would run it: loads the library, plays a little, and ends the game. */
public final class Tidewick {
  static native void exitApp();

  public static void main(String[] arguments) throws Exception {
    System.loadLibrary("halvorn");
    Path data = Files.createTempDirectory("halvorn-游戏-\uD83D\uDC32-");

    // What a phone tells from another thread, before there is anything to draw on.
    Thread userInterface =
        new Thread(
            () -> {
              Utils.nativeSetJniClassName("com/velmont/Utils");
              Utils.nativeSetVoPath(data + "/voice");
              Utils.nativeGetVerFromDB(3);
            });
    userInterface.start();
    userInterface.join();

    GameView.nativeSetFolders(arguments[0], data.toString());
    expect(GameView.nativeInit(480, 800), "the game starts");
    expect(Utils.calls.containsAll(List.of("getAppVersion", "getVornAppVersion")), "it asks: " + Utils.calls);
    play(1);

    GameView.nativeBackKey();
    String question = Utils.calls.get(Utils.calls.size() - 1);
    expect(question.matches("sayHello .*\\p{IsHan}.*\\|.*\\p{IsHan}.*"), "it asks whether to quit: " + question);

    GameView.nativeOnPause();
    GameView.nativeOnResume();
    expect(GameView.nativeInit(480, 800), "a new surface goes on with the same game");
    ThirdPartSdk.startGame("{\"sign\":\"abc\"}", "ada", "20260101");
    Utils.nativeLoginCallback("7", "token");
    Utils.nativePauseMusic();
    Utils.nativeOpenLumoGlintExchangeLayer();
    GameView.nativeTouch(0, 0, 240, 400);
    GameView.nativeTouch(2, 0, 240, 400);
    play(1);
    expect(Utils.nativeGetLumoMoney() == 0, "nobody has signed in");

    exitApp();
    expect(!GameView.nativeRender(0), "the game ends");
    GameView.nativeEnd();

    String log = Files.readString(data.resolve("game.log"));
    expect(log.contains("Application Version (1.2.3)"), log);
    expect(log.contains(data + "/voice"), log);
    expect(log.contains("start Game successful!"), log);
    try (Stream<Path> files = Files.walk(data)) {
      files.sorted(Comparator.reverseOrder()).forEach(file -> file.toFile().delete());
    }
  }

  private static void play(int seconds) {
    for (int frame = 0; frame < 60 * seconds; ++frame) {
      expect(GameView.nativeRender(1f / 60), "the game goes on");
    }
  }

  private static void expect(boolean holds, String what) {
    if (!holds) throw new AssertionError(what);
  }
}
