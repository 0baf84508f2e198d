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

// Returns the experience that a hero needs to get from a level to the next one. Returns 0 if the level table lacks the
// level, so that no hero can get beyond it.
int64_t experienceOfLevel(int level) {
  const auto* row = tables().heroExpIntervalData.getHeroExpInfo(level);
  return row ? row->experience : 0;
}

struct LevelAndExperience {
  int level;
  int64_t experience;  // within the level
};

// Returns the level that a hero would reach with this additional experience if he could exceed the player's level.
LevelAndExperience levelAfterGain(const Data::CHero& hero, int64_t gained) {
  LevelAndExperience reached{.level = hero.GetLevel(), .experience = hero.experience + gained};
  while (reached.level < hero.GetLevelUpLimit()) {
    const int64_t needed = experienceOfLevel(reached.level);
    if (needed <= 0 || reached.experience < needed) break;
    reached.experience -= needed;
    ++reached.level;
  }
  return reached;
}

// Returns the filled part of the experience bar, from 0 to 1. `experience` is the hero's experience within the level.
float filledPart(int64_t experience, int level) {
  const int64_t needed = experienceOfLevel(level);
  if (needed <= 0) return 0;
  return std::clamp(static_cast<float>(experience) / static_cast<float>(needed), 0.0f, 1.0f);
}

}  // namespace

bool isAtLevelLimit(const Data::CHero& hero) {
  if (sharesPlayersLevel(hero)) return true;

  const int level = hero.GetLevel();
  if (level > g_player.level || level >= hero.GetLevelUpLimit()) return true;
  if (level < g_player.level) return false;

  // At the player's level, a hero can still get experience, until one more point would raise him to the next level.
  return int64_t{hero.experience} + 1 >= experienceOfLevel(level);
}

int64_t gainableExperience(const Data::CHero& hero) {
  // Experience with which the hero would exceed the player's level. It counts from the beginning of the hero's level.
  int64_t tooMuchExperience = 0;
  for (int level = hero.GetLevel(); level <= g_player.level; ++level) {
    tooMuchExperience += experienceOfLevel(level);
  }
  const int64_t highestExperience = tooMuchExperience - 1;
  return std::max<int64_t>(highestExperience - hero.experience, 0);
}

int64_t totalExperienceOf(const std::vector<uint64_t>& consumedUids) {
  int64_t experience = 0;
  for (const uint64_t uid : consumedUids) {
    const Data::CHero* hero = g_player.GetHero(uid);
    if (!hero || !hero->GetBase()) continue;
    experience += static_cast<int64_t>(hero->getAllExp()) + hero->GetBase()->transferExperience;
  }
  return experience;
}

TransferResult previewTransfer(uint64_t receiverUid, const std::vector<uint64_t>& consumedUids) {
  const int64_t experience = totalExperienceOf(consumedUids);
  const Data::CHero* receiver = g_player.GetHero(receiverUid);
  if (!receiver) return {.experience = experience};

  const LevelAndExperience reached = levelAfterGain(*receiver, experience);
  const bool isNewLevel = reached.level > receiver->GetLevel();
  const bool exceedsPlayersLevel = reached.level > g_player.level;
  const bool isBarFull = isNewLevel || exceedsPlayersLevel;
  return {.level = exceedsPlayersLevel ? g_player.level : reached.level,
          .experience = exceedsPlayersLevel ? gainableExperience(*receiver) : experience,
          .progressBefore = isNewLevel ? 0 : filledPart(receiver->experience, reached.level),
          .progressAfter = isBarFull ? 1 : filledPart(reached.experience, reached.level)};
}

bool requirePossibleTransfer(uint64_t receiverUid, const std::vector<uint64_t>& consumedUids) {
  constexpr uint32_t kExceedsPlayersLevelText = 594;
  const int64_t experience = totalExperienceOf(consumedUids);
  const Data::CHero* receiver = g_player.GetHero(receiverUid);
  const bool exceedsPlayersLevel = receiver && levelAfterGain(*receiver, experience).level > g_player.level;
  if (exceedsPlayersLevel) {
    showTip(kExceedsPlayersLevelText);
    return false;
  }
  return requireSilver(experience);
}

}  // namespace Halvorn
