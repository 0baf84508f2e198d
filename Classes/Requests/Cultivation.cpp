#include "Classes/Requests/Cultivation.h"

#include "Classes/GameLogic/Player.h"
#include "Classes/NetWork/Request.h"

namespace Halvorn::GameNet {

namespace {

enum HeartMethodRequest : uint8_t { Practise = 69, RaiseMethod = 70, ConvertMethod = 71 };
enum ReincarnationRequest : uint8_t { ResetStages = 91, DrawProperty = 92, Reincarnate = 93 };

}  // namespace

// --- Heart methods

bool Send_NGL_ReplaceSoulMethod(const Data::CHero& hero, uint64_t methodUid, uint64_t formerUid, uint8_t slot) {
  return Request(2, Practise, 25)
      .U64(hero.uid)
      .U64(methodUid)
      .U64(formerUid)
      .U8(slot)
      .Send(Wait::SpinnerAtOnce, HeroBefore(hero));
}

bool Send_NGL_UpgradeSoulMethod(const Data::CHero& hero, const _SoulMethod& method) {
  const RaisedMethod context{.hero = HeroBefore(hero), .uid = method.uid, .level = method.level};
  return Request(2, RaiseMethod, 8).U64(method.uid).Send(Wait::SpinnerAtOnce, context);
}

bool Send_NGL_EatSoulMethod(uint64_t methodUid) {
  return Request(2, ConvertMethod, 8).U64(methodUid).Send(Wait::SpinnerAtOnce, ConvertedMethod{methodUid});
}

// --- Reincarnation

bool Send_NGL_ResetChapterTimes() { return Request(2, ResetStages).Send(Wait::SpinnerAtOnce); }
bool Send_NGL_ReinUpProPerty(uint8_t slot) { return Request(2, DrawProperty, 1).U8(slot).Send(Wait::SpinnerAtOnce); }
bool Send_NGL_ReliveRecarnation() { return Request(2, Reincarnate).Send(Wait::SpinnerAtOnce); }

}  // namespace Halvorn::GameNet
