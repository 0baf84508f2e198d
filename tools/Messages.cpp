// Lists the free sub ids of a main id, for somebody who adds a message:
//
//   halvorn-messages MAIN_ID
//
// A sub id is free if neither the client nor a test server handles a message with it. script/messages builds and runs
// this program.

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <vector>

#include "Classes/NetWork/GameNetManager.h"
#include "Classes/Replies/Messages.h"
#include "peer/Area.h"

namespace {

using Halvorn::GameNet::CGameNetManager;
using Halvorn::GameNet::MessageTable;

// Returns whether a test server handles a request with these ids.
bool isHandledByServer(int mainId, size_t subId) {
  for (const peer::Area& area : peer::areas()) {
    for (const peer::RequestHandler& handler : area.requestHandlers) {
      if (handler.main == mainId && handler.sub == subId) return true;
    }
  }
  return false;
}

// Returns the free sub ids of a main id. `table` has the handlers of the client for this main id.
std::vector<size_t> freeSubIds(const MessageTable& table) {
  constexpr size_t kFirstSubId = 1;  // 0 isn't offered, because some tables ignore it
  std::vector<size_t> result;
  for (size_t subId = kFirstSubId; subId < table.slots(); ++subId) {
    const bool isUsed = table.isHandled(static_cast<uint8_t>(subId)) || isHandledByServer(table.mainId(), subId);
    if (!isUsed) result.push_back(subId);
  }
  return result;
}

}  // namespace

int main(int count, char** arguments) {
  // Registers all message handlers of the client.
  CGameNetManager manager;
  Halvorn::GameNet::g_GameNetManager = &manager;
  Halvorn::GameNet::initializeMessages();

  const int mainId = count == 2 ? std::atoi(arguments[1]) : 0;
  const bool isInRange = mainId > 0 && mainId < CGameNetManager::NMT_MAX;
  const MessageTable* table = isInRange ? manager.table(static_cast<uint8_t>(mainId)) : nullptr;
  if (!table) {
    std::fprintf(stderr,
                 "usage: script/messages MAIN_ID\n"
                 "Lists the free sub ids of a main id, for a new message. MAIN_ID is a number from 1 to %d.\n",
                 CGameNetManager::NMT_MAX - 1);
    return 2;
  }

  const std::vector<size_t> subIds = freeSubIds(*table);
  if (subIds.empty()) {
    std::printf(
        "Main id %d has no free sub id. To add sub id %zu, increase the number of sub ids in\n"
        "Classes/NetWork/MessageTables.cpp.\n",
        mainId, table->slots());
    return 0;
  }
  std::printf("Free sub ids of main id %d:", mainId);
  for (const size_t subId : subIds) {
    std::printf(" %zu", subId);
  }
  std::printf("\n");
  return 0;
}
