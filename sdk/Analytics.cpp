/*
 * Passes analytics reports to one Sdk object that the whole program shares. The free functions at
 * the end forward their arguments to it unchanged, and setSdk exchanges it. Until then a logger
 * takes the reports: its methods turn their arguments into named details, and its reportEvent
 * joins these into one log line.
 */
#include "sdk/Analytics.h"

#include "Classes/Core/Logger.h"

namespace Halvorn::analytics {
namespace {

// Writes the reports to the log instead of sending them. Leaves out the ids of accounts, which contain their names: if
// the server has created an account for a new player, its name is also its password.
class LoggedSdk : public Sdk {
  void start(const std::string& applicationId, const std::string& channel) override {
    reportEvent("start", {{"application", applicationId}, {"channel", channel}});
  }
  void reportAccount(const Account& account) override {
    reportEvent("account", {{"server", account.server}, {"level", std::to_string(account.level)}});
  }
  // The other methods end here, so the filter covers them too. It compares whole keys: an
  // account's id under a different key would be logged. For example, reportChargeSuccess("A1")
  // logs "analytics: chargeSuccess order=A1".
  void reportEvent(const std::string& name, const Details& details) override {
    std::string line;
    for (const auto& [key, value] : details) {
      if (key != "accountId") line += " " + key + "=" + value;
    }
    Logger::LogInfo("analytics: %s%s", name.c_str(), line.c_str());
  }
  void reportMission(const std::string& name, Mission step) override {
    // The value of Mission is the index, so the order must match the enumeration, and a further
    // step needs a name here.
    constexpr const char* kSteps[] = {"begun", "completed", "failed"};
    reportEvent("mission", {{"name", name}, {"change", kSteps[static_cast<int>(step)]}});
  }
  void reportPurchase(const std::string& goods, int32_t count, double price) override {
    reportEvent("purchase", {{"what", goods}, {"count", std::to_string(count)}, {"price", std::to_string(price)}});
  }
  void reportReward(const std::string& reason, double ingots) override {
    reportEvent("reward", {{"reason", reason}, {"ingots", std::to_string(ingots)}});
  }
  void reportItemUse(const std::string& item, int32_t count) override {
    reportEvent("itemUse", {{"item", item}, {"count", std::to_string(count)}});
  }
  void reportChargeRequest(const Charge& charge) override {
    reportEvent("chargeRequest", {{"order", charge.orderId}, {"product", charge.productId}});
  }
  void reportChargeSuccess(const std::string& orderId) override { reportEvent("chargeSuccess", {{"order", orderId}}); }
};

// Never null, because setSdk replaces null with a logger. So the functions below call it without a
// check.
std::shared_ptr<Sdk> currentSdk = std::make_shared<LoggedSdk>();

}  // namespace

// Null brings back logging. This doesn't call start, so the caller has to do that for a new Sdk.
void setSdk(std::shared_ptr<Sdk> sdk) { currentSdk = sdk ? std::move(sdk) : std::make_shared<LoggedSdk>(); }

void start(const std::string& applicationId, const std::string& channel) { currentSdk->start(applicationId, channel); }
void reportAccount(const Account& account) { currentSdk->reportAccount(account); }
// Details arrive unfiltered: an Sdk other than the logger also gets "accountId".
void reportEvent(const std::string& name, const Details& details) { currentSdk->reportEvent(name, details); }
void reportMission(const std::string& name, Mission step) { currentSdk->reportMission(name, step); }
void reportPurchase(const std::string& goods, int32_t count, double price) {
  currentSdk->reportPurchase(goods, count, price);
}
void reportReward(const std::string& reason, double ingots) { currentSdk->reportReward(reason, ingots); }
void reportItemUse(const std::string& item, int32_t count) { currentSdk->reportItemUse(item, count); }
void reportChargeRequest(const Charge& charge) { currentSdk->reportChargeRequest(charge); }
void reportChargeSuccess(const std::string& orderId) { currentSdk->reportChargeSuccess(orderId); }

}  // namespace Halvorn::analytics
