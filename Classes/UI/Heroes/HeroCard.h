#pragma once

#include <vector>

#include "Classes/Base/GameLayer.h"
#include "Classes/GameLogic/Hero.h"
#include "engine/Label.h"

namespace Halvorn {

// Who a hero is, as the rows of the lists and the picker begin: face, name, quality, level, combat power, and whether
// he stands in the lineup. A tap on the face opens his details.
class CHeroCard : public CGameLayer {
 public:
  CHeroCard();
  void show(const Data::CHero& hero);

 private:
  uint64_t hero_ = 0;
  Part<engine::Node> mHeroIconNode{this, "mHeroIconNode"}, m_pShangZhen{this, "m_pShangZhen"};
  Part<engine::Label> mTTFRoleName{this, "mTTFRoleName"}, mTTFStrength{this, "mTTFStrength"}, stars{this, "stars"};
};

engine::Color heroColour(int quality);  // of a name on paper
std::string starsOf(int quality);

enum class HeroOrder { WeakestFirst, StrongestFirst };
// Whom the player can sell, feed or use up: neither fielded nor one of the partners, of whom there is one each.
bool isSpare(const Data::CHero& hero);
// The player's heroes of these qualities. Those of the lineup come first in either order, by their places.
std::vector<Data::CHero*> sortedHeroes(uint32_t qualities, HeroOrder order = HeroOrder::StrongestFirst);

}  // namespace Halvorn
