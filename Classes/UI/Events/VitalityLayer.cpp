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

enum RewardRequest : uint8_t { OpenVitalityChest = 2 };

namespace texts {
constexpr uint32_t points = 411;
}

int chestCount() { return tables().vitalityRewardData.size(); }

// Returns null if there is no chest with this index. The table counts the chests from 1.
const VitalityRewardData* findChest(int chestIndex) {
  return tables().vitalityRewardData.getVitalityRewardData(static_cast<uint32_t>(chestIndex + 1));
}

// Returns how often the player has done the action today.
int timesDone(const VitalityInfoData& action) {
  const auto counterIndex = static_cast<size_t>(action.dailyAction - 1);
  return counterIndex < g_player.dailyActionCounts.size() ? g_player.dailyActionCounts[counterIndex] : 0;
}

}  // namespace

// --- The list of the chests ---

// Shows the first four rewards in the chest side by side, in the middle of the cell.
void CVitalityItemLayer::UpdateCellGift(const VitalityRewardData& chest) {
  constexpr float kMiddleOfCell = 180, kSlotDistance = 90;  // points
  const std::span shownRewards = std::span(chest.rewards).first(slots_.size());
  const auto isReward = [](const Goods& goods) { return goods.kind > 0; };  // 0 stands for an empty entry
  const auto rewardCount = std::ranges::count_if(shownRewards, isReward);
  const float middleIndex = static_cast<float>(rewardCount - 1) / 2;
  for (size_t i = 0; i < slots_.size(); ++i) {
    slots_[i]->setX(kMiddleOfCell + kSlotDistance * (static_cast<float>(i) - middleIndex));
    showReward(slots_[i], Thing::of(shownRewards[i]));
  }
}

CVitalityTableViewLayer::CVitalityTableViewLayer(engine::Size window, std::function<void(int chestIndex)> onScrolled)
    : onScrolled_(std::move(onScrolled)) {
  setSize(window);
  SetTableViewinfo({.window = window, .cell = window, .direction = engine::Direction::Horizontal});
  InitTableViewLayer();

  // After a drag over a tenth of the window, the list goes on to the next chest by itself.
  constexpr float kFractionToGoOn = 0.1f;
  constexpr float kPointsPerSecond = 1000;
  table().setBounces(false);
  table().setEnableAdjust(true);
  table().setFiducialScale(kFractionToGoOn);
  table().setAdjustAnimVelocity(kPointsPerSecond);
}

int CVitalityTableViewLayer::numberOfCellsInTableView(engine::TableView*) { return chestCount(); }

void CVitalityTableViewLayer::UpdateCellAtIndex(engine::TableCell& cell, int index) {
  const VitalityRewardData* chest = findChest(index);
  if (!chest) return;
  const auto content = createFromLayout<CVitalityItemLayer>("layout/jl/VitalityGift.layout");
  content->UpdateCellGift(*chest);
  cell.addChild(content);
}

void CVitalityTableViewLayer::scrollViewDidScroll(engine::ScrollView*) {
  const engine::Point middleOfWindow{size().width / 2 - table().offset().x, size().height / 2};
  const int chestIndex = table().indexAt(middleOfWindow);
  if (chestIndex >= 0) onScrolled_(chestIndex);
}

// --- The vitality page ---

CVitalityLayer::CVitalityLayer() {
  onClick("OnBtn_Receive_Click", &CVitalityLayer::OnBtn_ReceiveGifts_Click);
  onClick("OnBtn_Back_Click", &CVitalityLayer::close);
  onClick("OnBtn_Previous_Click", [this](engine::Node*) { scrollBy(-1); });
  onClick("OnBtn_Next_Click", [this](engine::Node*) { scrollBy(1); });
}

void CVitalityLayer::onNodeLoaded() {
  const auto onScrolled = [this](int chestIndex) {
    if (chestIndex == chestIndex_) return;
    chestIndex_ = chestIndex;
    showChest(chestIndex);
  };
  chests_ = engine::make<CVitalityTableViewLayer>(m_pChests->size(), onScrolled);
  m_pChests->addChild(chests_);
  actionRows_ = RowList::createAt(m_pEvents, [this](int index) { return makeActionRow(index); });
}

void CVitalityLayer::onEnter() {
  CGameLayer::onEnter();
  chests_->table().setOffset({});  // shows the first chest
  chestIndex_ = 0;
}

void CVitalityLayer::updateLayer() {
  const auto isForPlayersLevel = [](const VitalityInfoData& action) {
    return action.minLevel <= g_player.level && g_player.level <= action.maxLevel;
  };
  actions_ = tables().vitalityData.findAll(isForPlayersLevel);
  actionRows_->setCount(static_cast<int>(actions_.size()));
  showChest(chestIndex_);
}

engine::Ref<engine::Node> CVitalityLayer::makeActionRow(int index) const {
  const VitalityInfoData& action = *actions_[static_cast<size_t>(index)];
  const auto row = engine::readLayout("layout/jl/VitalityEvent.layout");
  if (!row) return nullptr;

  const auto findLabel = [&row](const char* labelName) {
    return engine::Ref(dynamic_cast<engine::Label*>(row->find(labelName)));
  };
  const auto nameLabel = findLabel("name");
  const auto pointsLabel = findLabel("points");
  setText(nameLabel, action.name);
  setText(pointsLabel, texts::points, action.points);
  const int done = timesDone(action);
  showOwnedAndNeeded(findLabel("progress"), std::min(done, action.times), action.times);

  const bool isDone = done >= action.times;
  if (isDone) {
    constexpr engine::Color kDoneColor{33, 171, 56};
    nameLabel->setColor(kDoneColor);
    pointsLabel->setColor(kDoneColor);
  }
  return row;
}

// Shows whether the player can open the chest, and whether he can scroll to a previous and a next chest.
void CVitalityLayer::showChest(int chestIndex) {
  if (chestIndex >= chestCount()) return;
  previous->setEnabled(chestIndex > 0);
  next->setEnabled(chestIndex + 1 < chestCount());

  // The model identifies the opened chests by their required points.
  const int requiredPoints = findChest(chestIndex)->points;
  const bool hasEnoughPoints = g_player.vitality >= requiredPoints;
  const bool isOpened = hasEnoughPoints && g_player.IsGetVitalityReward(static_cast<uint16_t>(requiredPoints));
  showOwnedAndNeeded(VitalityVal, g_player.vitality, requiredPoints);
  mBtnReward->setVisible(!isOpened);
  mBtnReward->setEnabled(hasEnoughPoints && !isOpened);
  m_pHasGet->setVisible(isOpened);
}

// Scrolls to another chest. `chests` is 1 for the next one, and -1 for the previous one.
void CVitalityLayer::scrollBy(int chests) {
  const int lastIndex = std::max(0, chestCount() - 1);
  playClickSound();
  chests_->table().scrollToCell(std::clamp(chestIndex_ + chests, 0, lastIndex));
}

void CVitalityLayer::OnBtn_ReceiveGifts_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  const auto chestNumber = static_cast<uint16_t>(chestIndex_ + 1);
  const Data::ClaimedChest context{chestNumber};  // the reply doesn't contain this number
  GameNet::Request(14, OpenVitalityChest, 2).U16(chestNumber).Send(GameNet::Wait::SpinnerAfterSecond, context);
}

}  // namespace Halvorn
