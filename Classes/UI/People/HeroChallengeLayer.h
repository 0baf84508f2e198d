#pragma once

#include "Classes/Base/Popups.h"
#include "Classes/UI/Equipment/EquipSlots.h"
#include "Classes/UI/Heroes/HeroProps.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// Popup with another player's lead hero: his properties, his equipment and his mount. Shows
// Data::g_people.DetailPlayerInfo.
class CHeroChallengeLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/wj/HeroChallengeLayer.layout"};

  void onNodeLoaded() override;

 private:
  void showHero();
  void showProperties();
  void showEquipment();
  void showMount();

  Part<engine::Label> m_PRoleName{this, "m_PRoleName"};
  Part<engine::Label> m_PRoleLevel{this, "m_PRoleLevel"};
  Part<engine::Label> m_PZhanli{this, "m_PZhanli"};   // combat power
  Part<engine::Node> mRoleLayer{this, "mRoleLayer"};  // the hero's figure

  // The hero's properties. "TiLi" means stamina in other names, but life here.
  Part<engine::Label> m_PLabelTiLi{this, "m_PLabelTiLi"};      // life
  Part<engine::Label> m_PLabelYuanQi{this, "m_PLabelYuanQi"};  // energy
  Part<CHeroProps> props{this, "props"};                       // all other properties

  EquipSlots slots_{this};

  Part<engine::Sprite> m_pHorseIcon{this, "m_pHorseIcon"};
  Part<engine::Sprite> glow{this, "glow"};             // around the mount
  Part<engine::Label> m_PLvHorse{this, "m_PLvHorse"};  // level of the mount
};

}  // namespace Halvorn
