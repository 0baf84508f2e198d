#include "Classes/UI/Battle/NextBattle.h"

#include <algorithm>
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

constexpr uint32_t kNext = 1081, kArena = 1080, kNoble = 1127, kDemons = 1437, kRiver = 1439, kReincarnation = 1535,
                   kDuel = 1476, kRobbery = 2104, kBossWithdrawn = 2239, kNoAttempt = 372;

std::string next(const std::string& name) { return GameString(kNext) + std::string(" ") + name; }
std::string boss(uint32_t text) { return std::string(GameString(text)) + "BOSS"; }

// A stage is announced by its place and its boss, and while another battle is played by the boss alone.
Title stageTitle(std::string title, const std::string& place, const std::string& name) {
  return {.title = std::move(title), .line = next(place + " " + name), .aside = next(name + " BOSS")};
}

std::string me() { return g_player.name; }
std::string strength(const std::string& name, int64_t level, int64_t combatPower) {
  return formatText("%s %d_%d", name, level, combatPower);
}

// --- The chapter ---

Title chapterTitle(int chapter, bool isBoss) {
  const auto* row = tables().chapterBaseDataList.GetChapterBaseByID(chapter);
  const std::string name = row ? row->name : "";
  return {.title = name, .line = row ? next(isBoss ? name + " BOSS" : name) : "", .chapter = chapter, .isBoss = isBoss};
}

// The battles go there at once, also when it is too early for the next one.
void tellChapter() {
  const int chapter = g_campaign.LastSelectChapter;
  if (GameNet::Send_NET_GS_BATTLE_ENTER(static_cast<uint16_t>(chapter), false))
    g_campaign.requestedIdleChapter = chapter;
}

void requestChapter() {
  g_battle.guanka = true;
  g_Allsec = 0;
  tellChapter();
}

// The boss is fought as long as there is an attempt left, which a sweep may have taken.
bool isMissed(const Challenge& challenge) {
  return g_player.bossAttempts == 0 && std::holds_alternative<BossBattle>(challenge);
}
Title titleOf(const BossBattle& battle) { return chapterTitle(battle.chapter, true); }
void ask(const BossBattle& battle) {
  g_battle.guanka = true;
  g_Allsec = 0;
  GameNet::Send_NET_GS_BATTLE_ENTER(static_cast<uint16_t>(battle.chapter), true);
}

// --- Stages ---

Title titleOf(const NobleHouseBattle& battle) {
  const auto* row = tables().nobleBattleData.GetNobleBattleById(battle.stage);
  return row ? stageTitle(boss(kNoble), row->house, row->boss) : Title{.title = boss(kNoble)};
}
void ask(const NobleHouseBattle& battle) {
  GameNet::Send_NET_GS_MINGMEN_BATTLE_ENTER(static_cast<uint16_t>(battle.stage), 0);
}

Title trialTitle(uint32_t kind, const TrialBattle& battle) {
  const auto* row = tables().heartDemonsBattleData.getHeartDemonsBattleDataByType(battle.chapter);
  const auto stage = static_cast<size_t>(battle.stage);
  const auto* line = row && stage < row->stages.size() ? &row->stages[stage] : nullptr;
  const std::string title = boss(kind);
  return line ? stageTitle(title, line->texts[0], line->texts[1]) : Title{.title = title};
}
Title titleOf(const TrialBattle& battle) { return trialTitle(kRiver, battle); }
Title titleOf(const HeartDemonBattle& battle) { return trialTitle(kDemons, battle); }
void ask(const TrialBattle& battle) {
  GameNet::Send_NET_GS_DEMONS_BATTLE_ENTER(static_cast<uint16_t>(battle.chapter), static_cast<uint16_t>(battle.stage),
                                           0);
}

Title titleOf(const ReincarnationBattle& battle) {
  const auto* row = tables().reincarnationGuanKaData.getReincarnationGuanKaConfigById(battle.stage);
  const std::string title = GameString(kReincarnation);
  return row ? stageTitle(title, row->title, row->boss) : Title{.title = title};
}
void ask(const ReincarnationBattle& battle) {
  g_battle.isReinBattleBegin = true;
  GameNet::Send_NET_GS_REINCARNATION_BATTLE_ENTER(static_cast<uint16_t>(battle.stage), 0);
}

// --- Other players ---

Title titleOf(const SeasonDuel& duel) { return {.title = GameString(kDuel), .line = next(duel.opponent)}; }
void ask(const SeasonDuel& duel) {
  constexpr int kVeiledBelow = 20;
  analytics::Details details{
      {"name1", me()}, {"name2", duel.opponent}, {"challenger1", formatText("%s %d", me(), g_player.level)}};
  if (duel.level >= kVeiledBelow) details.push_back({"challenger2", formatText("%s %d", duel.opponent, duel.level)});
  analytics::reportEvent("跨服挑战", details);
  g_battle.mPVPBattleType = BattleState::BetweenServers;
  Request(2, 84, 1).U8(1).Send();
}

Title titleOf(const ArenaChallenge& challenge) {
  return {.title = GameString(kArena), .line = next(GameNet::textOf(challenge.opponent.name))};
}
void ask(const ArenaChallenge& challenge) {
  const GameNet::_t_SRankInfo& opponent = challenge.opponent;
  const std::string name = GameNet::textOf(opponent.name);
  analytics::reportEvent("竞技场挑战", {{"name1", me()},
                                        {"name2", name},
                                        {"challenger1", strength(me(), g_player.level, g_player.UpdateBattleValue())},
                                        {"challenger2", strength(name, +opponent.level, +opponent.combatPower)}});
  g_Allsec = 0;
  Request(10, 4, 4).U32(opponent.roleId).Send();
}

Title titleOf(const Robbery& robbery) {
  return {.title = GameString(kRobbery), .line = next(GameNet::textOf(robbery.escort.members[0].name))};
}
void ask(const Robbery& robbery) {
  const auto& owner = robbery.escort.members[0];
  const std::string name = GameNet::textOf(owner.name);
  analytics::reportEvent("劫镖",
                         {{"plunder_name", me()},
                          {"convoy_name", name},
                          {"plunder", formatText("%s %d", me(), g_player.level)},
                          {"convoy", formatText("%s %d_%d_%d", name, +owner.roleId, +owner.heroIcon, +owner.level)}});
  g_Allsec = 0;
  Request(25, 6, 4).U32(robbery.escort.id).Send();
}

// ---

Title titleOf(const Challenge* challenge) {
  if (!challenge) return chapterTitle(g_campaign.LastSelectChapter, false);
  return std::visit([](const auto& battle) { return titleOf(battle); }, *challenge);
}

bool isConnected() { return GameNet::getSocketStatus() == Net::NetTcpUnit::NS_Running && !GameNet::isReconnecting(); }

// The guide's battle, if it asked for one, counts as fought, and the wait overlay lingers while the stage loads.
void choose() {
  g_guide.bTiaoZhan = true;
  g_battle.guanka = true;
}

}  // namespace

void chooseChapter(int chapter, bool boss) {
  choose();
  if (boss) {
    g_battle.queue.add(BossBattle{chapter});
    return g_battle.queue.withdraw<BossBattle>(std::max(g_player.bossAttempts, 1));  // for more there is no attempt
  }
  if (g_battle.queue.isWaiting<BossBattle>()) showTip(kBossWithdrawn);
  g_battle.queue.withdraw<BossBattle>();
  g_campaign.LastSelectChapter = chapter;
  g_campaign.chapterChoice = CampaignState::Chosen;
  goToChosenChapter();
}

void goToChosenChapter() {
  if (g_campaign.chapterChoice != CampaignState::Chosen || !isConnected()) return;
  if (g_campaign.LastSelectChapter == g_campaign.requestedIdleChapter) return;  // they are still to say so
  // A battle that is nearly due would begin with it, and cut short what is still played.
  constexpr int kSoon = 3;  // seconds
  if (g_pBattleLayer && (!g_pBattleLayer->isPlaying() || g_pBattleLayer->secondsLeft() > kSoon)) tellChapter();
}

void onIdleChapterReceived(int chapter) {
  // The report of a sweep begins so, too, and is no answer to the player's choice.
  const auto endsSweep = [](const PendingRequest& request) {
    return std::any_cast<GameNet::EndedSweep>(&request.context);
  };
  if (std::ranges::any_of(g_pendingRequests, endsSweep)) g_campaign.requestedIdleChapter = 0;
  const bool isAnswer = g_campaign.requestedIdleChapter == chapter;
  if (isAnswer) g_campaign.requestedIdleChapter = 0;
  if (g_campaign.chapterChoice == CampaignState::Chosen) {
    // Where the player has wanted to go meanwhile counts more than where the battles were when he said so.
    if (isAnswer && g_campaign.LastSelectChapter == chapter) g_campaign.chapterChoice = CampaignState::Confirmed;
    return;
  }
  if (g_campaign.LastSelectChapter != chapter) g_campaign.chapterChoice = CampaignState::NotChosen;
  g_campaign.LastSelectChapter = chapter;
}

void chooseNobleHouse(int stage) {
  choose();
  g_battle.queue.add(NobleHouseBattle{stage});
}

Title next() {
  const auto& waiting = g_battle.queue.waiting();
  const auto next = std::ranges::find_if_not(waiting, isMissed);
  return titleOf(next == waiting.end() ? nullptr : &*next);
}
Title current() { return titleOf(g_battle.queue.current()); }

Title of(const CBattleData& battle) {
  const bool isBoss = battle.isStory() && battle.isBoss();
  if (isBoss) return chapterTitle(battle.info.chapterId, true);  // also when no attempt is left any more
  if (const Challenge* challenge = g_battle.queue.current()) return titleOf(challenge);
  if (battle.isStory()) return chapterTitle(battle.info.chapterId, false);
  if (battle.pveKind == PVE_NONE) return {};  // a duel that nobody has asked for
  const auto* mission = tables().missionBaseDataList.GetMissionBaseByID(battle.info.missionId);
  return {.title = mission ? mission->name : "", .line = ""};
}

void request() {
  const Challenge* challenge = isConnected() ? g_battle.queue.startNext() : nullptr;
  if (challenge && isMissed(*challenge)) showTip(kNoAttempt);
  while (challenge && isMissed(*challenge)) {
    challenge = g_battle.queue.startNext();
  }
  if (!challenge) return requestChapter();
  std::visit([](auto battle) { ask(battle); }, *challenge);
}

void requestAgain() {
  if (isConnected()) {  // else nobody knows yet what has become of it
    const auto* boss = g_battle.queue.findCurrent<BossBattle>();
    const int chapter = boss ? boss->chapter : 0;
    g_battle.queue.giveUpCurrent();
    if (chapter) onBossBattleEnded(chapter, g_player.highestOpenChapter > chapter);
  }
  requestChapter();
}

void begin(const CBattleData& battle) {
  // The chapter's battles are asked for also when another one is late. Whatever else comes is that one.
  if (battle.isBoss() || battle.pveKind == PVE_NONE || battle.pveKind == PVE_NOBLE_HOUSE) {
    return g_battle.queue.resumeLateBattle();
  }
  const int chapter = battle.info.chapterId;
  if (!battle.isStory() || chapter != g_campaign.LastSelectChapter) return;
  g_campaign.requestedIdleChapter = 0;
  // Where the battles were anyway, the servers can't see by it that the player has chosen to stay.
  const bool isUnheard = g_campaign.chapterChoice == CampaignState::Chosen && chapter == g_player.serverIdleChapter;
  if (!isUnheard) g_campaign.chapterChoice = CampaignState::NotChosen;
}

void postpone() { g_battle.queue.postpone(); }

void end() {
  g_battle.queue.endCurrent();
  // Whoever goes back as soon as he was led on isn't heard, as if he had asked before he knew. He is told of again.
  g_campaign.requestedIdleChapter = 0;
  g_battle.mPVPBattleType = BattleState::BetweenServers;  // the other duels are announced, however late they come
}

}  // namespace Halvorn::NextBattle
