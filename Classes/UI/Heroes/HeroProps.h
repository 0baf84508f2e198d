#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

#include "Classes/Base/GameLayer.h"
#include "Classes/GameLogic/Hero.h"
#include "engine/Label.h"

namespace Halvorn {

// Returns one of a hero's battle properties as a whole number. The screens show most properties without decimals.
inline int64_t wholeValue(const std::array<float, Data::kHeroProperties>& properties, size_t property) {
  return static_cast<int64_t>(properties[property]);
}

// A small table with a hero's most important battle properties. Several screens contain it.
class CHeroProps : public CGameLayer {
 public:
  // Shows the properties. Set `isOnOffer` for a hero whom the player doesn't own yet. The configuration doesn't define
  // all properties of such a hero. The undefined ones are 0, and the table shows them as "-".
  void show(const std::array<float, Data::kHeroProperties>& properties, bool isOnOffer = false);

  // Adds a percentage to the values for critical hits and toughness. The first one is the hero's chance of a critical
  // hit. The second one is subtracted from his opponents' chances. Call this after `show`.
  void showCriticalChances(const Data::CHeroBase& hero);

 private:
  Part<engine::Label> m_PPropShangHai{this, "m_PPropShangHai"};    // damage
  Part<engine::Label> m_PPropWaiGong{this, "m_PPropWaiGong"};      // strength
  Part<engine::Label> m_PPropShenFa{this, "m_PPropShenFa"};        // agility
  Part<engine::Label> m_PPropNeiGong{this, "m_PPropNeiGong"};      // intelligence
  Part<engine::Label> m_PPropQiXue{this, "m_PPropQiXue"};          // stamina
  Part<engine::Label> m_PPropHuJia{this, "m_PPropHuJia"};          // defence
  Part<engine::Label> m_PPropFaKang{this, "m_PPropFaKang"};        // resistance
  Part<engine::Label> m_PPropMingZhong{this, "m_PPropMingZhong"};  // hitting
  Part<engine::Label> m_PPropBaoJi{this, "m_PPropBaoJi"};          // critical hits
  Part<engine::Label> m_PPropShanBi{this, "m_PPropShanBi"};        // dodging
  Part<engine::Label> m_PPropRenXing{this, "m_PPropRenXing"};      // toughness
};

}  // namespace Halvorn
