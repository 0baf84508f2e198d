#include <set>

#include "tests/world/PlayedWorld.h"

namespace {

TEST(Bots, NamesAreUniqueAndDoNotChange) {
  const PlayedWorld played;
  std::set<std::string> names;
  for (uint32_t number = 1; number <= peer::Bots::kLast; ++number) {
    EXPECT_TRUE(names.insert(played.world.player(number)->name).second) << "bot " << number;
  }
  EXPECT_EQ(played.world.player(200)->name, "方归鸿") << "A bot keeps his name in all worlds.";
  EXPECT_TRUE(played.world.isNameTaken(*names.begin())) << "Players can't take the name of a bot.";
}

}  // namespace
