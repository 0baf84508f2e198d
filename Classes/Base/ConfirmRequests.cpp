#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/Screens.h"
#include "Classes/Core/Logger.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/NetWork/Request.h"

// Confirmed questions that need no screen: they send a request, and tell the statistics.
namespace Halvorn {
namespace {

using GameNet::Request, GameNet::Wait;

constexpr uint16_t kBossTicket = 600;
// How a sweep of a story boss is paid.
constexpr uint16_t kWithTicket = 2, kAsVip = 3;

void reportPurchase(const std::string& event, const std::string& what, uint16_t price) {
  report(event);
  Data::g_Upward.reportPurchase(what, 1, price);
}

void quickForge(int entry) {
  const Data::CPlayer& player = Data::g_player;
  report("快速打造", {{"race", std::to_string(player.race)}});
  Request(4, 10, 4)
      .U8(player.race)
      .U8(static_cast<uint8_t>(player.level))
      .U16(static_cast<uint16_t>(entry))
      .Send(Wait::AfterSecond);
}

void sweepBossWithTicket(int boss) {
  const Data::CItem* ticket = Data::g_player.GetItemById(kBossTicket);
  if (!ticket) return;
  Request(8, 13, 12).U16(static_cast<uint16_t>(boss)).U16(kWithTicket).U64(ticket->uid).Send(Wait::AfterSecond);
  report("使用道具", {{"goodsName", "BOSS挑战券"}, {"number", "1"}});
}

void sweepBossAsVip(int boss) {
  const int64_t bought = static_cast<int8_t>(Data::g_player.bossAttemptsBought);
  Request(8, 13, 12)
      .U16(static_cast<uint16_t>(boss))
      .U16(kAsVip)
      .U64(static_cast<uint64_t>(bought))
      .Send(Wait::AfterSecond);
  report("VIP购买boss挑战次数");
}

}  // namespace

void addConfirmRequests() {
  using Screens::addConfirmAction;
  addConfirmAction(QuickForge, quickForge);
  addConfirmAction(SweepBossWithTicket, sweepBossWithTicket);
  addConfirmAction(SweepBossAsVip, sweepBossAsVip);
  addConfirmAction(InspireAgainstWorldBoss, [](int price) {
    Request(19, 5, 8).I32(Data::g_events.iBossId).I32(1).Send(Wait::AfterSecond);
    reportPurchase("BOSS战鼓舞1次", "BOSS战鼓舞", price);
  });
  addConfirmAction(ReviveAgainstWorldBoss, [](int price) {
    Request(19, 4, 4).I32(Data::g_events.iBossId).Send();
    reportPurchase("BOSS战复活1次", "BOSS战复活", price);
  });
  addConfirmAction(LeaveGuild, [](int) { Request(21, 4).Send(Wait::AtOnce); });
  addConfirmAction(ShakeMoneyTree, [](int price) {
    Request(12, 1, 4).U32(static_cast<uint32_t>(price)).Send(Wait::AfterSecond);
    reportPurchase("连续摇钱", "连续摇钱", price);
  });
  addConfirmAction(ExchangeWithMerchant, [](int goods) {
    Request(12, 33, 2).U16(static_cast<uint16_t>(goods)).Send(Wait::AtOnce);
    Logger::LogInfo("行商义务 %d", goods);
  });
  addConfirmAction(RefreshCrossRealmOpponents, [](int) { Request(2, 83).Send(Wait::AfterSecond); });
}

}  // namespace Halvorn
