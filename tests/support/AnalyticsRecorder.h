#pragma once

#include <memory>
#include <string>
#include <vector>

#include "sdk/Analytics.h"

// Records what the game reports to the analytics service while this object exists.
class AnalyticsRecorder {
 public:
  AnalyticsRecorder() { Halvorn::analytics::setSdk(std::make_shared<Sdk>(lines)); }
  ~AnalyticsRecorder() { Halvorn::analytics::setSdk(nullptr); }

  // One line for each report: "event key=value" for an event, "product 2 x 60" for the purchase of two products at a
  // price of 60, and "item used 3" for the use of three items.
  std::vector<std::string> lines;

 private:
  struct Sdk : Halvorn::analytics::Sdk {
    explicit Sdk(std::vector<std::string>& lines) : lines_(lines) {}
    void start(const std::string&, const std::string&) override {}
    void reportAccount(const Halvorn::analytics::Account&) override {}
    void reportEvent(const std::string& name, const Halvorn::analytics::Details& details) override {
      lines_.push_back(name);
      for (const auto& [key, value] : details) {
        lines_.back() += ' ' + key + '=' + value;
      }
    }
    void reportMission(const std::string&, Halvorn::analytics::Mission) override {}
    void reportPurchase(const std::string& product, int32_t count, double price) override {
      lines_.push_back(product + ' ' + std::to_string(count) + " x " + std::to_string(static_cast<int>(price)));
    }
    void reportReward(const std::string&, double) override {}
    void reportItemUse(const std::string& item, int32_t count) override {
      lines_.push_back(item + " used " + std::to_string(count));
    }
    void reportChargeRequest(const Halvorn::analytics::Charge&) override {}
    void reportChargeSuccess(const std::string&) override {}

    std::vector<std::string>& lines_;
  };
};
