/*
 * Gives Screens one function for each question that is settled by a request alone. Screens gets
 * them all through addConfirmRequests, and each takes a single int, whose meaning depends on the
 * question: an entry, a chapter, a price, goods, or nothing. The functions keep no state between
 * calls. They read the player and the events when they run, so a request carries the values of
 * that moment.
 */
#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/Screens.h"
#include "Classes/Core/Logger.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/NetWork/Request.h"
#include "Classes/Requests/Battle.h"
#include "Classes/Requests/Player.h"
#include "sdk/Analytics.h"

// Confirmed questions that need no screen: they send a request, and tell the statistics.
namespace Halvorn {
namespace {

using GameNet::Request, GameNet::Wait;

void reportPurchase(const std::string& event, const std::string& what, uint16_t price) {
  report(event);
  analytics::purchase(what, 1, price);
}

void quickForge(int entry) {
  const Data::CPlayer& player = Data::g_player;
  report("快速打造", {{"race", std::to_string(player.race)}});
  // The third number is the size of the fields in bytes: 1 + 1 + 2 = 4 here, and 4 + 4 = 8 for two
  // I32. Change it together with the fields.
  Request(4, 10, 4)
      .U8(player.race)
      .U8(static_cast<uint8_t>(player.level))
      .U16(static_cast<uint16_t>(entry))
      .Send(Wait::AfterSecond);
}

void reportTicket() { report("使用道具", {{"goodsName", "BOSS挑战券"}, {"number", "1"}}); }

void sweepBossWithTicket(int chapter) {
  using GameNet::BossPayment;
  // The ticket counts as used in the statistics only if the send function returns true.
  if (GameNet::Send_NET_GS_BATTLE_BOSS_SWEEP(static_cast<uint16_t>(chapter), BossPayment::Ticket)) reportTicket();
}

void sweepBossAsVip(int chapter) {
  GameNet::Send_NET_GS_BATTLE_BOSS_SWEEP(static_cast<uint16_t>(chapter), GameNet::BossPayment::Purchase);
  report("VIP购买boss挑战次数");
  // The price depends on how many attempts were bought before: after 2 purchases, this one is
  // number 3, and the cost with id 3 is reported.
  const int number = static_cast<int8_t>(Data::g_player.bossAttemptsBought) + 1;
  const int price = CGameDataManager::Instance->bossBuyData.GetCostByID(static_cast<uint32_t>(number));
  analytics::purchase("BOSS战扫荡", 1, price);
}

void useBossTicket(int) {
  // The request needs the uid of the player's own item, not the general id kBossTicket. Without a
  // ticket, the pointer is null, and nothing is sent or reported.
  const Data::CItem* ticket = Data::g_player.GetItemById(GameNet::kBossTicket);
  if (ticket && GameNet::Send_NGL_Use_Item(ticket->uid, 1)) reportTicket();
}

}  // namespace

void addConfirmRequests() {
  using Screens::addConfirmAction;
  addConfirmAction(QuickForge, quickForge);
  addConfirmAction(SweepBossWithTicket, sweepBossWithTicket);
  addConfirmAction(SweepBossAsVip, sweepBossAsVip);
  addConfirmAction(UseBossTicket, useBossTicket);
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
    // Here the price is also part of the request, whereas the world boss requests above send no
    // price.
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
