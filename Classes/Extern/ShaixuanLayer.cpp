#include "Classes/Extern/ShaixuanLayer.h"

#include <algorithm>

#include "Classes/Base/Pictures.h"
#include "Classes/Base/ScreenTools.h"

namespace Halvorn {
uint32_t heroQualities(const QualityFilter& filter) {
  constexpr std::array<uint32_t, 7> kGroups = {0, 2, 4, 8, 48, 192, 768};
  constexpr uint32_t kAll = 1023;
  uint32_t qualities = 0;
  for (size_t i = 1; i < filter.size(); ++i) {
    qualities |= filter[i] ? kGroups[i] : 0;
  }
  return filter[0] || qualities == 0 ? kAll : qualities;
}

CShaixuanLayer::CShaixuanLayer() {
  static constexpr const char* kHandlers[] = {"OnBtn_All_Click",      "OnBtn_Pinfan_Click",   "OnBtn_Xiyou_Click",
                                              "OnBtn_Jingying_Click", "OnBtn_Tongling_Click", "OnBtn_Huashen_Click",
                                              "OnBtn_Zhizun_Click"};
  for (size_t i = 0; i < boxes_.size(); ++i) {
    onClick(kHandlers[i], [this, i](engine::Node*) { OnBtn_Select_Click(i); });
  }
  onClick("OnBtn_OK_Click", &CShaixuanLayer::OnBtn_OK_Click);
}

void CShaixuanLayer::Initialize(const QualityFilter& filter, Chosen chosen) {
  filter_ = filter;
  chosen_ = std::move(chosen);
  showBoxes();
}

void CShaixuanLayer::showBoxes() {
  for (size_t i = 0; i < boxes_.size(); ++i) {
    boxes_[i]->setBackground(g_XuanZeFile[filter_[i]]);
  }
}

void CShaixuanLayer::OnBtn_Select_Click(size_t box) {
  playClickSound();
  filter_[box] = !filter_[box];
  if (box == 0) {
    filter_.fill(filter_[0]);
  } else {
    filter_[0] = std::all_of(filter_.begin() + 1, filter_.end(), [](bool on) { return on; });
  }
  showBoxes();
}

void CShaixuanLayer::OnBtn_OK_Click() {
  const auto chosen = std::move(chosen_);
  const QualityFilter filter = filter_;
  close();
  if (chosen) chosen(filter);
}

}  // namespace Halvorn
