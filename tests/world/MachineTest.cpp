#include "tests/world/PlayedWorld.h"

namespace {

// Fixture for faults of the computer: its clock is set back, it sleeps, or its disk is full.
class Machine : public testing::Test {
 protected:
  peer::World start() {
    return peer::World({.data = folder_.path, .content = kContentFolder, .machineClock = [this] { return clock_; }});
  }

  // Lets a new player enter the game.
  std::unique_ptr<peer::Session> connectPlayer(peer::World& world) {
    auto session = std::make_unique<peer::Session>(world, setup_);
    session->play(makeRole(world, "somebody", {.name = "LinChe"}));
    return session;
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

  peer::Session::Setup setup_{.server = peer::ServerKind::Game};
  uint32_t role_ = 0;  // id
};

TEST_F(Machine, WorldTimeDoesNotGoBackWithTheClock) {
  const int64_t beginning = clock_, timeOfRestart = beginning + 2 * kMinute;
  {
    peer::World beforeRestart = start();
    beforeRestart.tick();

    clock_ -= 8 * kHour;
    beforeRestart.tick();
    EXPECT_EQ(beforeRestart.now(), beginning) << "The time must stop when the clock is set back.";

    clock_ += 2 * kMinute;
    beforeRestart.tick();
    EXPECT_EQ(beforeRestart.now(), timeOfRestart) << "The time must go on from where it stopped.";
  }

  peer::World afterRestart = start();  // while the clock is still hours behind
  EXPECT_GT(afterRestart.now(), timeOfRestart - kMinute)
      << "A restart may set the time back by less than a minute, because only whole minutes are saved.";

  clock_ = beginning + kHour;  // somebody has corrected the clock
  afterRestart.tick();
  EXPECT_EQ(afterRestart.now(), clock_) << "The world must follow the corrected clock again.";
}

// If the server's computer sleeps for more than three minutes, all players must log in again.
TEST_F(Machine, LongSleepEndsConnections) {
  peer::World world = start();
  const auto session = connectPlayer(world);
  const uint32_t player = session->role->id;
  for (const auto& [minutes, isConnected] : {std::pair(2, true), std::pair(4, false)}) {
    clock_ += minutes * kMinute;  // passes while the computer sleeps
    world.tick();
    EXPECT_EQ(world.sessionOf(player) != nullptr, isConnected) << minutes << " minutes of sleep";
    EXPECT_EQ(session->isClosing(), !isConnected) << minutes << " minutes of sleep";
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
