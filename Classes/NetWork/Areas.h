#pragma once

#include <initializer_list>

#include "Classes/NetWork/Area.h"

namespace Halvorn::GameNet {

// Registers the handlers of one area. Each file of messages ends with one:
//
//   void initialize_NMT_GS_CHAT(Area& area) {
//     area.Register(1, Recv_NET_GS_CHAT_SEND);
//     ...
//   }
using AreaInitializer = void (*)(Area& area);

// Lets the network manager dispatch to the 25 areas, and fills those in the list. The program calls it once, with all
// initialisers by main id:
//
//   initializeGameMsgTypeHandle({{1, initialize_NMT_LS_Login}, {2, initialize_NMT_GS_Login}, ...});
struct AreaHandlers {
  uint8_t mainId;
  AreaInitializer initialize;
};
void initializeGameMsgTypeHandle(std::initializer_list<AreaHandlers> handlers);

}  // namespace Halvorn::GameNet
