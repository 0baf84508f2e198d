#include "Classes/UI/Battle/Fighter.h"

#include <optional>

#include "Classes/Core/Strings.h"

namespace Halvorn {
namespace {

// Returns the index of a lead hero's character class (0 swordsman, 1 sabre fighter, 2 zither player), or nothing for
// other fighters. Breakthroughs change the icon of a lead hero, but not the class, so the sounds remain the same.
std::optional<size_t> leadHeroClass(const Fighter& fighter) {
  constexpr int kLastLeadIcon = 9;
  constexpr int kClasses = 3;
  const bool isHero = fighter.heroId > 0;
  const bool hasLeadIcon = fighter.icon >= 1 && fighter.icon <= kLastLeadIcon;
  if (!isHero || !hasLeadIcon) return std::nullopt;
  return static_cast<size_t>((fighter.icon - 1) % kClasses);
}

// Returns the number in the name of the sound of a partner or monster.
int attackSoundNumber(const Fighter& fighter) {
  constexpr int kDefault = 10;
  if (fighter.heroId == 0) return kDefault;

  // After a breakthrough, partners have the icons from 20 on, in the same order as the icons from 10 on before it.
  constexpr int kFirstIconAfterBreakthrough = 20;
  const int originalIcon = fighter.icon >= kFirstIconAfterBreakthrough ? fighter.icon - 10 : fighter.icon;
  const bool hasOwnSound = originalIcon == 12 || originalIcon == 13;
  return hasOwnSound ? originalIcon : kDefault;
}

}  // namespace

std::string attackSound(const Fighter& fighter) {
  constexpr int kLeadHeroSounds[] = {5, 8, 12};  // by character class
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
