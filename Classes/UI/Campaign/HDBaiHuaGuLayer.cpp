#include "Classes/UI/Campaign/HDBaiHuaGuLayer.h"

#include "Classes/Base/Pictures.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/ChildNodes.h"
#include "Classes/GameLogic/Dungeons.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/Requests/Adventures.h"
#include "Classes/UI/Campaign/Missions.h"
#include "Classes/UI/Campaign/ResetMessageBox.h"
#include "engine/Button.h"

namespace Halvorn {
namespace {

namespace texts {
constexpr uint32_t opensAtLevel = 214, locked = 1124, cleared = 496, stageAlreadyCleared = 377;
}

constexpr int kRequiredLevel = 40;
constexpr size_t kGates = 7;

const Data::EventDungeons& valley() { return *Data::EventDungeons::of(Data::PVE_VALLEY); }

std::string pictureOf(size_t gate) {
  constexpr int kFirstPicture = 12;
  return formatText(g_szHdbhgImageFilePath, kFirstPicture + static_cast<int>(gate));
}

bool isLevelReached(size_t gate) {
  const SHuoDongBaseData* row = valley().row(gate);
  return row && Data::g_player.level >= row->level;
}

// Returns whether the gate is unlocked. The player unlocks it by winning all stages of the gate before it. He can enter
// the gate only if he has also reached its level (see isLevelReached).
bool isUnlocked(size_t gate) {
  const bool isFirstGate = gate == 0;
  return isFirstGate || valley().wasStarted(gate) || valley().wasPassed(gate - 1);
}

// Returns the number of the next stage and the number of all stages, such as "3/8". If the player can't fight at this
// gate, returns the reason instead.
std::string formatProgress(size_t gate) {
  const SHuoDongBaseData* row = valley().row(gate);
  if (!row) return "";
  if (!isUnlocked(gate)) return GameString(texts::locked);
  if (!isLevelReached(gate)) return formatText("%d%s", row->level, GameString(texts::opensAtLevel));

  const int stageCount = valley().stages(gate);
  const int stagesWon = valley().progress(gate);
  if (stagesWon == stageCount) return GameString(texts::cleared);
  return formatText("%d/%d", stagesWon + 1, stageCount);
}

}  // namespace

CHDBaiHuaGuLayer::CHDBaiHuaGuLayer() : AdventureTab(kRequiredLevel) {
  onClick("OnBtn_Play_Click", [this](engine::Node* sender) {
    playClickSound();
    const int gate = sender->parent()->tag();  // set by onNodeLoaded
    chooseGate(static_cast<size_t>(gate));
  });
  onClick("OnBtn_Reset_Click", [this](engine::Node*) {
    playClickSound();
    offerReset(valley(), chosenGate_);
  });
  onClick("OnBtn_Back_Click", [this](engine::Node*) {
    playClickSound();
    showGates();
  });
}

void CHDBaiHuaGuLayer::onNodeLoaded() {
  stages_ = RowList::createAt(m_pStages, [this](int stage) { return makeStageRow(stage); });

  for (size_t gate = 0; gate < kGates; ++gate) {
    engine::Node* cell = m_pGates->find(formatText("gate%d", gate));
    if (!cell) continue;
    cell->setTag(static_cast<int>(gate));  // read when the player taps the cell's button
    if (auto* picture = findChild<engine::Sprite>(*cell, "picture")) picture->setPicture(pictureOf(gate));
    const SHuoDongBaseData* row = valley().row(gate);
    if (row) setChildText(*cell, "name", row->name);
  }
}

void CHDBaiHuaGuLayer::updateLayer() {
  for (size_t gate = 0; gate < kGates; ++gate) {
    updateGate(gate);
  }
  m_pProgress->setText(formatProgress(chosenGate_));
  stages_->setCount(m_pDetail->isVisible() ? valley().stages(chosenGate_) : 0);
}

// Shows the progress at a gate. A gate that the player can't enter yet is dark.
void CHDBaiHuaGuLayer::updateGate(size_t gate) {
  constexpr engine::Color kNormal{255, 255, 255};
  constexpr engine::Color kDark{120, 120, 130};
  constexpr engine::Color kGreen{0, 255, 0};
  constexpr engine::Color kRed{255, 80, 60};
  engine::Node* cell = m_pGates->find(formatText("gate%d", gate));
  auto* progress = cell ? findChild<engine::Label>(*cell, "progress") : nullptr;
  if (!progress) return;

  const bool canEnter = isUnlocked(gate) && isLevelReached(gate);
  progress->setText(formatProgress(gate));
  progress->setColor(canEnter ? kGreen : kRed);
  if (auto* picture = findChild<engine::Sprite>(*cell, "picture")) picture->setColor(canEnter ? kNormal : kDark);
}

// --- The chosen gate ---

// Shows the stages of a gate. If the player can't enter it yet, shows a tip with the reason.
void CHDBaiHuaGuLayer::chooseGate(size_t gate) {
  const SHuoDongBaseData* row = valley().row(gate);
  if (!row) return;
  if (!requirePlayerLevel(row->level)) return;
  if (!isUnlocked(gate)) return showTip(texts::locked);

  chosenGate_ = gate;
  m_pGatePicture->setPicture(pictureOf(gate));
  m_pGateName->setText(row->name);
  m_pGates->setVisible(false);
  m_pDetail->setVisible(true);
  updateLayer();
}

void CHDBaiHuaGuLayer::showGates() {
  m_pDetail->setVisible(false);
  m_pGates->setVisible(true);
}

engine::Ref<engine::Node> CHDBaiHuaGuLayer::makeStageRow(int stage) {
  const SHuoDongBaseData* dungeon = valley().row(chosenGate_);
  if (!dungeon || !valley().record(chosenGate_)) return nullptr;
  const auto row = engine::readLayout("layout/hd/StageRow.layout");
  if (!row) return nullptr;

  const int missionId = dungeon->missions[static_cast<size_t>(stage)];
  const std::string monster = mainMonsterName(missionId);
  if (auto* head = findChild<engine::Sprite>(*row, "head")) showMainMonsterHead(*head, missionId);
  setChildText(*row, "name", missionName(missionId));
  setChildText(*row, "enemy", monster.empty() ? missionDescription(missionId) : monster);

  // A cleared stage has a stamp in place of the button for the battle. The stamp has the same handler, which then shows
  // a tip.
  const int nextStage = valley().progress(chosenGate_);
  const bool isCleared = stage < nextStage;
  const auto onTapped = [this, stage](engine::Node*) { OnBtn_TiaoZhan_Click(stage); };
  if (auto* stamp = findChild<engine::Button>(*row, "cleared")) {
    stamp->setVisible(isCleared);
    stamp->onClick(onTapped);
  }
  if (auto* fight = findChild<engine::Button>(*row, "m_pBtnTiaoZhan")) {
    fight->setVisible(!isCleared);
    fight->setEnabled(stage == nextStage);
    fight->onClick(onTapped);
  }
  return row;
}

// Starts the battle of a stage. If the player has already won this stage, shows a tip.
void CHDBaiHuaGuLayer::OnBtn_TiaoZhan_Click(int stage) {
  if (isWaitingForReply()) return;
  playClickSound();
  if (!requireDifferentHeroes()) return;
  const bool isNextStage = stage == valley().progress(chosenGate_);
  if (!isNextStage) return showTip(texts::stageAlreadyCleared);
  GameNet::Send_NET_GS_ACTIVY_BATTLE_ENTER(valley(), chosenGate_);
}

}  // namespace Halvorn
