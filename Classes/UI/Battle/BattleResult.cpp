// The part of CBattleLayer that handles the end of a battle.
//
// The server sends the rewards and the player's new progress before the client has played the battle back. They would
// reveal the result, so the client stores them until the end of the playback.
#include <algorithm>
#include <utility>

#include "Classes/Base/Guide.h"
#include "Classes/Base/Pages.h"
#include "Classes/Base/Popups.h"
#include "Classes/Base/RootScene.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/Sound.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/BossAttempts.h"
#include "Classes/GameLogic/Gear.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Arena.h"
#include "Classes/GameLogic/State/Battle.h"
#include "Classes/GameLogic/State/Campaign.h"
#include "Classes/GameLogic/State/Guild.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Arena/SeasonTables.h"
#include "Classes/UI/Battle/BattleEndLayer.h"
#include "Classes/UI/Battle/BattleLayer.h"

namespace Halvorn {
namespace {

using Data::Against;
using Data::g_player;

enum ArenaRequest : uint8_t { ListOpponents = 1 };
enum SeasonRequest : uint8_t { SeasonStatus = 81 };
enum ReincarnationRequest : uint8_t { ReincarnationStatus = 90 };

namespace texts {
constexpr uint32_t won = 1077, lost = 2238, lostWithAdvice = 1078;
constexpr uint32_t silver = 199, ingots = 200, forgePoints = 671;
constexpr uint32_t seasonScoreGained = 1528, seasonScoreLost = 1530, seasonPoints = 1529;
constexpr uint32_t bagFull = 2181;
}  // namespace texts

LogLine rewardLine(const std::string& name, int64_t count, engine::Color colour) {
  return {{formatText(" %s*%d", name, count), colour}};
}

// Returns the name of the first opponent.
std::string firstOpponentsName(const BattlePlayback& playback) {
  // The first places can be empty: a chapter's boss has one of the last places.
  for (int place = 0; place < kFightersOnASide; ++place) {
    const Fighter& opponent = playback.fighter({Side::Right, place});
    if (opponent.present) return opponent.name;
  }
  return "";
}

// --- Stored progress ---

// Applies the player's new progress in the noble houses. The server has sent it during the battle.
void applyNobleHouseProgress() {
  constexpr int16_t kNothingStored = -1;
  Data::CampaignState& campaign = Data::g_campaign;
  const int16_t highestOpenStage = campaign.iTempMingmenMaxID;
  const bool isProgressStored = highestOpenStage > 0;  // 0 also means that nothing is stored
  if (!isProgressStored) return;

  // After a victory in the last stage, the highest open stage is one that doesn't exist.
  const auto stageCount = static_cast<int16_t>(tables().nobleBattleData.GetNobleBattleSize());
  const bool areAllStagesWon = highestOpenStage > stageCount;
  if (areAllStagesWon) campaign.isPassNobleBattle = true;
  g_player.highestOpenNobleStage = static_cast<uint16_t>(std::min(highestOpenStage, stageCount));
  g_player.nobleStagesDoneToday = std::exchange(campaign.iTempMingmenRecord, 0);
  campaign.iTempMingmenMaxID = kNothingStored;
}

// Applies the progress in the story after a victory.
void applyStoryProgress(const Data::CBattleData& record) {
  if (!record.isStory()) return;
  g_player.SetStoryProcess(record.info);

  // A victory over a boss opens the next chapter, which the server reports. After the last boss, it reports none. So
  // the client raises the number itself, because the number also shows which bosses are beaten.
  const int nextChapter = record.info.chapterId + 1;
  const bool isLastChapter = !tables().chapterBaseDataList.GetChapterBaseByID(nextChapter);
  if (record.isBoss() && isLastChapter) g_player.highestOpenChapter = static_cast<uint8_t>(nextChapter);
}

// Applies the progress in the clearance tasks, which ask the player to reach certain chapters. Called after any
// victory, because ordinary battles can open chapters, too, and not only those against bosses.
void applyClearanceProgress() {
  const uint16_t reachedChapter = std::exchange(Data::g_campaign.pTempNum, 0);
  if (reachedChapter != 0) g_player.clearanceReached = reachedChapter;
}

// After a season duel, requests the player's new status in the season. After a battle for the reincarnation, requests
// his new progress there.
void requestChangedStatus() {
  if (Data::g_battle.queue.isFighting<Data::SeasonDuel>()) GameNet::Request(2, SeasonStatus).Send();

  const bool wasReincarnationBattle = std::exchange(Data::g_battle.isReinBattleBegin, false);
  if (wasReincarnationBattle) GameNet::Request(2, ReincarnationStatus).Send();
}

}  // namespace

// --- The end of a battle ---

void CBattleLayer::endBattle() {
  playback_.stop();
  field_->removeStates();
  phase_ = Phase::Waiting;

  // The server has already given this loot to the player. So the client adds it to the bag in any case, even after a
  // defeat or a replay.
  const Chests& chests = Data::g_campaign.vOpenBoxs;
  const std::vector<LogLine> lootLines = addLootToBag(std::exchange(loot_, {}), chests);
  Data::g_battle.usedPendingDrops.clear();
  const bool wasReplay = std::exchange(isReplay_, false);
  if (wasReplay) return waitForNextBattle();

  handleResult(lootLines);
  requestChangedStatus();
  NextBattle::endCurrent();
  waitForNextBattle();
  Game::g_RootScene->updateScreens();  // the battle may have opened or used up something
}

// Shows the result of the battle, applies the player's progress, and updates the screens that depend on them.
void CBattleLayer::handleResult(const std::vector<LogLine>& lootLines) {
  const Data::CBattleData& record = playback_.record();
  const bool isWon = record.result != 0;
  log_->add({{GameString(isWon ? texts::won : texts::lostWithAdvice)}});
  applyNobleHouseProgress();
  showResult(isWon);
  if (isWon) applyVictory(lootLines);

  // After a defeat, the boss hint can disappear, but not appear.
  const bool isBossHintShown = m_BtnTip->isVisible();
  if (isWon || isBossHintShown) updateBossHint();
  if (record.isBoss()) onBossBattleEnded(record.info.chapterId, isWon);
  if (against_ == Against::OtherServer) logSeasonChanges(isWon);
  if (against_ == Against::ArenaOpponent) updateArena();
  const bool hasWatchedGuidedDuel = against_ == Against::Masters && Game::shownPageId() == Page::Battle;
  if (hasWatchedGuidedDuel) openPopup<CBattleEndLayer>();
}

// If the player has chosen the battle, shows its result as a tip, so that he sees it on any page. After a duel, also
// adds the forge points to the log.
void CBattleLayer::showResult(bool isWon) {
  const bool isDuel = against_ != Against::Monsters;
  const bool isGuidedDuel = against_ == Against::Masters;
  const bool isIdleBattle = !isDuel && !Data::g_battle.queue.current();
  if (isGuidedDuel || isIdleBattle) return;

  const char* result = GameString(isWon ? texts::won : texts::lost);
  ShowSystemTips(formatText("%s：%s", result, firstOpponentsName(playback_)));
  if (isDuel) log_->add(rewardLine(GameString(texts::forgePoints), forgePointsForDuel(isWon), colours::green));
}

// --- Rewards ---

// Applies the progress that a victory brings, and adds its rewards to the log.
void CBattleLayer::applyVictory(const std::vector<LogLine>& lootLines) {
  if (Data::g_battle.queue.isFighting<Data::BossBattle>()) Sound::playEffect("sound/battle_effect/win_boss.mp3");
  applyClearanceProgress();

  if (against_ == Against::Escort) {
    logRobbery();
  } else if (against_ == Against::Monsters) {
    applyStoryProgress(playback_.record());
    logRewards(lootLines);
    Data::takeDeferredBossAttempt();
  }
}

// Adds all rewards of a battle against monsters to the log, and a warning if the bag has no room for more equipment.
void CBattleLayer::logRewards(const std::vector<LogLine>& lootLines) {
  const auto* mission = tables().missionBaseDataList.GetMissionBaseByID(playback_.record().info.missionId);
  if (mission) {
    log_->add(experienceLine(mission->experience));
    log_->add(silverLine(mission->silver));
  }
  for (const LogLine& line : lootLines) {
    log_->add(line);
  }

  const auto extraRewards = std::exchange(Data::g_battle.prize, {});
  for (const GameNet::_t_SDropItemInfo& reward : extraRewards) {
    log_->add(dropLine(reward));
  }
  const Chests chests = std::exchange(Data::g_campaign.vOpenBoxs, {});
  for (const GameNet::_t_SOpenBoxInfo& chest : chests) {
    const LogLine line = chestLine(chest);
    if (!line.empty()) log_->add(line);
  }
  if (!Data::hasRoomForEquipment()) log_->add({{GameString(texts::bagFull), colours::red}});
}

// Adds the loot of a robbed escort to the log.
void CBattleLayer::logRobbery() {
  for (const GameNet::_RewardBase& loot : Data::g_guild.PlunderDrops) {
    if (loot.kind == Thing::Silver) {
      log_->add(rewardLine(GameString(texts::silver), loot.count, colours::green));
    } else if (loot.kind == Thing::Ingots) {
      log_->add(rewardLine(GameString(texts::ingots), loot.count, colours::yellow));
    } else if (loot.kind == Thing::Item) {
      const auto* item = tables().itemBaseDataList.GetItemBaseByID(loot.id);
      if (item) log_->add(rewardLine(item->name, loot.count, colours::yellow));
    }
  }
}

// Adds the changes of the player's season score and season points to the log. His grade in the season decides how much
// they change.
void CBattleLayer::logSeasonChanges(bool isWon) {
  const auto& season = Data::g_arena.PVPInfo;
  const VM::ExcelRow* grade = seasonGrade(season.group, season.score);
  if (!grade) return;

  // A defeat can't lower the score below 0.
  int scoreChange = grade->QueryInt(isWon ? "winAddScore" : "loseDecScore");
  if (!isWon) scoreChange = std::min(scoreChange, static_cast<int>(season.score));

  // The table's columns for the season points are named after honour.
  const int pointsChange = grade->QueryInt(isWon ? "winAddHonor" : "loseDecHonor");

  const uint32_t scoreText = isWon ? texts::seasonScoreGained : texts::seasonScoreLost;
  if (scoreChange != 0) log_->add(rewardLine(GameString(scoreText), scoreChange, colours::green));
  if (pointsChange != 0) log_->add(rewardLine(GameString(texts::seasonPoints), pointsChange, colours::green));
}

// If the player has watched the duel, opens the arena, where he sees his new rank. Otherwise, only requests the new
// ranking.
void CBattleLayer::updateArena() {
  const bool isWatching = Game::shownPageId() == Page::Battle;
  if (isWatching) {
    Game::OpenInterface(Page::Arena);
  } else {
    GameNet::Request(10, ListOpponents).Send();
  }
}

}  // namespace Halvorn
