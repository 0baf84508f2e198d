// The battles of the story.
//
// The player's lineup fights in one chapter of the story, again and again. Clients request each of these *idle battles*
// when the interval since the last battle is over. The player can choose any open chapter for them.
//
// Each chapter has a boss. A victory over the boss opens the next chapter. Three won idle battles do so, too, if the
// player has reached the level that the next chapter requires.
//
// The player has three attempts at bosses each day, and can buy more. Only victories use them up. He can also sweep the
// boss of any chapter below the highest open one: he gets the rewards without a battle. This costs an attempt, a ticket
// or ingots.
#include <algorithm>
#include <vector>

#include "peer/Area.h"
#include "peer/Battles.h"
#include "peer/Columns.h"
#include "peer/Playback.h"
#include "peer/Shops.h"
#include "peer/Transaction.h"

namespace peer {
namespace {

// Sub ids of main id 8.
enum BattleMessage : uint8_t { FightInChapter = 1, LootSettings = 12, SweepBoss = 13 };
// Sub ids of main id 2.
enum AttemptMessage : uint8_t { BuyBossAttempt = 35 };

// --- The chapter of the idle battles ---

constexpr int kWinsToOpenNextChapter = 3;

// Halves the statistics of a chapter while they contain `maxFights` battles or more. So recent battles count more than
// those from before the heroes have grown.
void forgetOldFights(ChapterRecord& statistics, int64_t maxFights) {
  while (statistics.fights >= maxFights) {
    // The first three victories are never forgotten, because they open the next chapter.
    const int64_t winsToKeep = std::min<int64_t>(statistics.wins, kWinsToOpenNextChapter);
    statistics.wins = std::max(statistics.wins / 2, winsToKeep);
    for (int64_t* number :
         {&statistics.fights, &statistics.pieces, &statistics.experience, &statistics.silver, &statistics.unsearched}) {
      *number /= 2;
    }
  }
}

// Continues the idle battles in the chapter that the player has chosen. He can also choose the chapter where they are,
// so that they stay there (see moveToNextChapter).
void chooseChapter(Role& role, int chapter) {
  role.state<BattleRules>().newestWhenChosen = role.highestChapter;
  if (role.chapter == chapter) return;
  role.chapter = chapter;

  // The heroes may have grown a lot since they were there, so only a few of the old battles still count.
  constexpr int64_t kMaxFights = 10;
  const auto statistics = role.chapters.find(chapter);
  if (statistics != role.chapters.end()) forgetOldFights(statistics->second, kMaxFights);
}

// Continues the idle battles in the next chapter after a victory, if the lineup would win there. `chapter` is the
// chapter of the victory.
void moveToNextChapter(const World& world, Role& role, int chapter) {
  BattleRules& rules = role.state<BattleRules>();
  const int next = chapter + 1;
  const bool areIdleBattlesHere = chapter == role.chapter;  // the victory can be over the boss of another chapter
  const bool isNextOpen = next <= role.highestChapter;
  if (!areIdleBattlesHere || !isNextOpen) return;

  // The battles stay if the player wants them to. He has chosen between both chapters if he has fought idle battles in
  // the next one before, or if it was open when he last chose a chapter.
  const bool hasFoughtInNext = role.chapters.contains(next);
  const bool wasNextOpenAtChoice = next <= rules.newestWhenChosen;
  if (hasFoughtInNext || wasNextOpenAtChoice) return;

  if (!wouldWin(world, role, next)) return;
  role.chapter = next;
  rules.previousChapter = chapter;
}

// --- Opening chapters ---

// Returns whether a victory opens the next chapter.
bool opensNextChapter(const World& world, const Role& role, const Encounter& wonBattle) {
  if (wonBattle.kind == Encounter::StoryBoss) return true;

  const Table& chapters = world.tables["StoryBaseData"];
  const int next = wonBattle.place + 1;
  if (!chapters.has(next)) return false;
  const bool hasWonEnough = role.chapters.at(wonBattle.place).wins >= kWinsToOpenNextChapter;
  const bool isLevelHighEnough = role.level >= chapters[next].number(StoryColumn::Level);
  return hasWonEnough && isLevelHighEnough;
}

// Opens the next chapter after a victory, if the player has done enough for it. After the last boss, there is no next
// chapter, but the higher number lets the player sweep this boss.
void openNextChapter(const World& world, Role& role, const Encounter& wonBattle) {
  if (!opensNextChapter(world, role, wonBattle)) return;
  const int next = wonBattle.place + 1;
  role.highestChapter = std::max(role.highestChapter, next);
}

// --- Battles ---

// Clients repeat the request for an idle battle if the battle doesn't arrive within some seconds, or if it was lost
// with the connection. A request that comes before the next battle is due is either such a repetition, or it chooses a
// chapter. Returns whether it is a repetition.
bool isRepeatedRequest(const World& world, const Role& role, int chapter) {
  constexpr int64_t kLatestRepetition = 12'000;  // milliseconds after the battle
  const BattleRules& rules = role.state<BattleRules>();
  const bool isLastBattleRecent = !world.hasPassed(role.lastBattle + kLatestRepetition);
  const bool hasFoughtSinceLogin = role.lastBattle != rules.lastBattleAtLogin;
  if (chapter == role.chapter) return isLastBattleRecent || !hasFoughtSinceLogin;

  // After the last battle, the idle battles may have moved on. A client that hasn't received this battle still requests
  // one in the old chapter.
  return isLastBattleRecent && chapter == rules.previousChapter;
}

// Handles a request for an idle battle that comes before the next one is due.
void handleEarlyRequest(Session& session, int chapter) {
  // A repeated request gets no reply. Either the battle is still on its way, or the client will request the next one.
  if (isRepeatedRequest(session.world, *session.role, chapter)) return;
  chooseChapter(*session.role, chapter);
  sendChapter(session);
}

Encounter bossBattle(const World& world, const Role& role, int chapter) {
  // The beginner's guide leads new players to the first boss. Their heroes have nothing but a sword, so this boss is
  // very weak until they have beaten him.
  constexpr int kFirstBossStrength = 4;  // percent
  const bool isFirstBoss = role.highestChapter == 1;

  Encounter battle{.kind = Encounter::StoryBoss, .place = chapter};
  battle.mission = world.tables["StoryBaseData"][chapter].number(StoryColumn::BossMission);
  if (isFirstBoss) battle.strength = kFirstBossStrength;
  return battle;
}

// Counts a battle against a boss. Only a victory uses up an attempt.
void countBossBattle(Role& role, const FightOutcome& outcome) {
  if (outcome.stars == 0) return;
  --role.bossAttempts;
  role.countAction(DailyAction::BossFight);
}

// Counts an idle battle, also in the statistics of its chapter.
void countIdleBattle(Role& role, int chapter, const FightOutcome& outcome) {
  constexpr int64_t kMaxFights = 100;  // takes most of an hour
  ChapterRecord& statistics = role.chapters[chapter];
  forgetOldFights(statistics, kMaxFights);
  ++statistics.fights;
  if (outcome.stars == 0) return;

  ++statistics.wins;
  addToStatistics(statistics, outcome.rewards);
  role.countAction(DailyAction::Battle);
}

// Lets the lineup fight a battle of the story, and sends the player's progress.
void fightStoryBattle(Session& session, const Encounter& battle) {
  const World& world = session.world;
  Role& role = *session.role;
  const int chapter = battle.place;
  const int highestChapterBefore = role.highestChapter;
  const FightOutcome outcome = fight(session, battle);
  if (battle.kind == Encounter::StoryBoss) {
    countBossBattle(role, outcome);
  } else {
    if (chapter != role.chapter) chooseChapter(role, chapter);
    countIdleBattle(role, chapter, outcome);
  }

  role.state<BattleRules>().previousChapter = 0;
  const bool isWon = outcome.stars > 0;
  if (isWon) {
    openNextChapter(world, role, battle);
    moveToNextChapter(world, role, chapter);
  }

  const bool isNewChapterOpen = role.highestChapter > highestChapterBefore;
  if (isNewChapterOpen) {
    sendStory(session, outcome.rewards.chests);
  } else {
    sendChapter(session, outcome.rewards.chests);
  }
}

// Handles a request for an idle battle in a chapter, or for the battle against its boss.
void fightInChapter(Session& session, Reader& request) {
  World& world = session.world;
  Role& role = *session.role;
  const int chapter = request.u16();
  const bool isBoss = request.u16() != 0;
  const std::vector<int> missions = missionsOf(world, chapter);
  if (chapter > role.highestChapter) return session.refuse(Refusal::NotOpen);
  if (missions.empty()) return session.refuse(Refusal::NotPossible);

  const bool isTooEarly = !isBattleDue(world, role);
  if (isTooEarly && isBoss) return session.refuse(Refusal::BattleTooEarly);
  if (isTooEarly) return handleEarlyRequest(session, chapter);
  if (isBoss && role.bossAttempts == 0) return session.refuse(Refusal::NotPossible);

  Encounter battle{.place = chapter, .mission = world.random.oneOf(missions)};
  if (isBoss) battle = bossBattle(world, role, chapter);
  fightStoryBattle(session, battle);
}

// --- Purchases of boss attempts, and sweeps of bosses ---

// Bossbuyvip, by VIP level
namespace AttemptLimitColumn {
enum : size_t { PurchasesPerDay = 1 };
}

// Bossbuy, by number of the day's purchase, from 1
namespace AttemptPriceColumn {
enum : size_t { Price = 1 };
}

// Adds the price of the day's next attempt to a transaction. Each purchase raises the price. `purchasesKnown` is the
// number of today's purchases that the client has sent. If it is wrong, the player has seen another price, so the
// purchase is refused.
void addAttemptPrice(Transaction& transaction, const Session& session, uint64_t purchasesKnown) {
  const World& world = session.world;
  const Role& role = *session.role;
  const int purchases = role.state<BattleRules>().bossesBought;
  const int price = world.tables["Bossbuy"][purchases + 1].number(AttemptPriceColumn::Price);

  const Table& limits = world.tables["Bossbuyvip"];
  const Row& limit = limits.at(std::min<size_t>(role.vip, limits.size() - 1));
  transaction.require(purchases < limit.number(AttemptLimitColumn::PurchasesPerDay), Refusal::DoneForToday)
      .require(purchasesKnown == static_cast<uint64_t>(purchases), Refusal::NotPossible)
      .addCost(ingots(static_cast<uint32_t>(price)));
}

void buyBossAttempt(Session& session, Reader& request) {
  const uint8_t purchasesKnown = request.u8();
  Transaction transaction(session);
  addAttemptPrice(transaction, session, purchasesKnown);
  if (!transaction.commit()) return;

  ++session.role->state<BattleRules>().bossesBought;
  transaction.sendBalances();
  addBossAttempts(session, 1);
}

// The ways to pay for the sweep of a boss: with one of the player's attempts, with a ticket, or with the ingots for
// another attempt.
enum SweepPayment : uint16_t { Attempt = 1, Ticket = 2, Purchase = 3 };

// Takes the payment for the sweep of a boss. Returns false if the request was refused.
bool payForSweep(Session& session, Reader& request, int chapter, uint16_t payment) {
  Role& role = *session.role;
  Transaction transaction(session);
  transaction.require(chapter > 0 && chapter < role.highestChapter, Refusal::NotOpen)
      .require(payment >= Attempt && payment <= Purchase, Refusal::NotPossible);
  if (payment == Attempt) transaction.require(role.bossAttempts > 0, Refusal::DoneForToday);
  if (payment == Ticket) transaction.addCost(item(kBossTicket));
  if (payment == Purchase) {
    const uint64_t purchasesKnown = request.u64();
    addAttemptPrice(transaction, session, purchasesKnown);
  }
  if (!transaction.commit()) return false;

  if (payment == Attempt) --role.bossAttempts;
  if (payment == Purchase) ++role.state<BattleRules>().bossesBought;
  return true;
}

void sweepBoss(Session& session, Reader& request) {
  World& world = session.world;
  Role& role = *session.role;
  const int chapter = request.u16();
  const uint16_t payment = request.u16();
  if (!payForSweep(session, request, chapter, payment)) return;

  const int mission = world.tables["StoryBaseData"][chapter].number(StoryColumn::BossMission);
  MissionRewards rewards{.opensChests = true};
  addMissionRewards(world, role, mission, rewards);
  grantRewards(world, role, rewards);
  role.countAction(DailyAction::BossFight);
  sendGains(session, rewards.things);
  sendRewardEffects(session, rewards);

  // Sometimes the sweep also invites the player to the treasure shop.
  constexpr int kInvitationChance = 20;  // percent
  const bool isInvited = world.random.percentChance(kInvitationChance);
  if (isInvited) inviteToTreasures(role);

  // After a purchase, clients read the number of today's purchases, and otherwise the number of remaining attempts.
  const auto purchases = static_cast<uint32_t>(role.state<BattleRules>().bossesBought);
  const uint32_t purchasesOrAttempts = payment == Purchase ? purchases : role.bossAttempts;
  Body result;
  result.u32(rewards.experience).u32(rewards.silver).u16(static_cast<uint16_t>(chapter)).u16(payment);
  result.u32(purchasesOrAttempts).zeros(4);
  if (payment == Ticket) result.u16(role.cappedCountOf(kBossTicket));
  session.send(8, SweepBoss, result.raw(chestList(rewards.chests)).u8(isInvited));
}

// --- Settings and events ---

// Stores which found objects the player wants to sell at once, and whether he wants to open chests.
void changeLootSettings(Session& session, Reader& request) {
  const uint8_t settings = request.u8();
  session.role->state<BattleRules>().settings = settings;
  session.send(8, LootSettings, Body().u8(settings));
}

void fillPlayerRecord(const World&, const Role& role, Record& record) {
  constexpr size_t kLootSettings = 489, kAttemptsBought = 490;
  const BattleRules& rules = role.state<BattleRules>();
  record.set<uint8_t>(kLootSettings, static_cast<uint8_t>(rules.settings));
  record.set<uint8_t>(kAttemptsBought, static_cast<uint8_t>(rules.bossesBought));
}

void onLogin(Session& session) {
  Role& role = *session.role;
  role.state<BattleRules>().lastBattleAtLogin = role.lastBattle;
}

void onDayStart(World&, Role& role) {
  constexpr uint32_t kFreeAttempts = 3;
  BattleRules& rules = role.state<BattleRules>();
  renewAttempts(role.bossAttempts, rules.attemptsPaidFor, kFreeAttempts);
  rules.bossesBought = 0;
}

const AddArea battle({
    .requestHandlers = {{8, FightInChapter, fightInChapter},
                        {8, LootSettings, changeLootSettings},
                        {8, SweepBoss, sweepBoss},
                        {2, BuyBossAttempt, buyBossAttempt}},
    .fillPlayerRecord = fillPlayerRecord,
    .onLogin = onLogin,
    .onDayStart = onDayStart,
    .sendNewDay = sendPoints,
});

}  // namespace
}  // namespace peer
