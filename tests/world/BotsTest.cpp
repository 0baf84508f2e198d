#include <set>

#include "tests/world/PlayedWorld.h"

namespace {

TEST(Bots, NoTwoBotsHaveTheSameName) {
  const PlayedWorld played;
  std::set<std::string> names;
  for (uint32_t number = 1; number <= peer::Bots::kLast; ++number) {
    const std::string& name = played.world.player(number)->name;
    const bool isNew = names.insert(name).second;
    EXPECT_TRUE(isNew) << "Bot " << number << " has the name of another bot: " << name;
  }
}

TEST(Bots, NamesAreTheSameInAllWorlds) {
  constexpr uint32_t kSomeBot = 200;
  const PlayedWorld played;
  EXPECT_EQ(played.world.player(kSomeBot)->name, "方归鸿") << "This bot must have the same name in every world.";
}

TEST(Bots, PlayersCannotTakeTheNameOfABot) {
  const PlayedWorld played;
  const std::string nameOfFirstBot = played.world.player(1)->name;
  EXPECT_TRUE(played.world.isNameTaken(nameOfFirstBot));
}

}  // namespace
