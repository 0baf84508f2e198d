#include <gtest/gtest.h>

#include <cstdlib>
#include <fstream>
#include <iterator>
#include <string>

#include "tests/peer/PeerProgram.h"

namespace {

namespace fs = std::filesystem;

std::string read(const fs::path& file) {
  std::ifstream in(file);
  return {std::istreambuf_iterator<char>(in), {}};
}

// Replaces what stands behind the mark, up to one of the ends.
void replaceBehind(std::string& text, const std::string& mark, const std::string& value, const char* ends) {
  const size_t begin = text.find(mark) + mark.size();
  text.replace(begin, text.find_first_of(ends, begin) - begin, value);
}

// Plays the tours of this folder with the real program, against servers of its own.
class Tours : public testing::Test {
 protected:
  // The game's content with other addresses in its configuration.
  void SetUp() override {
    const fs::path source = HALVORN_CONTENT_DIR, content = folder_.path / "content";
    fs::create_directories(content / "localization");
    for (const fs::directory_entry& entry : fs::directory_iterator(source)) {
      if (entry.path().filename() != "localization") fs::create_symlink(entry, content / entry.path().filename());
    }
    fs::create_symlink(source / "localization/chs", content / "localization/chs");

    servers_ = std::make_unique<Peer>(folder_.path);
    std::string configuration = read(source / "localization/config.xml");
    const auto set = [&](const std::string& mark, const std::string& value) {
      replaceBehind(configuration, mark, value, "</");
    };
    set("<key>handshakeKey</key><string>", Peer::kKey);
    set("<key>unknown</key><string>", "127.0.0.1:" + std::to_string(servers_->loginPort()));
    set("<key>android</key><string>http://", "127.0.0.1:" + std::to_string(servers_->webPort()));
    std::ofstream(content / "localization/config.xml") << configuration;
  }

  int play(const std::string& tour) {
    const std::string folder = folder_.path;
    return std::system(("cd " HALVORN_SOURCE_DIR " && " HALVORN_PROGRAM " --headless --content " + folder +
                        "/content --data " + folder + "/player --tour tests/tours/" + tour + " >&2")
                           .c_str());
  }

  // Gives the only role other numbers while the servers are off.
  void changeRole(int level, int experience) {
    servers_.reset();
    const fs::path file = *fs::directory_iterator(folder_.path / "roles");
    std::string role = read(file);
    replaceBehind(role, "\n \"level\": ", std::to_string(level), ",");
    replaceBehind(role, "\n \"experience\": ", std::to_string(experience), ",");
    std::ofstream(file) << role;
    servers_ = std::make_unique<Peer>(folder_.path);
  }

  TemporaryFolder folder_;
  std::unique_ptr<Peer> servers_;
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

}  // namespace
