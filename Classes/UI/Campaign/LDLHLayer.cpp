#include "Classes/UI/Campaign/LDLHLayer.h"

#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/Sound.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/ChildNodes.h"
#include "Classes/Extern/MoreArrows.h"
#include "Classes/Extern/PaperColours.h"
#include "Classes/Extern/Swipe.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/Requests/Adventures.h"
#include "Classes/UI/Campaign/LDLHSaoDangLayer.h"
#include "Classes/UI/Campaign/Missions.h"
#include "Classes/UI/Campaign/ResetMessageBox.h"
#include "engine/Director.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t stage = 205;
constexpr uint32_t allCleared = 377, allSwept = 236, neverCleared = 376, sweepLocked = 560;
}  // namespace texts

constexpr int kLevel = 20;

const Data::EventDungeons& river() { return *Data::EventDungeons::of(Data::PVE_RUSH_RIVER); }

// They open one after the other.
int openDungeons() {
  int count = 0;
  for (size_t dungeon = 0; dungeon < river().count(); ++dungeon) {
    const SHuoDongBaseData* row = river().row(dungeon);
    if (row && row->level <= g_player.level) ++count;
  }
  return count;
}

std::string progressText(size_t dungeon) {
  const int stages = river().stages(dungeon), next = std::min(river().progress(dungeon) + 1, stages);
  return formatText("%s%d/%d", GameString(texts::stage), next, stages);
}

}  // namespace

CLDLHLayer::CLDLHLayer() : EventPage(kLevel) {
  onClick("OnBtn_TiaoZhan_Click", &CLDLHLayer::OnBtn_TiaoZhan_Click);
  onClick("OnBtn_Reset_Click", &CLDLHLayer::OnBtn_Reset_Click);
  onClick("OnBtn_SaoDang_Click", &CLDLHLayer::OnBtn_SaoDang_Click);
  enableTouch();
}

void CLDLHLayer::onNodeLoaded() {
  dungeons_ = Strip::createAt(m_pDungeons, 146, [this](int index, bool chosen) { return makeCell(index, chosen); });
  dungeons_->table().setEnableAdjust(true);
  addScrollArrows(*dungeons_);
  dungeons_->onChoose([this](int) { updateLayer(); });
}

engine::Ref<engine::Node> CLDLHLayer::makeCell(int index, bool chosen) const {
  const auto dungeon = static_cast<size_t>(index);
  const SHuoDongBaseData* row = river().row(dungeon);
  const auto cell = row ? engine::readLayout("layout/hd/DungeonCell.layout") : nullptr;
  if (!cell) return nullptr;
  setShown(engine::Ref<engine::Node>(cell->find("chosen")), chosen);
  setChildText(*cell, "name", row->name);
  setChildText(*cell, "level",
               formatText("Lv.%d  %d/%d", row->level, river().progress(dungeon), river().stages(dungeon)));
  return cell;
}

size_t CLDLHLayer::chosen() const { return static_cast<size_t>(std::max(dungeons_->chosenIndex(), 0)); }

void CLDLHLayer::updateLayer() {
  dungeons_->setCount(openDungeons());
  if (dungeons_->chosenIndex() < 0 && dungeons_->count() > 0) dungeons_->choose(0);
  const SHuoDongBaseData* row = river().row(chosen());
  if (!row || !isInside()) return;

  const int mission = river().nextMission(chosen());
  showFigure(m_pEnemy, mission);
  m_pEnemyName->setText(enemyName(mission));
  m_pProgress->setText(progressText(chosen()) + " " + missionName(mission));
  setGreenOrRed(m_pProgress, true);
  if (river().progress(chosen()) < river().stages(chosen())) m_pProgress->setColor(onPaper::caption);
  m_pDescription->setText(row->description);
  for (size_t i = 0; i < rewards_.size(); ++i) {
    const Goods& reward = row->rewards[i];
    showReward(rewards_[i], {reward.id ? reward.kind : int32_t{Thing::None}, reward.id, reward.count});
  }
}

bool CLDLHLayer::onTouchBegan(engine::Touch&) { return isInside(); }

void CLDLHLayer::onTouchEnded(engine::Touch& touch) {
  if (engine::director().touches().isSwallowedInside(touch, *this)) return;  // by a button, or the dungeons themselves
  const int next = dungeons_->chosenIndex() + swipeStep(touch);
  if (next == dungeons_->chosenIndex() || next < 0 || next >= dungeons_->count()) return;
  Sound::playEffect("sound/s_ui_slide.mp3");
  dungeons_->choose(next);
  updateLayer();
}

void CLDLHLayer::OnBtn_TiaoZhan_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  if (!canLineupFight()) return;
  if (river().progress(chosen()) >= river().stages(chosen())) return showTip(texts::allCleared);
  GameNet::Send_NET_GS_ACTIVY_BATTLE_ENTER(river(), chosen());
}

void CLDLHLayer::OnBtn_Reset_Click() {
  playClickSound();
  askToReset(river(), chosen());
}

void CLDLHLayer::OnBtn_SaoDang_Click() {
  constexpr int kSweepLevel = 30, kSweepVip = 3;
  playClickSound();
  if (river().progress(chosen()) >= river().stages(chosen())) return showTip(texts::allSwept);
  if (!river().wasPassed(chosen())) return showTip(texts::neverCleared);
  if (g_player.level < kSweepLevel && g_player.vipLevel < kSweepVip) return showTip(texts::sweepLocked);
  if (requireRoomForDrops()) openPopup<CLDLHSaoDangLayer>(chosen());
}

}  // namespace Halvorn
