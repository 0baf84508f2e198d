#pragma once

#include <array>

#include "Classes/Base/GameLayer.h"
#include "Classes/GameLogic/Hero.h"
#include "engine/Label.h"

namespace Halvorn {

// The eleven numbers that tell how strong a hero is, with their names.
class CHeroProps : public CGameLayer {
 public:
  // What the template of a hero on offer leaves open has a "-".
  void show(const std::array<float, Data::kHeroProperties>& properties, bool isOnOffer = false);
  void showShares(const Data::CHeroBase& hero);  // behind critical hits and toughness, how often they matter

 private:
  Part<engine::Label> m_PPropWaiGong{this, "m_PPropWaiGong"}, m_PPropShenFa{this, "m_PPropShenFa"};
  Part<engine::Label> m_PPropNeiGong{this, "m_PPropNeiGong"}, m_PPropQiXue{this, "m_PPropQiXue"};
  Part<engine::Label> m_PPropShangHai{this, "m_PPropShangHai"}, m_PPropHuJia{this, "m_PPropHuJia"};
  Part<engine::Label> m_PPropFaKang{this, "m_PPropFaKang"}, m_PPropMingZhong{this, "m_PPropMingZhong"};
  Part<engine::Label> m_PPropBaoJi{this, "m_PPropBaoJi"}, m_PPropShanBi{this, "m_PPropShanBi"};
  Part<engine::Label> m_PPropRenXing{this, "m_PPropRenXing"};
};

}  // namespace Halvorn
