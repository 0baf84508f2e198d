#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <variant>
#include <vector>

// Connects the game with a third-party SDK for chat and voice recordings. The SDK has its own servers.
//
// The game sends *commands* to the SDK, and the SDK sends *reports* to the game. Both consist of two numbers, called
// `type` and `command`, and of parameters. Classes/Base/Chat.cpp and Recorder.cpp list the numbers and their meaning.
//
// Main thread only, except for report().
namespace Halvorn::voice {

// --- Parameters of commands and reports ---

// A value with a tag, which is a number that says what the value means. A value can be a list of further parameters. A
// list can contain several parameters with the same tag.
struct Parameter;
using Parameters = std::vector<Parameter>;
struct Parameter {
  uint32_t tag;
  std::variant<uint8_t, uint32_t, std::string, Parameters> value;
};

// These functions return the value of the first parameter with this tag. If there is none, or if its value has another
// type, they return 0 or "".
uint32_t number(const Parameters& parameters, uint32_t tag);
std::string text(const Parameters& parameters, uint32_t tag);

// --- Commands ---

// Starts the SDK, which stores its recordings in `folder`.
void start(const std::string& applicationId, const std::string& folder);
// Sends a command.
void send(uint32_t type, uint32_t command, const Parameters& parameters = {});

// --- Reports ---

// Sets the handler of all reports. It is called on the main thread.
void setReportHandler(std::function<void(uint32_t type, uint32_t command, const Parameters& parameters)> handler);
// Passes a report to the handler. The SDK calls this function, from any thread.
void report(uint32_t type, uint32_t command, Parameters parameters);

// --- The SDK ---

// Interface to the SDK, which isn't part of this repository. start() and send() above pass their arguments to it.
class Sdk {
 public:
  virtual ~Sdk() = default;
  virtual void start(const std::string& applicationId, const std::string& folder) = 0;
  virtual void send(uint32_t type, uint32_t command, const Parameters& parameters) = 0;
};

// Sets the SDK. Without one (null, the default), the commands are written to the game's log.
void setSdk(std::shared_ptr<Sdk> sdk);

}  // namespace Halvorn::voice
