#include <gtest/gtest.h>

#include <cstdlib>
#include <fstream>
#include <iterator>
#include <memory>
#include <string>

#include "tests/peer/ServedContent.h"
#include "tests/support/Places.h"

namespace {

// Plays the tours of this folder with the real program, against servers of its own.
class Tours : public testing::Test {
 protected:
  int play(const std::string& tour) {
    const std::string folder = folder_.path;
    return std::system(("cd " + kSourceFolder + " && " + kGameProgram + " --headless --content " + folder +
                        "/content --data " + folder + "/player --tour tests/tours/" + tour + " >&2")
                           .c_str());
  }

  // Gives the only role other numbers while the servers are off.
  void changeRole(int level, int experience) {
    servers_.reset();
    const std::filesystem::path file = *std::filesystem::directory_iterator(folder_.path / "roles");
    std::ifstream in(file);
    std::string role(std::istreambuf_iterator<char>(in), {});
    const auto set = [&](const std::string& mark, int value) {
      const size_t begin = role.find(mark) + mark.size();
      role.replace(begin, role.find(',', begin) - begin, std::to_string(value));
    };
    set("\n \"level\": ", level);
    set("\n \"experience\": ", experience);
    std::ofstream(file) << role;
    servers_ = std::make_unique<Peer>(folder_.path);
  }

  TemporaryFolder folder_;
  std::unique_ptr<Peer> servers_ = serveContent(folder_.path);
};

TEST_F(Tours, ANewcomerPlaysAndComesBack) {
  ASSERT_EQ(play("first-login.tour"), 0);
  EXPECT_EQ(play("returning.tour"), 0);
}

TEST_F(Tours, BattlesFollowEachOther) {
  ASSERT_EQ(play("first-login.tour"), 0);
  changeRole(9, 1380);
  EXPECT_EQ(play("battle.tour"), 0);
}

TEST_F(Tours, TheBackKeyAsksWhetherToQuit) { EXPECT_EQ(play("quit.tour"), 0); }

}  // namespace
