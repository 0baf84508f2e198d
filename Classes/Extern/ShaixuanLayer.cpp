#include "Classes/Extern/ShaixuanLayer.h"

#include <algorithm>

#include "Classes/Base/Pictures.h"
#include "Classes/Base/ScreenTools.h"

namespace Halvorn {
namespace {

constexpr size_t kAllGrades = 0;  // index in a QualityFilter

constexpr uint32_t bit(int heroQuality) { return 1U << heroQuality; }

}  // namespace

uint32_t heroQualityMask(const QualityFilter& filter) {
  constexpr uint32_t kAllHeroQualities = 0x3FF;  // bits 0 to 9
  // Hero qualities of each grade. Grades begin at 1.
  constexpr std::array<uint32_t, 7> kQualitiesOfGrades = {
      0, bit(1), bit(2), bit(3), bit(4) | bit(5), bit(6) | bit(7), bit(8) | bit(9)};

  uint32_t qualities = 0;
  for (size_t grade = 1; grade < filter.size(); ++grade) {
    if (filter[grade]) qualities |= kQualitiesOfGrades[grade];
  }
  const bool showsAll = filter[kAllGrades] || qualities == 0;
  return showsAll ? kAllHeroQualities : qualities;
}

CShaixuanLayer::CShaixuanLayer() {
  // Click handlers in the order of checkBoxes_: one for all grades, then one for each grade.
  static constexpr const char* kHandlers[] = {"OnBtn_All_Click",      "OnBtn_Pinfan_Click",   "OnBtn_Xiyou_Click",
                                              "OnBtn_Jingying_Click", "OnBtn_Tongling_Click", "OnBtn_Huashen_Click",
                                              "OnBtn_Zhizun_Click"};
  for (size_t i = 0; i < checkBoxes_.size(); ++i) {
    onClick(kHandlers[i], [this, i](engine::Node*) { OnBtn_Select_Click(i); });
  }
  onClick("OnBtn_OK_Click", &CShaixuanLayer::OnBtn_OK_Click);
}

void CShaixuanLayer::Initialize(const QualityFilter& filter, OnChosen onChosen) {
  filter_ = filter;
  onChosen_ = std::move(onChosen);
  showFilter();
}

void CShaixuanLayer::showFilter() {
  constexpr int kUnchecked = 0;
  constexpr int kChecked = 1;
  for (size_t i = 0; i < checkBoxes_.size(); ++i) {
    checkBoxes_[i]->setBackground(g_XuanZeFile[filter_[i] ? kChecked : kUnchecked]);
  }
}

void CShaixuanLayer::OnBtn_Select_Click(size_t index) {
  playClickSound();

  filter_[index] = !filter_[index];
  if (index == kAllGrades) {
    filter_.fill(filter_[kAllGrades]);  // the other boxes follow this one
  } else {
    filter_[kAllGrades] = std::all_of(filter_.begin() + 1, filter_.end(), [](bool isChosen) { return isChosen; });
  }
  showFilter();
}

void CShaixuanLayer::OnBtn_OK_Click() {
  // Closing can destroy the popup, so its members aren't used afterwards.
  const OnChosen onChosen = std::move(onChosen_);
  const QualityFilter filter = filter_;
  close();
  if (onChosen) onChosen(filter);
}

}  // namespace Halvorn
