#include "Classes/UI/Skills/ReincarnationChapterLayer.h"

#include <algorithm>

#include "Classes/Base/Pages.h"
#include "Classes/Base/Pictures.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Battle.h"
#include "Classes/GameLogic/State/Skills.h"
#include "Classes/Requests/Battle.h"
#include "Classes/Requests/Cultivation.h"
#include "Classes/UI/Campaign/Missions.h"
#include "Classes/UI/Skills/Reincarnation.h"
#include "Classes/UI/Skills/ReincarnationLayer.h"
#include "Classes/UI/Skills/ReincarnationUpPropertyLayer.h"

namespace Halvorn {
namespace {

using Data::g_player;
using Data::g_skills;
using Reincarnation::kStages;

namespace texts {
constexpr uint32_t needsLevel = 227, notYet = 1124, stageNumber = 1442, tooFewStages = 1492, needsVip = 1495,
                   allWon = 1496, isWon = 1538, noResets = 1542, isFighting = 1562, difficulties = 1286;
}

constexpr float kStep = 160;  // from one stage to the next

}  // namespace

ReincarnationChapterLayer* g_pReincarnationChapterLayer = nullptr;

// --- A stage on the way ---

ReincarnationGuanKaCell::ReincarnationGuanKaCell() {
  onClick("OnBtn_Select_Chapter", [this](engine::Node*) { choose_(); });
}

void ReincarnationGuanKaCell::show(int stage, State state) {
  const auto* row = Reincarnation::stageRow(stage);
  if (!row) return;
  m_pBossHead->setPicture(formatText(g_szTemplateMonsterIconFileHead, row->icon));
  const uint8_t light = state == Next ? 255 : state == Won ? 60 : 120;  // the stamp of a victory lies on the head
  m_pBossHead->setColor({light, light, light});
  node_not_open->setVisible(state == Locked);
  m_had_battled_node->setVisible(state == Won);
  next->setVisible(state == Next);
  lb_boss_name->setText(row->boss);
  setText(lb_chapter_index, texts::stageNumber, stage);
}

// --- The way ---

ReincarnationChapterLayer::ReincarnationChapterLayer() : globalPointer_(g_pReincarnationChapterLayer, this) {
  onClick("OnBtn_Enter_Soul", [](engine::Node*) {
    playClickSound();
    if (g_player.level < Reincarnation::kLevel) return showTip(texts::needsLevel, Reincarnation::kLevel);
    openPopup<ReincarnationLayer>();
  });
  onClick("OnBtn_Enter_Reset", &ReincarnationChapterLayer::OnBtn_Enter_Reset);
  onClick("OnBtn_Enter_Up", &ReincarnationChapterLayer::OnBtn_Enter_Up);
}

void ReincarnationChapterLayer::onNodeLoaded() { buildWay(); }

void ReincarnationChapterLayer::buildWay() {
  way->content()->removeAllChildren();
  cells_.clear();
  if (const auto river =
          engine::Sprite::create(formatText("texture/picture/reincarnation_ditu%d.jpg", Reincarnation::difficulty()))) {
    river->setAnchor(0, 0);
    way->content()->addChild(river);
  }
  for (int i = 0; i < kStages; ++i) {
    const auto cell = createFromLayout<ReincarnationGuanKaCell>("layout/hd/ReincarnationChapterCell.layout");
    cell->setPosition(i % 2 == 0 ? 66 : 240, kStep * static_cast<float>(i) + 24);
    cell->setName(formatText("stage%d", i + 1));
    cell->onChoose([this, stage = i + 1] { choose(stage); });
    way->content()->addChild(cell, 1);
    cells_.push_back(cell);
  }
  // The next stage stands in the middle.
  way->setOffset({0, way->size().height / 2 - kStep * (static_cast<float>(Reincarnation::cleared()) + 0.5f)});
}

void ReincarnationChapterLayer::updateLayer() {
  const int cleared = Reincarnation::cleared();
  setText(m_lbDiffult, texts::difficulties + static_cast<uint32_t>(Reincarnation::difficulty()));
  for (int i = 0; i < static_cast<int>(cells_.size()); ++i) {
    using Cell = ReincarnationGuanKaCell;
    cells_[static_cast<size_t>(i)]->show(i + 1, i < cleared ? Cell::Won : i == cleared ? Cell::Next : Cell::Locked);
  }
  for (size_t slot = 0; slot < m_pProperty.size(); ++slot) {
    const auto* row = Reincarnation::property(slot);
    m_pProperty[slot]->setVisible(row != nullptr);
    if (row) m_pProperty[slot]->setPicture(formatText("texture/jin/jn_%d.png", row->icon));
  }
}

int ReincarnationChapterLayer::getPropertyNumbersThisChapter() {
  const auto& properties = g_skills.pReincarnationInfo.properties;
  return properties[1] == 0 ? 0 : properties[2] == 0 ? 1 : 2;
}

bool ReincarnationChapterLayer::onTouchBegan(engine::Touch& touch) {
  for (size_t slot = 0; slot < m_pProperty.size(); ++slot) {
    const auto* row = Reincarnation::property(slot);
    if (!row || !engine::isTouched(*m_pProperty[slot], touch)) continue;
    mTTFGoodsName0->setText(row->name);
    mTTFOwner0->setText(row->description);
    m_pTips->setX(std::max(m_pProperty[slot]->x(), 130.0f));  // not beyond the edge
    m_pTips->setVisible(true);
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

void ReincarnationChapterLayer::choose(int stage) {
  const int next = Reincarnation::cleared() + 1;
  playClickSound();
  if (stage < next) return showTip(texts::isWon);
  if (stage > next) return showTip(texts::notYet);
  if (Reincarnation::isFightUnderWay()) return showTip(texts::isFighting);
  openPopup<ReincarnationChapterBattleLayer>(stage);
}

void ReincarnationChapterLayer::OnBtn_Enter_Reset() {
  constexpr int kMoreResets[] = {9, 15};  // VIP levels
  playClickSound();
  if (Reincarnation::cleared() < Reincarnation::kFewestForReset) {
    return showTip(texts::tooFewStages, Reincarnation::kFewestForReset);
  }
  if (Reincarnation::isFightUnderWay()) return showTip(texts::isFighting);
  const auto* limit = tables().reinResetChapterData.GetReinResetChapterConfigByVipLevel(g_player.vipLevel);
  if (limit && g_skills.pReincarnationInfo.resets >= limit->resets) {
    const auto* more = std::ranges::upper_bound(kMoreResets, static_cast<int>(g_player.vipLevel));
    const bool isThere = more != std::end(kMoreResets) && *more <= MAX_VIP_CLASS;
    return !isThere ? showTip(texts::noResets) : showTip(texts::needsVip, *more);
  }
  openPopup<ReincarnationTipsLayer>(ReincarnationTipsLayer::Reset);
}

void ReincarnationChapterLayer::OnBtn_Enter_Up() {
  playClickSound();
  if (Reincarnation::cleared() >= kStages) return showTip(texts::allWon);
  openPopup<ReincarnationUpPropertyLayer>();
}

// --- The next stage ---

ReincarnationChapterBattleLayer::ReincarnationChapterBattleLayer() {
  onClick("OnBtn_Menu_Battle", &ReincarnationChapterBattleLayer::OnBtn_Menu_Battle);
  onClick("OnBtn_Menu_Sweep", &ReincarnationChapterBattleLayer::OnBtn_Menu_Sweep);
}

void ReincarnationChapterBattleLayer::Initialize(int stage) {
  constexpr int kSweepVip = 6;
  stage_ = stage;
  const bool canSweep =
      g_skills.pReincarnationInfo.highestStage >= Reincarnation::stageId(stage) && g_player.vipLevel >= kSweepVip;
  m_pSweep->setVisible(canSweep);
  m_pMenu_Battle->setVisible(!canSweep);
  lb_Sweep_Tips->setVisible(!canSweep);
  const auto* row = Reincarnation::stageRow(stage);
  if (!row) return;
  m_pBossHead->setPicture(formatText(g_szTemplateMonsterIconFileHead, row->icon));
  setText(lb_GKIndex, texts::stageNumber, stage);
  lb_boss_name->setText(row->boss);
  lb_skill_name->setText(row->skill);
  lb_skill_descp->setText(row->skillDescription);
  lb_monster_descp->setText(row->monsters);
  lb_drop_descp->setText(row->drops);
}

void ReincarnationChapterBattleLayer::OnBtn_Menu_Battle() {
  const engine::Ref<engine::Node> way(g_pReincarnationChapterLayer);
  Data::g_battle.queue.add(Data::ReincarnationBattle{Reincarnation::stageId(stage_)});
  close();
  if (way) way->removeFromParent();
  Game::OpenInterface(Page::Battle);
}

void ReincarnationChapterBattleLayer::OnBtn_Menu_Sweep() {
  if (isWaitingForReply() || !requireRoomForDrops()) return;
  g_player.sweepDrops.clear();
  GameNet::Send_NET_GS_REINCARNATION_BATTLE_ENTER(static_cast<uint16_t>(Reincarnation::stageId(stage_)), 1);
  close();
}

}  // namespace Halvorn
