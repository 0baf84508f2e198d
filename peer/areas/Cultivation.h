#pragma once

#include <array>
#include <vector>

#include "peer/Session.h"

namespace peer {

struct HeartMethod {
  uint64_t uid = 0;
  uint16_t id = 0;
  int level = 1;
  int experience = 0;  // within the level
  uint64_t hero = 0;   // who practises it, or 0
  uint8_t slot = 0;    // from 1
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(HeartMethod, uid, id, level, experience, hero, slot)
};

// The list of them is one message, which holds no more than this.
constexpr size_t kMostHeartMethods = 140;

constexpr int kReincarnationStages = 12;  // of each difficulty

struct Cultivation {
  static constexpr const char* kName = "cultivation";
  std::vector<HeartMethod> methods;
  int stored = 0;  // experience, for any method

  int rebirths = 0;
  int spiritLevel = 1;
  int spiritExperience = 0;
  int stagesWon = 0;     // in the difficulty that the rebirths have led to
  int highestStage = 0;  // ever, counted through all difficulties
  int resets = 0;        // today
  int draws = 0;         // of properties, today
  std::array<uint8_t, 3> properties{};
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Cultivation, methods, stored, rebirths, spiritLevel, spiritExperience,
                                              stagesWon, highestStage, resets, draws, properties)
};

inline uint8_t reincarnationLevel(const Role& role) { return static_cast<uint8_t>(role.state<Cultivation>().rebirths); }
int difficulty(const World& world, const Role& role);  // 0 to 2
void sendHeartMethods(Session& session);
void sendReincarnation(Session& session);

}  // namespace peer
