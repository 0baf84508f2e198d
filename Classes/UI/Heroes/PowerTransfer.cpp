#include "Classes/UI/Heroes/PowerTransfer.h"

#include <algorithm>

#include "Classes/Base/Purse.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/UI/Heroes/HeroCard.h"

namespace Halvorn {
namespace {

using Data::g_player;

// To pass a level; none for one that the table doesn't know, and there every hero stops.
int64_t needed(int level) {
  const auto* row = tables().heroExpIntervalData.getHeroExpInfo(level);
  return row ? row->experience : 0;
}

// Where somebody of that level comes with so much experience.
struct Place {
  int level;
  int64_t within;
};
Place climb(int level, int64_t experience, int highest) {
  while (level < highest && needed(level) > 0 && experience >= needed(level)) {
    experience -= needed(level++);
  }
  return {level, experience};
}

}  // namespace

bool isFull(const Data::CHero& hero) {
  if (sharesPlayersLevel(hero)) return true;
  const int level = hero.GetLevel();
  if (level > g_player.level || level >= hero.GetLevelUpLimit()) return true;
  return level == g_player.level && int64_t{hero.experience} + 1 >= needed(level);
}

int64_t transferRoom(const Data::CHero& hero) {
  int64_t room = -static_cast<int64_t>(hero.experience) - 1;
  for (int level = hero.GetLevel(); level <= g_player.level; ++level) {
    room += needed(level);
  }
  return std::max<int64_t>(room, 0);
}

int64_t transferWorth(const std::vector<uint64_t>& material) {
  int64_t worth = 0;
  for (const uint64_t uid : material) {
    const Data::CHero* hero = g_player.GetHero(uid);
    if (hero && hero->GetBase()) worth += static_cast<int64_t>(hero->getAllExp()) + hero->GetBase()->transferExperience;
  }
  return worth;
}

TransferResult transferTo(uint64_t receiver, const std::vector<uint64_t>& material) {
  const int64_t worth = transferWorth(material);
  const Data::CHero* hero = g_player.GetHero(receiver);
  if (!hero) return {.experience = worth};

  const int highest = std::max<int>(hero->GetLevelUpLimit(), hero->GetLevel());
  const Place place = climb(hero->GetLevel(), hero->experience + worth, highest);
  TransferResult result{.level = place.level, .experience = worth};
  const auto share = [](int64_t experience, int level) {
    return needed(level) > 0
               ? std::clamp(static_cast<float>(experience) / static_cast<float>(needed(level)), 0.0f, 1.0f)
               : 0.0f;
  };
  const bool rises = place.level > hero->GetLevel();
  result.before = rises ? 0 : share(hero->experience, place.level);
  result.after = rises ? 1 : share(place.within, place.level);
  if (place.level <= g_player.level) return result;

  // He stops just below the level that the player does not have.
  result.level = g_player.level;
  result.experience = transferRoom(*hero);
  result.after = 1;
  return result;
}

bool mayTransfer(uint64_t receiver, const std::vector<uint64_t>& material) {
  constexpr uint32_t kTooHigh = 594;
  const Data::CHero* hero = g_player.GetHero(receiver);
  const int64_t worth = transferWorth(material);
  if (hero) {
    const int highest = std::max<int>(hero->GetLevelUpLimit(), hero->GetLevel());
    if (climb(hero->GetLevel(), hero->experience + worth, highest).level > g_player.level) {
      showTip(kTooHigh);
      return false;
    }
  }
  return requireSilver(worth);
}

}  // namespace Halvorn
