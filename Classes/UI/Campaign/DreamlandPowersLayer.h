#pragma once

#include "Classes/Base/Popups.h"
#include "engine/Label.h"

namespace Halvorn {

// Popup in which the player raises four powers for soul points. The powers strengthen his heroes for the current run
// through the dreamland.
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
