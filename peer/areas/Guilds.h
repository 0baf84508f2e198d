#pragma once

#include <array>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "peer/Session.h"

// The guilds of the server, and functions for all areas that deal with them. A new server already has some guilds, and
// most members are bots.
//
// Members earn *contribution points* for their guild. The guild's fund receives the same number of points.
namespace peer {

// A player or a bot who belongs to a guild.
struct GuildMember {
  enum Post : uint8_t { Ordinary, Officer, Leader };  // the highest post last

  uint32_t id = 0;  // role id
  uint8_t post = Ordinary;
  // A *check-in* is a daily donation to the guild, in one of three tiers. This is the highest tier of the member's
  // check-ins on the last day on which he was online, or 0 if there were none.
  uint8_t checkIn = 0;
  // Sum of all contribution points that the member has earned in this guild. Purchases reduce only Role::contribution,
  // the points that a player can spend.
  uint32_t contribution = 0;
  // Hours since the member was last online. Stored only for bots.
  uint32_t away = 0;
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(GuildMember, id, post, checkIn, contribution, away)

  bool isBot() const { return id < Roles::kFirstId; }
};

// The boss of a chapter in a guild's dungeon.
struct GuildBoss {
  uint32_t life = 0;  // 0 while he is defeated
  // Time at which the boss gets his full life back, in milliseconds since 1970. 0 before the first attack on him.
  int64_t recovers = 0;
  std::map<uint32_t, uint32_t> blows;  // total damage by role id
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(GuildBoss, life, recovers, blows)
};

// A group of players with a common fund, from which its officers pay for buildings.
struct Guild {
  uint32_t id = 0;
  std::string name;
  std::string notice;

  int level = 1;
  uint32_t experience = 0;  // towards the next level
  uint32_t fund = 0;        // contribution points
  uint32_t leastPower = 0;  // combat power that a new member's lead hero needs

  // Levels of the buildings, or 0 before they are built.
  int exerciseRoom = 0;
  int camp = 0;  // the trade camp

  std::vector<GuildMember> members;
  std::vector<GuildBoss> bosses;  // bosses of the dungeon's open chapters, from chapter 1 on
  int64_t today = 0;              // day on which the bots last fought in the dungeon, in days since 1970
  uint32_t nextAsked = 0;         // id of the bot whom addBot tries next, or 0 before its first call

  // The officer who last paid from the fund, and the time of this payment.
  uint32_t lastSpender = 0;  // role id
  int64_t lastSpent = 0;     // milliseconds since 1970

  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Guild, id, name, notice, level, experience, fund, leastPower,
                                              exerciseRoom, camp, members, bosses, today, nextAsked, lastSpender,
                                              lastSpent)

  // Returns the member with this role id, or null.
  GuildMember* findMember(uint32_t roleId);
  // Returns the leader, or null in a guild without one.
  GuildMember* findLeader();
  // Returns the highest number of members at the guild's level.
  size_t memberLimit(const World& world) const;
  // Returns whether the guild can have one more officer at its level.
  bool hasVacantOfficerPost(const World& world) const;
};

// All guilds of the server.
struct Guilds {
  static constexpr const char* kName = "guilds";

  std::vector<Guild> all;
  uint32_t founded = 0;  // number of guilds that were ever founded

  int64_t next = 0;   // time of the bots' next actions, in milliseconds since 1970
  int64_t today = 0;  // day on which the bots last checked in, in days since 1970

  // Whether `GuildMember::contribution` is stored for players, too. Older servers stored it only for bots.
  bool knowsGifts = false;

  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Guilds, all, founded, next, today, knowsGifts)
};

// A role's actions in its guild today.
struct GuildDay {
  static constexpr const char* kName = "guildDay";

  std::array<uint8_t, 3> checkIns{};    // numbers of check-ins in tiers 1, 2 and 3
  uint8_t exercises = 0;                // number of exercises in the exercise room
  std::map<uint32_t, uint32_t> fights;  // number of attacks on bosses of the guild's dungeon, by chapter
  std::map<uint32_t, uint32_t> bought;  // number of purchases in the guild's shop, by goods number

  // Index in Guilds::all of the guild with which the role's next list of guilds begins. In contrast to the other
  // fields, it isn't reset on a new day.
  size_t listed = 0;
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(GuildDay, checkIns, exercises, fights, bought, listed)
};

// Returns contribution points as a price or a reward.
inline Thing contributionPoints(uint32_t count) { return {Thing::Contribution, 0, count}; }

// --- Guilds and members ---

// Returns all guilds of the server. The first call in a new world creates the guilds that exist from the beginning.
Guilds& guilds(World& world);

// Both return null if there is no such guild.
Guild* findGuildById(World& world, uint32_t id);
Guild* findGuildByMember(World& world, uint32_t roleId);

// Adds a guild whose only member is its leader.
Guild& addGuild(World& world, const std::string& name, uint32_t leaderId);

// Adds a bot who is in no guild and has the required combat power. Adds none if there is no such bot. Tries all bots in
// turn, so a bot who was expelled comes back only after all others had a chance to join.
void addBot(World& world, Guild& guild);

// A role's guild, and its entry in the list of members. Either both pointers are null or neither is.
struct Membership {
  Guild* guild = nullptr;
  GuildMember* member = nullptr;
  explicit operator bool() const { return member; }
};
// Returns the membership of the session's role. Refuses the request and returns null pointers if the role is in no
// guild, or if its post is lower than `lowestPost`.
Membership requireMembership(Session& session, GuildMember::Post lowestPost = GuildMember::Ordinary);

// --- Growth of a guild ---

// Adds contribution points to the member's sum and to the guild's fund, and experience to the guild. The guild's level
// rises if the experience is sufficient. The points that a player can spend (Role::contribution) don't change.
void addContribution(const World& world, Guild& guild, GuildMember& member, uint32_t contribution, uint32_t experience);

// Columns of SociatySigninAward: what a check-in costs and brings. The table has a row for each tier.
namespace CheckInColumn {
enum : size_t { Price = 1, Contribution = 3, Experience = 4 };
}
// Stores a member's check-in, and calls addContribution with the contribution points and the experience that it brings.
// `tier` is the tier of the check-in, from 1 to 3.
void addCheckIn(const World& world, Guild& guild, GuildMember& member, uint8_t tier);

// The next three functions pay from the guild's fund. They return nothing on success. Otherwise, they change nothing
// and return the reason for the refusal.

// Subtracts a price from the fund. For a few seconds after an officer has paid, refuses the payments of other officers:
// their clients may still show the old level of the building, so they would buy a second level by mistake.
std::optional<Refusal> spendFund(const World& world, Guild& guild, uint32_t officerId, uint32_t price);
// Raise the level of the trade camp or the exercise room by one.
std::optional<Refusal> raiseCamp(const World& world, Guild& guild, uint32_t officerId);
std::optional<Refusal> raiseExerciseRoom(const World& world, Guild& guild, uint32_t officerId);

// --- Messages ---

// Returns the fields that all messages about a guild have in common: its number of members, level, experience, fund,
// required combat power and number of open dungeon chapters.
Body guildNumbers(const World& world, const Guild& guild);

// Sends a message of main id 21 to all members who are online.
void sendToGuildMembers(const World& world, const Guild& guild, uint8_t subId, const Body& body);
// Sends the fields of guildNumbers() and the levels of the guild's buildings to all members who are online.
void sendGuildUpdate(const World& world, const Guild& guild);
// Reports a member's new post, such as officer, to all members who are online.
void sendPost(const World& world, const Guild& guild, const GuildMember& member);

// Sends a player the id of his guild, the contribution points that he can spend, and the number of today's check-ins.
void sendMembership(Session& session);

// Sends everything that can change when a player pays or earns something in his guild: his money and his membership to
// the player himself, and a guild update to all members.
void sendGuildBalances(Session& session);

}  // namespace peer
