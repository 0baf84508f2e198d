#include <set>

#include "tests/world/PlayedWorld.h"

namespace {

TEST(Bots, ShareNoName) {
  const PlayedWorld played;
  std::set<std::string> names;
  for (uint32_t number = 1; number <= peer::Bots::kLast; ++number) {
    EXPECT_TRUE(names.insert(played.world.player(number)->name).second) << number;
  }
  EXPECT_EQ(played.world.player(200)->name, "方归鸿") << "as in each world before";
  EXPECT_TRUE(played.world.isNameTaken(*names.begin())) << "nor with players";
}

}  // namespace
