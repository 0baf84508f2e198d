#include "Classes/UI/Skills/ReincarnationChapterLayer.h"

#include <algorithm>
#include <array>
#include <string>

#include "Classes/Base/Pages.h"
#include "Classes/Base/Pictures.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Battle.h"
#include "Classes/Requests/Battle.h"
#include "Classes/Requests/Cultivation.h"
#include "Classes/UI/Campaign/BagRoom.h"
#include "Classes/UI/Skills/Reincarnation.h"
#include "Classes/UI/Skills/ReincarnationLayer.h"
#include "Classes/UI/Skills/ReincarnationUpPropertyLayer.h"

namespace Halvorn {
namespace {

using Data::g_player;
using Reincarnation::kStages;

namespace texts {
constexpr uint32_t easiestDifficulty = 1286;  // the texts of the other difficulties follow
constexpr uint32_t stageNumber = 1442, stageIsWon = 1538, stageIsLocked = 1124, allStagesWon = 1496;
constexpr uint32_t battleIsPending = 1562, levelNeeded = 227;
constexpr uint32_t tooFewStagesForReset = 1492, moreResetsWithVip = 1495, noResetsLeft = 1542;
}  // namespace texts

// Vertical distance between two stages on the map.
constexpr float kStageDistance = 160;

ReincarnationGuanKaCell::State stageState(int number) {
  const int nextNumber = Reincarnation::wonStages() + 1;
  if (number < nextNumber) return ReincarnationGuanKaCell::Won;
  if (number > nextNumber) return ReincarnationGuanKaCell::Locked;
  return ReincarnationGuanKaCell::Next;
}

// Returns how bright the head of a stage's boss is, from 0 to 255. The head is darkest for a won stage, so that the
// stamp "won" on it stands out.
uint8_t headBrightness(ReincarnationGuanKaCell::State state) {
  constexpr uint8_t kFull = 255, kDim = 120, kDark = 60;
  if (state == ReincarnationGuanKaCell::Won) return kDark;
  return state == ReincarnationGuanKaCell::Locked ? kDim : kFull;
}

// Returns the next VIP level that allows more resets a day, or 0 if there is none.
int nextVipLevelWithMoreResets() {
  constexpr std::array kLevelsWithMoreResets = {9, 15};  // as in the table reinResetChapterData
  for (const int vipLevel : kLevelsWithMoreResets) {
    if (vipLevel > g_player.vipLevel && vipLevel <= MAX_VIP_CLASS) return vipLevel;
  }
  return 0;
}

// Returns whether the player has a reset left today. If not, shows a tip.
bool requireResetLeft() {
  const auto* limit = tables().reinResetChapterData.GetReinResetChapterConfigByVipLevel(g_player.vipLevel);
  const bool isLimitReached = limit && Reincarnation::progress().resets >= limit->resets;
  if (!isLimitReached) return true;

  const int vipLevel = nextVipLevelWithMoreResets();
  if (vipLevel > 0) {
    showTip(texts::moreResetsWithVip, vipLevel);
  } else {
    showTip(texts::noResetsLeft);
  }
  return false;
}

}  // namespace

ReincarnationChapterLayer* g_pReincarnationChapterLayer = nullptr;

// --- A stage on the map ---

ReincarnationGuanKaCell::ReincarnationGuanKaCell() {
  onClick("OnBtn_Select_Chapter", [this](engine::Node*) { onChosen_(); });
}

void ReincarnationGuanKaCell::show(int number, State state) {
  const auto* row = Reincarnation::findStage(number);
  if (!row) return;

  const uint8_t brightness = headBrightness(state);
  m_pBossHead->setPicture(formatText(g_szTemplateMonsterIconFileHead, row->icon));
  m_pBossHead->setColor({brightness, brightness, brightness});

  m_had_battled_node->setVisible(state == Won);
  next->setVisible(state == Next);
  node_not_open->setVisible(state == Locked);
  lb_boss_name->setText(row->boss);
  setText(lb_chapter_index, texts::stageNumber, number);
}

// --- Popup with the map ---

ReincarnationChapterLayer::ReincarnationChapterLayer() : globalPointer_(g_pReincarnationChapterLayer, this) {
  onClick("OnBtn_Enter_Soul", &ReincarnationChapterLayer::OnBtn_Enter_Soul);
  onClick("OnBtn_Enter_Reset", &ReincarnationChapterLayer::OnBtn_Enter_Reset);
  onClick("OnBtn_Enter_Up", &ReincarnationChapterLayer::OnBtn_Enter_Up);
}

void ReincarnationChapterLayer::onNodeLoaded() { rebuildMap(); }

void ReincarnationChapterLayer::rebuildMap() {
  constexpr float kLeftX = 66, kRightX = 240;
  constexpr float kBottomMargin = 24;
  constexpr int kAboveBackground = 1;
  way->content()->removeAllChildren();
  stages_.clear();
  addBackground();

  // The first stage is at the bottom left. Above it, the stages are alternately on the right and on the left.
  for (int number = 1; number <= kStages; ++number) {
    const auto stage = createFromLayout<ReincarnationGuanKaCell>("layout/hd/ReincarnationChapterCell.layout");
    const bool isOnLeft = number % 2 == 1;
    const auto stagesBelow = static_cast<float>(number - 1);
    stage->setPosition(isOnLeft ? kLeftX : kRightX, kStageDistance * stagesBelow + kBottomMargin);
    stage->setName(formatText("stage%d", number));  // the tests find the stage by this name
    stage->onChoose([this, number] { openStage(number); });
    way->content()->addChild(stage, kAboveBackground);
    stages_.push_back(stage);
  }
  scrollToNextStage();
}

// Adds the picture of the map, which depends on the difficulty.
void ReincarnationChapterLayer::addBackground() {
  const std::string picture = formatText("texture/picture/reincarnation_ditu%d.jpg", Reincarnation::difficulty());
  const auto background = engine::Sprite::create(picture);
  if (!background) return;
  background->setAnchor(0, 0);
  way->content()->addChild(background);
}

// Scrolls the map until the next stage is in the middle of the window.
void ReincarnationChapterLayer::scrollToNextStage() {
  const auto stagesBelow = static_cast<float>(Reincarnation::wonStages());
  const float bottomOfNextStage = kStageDistance * stagesBelow;
  const float middleOfNextStage = bottomOfNextStage + kStageDistance / 2;
  const float middleOfWindow = way->size().height / 2;
  way->setOffset({0, middleOfWindow - middleOfNextStage});
}

void ReincarnationChapterLayer::updateLayer() {
  const auto difficulty = static_cast<uint32_t>(Reincarnation::difficulty());
  setText(m_lbDiffult, texts::easiestDifficulty + difficulty);
  showStages();
  showProperties();
}

void ReincarnationChapterLayer::showStages() {
  int number = 1;
  for (const auto& stage : stages_) {
    stage->show(number, stageState(number));
    ++number;
  }
}

void ReincarnationChapterLayer::showProperties() {
  for (size_t slot = 0; slot < m_pProperty.size(); ++slot) {
    const auto* row = Reincarnation::findDrawnProperty(slot);
    m_pProperty[slot]->setVisible(row != nullptr);
    if (row) m_pProperty[slot]->setPicture(formatText("texture/jin/jn_%d.png", row->icon));
  }
}

int ReincarnationChapterLayer::getPropertyNumbersThisChapter() {
  const auto& properties = Reincarnation::progress().properties;
  if (properties[1] == 0) return 0;
  if (properties[2] == 0) return 1;
  return 2;
}

// --- Details of a drawn property ---

bool ReincarnationChapterLayer::onTouchBegan(engine::Touch& touch) {
  for (size_t slot = 0; slot < m_pProperty.size(); ++slot) {
    if (engine::isTouched(*m_pProperty[slot], touch)) showPropertyDetails(slot);
  }
  return CGameLayer::onTouchBegan(touch);
}

void ReincarnationChapterLayer::onTouchEnded(engine::Touch& touch) {
  m_pTips->setVisible(false);
  CGameLayer::onTouchEnded(touch);
}

void ReincarnationChapterLayer::onTouchCancelled(engine::Touch& touch) {
  m_pTips->setVisible(false);
  CGameLayer::onTouchCancelled(touch);
}

// Shows the box that describes the property in a slot. Does nothing if the slot is empty.
void ReincarnationChapterLayer::showPropertyDetails(size_t slot) {
  constexpr float kLeftmostX = 130;  // further to the left, a part of the box would be outside the screen
  const auto* property = Reincarnation::findDrawnProperty(slot);
  if (!property) return;
  mTTFGoodsName0->setText(property->name);
  mTTFOwner0->setText(property->description);

  const auto& box = m_pTips;
  box->setX(std::max(m_pProperty[slot]->x(), kLeftmostX));
  box->setVisible(true);
}

// --- Buttons of the map ---

// Opens the popup of the next stage. For another stage, shows a tip with the reason why the player can't fight it.
void ReincarnationChapterLayer::openStage(int number) {
  playClickSound();
  const ReincarnationGuanKaCell::State state = stageState(number);
  if (state == ReincarnationGuanKaCell::Won) return showTip(texts::stageIsWon);
  if (state == ReincarnationGuanKaCell::Locked) return showTip(texts::stageIsLocked);
  if (Reincarnation::isBattlePending()) return showTip(texts::battleIsPending);
  openPopup<ReincarnationChapterBattleLayer>(number);
}

// Opens the popup about the reincarnation spirit and the rebirths.
void ReincarnationChapterLayer::OnBtn_Enter_Soul() {
  constexpr int kRequiredLevel = 40;
  playClickSound();
  if (g_player.level < kRequiredLevel) return showTip(texts::levelNeeded, kRequiredLevel);
  openPopup<ReincarnationLayer>();
}

// Opens the question whether the stages should be reset.
void ReincarnationChapterLayer::OnBtn_Enter_Reset() {
  playClickSound();
  if (Reincarnation::wonStages() < Reincarnation::kMinStagesForReset) {
    return showTip(texts::tooFewStagesForReset, Reincarnation::kMinStagesForReset);
  }
  if (Reincarnation::isBattlePending()) return showTip(texts::battleIsPending);
  if (!requireResetLeft()) return;
  openPopup<ReincarnationTipsLayer>(ReincarnationTipsLayer::Reset);
}

// Opens the popup in which the player draws properties.
void ReincarnationChapterLayer::OnBtn_Enter_Up() {
  playClickSound();
  if (Reincarnation::wonStages() >= kStages) return showTip(texts::allStagesWon);
  openPopup<ReincarnationUpPropertyLayer>();
}

// --- Popup with the next stage ---

ReincarnationChapterBattleLayer::ReincarnationChapterBattleLayer() {
  onClick("OnBtn_Menu_Battle", &ReincarnationChapterBattleLayer::OnBtn_Menu_Battle);
  onClick("OnBtn_Menu_Sweep", &ReincarnationChapterBattleLayer::OnBtn_Menu_Sweep);
}

void ReincarnationChapterBattleLayer::Initialize(int number) {
  stageNumber_ = number;
  showButtons();

  const auto* row = Reincarnation::findStage(number);
  if (!row) return;
  setText(lb_GKIndex, texts::stageNumber, number);
  m_pBossHead->setPicture(formatText(g_szTemplateMonsterIconFileHead, row->icon));
  lb_boss_name->setText(row->boss);
  lb_skill_name->setText(row->skill);
  lb_skill_descp->setText(row->skillDescription);
  lb_monster_descp->setText(row->monsters);
  lb_drop_descp->setText(row->drops);
}

// Shows the button for a sweep if the player can sweep the stage. If not, shows the button for a battle, and a text
// that says who can sweep a stage.
void ReincarnationChapterBattleLayer::showButtons() {
  constexpr int kVipLevelForSweeps = 6;
  const int highestWonStageId = Reincarnation::progress().highestStage;
  const bool wasWonBefore = highestWonStageId >= Reincarnation::stageId(stageNumber_);
  const bool canSweep = wasWonBefore && g_player.vipLevel >= kVipLevelForSweeps;
  m_pSweep->setVisible(canSweep);
  m_pMenu_Battle->setVisible(!canSweep);
  lb_Sweep_Tips->setVisible(!canSweep);
}

// Adds the battle to the queue, closes this popup and the map, and opens the battle page. This page requests the battle
// as soon as the current one has ended.
void ReincarnationChapterBattleLayer::OnBtn_Menu_Battle() {
  Data::g_battle.queue.add(Data::ReincarnationBattle{Reincarnation::stageId(stageNumber_)});
  close();
  if (g_pReincarnationChapterLayer) g_pReincarnationChapterLayer->removeFromParent();
  Game::OpenInterface(Page::Battle);
}

// Requests a sweep of the stage, and closes the popup.
void ReincarnationChapterBattleLayer::OnBtn_Menu_Sweep() {
  constexpr uint16_t kSweep = 1;
  if (isWaitingForReply()) return;
  if (!requireRoomForDrops()) return;

  // The popup with the result lists all drops in `sweepDrops`. So the drops of the previous sweep must be removed.
  g_player.sweepDrops.clear();

  const auto stageId = static_cast<uint16_t>(Reincarnation::stageId(stageNumber_));
  GameNet::Send_NET_GS_REINCARNATION_BATTLE_ENTER(stageId, kSweep);
  close();
}

}  // namespace Halvorn
