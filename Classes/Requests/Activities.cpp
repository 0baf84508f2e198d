#include "Classes/Requests/Activities.h"

#include "Classes/NetWork/Request.h"

namespace Halvorn::GameNet {

namespace {

enum RaceRequest : uint8_t { ClaimRaceReward = 2 };
enum InvitationRequest : uint8_t { ListInvited = 0, InviteLevels = 1, EnterCode = 2, ClaimInviteReward = 4 };
enum RedPacketRequest : uint8_t { Grab = 2, RankingBeforeOpening = 4, RankingOfShares = 5 };
enum MealRequest : uint8_t { Eat = 32, MealStatus = 33 };

}  // namespace

// --- Races

bool Send_NET_GS_OPER_Award(Race race, int32_t goal) {
  return Request(15, ClaimRaceReward, 8).I32(race).I32(goal).Send(Wait::SpinnerAfterSecond);
}

// --- Invitations

// The activity centre sends these two requests when it opens. They don't block touches, so that the player can use the
// other tabs of the activity centre before the replies arrive.
bool requestInviteLevels() { return Request(17, InviteLevels).Send(); }
bool requestInvitedPlayers() { return Request(17, ListInvited).Send(); }

bool sendInviterCode(uint32_t code) { return Request(17, EnterCode, 4).U32(code).Send(Wait::SpinnerAfterSecond); }

bool claimInvitationReward(int32_t rewardId) {
  return Request(17, ClaimInviteReward, 4).I32(rewardId).Send(Wait::SpinnerAfterSecond);
}

// --- Red packets

bool requestRedPacketRanking(uint32_t packetId, bool isOpen) {
  const RedPacketRequest subId = isOpen ? RankingOfShares : RankingBeforeOpening;
  return Request(18, subId, 4).U32(packetId).Send();
}

bool grabRedPacket(uint32_t packetId, uint32_t tierId) {
  return Request(18, Grab, 8).U32(packetId).U32(tierId).Send(Wait::SpinnerAfterSecond);
}

// --- The free meal

bool requestMealStatus() { return Request(2, MealStatus).Send(); }
bool eatMeal() { return Request(2, Eat).Send(Wait::SpinnerAfterSecond); }

}  // namespace Halvorn::GameNet
