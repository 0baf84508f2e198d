#include "Classes/UI/Arena/ChallengeRewardLayer.h"

#include <algorithm>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/Sound.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Drops.h"

namespace Halvorn {
namespace {

constexpr int kRewardsPerPage = 12;

}  // namespace

// --- A reward ---

void CChallengeRewardItem::show(const Thing& thing) {
  constexpr uint32_t kTimesSign = 118;  // text id
  constexpr float kNameWidth = 124;

  // The label beside the icon shows the count. With a count of 1, the icon shows none.
  Thing singleThing = thing;
  singleThing.count = 1;
  showThing(m_Node, singleThing);

  const ThingLook look = lookOf(thing);
  m_Name->setText(look.name);
  m_Name->setColor(nameColor(look));
  shrinkToWidth(m_Name, kNameWidth);
  m_Num->setText(formatText("%s%d", GameString(kTimesSign), thing.count));
}

// --- The popup ---

CChallengeRewardLayer::CChallengeRewardLayer() {
  onClick("OnBtn_Last_Click", [this](engine::Node*) {
    playClickSound();
    showPage(page_ - 1);
  });
  onClick("OnBtn_Next_Click", [this](engine::Node*) {
    playClickSound();
    showPage(page_ + 1);
  });
}

void CChallengeRewardLayer::onNodeLoaded() {
  for (const GameNet::_t_SDropItemInfo& drop : Data::g_player.rewardDrops) {
    rewards_.push_back(Thing::fromRecord(drop.kind, drop.id, drop.count, drop.uid));
  }
  for (const auto& currency : Data::g_drops.ChallengeRewardVector) {
    rewards_.push_back({.kind = currency.kind, .count = currency.amount});
  }
  // Some replies add currencies to this list without clearing it first. So the next popup would show these again.
  Data::g_drops.ChallengeRewardVector.clear();

  std::ranges::reverse(rewards_);  // newest first
  Sound::playEffect("sound/s_reward.mp3");
  showPage(0);
}

// Shows the page with this index, or the nearest one if it doesn't exist.
void CChallengeRewardLayer::showPage(int page) {
  const int rewardCount = static_cast<int>(rewards_.size());
  const int pageCount = (rewardCount + kRewardsPerPage - 1) / kRewardsPerPage;
  const int lastPage = std::max(pageCount - 1, 0);
  page_ = std::clamp(page, 0, lastPage);
  showRewardsOfPage();

  const int pageNumber = rewardCount > 0 ? page_ + 1 : 0;
  m_pageLabel->setText(formatText("%d/%d", pageNumber, pageCount));
  m_BtnLast->setEnabled(page_ > 0);
  m_BtnNext->setEnabled(page_ < lastPage);
}

// Shows the rewards of the current page in two columns, from left to right and from top to bottom.
void CChallengeRewardLayer::showRewardsOfPage() {
  constexpr int kColumns = 2;
  constexpr engine::Size kCellSize{214, 92};
  const int firstReward = page_ * kRewardsPerPage;
  const int remainingRewards = static_cast<int>(rewards_.size()) - firstReward;
  const int shownCount = std::min(kRewardsPerPage, remainingRewards);

  rows->removeAllChildren();
  for (int i = 0; i < shownCount; ++i) {
    const int row = i / kColumns;
    const int column = i % kColumns;
    const auto item = createFromLayout<CChallengeRewardItem>("layout/ywd/ChallengeRewardItem.layout");
    item->show(rewards_[static_cast<size_t>(firstReward + i)]);
    item->setPosition(static_cast<float>(column) * kCellSize.width,
                      rows->size().height - static_cast<float>(row + 1) * kCellSize.height);
    rows->addChild(item);
  }
}

}  // namespace Halvorn
