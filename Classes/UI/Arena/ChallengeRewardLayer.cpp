#include "Classes/UI/Arena/ChallengeRewardLayer.h"

#include <algorithm>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/Sound.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Drops.h"

namespace Halvorn {
namespace {

constexpr uint32_t kCount = 118;
constexpr int kOnPage = 12, kColumns = 2;
constexpr engine::Size kCell{214, 92};

}  // namespace

void CChallengeRewardItem::show(const Thing& thing) {
  const ThingLook look = lookOf(thing);
  Thing single = thing;  // how many there are stands beside it
  single.count = 1;
  showThing(m_Node, single);
  m_Name->setText(look.name);
  m_Name->setColor(nameColor(look));
  shrinkToWidth(m_Name, 124);
  m_Num->setText(formatText("%s%d", GameString(kCount), thing.count));
}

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

// The next battle empties the player's lists, so the popup has its own.
void CChallengeRewardLayer::onNodeLoaded() {
  for (const GameNet::_t_SDropItemInfo& drop : Data::g_player.rewardDrops) {
    received_.push_back(Thing::fromRecord(drop.kind, drop.id, drop.count, drop.uid));
  }
  for (const auto& money : Data::g_drops.ChallengeRewardVector) {
    received_.push_back({.kind = money.kind, .count = money.amount});
  }
  Data::g_drops.ChallengeRewardVector.clear();
  std::ranges::reverse(received_);
  Sound::playEffect("sound/s_reward.mp3");
  showPage(0);
}

void CChallengeRewardLayer::showPage(int page) {
  const int count = static_cast<int>(received_.size()), pages = (count + kOnPage - 1) / kOnPage;
  page_ = std::clamp(page, 0, std::max(pages - 1, 0));
  rows->removeAllChildren();
  for (int i = 0; i < std::min(kOnPage, count - page_ * kOnPage); ++i) {
    const auto row = createFromLayout<CChallengeRewardItem>("layout/ywd/ChallengeRewardItem.layout");
    row->show(received_[static_cast<size_t>(page_ * kOnPage + i)]);
    row->setPosition(static_cast<float>(i % kColumns) * kCell.width,
                     rows->size().height - static_cast<float>(i / kColumns + 1) * kCell.height);
    rows->addChild(row);
  }
  m_pageLabel->setText(formatText("%d/%d", count ? page_ + 1 : 0, pages));
  m_BtnLast->setEnabled(page_ > 0);
  m_BtnNext->setEnabled(page_ + 1 < pages);
}

}  // namespace Halvorn
