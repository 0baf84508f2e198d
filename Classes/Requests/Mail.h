#pragma once

#include <cstdint>

// The player's mails: main id 16. They lie in Data::g_player.mails, by their id.
namespace Halvorn::GameNet {

bool Send_NET_GS_MAIL_OPEN(uint32_t mail);  // takes what is in it
struct OpenedMail {
  uint32_t id;
};
bool Send_NET_GS_MAIL_DELETE(uint32_t mail);

}  // namespace Halvorn::GameNet
