#pragma once

#include <cstdint>
#include <string>

// What the player says of himself and asks about others, in main ids 2 and 10, and the commands of game masters: 3.
namespace Halvorn::GameNet {

constexpr size_t kLongestSignature = 64;  // bytes

bool Send_NGL_SetSign(const std::string& signature);
struct Signature {
  std::string text;
};
bool Send_NGL_CHANGE_ROLE_NAME(const std::string& name);

bool Send_NGL_GetCharInfo(uint32_t roleId);  // another player's hero; the answer opens it

// The best players, and the best pieces of a kind of equipment.
bool Send_NET_GS_RANK_TOP();
bool Send_NET_GS_RANK_EQUIP_TOP(uint16_t kind);

bool SEND_NET_GM_SEND(const std::string& command);  // a line for the server, from game masters

}  // namespace Halvorn::GameNet
