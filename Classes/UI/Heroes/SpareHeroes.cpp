#include "Classes/UI/Heroes/SpareHeroes.h"

#include <algorithm>

#include "Classes/Core/Strings.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Player.h"

namespace Halvorn {

using Data::g_player;

// The server lists the lead hero and the partners first, so these heroes have the first slots of the bag.
bool sharesPlayersLevel(const Data::CHero& hero) {
  const int lastPartnerSlot = tables().heroBaseDataList.partnerCount();
  return hero.bagSlot >= 0 && hero.bagSlot <= lastPartnerSlot;
}

bool isSpare(const Data::CHero& hero) {
  const bool isInLineup = hero.position >= 0;
  return !isInLineup && !sharesPlayersLevel(hero);
}

bool isTrained(const Data::CHero& hero) { return hero.evolutions > 0 || hero.spiritLevel > 0; }

bool hasGrown(const Data::CHero& hero) {
  constexpr int kFewLevels = 10;
  return hero.GetLevel() > kFewLevels;
}

bool isRare(const Data::CHero& hero) {
  constexpr int kLowestRareQuality = 4;
  return hero.GetQuality() >= kLowestRareQuality;
}

namespace {

// Returns whether a partner needs the hero for his next breakthrough. It uses up duplicates: spare heroes with the same
// id as the partner. The hero is needed if too few duplicates remain after all given heroes have gone.
bool isNeededForBreakthrough(const Data::CHero& hero, const std::vector<uint64_t>& givenUids) {
  if (!hero.GetBase()) return false;

  const auto heroesWithSameId = g_player.GetBag().getHeroInBagByType(hero.GetID());
  const auto isPartner = [](const Data::CHero* other) { return sharesPlayersLevel(*other); };
  if (std::ranges::none_of(heroesWithSameId, isPartner)) return false;

  const auto isRemainingDuplicate = [&givenUids](const Data::CHero* other) {
    const bool isGiven = std::ranges::find(givenUids, other->uid) != givenUids.end();
    return isSpare(*other) && !isGiven;
  };
  return std::ranges::count_if(heroesWithSameId, isRemainingDuplicate) < hero.GetBase()->breakThroughCopies;
}

}  // namespace

bool isWorthKeeping(const Data::CHero& hero, const std::vector<uint64_t>& givenUids) {
  return isTrained(hero) || hasGrown(hero) || isNeededForBreakthrough(hero, givenUids);
}

std::string formatLossWarning(const std::vector<uint64_t>& givenUids, uint32_t ownReasonText,
                              const std::function<bool(const Data::CHero&)>& hasOwnReason) {
  constexpr uint32_t kTrainedText = 2230, kNeededText = 2231;
  std::vector<Thing> trainedHeroes;
  std::vector<Thing> neededHeroes;
  std::vector<Thing> otherHeroes;
  for (const uint64_t uid : givenUids) {
    const Data::CHero* hero = g_player.GetHero(uid);
    if (!hero) continue;
    if (isTrained(*hero) || hasGrown(*hero)) {
      trainedHeroes.push_back(Thing::of(*hero));
    } else if (isNeededForBreakthrough(*hero, givenUids)) {
      neededHeroes.push_back(Thing::of(*hero));
    } else if (hasOwnReason(*hero)) {
      otherHeroes.push_back(Thing::of(*hero));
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
  addLine(ownReasonText, otherHeroes);
  return warning;
}

}  // namespace Halvorn
