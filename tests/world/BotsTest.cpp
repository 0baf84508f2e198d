#include <set>

#include "tests/world/PlayedWorld.h"

namespace {

TEST(Bots, NamesAreUniquePermanentAndReserved) {
  constexpr uint32_t kSomeBot = 200;
  const PlayedWorld played;
  std::set<std::string> names;
  for (uint32_t number = 1; number <= peer::Bots::kLast; ++number) {
    EXPECT_TRUE(names.insert(played.world.player(number)->name).second) << "bot " << number;
  }
  EXPECT_EQ(played.world.player(kSomeBot)->name, "方归鸿") << "A bot must have the same name in all worlds.";
  EXPECT_TRUE(played.world.isNameTaken(*names.begin())) << "Players can't take the name of a bot.";
}

}  // namespace
