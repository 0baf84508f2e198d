/*
 * Checks the exact bytes that Logger writes to game.log and the exact line that it passes to the
 * screen callback. The logger's state is shared by the whole process, so each test that needs an
 * open log opens it itself, and the fixture closes it and resets the settings afterwards. Folder
 * and level of detail are set before initializeLogger.
 */
#include "Classes/Core/Logger.h"

#include <cstdio>
#include <map>
#include <sstream>
#include <string>
#include <thread>
#include <vector>

#include "Classes/Core/Assert.h"
#include "tests/core/Fixture.h"

using namespace Halvorn;
using test::kByteOrderMark;
using testing::MatchesRegex;

namespace {

class LoggerTest : public test::CoreTest {
 protected:
  // Logger keeps its settings beyond the life of a fixture, so the next test would inherit them.
  // The log is closed before the folder changes and before the base class is destroyed.
  ~LoggerTest() override {
    Logger::uninitializeLogger();
    Logger::setFolder("");
    Logger::setDetailed(true);
    Logger::setTraceScreen({});
  }

  // Needs at least one logged line, because substr throws if the file is shorter than the
  // byte-order mark. Tests call this while the log is open, so each line must be in the file when
  // its logging function returns.
  std::string logWithoutByteOrderMark() const { return folder.read("game.log").substr(kByteOrderMark.size()); }

  // Shows the text on the screen, and returns the line that appears there.
  static std::string lineOnScreen(const std::string& text) {
    std::string shown;
    // The callback writes to a local variable, so it is only good for this call. The next call
    // replaces it, and the destructor of the fixture removes the last one.
    Logger::setTraceScreen([&](const char* line) { shown = line; });
    Logger::LogTraceScreen(text.c_str());
    return shown;
  }

  // Results of uninitializeLogger and of the functions that log a line.
  static constexpr int kSuccess = 0, kLogNotOpen = -1;
  static constexpr int kInitialized = 1;  // result of initializeLogger
};

TEST_F(LoggerTest, LinesAreOnlyLoggedBetweenInitializeAndUninitialize) {
  EXPECT_EQ(Logger::LogInfo("too early"), kLogNotOpen);
  EXPECT_EQ(Logger::uninitializeLogger(), kSuccess);
  EXPECT_FALSE(engine::files::exists(folder.path / "game.log"));

  for (int run = 1; run <= 2; ++run) {
    EXPECT_EQ(Logger::initializeLogger(), kInitialized);
    EXPECT_EQ(Logger::LogInfo("run %d", run), kSuccess);
    EXPECT_EQ(Logger::uninitializeLogger(), kSuccess);
    EXPECT_EQ(Logger::LogInfo("too late"), kLogNotOpen);
  }
  EXPECT_EQ(folder.read("game.log"), kByteOrderMark + "[I]run 1\n[I]run 2\n") << "The second run continues the file.";
}

TEST_F(LoggerTest, LinesBeginWithTheFirstLetterOfTheirLevel) {
  // Needs detailed logging, which the fixture turns on again after each test. Without it, the
  // first three lines would be left out.
  Logger::initializeLogger();
  Logger::LogTrace("trace");
  Logger::LogDebug("debug");
  Logger::LogInfo("info");
  Logger::LogWarn("warning");
  Logger::LogError("error");
  Logger::LogFatal("fatal");
  EXPECT_EQ(logWithoutByteOrderMark(), "[T]trace\n[D]debug\n[I]info\n[W]warning\n[E]error\n[F]fatal\n");
}

TEST_F(LoggerTest, LogCanBeInAnotherFolder) {
  folder.write("other/", "");  // creates the folder
  Logger::setFolder(folder.path / "other/");
  Logger::initializeLogger();
  Logger::LogInfo("info");
  EXPECT_EQ(folder.read("other/game.log"), kByteOrderMark + "[I]info\n");
}

TEST_F(LoggerTest, LogWithoutDetailsHasNoTraceDebugAndInfoLines) {
  Logger::setDetailed(false);
  Logger::initializeLogger();
  Logger::LogTrace("trace");
  Logger::LogDebug("debug");
  EXPECT_EQ(Logger::LogInfo("info"), kSuccess) << "Leaving out a line is no error.";
  Logger::LogWarn("warning");
  EXPECT_EQ(logWithoutByteOrderMark(), "[W]warning\n");
}

TEST_F(LoggerTest, NoticesAreAlwaysLoggedWithDateAndTime) {
  Logger::setDetailed(false);  // leaves out lines that are only for developers
  Logger::initializeLogger();
  Logger::LogNotice("the game %s", "begins");
  // Date and time differ in each run, so only their characters are checked. The pattern must match
  // the whole text, so no other line may follow.
  const std::string date = "[0-9-]+", time = "[0-9:]+";
  EXPECT_THAT(logWithoutByteOrderMark(), MatchesRegex("\\[N\\]" + date + " " + time + " the game begins\n"));
}

// The engine reports faults with engine::log, and ordinary events with engine::note.
TEST_F(LoggerTest, OnlyFaultsOfTheEngineAreLogged) {
  Logger::initializeLogger();
  engine::log("%s: cannot be read", "a.png");
  engine::note("an ordinary event");
  EXPECT_EQ(logWithoutByteOrderMark(), "[E]a.png: cannot be read\n") << "Faults are logged as errors.";
}

TEST_F(LoggerTest, FaultsBeforeTheLogIsOpenAreNotLogged) {
  engine::log("too early");  // reports a fault
  Logger::initializeLogger();
  Logger::LogInfo("first line");
  EXPECT_EQ(logWithoutByteOrderMark(), "[I]first line\n");
}

TEST_F(LoggerTest, FailedChecksAreLoggedWithTheirPlaceInTheCode) {
  Logger::initializeLogger();
  // A failed check doesn't end the program. It logs its message and its place as two lines, and
  // the test accepts any place, because it changes with the code.
  HALVORN_CHECK(false, "a check");
  const std::string place = "[^\n]+";
  EXPECT_THAT(logWithoutByteOrderMark(), MatchesRegex("\\[E\\]Assert failed: a check\n\\[E\\]" + place + "\n"));
}

TEST_F(LoggerTest, NothingIsLoggedIfTheFolderIsMissing) {
  Logger::setFolder(folder.path / "missing/");
  EXPECT_EQ(Logger::initializeLogger(), kInitialized) << "The result is the same without a file.";
  EXPECT_EQ(Logger::LogInfo("x"), kLogNotOpen);
}

TEST_F(LoggerTest, LinesOfSeveralThreadsAreNotMixed) {
  Logger::initializeLogger();
  constexpr int kLinesPerThread = 500;
  std::map<std::string, int> expectedOccurrences;
  std::vector<std::thread> threads;
  for (const char letter : {'a', 'b', 'c', 'd'}) {
    const std::string text(50, letter);
    // Four letters with 500 lines each give 2000 lines. A mixed line would add a key to the
    // counted map, and a lost line would lower a count, so comparing the maps finds both.
    expectedOccurrences["[I]" + text] = kLinesPerThread;
    threads.emplace_back([text] {
      for (int i = 0; i < kLinesPerThread; ++i) {
        Logger::LogInfo("%s", text.c_str());
      }
    });
  }
  for (std::thread& thread : threads) {
    thread.join();
  }

  std::istringstream log(logWithoutByteOrderMark());
  std::map<std::string, int> occurrences;
  for (std::string line; std::getline(log, line);) {
    ++occurrences[line];
  }
  EXPECT_EQ(occurrences, expectedOccurrences);
}

TEST_F(LoggerTest, FileBeginsAnewWhenItIsLargerThanEightMegabytes) {
  constexpr size_t kEightMegabytes = 8 << 20;
  const std::string fourMegabytes(kEightMegabytes / 2, 'x');
  Logger::initializeLogger();
  // With "[W]" and the line break, each line takes 4194304 + 4 bytes. Two of them exceed 8388608
  // bytes by 8, even without the byte-order mark, so the third line begins the new file.
  Logger::LogWarn("%s", fourMegabytes.c_str());
  Logger::LogWarn("%s", fourMegabytes.c_str());
  EXPECT_GT(folder.read("game.log").size(), kEightMegabytes) << "The first line must still be in the file.";

  Logger::LogWarn("first line of the new file");
  Logger::LogWarn("second line");
  const std::string log = folder.read("game.log");
  ASSERT_LT(log.size(), kEightMegabytes) << "The long lines must be gone.";
  EXPECT_EQ(log, kByteOrderMark + "[W]first line of the new file\n[W]second line\n");
}

TEST_F(LoggerTest, LinesOnTheScreenAreNumbered) {
  // Earlier tests may have shown lines, so the first number isn't known. If it is 4, the second
  // line must have the number 5.
  int number = 0;
  std::sscanf(lineOnScreen("first").c_str(), "Log Info: Tips::[%d]", &number);
  EXPECT_EQ(lineOnScreen("second"), "Log Info: Tips::[" + std::to_string(number + 1) + "]{_second_}");
}

TEST_F(LoggerTest, LinesOnTheScreenAreCutTo127Characters) {
  // The limit includes the characters around the text. With a number of one digit, 21 characters
  // come before the text, so 106 of its 200 remain.
  EXPECT_EQ(lineOnScreen(std::string(200, 'x')).size(), 127u);
}

TEST_F(LoggerTest, LinesOnTheScreenCanContainPercentSigns) {
  EXPECT_THAT(lineOnScreen("%s"), testing::EndsWith("{_%s_}"));
}

}  // namespace
