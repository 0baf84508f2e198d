#include "Classes/UI/Events/VitalityLayer.h"

#include <algorithm>
#include <span>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/NetWork/Request.h"

namespace Halvorn {
namespace {

using Data::g_player;

constexpr uint32_t kPoints = 411;  // texts

const CVitalityRewardData& chests() { return tables().vitalityRewardData; }

int doneTimes(const VitalityInfoData& event) {
  const auto counter = static_cast<size_t>(event.dailyAction - 1);
  return counter < g_player.dailyActionCounts.size() ? g_player.dailyActionCounts[counter] : 0;
}

}  // namespace

// --- The chests ---

CVitalityItemLayer::CVitalityItemLayer() {
  for (const char* name : {"Node1", "Node2", "Node3", "Node4"}) {
    nodes_.emplace_back(this, name);
  }
}

void CVitalityItemLayer::UpdateCellGift(const VitalityRewardData& chest) {
  constexpr float kMiddle = 180, kApart = 90;
  const std::span shown = std::span(chest.rewards).first(nodes_.size());
  const auto count = std::ranges::count_if(shown, [](const Goods& goods) { return goods.kind > 0; });
  for (size_t i = 0; i < nodes_.size(); ++i) {
    nodes_[i]->setX(kMiddle + kApart * (static_cast<float>(i) - static_cast<float>(count - 1) / 2));
    showReward(nodes_[i], Thing::of(shown[i]));
  }
}

CVitalityTableViewLayer::CVitalityTableViewLayer(engine::Size window, std::function<void(int)> shown)
    : shown_(std::move(shown)) {
  setSize(window);
  SetTableViewinfo({.window = window, .cell = window, .direction = engine::Direction::Horizontal});
  InitTableViewLayer();
  constexpr float kAnyPart = 0.1f, kSpeed = 1000;
  table().setBounces(false);
  table().setEnableAdjust(true);
  table().setFiducialScale(kAnyPart);
  table().setAdjustAnimVelocity(kSpeed);
}

int CVitalityTableViewLayer::numberOfCellsInTableView(engine::TableView*) { return chests().size(); }

void CVitalityTableViewLayer::UpdateCellAtIndex(engine::TableCell& cell, int index) {
  const auto* row = chests().getVitalityRewardData(static_cast<uint32_t>(index + 1));
  if (!row) return;
  const auto chest = createFromLayout<CVitalityItemLayer>("layout/jl/VitalityGift.layout");
  chest->UpdateCellGift(*row);
  cell.addChild(chest);
}

void CVitalityTableViewLayer::scrollViewDidScroll(engine::ScrollView*) {
  const int chest = table().indexAt({size().width / 2 - table().offset().x, size().height / 2});
  if (chest >= 0) shown_(chest);
}

// --- The page ---

CVitalityLayer::CVitalityLayer() {
  onClick("OnBtn_Receive_Click", &CVitalityLayer::OnBtn_ReceiveGifts_Click);
  onClick("OnBtn_Back_Click", &CVitalityLayer::close);
  onClick("OnBtn_Previous_Click", [this](engine::Node*) { turn(-1); });
  onClick("OnBtn_Next_Click", [this](engine::Node*) { turn(1); });
}

void CVitalityLayer::onNodeLoaded() {
  chests_ = engine::make<CVitalityTableViewLayer>(m_pChests->size(), [this](int chest) {
    if (std::exchange(chest_, chest) != chest) showChest(chest);
  });
  m_pChests->addChild(chests_);
  events_ = RowList::createAt(m_pEvents, [this](int index) { return makeRow(index); });
}

void CVitalityLayer::onEnter() {
  CGameLayer::onEnter();
  chests_->table().setOffset({});
  chest_ = 0;
}

void CVitalityLayer::updateLayer() {
  shown_.clear();
  for (const VitalityInfoData& event : tables().vitalityData.rows()) {
    if (event.minLevel <= g_player.level && g_player.level <= event.maxLevel) shown_.push_back(&event);
  }
  events_->setCount(static_cast<int>(shown_.size()));
  showChest(chest_);
}

engine::Ref<engine::Node> CVitalityLayer::makeRow(int index) {
  const VitalityInfoData& event = *shown_[static_cast<size_t>(index)];
  const auto row = engine::readLayout("layout/jl/VitalityEvent.layout");
  if (!row) return nullptr;
  const auto label = [&](const char* name) { return engine::Ref(dynamic_cast<engine::Label*>(row->find(name))); };
  setText(label("name"), event.name);
  setText(label("points"), kPoints, event.points);
  showOwnedAndNeeded(label("progress"), std::min(doneTimes(event), event.times), event.times);
  constexpr engine::Color kDone{33, 171, 56};
  if (doneTimes(event) >= event.times) {
    for (const char* name : {"name", "points"}) {
      label(name)->setColor(kDone);
    }
  }
  return row;
}

void CVitalityLayer::showChest(int chest) {
  if (chest >= chests().size()) return;
  previous->setEnabled(chest > 0);
  next->setEnabled(chest + 1 < chests().size());
  const int points = chests().getVitalityRewardData(static_cast<uint32_t>(chest + 1))->points;
  const bool isReached = g_player.vitality >= points;
  const bool isClaimed = isReached && g_player.IsGetVitalityReward(static_cast<uint16_t>(points));
  showOwnedAndNeeded(VitalityVal, g_player.vitality, points);
  mBtnReward->setVisible(!isClaimed);
  mBtnReward->setEnabled(isReached && !isClaimed);
  m_pHasGet->setVisible(isClaimed);
}

void CVitalityLayer::turn(int by) {
  const int chest = std::clamp(chest_ + by, 0, std::max(0, chests().size() - 1));
  playClickSound();
  chests_->table().scrollToCell(chest);
}

void CVitalityLayer::OnBtn_ReceiveGifts_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  const auto chest = static_cast<uint16_t>(chest_ + 1);
  GameNet::Request(14, 2, 2).U16(chest).Send(GameNet::Wait::SpinnerAfterSecond, Data::ClaimedChest{chest});
}

}  // namespace Halvorn
