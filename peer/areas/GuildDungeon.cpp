// The guild's dungeon.
//
// - Each chapter has a boss, whom all members of the guild attack together. His defeat opens the next chapter.
// - Each member can attack each boss twice a day. An ordinary member can do so only if he has reached a certain chapter
//   of the story.
// - Each attack brings the member silver, contribution points and up to three items. The guild gains experience.
// - A boss gets his full life back a week after the first attack. Officers can pay from the guild's fund to heal him at
//   once.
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

// Columns of SociatyCopy, which has a row for each chapter of the dungeon.
namespace ChapterColumn {
enum : size_t {
  Life = 3,
  Silver = 4,
  Contribution = 5,
  StoryChapter = 6,  // chapter of the story that an ordinary member must have reached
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

// Opens the first chapter if none is open yet, and the next one if the boss of the last open chapter is defeated.
void openNextChapterIfDue(const World& world, Guild& guild) {
  while (guild.bosses.size() < chapters(world).size()) {
    const bool isDue = guild.bosses.empty() || guild.bosses.back().life == 0;
    if (!isDue) return;
    const auto next = static_cast<uint32_t>(guild.bosses.size() + 1);
    guild.bosses.push_back({.life = fullLife(world, next)});
  }
}

// Lets a player or a bot attack a boss once. If he defeats the boss of the last open chapter, the next one opens.
// Returns the damage, which is about a third of the attacker's combat power.
uint32_t damageBoss(const World& world, Guild& guild, uint32_t chapter, const Role& attacker) {
  constexpr int64_t kWeek = int64_t{7} * 24 * 3600 * 1000;  // milliseconds
  GuildBoss& boss = guild.bosses[chapter - 1];
  const auto power = static_cast<uint32_t>(std::max(combatPower(world, attacker), 1));
  const uint32_t possibleDamage = power / 3 + 1;
  const uint32_t damage = std::min(boss.life, possibleDamage);

  const bool isFirstAttack = boss.recovers == 0;
  if (isFirstAttack) boss.recovers = world.now() + kWeek;
  boss.life -= damage;
  boss.blows[attacker.id] += damage;
  openNextChapterIfDue(world, guild);
  return damage;
}

// Returns the damage of all attacks that a role has made on a boss.
uint32_t totalDamage(const GuildBoss& boss, uint32_t roleId) {
  const auto damage = boss.blows.find(roleId);
  return damage == boss.blows.end() ? 0 : damage->second;
}

// Gives a boss his full life back, and deletes the damage of all his attackers.
void resetBoss(const World& world, Guild& guild, uint32_t chapter) {
  guild.bosses[chapter - 1] = {.life = fullLife(world, chapter)};
}

// Returns the last open chapter whose boss is alive, or 0 if all bosses are defeated.
uint32_t lastChapterWithLivingBoss(const Guild& guild) {
  auto chapter = static_cast<uint32_t>(guild.bosses.size());
  while (chapter > 0 && guild.bosses[chapter - 1].life == 0) {
    --chapter;
  }
  return chapter;
}

// Lets each bot of the guild attack once. The target is always the living boss with the highest chapter.
void letBotsAttack(const World& world, Guild& guild) {
  for (const GuildMember& member : guild.members) {
    if (!member.isBot()) continue;
    const Role* bot = world.player(member.id);
    const uint32_t chapter = lastChapterWithLivingBoss(guild);
    if (bot && chapter > 0) damageBoss(world, guild, chapter, *bot);
  }
}

// Resets each boss who is due to recover, and lets the bots attack if they haven't done so today. No timer does this,
// so the handler of every request about the dungeon must call this function first.
void updateDungeon(const World& world, Guild& guild) {
  openNextChapterIfDue(world, guild);
  for (uint32_t chapter = 1; chapter <= guild.bosses.size(); ++chapter) {
    GuildBoss& boss = guild.bosses[chapter - 1];
    boss.life = std::min(boss.life, fullLife(world, chapter));  // older servers gave bosses more life
    if (boss.recovers != 0 && world.hasPassed(boss.recovers)) resetBoss(world, guild, chapter);
  }

  int64_t& dayOfBotAttacks = guild.today;
  if (dayOfBotAttacks == world.today()) return;
  dayOfBotAttacks = world.today();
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

// Updates the dungeon of the player's guild, and returns his membership. Refuses the request and returns null pointers
// if he is in no guild, if his post is too low, or if the chapter isn't open.
Membership requireChapter(Session& session, uint32_t chapter, GuildMember::Post lowestPost = GuildMember::Ordinary) {
  const Membership membership = requireMembership(session, lowestPost);
  if (!membership) return {};

  updateDungeon(session.world, *membership.guild);
  const bool isOpen = chapter >= 1 && chapter <= membership.guild->bosses.size();
  if (isOpen) return membership;
  session.refuse(Refusal::NotOpen);
  return {};
}

// Sends the bosses of the open chapters, and the player's own attacks on them.
void sendDungeon(Session& session, Reader&) {
  // This request is about all chapters, but requireChapter() needs the number of an open one. The first is always open.
  constexpr uint32_t kFirstChapter = 1;
  const Membership membership = requireChapter(session, kFirstChapter);
  if (!membership) return;
  const Guild& guild = *membership.guild;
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
    const uint32_t attacksToday = session.role->state<GuildDay>().fights[chapter];
    const uint32_t ownDamage = totalDamage(guild.bosses[chapter - 1], session.role->id);
    body.u32(attacksToday).u32(ownDamage);
  }

  sendGuildUpdate(session.world, guild);
  session.send(21, ViewDungeon, body);
}

// Gives the player the first of the chapter's three items, and each of the others with a certain chance.
void giveLoot(Session& session, const Row& chapter) {
  constexpr int kChance = 60;  // percent
  constexpr size_t kItems = 3;
  std::vector<Gain> loot;
  for (const int itemId : chapter.nonZeroNumbers(ChapterColumn::Items, kItems)) {
    const bool isFirst = loot.empty();
    const bool isLucky = session.world.random.percentChance(kChance);
    if (isFirst || isLucky) give(session.world, *session.role, item(static_cast<uint16_t>(itemId)), loot);
  }
  sendGains(session, loot);
}

// Returns whether a member can fight in a chapter of the dungeon. Ordinary members must have reached a certain chapter
// of the story.
bool canEnterChapter(const Role& role, const GuildMember& member, const Row& chapter) {
  const bool isOrdinaryMember = member.post == GuildMember::Ordinary;
  return !isOrdinaryMember || role.highestChapter >= chapter.number(ChapterColumn::StoryChapter);
}

// Lets the player attack the boss of a chapter, and rewards him and the guild for it.
void attackBoss(Session& session, Reader& request) {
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
  const uint32_t guildExperience = contribution;  // the guild gains the same number
  uint32_t& attacksToday = role.state<GuildDay>().fights[chapter];
  Transaction transaction(session);
  transaction.require(canEnterChapter(role, *membership.member, row), Refusal::NotOpen)
      .require(guild.bosses[chapter - 1].life > 0, Refusal::NotPossible)
      .require(attacksToday < kAttacksPerDay, Refusal::DoneForToday)
      .addReward(silver(silverReward))
      .addReward(contributionPoints(contribution));
  if (!transaction.commit()) return;

  ++attacksToday;
  const size_t formerlyOpenChapters = guild.bosses.size();
  const uint32_t damage = damageBoss(world, guild, chapter, role);
  giveLoot(session, row);
  addContribution(world, guild, *membership.member, contribution, guildExperience);
  sendGuildBalances(session);

  const GuildBoss& boss = guild.bosses[chapter - 1];
  const uint32_t ownDamage = totalDamage(boss, role.id);
  session.send(21, AttackBoss,
               Body().u32(chapter).u32(boss.life).u32(damage).u32(ownDamage).u32(silverReward).u32(contribution));
  sendBossUpdate(world, guild, chapter);
  const bool isNewChapterOpen = guild.bosses.size() > formerlyOpenChapters;
  if (isNewChapterOpen) sendBossUpdate(world, guild, static_cast<uint32_t>(guild.bosses.size()));
}

// Heals a boss at the expense of the guild's fund.
void buyBossReset(Session& session, Reader& request) {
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

// Sends all members who have attacked a boss, sorted by their total damage.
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
                                           {21, ResetBoss, buyBossReset},
                                           {21, AttackBoss, attackBoss},
                                           {21, DamageRanking, sendRanking}}});

}  // namespace
}  // namespace peer
