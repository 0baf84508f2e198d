#include "Classes/UI/Heroes/SpareHeroes.h"

#include <algorithm>

#include "Classes/Core/Strings.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Player.h"

namespace Halvorn {

using Data::g_player;

// Recognises the hero by his slot in the bag. The lead hero and the partners have the first slots, because the server's
// list of the player's heroes begins with them.
bool sharesPlayersLevel(const Data::CHero& hero) {
  constexpr int kLeadHeroSlot = 0;
  const int lastPartnerSlot = kLeadHeroSlot + tables().heroBaseDataList.partnerCount();
  return hero.bagSlot >= kLeadHeroSlot && hero.bagSlot <= lastPartnerSlot;
}

bool isSpare(const Data::CHero& hero) {
  const bool isInLineup = hero.position >= 0;
  return !isInLineup && !sharesPlayersLevel(hero);
}

bool isRare(const Data::CHero& hero) {
  constexpr int kLowestRareQuality = 4;
  return hero.GetQuality() >= kLowestRareQuality;
}

bool isTrained(const Data::CHero& hero) {
  constexpr int kHighestUntrainedLevel = 10;
  return hero.evolutions > 0 || hero.spiritLevel > 0 || hero.GetLevel() > kHighestUntrainedLevel;
}

namespace {

// Returns whether a partner needs the hero as a duplicate for the partner's next breakthrough. This is so if too few
// other duplicates remain after the player has given away the heroes in `givenAwayUids`.
bool isNeededForBreakthrough(const Data::CHero& hero, const std::vector<uint64_t>& givenAwayUids) {
  if (!hero.GetBase()) return false;

  const auto heroesWithSameId = g_player.GetBag().getHeroInBagByType(hero.GetID());
  const auto isPartner = [](const Data::CHero* other) { return sharesPlayersLevel(*other); };
  const bool hasPartner = std::ranges::any_of(heroesWithSameId, isPartner);
  if (!hasPartner) return false;

  const auto isRemainingDuplicate = [&givenAwayUids](const Data::CHero* other) {
    const bool isGivenAway = std::ranges::count(givenAwayUids, other->uid) > 0;
    return isSpare(*other) && !isGivenAway;
  };
  const auto remainingDuplicates = std::ranges::count_if(heroesWithSameId, isRemainingDuplicate);
  const int neededDuplicates = hero.GetBase()->breakThroughCopies;
  return remainingDuplicates < neededDuplicates;
}

}  // namespace

bool isWorthKeeping(const Data::CHero& hero, const std::vector<uint64_t>& givenAwayUids) {
  return isTrained(hero) || isNeededForBreakthrough(hero, givenAwayUids);
}

std::string formatLossWarning(const std::vector<uint64_t>& givenAwayUids, const FurtherReason& furtherReason) {
  constexpr uint32_t kTrainedText = 2230, kNeededText = 2231;
  std::vector<Thing> trainedHeroes;
  std::vector<Thing> neededHeroes;
  std::vector<Thing> heroesWithFurtherReason;
  for (const uint64_t uid : givenAwayUids) {
    const Data::CHero* hero = g_player.GetHero(uid);
    if (!hero) continue;
    if (isTrained(*hero)) {
      trainedHeroes.push_back(Thing::of(*hero));
    } else if (isNeededForBreakthrough(*hero, givenAwayUids)) {
      neededHeroes.push_back(Thing::of(*hero));
    } else if (furtherReason.appliesTo(*hero)) {
      heroesWithFurtherReason.push_back(Thing::of(*hero));
    }
  }

  std::string warning;
  const auto addLine = [&warning](uint32_t reasonText, const std::vector<Thing>& heroes) {
    if (heroes.empty()) return;
    if (!warning.empty()) warning += "\n";
    warning += gameText(reasonText, namesOf(heroes));
  };
  addLine(kTrainedText, trainedHeroes);
  addLine(kNeededText, neededHeroes);
  addLine(furtherReason.text, heroesWithFurtherReason);
  return warning;
}

}  // namespace Halvorn
