#pragma once

#include <array>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "peer/Session.h"

// The guilds, for all areas that deal with them. Some guilds exist before anybody plays. Most members are bots.
namespace peer {

// A player or a bot who belongs to a guild.
struct GuildMember {
  enum Post : uint8_t { Ordinary, Officer, Leader };

  uint32_t id = 0;  // role id
  uint8_t post = Ordinary;
  // Highest tier of the member's check-ins on his last day online, or 0 without a check-in.
  uint8_t checkIn = 0;
  // All contribution points that the member has ever earned. Purchases reduce only Role::contribution.
  uint32_t contribution = 0;
  uint32_t away = 0;  // hours since a bot was last online
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(GuildMember, id, post, checkIn, contribution, away)

  bool isBot() const { return id < Roles::kFirstId; }
};

// The boss of a chapter in a guild's dungeon.
struct GuildBoss {
  uint32_t life = 0;
  // Time at which the boss recovers, in milliseconds since 1970. 0 if nobody has hit him yet.
  int64_t recovers = 0;
  std::map<uint32_t, uint32_t> blows;  // damage by role id
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(GuildBoss, life, recovers, blows)
};

// A group of players with common funds, which its officers spend on buildings.
struct Guild {
  uint32_t id = 0;
  std::string name;
  std::string notice;

  int level = 1;
  uint32_t experience = 0;  // towards the next level
  uint32_t fund = 0;
  uint32_t leastPower = 0;  // combat power that the lead heroes of new members need

  // Levels of the buildings, or 0 before they are built.
  int exerciseRoom = 0;
  int camp = 0;

  std::vector<GuildMember> members;
  std::vector<GuildBoss> bosses;  // of the open chapters of the dungeon, the first chapter first
  int64_t today = 0;              // day of the bots' last fights in the dungeon, in days since 1970
  uint32_t nextAsked = 0;         // id of the next bot that addBot asks, or 0 before the first bot

  // The last payment from the fund.
  uint32_t lastSpender = 0;  // role id
  int64_t lastSpent = 0;     // milliseconds since 1970

  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Guild, id, name, notice, level, experience, fund, leastPower,
                                              exerciseRoom, camp, members, bosses, today, nextAsked, lastSpender,
                                              lastSpent)

  // Returns the member with this role id, or null.
  GuildMember* member(uint32_t roleId);
  // Returns the leader, or null in a guild without one.
  GuildMember* findLeader();
  // Returns the highest number of members at the guild's level.
  size_t most(const World& world) const;
  // Returns whether the guild can have one more officer at its level.
  bool hasVacantOfficerPost(const World& world) const;
};

// All guilds of the server.
struct Guilds {
  static constexpr const char* kName = "guilds";

  std::vector<Guild> all;
  uint32_t founded = 0;  // number of guilds that were ever founded

  int64_t next = 0;   // time of the bots' next actions, in milliseconds since 1970
  int64_t today = 0;  // day of the bots' last check-ins, in days since 1970

  // Whether the members' `contribution` is valid for players. Older servers stored it only for bots.
  bool knowsGifts = false;

  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Guilds, all, founded, next, today, knowsGifts)
};

// What a role has done today with its guild.
struct GuildDay {
  static constexpr const char* kName = "guildDay";

  std::array<uint8_t, 3> checkIns{};    // number of check-ins by tier - 1
  uint8_t exercises = 0;                // in the exercise room
  std::map<uint32_t, uint32_t> fights;  // number of fights in the guild's dungeon, by chapter
  std::map<uint32_t, uint32_t> bought;  // number of purchases in the guild's shop, by goods number
  size_t listed = 0;                    // index in Guilds::all where the next guild list begins; kept overnight
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(GuildDay, checkIns, exercises, fights, bought, listed)
};

// --- Guilds and members ---

// Returns all guilds of the server. The first call in a new world creates the guilds that exist from the beginning.
Guilds& guilds(World& world);

// Both return null if there is no such guild.
Guild* findGuildById(World& world, uint32_t id);
Guild* findGuildByMember(World& world, uint32_t roleId);

Guild& addGuild(World& world, const std::string& name, uint32_t leaderId);

// Adds a bot who is in no guild yet and has the required combat power, if there is such a bot. A bot who has left the
// guild returns only after all others were asked.
void addBot(World& world, Guild& guild);

// A role's guild, and its place there. Both pointers are null, or none is.
struct Membership {
  Guild* guild = nullptr;
  GuildMember* member = nullptr;
  explicit operator bool() const { return member; }
};
// Returns the membership of the session's role. Refuses the request and returns null pointers if the role is in no
// guild, or if its post is lower than `lowestPost`.
Membership requireMembership(Session& session, GuildMember::Post lowestPost = GuildMember::Ordinary);

// --- Growth of a guild ---

// Credits a member and the fund with contribution points, and the guild with experience. Enough experience raises the
// guild's level.
void addContribution(const World& world, Guild& guild, GuildMember& member, uint32_t contribution, uint32_t experience);

// Columns of SociatySigninAward: the price and the effects of a check-in. The first row is for tier 1, and so on.
namespace CheckInColumn {
enum : size_t { Price = 1, Contribution = 3, Experience = 4 };
}
// Stores a member's check-in of a tier from 1 to 3, and credits him and the guild with its effects.
void addCheckIn(const World& world, Guild& guild, GuildMember& member, uint8_t tier);

// The functions below pay from the guild's fund. They return nothing if they succeed, otherwise the reason for a
// refusal.
//
// For a few seconds after a payment, the other officers can't pay. They see the same offers, and the payment may just
// have replaced an offer by the next one, which a late tap would buy by mistake.
std::optional<Refusal> spendFund(const World& world, Guild& guild, uint32_t officerId, uint32_t price);
// Raise the level of the trade camp or the exercise room by one.
std::optional<Refusal> raiseCamp(const World& world, Guild& guild, uint32_t officerId);
std::optional<Refusal> raiseExerciseRoom(const World& world, Guild& guild, uint32_t officerId);

// --- Messages ---

// Returns the fields that all messages about a guild have in common, from the number of its members to the number of
// open dungeon chapters.
Body guildNumbers(const World& world, const Guild& guild);

// Send a message of main id 21 to all members who are online: any message, the guild's new numbers, or a member's new
// post.
void sendToGuildMembers(const World& world, const Guild& guild, uint8_t subId, const Body& body);
void sendGuildUpdate(const World& world, const Guild& guild);
void sendPost(const World& world, const Guild& guild, const GuildMember& member);

// Sends a player the id of his guild, his contribution points and today's check-ins.
void sendMembership(Session& session);

// Sends all numbers that change when a player pays or earns something in his guild: his money, his membership and the
// guild's numbers.
void sendGuildBalances(Session& session);

}  // namespace peer
