#include "Classes/Requests/People.h"

#include <array>

#include "Classes/GameLogic/Player.h"
#include "Classes/NetWork/Request.h"

namespace Halvorn::GameNet {

using Data::g_player;

bool SEND_NET_GM_SEND(const std::string& command) {
  const size_t size = command.size() + 1;  // with the zero at its end
  // Nobody waits: some commands have no answer, and others more than one.
  return Request(3, 5, static_cast<uint16_t>(size)).Bytes(command.c_str(), size).Send();
}

bool Send_NGL_SetSign(const std::string& signature) {
  std::array<char, kLongestSignature> field{};  // a long one fills it, without a zero at its end
  signature.copy(field.data(), field.size());
  return Request(2, 37, field.size())
      .Bytes(field.data(), field.size())
      .Send(Wait::SpinnerAfterSecond, Signature{signature});
}

bool Send_NGL_CHANGE_ROLE_NAME(const std::string& name) {
  constexpr size_t kNameField = 24;
  return Request(2, 94, 28).U32(g_player.roleId).Text(name, kNameField).Send(Wait::SpinnerAfterSecond);
}

bool Send_NGL_GetCharInfo(uint32_t roleId) {
  return Request(2, 38, 5).U8(1).U32(roleId).Send(Wait::SpinnerAfterSecond);
}

bool Send_NET_GS_RANK_TOP() { return Request(10, 9).Send(Wait::SpinnerAfterSecond); }
bool Send_NET_GS_RANK_EQUIP_TOP(uint16_t kind) { return Request(10, 10, 2).U16(kind).Send(Wait::SpinnerAfterSecond); }

}  // namespace Halvorn::GameNet
