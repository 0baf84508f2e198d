#pragma once

#include <cstdint>
#include <initializer_list>

#include "Classes/NetWork/MessageTable.h"

namespace Halvorn::GameNet {

// Function that registers handlers in the table of their main id. Each file with handlers ends with such a function:
//
//   void initialize_NMT_GS_CHAT(MessageTable& table) {
//     table.Register(1, Recv_NET_GS_CHAT_SEND);
//     ...
//   }
using MessageInitializer = void (*)(MessageTable& table);

// A MessageInitializer and the main id of its table. Several initializers can fill the same table.
struct TableInitializer {
  uint8_t mainId;
  MessageInitializer initialize;
};

// Fills the message tables of all main ids, and registers them with g_GameNetManager, which passes received messages to
// them. The program calls this once, with the initializers of all files:
//
//   initializeGameMsgTypeHandle({{1, initialize_NMT_LS_Login}, {2, initialize_NMT_GS_Login}, ...});
void initializeGameMsgTypeHandle(std::initializer_list<TableInitializer> initializers);

}  // namespace Halvorn::GameNet
