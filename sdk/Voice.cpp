#include "sdk/Voice.h"

#include <algorithm>
#include <nlohmann/json.hpp>

#include "Classes/Core/Format.h"
#include "Classes/Core/Logger.h"
#include "Classes/GameLogic/Net/Login.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/United.h"
#include "engine/MainQueue.h"
#include "sdk/Chat.h"

namespace Halvorn {
namespace voice {
namespace {

std::string describe(const Parameters& parameters);

struct Words {
  std::string operator()(const std::string& text) const { return text; }
  std::string operator()(const Parameters& object) const { return "{" + describe(object) + " }"; }
  std::string operator()(auto value) const { return std::to_string(value); }
};

std::string describe(const Parameters& parameters) {
  std::string line;
  for (const auto& [tag, value] : parameters)
    line += " " + std::to_string(tag) + "=" + std::visit(Words(), value);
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

void setSdk(std::shared_ptr<Sdk> sdk) { current = std::move(sdk); }
void start(const std::string& applicationId, const std::string& folder) { current->start(applicationId, folder); }
void send(uint32_t type, uint32_t command, const Parameters& parameters) { current->send(type, command, parameters); }

void report(uint32_t type, uint32_t command, Parameters parameters) {
  engine::runOnMain([=, parameters = std::move(parameters)] {
    if (hear) hear(type, command, parameters);
  });
}
void onReport(std::function<void(uint32_t, uint32_t, const Parameters&)> heard) { hear = std::move(heard); }

}  // namespace voice

std::string Data::g_SWildCard, Data::g_UWildCard;

namespace GameNet {
namespace {

// Types and commands are the SDK's.
constexpr uint32_t kAccount = 1;
constexpr uint32_t kLogin = 69634, kLogout = 69636, kDeviceInfo = 69650;

}  // namespace

void sendDeviceInfo() { voice::send(kAccount, kDeviceInfo); }

void logout() { voice::send(kAccount, kLogout); }

void thirdLoginWithTT() {
  const _SGameServerInfo* server = selectedServer();
  if (!server) return;
  Data::g_SWildCard = formatText("%s_%d", server->host, server->port);
  const uint32_t guild = Data::g_united.id;
  Data::g_UWildCard = guild > 0 ? formatText("%s_%d", Data::g_SWildCard, guild) : "";

  const nlohmann::ordered_json player = {{"uid", std::to_string(Data::g_player.roleId)},
                                         {"nickname", Data::g_player.name}};
  voice::Parameters parameters = {{1, player.dump(-1, ' ', false, nlohmann::json::error_handler_t::replace)},
                                  {2, std::to_string(server->number)},
                                  {3, Data::g_SWildCard}};
  if (guild > 0) parameters.push_back({3, Data::g_UWildCard});
  parameters.push_back({4, uint8_t{1}});
  voice::send(kAccount, kLogin, parameters);
  enterChats();
}

}  // namespace GameNet
}  // namespace Halvorn
