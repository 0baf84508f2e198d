#pragma once

#include <array>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "peer/Session.h"

// The guilds, for the areas that deal with them.
namespace peer {

struct GuildMember {
  enum Post : uint8_t { Ordinary, Officer, Leader };

  uint32_t id = 0;  // of a role, or of somebody made up
  uint8_t post = Ordinary;
  uint8_t checkIn = 0;        // the best kind of today
  uint32_t contribution = 0;  // all that he has given, whatever he has bought for it since
  uint32_t away = 0;          // hours, of somebody made up
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(GuildMember, id, post, checkIn, contribution, away)
};

struct GuildBoss {
  uint32_t life = 0;
  int64_t recovers = 0;                // when he is healthy again, in milliseconds since 1970; 0: he is
  std::map<uint32_t, uint32_t> blows;  // what each member has taken from him
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(GuildBoss, life, recovers, blows)
};

struct Guild {
  uint32_t id = 0;
  std::string name;
  std::string notice;
  int level = 1;
  uint32_t experience = 0;
  uint32_t fund = 0;
  uint32_t leastPower = 0;  // of those who want to join
  int exerciseRoom = 0;     // levels; 0: not built
  int camp = 0;
  std::vector<GuildMember> members;
  std::vector<GuildBoss> bosses;  // of the chapters that are open, from the first
  int64_t today = 0;              // the day to which the fights of those who are made up belong
  uint32_t nextAsked = 0;         // of those who are made up, to join; 0: nobody was yet
  uint32_t lastSpender = 0;       // of the fund
  int64_t lastSpent = 0;          // in milliseconds since 1970
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Guild, id, name, notice, level, experience, fund, leastPower,
                                              exerciseRoom, camp, members, bosses, today, nextAsked, lastSpender,
                                              lastSpent)

  GuildMember* member(uint32_t role);
  size_t most(const World& world) const;  // members
};

struct Guilds {
  static constexpr const char* kName = "guilds";
  std::vector<Guild> all;
  uint32_t founded = 0;
  int64_t next = 0;         // when those who are made up do something again, in milliseconds since 1970
  int64_t today = 0;        // the day of their check-ins
  bool knowsGifts = false;  // of players; worlds from before know only what they have left
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Guilds, all, founded, next, today, knowsGifts)
};

// What a role has done today.
struct GuildDay {
  static constexpr const char* kName = "guildDay";
  std::array<uint8_t, 3> checkIns{};  // by kind
  uint8_t exercises = 0;
  std::map<uint32_t, uint32_t> fights;  // by chapter
  std::map<uint32_t, uint32_t> bought;  // in the guild's shop, by number
  size_t listed = 0;                    // guilds that the role was shown; the next list goes on behind them
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(GuildDay, checkIns, exercises, fights, bought, listed)
};

// With the guilds that were there before anybody played.
Guilds& guilds(World& world);
Guild* findGuild(World& world, uint32_t id);
// None when the role is in no guild.
Guild* guildOf(World& world, uint32_t role);
Guild& addGuild(World& world, const std::string& name, uint32_t leader);
// Somebody made up joins it who is in no guild yet, and strong enough. Who has left is asked again after all others.
void addBot(World& world, Guild& guild);

// A role's place in its guild, or none: then the client has been refused. `post` is the least that it needs.
struct Membership {
  Guild* guild = nullptr;
  GuildMember* member = nullptr;
  explicit operator bool() const { return member; }
};
Membership requireMembership(Session& session, GuildMember::Post post = GuildMember::Ordinary);

// What the guild gains by a member. Enough experience raises its level.
void addCapped(const World& world, Guild& guild, GuildMember& member, uint32_t contribution, uint32_t experience);
// As clients show it: at the last level, after which nothing comes, all that it takes is there.
uint32_t experienceOf(const World& world, const Guild& guild);

// What an officer pays from the guild's fund. Tells why not: officers see the same page, and where one has just paid,
// the next one doesn't know yet what his tap would buy now.
std::optional<Refusal> spend(const World& world, Guild& guild, uint32_t officer, uint32_t price);
// One level more of what a guild has built: of its camp or its exercise room. Tells why not.
std::optional<Refusal> raiseCamp(const World& world, Guild& guild, uint32_t officer);
std::optional<Refusal> raiseExerciseRoom(const World& world, Guild& guild, uint32_t officer);

// To all members who play.
void sendToGuildMembers(const World& world, const Guild& guild, uint8_t sub, const Body& body);
void sendGuild(const World& world, const Guild& guild);  // its numbers, to the same
void sendMembership(Session& session);                   // the guild's id, check-ins, contribution
// For messages about money that is paid or earned: first the purse, then all that the guild shows.
void sendGuildMoney(Session& session);

}  // namespace peer
