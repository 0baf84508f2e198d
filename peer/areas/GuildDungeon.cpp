// The guild's dungeon: a boss in each chapter, whom all members fight together.
#include <algorithm>

#include "peer/Area.h"
#include "peer/Reports.h"
#include "peer/Transaction.h"
#include "peer/areas/Guilds.h"

namespace peer {
namespace {

constexpr uint32_t kFightsADay = 2;

namespace ChapterColumn {
enum : size_t { Life = 3, Silver = 4, Contribution = 5, StoryChapter = 6, ResetPrice = 7, Items = 11 };
}

const Table& chapters(const World& world) { return world.tables["SociatyCopy"]; }
uint32_t fullLife(const World& world, uint32_t chapter) {
  return static_cast<uint32_t>(chapters(world)[static_cast<int>(chapter)].number(ChapterColumn::Life));
}

// The first chapter is always open, and a boss who is beaten opens the next one.
void open(const World& world, Guild& guild) {
  while (guild.bosses.size() < chapters(world).size() && (guild.bosses.empty() || guild.bosses.back().life == 0)) {
    const auto next = static_cast<uint32_t>(guild.bosses.size() + 1);
    guild.bosses.push_back({.life = fullLife(world, next)});
  }
}

// A wounded boss is healthy again a week after the first blow.
uint32_t hit(const World& world, Guild& guild, uint32_t chapter, const Role& who) {
  constexpr int64_t kWeek = int64_t{7} * 24 * 3600 * 1000;
  GuildBoss& boss = guild.bosses[chapter - 1];
  const auto power = static_cast<uint32_t>(std::max(combatPower(world, who), 1));
  const uint32_t damage = std::min(boss.life, power / 3 + 1);
  if (boss.recovers == 0) boss.recovers = world.now() + kWeek;
  boss.life -= damage;
  boss.blows[who.id] += damage;
  open(world, guild);
  return damage;
}

void heal(const World& world, Guild& guild, uint32_t chapter) {
  guild.bosses[chapter - 1] = {.life = fullLife(world, chapter)};
}

// What has happened while nobody looked: bosses recover, and those who are made up fight the newest one once a day.
void catchUp(const World& world, Guild& guild) {
  open(world, guild);
  for (uint32_t chapter = 1; chapter <= guild.bosses.size(); ++chapter) {
    GuildBoss& boss = guild.bosses[chapter - 1];
    boss.life = std::min(boss.life, fullLife(world, chapter));  // it was higher once
    if (boss.recovers != 0 && world.hasPassed(boss.recovers)) heal(world, guild, chapter);
  }
  if (std::exchange(guild.today, world.today()) == world.today()) return;
  for (const GuildMember& member : guild.members) {
    auto newest = static_cast<uint32_t>(guild.bosses.size());
    while (newest > 0 && guild.bosses[newest - 1].life == 0) {
      --newest;
    }
    const Role* role = world.player(member.id);
    if (member.id < Roles::kFirstId && role && newest > 0) hit(world, guild, newest, *role);
  }
}

void tell(const World& world, const Guild& guild, uint32_t chapter) {
  const GuildBoss& boss = guild.bosses[chapter - 1];
  Body body;
  body.u32(static_cast<uint32_t>(guild.bosses.size())).u32(chapter).u32(boss.life);
  body.u32(world.secondsUntil(boss.recovers));
  sendToGuildMembers(world, guild, 22, body);
}

// The guild of a player who asks about a chapter that is open, or none.
Membership placeAt(Session& session, uint32_t chapter, GuildMember::Post post = GuildMember::Ordinary) {
  const Membership membership = requireMembership(session, post);
  if (!membership) return {};
  catchUp(session.world, *membership.guild);
  if (chapter >= 1 && chapter <= membership.guild->bosses.size()) return membership;
  session.refuse(Refusal::NotOpen);
  return {};
}

void view(Session& session, Reader&) {
  const Membership membership = placeAt(session, 1);
  if (!membership) return;
  const Guild& guild = *membership.guild;
  GuildDay& day = session.role->state<GuildDay>();
  const auto count = static_cast<uint32_t>(guild.bosses.size());
  Body body;
  body.u32(count);
  for (uint32_t chapter = 1; chapter <= count; ++chapter) {
    const GuildBoss& boss = guild.bosses[chapter - 1];
    body.u32(chapter).u32(boss.life).u32(session.world.secondsUntil(boss.recovers)).zeros(32);
  }
  body.u32(count);
  for (uint32_t chapter = 1; chapter <= count; ++chapter) {
    const auto blows = guild.bosses[chapter - 1].blows.find(session.role->id);
    body.u32(day.fights[chapter]).u32(blows == guild.bosses[chapter - 1].blows.end() ? 0 : blows->second);
  }
  sendGuild(session.world, guild);
  session.send(21, 17, body);
}

void fight(Session& session, Reader& request) {
  const uint32_t chapter = request.u32();
  const Membership membership = placeAt(session, chapter);
  if (!membership) return;
  World& world = session.world;
  Guild& guild = *membership.guild;
  Role& role = *session.role;
  const Row& row = chapters(world)[static_cast<int>(chapter)];
  uint32_t& fights = role.state<GuildDay>().fights[chapter];
  const bool isOfficer = membership.member->post >= GuildMember::Officer;

  Transaction transaction(session);
  transaction.require(isOfficer || role.highestChapter >= row.number(ChapterColumn::StoryChapter), Refusal::NotOpen);
  transaction.require(guild.bosses[chapter - 1].life > 0, Refusal::NotPossible)
      .require(fights < kFightsADay, Refusal::DoneForToday);
  const auto silverWon = static_cast<uint32_t>(row.number(ChapterColumn::Silver)),
             contribution = static_cast<uint32_t>(row.number(ChapterColumn::Contribution));
  transaction.addReward(silver(silverWon)).addReward({Thing::Contribution, 0, contribution});
  if (!transaction.commit()) return;
  ++fights;
  const size_t opened = guild.bosses.size();
  const uint32_t damage = hit(world, guild, chapter, role);

  std::vector<Gain> loot;
  for (const int found : row.numbers(ChapterColumn::Items, 3)) {
    if (world.random.chance(60) || loot.empty()) give(world, role, item(static_cast<uint16_t>(found)), loot);
  }
  sendGains(session, loot);
  addCapped(world, guild, *membership.member, contribution, contribution);
  sendGuildMoney(session);
  const GuildBoss& boss = guild.bosses[chapter - 1];
  session.send(
      21, 19,
      Body().u32(chapter).u32(boss.life).u32(damage).u32(boss.blows.at(role.id)).u32(silverWon).u32(contribution));
  tell(world, guild, chapter);
  if (guild.bosses.size() > opened) tell(world, guild, static_cast<uint32_t>(guild.bosses.size()));
}

void reset(Session& session, Reader& request) {
  const uint32_t chapter = request.u32();
  const Membership membership = placeAt(session, chapter, GuildMember::Officer);
  if (!membership) return;
  Guild& guild = *membership.guild;
  const auto price =
      static_cast<uint32_t>(chapters(session.world)[static_cast<int>(chapter)].number(ChapterColumn::ResetPrice));
  if (guild.bosses[chapter - 1].life == fullLife(session.world, chapter)) return session.refuse(Refusal::NotPossible);
  if (const auto refusal = spend(session.world, guild, session.role->id, price)) return session.refuse(*refusal);
  heal(session.world, guild, chapter);
  sendGuild(session.world, guild);
  session.send(21, 18, Body().u32(chapter));
  tell(session.world, guild, chapter);
}

void rank(Session& session, Reader& request) {
  const uint32_t chapter = request.u32();
  const Membership membership = placeAt(session, chapter);
  if (!membership) return;
  std::vector<std::pair<uint32_t, const Role*>> rows;
  for (const auto& [member, damage] : membership.guild->bosses[chapter - 1].blows) {
    if (const Role* role = session.world.player(member)) rows.emplace_back(damage, role);
  }
  std::ranges::sort(rows, std::greater{}, [](const auto& row) { return row.first; });
  Body body;
  body.u32(chapter).u32(static_cast<uint32_t>(rows.size()));
  for (const auto& [damage, role] : rows) {
    body.u32(role->id).text(role->name, 24).u8(0).u32(role->level).u32(damage);
  }
  session.send(21, 21, body);
}

const AddArea dungeon({.requestHandlers = {{21, 17, view}, {21, 18, reset}, {21, 19, fight}, {21, 21, rank}}});

}  // namespace
}  // namespace peer
