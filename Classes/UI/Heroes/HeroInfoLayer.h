#pragma once

#include <cstdint>

#include "Classes/Base/Popups.h"
#include "Classes/GameLogic/Hero.h"
#include "engine/ScrollView.h"

namespace Halvorn {

// The popup with all battle properties of one of the player's heroes. It also shows which properties each attribute
// raises, and lists the hero's bonuses.
class CHeroInfoLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/wj/HeroInfoLayer.layout"};
  void Initialize(uint64_t heroUid);
  void updateLayer() override;

 private:
  uint64_t heroUid_ = 0;
  Part<engine::ScrollView> m_pContainer{this, "m_pContainer"};  // contains the whole text
};

}  // namespace Halvorn
