#include "Classes/UI/Events/ClaimRow.h"

#include <algorithm>
#include <utility>

#include "Classes/Core/Strings.h"

namespace Halvorn {

CClaimRow::CClaimRow() {
  onClick("OnBtn_Get_Click", [this](engine::Node*) { onClaimTapped_(); });
}

void CClaimRow::Initialize(const Claim& claim, std::function<void()> onClaimTapped) {
  onClaimTapped_ = std::move(onClaimTapped);
  const size_t shownRewards = std::min(claim.goods.size(), rewardHolders_.size());
  for (size_t i = 0; i < shownRewards; ++i) {
    showReward(rewardHolders_[i], claim.goods[i]);
  }
  showText(claim, shownRewards);
  showState(claim);
}

// Shows the text in the space to the right of the rewards.
void CClaimRow::showText(const Claim& claim, size_t shownRewards) {
  constexpr float kMargin = 14, kRewardWidth = 88;  // points
  const float left = kMargin + kRewardWidth * static_cast<float>(shownRewards);
  const float width = size().width - kMargin - left;
  constexpr float kHeightOfText = 0;  // makes the label as high as its text
  text->setX(left);
  text->setBox({width, kHeightOfText}, engine::HAlign::Centre);

  constexpr float kLargeLetters = 20;
  const bool hasSpaceForLargeLetters = shownRewards <= 1;
  if (hasSpaceForLargeLetters) text->setFontSize(kLargeLetters);
  text->setText(claim.text);

  // If there is nothing below the text, places it in the middle of the row's height.
  if (claim.state == Claim::TextOnly) text->setY((size().height + text->size().height) / 2);
}

void CClaimRow::showState(const Claim& claim) {
  ahead->setText(GameString(claim.notReachedTextId));
  ahead->setVisible(claim.state == Claim::NotReached);
  m_pBtnGet->setVisible(claim.state == Claim::Claimable);
  claimed->setVisible(claim.state == Claim::Claimed);
  if (claim.state == Claim::Claimed) ground->setPicture("texture/kit/row_paper_off.png");
}

engine::Ref<engine::Node> makeClaimRow(const Claim& claim, std::function<void()> onClaimTapped) {
  const auto row = createFromLayout<CClaimRow>("layout/Active/ClaimRow.layout");
  row->Initialize(claim, std::move(onClaimTapped));
  return row;
}

}  // namespace Halvorn
