#pragma once

#include <cstdint>

// Steps of the beginner's guide (the tutorial) at which the game behaves differently.
namespace Halvorn::GuideStep {

constexpr uint16_t LookAtPieces = 1119;  // equipment can't be put on
constexpr uint16_t LastOfArena = 1128;   // last step about the arena
constexpr uint16_t Unarmed = 2002;       // the lead hero has no sword
constexpr uint16_t Armed = 2005;         // the lead hero has his sword
constexpr uint16_t ToSecondTown = 2015;  // the map shows chapter 2
constexpr uint16_t SecondBoss = 2018;    // battle against chapter 2's boss

}  // namespace Halvorn::GuideStep

namespace Halvorn::Data {

// The progress of the beginner's guide.
struct GuideState {
  uint16_t GuideId = 2001;  // the current step

  // Each step has two phases: first the tutor speaks, then a finger points at the target. In spite of its name, this
  // field is true in the second phase.
  bool bIsFirstStep = false;

  // Whether the player has challenged a boss because the guide has told him to. The guide waits for the result.
  bool bStartNewMission = false;
  // Whether the player has requested a battle. If he closes the game at a step that asks for a battle, the guide later
  // continues after this battle.
  bool bTiaoZhan = false;
};
inline GuideState g_guide;

}  // namespace Halvorn::Data
