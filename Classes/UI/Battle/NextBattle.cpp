#include "Classes/UI/Battle/NextBattle.h"

#include <algorithm>
#include <any>
#include <variant>

#include "Classes/Base/Guide.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Strings.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Battle.h"
#include "Classes/GameLogic/State/Campaign.h"
#include "Classes/GameLogic/State/Guide.h"
#include "Classes/NetWork/GameNet.h"
#include "Classes/NetWork/Request.h"
#include "Classes/NetWork/WaitState.h"
#include "Classes/Requests/Battle.h"
#include "Classes/UI/Battle/BattleLayer.h"
#include "sdk/Analytics.h"

namespace Halvorn::NextBattle {
namespace {

using namespace Data;
using GameNet::Request;

enum SeasonRequest : uint8_t { SeasonDuelRequest = 84 };
enum ArenaRequest : uint8_t { ChallengePlayer = 4 };
enum TradeRequest : uint8_t { RobEscort = 6 };

namespace texts {
constexpr uint32_t next = 1081;
constexpr uint32_t arena = 1080, seasonDuel = 1476, robbery = 2104;
constexpr uint32_t nobleHouse = 1127, venture = 1439, heartDemons = 1437, reincarnation = 1535;
constexpr uint32_t bossesWithdrawn = 2239, noBossAttempt = 372;
}  // namespace texts

constexpr uint16_t kNoSweep = 0;  // requests a battle, not a sweep

// --- The wait overlay ---

// Restarts the stopwatch of the wait overlay. If the overlay is open, its spinner appears only after another second.
void restartWaitStopwatch() { g_Allsec = 0; }

// Makes the wait overlay stay open for at least a second, because the stage of the requested battle has to load.
void extendWaitForStage() { g_battle.guanka = true; }

// --- Texts ---

// Returns the text "next battle: ...".
std::string announce(const std::string& name) { return GameString(texts::next) + std::string(" ") + name; }

// Returns a title such as "venture BOSS". `kindText` is the id of the first word, which names the kind of battle.
std::string bossTitle(uint32_t kindText) { return GameString(kindText) + std::string("BOSS"); }

// Returns the texts for a battle against the boss of a stage. `group` is the name of the chapter or house that contains
// the stage, and `name` is the name of the stage or its boss. The short line leaves out the group.
Title stageTitle(const std::string& title, const std::string& group, const std::string& name) {
  return {.title = title, .line = announce(group + " " + name), .shortLine = announce(name + " BOSS")};
}

Title chapterTitle(int chapter, bool isBoss) {
  const auto* row = tables().chapterBaseDataList.GetChapterBaseByID(chapter);
  Title title{.chapter = chapter, .isBoss = isBoss};
  if (row) {
    const std::string name = row->name;
    title.title = name;
    title.line = announce(isBoss ? name + " BOSS" : name);
  }
  return title;
}

// --- Idle battles ---

// Requests an idle battle in the selected chapter. This is the chapter that the player has chosen, or else the one that
// the server reported last. If no battle is due yet, the server starts none, but still moves the idle battles to this
// chapter.
void requestSelectedChapter() {
  const int chapter = g_campaign.LastSelectChapter;
  const bool isSent = GameNet::Send_NET_GS_BATTLE_ENTER(static_cast<uint16_t>(chapter), false);
  if (isSent) g_campaign.requestedIdleChapter = chapter;
}

void requestIdleBattle() {
  extendWaitForStage();
  restartWaitStopwatch();
  requestSelectedChapter();
}

// --- Battles that the player has chosen ---
//
// For each kind of battle, titleOf returns its title, and requestBattle requests it from the server.

Title titleOf(const BossBattle& battle) { return chapterTitle(battle.chapter, true); }

void requestBattle(const BossBattle& battle) {
  extendWaitForStage();
  restartWaitStopwatch();
  GameNet::Send_NET_GS_BATTLE_ENTER(static_cast<uint16_t>(battle.chapter), true);
}

Title titleOf(const NobleHouseBattle& battle) {
  const std::string title = bossTitle(texts::nobleHouse);
  const auto* row = tables().nobleBattleData.GetNobleBattleById(battle.stage);
  return row ? stageTitle(title, row->house, row->boss) : Title{.title = title};
}

void requestBattle(const NobleHouseBattle& battle) {
  GameNet::Send_NET_GS_MINGMEN_BATTLE_ENTER(static_cast<uint16_t>(battle.stage), kNoSweep);
}

Title trialTitle(uint32_t kindText, const TrialBattle& battle) {
  const std::string title = bossTitle(kindText);
  const auto* row = tables().heartDemonsBattleData.getHeartDemonsBattleDataByType(battle.chapter);
  const auto stage = static_cast<size_t>(battle.stage);
  if (!row || stage >= row->stages.size()) return {.title = title};

  const _HeartDemonsLine& boss = row->stages[stage];
  return stageTitle(title, boss.chapterName, boss.stageName);
}

Title titleOf(const TrialBattle& battle) { return trialTitle(texts::venture, battle); }
Title titleOf(const HeartDemonBattle& battle) { return trialTitle(texts::heartDemons, battle); }

void requestBattle(const TrialBattle& battle) {
  GameNet::Send_NET_GS_DEMONS_BATTLE_ENTER(static_cast<uint16_t>(battle.chapter), static_cast<uint16_t>(battle.stage),
                                           kNoSweep);
}

Title titleOf(const ReincarnationBattle& battle) {
  const std::string title = GameString(texts::reincarnation);
  const auto* row = tables().reincarnationGuanKaData.getReincarnationGuanKaConfigById(battle.stage);
  return row ? stageTitle(title, row->title, row->boss) : Title{.title = title};
}

void requestBattle(const ReincarnationBattle& battle) {
  g_battle.isReinBattleBegin = true;
  GameNet::Send_NET_GS_REINCARNATION_BATTLE_ENTER(static_cast<uint16_t>(battle.stage), kNoSweep);
}

Title titleOf(const SeasonDuel& duel) {
  return {.title = GameString(texts::seasonDuel), .line = announce(duel.opponent)};
}

void reportToAnalytics(const SeasonDuel& duel) {
  constexpr int kLowestReportedLevel = 20;
  analytics::Details details{{"name1", g_player.name},
                             {"name2", duel.opponent},
                             {"challenger1", formatText("%s %d", g_player.name, g_player.level)}};
  if (duel.level >= kLowestReportedLevel) {
    details.push_back({"challenger2", formatText("%s %d", duel.opponent, duel.level)});
  }
  analytics::reportEvent("跨服挑战", details);
}

void requestBattle(const SeasonDuel& duel) {
  reportToAnalytics(duel);
  constexpr uint8_t kFight = 1;  // 0 would only announce the opponent
  g_battle.mPVPBattleType = BattleState::BetweenServers;
  Request(2, SeasonDuelRequest, 1).U8(kFight).Send();
}

Title titleOf(const ArenaChallenge& challenge) {
  return {.title = GameString(texts::arena), .line = announce(GameNet::textOf(challenge.opponent.name))};
}

void reportToAnalytics(const ArenaChallenge& challenge) {
  const GameNet::_t_SRankInfo& opponent = challenge.opponent;
  const std::string opponentName = GameNet::textOf(opponent.name);
  const auto strength = [](const std::string& name, int64_t level, int64_t combatPower) {
    return formatText("%s %d_%d", name, level, combatPower);
  };
  analytics::reportEvent("竞技场挑战",
                         {{"name1", g_player.name},
                          {"name2", opponentName},
                          {"challenger1", strength(g_player.name, g_player.level, g_player.UpdateBattleValue())},
                          {"challenger2", strength(opponentName, opponent.level, opponent.combatPower)}});
}

void requestBattle(const ArenaChallenge& challenge) {
  reportToAnalytics(challenge);
  restartWaitStopwatch();
  Request(10, ChallengePlayer, 4).U32(challenge.opponent.roleId).Send();
}

Title titleOf(const Robbery& robbery) {
  return {.title = GameString(texts::robbery), .line = announce(GameNet::textOf(robbery.escort.members[0].name))};
}

void reportToAnalytics(const Robbery& robbery) {
  const GameNet::_SConvoyMember& owner = robbery.escort.members[0];
  const std::string ownerName = GameNet::textOf(owner.name);
  analytics::reportEvent("劫镖",
                         {{"plunder_name", g_player.name},
                          {"convoy_name", ownerName},
                          {"plunder", formatText("%s %d", g_player.name, g_player.level)},
                          {"convoy", formatText("%s %d_%d_%d", ownerName, owner.roleId, owner.heroIcon, owner.level)}});
}

void requestBattle(const Robbery& robbery) {
  reportToAnalytics(robbery);
  restartWaitStopwatch();
  Request(25, RobEscort, 4).U32(robbery.escort.id).Send();
}

// --- Any battle ---

// Returns the title of a chosen battle, or of the next idle battle if `challenge` is null.
Title titleOf(const Challenge* challenge) {
  if (!challenge) return chapterTitle(g_campaign.LastSelectChapter, false);
  return std::visit([](const auto& battle) { return titleOf(battle); }, *challenge);
}

// Returns whether this is a battle against a chapter's boss, but the player has no attempt left. A sweep may have used
// up the last attempt while the battle waited in the queue.
bool lacksBossAttempt(const Challenge& challenge) {
  return g_player.bossAttempts == 0 && std::holds_alternative<BossBattle>(challenge);
}

// Gives up the current battle, because its record hasn't arrived.
void giveUpCurrentBattle() {
  const auto* bossBattle = g_battle.queue.findCurrent<BossBattle>();
  const int bossChapter = bossBattle ? bossBattle->chapter : 0;
  g_battle.queue.giveUpCurrent();
  if (bossChapter == 0) return;

  // The beginner's guide waits for the result of a boss battle. Without the record, only the highest open chapter shows
  // the result: a victory has opened the next chapter.
  const bool isBossBeaten = g_player.highestOpenChapter > bossChapter;
  onBossBattleEnded(bossChapter, isBossBeaten);
}

bool isConnected() { return GameNet::getSocketStatus() == Net::NetTcpUnit::NS_Running && !GameNet::isReconnecting(); }

// Called for each battle that the player chooses.
void onBattleChosen() {
  // If the player closes the game while the beginner's guide asks for a battle, the guide later continues after
  // this battle.
  g_guide.bTiaoZhan = true;
  extendWaitForStage();
}

// Returns whether the chapter that the server has sent is the reply to the client's request for it. If so, the client
// no longer waits for a reply.
bool acceptChapterReply(int chapter) {
  // The server also sends the chapter before the report of a sweep. While the client waits for such a report, no
  // chapter counts as a reply. The client then requests the chosen chapter again.
  const auto isEndOfSweep = [](const PendingRequest& request) {
    return std::any_cast<GameNet::EndedSweep>(&request.context) != nullptr;
  };
  const bool isReportPending = std::ranges::any_of(g_pendingRequests, isEndOfSweep);
  if (isReportPending) g_campaign.requestedIdleChapter = 0;

  const bool isReply = g_campaign.requestedIdleChapter == chapter;
  if (isReply) g_campaign.requestedIdleChapter = 0;
  return isReply;
}

}  // namespace

// --- Choices of the player ---

void chooseBoss(int chapter) {
  onBattleChosen();
  g_battle.queue.add(BossBattle{chapter});

  // Each boss costs an attempt. If more bosses wait than the player has attempts, removes those that he chose first.
  // The new boss stays in any case.
  const int keptCount = std::max(g_player.bossAttempts, 1);
  g_battle.queue.withdraw<BossBattle>(keptCount);
}

void chooseIdleChapter(int chapter) {
  onBattleChosen();
  if (g_battle.queue.isWaiting<BossBattle>()) showTip(texts::bossesWithdrawn);
  g_battle.queue.withdraw<BossBattle>();

  g_campaign.LastSelectChapter = chapter;
  g_campaign.chapterChoice = CampaignState::Chosen;
  requestChosenChapter();
}

void chooseNobleHouse(int stage) {
  onBattleChosen();
  g_battle.queue.add(NobleHouseBattle{stage});
}

void requestChosenChapter() {
  const bool isUnconfirmed = g_campaign.chapterChoice == CampaignState::Chosen;
  const bool isRequested = g_campaign.LastSelectChapter == g_campaign.requestedIdleChapter;
  if (!isUnconfirmed || isRequested || !isConnected() || !g_pBattleLayer) return;

  // If the next battle is nearly due, the server could start it at once. Its record would then end the current
  // playback.
  constexpr int kSoon = 3;  // seconds
  const bool wouldEndPlayback = g_pBattleLayer->isPlaying() && g_pBattleLayer->secondsUntilNextBattle() <= kSoon;
  if (!wouldEndPlayback) requestSelectedChapter();
}

void onIdleChapterReceived(int chapter) {
  const bool isReply = acceptChapterReply(chapter);
  const bool isSelectedChapter = g_campaign.LastSelectChapter == chapter;

  // Until the server confirms the chapter that the player has chosen, the client ignores all other chapters. Even a
  // reply can be about another chapter, because the player may have changed his choice since the request.
  if (g_campaign.chapterChoice == CampaignState::Chosen) {
    if (isReply && isSelectedChapter) g_campaign.chapterChoice = CampaignState::Confirmed;
    return;
  }

  // If the server has moved the idle battles to another chapter, the player's choice is over.
  if (!isSelectedChapter) g_campaign.chapterChoice = CampaignState::NotChosen;
  g_campaign.LastSelectChapter = chapter;
}

// --- Titles ---

Title nextTitle() {
  const auto& waiting = g_battle.queue.waiting();
  const auto next = std::ranges::find_if_not(waiting, lacksBossAttempt);
  return titleOf(next == waiting.end() ? nullptr : &*next);
}

Title currentTitle() { return titleOf(g_battle.queue.current()); }

Title playedTitle(const CBattleData& record) {
  // The record names the chapter of a boss. So the title is right even if the queue has another current battle by now.
  const bool isChapterBoss = record.isStory() && record.isBoss();
  if (isChapterBoss) return chapterTitle(record.info.chapterId, true);

  if (const Challenge* challenge = g_battle.queue.current()) return titleOf(challenge);
  if (record.isStory()) return chapterTitle(record.info.chapterId, false);

  const bool isGuidedDuel = record.pveKind == PVE_NONE;  // the queue contains all other duels
  if (isGuidedDuel) return {};

  const auto* mission = tables().missionBaseDataList.GetMissionBaseByID(record.info.missionId);
  return {.title = mission ? mission->name : ""};
}

// --- The course of a battle ---

void request() {
  const Challenge* challenge = isConnected() ? g_battle.queue.startNext() : nullptr;

  // Skips battles against bosses if the player has no attempt left. Shows a single tip for all of them.
  if (challenge && lacksBossAttempt(*challenge)) showTip(texts::noBossAttempt);
  while (challenge && lacksBossAttempt(*challenge)) {
    challenge = g_battle.queue.startNext();
  }

  if (!challenge) return requestIdleBattle();
  std::visit([](const auto& battle) { requestBattle(battle); }, *challenge);
}

void requestIdleBattleInstead() {
  // While the connection is lost, the client doesn't know whether the server has started the current battle. So it
  // keeps this battle.
  if (isConnected()) giveUpCurrentBattle();
  requestIdleBattle();
}

void postpone() { g_battle.queue.postpone(); }

void begin(const CBattleData& record) {
  // The record of a chosen battle can arrive after the client has given up the battle. In this case, the battle becomes
  // the current one again.
  const bool isChosenBattle = record.isBoss() || record.pveKind == PVE_NONE || record.pveKind == PVE_NOBLE_HOUSE;
  if (isChosenBattle) return g_battle.queue.resumeLateBattle();

  const int chapter = record.info.chapterId;
  const bool isInSelectedChapter = record.isStory() && chapter == g_campaign.LastSelectChapter;
  if (!isInSelectedChapter) return;
  g_campaign.requestedIdleChapter = 0;

  // The first battle in the chosen chapter ends the player's choice, because it proves that the server has received the
  // choice. But it proves nothing if the idle battles were in this chapter anyway.
  const bool wereBattlesHereAnyway = chapter == g_player.serverIdleChapter;
  const bool isStillUnconfirmed = g_campaign.chapterChoice == CampaignState::Chosen && wereBattlesHereAnyway;
  if (!isStillUnconfirmed) g_campaign.chapterChoice = CampaignState::NotChosen;
}

void endCurrent() {
  g_battle.queue.endCurrent();

  // When a victory moves the idle battles on to the next chapter, the server ignores requests for the former chapter
  // for a while, because it takes them for repeated ones. So the client stops waiting for a reply, and requests the
  // chosen chapter again.
  g_campaign.requestedIdleChapter = 0;

  // The next duel counts as a duel of the season until the server announces another kind. It announces all other kinds.
  g_battle.mPVPBattleType = BattleState::BetweenServers;
}

}  // namespace Halvorn::NextBattle
