#include "Classes/UI/Heroes/PowerTransfer.h"

#include <algorithm>

#include "Classes/Base/Purse.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/UI/Heroes/SpareHeroes.h"

namespace Halvorn {
namespace {

using Data::g_player;

// Returns the experience that leads from a level to the next one. Returns 0 if the level table has no row for the
// level. No hero gets beyond such a level.
int64_t experienceOfLevel(int level) {
  const auto* row = tables().heroExpIntervalData.getHeroExpInfo(level);
  return row ? row->experience : 0;
}

struct Progress {
  int level;
  int64_t experience;  // within the level
};

// Returns the hero's level and experience after he has gained some experience. The player's level doesn't limit them.
Progress progressAfterGain(const Data::CHero& hero, int64_t gained) {
  const int highestLevel = std::max<int>(hero.GetLevelUpLimit(), hero.GetLevel());
  Progress progress{.level = hero.GetLevel(), .experience = hero.experience + gained};
  while (progress.level < highestLevel) {
    const int64_t needed = experienceOfLevel(progress.level);
    if (needed <= 0 || progress.experience < needed) break;
    progress.experience -= needed;
    ++progress.level;
  }
  return progress;
}

// Returns the filled part of the experience bar, from 0 to 1.
float filledPart(int64_t experience, int level) {
  const int64_t needed = experienceOfLevel(level);
  if (needed <= 0) return 0;
  return std::clamp(static_cast<float>(experience) / static_cast<float>(needed), 0.0f, 1.0f);
}

}  // namespace

bool isFull(const Data::CHero& hero) {
  if (sharesPlayersLevel(hero)) return true;

  const int level = hero.GetLevel();
  if (level > g_player.level || level >= hero.GetLevelUpLimit()) return true;

  // At the player's level, a hero stops one point below the next level.
  const bool isOnePointBelow = int64_t{hero.experience} + 1 >= experienceOfLevel(level);
  return level == g_player.level && isOnePointBelow;
}

int64_t transferRoom(const Data::CHero& hero) {
  int64_t room = -static_cast<int64_t>(hero.experience) - 1;
  for (int level = hero.GetLevel(); level <= g_player.level; ++level) {
    room += experienceOfLevel(level);
  }
  return std::max<int64_t>(room, 0);
}

int64_t transferWorth(const std::vector<uint64_t>& consumedUids) {
  int64_t experience = 0;
  for (const uint64_t uid : consumedUids) {
    const Data::CHero* hero = g_player.GetHero(uid);
    if (!hero || !hero->GetBase()) continue;
    experience += static_cast<int64_t>(hero->getAllExp()) + hero->GetBase()->transferExperience;
  }
  return experience;
}

TransferResult transferTo(uint64_t receiverUid, const std::vector<uint64_t>& consumedUids) {
  const int64_t experience = transferWorth(consumedUids);
  const Data::CHero* receiver = g_player.GetHero(receiverUid);
  if (!receiver) return {.experience = experience};

  const Progress progress = progressAfterGain(*receiver, experience);
  TransferResult result{.level = progress.level, .experience = experience};
  const bool reachesNewLevel = progress.level > receiver->GetLevel();
  if (reachesNewLevel) {
    result.progressBefore = 0;
    result.progressAfter = 1;
  } else {
    result.progressBefore = filledPart(receiver->experience, progress.level);
    result.progressAfter = filledPart(progress.experience, progress.level);
  }

  const bool isLevelTooHigh = progress.level > g_player.level;
  if (isLevelTooHigh) {
    result.level = g_player.level;
    result.experience = transferRoom(*receiver);
    result.progressAfter = 1;
  }
  return result;
}

bool mayTransfer(uint64_t receiverUid, const std::vector<uint64_t>& consumedUids) {
  constexpr uint32_t kLevelTooHighText = 594;
  const int64_t experience = transferWorth(consumedUids);
  const Data::CHero* receiver = g_player.GetHero(receiverUid);
  if (receiver && progressAfterGain(*receiver, experience).level > g_player.level) {
    showTip(kLevelTooHighText);
    return false;
  }
  return requireSilver(experience);
}

}  // namespace Halvorn
