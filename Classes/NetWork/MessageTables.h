#pragma once

#include <cstdint>
#include <initializer_list>

#include "Classes/NetWork/MessageTable.h"

namespace Halvorn::GameNet {

// Function that registers the handlers of a file, at the end of that file:
//
//   void initialize_NMT_GS_CHAT(MessageTable& table) {
//     table.Register(1, Recv_NET_GS_CHAT_SEND);
//     ...
//   }
using MessageInitializer = void (*)(MessageTable& table);

// A MessageInitializer and the main id of its messages. Several initializers can share a main id.
struct TableInitializer {
  uint8_t mainId;
  MessageInitializer initialize;
};

// Fills the message tables of all main ids and registers them with g_GameNetManager, which dispatches received messages
// to them. The program calls this once, with the initializers of all files:
//
//   initializeGameMsgTypeHandle({{1, initialize_NMT_LS_Login}, {2, initialize_NMT_GS_Login}, ...});
void initializeGameMsgTypeHandle(std::initializer_list<TableInitializer> initializers);

}  // namespace Halvorn::GameNet
