#include "Classes/UI/Equipment/PackageFilter.h"

#include <utility>

#include "Classes/Base/Pictures.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/UI/Equipment/EquipText.h"

namespace Halvorn {
namespace {

int countMatches(const EquipFilter& filter) {
  int count = 0;
  for (const Data::CEquip* piece : Data::g_player.GetBag().getEquipInBag()) {
    if (filter.matches(*piece)) ++count;
  }
  return count;
}

}  // namespace

CPackageFilter::CPackageFilter() {
  // The tags of the buttons are the numbers of the kinds and the qualities.
  onClick("OnBtn_All_Click", [this](engine::Node*) { choose({}); });
  onClick("OnBtn_Type_Click", [this](engine::Node* button) { choose({.kind = button->tag()}); });
  onClick("OnBtn_Quality_Click", [this](engine::Node* button) { choose({.quality = button->tag()}); });
  onClick("OnBtn_Select_Click", &CPackageFilter::OnBtn_Select_Click);

  // The close button keeps the kind and the quality, but still applies the check box for worn pieces.
  onClick("OnBtn_Close_Click", [this](engine::Node*) { choose(filter_); });
}

void CPackageFilter::Initialize(const EquipFilter& filter, OnChosen onChosen) {
  filter_ = filter;
  onChosen_ = std::move(onChosen);
}

void CPackageFilter::updateLayer() {
  constexpr uint32_t kAll = 811;
  const EquipFilter everything{};
  showTitle(*m_pBtnAll, GameString(kAll), everything);
  for (size_t i = 0; i < kindButtons_.size(); ++i) {
    const int kind = static_cast<int>(i) + 1;
    showTitle(*kindButtons_[i], equipKindName(kind), {.kind = kind});
  }
  for (size_t i = 0; i < qualityButtons_.size(); ++i) {
    const int quality = static_cast<int>(i) + 1;
    showTitle(*qualityButtons_[i], EquipFilter::qualityName(quality), {.quality = quality});
  }
  const char* checkBoxPicture = g_XuanZeFile[filter_.includesWornPieces];
  m_pBtnSelect->setBackground(checkBoxPicture);
}

// Shows the name of a filter on its button, and the number of pieces that the bag would show with this filter.
void CPackageFilter::showTitle(engine::Button& button, const char* name, EquipFilter filter) {
  filter.includesWornPieces = filter_.includesWornPieces;
  button.setTitle(formatText("%sx%d", name, countMatches(filter)));
}

void CPackageFilter::OnBtn_Select_Click() {
  playClickSound();
  filter_.includesWornPieces = !filter_.includesWornPieces;
  updateLayer();
}

// Closes the popup and applies a filter. The check box determines whether the filter includes worn pieces.
void CPackageFilter::choose(EquipFilter filter) {
  filter.includesWornPieces = filter_.includesWornPieces;
  const OnChosen onChosen = std::move(onChosen_);  // closing can destroy this popup
  close();
  if (onChosen) onChosen(filter);
}

}  // namespace Halvorn
