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
    MainTask = 2,      // for a task of the main line other than a clearance task
    MonthCard = 5,     // today's ingots from the month card
    WeekCard = 6,      // today's ingots from the week card
    NewServer = 7,     // for one of the first days of a new server
    Clearance = 11,    // for reaching a chapter of the story
    DailyVip = 12,     // today's gift for VIP players
    SupremeCard = 14,  // today's ingots from the supreme card, which never ends
  };
  Kind kind;
  int32_t parameter = 0;  // id of the main task, or remaining days of the month or week card
};

// What the list shows of an entry, and what a tap on it does.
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
