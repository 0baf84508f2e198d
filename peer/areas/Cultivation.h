#pragma once

#include <array>
#include <vector>

#include "peer/Session.h"

namespace peer {

// A *heart method*: a technique that a hero practises for better properties.
struct HeartMethod {
  uint64_t uid = 0;
  uint16_t id = 0;  // row of EvilEquipBaseData
  int level = 1;
  int experience = 0;  // within the level

  // Unique id of the hero who practises the method, and his slot for it, from 1. Both are 0 if nobody practises it.
  uint64_t hero = 0;
  uint8_t slot = 0;

  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(HeartMethod, uid, id, level, experience, hero, slot)
};

// Highest number of heart methods that a role can own. It is limited, because sendHeartMethods() has to send all of
// them in one message.
constexpr size_t kMaxHeartMethods = 140;

// Id of the item that raises the reincarnation spirit.
constexpr uint16_t kSpiritPill = 10710;

// Number of reincarnation stages in each of the three difficulties.
constexpr int kStagesPerDifficulty = 12;

// A role's heart methods, and the reincarnation of its lead hero.
struct Cultivation {
  static constexpr const char* kName = "cultivation";

  std::vector<HeartMethod> methods;
  int stored = 0;  // experience that the player can give to any heart method

  int rebirths = 0;  // the lead hero's rebirths

  // The player fights the stages of the reincarnation in their order. After a rebirth or a *reset*, he begins with the
  // first stage again, and `stagesWon` is 0 again.
  int stagesWon = 0;
  int resets = 0;  // today's resets

  // Highest stage that the player has ever won. The stages of all difficulties are numbered together, from 1.
  int highestStage = 0;

  // The *reincarnation spirit*, which must reach a certain level before each rebirth. It is not the primordial spirit
  // that every hero has (Hero::spiritLevel).
  int spiritLevel = 1;
  int spiritExperience = 0;

  // The lead hero has three slots for random properties, which the player draws. These are the ids of the properties in
  // ReincarnationProperty, or 0 for empty slots.
  std::array<uint8_t, 3> properties{};
  int draws = 0;  // today's draws

  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Cultivation, methods, stored, rebirths, spiritLevel, spiritExperience,
                                              stagesWon, highestStage, resets, draws, properties)
};

// Returns the number of the lead hero's rebirths, which clients call his reincarnation level.
inline uint8_t reincarnationLevel(const Role& role) { return static_cast<uint8_t>(role.state<Cultivation>().rebirths); }

// Returns the number of the reincarnation stage that the player has to win next. The stages of all difficulties are
// numbered together, from 1. A rebirth can lead to a higher difficulty.
int nextReincarnationStage(const World& world, const Role& role);

void sendHeartMethods(Session& session);
void sendReincarnation(Session& session);

}  // namespace peer
