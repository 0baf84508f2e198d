#pragma once

#include <algorithm>
#include <utility>

#include "peer/Session.h"
#include "peer/Things.h"

// What players buy for money, and what they pay and spend as far as events count it.
namespace peer {

struct Cards {
  static constexpr const char* kName = "cards";
  struct Card {
    int days = 0;         // left, with today: one less whenever its owner comes on another day
    bool taken = false;   // today's share
    int64_t lastDay = 0;  // that it held, of those on which he came; since 1970
    NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Card, days, taken, lastDay)
  };
  Card month, week;
  bool supreme = false, supremeTaken = false;
  uint8_t supremeState() const { return static_cast<uint8_t>(supreme | supremeTaken << 1); }
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Cards, month, week, supreme, supremeTaken)
};
void sendCards(Session& session);  // and what else recharging leads to

// While this event of the announcement board runs, each offer pays three times, once.
bool isTripleRunning(const World& world);
void sendTriple(Session& session);

struct Ledger {
  static constexpr const char* kName = "ledger";
  uint32_t rechargedToday = 0;                  // in ingots
  uint32_t recharged = 0, largestRecharge = 0;  // in money
  uint32_t ingotsSpent = 0, silverSpent = 0;
  uint32_t tripled = 0;                             // bit n: offer n + 1 has paid three times
  uint32_t rechargedBefore = 0, largestBefore = 0;  // in former weeks
  bool growGiftTaken = false;                       // for those who recharge a second time
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Ledger, rechargedToday, recharged, largestRecharge, ingotsSpent,
                                              silverSpent, tripled, rechargedBefore, largestBefore, growGiftTaken)

  enum GrowGift : uint8_t { Locked, Claimable, Taken };
  GrowGift growGift() const {
    const bool isSecond = rechargedBefore + recharged > std::max(largestBefore, largestRecharge);
    return growGiftTaken ? Taken : isSecond ? Claimable : Locked;
  }

  // The events begin to count anew.
  void beginWeek() {
    rechargedBefore += std::exchange(recharged, 0);
    largestBefore = std::max(largestBefore, std::exchange(largestRecharge, 0));
    ingotsSpent = silverSpent = tripled = 0;
  }

  void recharge(uint32_t ingots, uint32_t price) {
    rechargedToday += ingots;
    recharged += price;
    largestRecharge = std::max(largestRecharge, price);
  }
  void spend(const Thing& price) {
    if (price.kind == Thing::Ingots) ingotsSpent += price.count;
    if (price.kind == Thing::Silver) silverSpent += price.count;
  }
};

}  // namespace peer
