#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <variant>
#include <vector>

// The SDK for chat and voice, which belongs to a closed library and has servers of its own. Main thread.
namespace Halvorn::voice {

// A tag may come several times. An object has parameters of its own.
struct Parameter;
using Parameters = std::vector<Parameter>;
struct Parameter {
  uint32_t tag;
  std::variant<uint8_t, uint32_t, std::string, Parameters> value;
};
// The first one with that tag; 0 or "" without one.
uint32_t number(const Parameters& parameters, uint32_t tag);
std::string text(const Parameters& parameters, uint32_t tag);

class Sdk {
 public:
  virtual ~Sdk() = default;
  virtual void start(const std::string& applicationId, const std::string& folder) = 0;
  virtual void send(uint32_t type, uint32_t command, const Parameters& parameters) = 0;
};
// Without one (null), the game's log takes its place.
void setSdk(std::shared_ptr<Sdk> sdk);

void start(const std::string& applicationId, const std::string& folder);  // the folder is for recordings
void send(uint32_t type, uint32_t command, const Parameters& parameters = {});

// What the SDK reports. It may come from any thread.
void report(uint32_t type, uint32_t command, Parameters parameters);
// Who hears of it, on the main thread.
void onReport(std::function<void(uint32_t type, uint32_t command, const Parameters& parameters)> heard);

}  // namespace Halvorn::voice
