#pragma once

#include <algorithm>

#include "peer/Session.h"
#include "peer/Things.h"

// What players buy for money, and what they pay and spend as far as events count it.
namespace peer {

struct Cards {
  static constexpr const char* kName = "cards";
  struct Card {
    int days = 0;        // left, with today
    bool taken = false;  // today's share
    NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Card, days, taken)
  };
  Card month, week;
  bool supreme = false, supremeTaken = false;
  uint8_t supremeState() const { return static_cast<uint8_t>(supreme | supremeTaken << 1); }
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Cards, month, week, supreme, supremeTaken)
};
void sendCards(Session& session);  // and what else recharging leads to

struct Ledger {
  static constexpr const char* kName = "ledger";
  uint32_t rechargedToday = 0;                  // in ingots
  uint32_t recharged = 0, largestRecharge = 0;  // in money
  uint32_t ingotsSpent = 0, silverSpent = 0;
  bool growGiftTaken = false;  // for those who recharge a second time
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Ledger, rechargedToday, recharged, largestRecharge, ingotsSpent,
                                              silverSpent, growGiftTaken)

  enum GrowGift : uint8_t { Locked, Claimable, Taken };
  GrowGift growGift() const { return growGiftTaken ? Taken : recharged > largestRecharge ? Claimable : Locked; }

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
