// The bots in the guilds, and the growth of guilds by themselves.
//
// - Each day, the bots check in to their guilds, except those who haven't been online for a day.
// - Every half an hour, the bots who lead a guild spend its fund on a building, and promote the member who has earned
//   most contribution points to a vacant post.
// - Every half an hour, a bot joins each guild that is led by a player. The last three places are left to the player's
//   friends.
#include <algorithm>

#include "peer/Area.h"
#include "peer/areas/Guilds.h"

namespace peer {
namespace {

// Raises the level of the camp or else of the exercise room, if the guild's level and its fund allow that. Returns
// whether they did.
bool build(const World& world, Guild& guild, uint32_t leaderId) {
  const bool isCampRaised = !raiseCamp(world, guild, leaderId).has_value();
  if (isCampRaised) return true;
  return !raiseExerciseRoom(world, guild, leaderId).has_value();
}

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

// Lets the guild's leader manage the guild if he is a bot. Otherwise lets a bot join.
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

  const bool hasRoomForBots = guild.members.size() + kPlacesForFriends < guild.most(world);
  if (!hasRoomForBots) return;
  addBot(world, guild);
  sendGuildUpdate(world, guild);
}

void developGuilds(World& world) {
  constexpr int64_t kPause = 30 * 60 * 1000;  // milliseconds
  Guilds& guilds = peer::guilds(world);
  if (guilds.next > world.now()) return;

  const bool isNewWorld = guilds.next == 0;
  const bool isNewDay = guilds.today != world.today();
  guilds.next = world.now() + kPause;
  guilds.today = world.today();
  if (isNewWorld) return;

  for (Guild& guild : guilds.all) {
    if (isNewDay) checkInBots(world, guild);
    developGuild(world, guild);
  }
}

const AddArea guildBots({.everySecond = developGuilds});

}  // namespace
}  // namespace peer
