/*
 * Sends the requests about heart methods and reincarnation, all under main id 2. Each one shows
 * the spinner at once, which blocks touches until the reply arrives. The heart method requests
 * also keep a context that identifies what they concern, while the reincarnation requests keep
 * none.
 */
#include "Classes/Requests/Cultivation.h"

#include "Classes/GameLogic/Player.h"
#include "Classes/NetWork/Request.h"

namespace Halvorn::GameNet {

namespace {

enum HeartMethodRequest : uint8_t { Practise = 69, RaiseMethod = 70, ConvertMethod = 71 };
enum ReincarnationRequest : uint8_t { ResetStages = 91, DrawProperty = 92, Reincarnate = 93 };

}  // namespace

// --- Heart methods

bool requestHeartMethodPractice(const Data::CHero& hero, uint64_t methodUid, uint64_t formerUid, uint8_t slot) {
  // The body has 25 bytes: three ids of 8 bytes and the slot's single byte.
  return Request(2, Practise, 25)
      .U64(hero.uid)
      .U64(methodUid)
      .U64(formerUid)
      .U8(slot)
      .Send(Wait::SpinnerAtOnce, HeroSnapshot(hero));
}

bool requestHeartMethodLevelUp(const Data::CHero& hero, const _SoulMethod& method) {
  // Copies the level before sending, so the context holds the level from before the raise.
  const RaisedMethod context{.hero = HeroSnapshot(hero), .uid = method.uid, .level = method.level};
  return Request(2, RaiseMethod, 8).U64(method.uid).Send(Wait::SpinnerAtOnce, context);
}

bool requestHeartMethodConversion(uint64_t methodUid) {
  return Request(2, ConvertMethod, 8).U64(methodUid).Send(Wait::SpinnerAtOnce, ConvertedMethod{methodUid});
}

// --- Reincarnation

bool requestReincarnationReset() { return Request(2, ResetStages).Send(Wait::SpinnerAtOnce); }
bool requestReincarnationProperty(uint8_t slot) {
  return Request(2, DrawProperty, 1).U8(slot).Send(Wait::SpinnerAtOnce);
}
bool requestReincarnation() { return Request(2, Reincarnate).Send(Wait::SpinnerAtOnce); }

}  // namespace Halvorn::GameNet
