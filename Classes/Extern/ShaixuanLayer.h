#pragma once

#include <array>
#include <functional>

#include "Classes/Base/Popups.h"
#include "engine/Button.h"

namespace Halvorn {

// Which qualities a list shows: all, and six groups of them.
using QualityFilter = std::array<bool, 7>;
constexpr QualityFilter kAllQualities = {true, true, true, true, true, true, true};
// The hero qualities as bits: there are nine, two of which often count as one. None chosen is all.
uint32_t heroQualities(const QualityFilter& filter);

// Lets the player choose them:
//
//   openPopup<CShaixuanLayer>(filter_, [this](const QualityFilter& chosen) { filter_ = chosen; refill(); });
class CShaixuanLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/skill/ShaixuanLayer.layout"};
  using Chosen = std::function<void(const QualityFilter&)>;

  CShaixuanLayer();
  void Initialize(const QualityFilter& filter, Chosen chosen);

 private:
  void OnBtn_Select_Click(size_t box);
  void OnBtn_OK_Click();
  void showBoxes();

  QualityFilter filter_ = kAllQualities;
  Chosen chosen_;
  Parts<engine::Button, 7> boxes_{
      this, {"m_BtnAll", "m_BtnPinfan", "m_BtnXiyou", "m_BtnJingying", "m_BtnTongling", "m_BtnHuashen", "m_BtnZhizun"}};
};

}  // namespace Halvorn
