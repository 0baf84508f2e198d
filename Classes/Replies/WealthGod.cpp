#include <algorithm>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Logger.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/Replies/AwaitedScreens.h"
#include "Classes/Replies/Messages.h"
#include "Classes/Requests/WealthGod.h"
#include "Classes/UI/Events/RedPackLayer.h"
#include "Classes/UI/Events/TapMammonLayer.h"
#include "Classes/UI/Hub/RedPackets.h"
#include "engine/Device.h"

namespace Halvorn::GameNet {

namespace {

using Data::g_events;

namespace texts {
constexpr uint32_t silver = 213, raised = 1449, cleared = 1459, won = 1461, over = 1462;
}

void startCoolDown(uint32_t seconds) { g_events.wealthGodReadyAt = engine::steadyClock() + seconds; }

void Recv_NGL_GetMammonInfo(Net::Reader& in) {
  g_events.sMamonInfo = in.Read<GameNet::WealthGodInfo>();
  startCoolDown(g_events.sMamonInfo.coolDown);
}

void tellWorth() {
  if (const auto* taps = findRequestContext<TapWorth>(); taps && taps->silver > 0) showTip(texts::silver, taps->silver);
}

void Recv_NGL_PrayMammon(Net::Reader& in) {
  startCoolDown(in.U32());
  tellWorth();
}

void Recv_NGL_ChallengeMammonBoss(Net::Reader& in) {
  const bool won = in.I8() != 0;
  if (won) requestRedPackets();
  showTip(won ? texts::won : texts::over);
  tellWorth();
}

void Recv_NGL_CleanMammonCD(Net::Reader&) {
  showTip(texts::cleared);
  startCoolDown(0);
}

void Recv_NGL_LevelUpMammon(Net::Reader&) {
  showTip(texts::raised);
  g_events.sMamonInfo.stage = 1;
  const auto* price = findRequestContext<WealthGodLevelUpPrice>();
  const Data::CItem* pile =
      price && price->item > 0 ? Data::g_player.GetItemById(static_cast<uint16_t>(price->item)) : nullptr;
  if (!pile) return;
  const auto used = static_cast<uint32_t>(std::max(price->count, 0));
  Data::g_player.DestoryAssignItem(pile->uid, Data::EType::Item, std::min(used, pile->GetPileNum()));
}

void Recv_NGL_GetBatchPacket(Net::Reader& in) {
  auto& packets = Data::g_player.redPackets;
  packets = {};
  const uint16_t count = in.U16();
  if (count > packets.size()) {
    Logger::LogError("DEBUG-MESSAGE:red PackBath out of Range");
  } else {
    std::ranges::copy(in.Records<_SRedPackInfo>(count), packets.begin());
  }
  showRedPackets();
}

void Recv_NGL_ReceivePacket(Net::Reader& in) {
  const uint16_t item = in.U16();
  const uint32_t count = in.U32();
  g_events.sMamonInfo.grabbed = in.U32();
  const auto* opened = findRequestContext<Data::OpenedRedPacket>();
  auto& packets = Data::g_player.redPackets;
  const auto packet =
      std::ranges::find_if(packets, [opened](const _SRedPackInfo& each) { return opened && each.uid == opened->uid; });
  openOrReplace<RedPackLayer>(item, count, packet != packets.end() ? *packet : _SRedPackInfo{});
  if (packet != packets.end()) packet->uid = 0;  // no second try
}

}  // namespace

void registerWealthGod(MessageTable& table) {
  table.Register(73, Recv_NGL_GetMammonInfo);
  table.Register(74, Recv_NGL_PrayMammon);
  table.Register(75, Recv_NGL_ChallengeMammonBoss);
  table.Register(76, Recv_NGL_CleanMammonCD);
  table.Register(77, Recv_NGL_LevelUpMammon);
  table.Register(78, Recv_NGL_GetBatchPacket);
  table.Register(79, Recv_NGL_ReceivePacket);
}

}  // namespace Halvorn::GameNet
