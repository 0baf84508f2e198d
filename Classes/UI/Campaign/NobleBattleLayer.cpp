#include "Classes/UI/Campaign/NobleBattleLayer.h"

#include <algorithm>

#include "Classes/Base/Pages.h"
#include "Classes/Base/Purse.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Battle.h"
#include "Classes/GameLogic/State/Campaign.h"
#include "Classes/GameLogic/State/Drops.h"
#include "Classes/Requests/Battle.h"
#include "Classes/UI/Battle/NextBattle.h"
#include "Classes/UI/Campaign/Missions.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t firstWin = 1118, price = 1122;
constexpr uint32_t doneToday = 1123, notOpen = 1124, difficultyLocked = 1125;
constexpr uint32_t fought = 1163, notBeaten = 1164, swept = 1189, battleRuns = 1190, sweepLocked = 1325, ordered = 2251;
constexpr uint32_t noIngots = 172;
}  // namespace texts

constexpr int kSweepPrice = 5;

int stages() { return tables().nobleBattleData.GetNobleBattleSize(); }
int progress() { return std::max<int>(g_player.highestOpenNobleStage, 1); }  // the highest open stage
bool isDone(int stage) { return g_player.nobleStagesDoneToday >> (stage - 1) & 1; }
bool isBeaten(int stage) { return stage < progress() || Data::g_campaign.isPassNobleBattle; }

}  // namespace

CNobleBattleLayer::CNobleBattleLayer() {
  constexpr const char* kHandlers[] = {"OnBtn_Nomal_Click", "OnBtn_High_Click", "OnBtn_Hard_Click",
                                       "OnBtn_Legend_Click", "OnBtn_MieShi_Click"};
  for (int difficulty = 0; difficulty < kDifficulties; ++difficulty) {
    onClick(kHandlers[difficulty], [this, difficulty](engine::Node*) { OnBtn_Difficulty_Click(difficulty); });
  }
  const auto turn = [this](int by) {
    return [this, by](engine::Node*) {
      playClickSound();
      show(stage_ + by);
    };
  };
  onClick("OnBtn_Left_Click", turn(-1));
  onClick("OnBtn_Right_Click", turn(1));
  onClick("OnBtn_Battle_Click", &CNobleBattleLayer::OnBtn_Battle_Click);
  onClick("OnBtn_Sweep_Click", &CNobleBattleLayer::OnBtn_Sweep_Click);
}

int CNobleBattleLayer::calLeastChapterInPass() const {
  for (int stage = 1; stage <= std::min(stages(), progress() - 1); ++stage) {
    if (!isDone(stage)) return stage;
  }
  return progress();
}

void CNobleBattleLayer::onEnter() {
  CGameLayer::onEnter();
  show(calLeastChapterInPass());
}

void CNobleBattleLayer::show(int stage) {
  stage_ = std::clamp(stage, 1, std::max(stages(), 1));
  updateLayer();
}

void CNobleBattleLayer::updateLayer() {
  const int difficulty = (stage_ - 1) / kStages, place = (stage_ - 1) % kStages;
  for (int i = 0; i < kDifficulties; ++i) {
    const bool isOpen = progress() > kStages * i;
    const auto& button = difficulties_[static_cast<size_t>(i)];
    button->setEnabled(i != difficulty);
    if (engine::Node* lock = button->find("lock")) lock->setVisible(!isOpen);
  }
  m_BtnLeft->setVisible(place > 0);
  m_BtnRight->setVisible(place < kStages - 1 && stage_ < stages());

  const bool isOpen = stage_ <= progress(), canFight = isOpen && !isDone(stage_);
  m_btn_Battle->setVisible(canFight);
  m_pTips->setText(canFight ? "" : GameString(isOpen ? texts::doneToday : texts::notOpen));
  const bool looksSweepable = isBeaten(stage_) || stage_ == stages();  // nothing comes after the last one
  m_btn_Sweep->setOpacity(canFight && looksSweepable ? 255 : 110);
  setText(m_pDescDown, texts::price, kSweepPrice);

  const auto* row = tables().nobleBattleData.GetNobleBattleById(stage_);
  if (!row) return;
  m_bossIcon->setPicture(formatText("texture/picture/mingmen_boss_%d.png", row->picture));
  m_pTitle->setText(formatText("%s %s", difficultyName(row->difficulty), row->title));
  m_pUnitedName->setText(row->house);
  m_pBossName->setText(row->boss);
  m_pSkillName->setText(row->skill);
  m_pDescInfo->setText(row->description);
  m_pDropTips->setText(row->dropTip);
  m_pDropItems->setText(row->dropItems);
  const auto first = g_player.nobleFirstWins.find(static_cast<uint16_t>(stage_));
  std::string name = first == g_player.nobleFirstWins.end() ? "" : GameNet::textOf(first->second.name);
  if (name == g_player.name && !isBeaten(stage_)) name.clear();  // the battle that wins it is still being played
  m_pFirstBlood->setText(formatText("%s：%s", GameString(texts::firstWin), name.empty() ? "----" : name));
  shrinkToWidth(m_pFirstBlood, 200);
}

// The stage at the same place there.
void CNobleBattleLayer::OnBtn_Difficulty_Click(int difficulty) {
  if (progress() <= kStages * difficulty) return showTip(texts::difficultyLocked);
  playClickSound();
  show(kStages * difficulty + (stage_ - 1) % kStages + 1);
}

void CNobleBattleLayer::OnBtn_Battle_Click() {
  playClickSound();
  if (isDone(stage_)) return showTip(texts::fought);
  const auto* fought = Data::g_battle.queue.findCurrent<Data::NobleHouseBattle>();
  if (fought && fought->stage == stage_) {
    showTip(texts::battleRuns);
  } else if (Data::g_battle.queue.isWaiting(Data::NobleHouseBattle{stage_})) {
    showTip(texts::ordered);
  } else {
    NextBattle::chooseNobleHouse(stage_);
  }
  Game::OpenInterface(Page::Battle);
}

void CNobleBattleLayer::OnBtn_Sweep_Click() {
  constexpr int kSweepsFromLevel = 60;
  if (isWaitingForReply()) return;
  playClickSound();
  if (Data::g_campaign.iTempMingmenMaxID > 0) return showTip(texts::battleRuns);
  if (!isBeaten(stage_)) return showTip(texts::notBeaten);
  if (isDone(stage_)) return showTip(texts::swept);
  if (g_player.vipLevel == 0 && g_player.level < kSweepsFromLevel) return showTip(texts::sweepLocked);
  if (!requireIngots(kSweepPrice, texts::noIngots) || !requireRoomForDrops()) return;
  Data::g_drops = {};
  GameNet::Send_NET_GS_MINGMEN_BATTLE_ENTER(static_cast<uint16_t>(stage_), 1);
}

}  // namespace Halvorn
