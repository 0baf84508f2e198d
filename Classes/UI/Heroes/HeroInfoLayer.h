#pragma once

#include "Classes/Base/Popups.h"
#include "Classes/GameLogic/Hero.h"
#include "engine/ScrollView.h"

namespace Halvorn {

// Every number of a hero, in one column: what his attributes give, and which bonuses he has.
class CHeroInfoLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/wj/HeroInfoLayer.layout"};
  void Initialize(uint64_t hero);
  void updateLayer() override;

 private:
  uint64_t hero_ = 0;
  Part<engine::ScrollView> m_pContainer{this, "m_pContainer"};
};

}  // namespace Halvorn
