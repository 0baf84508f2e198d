// The guild's dungeon.
//
// - Each chapter has a boss, whom all members of the guild attack together. His defeat opens the next chapter.
// - A member can attack each boss twice a day, if he has reached the chapter of the story that the boss requires.
//   Officers can do so without it.
// - Each attack brings the member silver, contribution points and up to three items, and the guild experience.
// - A boss recovers a week after the first attack. Officers can pay from the guild's fund to heal him at once.
#include <algorithm>

#include "peer/Area.h"
#include "peer/Reports.h"
#include "peer/Transaction.h"
#include "peer/areas/Guilds.h"

namespace peer {
namespace {

// Sub ids of main id 21. A reply has the same sub id as its request.
enum DungeonMessage : uint8_t {
  ViewDungeon = 17,
  ResetBoss = 18,
  AttackBoss = 19,
  DamageRanking = 21,
  BossUpdate = 22
};

// Columns of SociatyCopy, by chapter.
namespace ChapterColumn {
enum : size_t {
  Life = 3,
  Silver = 4,
  Contribution = 5,
  StoryChapter = 6,  // chapter of the story that the player must have reached
  ResetPrice = 7,
  Items = 11  // three item ids
};
}

const Table& chapters(const World& world) { return world.tables["SociatyCopy"]; }

const Row& chapterRow(const World& world, uint32_t chapter) { return chapters(world)[static_cast<int>(chapter)]; }

uint32_t fullLife(const World& world, uint32_t chapter) {
  return static_cast<uint32_t>(chapterRow(world, chapter).number(ChapterColumn::Life));
}

// --- Bosses ---

// Opens the first chapter, and the chapter after a defeated boss.
void openChapters(const World& world, Guild& guild) {
  while (guild.bosses.size() < chapters(world).size()) {
    const bool isNextOpen = guild.bosses.empty() || guild.bosses.back().life == 0;
    if (!isNextOpen) return;
    const auto next = static_cast<uint32_t>(guild.bosses.size() + 1);
    guild.bosses.push_back({.life = fullLife(world, next)});
  }
}

// Lets a player or a bot attack a boss once. Returns the damage.
uint32_t attackBoss(const World& world, Guild& guild, uint32_t chapter, const Role& attacker) {
  constexpr int64_t kWeek = int64_t{7} * 24 * 3600 * 1000;  // milliseconds
  GuildBoss& boss = guild.bosses[chapter - 1];
  const auto power = static_cast<uint32_t>(std::max(combatPower(world, attacker), 1));
  const uint32_t damage = std::min(boss.life, power / 3 + 1);

  if (boss.recovers == 0) boss.recovers = world.now() + kWeek;
  boss.life -= damage;
  boss.blows[attacker.id] += damage;
  openChapters(world, guild);
  return damage;
}

// Heals a boss, and removes the record of the attacks on him.
void resetBoss(const World& world, Guild& guild, uint32_t chapter) {
  guild.bosses[chapter - 1] = {.life = fullLife(world, chapter)};
}

// Lets each bot attack the last boss who is still alive.
void letBotsAttack(const World& world, Guild& guild) {
  for (const GuildMember& member : guild.members) {
    auto lastAlive = static_cast<uint32_t>(guild.bosses.size());
    while (lastAlive > 0 && guild.bosses[lastAlive - 1].life == 0) {
      --lastAlive;
    }
    const Role* bot = member.isBot() ? world.player(member.id) : nullptr;
    if (bot && lastAlive > 0) attackBoss(world, guild, lastAlive, *bot);
  }
}

// Updates the bosses. Nothing happens in the dungeon while nobody looks at it, so this has to be called before each
// use.
void updateBosses(const World& world, Guild& guild) {
  openChapters(world, guild);
  for (uint32_t chapter = 1; chapter <= guild.bosses.size(); ++chapter) {
    GuildBoss& boss = guild.bosses[chapter - 1];
    boss.life = std::min(boss.life, fullLife(world, chapter));  // bosses of older servers had more
    if (boss.recovers != 0 && world.hasPassed(boss.recovers)) resetBoss(world, guild, chapter);
  }

  const bool haveBotsAttacked = guild.today == world.today();
  if (haveBotsAttacked) return;
  guild.today = world.today();
  letBotsAttack(world, guild);
}

void sendBossUpdate(const World& world, const Guild& guild, uint32_t chapter) {
  const GuildBoss& boss = guild.bosses[chapter - 1];
  const auto openChapters = static_cast<uint32_t>(guild.bosses.size());
  const uint32_t secondsUntilRecovery = world.secondsUntil(boss.recovers);
  const Body body = Body().u32(openChapters).u32(chapter).u32(boss.life).u32(secondsUntilRecovery);
  sendToGuildMembers(world, guild, BossUpdate, body);
}

// --- Requests ---

// Returns the membership of the session's role, with the bosses of its guild up to date. Refuses the request and
// returns null pointers if the role's post is too low, or if the chapter isn't open.
Membership requireChapter(Session& session, uint32_t chapter, GuildMember::Post lowestPost = GuildMember::Ordinary) {
  const Membership membership = requireMembership(session, lowestPost);
  if (!membership) return {};

  updateBosses(session.world, *membership.guild);
  const bool isOpen = chapter >= 1 && chapter <= membership.guild->bosses.size();
  if (isOpen) return membership;
  session.refuse(Refusal::NotOpen);
  return {};
}

void sendDungeon(Session& session, Reader&) {
  constexpr uint32_t kFirstChapter = 1;
  const Membership membership = requireChapter(session, kFirstChapter);
  if (!membership) return;
  const Guild& guild = *membership.guild;
  const uint32_t roleId = session.role->id;
  const auto openChapters = static_cast<uint32_t>(guild.bosses.size());

  Body body;
  body.u32(openChapters);
  for (uint32_t chapter = 1; chapter <= openChapters; ++chapter) {
    const GuildBoss& boss = guild.bosses[chapter - 1];
    const uint32_t secondsUntilRecovery = session.world.secondsUntil(boss.recovers);
    body.u32(chapter).u32(boss.life).u32(secondsUntilRecovery).zeros(32);
  }

  // A second list contains the player's own attacks.
  body.u32(openChapters);
  for (uint32_t chapter = 1; chapter <= openChapters; ++chapter) {
    const std::map<uint32_t, uint32_t>& damages = guild.bosses[chapter - 1].blows;
    const auto ownDamage = damages.find(roleId);
    const uint32_t attacksToday = session.role->state<GuildDay>().fights[chapter];
    body.u32(attacksToday).u32(ownDamage == damages.end() ? 0 : ownDamage->second);
  }

  sendGuildUpdate(session.world, guild);
  session.send(21, ViewDungeon, body);
}

// Gives the role some of the chapter's items, and at least one.
void giveLoot(Session& session, const Row& chapter) {
  constexpr int kChance = 60;  // percent
  std::vector<Gain> loot;
  for (const int itemId : chapter.numbers(ChapterColumn::Items, 3)) {
    const bool isLucky = session.world.random.chance(kChance);
    if (isLucky || loot.empty()) give(session.world, *session.role, item(static_cast<uint16_t>(itemId)), loot);
  }
  sendGains(session, loot);
}

void attack(Session& session, Reader& request) {
  constexpr uint32_t kAttacksPerDay = 2;
  const uint32_t chapter = request.u32();
  const Membership membership = requireChapter(session, chapter);
  if (!membership) return;
  World& world = session.world;
  Guild& guild = *membership.guild;
  Role& role = *session.role;

  const Row& row = chapterRow(world, chapter);
  const auto silverReward = static_cast<uint32_t>(row.number(ChapterColumn::Silver));
  const auto contribution = static_cast<uint32_t>(row.number(ChapterColumn::Contribution));
  const bool isOfficer = membership.member->post >= GuildMember::Officer;
  const bool hasReachedChapter = role.highestChapter >= row.number(ChapterColumn::StoryChapter);
  uint32_t& attacksToday = role.state<GuildDay>().fights[chapter];
  Transaction transaction(session);
  transaction.require(isOfficer || hasReachedChapter, Refusal::NotOpen)
      .require(guild.bosses[chapter - 1].life > 0, Refusal::NotPossible)
      .require(attacksToday < kAttacksPerDay, Refusal::DoneForToday)
      .addReward(silver(silverReward))
      .addReward({Thing::Contribution, 0, contribution});
  if (!transaction.commit()) return;

  ++attacksToday;
  const size_t formerlyOpenChapters = guild.bosses.size();
  const uint32_t damage = attackBoss(world, guild, chapter, role);
  giveLoot(session, row);
  addContribution(world, guild, *membership.member, contribution, contribution);
  sendGuildBalances(session);

  const GuildBoss& boss = guild.bosses[chapter - 1];
  const uint32_t allDamage = boss.blows.at(role.id);
  session.send(21, AttackBoss,
               Body().u32(chapter).u32(boss.life).u32(damage).u32(allDamage).u32(silverReward).u32(contribution));
  sendBossUpdate(world, guild, chapter);
  const bool isNewChapterOpen = guild.bosses.size() > formerlyOpenChapters;
  if (isNewChapterOpen) sendBossUpdate(world, guild, static_cast<uint32_t>(guild.bosses.size()));
}

void reset(Session& session, Reader& request) {
  const uint32_t chapter = request.u32();
  const Membership membership = requireChapter(session, chapter, GuildMember::Officer);
  if (!membership) return;
  const World& world = session.world;
  Guild& guild = *membership.guild;

  const bool isUnhurt = guild.bosses[chapter - 1].life == fullLife(world, chapter);
  if (isUnhurt) return session.refuse(Refusal::NotPossible);
  const auto price = static_cast<uint32_t>(chapterRow(world, chapter).number(ChapterColumn::ResetPrice));
  const std::optional<Refusal> refusal = spendFund(world, guild, session.role->id, price);
  if (refusal) return session.refuse(*refusal);

  resetBoss(world, guild, chapter);
  sendGuildUpdate(world, guild);
  session.send(21, ResetBoss, Body().u32(chapter));
  sendBossUpdate(world, guild, chapter);
}

// Sends the members who have attacked a boss, by their damage.
void sendRanking(Session& session, Reader& request) {
  const uint32_t chapter = request.u32();
  const Membership membership = requireChapter(session, chapter);
  if (!membership) return;

  struct Attacker {
    const Role* player;
    uint32_t damage;
  };
  std::vector<Attacker> ranking;
  for (const auto& [roleId, damage] : membership.guild->bosses[chapter - 1].blows) {
    if (const Role* player = session.world.player(roleId)) ranking.push_back({player, damage});
  }
  std::ranges::sort(ranking, std::greater{}, &Attacker::damage);

  Body body;
  body.u32(chapter).u32(static_cast<uint32_t>(ranking.size()));
  for (const auto& [player, damage] : ranking) {
    body.u32(player->id).text(player->name, 24).zeros(1).u32(player->level).u32(damage);
  }
  session.send(21, DamageRanking, body);
}

const AddArea dungeon({.requestHandlers = {{21, ViewDungeon, sendDungeon},
                                           {21, ResetBoss, reset},
                                           {21, AttackBoss, attack},
                                           {21, DamageRanking, sendRanking}}});

}  // namespace
}  // namespace peer
