#include "peer/areas/Guilds.h"

#include <algorithm>
#include <utility>

#include "peer/Columns.h"
#include "peer/Reports.h"

namespace peer {
namespace {

// Those who were there before anybody played. Their leaders are among the strongest of the world.
struct First {
  const char* name;
  const char* notice;
  int level;
  uint32_t leastPower;
  size_t members;  // 0: as many as there is room for
  uint32_t leaderAway;
};
constexpr uint32_t kWeek = 7 * 24;
constexpr First kFirst[]{
    {"铁衣堂", "座无虚席，改日再来。", 1, 0, 0, 0},         {"凌云阁", "只收一流高手。", 6, 12000, 18, 0},
    {"归雁庄", "庄主远游，诸事从简。", 2, 0, 9, kWeek + 5}, {"沧浪会", "每日聚义，不问出身。", 3, 0, 12, 0},
    {"夜雨楼", "夜里练功，白天喝茶。", 4, 300, 14, 2},      {"百草门", "采药走镖，人人有份。", 2, 0, 7, 9},
};

std::optional<Refusal> raise(const World& world, Guild& guild, uint32_t officer, const char* building, int& level) {
  const Table& levels = world.tables[building];
  const Row& next = levels[level + 1];
  const auto price = static_cast<uint32_t>(next.number(BuildingColumn::BuildPrice));
  if (!levels.has(level + 1)) return Refusal::NotPossible;
  if (guild.level < next.number(BuildingColumn::GuildLevel)) return Refusal::LevelTooLow;
  const auto refusal = spend(world, guild, officer, price);
  if (!refusal) ++level;
  return refusal;
}

void learnGifts(World& world, Guilds& guilds) {
  for (Guild& guild : guilds.all) {
    for (GuildMember& member : guild.members) {
      if (const Role* role = world.roles.find(member.id)) member.contribution = role->contribution;
    }
  }
}

bool isHighest(const World& world, const Guild& guild) { return !world.tables["SociatyBase"].has(guild.level + 1); }
uint32_t neededBy(const World& world, const Guild& guild) {
  return static_cast<uint32_t>(world.tables["SociatyBase"][guild.level].number(GuildColumn::Experience));
}

}  // namespace

GuildMember* Guild::member(uint32_t role) {
  const auto found = std::ranges::find(members, role, &GuildMember::id);
  return found == members.end() ? nullptr : &*found;
}

size_t Guild::most(const World& world) const {
  return static_cast<size_t>(world.tables["SociatyBase"][level].number(GuildColumn::Members));
}

Guilds& guilds(World& world) {
  Guilds& guilds = world.shared<Guilds>();
  if (!std::exchange(guilds.knowsGifts, true)) learnGifts(world, guilds);
  if (guilds.founded > 0 || !guilds.all.empty()) return guilds;
  uint32_t leader = 0;
  for (const First& first : kFirst) {
    constexpr uint32_t kStep = 12;
    Guild& guild = addGuild(world, first.name, leader += kStep);
    guild.notice = first.notice;
    guild.level = first.level;
    guild.fund = static_cast<uint32_t>(1000 * first.level);
    guild.exerciseRoom = first.level / 3;
    const Table& camps = world.tables["SociatyConvoy"];
    while (camps.has(guild.camp + 1) && camps[guild.camp + 1].number(BuildingColumn::GuildLevel) <= guild.level) {
      ++guild.camp;
    }
    guild.members.front().away = first.leaderAway;
    guild.members.front().contribution = 5000;
    while (guild.members.size() < (first.members ? first.members : guild.most(world))) {
      addBot(world, guild);
    }
    for (GuildMember& member : guild.members) {
      if (member.post != GuildMember::Leader) member.contribution = member.id * 7 % 900;
    }
    guild.members[1].post = GuildMember::Officer;
    guild.leastPower = first.leastPower;  // of those who come from now on
  }
  return guilds;
}

Guild* findGuild(World& world, uint32_t id) {
  auto& all = guilds(world).all;
  const auto found = std::ranges::find(all, id, &Guild::id);
  return found == all.end() ? nullptr : &*found;
}

Guild* guildOf(World& world, uint32_t role) {
  for (Guild& guild : guilds(world).all) {
    if (guild.member(role)) return &guild;
  }
  return nullptr;
}

Guild& addGuild(World& world, const std::string& name, uint32_t leader) {
  constexpr uint32_t kFirstId = 100;
  Guilds& guilds = world.shared<Guilds>();
  Guild& guild = guilds.all.emplace_back();
  guild.id = kFirstId + ++guilds.founded;
  guild.name = name;
  guild.members.push_back({.id = leader, .post = GuildMember::Leader});
  return guild;
}

void addBot(World& world, Guild& guild) {
  constexpr uint32_t kStep = 37;  // those of a guild are not of one kind, and in the end everybody has been asked
  const auto mayJoin = [&](uint32_t player) {
    return !guildOf(world, player) &&
           static_cast<uint32_t>(leadHeroCombatPower(world, *world.player(player))) >= guild.leastPower;
  };
  uint32_t& next = guild.nextAsked;
  if (next == 0) next = Bots::kLast - guild.id % Bots::kLast;
  for (uint32_t asked = 0; asked < Bots::kLast; ++asked) {
    const uint32_t id = std::exchange(next, next > kStep ? next - kStep : next + Bots::kLast - kStep);
    if (!mayJoin(id)) continue;
    guild.members.push_back({.id = id, .away = id % 3 ? id % 60 : 0});
    return;
  }
}

Membership requireMembership(Session& session, GuildMember::Post post) {
  Guild* guild = guildOf(session.world, session.role->id);
  GuildMember* member = guild ? guild->member(session.role->id) : nullptr;
  if (member && member->post >= post) return {guild, member};
  session.refuse(member ? Refusal::PostTooLow : Refusal::NotPossible);
  return {};
}

void addCapped(const World& world, Guild& guild, GuildMember& member, uint32_t contribution, uint32_t experience) {
  member.contribution += contribution;
  guild.fund += contribution;
  guild.experience += experience;
  while (!isHighest(world, guild) && guild.experience >= neededBy(world, guild)) {
    guild.experience -= neededBy(world, guild);
    ++guild.level;
  }
}

uint32_t experienceOf(const World& world, const Guild& guild) {
  return isHighest(world, guild) ? neededBy(world, guild) : guild.experience;
}

std::optional<Refusal> spend(const World& world, Guild& guild, uint32_t officer, uint32_t price) {
  constexpr int64_t kPause = 10 * 1000;
  if (guild.lastSpender != officer && !world.hasPassed(guild.lastSpent + kPause)) return Refusal::FundSpent;
  if (guild.fund < price) return Refusal::TooFewPoints;
  guild.fund -= price;
  guild.lastSpender = officer;
  guild.lastSpent = world.now();
  return {};
}
std::optional<Refusal> raiseCamp(const World& world, Guild& guild, uint32_t officer) {
  return raise(world, guild, officer, "SociatyConvoy", guild.camp);
}
std::optional<Refusal> raiseExerciseRoom(const World& world, Guild& guild, uint32_t officer) {
  return raise(world, guild, officer, "SociatyExpRoom", guild.exerciseRoom);
}

void sendToGuildMembers(const World& world, const Guild& guild, uint8_t sub, const Body& body) {
  for (const GuildMember& member : guild.members) {
    if (Session* session = world.sessionOf(member.id)) session->send(21, sub, body);
  }
}

void sendGuild(const World& world, const Guild& guild) {
  Body body;
  body.u32(guild.id).u8(static_cast<uint8_t>(guild.members.size())).u8(static_cast<uint8_t>(guild.level));
  body.u32(experienceOf(world, guild)).u32(guild.fund).u32(0).u32(guild.leastPower);
  body.u32(static_cast<uint32_t>(guild.bosses.size()));
  body.u8(static_cast<uint8_t>(guild.camp)).u8(static_cast<uint8_t>(guild.exerciseRoom));
  sendToGuildMembers(world, guild, 20, body);
}

void sendMembership(Session& session) {
  const Role& role = *session.role;
  const Guild* guild = guildOf(session.world, role.id);
  Body body;
  body.u32(guild ? guild->id : 0).u32(role.contribution);
  for (const uint8_t count : role.state<GuildDay>().checkIns) {
    body.u8(count);
  }
  session.send(21, 12, body.u32(0));
}

void sendGuildMoney(Session& session) {
  sendMoney(session);
  sendMembership(session);
  if (const Guild* guild = guildOf(session.world, session.role->id)) sendGuild(session.world, *guild);
}

}  // namespace peer
