/*
 * Requests the Mammon data and the red packets, and stores each reply in the shared game state. A
 * request and its reply have the same message id, 73 or 78.
 */
#include "Classes/GameLogic/Net/WealthGod.h"

#include <algorithm>

#include "Classes/Core/Logger.h"
#include "Classes/GameLogic/Net/Messages.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Hub/RedPackets.h"

namespace Halvorn::GameNet {
namespace {

void Recv_NGL_GetMammonInfo(Net::Reader& in) { Data::g_events.sMamonInfo = in.Read<MammonInfo>(); }

void Recv_NGL_GetBatchPacket(Net::Reader& in) {
  auto& packets = Data::g_player.redPackets;
  // Cleared before the count is checked, so that a rejected or shorter list leaves no old packets
  // behind.
  packets = {};
  stopRedPackets();
  const uint16_t count = in.U16();
  // The copy below can't enlarge its target, so a longer list is dropped whole.
  if (count > packets.size()) {
    Logger::LogError("DEBUG-MESSAGE:red PackBath out of Range");
    return;
  }
  std::ranges::copy(in.Records<_SRedPackInfo>(count), packets.begin());
  if (count > 0) showRedPackets();
}

}  // namespace

void requestMammonInfo() { Request(2, 73).Send(Wait::AfterSecond); }
void requestRedPackets() { Request(2, 78).Send(Wait::AfterSecond); }

void registerWealthGod(Area& area) {
  area.Register(73, Recv_NGL_GetMammonInfo);
  area.Register(78, Recv_NGL_GetBatchPacket);
}

}  // namespace Halvorn::GameNet
