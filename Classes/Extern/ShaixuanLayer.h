#pragma once

#include <array>
#include <functional>

#include "Classes/Base/Popups.h"
#include "engine/Button.h"

namespace Halvorn {

// Qualities that a list shows. The first value stands for all of them, and the others for six grades from the lowest to
// the highest.
using QualityFilter = std::array<bool, 7>;
constexpr QualityFilter kAllQualities = {true, true, true, true, true, true, true};

// Returns a filter for heroes as a bit mask, with bit n for the hero quality n. Each of the upper three grades stands
// for two hero qualities. An empty filter gives all qualities.
uint32_t heroQualities(const QualityFilter& filter);

// A popup in which the player chooses the qualities that a list shows:
//
//   openPopup<CShaixuanLayer>(filter_, [this](const QualityFilter& chosen) { filter_ = chosen; refill(); });
class CShaixuanLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/skill/ShaixuanLayer.layout"};
  using OnChosen = std::function<void(const QualityFilter&)>;

  CShaixuanLayer();
  // Begins with `filter`. Calls `onChosen` after a tap on OK.
  void Initialize(const QualityFilter& filter, OnChosen onChosen);

 private:
  void OnBtn_Select_Click(size_t index);
  void OnBtn_OK_Click();
  void showFilter();

  QualityFilter filter_ = kAllQualities;
  OnChosen onChosen_;
  // One check box for each value of the filter.
  Parts<engine::Button, 7> checkBoxes_{
      this, {"m_BtnAll", "m_BtnPinfan", "m_BtnXiyou", "m_BtnJingying", "m_BtnTongling", "m_BtnHuashen", "m_BtnZhizun"}};
};

}  // namespace Halvorn
