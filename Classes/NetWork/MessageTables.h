#pragma once

#include <initializer_list>

#include "Classes/NetWork/MessageTable.h"

namespace Halvorn::GameNet {

// Registers the handlers of one main id. Each file of messages ends with one:
//
//   void initialize_NMT_GS_CHAT(MessageTable& table) {
//     table.Register(1, Recv_NET_GS_CHAT_SEND);
//     ...
//   }
using MessageInitializer = void (*)(MessageTable& table);

// Lets the network manager dispatch to the 25 tables, and fills those in the list. The program calls it once, with all
// initialisers by main id:
//
//   initializeGameMsgTypeHandle({{1, initialize_NMT_LS_Login}, {2, initialize_NMT_GS_Login}, ...});
struct MessageHandlers {
  uint8_t mainId;
  MessageInitializer initialize;
};
void initializeGameMsgTypeHandle(std::initializer_list<MessageHandlers> handlers);

}  // namespace Halvorn::GameNet
