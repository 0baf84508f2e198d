#pragma once

#include <array>
#include <functional>

#include "Classes/Base/Popups.h"
#include "Classes/UI/Equipment/PackageLayer.h"
#include "engine/Button.h"

namespace Halvorn {

// Chooses what the bag lists, and says how much there is of each:
//
//   openPopup<CPackageFilter>(filter_, [this](const EquipFilter& chosen) { filter_ = chosen; updateLayer(); });
class CPackageFilter : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/dj/PackageFilter.layout"};
  using Chosen = std::function<void(const EquipFilter&)>;

  CPackageFilter();
  void Initialize(const EquipFilter& filter, Chosen chosen);
  void updateLayer() override;

 private:
  void choose(int kind, int quality);
  void OnBtn_Select_Click();

  Part<engine::Button> m_pBtnAll{this, "m_pBtnAll"};
  Part<engine::Button> m_pBtnSelect{this, "m_pBtnSelect"};
  Parts<engine::Button, 10> kinds_{this, "m_pBtnType"};
  Parts<engine::Button, 6> qualities_{this, "m_pBtnQuality"};
  EquipFilter filter_;
  Chosen chosen_;
};

}  // namespace Halvorn
