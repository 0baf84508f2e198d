#pragma once

#include <algorithm>
#include <utility>

#include "peer/Session.h"
#include "peer/Things.h"

// Recharges: purchases of ingots or cards for real money. This header has the player's cards, and the payments and
// expenses for which he gets rewards from board events (see areas/BoardEvents.cpp).
namespace peer {

// --- Cards ---

// The player's cards. Each card gives him a number of ingots every day.
struct Cards {
  static constexpr const char* kName = "cards";

  // A card for a limited number of days. Days on which the player doesn't log in don't count.
  struct Card {
    int days = 0;        // remaining days, including today
    bool taken = false;  // today's ingots are claimed

    // Last day on which the player had the card and logged in, in days since 1970.
    int64_t lastDay = 0;
    NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Card, days, taken, lastDay)
  };
  Card month;
  Card week;

  // The supreme card has no time limit.
  bool supreme = false;
  bool supremeTaken = false;  // today's ingots are claimed

  // Returns the state of the supreme card as messages contain it: bit 0 if the player owns it, and bit 1 if today's
  // ingots are claimed.
  uint8_t supremeState() const { return static_cast<uint8_t>(supreme | supremeTaken << 1); }

  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Cards, month, week, supreme, supremeTaken)
};
// Sends the states of all cards and of the growth gift.
void sendCards(Session& session);

// --- Payments and expenses ---

// The sums that the player has paid and spent. Some board events and the growth gift depend on them.
struct Ledger {
  static constexpr const char* kName = "ledger";

  uint32_t rechargedToday = 0;  // ingots

  // This week's recharges in yuan, and the largest one of them. Role::recharged has the sum of all weeks.
  uint32_t recharged = 0;
  uint32_t largestRecharge = 0;
  // Ingots and silver that the player has spent this week.
  uint32_t ingotsSpent = 0;
  uint32_t silverSpent = 0;

  // Mask of the offers that have brought the player three times their ingots this week: bit n stands for offer n + 1.
  // See isTripleRechargeRunning().
  uint32_t tripled = 0;

  // The sum of all recharges before this week, and the largest of them, in yuan.
  uint32_t rechargedBefore = 0;
  uint32_t largestBefore = 0;

  // Whether the player has claimed the *growth gift*. It is for players who have recharged at least twice.
  bool growGiftTaken = false;

  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Ledger, rechargedToday, recharged, largestRecharge, ingotsSpent,
                                              silverSpent, tripled, rechargedBefore, largestBefore, growGiftTaken)

  // State of the growth gift, as messages contain it.
  enum GrowthGift : uint8_t { Locked, Claimable, Taken };
  GrowthGift growthGiftState() const {
    if (growGiftTaken) return Taken;

    // After a single recharge, the sum of all recharges is equal to the largest one. After several, it is higher.
    const uint32_t sum = rechargedBefore + recharged;
    const uint32_t largest = std::max(largestBefore, largestRecharge);
    const bool hasRechargedTwice = sum > largest;
    return hasRechargedTwice ? Claimable : Locked;
  }

  // Begins a new week, for which the board events count all payments and expenses anew.
  void beginWeek() {
    rechargedBefore += std::exchange(recharged, 0);
    largestBefore = std::max(largestBefore, std::exchange(largestRecharge, 0));
    ingotsSpent = 0;
    silverSpent = 0;
    tripled = 0;
  }

  // Counts a recharge. The price is in yuan.
  void recharge(uint32_t ingots, uint32_t price) {
    rechargedToday += ingots;
    recharged += price;
    largestRecharge = std::max(largestRecharge, price);
  }
  // Counts a price that the player has paid in ingots or silver. Ignores other things.
  void spend(const Thing& price) {
    if (price.kind == Thing::Ingots) ingotsSpent += price.count;
    if (price.kind == Thing::Silver) silverSpent += price.count;
  }
};

// --- The event with triple recharges ---

// Returns whether the board event "triple recharge" runs now. During this event, the first purchase of each offer
// brings three times its ingots. Defined in areas/BoardEvents.cpp.
bool isTripleRechargeRunning(const World& world);
// Sends whether the event "triple recharge" runs now, and which offers have already brought the player three times
// their ingots.
void sendTripleRecharge(Session& session);

}  // namespace peer
