#pragma once

#include <algorithm>
#include <utility>

#include "peer/Session.h"
#include "peer/Things.h"

// Recharges: purchases of ingots or cards for real money. The role stores the cards that the player owns, and the
// payments and expenses that board events reward.
namespace peer {

// --- Cards ---

// The player's cards. Each card gives him a number of ingots every day.
struct Cards {
  static constexpr const char* kName = "cards";

  // A card for a limited number of days. Days on which the player doesn't come don't count.
  struct Card {
    int days = 0;        // remaining days, including today
    bool taken = false;  // today's ingots are claimed

    // Last day on which the player came and had the card, in days since 1970.
    int64_t lastDay = 0;
    NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Card, days, taken, lastDay)
  };
  Card month;
  Card week;

  // The supreme card has no time limit.
  bool supreme = false;
  bool supremeTaken = false;  // today's ingots are claimed

  // Returns both flags of the supreme card as messages contain them: bit 0 owned, bit 1 claimed.
  uint8_t supremeState() const { return static_cast<uint8_t>(supreme | supremeTaken << 1); }

  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Cards, month, week, supreme, supremeTaken)
};
// Sends the states of all cards and of the growth gift.
void sendCards(Session& session);

// --- Payments and expenses ---

// The payments and expenses of the player that board events reward.
struct Ledger {
  static constexpr const char* kName = "ledger";

  uint32_t rechargedToday = 0;  // ingots

  // Numbers of this week. The recharges are in yuan.
  uint32_t recharged = 0;
  uint32_t largestRecharge = 0;
  uint32_t ingotsSpent = 0;
  uint32_t silverSpent = 0;

  // Offers that have given three times their ingots this week: bit n stands for offer n + 1. See
  // isTripleRechargeRunning().
  uint32_t tripled = 0;

  // The sum of all recharges before this week, and the largest of them, in yuan.
  uint32_t rechargedBefore = 0;
  uint32_t largestBefore = 0;

  // The growth gift is for players who have recharged at least twice.
  bool growGiftTaken = false;

  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Ledger, rechargedToday, recharged, largestRecharge, ingotsSpent,
                                              silverSpent, tripled, rechargedBefore, largestBefore, growGiftTaken)

  enum GrowGift : uint8_t { Locked, Claimable, Taken };
  GrowGift growGift() const {
    if (growGiftTaken) return Taken;

    // After a single recharge, the sum is equal to the largest one.
    const uint32_t sum = rechargedBefore + recharged;
    const uint32_t largest = std::max(largestBefore, largestRecharge);
    const bool hasRechargedTwice = sum > largest;
    return hasRechargedTwice ? Claimable : Locked;
  }

  // Begins a new week, for which the events count anew.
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
  // Counts ingots or silver that the player has spent. Ignores other things.
  void spend(const Thing& price) {
    if (price.kind == Thing::Ingots) ingotsSpent += price.count;
    if (price.kind == Thing::Silver) silverSpent += price.count;
  }
};

// --- The event with triple recharges ---

// Returns whether the board event with triple recharges runs now. During this event, each offer gives the player three
// times its ingots once.
bool isTripleRechargeRunning(const World& world);
// Sends whether this event runs, and which offers have given the player three times their ingots.
void sendTripleRecharge(Session& session);

}  // namespace peer
