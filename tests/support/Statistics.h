/*
 * Records what is reported to the analytics as lines of text that a test can compare. The
 * constructor installs a nested Sdk, which appends to the object's own lines through a reference,
 * so the destructor takes it out again before the lines go away. Events, purchases and item uses
 * leave a line, while the other reports, such as missions and rewards, are dropped.
 */
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "sdk/Analytics.h"

// What the game tells the statistics, a line each, as long as this is there.
class Statistics {
 public:
  Statistics() { Halvorn::analytics::setSdk(std::make_shared<Sdk>(lines)); }
  ~Statistics() { Halvorn::analytics::setSdk(nullptr); }

  std::vector<std::string> lines;  // "event key=value", "what count x price", "item used 3"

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
    void reportPurchase(const std::string& what, int32_t count, double price) override {
      // The cast cuts off the decimals: 2 "gems" for 6.99 become "gems 2 x 6".
      lines_.push_back(what + ' ' + std::to_string(count) + " x " + std::to_string(static_cast<int>(price)));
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
