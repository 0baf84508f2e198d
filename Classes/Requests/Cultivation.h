#pragma once

#include <cstdint>

#include "Classes/GameLogic/Hero.h"
#include "Classes/GameLogic/Records.h"
#include "Classes/Requests/Heroes.h"

// Heart methods and reincarnation, which belong to main id 2.
namespace Halvorn::GameNet {

// The hero practises the method in that slot, in place of another one, if there is one.
bool Send_NGL_ReplaceSoulMethod(const Data::CHero& hero, uint64_t method, uint64_t former, uint8_t slot);
// With the experience that is stored.
bool Send_NGL_UpgradeSoulMethod(const Data::CHero& hero, const _SoulMethod& method);
struct RaisedMethod {
  HeroBefore hero;
  uint64_t uid;
  uint32_t level;  // before
};
bool Send_NGL_EatSoulMethod(uint64_t method);  // it becomes stored experience
struct ConvertedMethod {
  uint64_t uid;
};

bool Send_NGL_ResetChapterTimes();
bool Send_NGL_ReinUpProPerty(uint8_t slot);
bool Send_NGL_ReliveRecarnation();

}  // namespace Halvorn::GameNet
