#pragma once

#include "Classes/Base/Popups.h"
#include "Classes/UI/Equipment/EquipSlots.h"
#include "Classes/UI/Heroes/HeroProps.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// Another player's lead hero, with all that he wears: Data::g_people.DetailPlayerInfo.
class CHeroChallengeLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/wj/HeroChallengeLayer.layout"};

  void onNodeLoaded() override;

 private:
  void showPieces();

  Part<engine::Label> m_PRoleName{this, "m_PRoleName"}, m_PRoleLevel{this, "m_PRoleLevel"},
      m_PZhanli{this, "m_PZhanli"}, m_PLabelTiLi{this, "m_PLabelTiLi"}, m_PLabelYuanQi{this, "m_PLabelYuanQi"};
  Part<engine::Node> mRoleLayer{this, "mRoleLayer"};
  Part<CHeroProps> props{this, "props"};
  EquipSlots slots_{this};
  Part<engine::Sprite> m_pHorseIcon{this, "m_pHorseIcon"}, glow{this, "glow"};
  Part<engine::Label> m_PLvHorse{this, "m_PLvHorse"};
};

}  // namespace Halvorn
