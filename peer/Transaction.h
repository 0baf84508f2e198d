#pragma once

#include <vector>

#include "peer/Session.h"
#include "peer/Things.h"

namespace peer {

// A purchase, a claim, an exchange. First say all that it needs, takes and gives; then `done` checks it, and either
// does it all, or refuses and changes nothing:
//
//   Transaction transaction(session);
//   transaction.require(role.vip >= 3, Refusal::VipTooLow).addCost(ingots(20)).addReward(item(500, 3));
//   if (!transaction.commit()) return;
//   transaction.sendChanges();
//   session.send(12, 1, ...);
class Transaction {
 public:
  explicit Transaction(Session& session) : session_(session) {}

  Transaction& require(bool condition, Refusal otherwise);
  Transaction& addCost(const Thing& price);  // items or money
  Transaction& addCost(uint64_t uid);        // a hero outside the lineup, a skill or a piece of equipment
  Transaction& addReward(const Thing& thing);
  Transaction& addReward(const std::vector<Thing>& things);
  Transaction& withoutStats();  // the reply has no room for those of equipment: they follow by themselves

  bool commit();
  // Tells the client what is gone (2/13), what has come (2/16), and then what money is left (2/15). Whether this goes
  // before or after the reply is the area's business; so is leaving out what the reply itself brings.
  void sendChanges() const;
  void sendLostThings() const;
  void sendGainedThings() const;
  void sendBalances() const;

  const std::vector<Gain>& gains() const { return gains_; }

 private:
  struct Loss {
    uint8_t kind;
    uint64_t uid;
    uint16_t left;
  };

  bool has(const Thing& price);
  void take(const Thing& price);
  bool canGo(uint64_t uid) const;
  void take(uint64_t uid);

  Session& session_;
  std::optional<Refusal> refusal_;
  std::vector<Thing> prices_;
  std::vector<uint64_t> objects_;
  std::vector<Thing> goods_;
  bool hasStats_ = true;
  std::vector<Loss> losses_;
  std::vector<Gain> gains_;
};

}  // namespace peer
