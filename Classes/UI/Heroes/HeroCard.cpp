/*
 * Fills the card of one hero and draws quality badges. The card keeps only the uid that show
 * stores, and a tap looks the hero up again by it. The page for power transfers uses showQuality
 * too.
 */
#include "Classes/UI/Heroes/HeroCard.h"

#include <algorithm>

#include "Classes/Base/Pictures.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Extern/HeroPictures.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/UI/Heroes/SpareHeroes.h"

namespace Halvorn {

CHeroCard::CHeroCard() {
  onClick("OnBtn_Info_Click", [this](engine::Node*) {
    // If the player no longer has the hero, the lookup gives null and the tap does nothing.
    if (const Data::CHero* hero = Data::g_player.GetHero(heroUid_)) openThingInfo(Thing::of(*hero));
  });
}

void CHeroCard::show(const Data::CHero& hero) {
  constexpr float kNameWidth = 106;
  constexpr uint32_t kCombatPowerText = 414, kInLineupText = 1643, kPartnerText = 1690;
  heroUid_ = hero.uid;

  showHead(mHeroIconNode, HeroLook::of(hero));
  mTTFRoleName->setText(hero.GetItemName());
  shrinkToWidth(mTTFRoleName, kNameWidth);
  mTTFRoleName->setColor(nameColor(lookOf(Thing::of(hero))));
  mTTFStrength->setText(formatText("%s %d", GameString(kCombatPowerText), hero.GetHeroZhanLi()));
  showQuality(mHeroQuality, stars, hero.GetQuality(), kMostStarsInRow);

  // A small sign says why the player can't give the hero away: "in the lineup" or "partner".
  const bool isInLineup = hero.position >= 0;
  m_pShangZhen->setVisible(!isSpare(hero));
  // A partner who is also in the lineup gets the lineup text.
  state->setText(GameString(isInLineup ? kInLineupText : kPartnerText));
}

std::string starsOf(int quality) {
  std::string stars;
  for (int i = 0; i < quality; ++i) {
    stars += "★";
  }
  return stars;
}

void showQuality(const engine::Ref<engine::Sprite>& badge, const engine::Ref<engine::Label>& stars, int quality,
                 int mostStars) {
  const bool hasQuality = quality > kNoQuality;
  badge->setVisible(hasQuality);
  if (hasQuality) badge->setPicture(g_HeroQualityIconFile[quality]);
  // Only the stars are capped: quality 9 with a limit of 7 gives seven stars, but still badge 9.
  // For kNoQuality the text becomes empty.
  stars->setText(starsOf(std::min(quality, mostStars)));
}

}  // namespace Halvorn
