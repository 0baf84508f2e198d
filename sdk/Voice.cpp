#include "sdk/Voice.h"

#include <algorithm>
#include <utility>

#include "Classes/Core/Logger.h"
#include "engine/MainQueue.h"

namespace Halvorn::voice {
namespace {

std::string describe(const Parameters& parameters);

struct Words {
  std::string operator()(const std::string& text) const { return text; }
  std::string operator()(const Parameters& object) const { return "{" + describe(object) + " }"; }
  std::string operator()(auto value) const { return std::to_string(value); }
};

std::string describe(const Parameters& parameters) {
  std::string line;
  for (const auto& [tag, value] : parameters) {
    line += " " + std::to_string(tag) + "=" + std::visit(Words(), value);
  }
  return line;
}

class LoggedSdk : public Sdk {
  void start(const std::string& applicationId, const std::string& folder) override {
    Logger::LogInfo("voice: start %s %s", applicationId.c_str(), folder.c_str());
  }
  void send(uint32_t type, uint32_t command, const Parameters& parameters) override {
    Logger::LogInfo("voice: %u/%u%s", type, command, describe(parameters).c_str());
  }
};

std::shared_ptr<Sdk> current = std::make_shared<LoggedSdk>();
std::function<void(uint32_t, uint32_t, const Parameters&)> hear;

const Parameter* find(const Parameters& parameters, uint32_t tag) {
  const auto found = std::ranges::find(parameters, tag, &Parameter::tag);
  return found == parameters.end() ? nullptr : &*found;
}

}  // namespace

uint32_t number(const Parameters& parameters, uint32_t tag) {
  const Parameter* parameter = find(parameters, tag);
  if (!parameter) return 0;
  const auto* byte = std::get_if<uint8_t>(&parameter->value);
  const auto* word = std::get_if<uint32_t>(&parameter->value);
  return byte ? *byte : word ? *word : 0;
}

std::string text(const Parameters& parameters, uint32_t tag) {
  const Parameter* parameter = find(parameters, tag);
  const auto* text = parameter ? std::get_if<std::string>(&parameter->value) : nullptr;
  return text ? *text : "";
}

void setSdk(std::shared_ptr<Sdk> sdk) { current = sdk ? std::move(sdk) : std::make_shared<LoggedSdk>(); }
void start(const std::string& applicationId, const std::string& folder) { current->start(applicationId, folder); }
void send(uint32_t type, uint32_t command, const Parameters& parameters) { current->send(type, command, parameters); }

void report(uint32_t type, uint32_t command, Parameters parameters) {
  engine::runOnMain([=, parameters = std::move(parameters)] {
    if (hear) hear(type, command, parameters);
  });
}
void onReport(std::function<void(uint32_t, uint32_t, const Parameters&)> heard) { hear = std::move(heard); }

}  // namespace Halvorn::voice
