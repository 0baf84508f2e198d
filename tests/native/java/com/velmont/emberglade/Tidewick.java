package com.velmont.emberglade;

import com.dunmarsh.vorn.ThirdPartSdk;
import com.velmont.GameView;
import com.velmont.Utils;
import java.nio.file.Files;
import java.nio.file.Path;
import java.util.Comparator;
import java.util.List;
import java.util.stream.Stream;

/**
 * Tests the game's library as a phone would use it: logs in with the on-screen keyboard, plays for a moment, and ends
 * the game. The arguments are the content and the program of the test servers. Without arguments, only tests the start
 * of a game that has no surface to draw on.
 *
 * <p>The class has the name of the app's main class, because the library contains exitApp for this name.
 */
public final class Tidewick {
  static native void exitApp();

  public static void main(String[] arguments) throws Exception {
    System.loadLibrary("halvorn");
    GameView.nativeOnPause();
    GameView.nativeOnResume();
    if (arguments.length == 0) {
      expect(!GameView.nativeInit(480, 800), "the game must not start without a surface");
      return;
    }
    Path data = Files.createTempDirectory("halvorn-游戏-\uD83D\uDC32-");

    // A phone sends these settings from another thread, before the game starts.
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
    expect(GameView.nativeInit(480, 800), "the game must start");
    expect(
        Utils.calls.containsAll(List.of("getAppVersion", "getVornAppVersion")),
        "the game must request both versions, but has called " + Utils.calls);
    logIn(data);

    GameView.nativeBackKey();
    String question = Utils.calls.get(Utils.calls.size() - 1);
    expect(
        question.matches("sayHello .*\\p{IsHan}.*\\|.*\\p{IsHan}.*"),
        "the back key must open a dialog with Chinese texts, but the last call was " + question);

    GameView.nativeOnPause();
    GameView.nativeOnResume();
    expect(GameView.nativeInit(480, 800), "the game must continue on a new surface");
    ThirdPartSdk.startGame("{\"sign\":\"abc\"}", "ada", "20260101");
    Utils.nativeLoginCallback("7", "token");
    Utils.nativePauseMusic();
    Utils.nativeOpenLumoGlintExchangeLayer();
    tap(240, 400);
    expect(Utils.nativeGetLumoMoney() == 0, "the player must have no glint");

    exitApp();
    expect(!GameView.nativeRender(1f / 60), "the game must end");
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

  // A tap on an input field opens the keyboard, which moves the game up. The return key closes it.
  private static void logIn(Path data) throws Exception {
    String loginPage = "load Interface{1} successful", hubPage = "load Interface{8} successful";
    expectLog(data, loginPage);
    type(200, 480, "tour"); // the account
    type(200, 544, "tour123"); // the password
    List<String> keyboards = Utils.calls.stream().filter(call -> call.contains("Keyboard")).toList();
    expect(
        keyboards.size() == 4
            && keyboards.get(0).startsWith("openKeyboard text")
            && keyboards.get(1).equals("closeKeyboard")
            && keyboards.get(2).startsWith("openKeyboard text password"),
        "each field must open and close the keyboard, but the calls were " + keyboards);
    tap(154, 622); // the login button
    expectLog(data, hubPage);
  }

  private static void type(float x, float y, String text) {
    tap(x, y);
    GameView.nativeInsertText(text);
    GameView.nativePressReturn();
    play(1);
  }

  private static void tap(float x, float y) {
    final int begin = 0, end = 2;
    GameView.nativeTouch(begin, 0, x, y);
    GameView.nativeTouch(end, 0, x, y);
    play(1);
  }

  // Runs the game until its log contains a line with this text.
  private static void expectLog(Path data, String line) throws Exception {
    for (int tries = 0; !Files.readString(data.resolve("game.log")).contains(line); ++tries) {
      expect(tries < 300, "the log must contain: " + line);
      expect(GameView.nativeRender(1f / 60), "the game must not end");
      Thread.sleep(50); // the servers need some time
    }
  }

  private static void play(int seconds) {
    for (int frame = 0; frame < 60 * seconds; ++frame) {
      expect(GameView.nativeRender(1f / 60), "the game must not end");
    }
  }

  private static void expect(boolean condition, String expectation) {
    if (!condition) throw new AssertionError(expectation);
  }
}
