#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <variant>
#include <vector>

// The SDK for chat and voice, which belongs to a closed library and has servers of its own. Main thread.
namespace Halvorn::voice {

// A tag may come several times.
struct Parameter {
  uint32_t tag;
  std::variant<uint8_t, std::string> value;
};

class Sdk {
 public:
  virtual ~Sdk() = default;
  virtual void start(const std::string& applicationId, const std::string& folder) = 0;
  virtual void send(uint32_t type, uint32_t command, const std::vector<Parameter>& parameters) = 0;
};
// Until one is set, the game's log takes its place.
void setSdk(std::shared_ptr<Sdk> sdk);

void start(const std::string& applicationId, const std::string& folder);  // the folder is for recordings

}  // namespace Halvorn::voice

namespace Halvorn::Data {

// The channels of the chat: that of the player's server, and that of the guild; "" without one.
extern std::string g_SWildCard, g_UWildCard;

}  // namespace Halvorn::Data

namespace Halvorn::GameNet {

void sendDeviceInfo();
// Brings the player into the channels: after the login, and whenever the guild changes.
void thirdLoginWithTT();

}  // namespace Halvorn::GameNet
