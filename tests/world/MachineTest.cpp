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

  std::filesystem::path fileOf(uint32_t role) const {
    return folder_.path / "roles" / (std::to_string(role) + ".json");
  }
  // The world writes a temporary file first. A folder with the name of this file prevents it, as a full disk would.
  void fillDisk(uint32_t role) const { std::filesystem::create_directory(fileOf(role).string() + ".new"); }
  void freeDisk(uint32_t role) const { std::filesystem::remove(fileOf(role).string() + ".new"); }

  static constexpr int64_t kSecond = 1000, kMinute = 60 * kSecond, kHour = 60 * kMinute;  // milliseconds
  const TemporaryFolder folder_;
  int64_t clock_ = peer::systemClock();  // time of the simulated computer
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

// The computer first sleeps for two minutes, and then for eleven.
TEST_F(Machine, LongSleepEndsConnections) {
  peer::World world = start();
  const peer::Role& role = makeRole(world, "somebody", {.name = "LinChe"});
  peer::Session::Setup setup{.server = peer::ServerKind::Game};
  peer::Session session(world, setup);
  session.play(*world.roles.find(role.id));
  for (const auto& [minutes, isConnected] : {std::pair(2, true), std::pair(11, false)}) {
    clock_ += minutes * kMinute;
    world.tick();
    EXPECT_EQ(world.sessionOf(role.id) != nullptr, isConnected) << minutes << " minutes of sleep";
    EXPECT_EQ(session.isClosing(), !isConnected) << minutes << " minutes of sleep";
  }
}

TEST_F(Machine, RolesAreSavedAsSoonAsTheFullDiskHasRoomAgain) {
  peer::World world = start();
  const uint32_t role = makeRole(world, "somebody", {.name = "LinChe"}).id;
  fillDisk(role);
  testing::internal::CaptureStderr();
  for (int second = 0; second < 2; ++second) {
    passSecond(world);
    EXPECT_FALSE(std::filesystem::exists(fileOf(role)));
  }
  freeDisk(role);
  passSecond(world);
  EXPECT_TRUE(std::filesystem::exists(fileOf(role)));
  const std::string log = testing::internal::GetCapturedStderr();
  EXPECT_EQ(std::ranges::count(log, '\n'), 1) << "The full disk must be logged once, not every second:\n" << log;
}

TEST_F(Machine, ServerEndsIfTheDiskStaysFull) {
  peer::World world = start();
  fillDisk(makeRole(world, "somebody", {.name = "LinChe"}).id);
  const auto playForTenMinutes = [&] {
    for (int second = 0; second < 600; ++second) {
      passSecond(world);
    }
  };
  EXPECT_THROW(playForTenMinutes(), std::exception) << "Otherwise, players would lose more and more progress.";
}

}  // namespace
