#pragma once

#include <cstdint>

namespace Halvorn::Data {

struct GuideState {
  uint16_t GuideId = 2001;        // the step
  bool bIsFirstStep = false;      // its mask has spoken and now points
  bool bStartNewMission = false;  // a chapter is being changed: taps on the mask wait
  bool bTiaoZhan = false;         // the battle that the guide asked for is fought
};
inline GuideState g_guide;

}  // namespace Halvorn::Data
