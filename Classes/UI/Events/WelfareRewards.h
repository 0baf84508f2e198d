#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

// The rewards in the list of the welfare centre (CRewardMainLayer): which ones the player is offered, what they
// contain, and how he claims them.
namespace Halvorn {

// An entry of the list: a reward that the player is offered.
struct SNewReward {
  enum Kind : int16_t {
    MainTask = 2,      // reward for a task of the main line
    MonthCard = 5,     // today's ingots from the month card
    WeekCard = 6,      // today's ingots from the week card
    NewServer = 7,     // gift for one of the server's first days
    Clearance = 11,    // reward for reaching the next chapter
    DailyVip = 12,     // today's gift for VIP players
    SupremeCard = 14,  // today's ingots from the supreme card, which never ends
  };
  Kind kind;
  int32_t parameter = 0;  // id of the task for MainTask, remaining days for MonthCard and WeekCard
};

// Texts and state of a reward in the list, and the function that claims it.
struct RewardDetails {
  std::string title;
  std::string content;  // names and counts of the goods
  bool isClaimable = false;
  // Whether the player has claimed today's ingots of a month card or week card. Other claimed rewards leave the list.
  bool isClaimed = false;
  std::function<void()> sendClaim;

  // Report for the analytics service after a claim: the ingots in the reward, and their source. Rewards without ingots
  // aren't reported.
  int32_t ingots = 0;
  const char* ingotSource = "";
};
RewardDetails detailsOf(const SNewReward& reward);

// Returns the rewards that the player is offered, the claimable ones first.
std::vector<SNewReward> offeredRewards();

// Claims a reward. Does nothing if it isn't claimable, or if the player waits for a reply.
void claimReward(const SNewReward& reward);

}  // namespace Halvorn
