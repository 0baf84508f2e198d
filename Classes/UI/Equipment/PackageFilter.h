#pragma once

#include <functional>

#include "Classes/Base/Popups.h"
#include "Classes/UI/Equipment/EquipFilter.h"
#include "engine/Button.h"

namespace Halvorn {

// Popup in which the player chooses the equipment that the bag shows: all pieces, one kind, or one quality. There is a
// button for each choice, which also shows the number of such pieces.
//
//   openPopup<CPackageFilter>(filter_, [this](const EquipFilter& chosen) { filter_ = chosen; updateLayer(); });
class CPackageFilter : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/dj/PackageFilter.layout"};
  using OnChosen = std::function<void(const EquipFilter&)>;

  CPackageFilter();
  // `filter` is the present filter. `onChosen` receives the new one when the popup closes.
  void Initialize(const EquipFilter& filter, OnChosen onChosen);
  void updateLayer() override;

 private:
  void showTitle(engine::Button& button, const char* name, EquipFilter filter);
  void OnBtn_Select_Click();
  void choose(EquipFilter filter);

  Part<engine::Button> m_pBtnAll{this, "m_pBtnAll"};
  Parts<engine::Button, 10> kindButtons_{this, "m_pBtnType"};       // kinds 1 to 10
  Parts<engine::Button, 6> qualityButtons_{this, "m_pBtnQuality"};  // qualities 1 to 6
  Part<engine::Button> m_pBtnSelect{this, "m_pBtnSelect"};          // check box for worn pieces

  EquipFilter filter_;
  OnChosen onChosen_;
};

}  // namespace Halvorn
