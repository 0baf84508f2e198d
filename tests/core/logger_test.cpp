#include "Classes/Core/Logger.h"

#include <algorithm>
#include <map>
#include <sstream>
#include <string>
#include <thread>
#include <vector>

#include "Classes/Core/Assert.h"
#include "tests/core/Fixture.h"

using namespace Halvorn;
using test::kByteOrderMark;

namespace {

class LoggerTest : public test::CoreTest {
 protected:
  ~LoggerTest() override {
    Logger::uninitializeLogger();
    Logger::setFolder("");
    Logger::setTraceScreen({});
  }

  std::string logWithoutByteOrderMark() const { return folder.read("game.log").substr(kByteOrderMark.size()); }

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

TEST_F(LoggerTest, LinesInTheGivenFolderBeginWithTheirLevel) {
  folder.write("card/", "");  // creates the folder
  Logger::setFolder(folder.path / "card/");
  Logger::initializeLogger();
  Logger::LogTrace("trace");
  Logger::LogDebug("debug");
  Logger::LogInfo("info");
  Logger::LogWarn("warning");
  Logger::LogError("error");
  Logger::LogFatal("fatal");
  EXPECT_EQ(folder.read("card/game.log"),
            kByteOrderMark + "[T]trace\n[D]debug\n[I]info\n[W]warning\n[E]error\n[F]fatal\n");
}

TEST_F(LoggerTest, LogWithoutDetailsHasOnlyWarningsErrorsAndNotices) {
  Logger::setDetailed(false);
  Logger::initializeLogger();
  Logger::LogTrace("trace");
  Logger::LogDebug("debug");
  EXPECT_EQ(Logger::LogInfo("info"), kSuccess) << "Leaving out a line is no error.";
  Logger::LogWarn("warning");
  Logger::LogNotice("the game %s", "begins");
  Logger::setDetailed(true);
  EXPECT_THAT(logWithoutByteOrderMark(),
              testing::MatchesRegex("\\[W\\]warning\n\\[N\\][0-9-]+ [0-9:]+ the game begins\n"));
}

// A failed check has two lines: its text, and its place in the code.
TEST_F(LoggerTest, EngineErrorsAndFailedChecksAreLoggedOnce) {
  engine::log("too early");  // not in the file
  Logger::initializeLogger();
  engine::log("%s: cannot be read", "a.png");
  engine::note("only a note");  // no error, so not in the file
  Logger::LogError("an error");
  HALVORN_CHECK(false, "a check");
  EXPECT_THAT(logWithoutByteOrderMark(),
              testing::MatchesRegex("\\[E\\]a.png: cannot be read\n\\[E\\]an error\n\\[E\\]Assert failed: a check\n"
                                    "\\[E\\][^\n]+\n"));
}

TEST_F(LoggerTest, NothingIsLoggedIfTheFolderIsMissing) {
  Logger::setFolder(folder.path / "missing/");
  EXPECT_EQ(Logger::initializeLogger(), kInitialized) << "The result is the same without a file.";
  EXPECT_EQ(Logger::LogInfo("x"), kLogNotOpen);
}

TEST_F(LoggerTest, LinesOfSeveralThreadsAreNotMixed) {
  Logger::initializeLogger();
  constexpr int kThreads = 4, kLines = 500;
  std::vector<std::thread> threads;
  for (int thread = 0; thread < kThreads; ++thread) {
    threads.emplace_back([thread] {
      const std::string text(50 + thread, static_cast<char>('a' + thread));
      for (int line = 0; line < kLines; ++line) {
        Logger::LogInfo("%s%d", text.c_str(), thread);
      }
    });
  }
  for (std::thread& thread : threads) {
    thread.join();
  }

  std::istringstream log(logWithoutByteOrderMark());
  std::map<std::string, int> countsByLine;
  for (std::string line; std::getline(log, line);) {
    ++countsByLine[line];
  }
  EXPECT_EQ(countsByLine.size(), static_cast<size_t>(kThreads)) << "Each thread writes the same line again and again.";
  for (const auto& [line, count] : countsByLine) {
    EXPECT_EQ(count, kLines) << line;
  }
}

TEST_F(LoggerTest, FileBeginsAnewWhenItIsTooLarge) {
  constexpr size_t kMegabyte = 1 << 20, kLimit = 8 * kMegabyte;
  Logger::initializeLogger();
  const std::string line(kMegabyte, 'x');
  for (int i = 0; i < 20; ++i) {  // more than twice the limit
    Logger::LogWarn("%s%d", line.c_str(), i);
  }
  const std::string log = folder.read("game.log");
  EXPECT_GT(log.size(), 2 * kMegabyte) << "The file must not begin anew at each line.";
  EXPECT_LT(log.size(), kLimit + 2 * kMegabyte) << "The last line may exceed the limit.";
  EXPECT_TRUE(log.starts_with(kByteOrderMark + "[W]x"));
  EXPECT_TRUE(log.ends_with("x19\n")) << "The last line must be in the file.";
}

TEST_F(LoggerTest, LinesOnTheScreenAreNumberedAndShortened) {
  constexpr size_t kLongestLine = 127;
  std::vector<std::string> shown;
  Logger::setTraceScreen([&](const char* line) { shown.push_back(line); });
  Logger::LogTraceScreen("%s");  // isn't a format here
  Logger::LogTraceScreen(std::string(200, 'x').c_str());
  ASSERT_EQ(shown.size(), 2u);
  EXPECT_THAT(shown[0], testing::MatchesRegex(R"(Log Info: Tips::\[[0-9]+\]\{_%s_\})"));
  EXPECT_EQ(shown[1].size(), kLongestLine);
}

}  // namespace
