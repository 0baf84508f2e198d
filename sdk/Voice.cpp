/*
 * Connects the game with the voice SDK and reads the parameters of its reports. Commands go
 * straight to currentSdk through start and send. Reports take the other way: report queues them
 * for the main thread, where the handler receives them and can read their values with number and
 * text. Until setSdk provides an SDK, commands are only logged.
 */
#include "sdk/Voice.h"

#include <algorithm>
#include <utility>

#include "Classes/Core/Logger.h"
#include "engine/MainQueue.h"

namespace Halvorn::voice {
namespace {

// --- Logging ---

std::string formatParameters(const Parameters& parameters);

// Formats the value of a parameter. std::visit chooses the function for the type of the value.
struct ValueFormatter {
  std::string operator()(const std::string& text) const { return text; }
  std::string operator()(const Parameters& list) const { return "{" + formatParameters(list) + " }"; }
  // Takes the numeric types. std::to_string also writes a uint8_t as a number, not as a character.
  std::string operator()(auto number) const { return std::to_string(number); }
};

// Calls itself through ValueFormatter for nested lists: tag 1 with 5 and tag 2 with a list holding
// "hi" give " 1=5 2={ 1=hi }".
std::string formatParameters(const Parameters& parameters) {
  std::string line;
  for (const auto& [tag, value] : parameters) {
    line += " " + std::to_string(tag) + "=" + std::visit(ValueFormatter(), value);
  }
  return line;
}

// Writes the commands to the log instead of sending them.
class LoggedSdk : public Sdk {
  void start(const std::string& applicationId, const std::string& folder) override {
    Logger::LogInfo("voice: start %s %s", applicationId.c_str(), folder.c_str());
  }
  void send(uint32_t type, uint32_t command, const Parameters& parameters) override {
    Logger::LogInfo("voice: %u/%u%s", type, command, formatParameters(parameters).c_str());
  }
};

// --- State ---

std::shared_ptr<Sdk> currentSdk = std::make_shared<LoggedSdk>();
std::function<void(uint32_t, uint32_t, const Parameters&)> reportHandler;

// Returns the first parameter with the tag, or null. The pointer leads into the list and is valid
// only as long as the list is.
const Parameter* find(const Parameters& parameters, uint32_t tag) {
  const auto parameter = std::ranges::find(parameters, tag, &Parameter::tag);
  return parameter == parameters.end() ? nullptr : &*parameter;
}

}  // namespace

// Accepts both sizes of integers. A missing tag, a value of another type and a real 0 all give 0.
uint32_t number(const Parameters& parameters, uint32_t tag) {
  const Parameter* parameter = find(parameters, tag);
  if (!parameter) return 0;
  if (const auto* byte = std::get_if<uint8_t>(&parameter->value)) return *byte;
  if (const auto* integer = std::get_if<uint32_t>(&parameter->value)) return *integer;
  return 0;
}

std::string text(const Parameters& parameters, uint32_t tag) {
  const Parameter* parameter = find(parameters, tag);
  if (!parameter) return "";
  const auto* text = std::get_if<std::string>(&parameter->value);
  return text ? *text : "";
}

void start(const std::string& applicationId, const std::string& folder) { currentSdk->start(applicationId, folder); }

void send(uint32_t type, uint32_t command, const Parameters& parameters) {
  currentSdk->send(type, command, parameters);
}

void setReportHandler(std::function<void(uint32_t, uint32_t, const Parameters&)> handler) {
  reportHandler = std::move(handler);
}

void report(uint32_t type, uint32_t command, Parameters parameters) {
  // The task owns the parameters, because it can run after report has returned. The handler is
  // looked up only then, so a report is dropped if none is set at that time.
  engine::runOnMain([=, parameters = std::move(parameters)] {
    if (reportHandler) reportHandler(type, command, parameters);
  });
}

// Null brings back the logging SDK, so currentSdk is never null and start and send needn't check
// it.
void setSdk(std::shared_ptr<Sdk> sdk) { currentSdk = sdk ? std::move(sdk) : std::make_shared<LoggedSdk>(); }

}  // namespace Halvorn::voice
