// The battles of the story.
//
// The player's lineup fights in one chapter of the story, again and again. Clients request each of these *idle battles*
// when the interval since the last battle is over. The player can choose any open chapter for them.
//
// Each chapter has a boss. A victory over the boss opens the next chapter. Three won idle battles open it, too, if the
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

// --- Choosing the chapter of the idle battles ---

constexpr int kWinsToOpenNextChapter = 3;

// Halves the statistics of a chapter until they contain fewer than `maxFights` battles. The next battles then count
// more than the old ones, in which the heroes were weaker.
void forgetOldFights(ChapterRecord& statistics, int64_t maxFights) {
  while (statistics.fights >= maxFights) {
    // Three victories always stay, because they open the next chapter.
    const int64_t winsToKeep = std::min<int64_t>(statistics.wins, kWinsToOpenNextChapter);
    statistics.wins = std::max(statistics.wins / 2, winsToKeep);
    statistics.fights /= 2;
    statistics.pieces /= 2;
    statistics.experience /= 2;
    statistics.silver /= 2;
    statistics.unsearched /= 2;
  }
}

// Moves the idle battles to the chapter that the player has chosen. If they are there already, his choice keeps them
// there, even if the lineup would win in the next chapter (see moveToNextChapter).
void chooseChapter(Role& role, int chapter) {
  role.state<StoryBattleState>().newestWhenChosen = role.highestChapter;
  if (role.chapter == chapter) return;
  role.chapter = chapter;

  // The heroes may have grown a lot since their last battles there, so these count only a little.
  constexpr int64_t kMaxFights = 10;
  const auto statistics = role.chapters.find(chapter);
  if (statistics != role.chapters.end()) forgetOldFights(statistics->second, kMaxFights);
}

// Called after a victory in a chapter. Moves the idle battles from there to the next chapter, if the lineup would win
// there and the player hasn't decided against that chapter.
void moveToNextChapter(const World& world, Role& role, int wonChapter) {
  StoryBattleState& state = role.state<StoryBattleState>();
  const int next = wonChapter + 1;
  const bool isIdleChapter = wonChapter == role.chapter;  // false if the player has beaten the boss of another chapter
  const bool isNextOpen = next <= role.highestChapter;
  if (!isIdleChapter || !isNextOpen) return;

  // The player has decided against the next chapter if he has fought idle battles there before, but then left it. The
  // same is true if he could have chosen it when he last chose a chapter.
  const bool hasFoughtInNext = role.chapters.contains(next);
  const bool couldHaveChosenNext = next <= state.newestWhenChosen;
  if (hasFoughtInNext || couldHaveChosenNext) return;

  if (!wouldWin(world, role, next)) return;
  role.chapter = next;
  state.previousChapter = wonChapter;
}

// --- Opening chapters ---

// Returns whether the player has done enough for the next chapter: he has just beaten the boss, or he has won three
// idle battles and has the required level.
bool hasEarnedNextChapter(const World& world, const Role& role, const Encounter& wonBattle) {
  if (wonBattle.kind == Encounter::StoryBoss) return true;

  const Table& chapters = world.tables["StoryBaseData"];
  const int next = wonBattle.place + 1;
  if (!chapters.has(next)) return false;
  const bool hasWonEnough = role.chapters.at(wonBattle.place).wins >= kWinsToOpenNextChapter;
  const bool isLevelHighEnough = role.level >= chapters[next].number(StoryColumn::Level);
  return hasWonEnough && isLevelHighEnough;
}

// Opens the next chapter after a victory, if the player has earned it.
void openNextChapterIfEarned(const World& world, Role& role, const Encounter& wonBattle) {
  if (!hasEarnedNextChapter(world, role, wonBattle)) return;

  // A victory in the last chapter raises the number, too, although there is no next chapter. Otherwise, the player
  // could never sweep the last boss, because he can only sweep the bosses of chapters below this number.
  const int next = wonBattle.place + 1;
  role.highestChapter = std::max(role.highestChapter, next);
}

// --- Battles ---

// Returns whether a request for an idle battle only repeats the request for the last battle. Clients repeat a request
// if the record of the battle hasn't arrived after some seconds, or if the connection was lost before it arrived.
bool isRepeatedRequest(const World& world, const Role& role, int chapter) {
  constexpr int64_t kLatestRepetition = 12'000;  // milliseconds after the battle
  const StoryBattleState& state = role.state<StoryBattleState>();
  const bool isIdleChapter = chapter == role.chapter;

  // If the last battle has moved the idle battles to the next chapter, a client without its record doesn't know this
  // yet. So its repeated request is still about the previous chapter.
  const bool isLastBattleRecent = !world.hasPassed(role.lastBattle + kLatestRepetition);
  const bool isChapterOfLastRequest = isIdleChapter || chapter == state.previousChapter;
  if (isLastBattleRecent && isChapterOfLastRequest) return true;

  // After a lost connection, the client repeats its request when it has logged in again, which can be much later.
  const bool hasFoughtSinceLogin = role.lastBattle != state.lastBattleAtLogin;
  return isIdleChapter && !hasFoughtSinceLogin;
}

// Handles a request for an idle battle, if the next battle isn't due yet. Unless the client has only repeated its last
// request, this means that the player has chosen the chapter.
void handleEarlyRequest(Session& session, int chapter) {
  // A repeated request needs no reply: the record of the last battle may still arrive, and if it is lost, the client
  // requests the next battle when that is due.
  if (isRepeatedRequest(session.world, *session.role, chapter)) return;
  chooseChapter(*session.role, chapter);
  sendChapter(session);
}

// Returns the battle against a chapter's boss, which the caller can then start.
Encounter bossBattle(const World& world, const Role& role, int chapter) {
  Encounter battle{.kind = Encounter::StoryBoss, .place = chapter};
  battle.mission = world.tables["StoryBaseData"][chapter].number(StoryColumn::BossMission);

  // The beginner's guide leads new players to the first boss. Their heroes have nothing but a sword, so this boss is
  // very weak until the second chapter is open.
  constexpr int kFirstBossStrength = 4;  // percent
  const bool isFirstBoss = role.highestChapter == 1;
  if (isFirstBoss) battle.strength = kFirstBossStrength;
  return battle;
}

// Counts a battle against a boss. Only a victory uses up an attempt.
void countBossBattle(Role& role, const FightOutcome& outcome) {
  if (outcome.stars == 0) return;
  --role.bossAttempts;
  role.countAction(DailyAction::BossFight);
}

// Adds an idle battle to the statistics of its chapter. A victory also counts as a daily action.
void countIdleBattle(Role& role, int chapter, const FightOutcome& outcome) {
  constexpr int64_t kMaxFights = 100;  // about an hour of idle battles
  ChapterRecord& statistics = role.chapters[chapter];
  forgetOldFights(statistics, kMaxFights);
  ++statistics.fights;
  if (outcome.stars == 0) return;

  ++statistics.wins;
  addToStatistics(statistics, outcome.rewards);
  role.countAction(DailyAction::Battle);
}

// Lets the lineup fight an idle battle or a chapter's boss, and updates the player's progress in the story. Then sends
// the chapter in which the idle battles continue.
void fightStoryBattle(Session& session, const Encounter& battle) {
  const World& world = session.world;
  Role& role = *session.role;
  const int chapter = battle.place;
  const int highestChapterBefore = role.highestChapter;
  const FightOutcome outcome = fight(session, battle);
  if (battle.kind == Encounter::StoryBoss) {
    countBossBattle(role, outcome);
  } else {
    // By requesting an idle battle in another chapter, the player has chosen that chapter.
    if (chapter != role.chapter) chooseChapter(role, chapter);
    countIdleBattle(role, chapter, outcome);
  }

  role.state<StoryBattleState>().previousChapter = 0;  // moveToNextChapter() sets it if the idle battles move now
  const bool isWon = outcome.stars > 0;
  if (isWon) {
    openNextChapterIfEarned(world, role, battle);
    moveToNextChapter(world, role, chapter);
  }

  const bool isNewChapterOpen = role.highestChapter > highestChapterBefore;
  if (isNewChapterOpen) {
    sendStory(session, outcome.rewards.chests);  // also sends the new chapter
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

  if (!isBattleDue(world, role)) {
    if (isBoss) return session.refuse(Refusal::BattleTooEarly);
    return handleEarlyRequest(session, chapter);
  }
  if (isBoss && role.bossAttempts == 0) return session.refuse(Refusal::NotPossible);

  const Encounter idleBattle{.kind = Encounter::Story, .place = chapter, .mission = world.random.oneOf(missions)};
  fightStoryBattle(session, isBoss ? bossBattle(world, role, chapter) : idleBattle);
}

// --- Purchases of boss attempts, and sweeps of bosses ---

// Columns of the table Bossbuyvip, which has a row for each VIP level. The last row is also for all higher levels.
namespace AttemptLimitColumn {
enum : size_t { PurchasesPerDay = 1 };
}

// Columns of the table Bossbuy, which has a row for each purchase on the same day. The price is in ingots.
namespace AttemptPriceColumn {
enum : size_t { Price = 1 };
}

// Adds the purchase of a boss attempt to a transaction: its price and its conditions.
//
// The price rises with each purchase on the same day. `purchasesKnownToClient` is the number from which the client has
// computed the price that the player has seen. If the number is wrong, the purchase is refused, so that nobody pays
// another price than he has seen.
void addAttemptPurchase(Transaction& transaction, const Session& session, uint64_t purchasesKnownToClient) {
  const World& world = session.world;
  const Role& role = *session.role;
  const int purchasesToday = role.state<StoryBattleState>().bossesBought;
  const int price = world.tables["Bossbuy"][purchasesToday + 1].number(AttemptPriceColumn::Price);

  const Table& limits = world.tables["Bossbuyvip"];
  const Row& limit = limits.at(std::min<size_t>(role.vip, limits.size() - 1));
  transaction.require(purchasesToday < limit.number(AttemptLimitColumn::PurchasesPerDay), Refusal::DoneForToday)
      .require(purchasesKnownToClient == static_cast<uint64_t>(purchasesToday), Refusal::NotPossible)
      .addCost(ingots(static_cast<uint32_t>(price)));
}

void buyBossAttempt(Session& session, Reader& request) {
  const uint8_t purchasesKnownToClient = request.u8();
  Transaction transaction(session);
  addAttemptPurchase(transaction, session, purchasesKnownToClient);
  if (!transaction.commit()) return;

  ++session.role->state<StoryBattleState>().bossesBought;
  transaction.sendBalances();
  addBossAttempts(session, 1);
}

// The ways to pay for the sweep of a boss: with an attempt that the player has left, with a ticket, or with ingots,
// which buy another attempt for this sweep.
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
    // For the other payments, this field has another meaning, and the server doesn't need it.
    const uint64_t purchasesKnownToClient = request.u64();
    addAttemptPurchase(transaction, session, purchasesKnownToClient);
  }
  if (!transaction.commit()) return false;

  if (payment == Attempt) --role.bossAttempts;
  if (payment == Purchase) ++role.state<StoryBattleState>().bossesBought;
  return true;
}

// Gives the player the rewards for a victory over a chapter's boss, and returns them.
MissionRewards rewardBossSweep(Session& session, int chapter) {
  World& world = session.world;
  Role& role = *session.role;
  const int mission = world.tables["StoryBaseData"][chapter].number(StoryColumn::BossMission);
  MissionRewards rewards{.opensChests = true};
  addMissionRewards(world, role, mission, rewards);
  grantRewards(world, role, rewards);
  role.countAction(DailyAction::BossFight);
  sendGains(session, rewards.things);
  sendRewardEffects(session, rewards);
  return rewards;
}

// Sweeps a chapter's boss: the player gets the rewards without a battle, and sometimes an invitation to the shop of
// treasures.
void sweepBoss(Session& session, Reader& request) {
  constexpr int kInvitationPercent = 20;
  Role& role = *session.role;
  const int chapter = request.u16();
  const uint16_t payment = request.u16();
  if (!payForSweep(session, request, chapter, payment)) return;

  const MissionRewards rewards = rewardBossSweep(session, chapter);
  const bool isInvited = session.world.random.percentChance(kInvitationPercent);
  if (isInvited) inviteToTreasures(role);

  // After a purchase, clients read the number of today's purchases here. Otherwise, they read the number of remaining
  // attempts.
  const auto purchasesToday = static_cast<uint32_t>(role.state<StoryBattleState>().bossesBought);
  const uint32_t purchasesOrAttempts = payment == Purchase ? purchasesToday : role.bossAttempts;
  Body result;
  result.u32(rewards.experience).u32(rewards.silver).u16(static_cast<uint16_t>(chapter)).u16(payment);
  result.u32(purchasesOrAttempts).zeros(4);
  if (payment == Ticket) result.u16(role.cappedCountOf(kBossTicket));
  session.send(8, SweepBoss, result.raw(chestList(rewards.chests)).u8(isInvited));
}

// --- Settings and events ---

// Stores the player's settings for found objects: which of them are sold at once, and whether chests are opened.
void changeLootSettings(Session& session, Reader& request) {
  const uint8_t settings = request.u8();
  session.role->state<StoryBattleState>().settings = settings;
  session.send(8, LootSettings, Body().u8(settings));
}

void fillPlayerRecord(const World&, const Role& role, Record& record) {
  constexpr size_t kLootSettingsOffset = 489, kAttemptsBoughtOffset = 490;
  const StoryBattleState& state = role.state<StoryBattleState>();
  record.set<uint8_t>(kLootSettingsOffset, static_cast<uint8_t>(state.settings));
  record.set<uint8_t>(kAttemptsBoughtOffset, static_cast<uint8_t>(state.bossesBought));
}

void onLogin(Session& session) {
  Role& role = *session.role;
  role.state<StoryBattleState>().lastBattleAtLogin = role.lastBattle;
}

void onDayStart(World&, Role& role) {
  constexpr uint32_t kFreeAttempts = 3;
  StoryBattleState& state = role.state<StoryBattleState>();
  renewAttempts(role.bossAttempts, state.attemptsPaidFor, kFreeAttempts);
  state.bossesBought = 0;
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
