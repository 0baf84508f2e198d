#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <utility>
#include <vector>

// Reports statistics about the players to a third-party SDK. The names of the events are Chinese. This call reports
// that the player challenges a noble house:
//
//   analytics::event("名门挑战", {{"name", player.name}, {"bossId", "7"}});
//
// Main thread only.
namespace Halvorn::analytics {

// Further information about an event, as pairs of a name and a value.
using Details = std::vector<std::pair<std::string, std::string>>;

// The player's account. Each report contains only some of these fields.
struct Account {
  // Address and port of the game server, and name of the account: "ADDRESS:PORT-ACCOUNT". After a new level, the id of
  // the role replaces the name of the account.
  std::string id;
  std::string name;    // name of the role
  std::string server;  // name of the game server
  int level = 0;
  enum Gender { Unknown, Male, Female } gender = Unknown;
};

enum class Mission { Begun, Completed, Failed };

// A recharge: a purchase of ingots for real money.
struct Charge {
  std::string orderId;
  std::string productId;
  double price = 0;
  std::string currency;
  double ingots = 0;
  std::string channel;  // distribution channel of the app
};

// --- Reports ---

// Starts the SDK. Call this before all other functions.
void start(const std::string& applicationId, const std::string& channel);

// Reports who is playing, and at which level. Called after each login and each new level.
void account(const Account& account);

// Reports an event for which there is no other function.
void event(const std::string& name, const Details& details = {});

// Reports that a mission begins or ends. `name` is the mission's name. If the player attacks the boss of a chapter, it
// is the chapter's number.
void mission(const std::string& name, Mission change);

// Reports that the player spends ingots. `price` is the total price of all `count` pieces.
void purchase(const std::string& what, int32_t count, double price);
// Reports that the player gets ingots without paying for them.
void reward(const std::string& reason, double ingots);
// Reports that the player uses up items. `item` is the id of their kind.
void itemUse(const std::string& item, int32_t count);

// Reports that the player begins a recharge.
void chargeRequest(const Charge& charge);
// Reports that the player has received the ingots of a recharge.
void chargeSuccess(const std::string& orderId);

// --- The SDK ---

// Interface to the SDK, which isn't part of this repository. The functions above pass their arguments to the functions
// with the same names.
class Sdk {
 public:
  virtual ~Sdk() = default;
  virtual void start(const std::string& applicationId, const std::string& channel) = 0;
  virtual void account(const Account& account) = 0;
  virtual void event(const std::string& name, const Details& details) = 0;
  virtual void mission(const std::string& name, Mission change) = 0;
  virtual void purchase(const std::string& what, int32_t count, double price) = 0;
  virtual void reward(const std::string& reason, double ingots) = 0;
  virtual void itemUse(const std::string& item, int32_t count) = 0;
  virtual void chargeRequest(const Charge& charge) = 0;
  virtual void chargeSuccess(const std::string& orderId) = 0;
};

// Sets the SDK. Without one (null, the default), the reports are written to the game's log.
void setSdk(std::shared_ptr<Sdk> sdk);

}  // namespace Halvorn::analytics
