#pragma once

#include <cstdint>

// Steps of the beginner's guide at which the game behaves differently.
namespace Halvorn::GuideStep {

constexpr uint16_t LookAtPieces = 1119;  // equipment can't be put on
constexpr uint16_t LastOfArena = 1128;   // last step about the arena
constexpr uint16_t Unarmed = 2002;       // the hero needs a sword
constexpr uint16_t Armed = 2005;         // next step with a sword
constexpr uint16_t ToSecondTown = 2015;  // the map shows chapter 2
constexpr uint16_t SecondBoss = 2018;    // the boss of chapter 2

}  // namespace Halvorn::GuideStep

namespace Halvorn::Data {

// The progress of the beginner's guide.
struct GuideState {
  uint16_t GuideId = 2001;  // the current step

  // Each step has two phases: first the tutor speaks, then a finger points at the target. In spite of its name, this
  // field is true in the second phase.
  bool bIsFirstStep = false;

  // The player has challenged a boss, as the guide has told him. The guide waits for the result.
  bool bStartNewMission = false;
  // The player has chosen a battle, so the battle that the guide has asked for counts as fought.
  bool bTiaoZhan = false;
};
inline GuideState g_guide;

}  // namespace Halvorn::Data
