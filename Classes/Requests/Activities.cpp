#include "Classes/Requests/Activities.h"

#include "Classes/NetWork/Request.h"

namespace Halvorn::GameNet {

bool Send_NET_GS_OPER_Award(Race race, int32_t goal) {
  return Request(15, 2, 8).I32(race).I32(goal).Send(Wait::SpinnerAfterSecond);
}

// The activity centre asks as it opens. Its other tabs can be used meanwhile.
bool requestInviteLevels() { return Request(17, 1).Send(); }
bool requestInvited() { return Request(17, 0).Send(); }
bool sendInviterCode(uint32_t code) { return Request(17, 2, 4).U32(code).Send(Wait::SpinnerAfterSecond); }
bool claimInviteAward(int32_t award) { return Request(17, 4, 4).I32(award).Send(Wait::SpinnerAfterSecond); }

bool requestRedPacketRanking(uint32_t packet, bool isOpen) { return Request(18, isOpen ? 5 : 4, 4).U32(packet).Send(); }
bool grabRedPacket(uint32_t packet, uint32_t tier) {
  return Request(18, 2, 8).U32(packet).U32(tier).Send(Wait::SpinnerAfterSecond);
}

bool requestMealStatus() { return Request(2, 33).Send(); }
bool eatMeal() { return Request(2, 32).Send(Wait::SpinnerAfterSecond); }

}  // namespace Halvorn::GameNet
