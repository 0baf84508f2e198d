#include "Classes/UI/Campaign/NobleBattleLayer.h"

#include <algorithm>
#include <string>

#include "Classes/Base/Pages.h"
#include "Classes/Base/Purse.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Bits.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Battle.h"
#include "Classes/GameLogic/State/Campaign.h"
#include "Classes/GameLogic/State/Drops.h"
#include "Classes/Requests/Battle.h"
#include "Classes/UI/Battle/NextBattle.h"
#include "Classes/UI/Campaign/BagRoom.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t firstWinner = 1118, sweepPrice = 1122;
constexpr uint32_t closedToday = 1123, notOpen = 1124, difficultyLocked = 1125;
constexpr uint32_t alreadyFoughtToday = 1163, battleRuns = 1190, battleAlreadyQueued = 2251;
constexpr uint32_t notWonYet = 1164, alreadySweptToday = 1189, sweepLocked = 1325, tooFewIngots = 172;
}  // namespace texts

constexpr int kStagesPerDifficulty = 13;  // the last difficulty has 12
constexpr int kSweepPrice = 5;            // ingots

int stageCount() { return tables().nobleBattleData.GetNobleBattleSize(); }
int highestOpenStage() { return std::max<int>(g_player.highestOpenNobleStage, 1); }

// Returns whether the player has won or swept the stage today.
bool isClosedToday(int stage) { return isBitSet(g_player.nobleStagesDoneToday, stage - 1); }

// Returns whether the player has ever won the stage. Each victory opens the next stage. No stage follows the last one,
// so isPassNobleBattle says whether the player has won it.
bool isWon(int stage) {
  const bool areAllStagesWon = Data::g_campaign.isPassNobleBattle;
  return stage < highestOpenStage() || areAllStagesWon;
}

// Difficulty of a stage, and its position among the stages of this difficulty. In this file, both count from 0.
int difficultyOf(int stage) { return (stage - 1) / kStagesPerDifficulty; }
int positionInDifficulty(int stage) { return (stage - 1) % kStagesPerDifficulty; }

int firstStageOf(int difficulty) { return kStagesPerDifficulty * difficulty + 1; }
bool isDifficultyOpen(int difficulty) { return highestOpenStage() >= firstStageOf(difficulty); }

}  // namespace

CNobleBattleLayer::CNobleBattleLayer() {
  constexpr const char* kDifficultyHandlers[kDifficulties] = {
      "OnBtn_Nomal_Click", "OnBtn_High_Click", "OnBtn_Hard_Click", "OnBtn_Legend_Click", "OnBtn_MieShi_Click"};
  for (int difficulty = 0; difficulty < kDifficulties; ++difficulty) {
    onClick(kDifficultyHandlers[difficulty], [this, difficulty](engine::Node*) { OnBtn_Difficulty_Click(difficulty); });
  }
  onClick("OnBtn_Left_Click", [this](engine::Node*) { onArrowTapped(-1); });
  onClick("OnBtn_Right_Click", [this](engine::Node*) { onArrowTapped(1); });
  onClick("OnBtn_Battle_Click", &CNobleBattleLayer::OnBtn_Battle_Click);
  onClick("OnBtn_Sweep_Click", &CNobleBattleLayer::OnBtn_Sweep_Click);
}

// --- The shown stage ---

void CNobleBattleLayer::onEnter() {
  CGameLayer::onEnter();
  const int nextStage = calLeastChapterInPass();
  showStage(nextStage);
}

// Returns the first open stage that the player hasn't won or swept today. If there is none, returns the highest open
// stage.
int CNobleBattleLayer::calLeastChapterInPass() const {
  const int lastWonStage = std::min(stageCount(), highestOpenStage() - 1);
  for (int stage = 1; stage <= lastWonStage; ++stage) {
    if (!isClosedToday(stage)) return stage;
  }
  return highestOpenStage();
}

void CNobleBattleLayer::showStage(int stage) {
  shownStage_ = std::clamp(stage, 1, std::max(stageCount(), 1));
  updateLayer();
}

void CNobleBattleLayer::onArrowTapped(int step) {
  playClickSound();
  showStage(shownStage_ + step);
}

// Shows the stage that has the same position in the chosen difficulty. The last difficulty has one stage less. If it
// has no stage at this position, showStage shows the last stage.
void CNobleBattleLayer::OnBtn_Difficulty_Click(int difficulty) {
  if (!isDifficultyOpen(difficulty)) return showTip(texts::difficultyLocked);
  playClickSound();
  showStage(firstStageOf(difficulty) + positionInDifficulty(shownStage_));
}

void CNobleBattleLayer::updateLayer() {
  updateNavigation();
  updateActions();

  const auto* row = tables().nobleBattleData.GetNobleBattleById(shownStage_);
  if (!row) return;
  showMaster(*row);
  showFirstWinner();
}

void CNobleBattleLayer::updateNavigation() {
  for (int difficulty = 0; difficulty < kDifficulties; ++difficulty) {
    const auto& tab = difficultyTabs_[static_cast<size_t>(difficulty)];
    const bool isShown = difficulty == difficultyOf(shownStage_);
    tab->setEnabled(!isShown);  // a disabled tab looks chosen
    if (engine::Node* lock = tab->find("lock")) lock->setVisible(!isDifficultyOpen(difficulty));
  }

  const int position = positionInDifficulty(shownStage_);
  m_BtnLeft->setVisible(position > 0);
  m_BtnRight->setVisible(position < kStagesPerDifficulty - 1 && shownStage_ < stageCount());
}

void CNobleBattleLayer::updateActions() {
  constexpr uint8_t kOpaque = 255;
  constexpr uint8_t kPale = 110;
  const bool isOpen = shownStage_ <= highestOpenStage();
  const bool canFight = isOpen && !isClosedToday(shownStage_);
  const uint32_t reason = isOpen ? texts::closedToday : texts::notOpen;
  m_btn_Battle->setVisible(canFight);
  m_pTips->setText(canFight ? "" : GameString(reason));

  // The sweep button is pale until the player has won the stage. In the last stage, it isn't pale even then, although a
  // tap only shows a tip.
  const bool looksSweepable = isWon(shownStage_) || shownStage_ == stageCount();
  m_btn_Sweep->setOpacity(canFight && looksSweepable ? kOpaque : kPale);
  setText(m_pDescDown, texts::sweepPrice, kSweepPrice);
}

void CNobleBattleLayer::showMaster(const _SNobleBattleData& row) {
  m_pTitle->setText(formatText("%s %s", nobleDifficultyName(row.difficulty), row.title));
  m_bossIcon->setPicture(formatText("texture/picture/mingmen_boss_%d.png", row.picture));
  m_pUnitedName->setText(row.house);
  m_pBossName->setText(row.boss);
  m_pSkillName->setText(row.skill);
  m_pDescInfo->setText(row.description);
  m_pDropTips->setText(row.dropTip);
  m_pDropItems->setText(row.dropItems);
}

void CNobleBattleLayer::showFirstWinner() {
  constexpr float kMaxWidth = 200;
  const auto winner = g_player.nobleFirstWins.find(static_cast<uint16_t>(shownStage_));
  std::string name;
  if (winner != g_player.nobleFirstWins.end()) name = GameNet::textOf(winner->second.name);

  // The server names the player as soon as it has decided the battle. Until the client has played the battle back, the
  // name would reveal the result.
  const bool isResultSecret = name == g_player.name && !isWon(shownStage_);
  if (isResultSecret) name.clear();

  m_pFirstBlood->setText(formatText("%s：%s", GameString(texts::firstWinner), name.empty() ? "----" : name));
  shrinkToWidth(m_pFirstBlood, kMaxWidth);
}

// --- Battles and sweeps ---

// Adds the battle to the queue, unless it is there already or has begun. In each case, opens the battle page.
void CNobleBattleLayer::OnBtn_Battle_Click() {
  playClickSound();
  if (isClosedToday(shownStage_)) return showTip(texts::alreadyFoughtToday);

  const auto& queue = Data::g_battle.queue;
  const auto* currentBattle = queue.findCurrent<Data::NobleHouseBattle>();
  if (currentBattle && currentBattle->stage == shownStage_) {
    showTip(texts::battleRuns);
  } else if (queue.isWaiting(Data::NobleHouseBattle{shownStage_})) {
    showTip(texts::battleAlreadyQueued);
  } else {
    NextBattle::chooseNobleHouse(shownStage_);
  }
  Game::OpenInterface(Page::Battle);
}

void CNobleBattleLayer::OnBtn_Sweep_Click() {
  constexpr int kRequiredLevelWithoutVip = 60;
  constexpr uint16_t kSweep = 1;  // in place of a battle
  if (isWaitingForReply()) return;
  playClickSound();

  // The server sends the progress from a battle before the client has played the battle back. Until then, the client
  // stores this progress in iTempMingmenMaxID.
  const bool isPlaybackRunning = Data::g_campaign.iTempMingmenMaxID > 0;
  if (isPlaybackRunning) return showTip(texts::battleRuns);
  if (!isWon(shownStage_)) return showTip(texts::notWonYet);
  if (isClosedToday(shownStage_)) return showTip(texts::alreadySweptToday);
  const bool canSweep = g_player.vipLevel > 0 || g_player.level >= kRequiredLevelWithoutVip;
  if (!canSweep) return showTip(texts::sweepLocked);
  if (!requireIngots(kSweepPrice, texts::tooFewIngots)) return;
  if (!requireRoomForDrops()) return;

  Data::g_drops = {};  // the popup with the result would also show older drops
  GameNet::Send_NET_GS_MINGMEN_BATTLE_ENTER(static_cast<uint16_t>(shownStage_), kSweep);
}

const char* nobleDifficultyName(int difficulty) {
  constexpr uint32_t kNames[] = {1113, 1114, 1115, 1236, 1434};
  const bool isKnown = difficulty >= 1 && difficulty <= static_cast<int>(std::size(kNames));
  return GameString(kNames[isKnown ? difficulty - 1 : 0]);
}

}  // namespace Halvorn
