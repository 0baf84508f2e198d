#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <utility>
#include <vector>

// Reports statistics about the players to a third-party SDK:
//
//   analytics::event("名门挑战", {{"name", player.name}, {"bossId", "7"}});
//
// Main thread only.
namespace Halvorn::analytics {

// Further information about an event, as pairs of a name and a value.
using Details = std::vector<std::pair<std::string, std::string>>;

// The player's account. Each report contains only some of the fields, and the others are empty.
struct Account {
  // Address and port of the game server, and the account's name or the role's id: "server:port-account".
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

// Starts the SDK. Must be called before all other reports.
void start(const std::string& applicationId, const std::string& channel);

// Reports who plays, after a login and after a new level.
void account(const Account& account);

// Reports anything for which there is no other function.
void event(const std::string& name, const Details& details = {});

// Reports that a mission begins or ends. `name` is the name of the mission. For the battle against a chapter's boss, it
// is the number of the chapter.
void mission(const std::string& name, Mission change);

// Reports that the player spends ingots. `price` is the price of all `count` pieces together.
void purchase(const std::string& what, int32_t count, double price);
// Reports that the player gets ingots without paying for them.
void reward(const std::string& reason, double ingots);
// Reports that the player uses up items. `item` is their id.
void itemUse(const std::string& item, int32_t count);

// Reports that the player begins a recharge.
void chargeRequest(const Charge& charge);
// Reports that the player has received the ingots of a recharge.
void chargeSuccess(const std::string& orderId);

// --- The SDK ---

// Interface to the SDK, which isn't part of this repository. Each function above passes its arguments to the function
// with the same name.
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

// Sets the SDK. By default, or after null, the reports are written to the game's log instead.
void setSdk(std::shared_ptr<Sdk> sdk);

}  // namespace Halvorn::analytics
