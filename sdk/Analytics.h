#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <utility>
#include <vector>

// The statistics of how the game is played:
//
//   analytics::event("名门挑战", {{"name", player.name}, {"bossId", "7"}});
//
// Main thread.
namespace Halvorn::analytics {

using Details = std::vector<std::pair<std::string, std::string>>;

struct Account {
  std::string id;  // "server address:port-account"
  std::string name, server;
  int level = 0;
  enum Gender { Unknown, Male, Female } gender = Unknown;
};

enum class Mission { Begun, Completed, Failed };

// A recharge on its way to the payment SDK.
struct Charge {
  std::string orderId, productId;
  double price = 0;
  std::string currency;
  double ingots = 0;
  std::string channel;
};

// What is told to the SDK, which belongs to a closed library.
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
// Without one (null), the game's log takes its place.
void setSdk(std::shared_ptr<Sdk> sdk);

void start(const std::string& applicationId, const std::string& channel);
void account(const Account& account);
void event(const std::string& name, const Details& details = {});
void mission(const std::string& name, Mission change);
void purchase(const std::string& what, int32_t count, double price);
void reward(const std::string& reason, double ingots);  // that were given, not bought
void itemUse(const std::string& item, int32_t count);
void chargeRequest(const Charge& charge);
void chargeSuccess(const std::string& orderId);  // a recharge has arrived

}  // namespace Halvorn::analytics
