#pragma once

#include <cstdint>

// Steps of the beginner's guide at which the game behaves differently.
namespace Halvorn::GuideStep {

constexpr uint16_t LookAtPieces = 1119;  // the player opens the list of equipment, but can't put on anything
constexpr uint16_t LastOfArena = 1128;   // the last step before the guided duel
constexpr uint16_t Unarmed = 2002;       // the lead hero has no sword yet
constexpr uint16_t Armed = 2005;         // the next step once he has one
constexpr uint16_t ToSecondTown = 2015;  // the map shows the second chapter
constexpr uint16_t SecondBoss = 2018;    // the player fights the boss of the second chapter

}  // namespace Halvorn::GuideStep

namespace Halvorn::Data {

// The progress of the beginner's guide.
struct GuideState {
  uint16_t GuideId = 2001;  // the current step

  // Each step has two phases: first the tutor speaks, then a finger points at the target. In spite of its name, this
  // field is true in the second phase.
  bool bIsFirstStep = false;

  bool bStartNewMission = false;  // the player has challenged a boss for the guide, which waits for the result
  bool bTiaoZhan = false;         // the player has chosen a battle, so the guide's battle counts as fought
};
inline GuideState g_guide;

}  // namespace Halvorn::Data
