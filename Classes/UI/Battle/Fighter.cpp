#include "Classes/UI/Battle/Fighter.h"

#include <algorithm>
#include <iterator>
#include <optional>

#include "Classes/Core/Strings.h"

namespace Halvorn {
namespace {

// Returns the character class of a lead hero: 0 swordsman, 1 sabre fighter, 2 zither player. Returns nothing for all
// other fighters.
std::optional<size_t> leadHeroClass(const Fighter& fighter) {
  // The icons 1 to 3 belong to the three classes. Each breakthrough adds 3 to the icon.
  constexpr int kClassCount = 3;
  const bool isHero = fighter.heroId > 0;
  const bool hasLeadIcon = fighter.icon >= 1 && fighter.icon <= kLastLeadIcon;
  if (!isHero || !hasLeadIcon) return std::nullopt;
  return static_cast<size_t>((fighter.icon - 1) % kClassCount);
}

// Returns the number in the file name of a partner's or monster's attack sound. Two partners have sounds of their own,
// and all other partners and monsters share one.
int attackSoundNumber(const Fighter& fighter) {
  constexpr int kSharedSound = 10;
  const bool isMonster = fighter.heroId == 0;
  if (isMonster) return kSharedSound;

  // A breakthrough gives a partner a new icon, whose number is higher by 10. He keeps the sound of his first icon.
  constexpr int kFirstIconAfterBreakthrough = 20;
  const bool hasNewIcon = fighter.icon >= kFirstIconAfterBreakthrough;
  const int firstIcon = hasNewIcon ? fighter.icon - 10 : fighter.icon;

  constexpr int kIconsWithOwnSound[] = {12, 13};  // also the numbers of these sounds
  const bool hasOwnSound = std::ranges::find(kIconsWithOwnSound, firstIcon) != std::end(kIconsWithOwnSound);
  return hasOwnSound ? firstIcon : kSharedSound;
}

}  // namespace

std::string attackSound(const Fighter& fighter) {
  constexpr int kLeadHeroSounds[] = {5, 8, 12};  // sound numbers, indexed by character class
  if (const auto heroClass = leadHeroClass(fighter)) {
    return formatText("sound/battle_effect/skill%d.mp3", kLeadHeroSounds[*heroClass]);
  }
  return formatText("sound/battle_effect/partner_attack_%d.mp3", attackSoundNumber(fighter));
}

std::string deathSound(const Fighter& fighter) {
  const auto heroClass = leadHeroClass(fighter);
  return heroClass ? formatText("sound/death/hero_%d.mp3", static_cast<int>(*heroClass)) : "";
}

}  // namespace Halvorn
