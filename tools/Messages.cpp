// halvorn-messages MAIN: lists the sub ids of that main id that neither a request nor a reply uses.
#include <algorithm>
#include <cstdio>
#include <cstdlib>

#include "Classes/NetWork/GameNetManager.h"
#include "Classes/Replies/Messages.h"
#include "peer/Area.h"

int main(int count, char** arguments) {
  using namespace Halvorn::GameNet;
  CGameNetManager manager;
  g_GameNetManager = &manager;
  initializeMessages();
  const int mainId = count == 2 ? std::atoi(arguments[1]) : 0;
  const MessageTable* table = mainId > 0 && mainId < CGameNetManager::NMT_MAX ? manager.table(mainId) : nullptr;
  if (!table) {
    std::fprintf(stderr, "halvorn-messages wants a main id, from 1 to %d\n", CGameNetManager::NMT_MAX - 1);
    return 2;
  }
  const auto isAsked = [&](size_t subId) {
    return std::ranges::any_of(peer::areas(), [&](const peer::Area& area) {
      return std::ranges::any_of(area.requestHandlers, [&](const peer::RequestHandler& handler) {
        return handler.main == mainId && handler.sub == subId;
      });
    });
  };
  bool isFull = true;
  for (size_t subId = 1; subId < table->slots(); ++subId) {  // 0 is refused by some tables
    if (table->isHandled(static_cast<uint8_t>(subId)) || isAsked(subId)) continue;
    isFull = false;
    std::printf("%zu ", subId);
  }
  if (isFull) {
    std::printf("none below %zu is free: the next is %zu, with one slot more in Classes/NetWork/MessageTables.cpp",
                table->slots(), table->slots());
  }
  std::puts("");
}
