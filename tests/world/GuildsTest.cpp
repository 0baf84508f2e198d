#include "peer/areas/Guilds.h"

#include "tests/world/PlayedWorld.h"

namespace {

using peer::Guild;
using peer::GuildMember;

TEST(Guilds, TakeWhomTheirLeaderWantsAndLeaveRoomForFriends) {
  constexpr uint32_t kPower = 5000;
  PlayedWorld played;
  peer::World& world = played.world;
  Guild& guild = addGuild(world, "听潮阁", played.role->id);
  guild.leastPower = kPower;
  for (int visits = 0; visits < 30; ++visits)
    played.wait(1800);
  EXPECT_GT(guild.members.size(), 2u);
  EXPECT_LT(guild.members.size(), guild.most(world));
  for (const GuildMember& member : guild.members)
    EXPECT_TRUE(member.id == played.role->id || leadPower(world, *world.player(member.id)) >= int{kPower});
}

// Each boss is one for a guild that has grown: a few days, and none recovers before he falls.
TEST(Guilds, BeatTheirBosses) {
  PlayedWorld played;
  peer::World& world = played.world;
  const int chapters = static_cast<int>(world.tables["SociatyCopy"].size());
  Guild& guild = addGuild(world, "听潮阁", played.role->id);
  for (int chapter = 1; chapter <= chapters; ++chapter) {
    constexpr size_t kForFriends = 3;
    constexpr int kRecoversAfter = 7;
    guild.level = 2 * chapter;
    while (guild.members.size() + kForFriends < guild.most(world))
      addStranger(world, guild);
    int days = 0;
    do {
      played.wait(24 * 3600);
      played.ask(21, 17);
      ++days;
    } while (guild.bosses[chapter - 1].life > 0 && days <= kRecoversAfter);
    EXPECT_GE(days, 3) << chapter;
    EXPECT_LE(days, kRecoversAfter - 1) << chapter;
  }
}

}  // namespace
