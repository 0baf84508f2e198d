#pragma once

#include <cstdint>
#include <string>

#include "Classes/Base/GameLayer.h"
#include "Classes/GameLogic/Hero.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// The left part of a row, with a short description of the row's hero. The list of heroes and the picker of heroes have
// such rows. A tap on the hero's head opens the information about him.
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

  // A small sign that says "in the lineup" or "partner". Hidden for spare heroes (see isSpare).
  Part<engine::Node> m_pShangZhen{this, "m_pShangZhen"};
  Part<engine::Label> state{this, "state"};  // text of the sign
};

// --- Quality ---

// Returns a text with as many stars as the quality, such as "★★★".
std::string starsOf(int quality);

constexpr int kNoQuality = 0;  // for showQuality without a hero
constexpr int kHighestHeroQuality = 9;
constexpr int kMostStarsInRow = 7;  // a list's row has no room for more stars

// Shows a hero's quality as a badge and as stars, but at most `mostStars` stars. Hides both for kNoQuality.
void showQuality(const engine::Ref<engine::Sprite>& badge, const engine::Ref<engine::Label>& stars, int quality,
                 int mostStars = kHighestHeroQuality);

}  // namespace Halvorn
