#include "Classes/UI/Events/ClaimRow.h"

#include <algorithm>

#include "Classes/Core/Strings.h"

namespace Halvorn {

CClaimRow::CClaimRow() {
  onClick("OnBtn_Get_Click", [this](engine::Node*) { claimIt_(); });
}

void CClaimRow::Initialize(const Claim& claim, std::function<void()> claimIt) {
  claimIt_ = std::move(claimIt);
  const size_t shown = std::min(claim.goods.size(), slots_.size());
  for (size_t i = 0; i < shown; ++i) {
    showReward(slots_[i], claim.goods[i]);
  }

  // The text has the room that the goods leave.
  constexpr float kMargin = 14, kSlot = 88;
  const float left = kMargin + kSlot * static_cast<float>(shown);
  text->setX(left);
  text->setBox({size().width - kMargin - left, 0}, engine::HAlign::Centre);
  constexpr float kAlone = 20;  // beside a single thing there is room for large letters
  if (shown < 2) text->setFontSize(kAlone);
  text->setText(claim.text);
  if (claim.state == Claim::Locked) text->setY((size().height + text->size().height) / 2);

  ahead->setText(GameString(claim.aheadText));
  ahead->setVisible(claim.state == Claim::Ahead);
  m_pBtnGet->setVisible(claim.state == Claim::Open);
  claimed->setVisible(claim.state == Claim::Claimed);
  if (claim.state == Claim::Claimed) ground->setPicture("texture/kit/row_paper_off.png");
}

engine::Ref<engine::Node> claimRow(const Claim& claim, std::function<void()> claimIt) {
  const auto row = createFromLayout<CClaimRow>("layout/Active/ClaimRow.layout");
  row->Initialize(claim, std::move(claimIt));
  return row;
}

}  // namespace Halvorn
