#include "Classes/Requests/Cultivation.h"

#include "Classes/GameLogic/Player.h"
#include "Classes/NetWork/Request.h"

namespace Halvorn::GameNet {

bool Send_NGL_ReplaceSoulMethod(const Data::CHero& hero, uint64_t method, uint64_t former, uint8_t slot) {
  return Request(2, 69, 25).U64(hero.uid).U64(method).U64(former).U8(slot).Send(Wait::SpinnerAtOnce, HeroBefore(hero));
}

bool Send_NGL_UpgradeSoulMethod(const Data::CHero& hero, const _SoulMethod& method) {
  return Request(2, 70, 8)
      .U64(method.uid)
      .Send(Wait::SpinnerAtOnce, RaisedMethod{HeroBefore(hero), method.uid, method.level});
}

bool Send_NGL_EatSoulMethod(uint64_t method) {
  return Request(2, 71, 8).U64(method).Send(Wait::SpinnerAtOnce, ConvertedMethod{method});
}

bool Send_NGL_ResetChapterTimes() { return Request(2, 91).Send(Wait::SpinnerAtOnce); }
bool Send_NGL_ReinUpProPerty(uint8_t slot) { return Request(2, 92, 1).U8(slot).Send(Wait::SpinnerAtOnce); }
bool Send_NGL_ReliveRecarnation() { return Request(2, 93).Send(Wait::SpinnerAtOnce); }

}  // namespace Halvorn::GameNet
