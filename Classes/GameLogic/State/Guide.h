#pragma once

#include <cstdint>

// Steps of the beginner's guide at which the game does something else, too.
namespace Halvorn::GuideStep {
constexpr uint16_t LookAtPieces = 1119, LastOfArena = 1128, Unarmed = 2002, Armed = 2005, ToSecondTown = 2015,
                   SecondBoss = 2018;
}

namespace Halvorn::Data {

struct GuideState {
  uint16_t GuideId = 2001;        // the step
  bool bIsFirstStep = false;      // its mask has spoken and now points
  bool bStartNewMission = false;  // a chapter is being changed: taps on the mask wait
  bool bTiaoZhan = false;         // the battle that the guide asked for is fought
};
inline GuideState g_guide;

}  // namespace Halvorn::Data
