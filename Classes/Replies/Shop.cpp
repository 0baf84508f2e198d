#include "Classes/Replies/Shop.h"

#include <algorithm>
#include <string>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/Sound.h"
#include "Classes/Core/Sums.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Arena.h"
#include "Classes/GameLogic/State/Drops.h"
#include "Classes/GameLogic/State/Shop.h"
#include "Classes/Replies/AwaitedScreens.h"
#include "Classes/Replies/Messages.h"
#include "Classes/Replies/Rewards.h"
#include "Classes/Requests/Shop.h"
#include "Classes/UI/Arena/ChallengeShopLayer.h"
#include "Classes/UI/Shop/ChongzhiGiftLayer.h"
#include "Classes/UI/Shop/GetPointHeroLayer.h"
#include "Classes/UI/Shop/ShoppingMallLayer.h"
#include "Classes/UI/Skills/SkillLotteryLayer.h"
#include "sdk/Analytics.h"

// Messages about the mall, the arena's shop (the "honour shop"), the VIP shop and draws: main id 12. The messages about
// recharges have the same main id, see Recharge.cpp.
namespace Halvorn::GameNet {

using Data::g_player;

void handlePurchase(Net::Reader& in, Data::CPlayer::ShopGoods& goods, uint32_t tipText) {
  constexpr uint16_t kAllOffers = 0xFFFF;
  const uint16_t goodsId = in.U16();  // id of the bought offer, or kAllOffers

  size_t rewardCount = 1;
  if (goodsId == kAllOffers) {
    rewardCount = in.U16();
    for (_SJMBItemParam& offer : goods) {
      offer.stock = 0;
    }
  } else {
    const uint16_t stockLeft = in.U16();
    for (_SJMBItemParam& offer : goods) {
      if (offer.goodsId == goodsId) offer.stock = stockLeft;
    }
  }

  for (const Reward& reward : ReadRewards(in, rewardCount, RewardStats::AfterEachReward)) {
    addRewardByItemId(reward);
  }
  showTip(tipText);
}

namespace {

namespace texts {
constexpr uint32_t silverGained = 213, exchanged = 554, bought = 797;
}

// --- Purchases ---

void Recv_NET_GS_SHOP_RANDOMSHOP_BUY(Net::Reader& in) { handlePurchase(in, g_player.GetSJMBParam(), texts::bought); }

void Recv_NET_GS_SHOP_HONOUREXC_BUY(Net::Reader& in) {
  handlePurchase(in, g_player.GetHonourSJMBParam(), texts::exchanged);
}

void Recv_NET_GS_SHOP_VIPSHOP_BUY(Net::Reader& in) { handlePurchase(in, g_player.GetVIPSJMBParam(), texts::bought); }

// --- Goods of the mall ("random shop" in message names) ---

// The goods of the mall are shown by the mall itself, and by the page with the gifts for recharges.
void onMallGoodsChanged() { onGoodsChanged<CShoppingMallLayer, CChongzhiGiftLayer>(); }

void readMallGoods(Net::Reader& in) {
  const uint8_t count = in.U8();
  g_player.SetSJMBParam(readGoods<CShoppingMallLayer, CChongzhiGiftLayer>(in, count, g_player.GetSJMBParam()));
}

// Handles the reply to a request for the mall's goods.
void Recv_NET_GS_SHOP_RANDOMSHOP_VIEW(Net::Reader& in) {
  g_player.shopRefreshes = in.U16();
  Data::g_shop.shopRefreshIndex = in.U8();
  readMallGoods(in);

  // If the list is empty, the goods stay marked as outdated, so that the client requests them again.
  const bool hasGoods = !g_player.GetSJMBParam().empty();
  if (hasGoods) g_player.shopsStale = false;
}

// Handles the reply after the player has paid for other goods in the mall. The price depends on how often he has paid
// for other goods today. The client counts this itself, because the message doesn't contain the number.
void Recv_NET_GS_SHOP_RANDOMSHOP_FRESH(Net::Reader& in) {
  ++g_player.shopRefreshes;
  readMallGoods(in);
  g_player.shopsStale = false;
}

// Handles the message that the mall has other goods now. The server changes them at several fixed times of the day.
// Requests the new goods.
void Recv_NET_GS_SHOP_RANDOMSHOP_AUTOFRESH(Net::Reader&) {
  ++Data::g_shop.shopRefreshIndex;  // index of the next fixed time
  g_player.shopsStale = true;
  onMallGoodsChanged();
  requestStaleGoods(Wait::None);
}

// --- Goods of the arena's shop ---

void readHonourGoods(Net::Reader& in) {
  const uint8_t count = in.U8();
  g_player.SetHonourSJMBParam(readGoods<CChallengeShopLayer>(in, count, g_player.GetHonourSJMBParam()));
}

// Handles the reply to a request for the goods of the arena's shop.
void Recv_NET_GS_SHOP_HONOUREXC_VIEW(Net::Reader& in) {
  g_player.honourShopRefreshes = in.U16();
  in.Skip(1);  // unused
  readHonourGoods(in);
}

// Handles the reply after the player has paid for other goods in the arena's shop.
void Recv_NET_GS_SHOP_HONOUREXC_FRESH(Net::Reader& in) {
  ++g_player.honourShopRefreshes;
  readHonourGoods(in);
}

// Handles the message that the arena's shop has other goods now. Requests the new goods.
void Recv_NET_GS_SHOP_HONOUREXC_AUTOFRESH(Net::Reader&) {
  // This flag also marks the goods of the other shops as outdated. The hub and the mall request them when they open.
  g_player.shopsStale = true;
  onGoodsChanged<CChallengeShopLayer>();
  requestGoods(GoodsOf::HonourShop);
}

// --- Goods of the VIP shop ---

// Handles the goods of the VIP shop. The client has requested them, or the player has paid for other goods.
void Recv_NET_GS_SHOP_VIPSHOP_VIEW(Net::Reader& in) {
  g_player.vipShopRefreshes = in.U16();
  in.Skip(1);  // unused
  const uint8_t count = in.U8();
  g_player.SetVIPSJMBParam(readGoods<CShoppingMallLayer>(in, count, g_player.GetVIPSJMBParam()));
}

// Reply after the player has paid for other goods in the VIP shop. The client ignores it, because the new goods arrive
// in the message that Recv_NET_GS_SHOP_VIPSHOP_VIEW handles.
constexpr Handler Recv_NET_GS_SHOP_VIPSHOP_FRESH = ignore;

// --- The money tree ---

// Handles the reply after the player has shaken the money tree, which gives silver for ingots.
void Recv_NET_GS_SHOP_SHAKE(Net::Reader& in) {
  g_player.moneyTreeShakes = in.U32();
  const uint32_t gainedSilver = in.U32();
  const uint32_t spentIngots = in.U32();

  addClamped(g_player.silver, gainedSilver);
  g_player.ingots -= std::min(spentIngots, g_player.ingots);
  showTip(texts::silverGained, gainedSilver);
  Sound::playEffect("sound/s_moneytree.mp3");
  if (auto* mall = findWaitingScreen<CShoppingMallLayer>()) mall->playShakeEffect();
}

// --- Draws: the player pays for random heroes and skill books ---

// Counts a draw for silver, and starts the time until the next one.
void countSilverDraw(const SPointMoneyInfo& prices) {
  if (g_player.silverDrawsLeft > 0) --g_player.silverDrawsLeft;
  Data::g_shop.SilverPointCoolTime = prices.cooldown;
}

// Counts a draw for ingots. Now and then, a single draw is free, or ten draws at once are cheaper. If the player has
// paid less than the full price, he has used such an offer, and the time until the next one starts.
void countIngotDraw(const RequestedDraw& request, const SPointMoneyInfo& prices) {
  ++g_player.ingotDrawsMade;

  // The reply doesn't contain the price. But the server has already sent the new balance, and the request's context
  // contains the old one.
  const int64_t balanceBefore = request.ingots;
  const int64_t paid = balanceBefore - g_player.ingots;
  const bool isTenDraws = request.kind == Draw::TenForIngots;
  const int64_t fullPrice = isTenDraws ? prices.tenPrice : prices.price;
  const bool wasOfferUsed = paid < fullPrice;
  if (!wasOfferUsed) return;

  if (isTenDraws) {
    Data::g_shop.TenDrawsCoolTime = prices.cooldown;
  } else {
    Data::g_shop.GoldPointCoolTime = prices.cooldown;
    Data::g_shop.isFreeDrawTomorrow = true;
  }
}

void countDraw(const RequestedDraw& request) {
  constexpr int32_t kSilverRow = 0, kIngotRow = 1;
  const bool isForSilver = request.kind == Draw::ForSilver;
  const auto* prices = tables().pointMoneyData.GetPointMoneyDataByIndex(isForSilver ? kSilverRow : kIngotRow);
  if (!prices) return;
  if (isForSilver) {
    countSilverDraw(*prices);
  } else {
    countIngotDraw(request, *prices);
  }
}

// Handles the reply to a draw. Shows the drawn heroes and skill books, which have arrived before in a drop message:
// - If the player still waits in the popup for skill books, this popup shows them.
// - Otherwise, a popup shows the drawn heroes.
// - If no hero was drawn, tips show the books.
void Recv_NET_GS_SHOP_LOTTERY(Net::Reader&) {
  const auto* request = findRequestContext<RequestedDraw>();
  if (request) countDraw(*request);

  if (auto* bookPopup = findWaitingScreen<CSkillLotteryLayer>()) {
    bookPopup->openResultLayer();
    return;
  }
  const bool hasDrawnHero = !Data::g_drops.DropHero.empty();
  if (!hasDrawnHero) return showRewardTips(g_player.lastItemDrops);

  const bool hasDrawAgainButton = request && request->kind == Draw::ForIngots;
  openOrReplace<CGetPointHeroLayer>(hasDrawAgainButton);
}

// --- The treasure house: goods with fixed prices and a daily quota, which depends on the VIP level ---

// Returns the price of `count` pieces. Some goods are cheaper within the daily quota, and have the full price beyond
// it. `quotaLeft` is the number of pieces that the player can still buy within the quota.
int32_t treasurePrice(const _STreasureHouse& row, int count, int quotaLeft) {
  constexpr int32_t kCheaperWithinQuota = 3;
  const int cheaperCount = row.limitKind == kCheaperWithinQuota ? std::clamp(quotaLeft, 0, count) : 0;
  return cheaperCount * row.quotaPrice + (count - cheaperCount) * row.price;
}

// Reports a purchase to the analytics service, and counts it for the daily quota. `todaysPurchases` is null for an
// unknown shop.
void recordTreasurePurchase(const _STreasureHouse& row, uint16_t itemId, uint16_t count,
                            _t_shop_info_limit* todaysPurchases) {
  const size_t vipLevel = std::min<size_t>(g_player.vipLevel, row.quotas.size() - 1);
  const int quota = row.quotas[vipLevel];
  const int quotaLeft = todaysPurchases ? quota - todaysPurchases->bought : 0;
  analytics::reportPurchase(std::to_string(itemId), count, treasurePrice(row, count, quotaLeft));

  const bool hasQuota = row.limitKind != 0;
  if (hasQuota && todaysPurchases) {
    const int bought = std::clamp(todaysPurchases->bought + count, 0, quota);
    todaysPurchases->bought = static_cast<uint16_t>(bought);
  }
}

// Handles the reply to a purchase from the treasure house.
void Recv_NET_GS_SHOP_PURCHASE(Net::Reader& in) {
  const uint8_t kind = in.U8();
  const uint16_t id = in.U16();
  const uint16_t count = in.U16();
  const uint64_t uid = in.U64();

  const auto* row = tables().treasureHouseData.GetSTreasureHouseDataByItemID(id);
  auto* todaysPurchases = g_player.GetShopBuyItemLimitByTypeAndID(id, kind);
  if (row) recordTreasurePurchase(*row, id, count, todaysPurchases);
  const _RewardBase bought{.kind = kind, .id = id, .count = count, .uid = uid};
  addRewardByItemId({bought});
}

// Handles a list that says how many pieces of each item the player has bought in the treasure house today.
void Recv_NET_GS_SHOP_LOAD_LIMIT(Net::Reader& in) {
  const uint16_t count = in.U16();
  for (const _t_shop_info_limit& purchases : in.Records<_t_shop_info_limit>(count)) {
    g_player.InitShopBuyItemLimit(purchases);
  }
}

// --- Exchanging points for heroes, and special titles ---

// Handles the reply after the player has exchanged points, which are items, for a hero.
void Recv_NET_GS_SHOP_HEROEXCHANGE(Net::Reader& in) {
  constexpr uint16_t kExchangePoint = 1;  // item id
  const uint16_t heroId = in.U16();
  const uint64_t heroUid = in.U64();
  const uint64_t innateSkillUid = in.U64();
  const uint16_t pointsLeft = in.U16();

  g_player.PutHero(Data::CHero::CreateDropHero(heroId, heroUid), innateSkillUid);
  if (const Data::CItem* points = g_player.GetItemById(kExchangePoint)) g_player.SetPile(points->uid, pointsLeft);
}

// Handles the list of all players who have a special title.
void Recv_NET_GS_SHOP_SPECIAL_TITLE(Net::Reader& in) {
  const uint8_t count = in.U8();
  Data::g_arena.SpecialTitleData = in.Records<_SSpecialTitleData>(count);
}

}  // namespace

void registerShop(MessageTable& table) {
  table.Register(1, Recv_NET_GS_SHOP_SHAKE);
  table.Register(2, Recv_NET_GS_SHOP_LOTTERY);
  table.Register(3, Recv_NET_GS_SHOP_PURCHASE);
  table.Register(4, Recv_NET_GS_SHOP_LOAD_LIMIT);
  table.Register(6, Recv_NET_GS_SHOP_HEROEXCHANGE);
  table.Register(10, Recv_NET_GS_SHOP_RANDOMSHOP_VIEW);
  table.Register(11, Recv_NET_GS_SHOP_RANDOMSHOP_AUTOFRESH);
  table.Register(12, Recv_NET_GS_SHOP_RANDOMSHOP_FRESH);
  table.Register(13, Recv_NET_GS_SHOP_RANDOMSHOP_BUY);
  table.Register(14, Recv_NET_GS_SHOP_HONOUREXC_VIEW);
  table.Register(15, Recv_NET_GS_SHOP_HONOUREXC_AUTOFRESH);
  table.Register(16, Recv_NET_GS_SHOP_HONOUREXC_FRESH);
  table.Register(17, Recv_NET_GS_SHOP_HONOUREXC_BUY);
  table.Register(26, Recv_NET_GS_SHOP_VIPSHOP_VIEW);
  table.Register(27, Recv_NET_GS_SHOP_VIPSHOP_FRESH);
  table.Register(28, Recv_NET_GS_SHOP_VIPSHOP_BUY);
  table.Register(34, Recv_NET_GS_SHOP_SPECIAL_TITLE);
}

}  // namespace Halvorn::GameNet
