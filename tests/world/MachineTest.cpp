#include "tests/world/PlayedWorld.h"

namespace {

// Fixture for faults of the computer: its clock is set back, it sleeps, or its disk is full.
class Machine : public testing::Test {
 protected:
  peer::World start() {
    return peer::World({.data = folder_.path, .content = kContentFolder, .machineClock = [this] { return clock_; }});
  }

  void passSecond(peer::World& world) {
    clock_ += kSecond;
    world.tick();
  }

  // Adds a role, which the world saves in the next second.
  void addRole(peer::World& world) { role_ = makeRole(world, "somebody", {.name = "LinChe"}).id; }
  bool isRoleSaved() const { return std::filesystem::exists(fileOfRole()); }
  // The world writes a temporary file first. A folder with the name of this file prevents it, as a full disk would.
  void fillDisk() const { std::filesystem::create_directory(fileOfRole().string() + ".new"); }
  void freeDisk() const { std::filesystem::remove(fileOfRole().string() + ".new"); }

  static constexpr int64_t kSecond = 1000, kMinute = 60 * kSecond, kHour = 60 * kMinute;  // milliseconds
  const TemporaryFolder folder_;
  int64_t clock_ = peer::systemClock();  // time of the simulated computer

 private:
  std::filesystem::path fileOfRole() const { return folder_.path / "roles" / (std::to_string(role_) + ".json"); }

  uint32_t role_ = 0;  // id
};

TEST_F(Machine, WorldTimeDoesNotGoBackWithTheClock) {
  const int64_t beginning = clock_;
  {
    peer::World world = start();
    world.tick();

    clock_ -= 8 * kHour;
    world.tick();
    EXPECT_EQ(world.now(), beginning) << "The time must stop when the clock is set back.";

    clock_ += 2 * kMinute;
    world.tick();
    EXPECT_EQ(world.now(), beginning + 2 * kMinute) << "The time must go on from where it stopped.";
  }

  peer::World restarted = start();
  EXPECT_GT(restarted.now(), beginning) << "A restart must not set the time back either.";

  clock_ += 9 * kHour;
  restarted.tick();
  EXPECT_EQ(restarted.now(), clock_) << "The world follows the clock again once it is ahead.";
}

// If the server's computer sleeps for more than three minutes, all players must log in again.
TEST_F(Machine, LongSleepEndsConnections) {
  peer::World world = start();
  const peer::Role& role = makeRole(world, "somebody", {.name = "LinChe"});
  peer::Session::Setup setup{.server = peer::ServerKind::Game};
  peer::Session session(world, setup);
  session.play(*world.roles.find(role.id));
  for (const auto& [minutes, isConnected] : {std::pair(2, true), std::pair(4, false)}) {
    clock_ += minutes * kMinute;  // passes while the computer sleeps
    world.tick();
    EXPECT_EQ(world.sessionOf(role.id) != nullptr, isConnected) << minutes << " minutes of sleep";
    EXPECT_EQ(session.isClosing(), !isConnected) << minutes << " minutes of sleep";
  }
}

TEST_F(Machine, RolesAreSavedAsSoonAsTheFullDiskHasRoomAgain) {
  peer::World world = start();
  addRole(world);
  fillDisk();
  for (int second = 0; second < 2; ++second) {
    passSecond(world);
    EXPECT_FALSE(isRoleSaved());
  }
  freeDisk();
  passSecond(world);
  EXPECT_TRUE(isRoleSaved());
}

// The disk is full for two seconds.
TEST_F(Machine, FullDiskIsLoggedOnceAndNotEverySecond) {
  peer::World world = start();
  addRole(world);
  testing::internal::CaptureStderr();
  fillDisk();
  passSecond(world);
  passSecond(world);
  freeDisk();
  passSecond(world);
  const std::string log = testing::internal::GetCapturedStderr();
  const auto loggedLines = std::ranges::count(log, '\n');
  EXPECT_EQ(loggedLines, 1) << log;
}

TEST_F(Machine, ServerEndsIfTheDiskStaysFull) {
  peer::World world = start();
  addRole(world);
  fillDisk();
  const auto playForTenMinutes = [&] {
    for (int second = 0; second < 600; ++second) {
      passSecond(world);
    }
  };
  EXPECT_THROW(playForTenMinutes(), std::exception) << "Otherwise, players would lose more and more progress.";
}

}  // namespace
