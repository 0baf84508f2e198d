#pragma once

#include <cstdint>
#include <string>

#include "Classes/Base/GameLayer.h"
#include "Classes/GameLogic/Hero.h"
#include "Classes/UI/Heroes/SpareHeroes.h"  // for files that include only this header
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// The part of a row that describes a hero, in the hero list and in the picker of heroes. A tap on the head opens the
// hero's information.
class CHeroCard : public CGameLayer {
 public:
  CHeroCard();
  void show(const Data::CHero& hero);

 private:
  uint64_t heroUid_ = 0;

  Part<engine::Node> mHeroIconNode{this, "mHeroIconNode"};  // head
  Part<engine::Label> mTTFRoleName{this, "mTTFRoleName"};
  Part<engine::Label> mTTFStrength{this, "mTTFStrength"};  // combat power
  Part<engine::Sprite> mHeroQuality{this, "mHeroQuality"};
  Part<engine::Label> stars{this, "stars"};

  // Label for heroes of the lineup and for partners, with its text.
  Part<engine::Node> m_pShangZhen{this, "m_pShangZhen"};
  Part<engine::Label> state{this, "state"};
};

// --- Quality

// Returns a text with one star for each quality, such as "★★★".
std::string starsOf(int quality);

constexpr int kHighestHeroQuality = 9;
constexpr int kStarsInLists = 7;  // the rows of lists have no room for more

// Shows a hero's quality as a badge and as stars, but with at most `mostStars`. Shows nothing for quality 0, which
// stands for no hero.
void showQuality(const engine::Ref<engine::Sprite>& badge, const engine::Ref<engine::Label>& stars, int quality,
                 int mostStars = kHighestHeroQuality);

}  // namespace Halvorn
