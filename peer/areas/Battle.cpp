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

// --- The chapter of the idle battles ---

constexpr int kWinsToOpenNextChapter = 3;

// Halves the statistics of a chapter until they contain fewer than `maxFights` battles. So battles from before the
// heroes have grown count less than the next ones.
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

// Continues the idle battles in the chapter that the player has chosen. He can also choose their present chapter. Then
// they stay there, even if the lineup would win in the next one (see moveToNextChapter).
void chooseChapter(Role& role, int chapter) {
  role.state<StoryBattleState>().newestWhenChosen = role.highestChapter;
  if (role.chapter == chapter) return;
  role.chapter = chapter;

  // The heroes may have grown a lot since they were there, so only a few of the old battles still count.
  constexpr int64_t kMaxFights = 10;
  const auto statistics = role.chapters.find(chapter);
  if (statistics != role.chapters.end()) forgetOldFights(statistics->second, kMaxFights);
}

// Moves the idle battles on to the next chapter after a victory, if the lineup would win there. They don't move if the
// player has decided against the next chapter.
void moveToNextChapter(const World& world, Role& role, int wonChapter) {
  StoryBattleState& state = role.state<StoryBattleState>();
  const int next = wonChapter + 1;
  const bool areIdleBattlesHere = wonChapter == role.chapter;  // a boss can be in another chapter
  const bool isNextOpen = next <= role.highestChapter;
  if (!areIdleBattlesHere || !isNextOpen) return;

  // The player has decided against the next chapter if he has fought idle battles there before, or if it was already
  // open when he last chose a chapter.
  const bool hasFoughtInNext = role.chapters.contains(next);
  const bool wasNextOpenAtChoice = next <= state.newestWhenChosen;
  if (hasFoughtInNext || wasNextOpenAtChoice) return;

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

  // After the last boss, there is no next chapter. The number rises nevertheless, because the player can only sweep
  // bosses of chapters below the highest open one.
  const int next = wonBattle.place + 1;
  role.highestChapter = std::max(role.highestChapter, next);
}

// --- Battles ---

// Returns whether a request for an idle battle only repeats the request for the last battle. Clients do this if the
// battle hasn't arrived within some seconds, or if they have lost it with the connection. Any other request that comes
// before the next battle is due chooses a chapter.
bool isRepeatedRequest(const World& world, const Role& role, int chapter) {
  constexpr int64_t kLatestRepetition = 12'000;  // milliseconds after the battle
  const StoryBattleState& state = role.state<StoryBattleState>();
  const bool isLastBattleRecent = !world.hasPassed(role.lastBattle + kLatestRepetition);
  if (chapter == role.chapter) {
    // If the player hasn't fought since the login, the last battle may be lost with the connection before it.
    const bool hasFoughtSinceLogin = role.lastBattle != state.lastBattleAtLogin;
    return isLastBattleRecent || !hasFoughtSinceLogin;
  }

  // After the last battle, the idle battles may have moved on. A client that hasn't received this battle still requests
  // one in the previous chapter.
  return isLastBattleRecent && chapter == state.previousChapter;
}

// Handles a request for an idle battle that comes before the next one is due.
void handleEarlyRequest(Session& session, int chapter) {
  // A repeated request gets no reply. Either the battle is still on its way, or the client will request the next one.
  if (isRepeatedRequest(session.world, *session.role, chapter)) return;
  chooseChapter(*session.role, chapter);
  sendChapter(session);
}

// Returns the description of the battle against a chapter's boss.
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
  constexpr int64_t kMaxFights = 100;  // battles of most of an hour
  ChapterRecord& statistics = role.chapters[chapter];
  forgetOldFights(statistics, kMaxFights);
  ++statistics.fights;
  if (outcome.stars == 0) return;

  ++statistics.wins;
  addToStatistics(statistics, outcome.rewards);
  role.countAction(DailyAction::Battle);
}

// Lets the lineup fight a battle of the story. Counts it, opens the next chapter if the player has earned it, and sends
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
    // A request for a battle in another chapter also chooses this chapter.
    if (chapter != role.chapter) chooseChapter(role, chapter);
    countIdleBattle(role, chapter, outcome);
  }

  role.state<StoryBattleState>().previousChapter = 0;  // only moveToNextChapter() sets it again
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

  const bool isTooEarly = !isBattleDue(world, role);
  if (isTooEarly && isBoss) return session.refuse(Refusal::BattleTooEarly);
  if (isTooEarly) return handleEarlyRequest(session, chapter);
  if (isBoss && role.bossAttempts == 0) return session.refuse(Refusal::NotPossible);

  Encounter battle{.place = chapter, .mission = world.random.oneOf(missions)};
  if (isBoss) battle = bossBattle(world, role, chapter);
  fightStoryBattle(session, battle);
}

// --- Purchases of boss attempts, and sweeps of bosses ---

// Bossbuyvip, by VIP level: how many attempts the player can buy on a day. Higher VIP levels than that of the last row
// have the same limit as this row.
namespace AttemptLimitColumn {
enum : size_t { PurchasesPerDay = 1 };
}

// Bossbuy: the prices in ingots. Row 1 is for the first purchase of a day, row 2 for the second one, and so on.
namespace AttemptPriceColumn {
enum : size_t { Price = 1 };
}

// Adds the purchase of an attempt to a transaction: its price, the daily limit, and a check of the price that the
// player has seen. Each purchase on the same day costs more than the one before. `shownPurchases` is the number of
// today's purchases that the client has sent. If it is wrong, the client has shown another price.
void addAttemptPurchase(Transaction& transaction, const Session& session, uint64_t shownPurchases) {
  const World& world = session.world;
  const Role& role = *session.role;
  const int purchasesToday = role.state<StoryBattleState>().bossesBought;
  const int price = world.tables["Bossbuy"][purchasesToday + 1].number(AttemptPriceColumn::Price);

  const Table& limits = world.tables["Bossbuyvip"];
  const Row& limit = limits.at(std::min<size_t>(role.vip, limits.size() - 1));
  transaction.require(purchasesToday < limit.number(AttemptLimitColumn::PurchasesPerDay), Refusal::DoneForToday)
      .require(shownPurchases == static_cast<uint64_t>(purchasesToday), Refusal::NotPossible)
      .addCost(ingots(static_cast<uint32_t>(price)));
}

void buyBossAttempt(Session& session, Reader& request) {
  const uint8_t shownPurchases = request.u8();
  Transaction transaction(session);
  addAttemptPurchase(transaction, session, shownPurchases);
  if (!transaction.commit()) return;

  ++session.role->state<StoryBattleState>().bossesBought;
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
    const uint64_t shownPurchases = request.u64();  // for other payments, this field isn't needed
    addAttemptPurchase(transaction, session, shownPurchases);
  }
  if (!transaction.commit()) return false;

  if (payment == Attempt) --role.bossAttempts;
  if (payment == Purchase) ++role.state<StoryBattleState>().bossesBought;
  return true;
}

// Gives the player the rewards for a boss without a battle.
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
  const auto purchasesToday = static_cast<uint32_t>(role.state<StoryBattleState>().bossesBought);
  const uint32_t purchasesOrAttempts = payment == Purchase ? purchasesToday : role.bossAttempts;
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
