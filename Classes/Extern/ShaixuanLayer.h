#pragma once

#include <array>
#include <functional>

#include "Classes/Base/Popups.h"
#include "engine/Button.h"

namespace Halvorn {

// Qualities that a list shows, as one flag for each of six grades. The indices 1 to 6 are the grades, from the lowest
// to the highest. Index 0 stands for all grades together.
using QualityFilter = std::array<bool, 7>;
constexpr QualityFilter kAllQualities = {true, true, true, true, true, true, true};

// Returns the hero qualities that a filter lets through, as a bit mask with bit n for quality n. Each of the upper
// three grades stands for two hero qualities. A filter without any grade lets all qualities through.
uint32_t heroQualityMask(const QualityFilter& filter);

// The filter popup ("shaixuan"), in which the player chooses the qualities that a list shows:
//
//   openPopup<CShaixuanLayer>(filter_, [this](const QualityFilter& chosen) { filter_ = chosen; refill(); });
class CShaixuanLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/skill/ShaixuanLayer.layout"};
  using OnChosen = std::function<void(const QualityFilter&)>;

  CShaixuanLayer();
  // Shows `filter` at first. Calls `onChosen` after a tap on OK.
  void Initialize(const QualityFilter& filter, OnChosen onChosen);

 private:
  void OnBtn_Select_Click(size_t index);
  void OnBtn_OK_Click();
  void showFilter();

  QualityFilter filter_ = kAllQualities;
  OnChosen onChosen_;
  // Check boxes, in the order of the filter's flags.
  Parts<engine::Button, 7> checkBoxes_{
      this, {"m_BtnAll", "m_BtnPinfan", "m_BtnXiyou", "m_BtnJingying", "m_BtnTongling", "m_BtnHuashen", "m_BtnZhizun"}};
};

}  // namespace Halvorn
