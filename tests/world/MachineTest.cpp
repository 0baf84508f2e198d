#include "tests/world/PlayedWorld.h"

namespace {

// What the machine does to the world: its clock is put back, it sleeps, its disk is full.
class Machine : public testing::Test {
 protected:
  peer::World start() {
    return peer::World({.data = folder_.path, .content = kContentFolder, .machineClock = [this] { return clock_; }});
  }

  static constexpr int64_t kMinute = 60'000, kHour = 60 * kMinute;
  const TemporaryFolder folder_;
  int64_t clock_ = peer::systemClock();
};

TEST_F(Machine, IsNotFollowedWhenItsClockIsPutBack) {
  const int64_t begin = clock_;
  {
    peer::World world = start();
    world.tick();
    clock_ -= 8 * kHour;
    world.tick();
    EXPECT_EQ(world.now(), begin);
    clock_ += 2 * kMinute;
    world.tick();
    EXPECT_EQ(world.now(), begin + 2 * kMinute) << "it goes on from there";
  }
  peer::World later = start();
  EXPECT_GT(later.now(), begin) << "so it does with the next start";
  clock_ += 9 * kHour;
  later.tick();
  EXPECT_EQ(later.now(), clock_) << "it is later than the world by now";
}

TEST_F(Machine, EndsTheConnectionsWhenItHasSlept) {
  peer::World world = start();
  const peer::Role& role = makeRole(world, "somebody", {.name = "LinChe"});
  peer::Session::Setup setup{.server = peer::ServerKind::Game};
  peer::Session session(world, setup);
  session.play(*world.roles.find(role.id));
  for (const auto& [minutes, isThere] : {std::pair(2, true), std::pair(11, false)}) {
    clock_ += minutes * kMinute;
    world.tick();
    EXPECT_EQ(world.sessionOf(role.id) != nullptr, isThere) << minutes;
    EXPECT_EQ(session.isClosing(), !isThere) << minutes;
  }
}

TEST_F(Machine, MayHaveAFullDiskForAWhile) {
  peer::World world = start();
  const uint32_t role = makeRole(world, "somebody", {.name = "LinChe"}).id;
  const std::filesystem::path file = folder_.path / "roles" / (std::to_string(role) + ".json");
  std::filesystem::create_directory(file.string() + ".new");  // where it would be written
  testing::internal::CaptureStderr();
  for (const bool isFull : {true, true, false}) {
    if (!isFull) std::filesystem::remove(file.string() + ".new");
    clock_ += 1000;
    world.tick();
    EXPECT_EQ(std::filesystem::exists(file), !isFull);
  }
  const std::string words = testing::internal::GetCapturedStderr();
  EXPECT_EQ(std::ranges::count(words, '\n'), 1) << words;

  std::filesystem::create_directory(file.string() + ".new");
  world.roles.find(role)->silver += 1;
  const auto playOn = [&] {
    for (int second = 0; second < 600; ++second) {
      clock_ += 1000;
      world.tick();
    }
  };
  EXPECT_THROW(playOn(), std::exception) << "he would lose it all";
}

}  // namespace
