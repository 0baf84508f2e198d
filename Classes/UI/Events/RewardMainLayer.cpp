#include "Classes/UI/Events/RewardMainLayer.h"

#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Config.h"
#include "Classes/Core/Logger.h"
#include "Classes/UI/People/GiftCodeLayer.h"

namespace Halvorn {
namespace {

std::string buttonTitle(const RewardDetails& details) {
  constexpr uint32_t kClaimed = 413, kClaim = 420, kNotReached = 1343;
  if (details.isClaimable) return GameString(kClaim);
  return GameString(details.isClaimed ? kClaimed : kNotReached);
}

}  // namespace

// --- A row of the list of rewards ---

void CRewardItemLayer::Initialize(const SNewReward& reward) {
  constexpr int kPictureCount = 3;
  constexpr float kTitleWidth = 205;
  const RewardDetails details = detailsOf(reward);

  // The picture has no meaning. There are three different ones, so that the list looks less monotonous.
  const int pictureNumber = reward.parameter % kPictureCount + 1;
  m_PIcon->setPicture(formatText("texture/picture/reward_00%d.png", pictureNumber));

  m_pTitle->setText(details.title);
  shrinkToWidth(m_pTitle, kTitleWidth);
  Logger::LogInfo("%s", details.content.c_str());
  m_pRewardDesc->setText(details.content);

  m_pBtnFinish->setTitle(buttonTitle(details));
  m_pBtnFinish->setEnabled(details.isClaimable);
  m_pBtnFinish->setTouchable(false);  // the row receives the tap instead
}

// --- The list of rewards ---

engine::Ref<CRewardMainTableViewLayer> CRewardMainTableViewLayer::createAt(
    const engine::Ref<engine::Node>& placeholder) {
  const auto list = engine::make<CRewardMainTableViewLayer>(placeholder->size());
  list->addAt(placeholder);
  return list;
}

CRewardMainTableViewLayer::CRewardMainTableViewLayer(engine::Size window)
    : RowList(window, [this](int index) { return makeRow(index); }) {
  onTap([this](int index) {
    Logger::LogInfo("Touched %d", index);
    if (!isLongTouch_) claimReward(rewards_[static_cast<size_t>(index)]);
  });
}

void CRewardMainTableViewLayer::updateItems() {
  rewards_ = offeredRewards();
  setCount(static_cast<int>(rewards_.size()));
}

engine::Ref<engine::Node> CRewardMainTableViewLayer::makeRow(int index) const {
  const auto row = createFromLayout<CRewardItemLayer>("layout/jl/MainRewardItemLayer.layout");
  row->Initialize(rewards_[static_cast<size_t>(index)]);
  return row;
}

// Begins to measure how long a finger touches a row.
void CRewardMainTableViewLayer::tableCellTouchBegan(engine::TableView*, engine::TableCell*) {
  constexpr float kSecondsOfLongTouch = 1;
  isLongTouch_ = false;
  unschedule("longTouch");  // the timer of the previous touch may still run
  scheduleOnce("longTouch", kSecondsOfLongTouch, [this](float) { isLongTouch_ = true; });
}

// --- The popup of the welfare centre ---

CRewardMainLayer::CRewardMainLayer() {
  onClick("OnBtn_Exchange_Click", [](engine::Node*) {
    playClickSound();
    openPopup<CGiftCodeLayer>();
  });
}

void CRewardMainLayer::onNodeLoaded() {
  m_pBtnExchange->setVisible(Config::showsAllFeatures());
  list_ = CRewardMainTableViewLayer::createAt(m_pScopeLayer);
  list_->updateItems();
}

}  // namespace Halvorn
