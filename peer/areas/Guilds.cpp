#include "peer/areas/Guilds.h"

#include <algorithm>
#include <utility>

#include "peer/Columns.h"
#include "peer/Reports.h"

namespace peer {
namespace {

// Sub ids of main id 21.
enum GuildMessage : uint8_t { MemberPost = 10, OwnMembership = 12, GuildUpdate = 20 };

// A guild that exists before anybody plays.
struct InitialGuild {
  const char* name;
  const char* notice;
  int level;
  uint32_t leastPower;
  size_t members;       // 0 for a full guild
  uint32_t leaderAway;  // hours
};
constexpr uint32_t kWeek = 7 * 24;  // hours
constexpr InitialGuild kInitialGuilds[]{
    {"铁衣堂", "座无虚席，改日再来。", 1, 0, 0, 0},         {"凌云阁", "只收一流高手。", 6, 12000, 18, 0},
    {"归雁庄", "庄主远游，诸事从简。", 2, 0, 9, kWeek + 5}, {"沧浪会", "每日聚义，不问出身。", 3, 0, 12, 0},
    {"夜雨楼", "夜里练功，白天喝茶。", 4, 300, 14, 2},      {"百草门", "采药走镖，人人有份。", 2, 0, 7, 9},
};

const Row& levelRow(const World& world, const Guild& guild) { return world.tables["SociatyBase"][guild.level]; }

bool hasHighestLevel(const World& world, const Guild& guild) {
  return !world.tables["SociatyBase"].has(guild.level + 1);
}

// Returns the experience that the guild needs for the next level.
uint32_t neededExperience(const World& world, const Guild& guild) {
  return static_cast<uint32_t>(levelRow(world, guild).number(GuildColumn::Experience));
}

// Raises a building's level by one, if the guild's level allows that. Pays for it from the fund.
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

// Fills the contributions of members who are players, in worlds from older servers. These servers stored only the
// points that a player hasn't spent yet.
void fillContributions(World& world, Guilds& guilds) {
  for (Guild& guild : guilds.all) {
    for (GuildMember& member : guild.members) {
      if (const Role* role = world.roles.find(member.id)) member.contribution = role->contribution;
    }
  }
}

// Returns the highest camp level that a guild of this level can build.
int highestCamp(const World& world, int guildLevel) {
  const Table& camps = world.tables["SociatyConvoy"];
  int camp = 0;
  while (camps.has(camp + 1) && camps[camp + 1].number(BuildingColumn::GuildLevel) <= guildLevel) {
    ++camp;
  }
  return camp;
}

void addInitialGuild(World& world, const InitialGuild& initial, uint32_t leaderId) {
  Guild& guild = addGuild(world, initial.name, leaderId);
  guild.notice = initial.notice;
  guild.level = initial.level;
  guild.fund = static_cast<uint32_t>(1000 * initial.level);
  guild.exerciseRoom = initial.level / 3;
  guild.camp = highestCamp(world, initial.level);

  GuildMember& leader = guild.members.front();
  leader.away = initial.leaderAway;
  leader.contribution = 5000;

  const size_t memberCount = initial.members > 0 ? initial.members : guild.most(world);
  while (guild.members.size() < memberCount) {
    addBot(world, guild);
  }
  for (GuildMember& member : guild.members) {
    if (member.post != GuildMember::Leader) member.contribution = member.id * 7 % 900;
  }
  guild.members[1].post = GuildMember::Officer;

  guild.leastPower = initial.leastPower;  // only for later members
}

// Adds the guilds that exist from the beginning. The bots with the lowest ids are the strongest, so all leaders are
// strong.
void addInitialGuilds(World& world) {
  constexpr uint32_t kIdsBetweenLeaders = 12;
  uint32_t leaderId = 0;
  for (const InitialGuild& initial : kInitialGuilds) {
    leaderId += kIdsBetweenLeaders;
    addInitialGuild(world, initial, leaderId);
  }
}

}  // namespace

// --- Guilds and members ---

GuildMember* Guild::member(uint32_t roleId) {
  const auto found = std::ranges::find(members, roleId, &GuildMember::id);
  return found == members.end() ? nullptr : &*found;
}

GuildMember* Guild::findLeader() {
  const auto leader = std::ranges::find(members, GuildMember::Leader, &GuildMember::post);
  return leader == members.end() ? nullptr : &*leader;
}

size_t Guild::most(const World& world) const {
  return static_cast<size_t>(levelRow(world, *this).number(GuildColumn::Members));
}

bool Guild::hasVacantOfficerPost(const World& world) const {
  const auto officers = std::ranges::count(members, GuildMember::Officer, &GuildMember::post);
  return officers < levelRow(world, *this).number(GuildColumn::Officers);
}

Guilds& guilds(World& world) {
  Guilds& guilds = world.shared<Guilds>();
  if (!guilds.knowsGifts) {
    guilds.knowsGifts = true;
    fillContributions(world, guilds);
  }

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
    if (guild.member(roleId)) return &guild;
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
  // The guild doesn't ask the bots in the order of their ids, because neighbours are equally strong. This step has no
  // common divisor with the number of bots, so each bot is asked once before the first one is asked again.
  constexpr uint32_t kIdStep = 37;

  const auto canJoin = [&](uint32_t botId) {
    if (findGuildByMember(world, botId)) return false;
    return static_cast<uint32_t>(leadHeroCombatPower(world, *world.player(botId))) >= guild.leastPower;
  };

  if (guild.nextAsked == 0) guild.nextAsked = Bots::kLast - guild.id % Bots::kLast;
  for (uint32_t asked = 0; asked < Bots::kLast; ++asked) {
    const uint32_t id = guild.nextAsked;
    guild.nextAsked = id > kIdStep ? id - kIdStep : id + Bots::kLast - kIdStep;
    if (!canJoin(id)) continue;

    const uint32_t hoursAway = id % 3 == 0 ? 0 : id % 60;
    guild.members.push_back({.id = id, .away = hoursAway});
    return;
  }
}

Membership requireMembership(Session& session, GuildMember::Post lowestPost) {
  Guild* guild = findGuildByMember(session.world, session.role->id);
  if (!guild) {
    session.refuse(Refusal::NotPossible);
    return {};
  }

  GuildMember* member = guild->member(session.role->id);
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
  constexpr int64_t kPause = 10 * 1000;  // milliseconds
  const bool hasOtherOfficerJustPaid = guild.lastSpender != officerId && !world.hasPassed(guild.lastSpent + kPause);
  if (hasOtherOfficerJustPaid) return Refusal::FundSpent;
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
  // At the highest level, clients show a full bar.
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
  const Body body = Body().u32(guild.id).raw(guildNumbers(world, guild).bytes()).u8(camp).u8(exerciseRoom);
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
