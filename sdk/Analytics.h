#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <utility>
#include <vector>

// Reports statistics about the players to a third-party SDK. The names of the events are Chinese. This call reports
// that the player challenges a noble house:
//
//   analytics::reportEvent("名门挑战", {{"name", player.name}, {"bossId", "7"}});
//
// Main thread only.
namespace Halvorn::analytics {

// Further information about an event, as pairs of a name and a value.
using Details = std::vector<std::pair<std::string, std::string>>;

// The player's account, with his role on one game server. Each report contains only some of these fields.
struct Account {
  // "ADDRESS:PORT-ACCOUNT", with the address and the port of the game server and the name of the account. In the report
  // of a new level, the id is "ADDRESS:PORT-ROLE", with the id of the role.
  std::string id;
  std::string name;    // name of the role
  std::string server;  // name of the game server
  int level = 0;
  enum Gender { Unknown, Male, Female } gender = Unknown;
};

// Step of a mission that is reported.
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
void reportAccount(const Account& account);

// Reports an event for which there is no other function.
void reportEvent(const std::string& name, const Details& details = {});

// Reports that a mission begins or ends. `name` is the mission's name, with one exception: the beginning of a fight
// against a chapter's boss is reported with the number of the chapter.
void reportMission(const std::string& name, Mission step);

// Reports that the player spends ingots. `goods` is a Chinese description or an id, and `price` the total price of all
// `count` pieces.
void reportPurchase(const std::string& goods, int32_t count, double price);
// Reports that the player gets ingots without paying for them.
void reportReward(const std::string& reason, double ingots);
// Reports that the player uses up items. `item` is their id in the table of items.
void reportItemUse(const std::string& item, int32_t count);

// Reports that the player begins a recharge.
void reportChargeRequest(const Charge& charge);
// Reports that the player has received the ingots of a recharge.
void reportChargeSuccess(const std::string& orderId);

// --- The SDK ---

// Interface to the SDK, which isn't part of this repository. The functions above pass their arguments to the functions
// with the same names.
class Sdk {
 public:
  virtual ~Sdk() = default;
  virtual void start(const std::string& applicationId, const std::string& channel) = 0;
  virtual void reportAccount(const Account& account) = 0;
  virtual void reportEvent(const std::string& name, const Details& details) = 0;
  virtual void reportMission(const std::string& name, Mission step) = 0;
  virtual void reportPurchase(const std::string& goods, int32_t count, double price) = 0;
  virtual void reportReward(const std::string& reason, double ingots) = 0;
  virtual void reportItemUse(const std::string& item, int32_t count) = 0;
  virtual void reportChargeRequest(const Charge& charge) = 0;
  virtual void reportChargeSuccess(const std::string& orderId) = 0;
};

// Sets the SDK. Without one (null, the default), the reports are written to the game's log.
void setSdk(std::shared_ptr<Sdk> sdk);

}  // namespace Halvorn::analytics
