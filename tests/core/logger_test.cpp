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

namespace {

class LoggerTest : public test::CoreTest {
 protected:
  ~LoggerTest() override {
    Logger::uninitializeLogger();
    Logger::setFolder("");
    Logger::setTraceScreen({});
  }
};

TEST_F(LoggerTest, WritesOnlyWhileItIsOpen) {
  EXPECT_EQ(Logger::LogInfo("too early"), -1);
  EXPECT_EQ(Logger::uninitializeLogger(), 0);
  EXPECT_FALSE(engine::files::exists(folder.path / "game.log"));

  for (int run = 1; run <= 2; ++run) {
    EXPECT_EQ(Logger::initializeLogger(), 1);
    EXPECT_EQ(Logger::LogInfo("a=%d", run), 0);
    EXPECT_EQ(Logger::uninitializeLogger(), 0);
    EXPECT_EQ(Logger::LogInfo("too late"), -1);
  }
  EXPECT_EQ(folder.read("game.log"), "\xEF\xBB\xBF[I]a=1\n[I]a=2\n");
}

TEST_F(LoggerTest, TagsEveryLevel) {
  folder.write("card/", "");
  Logger::setFolder(folder.path / "card/");
  Logger::initializeLogger();
  Logger::LogTrace("1");
  Logger::LogDebug("2");
  Logger::LogInfo("3");
  Logger::LogWarn("4");
  Logger::LogError("5");
  Logger::LogFatal("6");
  EXPECT_EQ(folder.read("card/game.log"), "\xEF\xBB\xBF[T]1\n[D]2\n[I]3\n[W]4\n[E]5\n[F]6\n");
}

TEST_F(LoggerTest, LeavesDetailsOutWhenNobodyWantsThem) {
  Logger::setDetailed(false);
  Logger::initializeLogger();
  Logger::LogTrace("1");
  Logger::LogDebug("2");
  EXPECT_EQ(Logger::LogInfo("3"), 0);
  Logger::LogWarn("4");
  Logger::LogNotice("the game %s", "begins");
  Logger::setDetailed(true);
  EXPECT_THAT(folder.read("game.log").substr(3),
              testing::MatchesRegex("\\[W\\]4\n\\[N\\][0-9-]+ [0-9:]+ the game begins\n"));
}

TEST_F(LoggerTest, HasWhatFailsElsewhereOnce) {
  engine::log("too early");
  Logger::initializeLogger();
  engine::log("%s: cannot be read", "a.png");
  engine::note("only a note");
  Logger::LogError("an error");
  HALVORN_CHECK(false, "it holds");
  EXPECT_THAT(folder.read("game.log").substr(3),
              testing::MatchesRegex("\\[E\\]a.png: cannot be read\n\\[E\\]an error\n\\[E\\]Assert failed: it holds\n"
                                    "\\[E\\][^\n]+\n"));
}

TEST_F(LoggerTest, StaysClosedWithoutAFile) {
  Logger::setFolder(folder.path / "missing/");
  EXPECT_EQ(Logger::initializeLogger(), 1);
  EXPECT_EQ(Logger::LogInfo("x"), -1);
}

TEST_F(LoggerTest, KeepsTheLinesOfThreadsApart) {
  Logger::initializeLogger();
  constexpr int kThreads = 4, kLines = 500;
  std::vector<std::thread> threads;
  for (int t = 0; t < kThreads; ++t) {
    threads.emplace_back([t] {
      const std::string text(50 + t, static_cast<char>('a' + t));
      for (int line = 0; line < kLines; ++line) {
        Logger::LogInfo("%s%d", text.c_str(), t);
      }
    });
  }
  for (std::thread& thread : threads) {
    thread.join();
  }

  std::istringstream log(folder.read("game.log").substr(3));
  std::map<std::string, int> lines;
  for (std::string line; std::getline(log, line);) {
    ++lines[line];
  }
  EXPECT_EQ(lines.size(), static_cast<size_t>(kThreads));
  for (const auto& [line, count] : lines) {
    EXPECT_EQ(count, kLines) << line;
  }
}

TEST_F(LoggerTest, BeginsAnewBeforeItFillsTheDisk) {
  Logger::initializeLogger();
  const std::string line(1 << 20, 'x');
  for (int i = 0; i < 20; ++i) {
    Logger::LogWarn("%s%d", line.c_str(), i);
  }
  const std::string log = folder.read("game.log");
  EXPECT_GT(log.size(), 2u << 20);
  EXPECT_LT(log.size(), 10u << 20);
  EXPECT_TRUE(log.starts_with("\xEF\xBB\xBF[W]x"));
  EXPECT_TRUE(log.ends_with("x19\n"));
}

TEST_F(LoggerTest, NumbersTheLinesOnScreen) {
  std::vector<std::string> shown;
  Logger::setTraceScreen([&](const char* line) { shown.push_back(line); });
  Logger::LogTraceScreen("%s");
  Logger::LogTraceScreen(std::string(200, 'x').c_str());
  ASSERT_EQ(shown.size(), 2u);
  EXPECT_THAT(shown[0], testing::MatchesRegex(R"(Log Info: Tips::\[[0-9]+\]\{_%s_\})"));
  EXPECT_EQ(shown[1].size(), 127u) << "the screen has no room for more";
}

}  // namespace
