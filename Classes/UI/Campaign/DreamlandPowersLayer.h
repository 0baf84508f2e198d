#pragma once

#include "Classes/Base/Popups.h"
#include "engine/Label.h"

namespace Halvorn {

// Four powers strengthen the party in the dreamland. Each level costs soul points, which won stages bring.
class DreamlandPowersLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/hd/DreamlandPowers.layout"};

  DreamlandPowersLayer();
  void updateLayer() override;

 private:
  Part<engine::Label> m_pPoints{this, "m_pPoints"};
};

}  // namespace Halvorn
