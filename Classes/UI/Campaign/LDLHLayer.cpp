/*
 * Runs a tab in which the player picks one of the dungeons open at his level, and fights in it,
 * resets it or sweeps it. The strip of dungeons holds the choice, and the button handlers read it
 * through chosenDungeon(), so there is no second copy to keep in step. A choice in the strip or a
 * swipe leads to updateLayer, which redraws the battle, the description and the rewards.
 * onNodeLoaded must create the strip before updateLayer or a touch uses it.
 */
#include "Classes/UI/Campaign/LDLHLayer.h"

#include <algorithm>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/Sound.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/ChildNodes.h"
#include "Classes/Extern/MoreArrows.h"
#include "Classes/Extern/PaperColours.h"
#include "Classes/Extern/Swipe.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Dungeons.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/Requests/Adventures.h"
#include "Classes/UI/Campaign/BagRoom.h"
#include "Classes/UI/Campaign/LDLHSaoDangLayer.h"
#include "Classes/UI/Campaign/Missions.h"
#include "Classes/UI/Campaign/ResetMessageBox.h"
#include "engine/Director.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t stage = 205;
constexpr uint32_t alreadyCleared = 377, nothingToSweep = 236, neverCleared = 376, sweepLocked = 560;
}  // namespace texts

constexpr int kRequiredLevel = 20;

const Data::EventDungeons& river() { return *Data::EventDungeons::of(Data::PVE_RUSH_RIVER); }

// Returns the number of dungeons that are open at the player's level. They are the first ones of the table, because the
// dungeons open in the order of the table.
int openDungeonCount() {
  // With dungeons at levels 20, 25 and 30, a player of level 27 gets 2. The result serves as the
  // length of the strip, so an open dungeon behind a locked one would show the wrong cells.
  int count = 0;
  for (size_t dungeon = 0; dungeon < river().count(); ++dungeon) {
    const SHuoDongBaseData* row = river().row(dungeon);
    if (row && row->level <= g_player.level) ++count;
  }
  return count;
}

// Returns whether the player has won all stages of the dungeon in this run.
bool isCleared(size_t dungeon) { return river().progress(dungeon) >= river().stages(dungeon); }

// Returns the number of the next stage and the number of all stages, such as "3/8", with a caption.
std::string formatProgress(size_t dungeon) {
  const int stageCount = river().stages(dungeon);
  // With 3 of 8 stages won this gives 4. With all 8 won, the minimum keeps it at 8, so the label
  // doesn't say "9/8".
  const int nextStage = std::min(river().progress(dungeon) + 1, stageCount);
  return formatText("%s%d/%d", GameString(texts::stage), nextStage, stageCount);
}

}  // namespace

CLDLHLayer::CLDLHLayer() : AdventureTab(kRequiredLevel) {
  onClick("OnBtn_TiaoZhan_Click", &CLDLHLayer::OnBtn_TiaoZhan_Click);
  onClick("OnBtn_Reset_Click", &CLDLHLayer::OnBtn_Reset_Click);
  onClick("OnBtn_SaoDang_Click", &CLDLHLayer::OnBtn_SaoDang_Click);
  enableTouch();
}

// --- The list of dungeons ---

void CLDLHLayer::onNodeLoaded() {
  constexpr float kCellWidth = 146;
  dungeons_ =
      Strip::createAt(m_pDungeons, kCellWidth, [this](int index, bool isChosen) { return makeCell(index, isChosen); });
  dungeons_->table().setEnableAdjust(true);  // scrolling stops at whole cells
  addScrollArrows(*dungeons_);
  dungeons_->onChoose([this](int) { updateLayer(); });
}

engine::Ref<engine::Node> CLDLHLayer::makeCell(int index, bool isChosen) const {
  const auto dungeon = static_cast<size_t>(index);
  const SHuoDongBaseData* row = river().row(dungeon);
  if (!row) return nullptr;
  const auto cell = engine::readLayout("layout/hd/DungeonCell.layout");
  if (!cell) return nullptr;

  setShown(engine::Ref<engine::Node>(cell->find("chosen")), isChosen);
  setChildText(*cell, "name", row->name);
  setChildText(*cell, "level",
               formatText("Lv.%d  %d/%d", row->level, river().progress(dungeon), river().stages(dungeon)));
  return cell;
}

// Returns the first dungeon if none is chosen.
size_t CLDLHLayer::chosenDungeon() const { return static_cast<size_t>(std::max(dungeons_->chosenIndex(), 0)); }

// Touches count after entry, so a swipe over the entrance doesn't change the dungeon behind it.
bool CLDLHLayer::onTouchBegan(engine::Touch&) { return isEntered(); }

void CLDLHLayer::onTouchEnded(engine::Touch& touch) {
  // Without this check, dragging the strip or sliding off a button would also switch the dungeon.
  const bool isForButtonOrList = engine::director().touches().isSwallowedInside(touch, *this);
  if (isForButtonOrList) return;

  const int chosenIndex = dungeons_->chosenIndex();
  const int newIndex = chosenIndex + swipeStep(touch);
  // The strip holds just the open dungeons, so its count is also the limit for swipes. With 3 open
  // and index 2 chosen, a step of +1 gives 3 and is ignored.
  const bool isOpen = newIndex >= 0 && newIndex < dungeons_->count();
  if (newIndex == chosenIndex || !isOpen) return;

  Sound::playEffect("sound/s_ui_slide.mp3");
  dungeons_->choose(newIndex);
  updateLayer();
}

// --- The chosen dungeon ---

void CLDLHLayer::updateLayer() {
  // The count comes before the choice, because choosing the first dungeon needs a cell to exist.
  // Setting it on each update also adds dungeons that a new level has opened.
  dungeons_->setCount(openDungeonCount());
  const bool isNoneChosen = dungeons_->chosenIndex() < 0;
  if (isNoneChosen && dungeons_->count() > 0) dungeons_->choose(0);

  const SHuoDongBaseData* row = river().row(chosenDungeon());
  // At the entrance the strip is still filled, but the details of the dungeon wait until the
  // player has entered.
  if (!row || !isEntered()) return;
  showNextBattle();
  m_pDescription->setText(row->description);
  showRewards(*row);
}

// Shows the next battle, or the last one if the dungeon is cleared.
void CLDLHLayer::showNextBattle() {
  const size_t dungeon = chosenDungeon();
  const int missionId = river().nextMission(dungeon);
  showMainMonsterFigure(m_pEnemy, missionId);
  m_pEnemyName->setText(mainMonsterName(missionId));
  m_pProgress->setText(formatProgress(dungeon) + " " + missionName(missionId));
  m_pProgress->setColor(isCleared(dungeon) ? onPaper::good : onPaper::caption);
}

void CLDLHLayer::showRewards(const SHuoDongBaseData& dungeon) {
  // The loop follows the slots of the tab, so the table row needs at least as many rewards as
  // there are slots.
  for (size_t i = 0; i < rewards_.size(); ++i) {
    const Goods& reward = dungeon.rewards[i];
    const bool isEmpty = reward.id == 0;
    // An id of 0 marks an unused reward. The slot still gets an empty Thing, or it would keep the
    // reward of the dungeon shown before.
    showReward(rewards_[i], isEmpty ? Thing{} : Thing::of(reward));
  }
}

void CLDLHLayer::OnBtn_TiaoZhan_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  if (!requireDifferentHeroes()) return;
  if (isCleared(chosenDungeon())) return showTip(texts::alreadyCleared);
  GameNet::Send_NET_GS_ACTIVY_BATTLE_ENTER(river(), chosenDungeon());
}

void CLDLHLayer::OnBtn_Reset_Click() {
  playClickSound();
  offerReset(river(), chosenDungeon());
}

void CLDLHLayer::OnBtn_SaoDang_Click() {
  constexpr int kSweepLevel = 30;
  constexpr int kSweepVipLevel = 3;
  playClickSound();
  const size_t dungeon = chosenDungeon();
  // This looks at the current run, while wasPassed below looks at earlier success. At 3 of 8
  // stages, a dungeon passed before goes on to the next checks, and one not yet passed stops with
  // neverCleared.
  if (isCleared(dungeon)) return showTip(texts::nothingToSweep);
  const bool wasEverCleared = river().wasPassed(dungeon);
  if (!wasEverCleared) return showTip(texts::neverCleared);
  // Either condition is enough: a player of level 25 with VIP level 3 can sweep, and so can one of
  // level 30 without VIP.
  const bool canSweep = g_player.level >= kSweepLevel || g_player.vipLevel >= kSweepVipLevel;
  if (!canSweep) return showTip(texts::sweepLocked);
  // Asked last, so the player isn't told to make room in his bag for a sweep that another rule
  // forbids.
  if (!requireRoomForDrops()) return;
  openPopup<CLDLHSaoDangLayer>(dungeon);
}

}  // namespace Halvorn
