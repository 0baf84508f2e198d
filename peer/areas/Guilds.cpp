#include "peer/areas/Guilds.h"

#include <algorithm>
#include <utility>

#include "peer/Columns.h"
#include "peer/Reports.h"

namespace peer {
namespace {

// Sub ids of main id 21, for messages that members also receive without a request.
enum GuildMessage : uint8_t { MemberPost = 10, OwnMembership = 12, GuildUpdate = 20 };

// Value of InitialGuild::members for a guild that has as many members as its level allows.
constexpr size_t kFull = 0;

// A guild that a new server has from the beginning.
struct InitialGuild {
  const char* name;
  const char* notice;
  int level;
  size_t members;  // number of members, or kFull
  uint32_t leastPower = 0;
  uint32_t leaderAway = 0;  // hours since the leader was last online
};
constexpr uint32_t kWeek = 7 * 24;  // hours
constexpr InitialGuild kInitialGuilds[]{
    {.name = "铁衣堂", .notice = "座无虚席，改日再来。", .level = 1, .members = kFull},
    {.name = "凌云阁", .notice = "只收一流高手。", .level = 6, .members = 18, .leastPower = 12000},
    {.name = "归雁庄", .notice = "庄主远游，诸事从简。", .level = 2, .members = 9, .leaderAway = kWeek + 5},
    {.name = "沧浪会", .notice = "每日聚义，不问出身。", .level = 3, .members = 12},
    {.name = "夜雨楼", .notice = "夜里练功，白天喝茶。", .level = 4, .members = 14, .leastPower = 300, .leaderAway = 2},
    {.name = "百草门", .notice = "采药走镖，人人有份。", .level = 2, .members = 7, .leaderAway = 9},
};

const Row& levelRow(const World& world, const Guild& guild) { return world.tables["SociatyBase"][guild.level]; }

bool hasHighestLevel(const World& world, const Guild& guild) {
  return !world.tables["SociatyBase"].has(guild.level + 1);
}

// Returns the experience that the guild needs for the next level.
uint32_t neededExperience(const World& world, const Guild& guild) {
  return static_cast<uint32_t>(levelRow(world, guild).number(GuildColumn::Experience));
}

// Raises a building's level by one and pays for it from the fund. Returns nothing if it succeeds, and otherwise the
// reason for a refusal. `table` is the name of the table with the building's levels.
std::optional<Refusal> raiseBuilding(const World& world, Guild& guild, uint32_t officerId, const char* table,
                                     int& buildingLevel) {
  const Table& levels = world.tables[table];
  const int nextLevel = buildingLevel + 1;
  if (!levels.has(nextLevel)) return Refusal::NotPossible;

  const Row& next = levels[nextLevel];
  if (guild.level < next.number(BuildingColumn::GuildLevel)) return Refusal::LevelTooLow;

  const auto price = static_cast<uint32_t>(next.number(BuildingColumn::BuildPrice));
  const std::optional<Refusal> refusal = spendFund(world, guild, officerId, price);
  if (!refusal) buildingLevel = nextLevel;
  return refusal;
}

// Sets the contributions of players if the saved file is from an older server, which stored them only for bots. Nobody
// knows how many points a player has earned, so the sum begins with the points that he hasn't spent yet.
void addMissingContributions(World& world, Guilds& guilds) {
  bool& hasContributionsOfPlayers = guilds.knowsGifts;
  if (hasContributionsOfPlayers) return;
  hasContributionsOfPlayers = true;
  for (Guild& guild : guilds.all) {
    for (GuildMember& member : guild.members) {
      if (const Role* role = world.roles.find(member.id)) member.contribution = role->contribution;
    }
  }
}

// Returns the highest camp level that a guild of this level can build.
int highestCampLevel(const World& world, int guildLevel) {
  const Table& camps = world.tables["SociatyConvoy"];
  int campLevel = 0;
  while (camps.has(campLevel + 1) && camps[campLevel + 1].number(BuildingColumn::GuildLevel) <= guildLevel) {
    ++campLevel;
  }
  return campLevel;
}

// Adds bots to an initial guild, which has only its leader so far, until it has `memberCount` members. Also sets the
// contributions of all members, and makes one of them an officer.
void addInitialMembers(World& world, Guild& guild, size_t memberCount) {
  constexpr uint32_t kLeaderContribution = 5000;
  // The other members have different contributions below this limit, which are computed from their ids.
  constexpr uint32_t kContributionLimit = 900;
  constexpr uint32_t kContributionPerId = 7;
  while (guild.members.size() < memberCount) {
    addBot(world, guild);
  }
  for (GuildMember& member : guild.members) {
    const bool isLeader = member.post == GuildMember::Leader;
    member.contribution = isLeader ? kLeaderContribution : member.id * kContributionPerId % kContributionLimit;
  }

  GuildMember& firstAfterLeader = guild.members[1];
  firstAfterLeader.post = GuildMember::Officer;
}

void addInitialGuild(World& world, const InitialGuild& initial, uint32_t leaderId) {
  constexpr int kFundPerLevel = 1000;
  constexpr int kGuildLevelsPerRoomLevel = 3;
  Guild& guild = addGuild(world, initial.name, leaderId);
  guild.notice = initial.notice;
  guild.level = initial.level;
  guild.fund = static_cast<uint32_t>(kFundPerLevel * initial.level);
  guild.exerciseRoom = initial.level / kGuildLevelsPerRoomLevel;
  guild.camp = highestCampLevel(world, initial.level);
  guild.members.front().away = initial.leaderAway;

  addInitialMembers(world, guild, initial.members == kFull ? guild.memberLimit(world) : initial.members);
  // The initial members needn't have the required combat power. So it is set after addBot() has added them.
  guild.leastPower = initial.leastPower;
}

// Adds the guilds that exist from the beginning. Their leaders are bots with low ids, because these are the strongest.
void addInitialGuilds(World& world) {
  constexpr uint32_t kIdsBetweenLeaders = 12;
  uint32_t leaderId = 0;
  for (const InitialGuild& initial : kInitialGuilds) {
    leaderId += kIdsBetweenLeaders;
    addInitialGuild(world, initial, leaderId);
  }
}

// Returns the id of the bot whom addBot tries after this one. It is 37 ids lower, or starts again from the highest id.
//
// Bots with neighbouring ids are equally strong, so steps of 1 would fill a guild with equal members. A step of 37
// still reaches every bot once before the first one comes again, because 37 and the number of bots have no common
// divisor.
uint32_t idOfNextBot(uint32_t botId) {
  constexpr uint32_t kStep = 37;
  const bool hasLowerId = botId > kStep;
  return hasLowerId ? botId - kStep : botId + Bots::kLast - kStep;
}

// Returns the hours since a bot was last online. Every third bot is online, and the others have been away for less than
// 60 hours.
uint32_t hoursAwayOfBot(uint32_t botId) { return botId % 3 == 0 ? 0 : botId % 60; }

}  // namespace

// --- Guilds and members ---

GuildMember* Guild::findMember(uint32_t roleId) {
  const auto found = std::ranges::find(members, roleId, &GuildMember::id);
  return found == members.end() ? nullptr : &*found;
}

GuildMember* Guild::findLeader() {
  const auto leader = std::ranges::find(members, GuildMember::Leader, &GuildMember::post);
  return leader == members.end() ? nullptr : &*leader;
}

size_t Guild::memberLimit(const World& world) const {
  return static_cast<size_t>(levelRow(world, *this).number(GuildColumn::Members));
}

bool Guild::hasVacantOfficerPost(const World& world) const {
  const auto officers = std::ranges::count(members, GuildMember::Officer, &GuildMember::post);
  return officers < levelRow(world, *this).number(GuildColumn::Officers);
}

Guilds& guilds(World& world) {
  Guilds& guilds = world.shared<Guilds>();
  addMissingContributions(world, guilds);
  const bool isNewWorld = guilds.founded == 0 && guilds.all.empty();
  if (isNewWorld) addInitialGuilds(world);
  return guilds;
}

Guild* findGuildById(World& world, uint32_t id) {
  std::vector<Guild>& all = guilds(world).all;
  const auto found = std::ranges::find(all, id, &Guild::id);
  return found == all.end() ? nullptr : &*found;
}

Guild* findGuildByMember(World& world, uint32_t roleId) {
  for (Guild& guild : guilds(world).all) {
    if (guild.findMember(roleId)) return &guild;
  }
  return nullptr;
}

Guild& addGuild(World& world, const std::string& name, uint32_t leaderId) {
  constexpr uint32_t kFirstId = 101;
  Guilds& guilds = world.shared<Guilds>();
  Guild& guild = guilds.all.emplace_back();
  guild.id = kFirstId + guilds.founded;
  ++guilds.founded;
  guild.name = name;
  guild.members.push_back({.id = leaderId, .post = GuildMember::Leader});
  return guild;
}

void addBot(World& world, Guild& guild) {
  const auto canJoin = [&](uint32_t botId) {
    if (findGuildByMember(world, botId)) return false;
    return static_cast<uint32_t>(leadHeroCombatPower(world, *world.player(botId))) >= guild.leastPower;
  };

  // Each guild begins with a different bot.
  uint32_t& nextBotId = guild.nextAsked;
  const bool isFirstCall = nextBotId == 0;
  if (isFirstCall) nextBotId = Bots::kLast - guild.id % Bots::kLast;

  for (uint32_t botsTried = 0; botsTried < Bots::kLast; ++botsTried) {
    const uint32_t botId = nextBotId;
    nextBotId = idOfNextBot(botId);
    if (canJoin(botId)) {
      guild.members.push_back({.id = botId, .away = hoursAwayOfBot(botId)});
      return;
    }
  }
}

Membership requireMembership(Session& session, GuildMember::Post lowestPost) {
  Guild* guild = findGuildByMember(session.world, session.role->id);
  if (!guild) {
    session.refuse(Refusal::NotPossible);
    return {};
  }

  GuildMember* member = guild->findMember(session.role->id);
  if (member->post < lowestPost) {
    session.refuse(Refusal::PostTooLow);
    return {};
  }
  return {guild, member};
}

// --- Growth of a guild ---

void addContribution(const World& world, Guild& guild, GuildMember& member, uint32_t contribution,
                     uint32_t experience) {
  member.contribution += contribution;
  guild.fund += contribution;

  guild.experience += experience;
  while (!hasHighestLevel(world, guild) && guild.experience >= neededExperience(world, guild)) {
    guild.experience -= neededExperience(world, guild);
    ++guild.level;
  }
}

void addCheckIn(const World& world, Guild& guild, GuildMember& member, uint8_t tier) {
  const Row& award = world.tables["SociatySigninAward"].at(tier - 1u);
  const auto contribution = static_cast<uint32_t>(award.number(CheckInColumn::Contribution));
  const auto experience = static_cast<uint32_t>(award.number(CheckInColumn::Experience));
  member.checkIn = std::max(member.checkIn, tier);
  addContribution(world, guild, member, contribution, experience);
}

std::optional<Refusal> spendFund(const World& world, Guild& guild, uint32_t officerId, uint32_t price) {
  constexpr int64_t kPauseForOthers = 10 * 1000;  // milliseconds
  const bool isPauseOver = world.hasPassed(guild.lastSpent + kPauseForOthers);
  const bool hasOtherOfficerJustPaid = guild.lastSpender != officerId && !isPauseOver;
  if (hasOtherOfficerJustPaid) return Refusal::FundJustUsed;
  if (guild.fund < price) return Refusal::TooFewPoints;

  guild.fund -= price;
  guild.lastSpender = officerId;
  guild.lastSpent = world.now();
  return std::nullopt;
}

std::optional<Refusal> raiseCamp(const World& world, Guild& guild, uint32_t officerId) {
  return raiseBuilding(world, guild, officerId, "SociatyConvoy", guild.camp);
}

std::optional<Refusal> raiseExerciseRoom(const World& world, Guild& guild, uint32_t officerId) {
  return raiseBuilding(world, guild, officerId, "SociatyExpRoom", guild.exerciseRoom);
}

// --- Messages ---

Body guildNumbers(const World& world, const Guild& guild) {
  const auto memberCount = static_cast<uint8_t>(guild.members.size());
  const auto level = static_cast<uint8_t>(guild.level);
  // At the highest level, the clients' bar for the experience is full.
  const uint32_t experience = hasHighestLevel(world, guild) ? neededExperience(world, guild) : guild.experience;
  const auto openChapters = static_cast<uint32_t>(guild.bosses.size());
  return Body()
      .u8(memberCount)
      .u8(level)
      .u32(experience)
      .u32(guild.fund)
      .zeros(4)
      .u32(guild.leastPower)
      .u32(openChapters);
}

void sendToGuildMembers(const World& world, const Guild& guild, uint8_t subId, const Body& body) {
  for (const GuildMember& member : guild.members) {
    if (Session* session = world.sessionOf(member.id)) session->send(21, subId, body);
  }
}

void sendGuildUpdate(const World& world, const Guild& guild) {
  const auto camp = static_cast<uint8_t>(guild.camp);
  const auto exerciseRoom = static_cast<uint8_t>(guild.exerciseRoom);
  const Body numbers = guildNumbers(world, guild);
  const Body body = Body().u32(guild.id).raw(numbers.bytes()).u8(camp).u8(exerciseRoom);
  sendToGuildMembers(world, guild, GuildUpdate, body);
}

void sendPost(const World& world, const Guild& guild, const GuildMember& member) {
  sendToGuildMembers(world, guild, MemberPost, Body().u32(member.id).u32(member.post));
}

void sendMembership(Session& session) {
  const Role& role = *session.role;
  const Guild* guild = findGuildByMember(session.world, role.id);
  const uint32_t guildId = guild ? guild->id : 0;
  const std::array<uint8_t, 3>& checkIns = role.state<GuildDay>().checkIns;
  session.send(21, OwnMembership,
               Body().u32(guildId).u32(role.contribution).u8(checkIns[0]).u8(checkIns[1]).u8(checkIns[2]).zeros(4));
}

void sendGuildBalances(Session& session) {
  sendMoney(session);
  sendMembership(session);
  const Guild* guild = findGuildByMember(session.world, session.role->id);
  if (guild) sendGuildUpdate(session.world, *guild);
}

}  // namespace peer
