#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

// The rewards in the list of the welfare centre: which ones the player is offered, what they contain, and how he claims
// them.
namespace Halvorn {

// An entry of the list.
struct SNewReward {
  enum Kind : int16_t {
    MainTask = 2,      // reward for a main task, except clearances
    MonthCard = 5,     // today's ingots from the month card
    WeekCard = 6,      // today's ingots from the week card
    NewServer = 7,     // reward for a new server's first days
    Clearance = 11,    // reward for reaching a story chapter
    DailyVip = 12,     // today's gift for VIP players
    SupremeCard = 14,  // today's ingots from the supreme card, which never ends
  };
  Kind kind;
  int32_t parameter = 0;  // id of the main task, or remaining days of the month or week card
};

// Appearance of an entry in the list, and the effect of a tap on it.
struct RewardDetails {
  std::string title;
  std::string goods;
  bool isClaimable = false;
  bool isClaimed = false;
  std::function<void()> sendClaim;

  // Ingots in the reward, and where they come from. The analytics service gets both.
  int32_t ingots = 0;
  const char* ingotSource = "";
};
RewardDetails detailsOf(const SNewReward& reward);

// Returns the rewards that the player is offered, the claimable ones first.
std::vector<SNewReward> offeredRewards();

// Claims a reward. Does nothing if it isn't claimable, or if the player waits for a reply.
void claimReward(const SNewReward& reward);

}  // namespace Halvorn
