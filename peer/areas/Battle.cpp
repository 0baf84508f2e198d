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

// --- Progress through the chapters ---

constexpr int kWinsToOpenNextChapter = 3;

// Returns whether a victory opens the next chapter.
bool opensNextChapter(const World& world, const Role& role, const Encounter& won) {
  if (won.kind == Encounter::StoryBoss) return true;

  const Table& chapters = world.tables["StoryBaseData"];
  const int next = won.place + 1;
  const bool hasWonEnough = role.chapters.at(won.place).wins >= kWinsToOpenNextChapter;
  const bool isLevelHighEnough = role.level >= chapters[next].number(StoryColumn::Level);
  return chapters.has(next) && hasWonEnough && isLevelHighEnough;
}

// Opens the next chapter after a victory, if the player has done enough for it. After the last boss, there is no next
// chapter, but the higher number lets the player sweep this boss.
void openNextChapter(const World& world, Role& role, const Encounter& won) {
  if (!opensNextChapter(world, role, won)) return;
  const int next = won.place + 1;
  role.highestChapter = std::max(role.highestChapter, next);
}

// Moves the idle battles from `chapter` on to the next one, if that is open and the lineup would win there. They stay
// if the player wants them to: he has fought in the next chapter before, or it was open when he last chose a chapter.
void moveToNextChapter(const World& world, Role& role, int chapter) {
  const int next = chapter + 1;
  const bool isOpen = next <= role.highestChapter;
  const bool hasFoughtThere = role.chapters.contains(next);
  const bool wasOpenAtLastChoice = next <= role.state<BattleRules>().newestWhenChosen;
  if (chapter != role.chapter || !isOpen || hasFoughtThere || wasOpenAtLastChoice) return;

  if (wouldWin(world, role, next)) role.chapter = next;
}

// Halves the statistics of a chapter until they are about fewer than `maxFights` battles. So recent battles count more
// than those from before the heroes have grown. The victories that open the next chapter are never forgotten.
void forgetOldFights(ChapterRecord& statistics, int64_t maxFights) {
  while (statistics.fights >= maxFights) {
    const int64_t unforgettableWins = std::min<int64_t>(statistics.wins, kWinsToOpenNextChapter);
    statistics.wins = std::max(statistics.wins / 2, unforgettableWins);
    for (int64_t* number :
         {&statistics.fights, &statistics.pieces, &statistics.experience, &statistics.silver, &statistics.unsearched}) {
      *number /= 2;
    }
  }
}

// Lets the idle battles take place in the chapter that the player has chosen.
void chooseChapter(Role& role, int chapter) {
  role.state<BattleRules>().newestWhenChosen = role.highestChapter;
  if (role.chapter == chapter) return;
  role.chapter = chapter;

  // The heroes may have grown a lot since they were there, so only a few of the old battles still count.
  constexpr int64_t kMaxFights = 10;
  const auto statistics = role.chapters.find(chapter);
  if (statistics != role.chapters.end()) forgetOldFights(statistics->second, kMaxFights);
}

// --- Battles ---

// Returns whether a request that comes before the next battle is due repeats the request for the last battle. Otherwise
// it chooses a chapter.
//
// Clients repeat a request if the battle doesn't arrive within some seconds, or if it was lost with the connection.
bool isRepeatedRequest(const World& world, const Role& role, int chapter) {
  constexpr int64_t kLongestDelay = 12'000;  // milliseconds
  const BattleRules& rules = role.state<BattleRules>();
  const bool isLastBattleRecent = !world.hasPassed(role.lastBattle + kLongestDelay);
  const bool wasLastBattleBeforeLogin = role.lastBattle == rules.lastBeforeLogin;
  if (chapter == role.chapter) return isLastBattleRecent || wasLastBattleBeforeLogin;

  // After the last battle, the idle battles may have moved on. A client without this battle still names the old
  // chapter.
  return isLastBattleRecent && chapter == rules.ledFrom;
}

// Handles a request that comes before the next battle is due. A request for an idle battle then chooses the chapter for
// the next ones.
void handleEarlyRequest(Session& session, int chapter, bool isBoss) {
  if (isBoss) return session.refuse(Refusal::TooEarly);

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

void onBossFought(Role& role, const FightOutcome& outcome) {
  if (outcome.stars == 0) return;
  --role.bossAttempts;
  role.countAction(DailyAction::BossFight);
}

void onIdleBattleFought(Role& role, int chapter, const FightOutcome& outcome) {
  constexpr int64_t kMaxFights = 100;  // takes most of an hour
  if (chapter != role.chapter) chooseChapter(role, chapter);

  ChapterRecord& statistics = role.chapters[chapter];
  forgetOldFights(statistics, kMaxFights);
  ++statistics.fights;
  if (outcome.stars == 0) return;
  ++statistics.wins;
  keep(statistics, outcome.rewards);
  role.countAction(DailyAction::Battle);
}

// Starts an idle battle in a chapter, or the battle against its boss.
void fightInChapter(Session& session, Reader& request) {
  World& world = session.world;
  Role& role = *session.role;
  const int chapter = request.u16();
  const bool isBoss = request.u16() != 0;
  const std::vector<int> missions = missionsOf(world, chapter);
  if (chapter > role.highestChapter) return session.refuse(Refusal::NotOpen);
  if (missions.empty()) return session.refuse(Refusal::NotPossible);
  if (!isBattleDue(world, role)) return handleEarlyRequest(session, chapter, isBoss);
  if (isBoss && role.bossAttempts == 0) return session.refuse(Refusal::NotPossible);

  const int highestChapterBefore = role.highestChapter;
  const int idleMission = world.random.oneOf(missions);
  const Encounter encounter =
      isBoss ? bossBattle(world, role, chapter) : Encounter{.place = chapter, .mission = idleMission};
  const FightOutcome outcome = fight(session, encounter);
  if (isBoss) {
    onBossFought(role, outcome);
  } else {
    onIdleBattleFought(role, chapter, outcome);
  }

  const int idleChapterBefore = role.chapter;
  const bool isWon = outcome.stars > 0;
  if (isWon) {
    openNextChapter(world, role, encounter);
    moveToNextChapter(world, role, chapter);
  }
  const bool hasMovedOn = role.chapter != idleChapterBefore;
  role.state<BattleRules>().ledFrom = hasMovedOn ? idleChapterBefore : 0;

  const bool isNewChapterOpen = role.highestChapter > highestChapterBefore;
  if (isNewChapterOpen) {
    sendStory(session, outcome.rewards.chests);
  } else {
    sendChapter(session, outcome.rewards.chests);
  }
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
// number of today's purchases that the client knows. If it is wrong, the player has seen another price, so the purchase
// is refused.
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

// The ways to pay for the sweep of a boss.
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

  MissionRewards rewards{.opensChests = true};
  win(world, role, world.tables["StoryBaseData"][chapter].number(StoryColumn::BossMission), rewards);
  pay(world, role, rewards);
  role.countAction(DailyAction::BossFight);
  sendGains(session, rewards.things);
  report(session, rewards);

  // Sometimes the sweep also invites the player to the treasure shop.
  constexpr int kInvitationChance = 20;  // percent
  const bool isInvited = world.random.chance(kInvitationChance);
  if (isInvited) inviteToTreasures(role);

  // For a purchase, the reply contains the number of today's purchases, and otherwise the remaining attempts.
  const auto purchases = static_cast<uint32_t>(role.state<BattleRules>().bossesBought);
  const uint32_t attempts = payment == Purchase ? purchases : role.bossAttempts;
  Body body;
  body.u32(rewards.experience).u32(rewards.silver).u16(static_cast<uint16_t>(chapter)).u16(payment);
  body.u32(attempts).zeros(4);
  if (payment == Ticket) body.u16(role.shortCountOf(kBossTicket));
  session.send(8, SweepBoss, body.raw(chestList(rewards.chests)).u8(isInvited));
}

// --- Settings and events ---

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
  role.state<BattleRules>().lastBeforeLogin = role.lastBattle;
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
