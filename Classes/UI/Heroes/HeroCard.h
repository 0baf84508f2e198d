#pragma once

#include <cstdint>
#include <string>

#include "Classes/Base/GameLayer.h"
#include "Classes/GameLogic/Hero.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// The part of a row that describes the row's hero. The rows of the hero list and of the picker of heroes contain it. A
// tap on the hero's head opens the information about him.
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

  // The words "in the lineup" or "partner", on a background. Hidden for all other heroes.
  Part<engine::Node> m_pShangZhen{this, "m_pShangZhen"};
  Part<engine::Label> state{this, "state"};  // the words
};

// --- Quality ---

// Returns a text with as many stars as the quality, such as "★★★".
std::string starsOf(int quality);

constexpr int kHighestHeroQuality = 9;
constexpr int kMostStarsInRow = 7;  // a row has no room for more

// Shows a hero's quality as a badge and as stars. Shows at most `mostStars` stars. Quality 0 stands for no hero, and
// hides both.
void showQuality(const engine::Ref<engine::Sprite>& badge, const engine::Ref<engine::Label>& stars, int quality,
                 int mostStars = kHighestHeroQuality);

}  // namespace Halvorn
