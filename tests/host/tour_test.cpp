#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sys/wait.h>

#include <array>
#include <cstdio>
#include <filesystem>
#include <string>

#include "tests/peer/ServedContent.h"

using testing::HasSubstr;

namespace {

// Runs the game's program with a tour: a file with steps, which the program plays like a person. host/Tour.h explains
// the steps. Most tests show a small layout in place of the game.
class TourTest : public testing::Test {
 protected:
  void SetUp() override {
    temporary_.write("page.layout", R"(<node>
      <input name="account" at="240 700" box="200 40"/>
      <scroll name="list" at="0 100" box="480 200" content="480 1000">
        <label name="firstRow" at="240 950" text="one"/>
        <label name="lastRow" at="240 50" text="nine"/>
      </scroll>
      <label name="twice" at="240 500" text="below"/>
      <label name="twice" at="240 500" text="above"/>
      <label name="hidden" at="240 500" text="x" visible="no"/>
      <label name="parked" at="4800 500" text="x"/>
    </node>)");
  }
  static constexpr const char* kVisibleNodes = "account list firstRow twice twice";  // names in this layout

  // These functions run the program and return its exit status. They store its output in output_.
  int play(const std::string& steps, const std::string& options) {
    temporary_.write("steps.tour", steps);
    return run("--headless --data " + folder_ + " --tour " + folder_ + "steps.tour " + options);
  }
  int play(const std::string& steps) { return play(steps, "--content " + folder_ + " --layout page.layout"); }
  // Plays the steps in the real game, but without servers.
  int playTourInGame(const std::string& steps) {
    const TemporaryFolder served;
    serveContent(served.path);  // the servers end at once, but the content stays
    const std::filesystem::path content = std::filesystem::relative(served.path / "content");  // may also be absolute
    return play(steps, "--content " + content.string());
  }

  int run(const std::string& options) {
    const std::string command = "\"" + kGameProgram + "\" " + options + " 2>&1";
    output_.clear();
    FILE* program = popen(command.c_str(), "r");
    std::array<char, 1000> part;
    while (std::fgets(part.data(), part.size(), program)) {
      output_ += part.data();
    }
    return WEXITSTATUS(pclose(program));
  }

  const TemporaryFolder temporary_;
  const std::string folder_ = temporary_.path.string() + "/";
  std::string output_;
};

TEST_F(TourTest, StepsTapDragTypeAndReadAsAPersonDoes) {
  const std::string picture = folder_ + "shots/end.png";
  const std::string steps = R"(
# Tours see only nodes that are visible and on the screen. If two have the same name, the topmost one counts.
wait firstRow
gone lastRow
gone hidden
gone parked
type account somebody else
text account somebody else
type account me
text account me
text twice above

# Drags scroll the list to its end.
drag 240 110 240 290
drag 240 110 240 290
drag 240 110 240 290
drag 240 110 240 290
drag 240 110 240 290
gone firstRow
wait lastRow 2

# Finger 2 rests in a corner, while finger 1 scrolls the list to its beginning, and then back to its end.
down 1 240 290
down 2 5 5
move 1 240 110
move 1 240 -900
lift 2
lift 1
run 1
wait firstRow 2
down 1 240 110
move 1 240 1110
run 0.2
lift 1
wait lastRow 2

tap lastRow
tap 5 5
key back
key menu
run 0.5
saveplayer
compareplayer
shot )";
  EXPECT_EQ(play(steps + picture + "\n"), 0) << output_;
  EXPECT_TRUE(std::filesystem::exists(picture));
}

TEST_F(TourTest, TheProgramExplainsItsOptionsAndRejectsWrongValues) {
  EXPECT_EQ(run("--help"), 0);
  EXPECT_THAT(output_, HasSubstr("--content DIR"));
  constexpr int kWrongUsage = 2;  // exit status
  EXPECT_EQ(run("--size large"), kWrongUsage);
  EXPECT_THAT(output_, HasSubstr("\"large\" is not a valid value for --size\n"));
}

TEST_F(TourTest, TheProgramFailsWithoutADisplay) {
  EXPECT_EQ(run("--content " + folder_ + " --data " + folder_ + " --layout page.layout"), 1);
  EXPECT_THAT(output_, HasSubstr("there is no display"));
}

TEST_F(TourTest, TheTerminalShowsOnlyErrors) {
  const std::string runForOneSecond = "run 1\n";
  EXPECT_EQ(playTourInGame(runForOneSecond), 0);
  EXPECT_THAT(output_, testing::StartsWith("http response failed: update_cfg"))
      << "the update check finds no server, which is an error";
  EXPECT_THAT(output_, testing::Not(HasSubstr("successful"))) << "the game reports successes only in its own log";
}

// Each step consists of a command and its arguments, such as the name of a node and the seconds to wait for it.
TEST_F(TourTest, AFailedStepEndsTheTourAndIsReportedWithTheVisibleNodes) {
  struct Case {
    const char *step, *reason;
  };
  constexpr Case kCases[] = {
      {"wait missing 0.1", "the node is not visible"},
      {"gone firstRow 0.1", "the node is still visible"},
      {"jump firstRow", "there is no such step"},
      {"type firstRow x", "the node is not an input field"},
      {"page 999", "there is no such page"},
      {"noreply", "no reply is pending"},
      {"lift 3", "the finger is not down"},
      {"shot /dev/null/x.png", "the screenshot cannot be saved"},
  };
  constexpr int kFailure = 1;  // exit status
  const std::string stepBefore = "run 0.1\n";
  const std::string endlessStepAfter = "run 1000000\n";    // the test would never end if this step began
  const std::string placeOfFailedStep = "steps.tour:2: ";  // file and line
  for (const auto& [step, reason] : kCases) {
    EXPECT_EQ(play(stepBefore + step + "\n" + endlessStepAfter), kFailure);
    EXPECT_THAT(output_, HasSubstr(placeOfFailedStep + step + ": " + reason + "\n"));
    EXPECT_THAT(output_, HasSubstr(std::string("Visible nodes: ") + kVisibleNodes + "\n"));
  }
}

}  // namespace
