#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <variant>
#include <vector>

// A third-party SDK for the chat and for voice recordings, which has its own servers. The game sends *commands* to the
// SDK, and the SDK sends *reports* to the game. Classes/Base/Chat.cpp and Recorder.cpp list their types and numbers.
//
// Main thread only, except for report().
namespace Halvorn::voice {

// --- Parameters of commands and reports ---

// A value with a tag, which is a number that says what the value means. The value can also be a list of parameters.
// Several parameters in a list can have the same tag.
struct Parameter;
using Parameters = std::vector<Parameter>;
struct Parameter {
  uint32_t tag;
  std::variant<uint8_t, uint32_t, std::string, Parameters> value;
};

// These functions return the value of the first parameter with this tag. They return 0 or "" if there is none, or if it
// has another type.
uint32_t number(const Parameters& parameters, uint32_t tag);
std::string text(const Parameters& parameters, uint32_t tag);

// --- Commands ---

// Starts the SDK. `folder` is for recordings.
void start(const std::string& applicationId, const std::string& folder);
void send(uint32_t type, uint32_t command, const Parameters& parameters = {});

// --- Reports ---

// Sets the handler of all reports. It is called on the main thread.
void onReport(std::function<void(uint32_t type, uint32_t command, const Parameters& parameters)> handler);
// Passes a report to the handler. The SDK calls this function, on any thread.
void report(uint32_t type, uint32_t command, Parameters parameters);

// --- The SDK ---

// Interface to the SDK, which isn't part of this repository. start() and send() above pass their arguments to it.
class Sdk {
 public:
  virtual ~Sdk() = default;
  virtual void start(const std::string& applicationId, const std::string& folder) = 0;
  virtual void send(uint32_t type, uint32_t command, const Parameters& parameters) = 0;
};

// Sets the SDK. By default, or after null, the commands are written to the game's log instead.
void setSdk(std::shared_ptr<Sdk> sdk);

}  // namespace Halvorn::voice
