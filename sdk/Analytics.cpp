#include "sdk/Analytics.h"

#include "Classes/Core/Logger.h"

namespace Halvorn::analytics {
namespace {

// Writes the reports to the log instead of sending them. Leaves out the names of accounts: if the server has created an
// account for a new player, its name is also its password.
class LoggedSdk : public Sdk {
  void start(const std::string& applicationId, const std::string& channel) override {
    event("start", {{"application", applicationId}, {"channel", channel}});
  }
  void account(const Account& account) override {
    event("account", {{"server", account.server}, {"level", std::to_string(account.level)}});
  }
  void event(const std::string& name, const Details& details) override {
    std::string line;
    for (const auto& [key, value] : details) {
      if (key != "accountId") line += " " + key + "=" + value;
    }
    Logger::LogInfo("analytics: %s%s", name.c_str(), line.c_str());
  }
  void mission(const std::string& name, Mission change) override {
    constexpr const char* kNames[] = {"begun", "completed", "failed"};
    event("mission", {{"name", name}, {"change", kNames[static_cast<int>(change)]}});
  }
  void purchase(const std::string& what, int32_t count, double price) override {
    event("purchase", {{"what", what}, {"count", std::to_string(count)}, {"price", std::to_string(price)}});
  }
  void reward(const std::string& reason, double ingots) override {
    event("reward", {{"reason", reason}, {"ingots", std::to_string(ingots)}});
  }
  void itemUse(const std::string& item, int32_t count) override {
    event("itemUse", {{"item", item}, {"count", std::to_string(count)}});
  }
  void chargeRequest(const Charge& charge) override {
    event("chargeRequest", {{"order", charge.orderId}, {"product", charge.productId}});
  }
  void chargeSuccess(const std::string& orderId) override { event("chargeSuccess", {{"order", orderId}}); }
};

std::shared_ptr<Sdk> currentSdk = std::make_shared<LoggedSdk>();

}  // namespace

void setSdk(std::shared_ptr<Sdk> sdk) { currentSdk = sdk ? std::move(sdk) : std::make_shared<LoggedSdk>(); }

void start(const std::string& applicationId, const std::string& channel) { currentSdk->start(applicationId, channel); }
void account(const Account& account) { currentSdk->account(account); }
void event(const std::string& name, const Details& details) { currentSdk->event(name, details); }
void mission(const std::string& name, Mission change) { currentSdk->mission(name, change); }
void purchase(const std::string& what, int32_t count, double price) { currentSdk->purchase(what, count, price); }
void reward(const std::string& reason, double ingots) { currentSdk->reward(reason, ingots); }
void itemUse(const std::string& item, int32_t count) { currentSdk->itemUse(item, count); }
void chargeRequest(const Charge& charge) { currentSdk->chargeRequest(charge); }
void chargeSuccess(const std::string& orderId) { currentSdk->chargeSuccess(orderId); }

}  // namespace Halvorn::analytics
