#pragma once

#include <vector>

#include "peer/Session.h"
#include "peer/Things.h"

namespace peer {

// A purchase, a claim, an exchange. First say all that it needs, takes and gives; then `done` checks it, and either
// does it all, or refuses and changes nothing:
//
//   Deal deal(session);
//   deal.needs(role.vip >= 3, Refusal::VipTooLow).takes(ingots(20)).gives(item(500, 3));
//   if (!deal.done()) return;
//   deal.report();
//   session.send(12, 1, ...);
class Deal {
 public:
  explicit Deal(Session& session) : session_(session) {}

  Deal& needs(bool condition, Refusal otherwise);
  Deal& takes(const Thing& price);  // items or money
  Deal& takes(uint64_t uid);        // a hero outside the lineup, a skill or a piece of equipment
  Deal& gives(const Thing& thing);
  Deal& gives(const std::vector<Thing>& things);
  Deal& withoutStats();  // the reply has no room for those of equipment: they follow by themselves

  bool done();
  // Tells the client what is gone (2/13), what has come (2/16), and then what money is left (2/15). Whether this goes
  // before or after the reply is the area's business; so is leaving out what the reply itself brings.
  void report() const;
  void reportLosses() const;
  void reportGains() const;
  void reportMoney() const;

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
