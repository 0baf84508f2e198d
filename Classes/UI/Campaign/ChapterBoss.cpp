#include "Classes/UI/Campaign/ChapterBoss.h"

#include <functional>
#include <string>
#include <utility>

#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/Purse.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Battle.h"
#include "Classes/NetWork/Request.h"
#include "Classes/Requests/Battle.h"
#include "Classes/Requests/Player.h"
#include "Classes/UI/Campaign/BagRoom.h"
#include "sdk/Analytics.h"

namespace Halvorn {
namespace {

using Data::g_player;
using GameNet::BossPayment;

enum PlayerRequest : uint8_t { BuyBossAttempt = 35 };

namespace texts {
constexpr uint32_t battleForTicketQuestion = 823, sweepForTicketQuestion = 790, purchaseQuestion = 694;
constexpr uint32_t noAttemptsLeft = 372, noAttemptsLeftForSweep = 260, attemptsSuffice = 791;
constexpr uint32_t bossBattleRuns = 789;
constexpr uint32_t noPurchasesLeft = 695, noPurchasesLeftForSweep = 60;
}  // namespace texts

// Title pictures of the confirmation boxes.
constexpr const char* kGeneralTitle = "texture/picture/lb_tips.png";
constexpr const char* kPurchaseTitle = "texture/picture/lb_buyPKTimes.png";

// --- Tickets ---

uint32_t ticketCount() { return g_player.CountOf(GameNet::kBossTicket); }

void reportUsedTicket() { report("使用道具", {{"goodsName", "BOSS挑战券"}, {"number", "1"}}); }

void useTicketForBattle() {
  const Data::CItem* tickets = g_player.GetItemById(GameNet::kBossTicket);
  if (!tickets) return;
  const bool isSent = GameNet::requestItemUse(tickets->uid, 1);
  if (isSent) reportUsedTicket();
}

void useTicketForSweep(int chapter) {
  const bool isSent = GameNet::requestBossSweep(static_cast<uint16_t>(chapter), BossPayment::Ticket);
  if (isSent) reportUsedTicket();
}

void offerSweepForTicket(int chapter) {
  showConfirmationBox({.text = gameText(texts::sweepForTicketQuestion, ticketCount()),
                       .titlePicture = kGeneralTitle,
                       .yes = [chapter] { useTicketForSweep(chapter); }});
}

// --- Purchases of attempts ---

// The next purchase of an attempt or of a sweep. Both kinds of purchases count together: each one raises the price of
// the next, and a daily limit applies to their sum.
struct Purchase {
  int purchasesLeft;  // today, including this one
  int price;          // ingots
};

Purchase nextPurchase() {
  const int purchasesToday = static_cast<int8_t>(g_player.bossAttemptsBought);  // the server sends a signed byte
  const int purchasesPerDay = tables().bossBuyVipData.GetBossBuyTImesByVipLevel(g_player.vipLevel);
  const auto nextNumber = static_cast<uint32_t>(purchasesToday + 1);
  return {.purchasesLeft = purchasesPerDay - purchasesToday, .price = tables().bossBuyData.GetCostByID(nextNumber)};
}

void offerPurchase(const char* titlePicture, std::function<void()> onAccepted) {
  const Purchase purchase = nextPurchase();
  const int vipLevel = g_player.vipLevel;
  showConfirmationBox({.text = gameText(texts::purchaseQuestion, purchase.price, vipLevel, purchase.purchasesLeft),
                       .titlePicture = titlePicture,
                       .yes = std::move(onAccepted)});
}

void buyAttempt() {
  const Purchase purchase = nextPurchase();
  if (purchase.purchasesLeft <= 0) return showTip(texts::noPurchasesLeft);
  if (!requireIngots(purchase.price)) return;

  // The number of today's purchases decides the price. The server compares it with its own number, so that the player
  // can't pay another price than he has seen.
  GameNet::Request(2, BuyBossAttempt, 1).U8(g_player.bossAttemptsBought).Send(GameNet::Wait::SpinnerAfterSecond);
  report("购买boss挑战次数");
  analytics::reportPurchase("购买boss挑战次数", 1, purchase.price);
}

// Returns whether the player can pay ingots for a sweep. If he can't, shows a tip with the reason.
bool requirePurchaseForSweep() {
  // The player must have bought an attempt today (see offerBossAttempt) before he can buy a sweep. The test servers
  // don't check this rule.
  const bool isFirstPurchaseToday = g_player.bossAttemptsBought == 0;
  if (isFirstPurchaseToday) {
    showTip(texts::noAttemptsLeftForSweep);
    return false;
  }

  const Purchase purchase = nextPurchase();
  if (purchase.purchasesLeft <= 0) {
    showTip(texts::noPurchasesLeftForSweep);
    return false;
  }
  return requireIngots(purchase.price);
}

void buySweep(int chapter) {
  GameNet::requestBossSweep(static_cast<uint16_t>(chapter), BossPayment::Purchase);
  report("VIP购买boss挑战次数");
  analytics::reportPurchase("BOSS战扫荡", 1, nextPurchase().price);
}

}  // namespace

void sweepBoss(int chapter) {
  if (!requireRoomForDrops()) return;
  if (Data::g_battle.queue.isFighting<Data::BossBattle>()) return showTip(texts::bossBattleRuns);

  if (g_player.bossAttempts > 0) {
    GameNet::requestBossSweep(static_cast<uint16_t>(chapter), BossPayment::Attempt);
  } else if (ticketCount() > 0) {
    offerSweepForTicket(chapter);
  } else {
    if (!requirePurchaseForSweep()) return;
    offerPurchase(kGeneralTitle, [chapter] { buySweep(chapter); });
  }

  // Also reports a sweep that the player still has to confirm.
  report("BOSS战扫荡", {{"chapterId", std::to_string(chapter)}});
}

void offerBossTicket() {
  if (ticketCount() == 0) return showTip(texts::noAttemptsLeft);
  showConfirmationBox(
      {.text = GameString(texts::battleForTicketQuestion), .titlePicture = kGeneralTitle, .yes = useTicketForBattle});
}

void offerBossAttempt() {
  constexpr int kEnoughAttempts = 30;
  if (g_player.bossAttempts >= kEnoughAttempts) return showTip(texts::attemptsSuffice);
  offerPurchase(kPurchaseTitle, buyAttempt);
}

}  // namespace Halvorn
