#include "sdk/Voice.h"

#include <nlohmann/json.hpp>

#include "Classes/Core/Format.h"
#include "Classes/Core/Logger.h"
#include "Classes/GameLogic/Net/Login.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/United.h"

namespace Halvorn {
namespace voice {
namespace {

class LoggedSdk : public Sdk {
  void start(const std::string& applicationId, const std::string& folder) override {
    Logger::LogInfo("voice: start %s %s", applicationId.c_str(), folder.c_str());
  }
  void send(uint32_t type, uint32_t command, const std::vector<Parameter>& parameters) override {
    std::string line;
    for (const auto& [tag, value] : parameters) {
      const auto* text = std::get_if<std::string>(&value);
      line += " " + std::to_string(tag) + "=" + (text ? *text : std::to_string(std::get<uint8_t>(value)));
    }
    Logger::LogInfo("voice: %u/%u%s", type, command, line.c_str());
  }
};

std::shared_ptr<Sdk> current = std::make_shared<LoggedSdk>();

}  // namespace

void setSdk(std::shared_ptr<Sdk> sdk) { current = std::move(sdk); }
void start(const std::string& applicationId, const std::string& folder) { current->start(applicationId, folder); }

}  // namespace voice

std::string Data::g_SWildCard, Data::g_UWildCard;

namespace GameNet {
namespace {

// Types and commands are the SDK's.
constexpr uint32_t kAccount = 1;
constexpr uint32_t kLogin = 69634, kDeviceInfo = 69650;

}  // namespace

void sendDeviceInfo() { voice::current->send(kAccount, kDeviceInfo, {}); }

void thirdLoginWithTT() {
  const _SGameServerInfo* server = selectedServer();
  if (!server) return;
  Data::g_SWildCard = formatText("%s_%d", server->host, server->port);
  const uint32_t guild = Data::g_united.id;
  Data::g_UWildCard = guild > 0 ? formatText("%s_%d", Data::g_SWildCard, guild) : "";

  const nlohmann::ordered_json player = {{"uid", std::to_string(Data::g_player.roleId)},
                                         {"nickname", Data::g_player.name}};
  std::vector<voice::Parameter> parameters = {
      {1, player.dump(-1, ' ', false, nlohmann::json::error_handler_t::replace)},
      {2, std::to_string(server->number)},
      {3, Data::g_SWildCard}};
  if (guild > 0) parameters.push_back({3, Data::g_UWildCard});
  parameters.push_back({4, uint8_t{1}});
  voice::current->send(kAccount, kLogin, parameters);
}

}  // namespace GameNet
}  // namespace Halvorn
