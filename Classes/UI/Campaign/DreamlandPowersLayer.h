#pragma once

#include "Classes/Base/Popups.h"
#include "engine/Label.h"

namespace Halvorn {

// Popup in which the player spends soul points on the levels of four powers. The powers strengthen his heroes until the
// current run through the dreamland ends.
class DreamlandPowersLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/hd/DreamlandPowers.layout"};

  DreamlandPowersLayer();
  void updateLayer() override;

 private:
  void showPower(size_t power);

  Part<engine::Label> m_pPoints{this, "m_pPoints"};
};

}  // namespace Halvorn
