#include "Classes/UI/Guild/GHCreateLayer.h"

#include <cstdlib>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Logger.h"
#include "Classes/GameLogic/United.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Guild/GuildRequests.h"

namespace Halvorn {
namespace {

using GameNet::Request, GameNet::Wait;

namespace texts {
constexpr uint32_t nameTooShort = 448, nameTooLong = 852, invalidId = 862;
}

void createGuild(const std::string& name) {
  constexpr size_t kShortestName = 4, kLongestName = 21;  // bytes; a Chinese character has three
  Logger::LogInfo("strlen(name) = %d", static_cast<int>(name.size()));
  if (name.empty()) return;
  if (name.size() < kShortestName) return showTip(texts::nameTooShort);
  if (name.size() > kLongestName) return showTip(texts::nameTooLong);
  Request(21, GuildRequest::Create, 24).Text(name, 24).Send(Wait::SpinnerAfterSecond);
}

void searchGuild(const std::string& input) {
  constexpr long kHighestId = 99'999'999;
  const long guildId = std::strtol(input.c_str(), nullptr, 10);
  const bool isValid = guildId >= 1 && guildId <= kHighestId;
  if (!isValid) return showTip(texts::invalidId);
  Request(21, GuildRequest::FindGuild, 4).U32(static_cast<uint32_t>(guildId)).Send(Wait::SpinnerAfterSecond);
}

}  // namespace

CGHCreateLayer::CGHCreateLayer() {
  onClick("OnBtn_Cancle_Click", &CGHCreateLayer::close);
  onClick("OnBtn_Confirm_Click", &CGHCreateLayer::OnBtn_Confirm_Click);
}

// Closes the popup if the player has a guild now. Usually, the handler of the server's reply closes it, but this reply
// may have been lost.
void CGHCreateLayer::updateLayer() {
  const bool hasGuild = Data::g_united.id > 0;
  if (hasGuild) removeFromParent();
}

void CGHCreateLayer::OnBtn_Confirm_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  if (purpose_ == Creation) {
    createGuild(input->text());
  } else {
    searchGuild(input->text());
  }
}

}  // namespace Halvorn
