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

}  // namespace
