#include "sdk/Analytics.h"

#include "Classes/Core/Logger.h"

namespace Halvorn::analytics {
namespace {

// Leaves out what names the account: for one that was made at once, the name is the password too.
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
    constexpr const char* names[] = {"begun", "completed", "failed"};
    event("mission", {{"name", name}, {"change", names[static_cast<int>(change)]}});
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

std::shared_ptr<Sdk> current = std::make_shared<LoggedSdk>();

}  // namespace

void setSdk(std::shared_ptr<Sdk> sdk) { current = sdk ? std::move(sdk) : std::make_shared<LoggedSdk>(); }

void start(const std::string& applicationId, const std::string& channel) { current->start(applicationId, channel); }
void account(const Account& account) { current->account(account); }
void event(const std::string& name, const Details& details) { current->event(name, details); }
void mission(const std::string& name, Mission change) { current->mission(name, change); }
void purchase(const std::string& what, int32_t count, double price) { current->purchase(what, count, price); }
void reward(const std::string& reason, double ingots) { current->reward(reason, ingots); }
void itemUse(const std::string& item, int32_t count) { current->itemUse(item, count); }
void chargeRequest(const Charge& charge) { current->chargeRequest(charge); }
void chargeSuccess(const std::string& orderId) { current->chargeSuccess(orderId); }

}  // namespace Halvorn::analytics
