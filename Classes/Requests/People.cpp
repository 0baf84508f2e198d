#include "Classes/Requests/People.h"

#include <array>

#include "Classes/GameLogic/Player.h"
#include "Classes/NetWork/Request.h"

namespace Halvorn::GameNet {

using Data::g_player;

namespace {

enum PlayerRequest : uint8_t { SetSignature = 37, ShowPlayer = 38, Rename = 94 };
enum RankingRequest : uint8_t { BestPlayers = 9, BestEquipment = 10 };
enum GameMasterRequest : uint8_t { Command = 5 };

}  // namespace

// --- The player

bool sendSignature(const std::string& signature) {
  // A signature can fill the whole field. Request::Text() would cut it, because it always ends the field with a zero.
  std::array<char, kLongestSignature> field{};
  signature.copy(field.data(), field.size());
  return Request(2, SetSignature, field.size())
      .Bytes(field.data(), field.size())
      .Send(Wait::SpinnerAfterSecond, Signature{signature});
}

bool requestNewName(const std::string& name) {
  constexpr size_t kNameField = 24;
  return Request(2, Rename, 28).U32(g_player.roleId).Text(name, kNameField).Send(Wait::SpinnerAfterSecond);
}

// --- Other players

bool requestPlayerDetails(uint32_t roleId) {
  return Request(2, ShowPlayer, 5)
      .U8(1)  // ignored by the test servers
      .U32(roleId)
      .Send(Wait::SpinnerAfterSecond);
}

bool requestArenaRanking() { return Request(10, BestPlayers).Send(Wait::SpinnerAfterSecond); }

bool requestEquipmentRanking(uint16_t kind) {
  return Request(10, BestEquipment, 2).U16(kind).Send(Wait::SpinnerAfterSecond);
}

// --- Commands of game masters

bool SEND_NET_GM_SEND(const std::string& command) {
  const size_t sizeWithZero = command.size() + 1;
  // The player doesn't wait for a reply, because some commands have none, and others have several.
  return Request(3, Command, static_cast<uint16_t>(sizeWithZero)).Bytes(command.c_str(), sizeWithZero).Send();
}

}  // namespace Halvorn::GameNet
