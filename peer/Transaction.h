#pragma once

#include <optional>
#include <vector>

#include "peer/Session.h"
#include "peer/Things.h"

namespace peer {

// An exchange between the player and the game, such as a purchase or the claim of a reward. First add all conditions,
// costs and rewards. Then commit() checks them, and either carries out the whole exchange, or refuses the request and
// changes nothing:
//
//   Transaction transaction(session);
//   transaction.require(role.vip >= 3, Refusal::VipTooLow).addCost(ingots(20)).addReward(item(500, 3));
//   if (!transaction.commit()) return;
//   transaction.sendChanges();
//   session.send(12, 1, ...);
class Transaction {
 public:
  explicit Transaction(Session& session) : session_(session) {}

  // --- Before commit() ---

  // Adds a condition. If it is false, commit() refuses the request with `refusal`. If several conditions are false, the
  // refusal of the first one counts.
  Transaction& require(bool condition, Refusal refusal);
  // Adds items or a currency to the costs.
  Transaction& addCost(const Thing& price);
  // Adds a hero outside the lineup, a skill or a piece of equipment to the costs.
  Transaction& addCost(uint64_t uid);
  Transaction& addReward(const Thing& thing);
  Transaction& addReward(const std::vector<Thing>& things);
  // Makes the session send new equipment in a message of its own after the reply. Call this if the reply has no room
  // for the stats of equipment.
  Transaction& sendStatsLater();

  // Carries out the exchange and returns true, or refuses the request and returns false.
  bool commit();

  // --- After commit() ---
  //
  // These functions send the changes to the client, before or after the reply. If the reply itself contains some of the
  // changes, don't call the function for them.

  void sendLostThings() const;
  void sendGainedThings() const;
  void sendBalances() const;  // only if they have changed
  // Calls the three functions above.
  void sendChanges() const;

  const std::vector<Gain>& gains() const { return gains_; }

 private:
  // An object that the player has lost, or a pile from which he has lost items.
  struct Loss {
    uint8_t kind;
    uint64_t uid;
    uint16_t remaining;  // items left in the pile, or 65535 if there are more
  };

  void checkCosts();
  void checkRoomInBag();
  bool canPay(const Thing& price) const;
  bool canGiveAway(uint64_t uid) const;
  void pay(const Thing& price);
  void giveAway(uint64_t uid);
  void giveRewards();

  Session& session_;
  std::optional<Refusal> refusal_;     // reason of the first failed condition
  std::vector<Thing> prices_;          // items and currencies, one entry for each
  std::vector<uint64_t> paidObjects_;  // uids of heroes, skills and equipment
  std::vector<Thing> rewards_;
  bool hasStatsInReply_ = true;
  std::vector<Loss> losses_;
  std::vector<Gain> gains_;
};

}  // namespace peer
