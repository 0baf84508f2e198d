// Activities of the bots in the guilds.
//
// - Once a day, every bot who has been online in the last 24 hours checks in to his guild.
// - Every half hour, each bot who leads a guild spends its fund on a building. If a post of an officer is vacant, he
//   gives it to the ordinary member who has earned the most contribution points.
// - Every half hour, a bot joins each guild that is led by a player. The last three places stay free for the player's
//   friends.
#include <algorithm>

#include "peer/Area.h"
#include "peer/areas/Guilds.h"

namespace peer {
namespace {

// Raises the level of the camp by one or, if the guild's level or its fund is too low for that, the level of the
// exercise room. Returns false if neither is possible.
bool raiseOneBuilding(const World& world, Guild& guild, uint32_t leaderId) {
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

// Stores the new day's check-ins of all bots: the lowest tier if a bot has been online in the last 24 hours, and
// otherwise none.
void checkInBots(const World& world, Guild& guild) {
  constexpr uint32_t kHoursPerDay = 24;
  constexpr uint8_t kLowestTier = 1;
  for (GuildMember& member : guild.members) {
    if (!member.isBot()) continue;
    member.checkIn = 0;
    if (member.away < kHoursPerDay) addCheckIn(world, guild, member, kLowestTier);
  }
}

// Does the work of a leader who is a bot.
void manageGuild(const World& world, Guild& guild, uint32_t leaderId) {
  const bool hasBuilt = raiseOneBuilding(world, guild, leaderId);
  promoteBestMember(world, guild);
  if (hasBuilt) sendGuildUpdate(world, guild);
}

// Lets a bot join the guild of a player, unless only the places for the player's friends are free.
void addBotIfRoom(World& world, Guild& guild) {
  constexpr size_t kPlacesForFriends = 3;
  const bool hasRoomForBots = guild.members.size() + kPlacesForFriends < guild.memberLimit(world);
  if (!hasRoomForBots) return;
  addBot(world, guild);
  sendGuildUpdate(world, guild);
}

// Lets the bots act in all guilds every half hour.
void actIfDue(World& world) {
  constexpr int64_t kInterval = 30 * 60 * 1000;  // milliseconds
  Guilds& guilds = peer::guilds(world);
  int64_t& timeOfNextActions = guilds.next;
  int64_t& dayOfLastActions = guilds.today;
  if (timeOfNextActions > world.now()) return;

  const bool isFirstCall = timeOfNextActions == 0;
  const bool isNewDay = dayOfLastActions != world.today();
  timeOfNextActions = world.now() + kInterval;
  dayOfLastActions = world.today();
  if (isFirstCall) return;  // in a new world, the bots wait for half an hour

  for (Guild& guild : guilds.all) {
    if (isNewDay) checkInBots(world, guild);
    const GuildMember* leader = guild.findLeader();
    if (!leader) continue;
    if (leader->isBot()) {
      manageGuild(world, guild, leader->id);
    } else {
      addBotIfRoom(world, guild);
    }
  }
}

const AddArea guildBots({.everySecond = actIfDue});

}  // namespace
}  // namespace peer
