#include "Classes/UI/Campaign/HDBaiHuaGuLayer.h"

#include "Classes/Base/Pictures.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/ChildNodes.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/Requests/Adventures.h"
#include "Classes/UI/Campaign/Missions.h"
#include "Classes/UI/Campaign/ResetMessageBox.h"
#include "engine/Button.h"

namespace Halvorn {
namespace {

namespace texts {
constexpr uint32_t opensAt = 214, locked = 1124, passed = 496, allCleared = 377;
}

constexpr int kLevel = 40;
constexpr size_t kGates = 7;
constexpr int kFirstPicture = 12;

const Data::EventDungeons& valley() { return *Data::EventDungeons::of(Data::PVE_VALLEY); }

bool hasLevelFor(size_t gate) {
  const SHuoDongBaseData* row = valley().row(gate);
  return row && Data::g_player.level >= row->level;
}
bool isOpen(size_t gate) { return gate == 0 || valley().wasStarted(gate) || valley().wasPassed(gate - 1); }

std::string progressText(size_t gate) {
  const SHuoDongBaseData* row = valley().row(gate);
  if (!row) return "";
  const int stages = valley().stages(gate), progress = valley().progress(gate);
  if (!isOpen(gate)) return GameString(texts::locked);
  if (!hasLevelFor(gate)) return formatText("%d%s", row->level, GameString(texts::opensAt));
  return progress == stages ? GameString(texts::passed) : formatText("%d/%d", progress + 1, stages);
}

}  // namespace

CHDBaiHuaGuLayer::CHDBaiHuaGuLayer() : EventPage(kLevel) {
  onClick("OnBtn_Play_Click", [this](engine::Node* sender) {
    playClickSound();
    open(static_cast<size_t>(sender->parent()->tag()));
  });
  onClick("OnBtn_Reset_Click", [this](engine::Node*) {
    playClickSound();
    askToReset(valley(), gate_);
  });
  onClick("OnBtn_Back_Click", [this](engine::Node*) {
    playClickSound();
    m_pDetail->setVisible(false);
    m_pGates->setVisible(true);
  });
}

void CHDBaiHuaGuLayer::onNodeLoaded() {
  stages_ = RowList::createAt(m_pStages, [this](int stage) { return makeStage(stage); });
  for (size_t gate = 0; gate < kGates; ++gate) {
    engine::Node* cell = m_pGates->find(formatText("gate%d", gate));
    if (!cell) continue;
    cell->setTag(static_cast<int>(gate));
    if (auto* picture = findChild<engine::Sprite>(*cell, "picture")) {
      picture->setPicture(formatText(g_szHdbhgImageFilePath, kFirstPicture + static_cast<int>(gate)));
    }
    const SHuoDongBaseData* row = valley().row(gate);
    if (auto* name = findChild<engine::Label>(*cell, "name"); name && row) name->setText(row->name);
  }
}

void CHDBaiHuaGuLayer::updateLayer() {
  for (size_t gate = 0; gate < kGates; ++gate) {
    engine::Node* cell = m_pGates->find(formatText("gate%d", gate));
    auto* progress = cell ? findChild<engine::Label>(*cell, "progress") : nullptr;
    if (!progress) continue;
    progress->setText(progressText(gate));
    const bool isLit = isOpen(gate) && hasLevelFor(gate);
    if (auto* picture = findChild<engine::Sprite>(*cell, "picture")) {
      constexpr engine::Color kLit{255, 255, 255}, kDark{120, 120, 130};
      picture->setColor(isLit ? kLit : kDark);
    }
    progress->setColor(isLit ? engine::Color{0, 255, 0} : engine::Color{255, 80, 60});
  }
  m_pProgress->setText(progressText(gate_));
  stages_->setCount(m_pDetail->isVisible() ? valley().stages(gate_) : 0);
}

// --- A gate ---

void CHDBaiHuaGuLayer::open(size_t gate) {
  const SHuoDongBaseData* row = valley().row(gate);
  if (!row || !hasLevel(row->level)) return;
  if (!isOpen(gate)) return showTip(texts::locked);
  gate_ = gate;
  m_pGatePicture->setPicture(formatText(g_szHdbhgImageFilePath, kFirstPicture + static_cast<int>(gate)));
  m_pGateName->setText(row->name);
  m_pGates->setVisible(false);
  m_pDetail->setVisible(true);
  updateLayer();
}

engine::Ref<engine::Node> CHDBaiHuaGuLayer::makeStage(int stage) {
  const SHuoDongBaseData* row = valley().row(gate_);
  const GameNet::SSCInstanceInfo* run = valley().record(gate_);
  const auto cell = row && run ? engine::readLayout("layout/hd/StageRow.layout") : nullptr;
  if (!cell) return nullptr;
  const int mission = row->missions[static_cast<size_t>(stage)];
  const bool isNext = stage == valley().progress(gate_), isCleared = stage < valley().progress(gate_);
  if (auto* head = findChild<engine::Sprite>(*cell, "head")) showEnemy(*head, mission);
  setChildText(*cell, "name", missionName(mission));
  const std::string enemy = enemyName(mission);
  setChildText(*cell, "enemy", enemy.empty() ? missionDescription(mission) : enemy);
  if (auto* cleared = findChild<engine::Button>(*cell, "cleared")) {
    cleared->setVisible(isCleared);
    cleared->onClick([this, stage](engine::Node*) { OnBtn_TiaoZhan_Click(stage); });
  }
  if (auto* fight = findChild<engine::Button>(*cell, "m_pBtnTiaoZhan")) {
    fight->setVisible(!isCleared);
    fight->setEnabled(isNext);
    fight->onClick([this, stage](engine::Node*) { OnBtn_TiaoZhan_Click(stage); });
  }
  return cell;
}

void CHDBaiHuaGuLayer::OnBtn_TiaoZhan_Click(int stage) {
  if (isWaitingForReply()) return;
  playClickSound();
  if (!canLineupFight()) return;
  if (stage != valley().progress(gate_)) return showTip(texts::allCleared);
  GameNet::Send_NET_GS_ACTIVY_BATTLE_ENTER(valley(), gate_);
}

}  // namespace Halvorn
