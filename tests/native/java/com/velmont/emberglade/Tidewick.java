package com.velmont.emberglade;

import com.dunmarsh.vorn.ThirdPartSdk;
import com.velmont.GameView;
import com.velmont.Utils;
import java.nio.file.Files;
import java.nio.file.Path;
import java.util.Comparator;
import java.util.List;
import java.util.stream.Stream;

/** The app, as a phone would run it: loads the library, logs in by typing, plays a little, and ends the game. */
public final class Tidewick {
  static native void exitApp();

  public static void main(String[] arguments) throws Exception {
    System.loadLibrary("halvorn");
    GameView.nativeOnPause();
    GameView.nativeOnResume();
    if (arguments.length == 0) {
      expect(!GameView.nativeInit(480, 800), "without a surface the game doesn't start");
      return;
    }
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

    Servers servers = new Servers(Path.of(arguments[1]), Path.of(arguments[0]).toRealPath(), data);
    GameView.nativeSetFolders(data + "/content", data.toString());
    expect(GameView.nativeInit(480, 800), "the game starts");
    expect(Utils.calls.containsAll(List.of("getAppVersion", "getVornAppVersion")), "it asks: " + Utils.calls);
    logIn(data);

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
    expect(Utils.nativeGetLumoMoney() == 0, "the player has none");

    exitApp();
    expect(!GameView.nativeRender(1f / 60), "the game ends");
    GameView.nativeEnd();
    servers.close();

    String log = Files.readString(data.resolve("game.log"));
    expect(log.contains("Application Version (1.2.3)"), log);
    expect(log.contains(data + "/voice"), log);
    expect(log.contains("start Game successful!"), log);
    try (Stream<Path> files = Files.walk(data)) {
      files.sorted(Comparator.reverseOrder()).forEach(file -> file.toFile().delete());
    }
  }

  // The keyboard comes with a tap on an input, and moves the game up. The key that says "done" closes it.
  private static void logIn(Path data) throws Exception {
    expectLog(data, "load Interface{1} successful");
    type(200, 480, "tour");
    type(200, 544, "tour123");
    List<String> keyboards = Utils.calls.stream().filter(call -> call.contains("Keyboard")).toList();
    expect(
        keyboards.size() == 4
            && keyboards.get(0).startsWith("openKeyboard text")
            && keyboards.get(1).equals("closeKeyboard")
            && keyboards.get(2).startsWith("openKeyboard text password"),
        "the keyboard comes and goes: " + keyboards);
    tap(154, 622);
    expectLog(data, "load Interface{8} successful");
  }

  private static void type(float x, float y, String text) {
    tap(x, y);
    GameView.nativeInsertText(text);
    GameView.nativePressReturn();
    play(1);
  }

  private static void tap(float x, float y) {
    GameView.nativeTouch(0, 0, x, y);
    GameView.nativeTouch(2, 0, x, y);
    play(1);
  }

  private static void expectLog(Path data, String line) throws Exception {
    for (int tries = 0; !Files.readString(data.resolve("game.log")).contains(line); ++tries) {
      expect(tries < 300, "the log tells: " + line);
      expect(GameView.nativeRender(1f / 60), "the game goes on");
      Thread.sleep(50); // the servers need some time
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
