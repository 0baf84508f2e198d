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

// Replies of the mall, the arena's shop (the "honour shop") and the VIP shop, and of draws: main id 12. Recharge.cpp
// handles the recharges, which have the same main id.
namespace Halvorn::GameNet {

using Data::g_player;

void handlePurchase(Net::Reader& in, Data::CPlayer::ShopGoods& goods, uint32_t tipText) {
  constexpr uint16_t kAllGoods = 0xFFFF;
  const uint16_t goodsId = in.U16();
  const bool areAllBought = goodsId == kAllGoods;

  size_t rewardCount = 1;
  if (areAllBought) {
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

  for (const Reward& reward : ReadRewards(in, rewardCount, RewardStats::BehindEach)) {
    addPurchase(reward);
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

// --- Goods of the mall ("random shop") ---

// The activity centre shows the mall's goods, too.
void onMallGoodsChanged() { onGoodsChanged<CShoppingMallLayer, CChongzhiGiftLayer>(); }

void readMallGoods(Net::Reader& in) {
  const uint8_t count = in.U8();
  g_player.SetSJMBParam(readGoods<CShoppingMallLayer, CChongzhiGiftLayer>(in, count, g_player.GetSJMBParam()));
}

// Handles the mall's goods, which the client has requested.
void Recv_NET_GS_SHOP_RANDOMSHOP_VIEW(Net::Reader& in) {
  g_player.shopRefreshes = in.U16();
  Data::g_shop.shopRefreshIndex = in.U8();
  readMallGoods(in);
  if (!g_player.GetSJMBParam().empty()) g_player.shopsStale = false;
}

// Handles new goods of the mall, for which the player has paid. The message doesn't contain the number of these
// refreshes, which decides the price of the next one.
void Recv_NET_GS_SHOP_RANDOMSHOP_FRESH(Net::Reader& in) {
  ++g_player.shopRefreshes;
  readMallGoods(in);
  g_player.shopsStale = false;
}

// Handles the announcement that the mall has changed its goods by itself.
void Recv_NET_GS_SHOP_RANDOMSHOP_AUTOFRESH(Net::Reader&) {
  ++Data::g_shop.shopRefreshIndex;
  g_player.shopsStale = true;
  onMallGoodsChanged();
  requestStaleGoods(Wait::None);
}

// --- Goods of the arena's shop ---

void readHonourGoods(Net::Reader& in) {
  const uint8_t count = in.U8();
  g_player.SetHonourSJMBParam(readGoods<CChallengeShopLayer>(in, count, g_player.GetHonourSJMBParam()));
}

// Handles the goods of the arena's shop, which the client has requested.
void Recv_NET_GS_SHOP_HONOUREXC_VIEW(Net::Reader& in) {
  g_player.honourShopRefreshes = in.U16();
  in.Skip(1);
  readHonourGoods(in);
}

// Handles new goods of the arena's shop, for which the player has paid.
void Recv_NET_GS_SHOP_HONOUREXC_FRESH(Net::Reader& in) {
  ++g_player.honourShopRefreshes;
  readHonourGoods(in);
}

// Handles the announcement that the arena's shop has changed its goods by itself.
void Recv_NET_GS_SHOP_HONOUREXC_AUTOFRESH(Net::Reader&) {
  g_player.shopsStale = true;
  onGoodsChanged<CChallengeShopLayer>();
  requestGoods(GoodsOf::HonourShop);
}

// --- Goods of the VIP shop ---

// Handles the goods of the VIP shop, which the client has requested.
void Recv_NET_GS_SHOP_VIPSHOP_VIEW(Net::Reader& in) {
  g_player.vipShopRefreshes = in.U16();
  in.Skip(1);
  const uint8_t count = in.U8();
  g_player.SetVIPSJMBParam(readGoods<CShoppingMallLayer>(in, count, g_player.GetVIPSJMBParam()));
}

// Ignores the reply to a paid refresh, because the server sends the new goods in the message for
// Recv_NET_GS_SHOP_VIPSHOP_VIEW.
void Recv_NET_GS_SHOP_VIPSHOP_FRESH(Net::Reader&) {}

// --- The money tree ---

// Handles a purchase of silver. The player has shaken the money tree, which gives silver for ingots.
void Recv_NET_GS_SHOP_SHAKE(Net::Reader& in) {
  g_player.moneyTreeShakes = in.U32();
  const uint32_t gainedSilver = in.U32();
  const uint32_t spentIngots = in.U32();

  addClamped(g_player.silver, gainedSilver);
  g_player.ingots -= std::min(spentIngots, g_player.ingots);
  showTip(texts::silverGained, gainedSilver);
  Sound::playEffect("sound/s_moneytree.mp3");
  if (auto* mall = findWaitingScreen<CShoppingMallLayer>()) mall->treeShaken();
}

// --- Draws ---

void countSilverDraw(const SPointMoneyInfo& prices) {
  if (g_player.silverDrawsLeft > 0) --g_player.silverDrawsLeft;
  Data::g_shop.SilverPointCoolTime = prices.freeAfter;
}

// Counts a draw for ingots. If it was free or cheaper, starts the time until the next such draw.
void countIngotDraw(const AskedDraw& draw, const SPointMoneyInfo& prices) {
  ++g_player.ingotDrawsMade;

  // The reply doesn't say what the draw has cost. The balance does, because the server has already sent the new one.
  const bool areTenDraws = draw.kind == Draw::TenForIngots;
  const int64_t fullPrice = areTenDraws ? prices.tenPrice : prices.price;
  const int64_t paid = int64_t{draw.ingots} - g_player.ingots;
  if (paid >= fullPrice) return;

  if (areTenDraws) {
    Data::g_shop.TenDrawsCoolTime = prices.freeAfter;
  } else {
    Data::g_shop.GoldPointCoolTime = prices.freeAfter;
    Data::g_shop.isFreeDrawTomorrow = true;
  }
}

void countDraw(const AskedDraw& draw) {
  constexpr int32_t kSilverRow = 0, kIngotRow = 1;
  const bool isForSilver = draw.kind == Draw::ForSilver;
  const auto* prices = tables().pointMoneyData.GetPointMoneyDataByIndex(isForSilver ? kSilverRow : kIngotRow);
  if (!prices) return;
  if (isForSilver) {
    countSilverDraw(*prices);
  } else {
    countIngotDraw(draw, *prices);
  }
}

// Handles the end of a draw. The heroes and skill books that the player has drawn have arrived before. The page for
// skill books uses the same draws as recruiting, but shows only the books.
void Recv_NET_GS_SHOP_LOTTERY(Net::Reader&) {
  const auto* draw = findRequestContext<AskedDraw>();
  if (draw) countDraw(*draw);

  if (auto* bookScreen = findWaitingScreen<CSkillLotteryLayer>()) return bookScreen->openResultLayer();
  if (Data::g_drops.DropHero.empty()) return showRewardTips(g_player.droppedItems);

  const bool canRepeatDraw = draw && draw->kind == Draw::ForIngots;
  openOrReplace<CGetPointHeroLayer>(canRepeatDraw);
}

// --- The treasure house: goods with fixed prices, of which the player can buy only so many each day ---

// Returns the price of a purchase. Some goods are cheaper as long as the player hasn't used up his quota for the day.
int32_t treasurePrice(const _STreasureHouse& row, int count, int quotaLeft) {
  constexpr int32_t kCheaperWithinQuota = 3;
  const int cheaperCount = row.limit == kCheaperWithinQuota ? std::clamp(quotaLeft, 0, count) : 0;
  return cheaperCount * row.quotaPrice + (count - cheaperCount) * row.price;
}

// Handles a purchase from the treasure house.
void Recv_NET_GS_SHOP_PURCHASE(Net::Reader& in) {
  const uint8_t kind = in.U8();
  const uint16_t id = in.U16();
  const uint16_t count = in.U16();
  const uint64_t uid = in.U64();

  const auto* row = tables().treasureHouseData.GetSTreasureHouseDataByItemID(id);
  auto* purchases = g_player.GetShopBuyItemLimitByTypeAndID(id, kind);
  if (row) {
    const auto vipLevel = std::min<size_t>(g_player.vipLevel, row->quotas.size() - 1);
    const int quota = row->quotas[vipLevel];
    const int quotaLeft = purchases ? quota - purchases->bought : 0;
    analytics::purchase(std::to_string(id), count, treasurePrice(*row, count, quotaLeft));

    const bool isLimited = row->limit != 0;
    if (isLimited && purchases) {
      purchases->bought = static_cast<uint16_t>(std::clamp<int>(purchases->bought + count, 0, quota));
    }
  }
  addPurchase({{.kind = kind, .id = id, .count = count, .uid = uid}});
}

// Handles the number of purchases from the treasure house that the player has made today, for each of its goods.
void Recv_NET_GS_SHOP_LOAD_LIMIT(Net::Reader& in) {
  const uint16_t count = in.U16();
  for (const _t_shop_info_limit& purchases : in.Records<_t_shop_info_limit>(count)) {
    g_player.InitShopBuyItemLimit(purchases);
  }
}

// --- Others ---

// Handles the exchange of points for a hero. The points are a pile of items.
void Recv_NET_GS_SHOP_HEROEXCHANGE(Net::Reader& in) {
  constexpr uint16_t kExchangePoints = 1;  // item id
  const uint16_t heroId = in.U16();
  const uint64_t heroUid = in.U64();
  const uint64_t innateSkillUid = in.U64();
  const uint16_t pointsLeft = in.U16();

  g_player.PutHero(Data::CHero::CreateDropHero(heroId, heroUid), innateSkillUid);
  if (const Data::CItem* points = g_player.GetItemById(kExchangePoints)) g_player.SetPile(points->uid, pointsLeft);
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
