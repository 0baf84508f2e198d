// Actions of the bots in the guilds.
//
// - Each day, a bot checks in to his guild, unless he hasn't been online for a day.
// - Every half an hour, each bot who leads a guild spends its fund on a building. If a post of an officer is vacant, he
//   gives it to the ordinary member who has earned the most contribution points.
// - Every half an hour, a bot joins each guild that is led by a player. The last three places are left to the player's
//   friends.
#include <algorithm>

#include "peer/Area.h"
#include "peer/areas/Guilds.h"

namespace peer {
namespace {

// Raises the level of the camp, if the guild's level and its fund allow that. Otherwise tries the same with the
// exercise room. Returns whether one of the buildings has a new level.
bool build(const World& world, Guild& guild, uint32_t leaderId) {
  const std::optional<Refusal> campRefusal = raiseCamp(world, guild, leaderId);
  if (!campRefusal) return true;
  const std::optional<Refusal> exerciseRoomRefusal = raiseExerciseRoom(world, guild, leaderId);
  return !exerciseRoomRefusal;
}

// Makes the ordinary member with the highest contribution an officer, if the post is vacant.
void promoteBestMember(const World& world, Guild& guild) {
  std::vector<GuildMember*> ordinaryMembers;
  for (GuildMember& member : guild.members) {
    if (member.post == GuildMember::Ordinary) ordinaryMembers.push_back(&member);
  }
  if (ordinaryMembers.empty() || !guild.hasVacantOfficerPost(world)) return;

  GuildMember& best = **std::ranges::max_element(ordinaryMembers, {}, &GuildMember::contribution);
  best.post = GuildMember::Officer;
  sendPost(world, guild, best);
}

void checkInBots(const World& world, Guild& guild) {
  constexpr uint32_t kHoursPerDay = 24;
  constexpr uint8_t kLowestTier = 1;
  for (GuildMember& member : guild.members) {
    if (!member.isBot()) continue;
    member.checkIn = 0;
    if (member.away < kHoursPerDay) addCheckIn(world, guild, member, kLowestTier);
  }
}

// If the guild's leader is a bot, lets him manage the guild. If he is a player, lets a bot join.
void developGuild(World& world, Guild& guild) {
  constexpr size_t kPlacesForFriends = 3;
  const GuildMember* leader = guild.findLeader();
  if (!leader) return;

  if (leader->isBot()) {
    const bool hasBuilt = build(world, guild, leader->id);
    promoteBestMember(world, guild);
    if (hasBuilt) sendGuildUpdate(world, guild);
    return;
  }

  const bool hasRoomForBots = guild.members.size() + kPlacesForFriends < guild.memberLimit(world);
  if (!hasRoomForBots) return;
  addBot(world, guild);
  sendGuildUpdate(world, guild);
}

void developGuilds(World& world) {
  constexpr int64_t kPause = 30 * 60 * 1000;  // milliseconds
  Guilds& guilds = peer::guilds(world);
  if (guilds.next > world.now()) return;

  const bool isFirstCall = guilds.next == 0;
  const bool isNewDay = guilds.today != world.today();
  guilds.next = world.now() + kPause;
  guilds.today = world.today();
  if (isFirstCall) return;  // in a new world, the bots begin after a pause

  for (Guild& guild : guilds.all) {
    if (isNewDay) checkInBots(world, guild);
    developGuild(world, guild);
  }
}

const AddArea guildBots({.everySecond = developGuilds});

}  // namespace
}  // namespace peer
