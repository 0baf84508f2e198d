#pragma once

#include <array>
#include <functional>

#include "Classes/Base/Popups.h"
#include "engine/Button.h"

namespace Halvorn {

// The player's choice of the qualities that a list shows. The filter has six *grades* of quality. Elements 1 to 6 say
// for each grade whether the list shows it, from the lowest to the highest grade. Element 0 is true if all grades are
// chosen.
using QualityFilter = std::array<bool, 7>;
constexpr QualityFilter kAllQualities = {true, true, true, true, true, true, true};

// Returns a bit mask of the hero qualities that a list with this filter shows: bit n stands for quality n. Each of the
// upper three grades contains two hero qualities. If no grade is chosen, the list shows all qualities.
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
  // Check boxes in the order of QualityFilter: one for all grades, then one for each grade.
  Parts<engine::Button, 7> checkBoxes_{
      this, {"m_BtnAll", "m_BtnPinfan", "m_BtnXiyou", "m_BtnJingying", "m_BtnTongling", "m_BtnHuashen", "m_BtnZhizun"}};
};

}  // namespace Halvorn
