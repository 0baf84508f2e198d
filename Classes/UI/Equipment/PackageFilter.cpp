#include "Classes/UI/Equipment/PackageFilter.h"

#include "Classes/Base/Pictures.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/GameLogic/Player.h"

namespace Halvorn {
namespace {

constexpr uint32_t kKindNames = 655, kAll = 811;

int countOf(const EquipFilter& filter) {
  int count = 0;
  for (const Data::CEquip* piece : Data::g_player.GetBag().getEquipInBag()) {
    count += filter.takes(*piece);
  }
  return count;
}

}  // namespace

CPackageFilter::CPackageFilter() {
  onClick("OnBtn_All_Click", [this](engine::Node*) { choose(0, 0); });
  onClick("OnBtn_Type_Click", [this](engine::Node* sender) { choose(sender->tag(), 0); });
  onClick("OnBtn_Quality_Click", [this](engine::Node* sender) { choose(0, sender->tag()); });
  onClick("OnBtn_Select_Click", &CPackageFilter::OnBtn_Select_Click);
  // Closing takes over whether worn pieces show, and nothing else.
  onClick("OnBtn_Close_Click", [this](engine::Node*) { choose(filter_.kind, filter_.quality); });
}

void CPackageFilter::Initialize(const EquipFilter& filter, Chosen chosen) {
  filter_ = filter;
  chosen_ = std::move(chosen);
}

void CPackageFilter::updateLayer() {
  const auto title = [this](engine::Button& button, const char* name, int kind, int quality) {
    const EquipFilter filter{.kind = kind, .quality = quality, .showWorn = filter_.showWorn};
    button.setTitle(formatText("%sx%d", name, countOf(filter)));
  };
  title(*m_pBtnAll, GameString(kAll), 0, 0);
  for (int i = 0; i < static_cast<int>(kinds_.size()); ++i) {
    title(*kinds_[static_cast<size_t>(i)], GameString(kKindNames + static_cast<uint32_t>(i)), i + 1, 0);
  }
  for (int i = 0; i < static_cast<int>(qualities_.size()); ++i) {
    title(*qualities_[static_cast<size_t>(i)], EquipFilter::qualityName(i + 1), 0, i + 1);
  }
  m_pBtnSelect->setBackground(g_XuanZeFile[filter_.showWorn]);
}

void CPackageFilter::OnBtn_Select_Click() {
  playClickSound();
  filter_.showWorn = !filter_.showWorn;
  updateLayer();
}

void CPackageFilter::choose(int kind, int quality) {
  const auto chosen = std::move(chosen_);
  const EquipFilter filter{.kind = kind, .quality = quality, .showWorn = filter_.showWorn};
  close();
  if (chosen) chosen(filter);
}

}  // namespace Halvorn
