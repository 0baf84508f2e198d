#include "Classes/Replies/Shop.h"

#include <algorithm>

#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/Popups.h"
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
#include "Classes/UI/Shop/GoodsShop.h"
#include "Classes/UI/Shop/ShoppingMallLayer.h"
#include "Classes/UI/Skills/SkillLotteryLayer.h"
#include "sdk/Analytics.h"

namespace Halvorn::GameNet {

using Data::g_player;

namespace {

using Goods = Data::CPlayer::ShopGoods;

namespace texts {
constexpr uint32_t shaken = 213, exchanged = 554, bought = 797;
}

constexpr uint16_t kEverything = 0xFFFF;  // in place of one of the goods

// The mall's goods lie in a tab of the events, too.
void mallChanged() { goodsChanged<CShoppingMallLayer, CChongzhiGiftLayer>(); }
Goods readMall(Net::Reader& in) {
  return readGoods<CShoppingMallLayer, CChongzhiGiftLayer>(in, in.U8(), g_player.GetSJMBParam());
}
Goods readHonourShop(Net::Reader& in) {
  return readGoods<CChallengeShopLayer>(in, in.U8(), g_player.GetHonourSJMBParam());
}

// --- What is on offer ---

void Recv_NET_GS_SHOP_RANDOMSHOP_VIEW(Net::Reader& in) {
  g_player.shopRefreshes = in.U16();
  Data::g_shop.shopRefreshIndex = in.U8();
  g_player.SetSJMBParam(readMall(in));
  if (!g_player.GetSJMBParam().empty()) g_player.shopsStale = false;
}
// A refresh brings no count, and the next one costs more.
void Recv_NET_GS_SHOP_RANDOMSHOP_FRESH(Net::Reader& in) {
  ++g_player.shopRefreshes;
  g_player.SetSJMBParam(readMall(in));
  g_player.shopsStale = false;
}
void Recv_NET_GS_SHOP_RANDOMSHOP_AUTOFRESH(Net::Reader&) {
  ++Data::g_shop.shopRefreshIndex;
  g_player.shopsStale = true;
  mallChanged();
  requestStaleGoods(Wait::None);
}

void Recv_NET_GS_SHOP_HONOUREXC_VIEW(Net::Reader& in) {
  g_player.honourShopRefreshes = in.U16();
  in.Skip(1);
  g_player.SetHonourSJMBParam(readHonourShop(in));
}
void Recv_NET_GS_SHOP_HONOUREXC_FRESH(Net::Reader& in) {
  ++g_player.honourShopRefreshes;
  g_player.SetHonourSJMBParam(readHonourShop(in));
}
void Recv_NET_GS_SHOP_HONOUREXC_AUTOFRESH(Net::Reader&) {
  g_player.shopsStale = true;
  goodsChanged<CChallengeShopLayer>();
  requestGoods(GoodsOf::HonourShop);
}

void Recv_NET_GS_SHOP_VIPSHOP_VIEW(Net::Reader& in) {
  g_player.vipShopRefreshes = in.U16();
  in.Skip(1);
  g_player.SetVIPSJMBParam(readGoods<CShoppingMallLayer>(in, in.U8(), g_player.GetVIPSJMBParam()));
}
// The new goods follow by themselves.
void Recv_NET_GS_SHOP_VIPSHOP_FRESH(Net::Reader&) {}

}  // namespace

void readPurchase(Net::Reader& in, Goods& goods, uint32_t tipText) {
  const uint16_t id = in.U16(), number = in.U16();
  const bool isAll = id == kEverything;
  for (_SJMBItemParam& offer : goods) {
    if (isAll) offer.stock = 0;
    if (offer.goodsId == id) offer.stock = number;
  }
  for (const Reward& reward : ReadRewards(in, isAll ? number : 1, RewardStats::AfterEachReward)) {
    addRewardByItemId(reward);
  }
  showTip(tipText);
}

namespace {

void Recv_NET_GS_SHOP_RANDOMSHOP_BUY(Net::Reader& in) { readPurchase(in, g_player.GetSJMBParam(), texts::bought); }
void Recv_NET_GS_SHOP_HONOUREXC_BUY(Net::Reader& in) {
  readPurchase(in, g_player.GetHonourSJMBParam(), texts::exchanged);
}
void Recv_NET_GS_SHOP_VIPSHOP_BUY(Net::Reader& in) { readPurchase(in, g_player.GetVIPSJMBParam(), texts::bought); }

void Recv_NET_GS_SHOP_SHAKE(Net::Reader& in) {
  g_player.moneyTreeShakes = in.U32();
  const uint32_t gained = in.U32(), spent = in.U32();
  addClamped(g_player.silver, gained);
  g_player.ingots -= std::min(spent, g_player.ingots);
  showTip(texts::shaken, gained);
  Sound::playEffect("sound/s_moneytree.mp3");
  if (auto* mall = findWaitingScreen<CShoppingMallLayer>()) mall->treeShaken();
}

// --- Draws ---

void countDraw(const RequestedDraw& asked) {
  const bool isSilver = asked.kind == Draw::ForSilver, isTen = asked.kind == Draw::TenForIngots;
  const auto* prices = tables().pointMoneyData.GetPointMoneyDataByIndex(isSilver ? 0 : 1);
  if (!prices) return;
  Data::ShopState& shop = Data::g_shop;
  if (isSilver) {
    g_player.silverDrawsLeft -= std::min<uint16_t>(1, g_player.silverDrawsLeft);
    shop.SilverPointCoolTime = prices->freeAfter;
    return;
  }
  ++g_player.ingotDrawsMade;
  // The servers know best which draw was free, or cheaper; the money comes before the answer.
  const int64_t paid = int64_t{asked.ingots} - g_player.ingots;
  if (paid >= (isTen ? prices->tenPrice : prices->price)) return;
  (isTen ? shop.TenDrawsCoolTime : shop.GoldPointCoolTime) = prices->freeAfter;
  if (!isTen) shop.isFreeDrawTomorrow = true;
}

void Recv_NET_GS_SHOP_LOTTERY(Net::Reader&) {
  const auto* draw = findRequestContext<RequestedDraw>();
  if (draw) countDraw(*draw);
  if (auto* books = findWaitingScreen<CSkillLotteryLayer>()) return books->openResultLayer();
  if (Data::g_drops.DropHero.empty()) return showRewardTips(g_player.lastItemDrops);
  openOrReplace<CGetPointHeroLayer>(draw && draw->kind == Draw::ForIngots);
}

// --- Goods with a fixed price, and a limit for each day ---

void Recv_NET_GS_SHOP_PURCHASE(Net::Reader& in) {
  constexpr int kCheaperAtFirst = 3;
  const uint8_t kind = in.U8();
  const uint16_t id = in.U16(), count = in.U16();
  const uint64_t uid = in.U64();
  const auto* row = tables().treasureHouseData.GetSTreasureHouseDataByItemID(id);
  auto* limit = g_player.GetShopBuyItemLimitByTypeAndID(id, kind);
  if (row) {
    const auto vip = std::min<size_t>(g_player.vipLevel, row->quotas.size() - 1);
    const int quota = row->quotas[vip], left = limit ? quota - limit->bought : 0;
    const int cheaper = row->limitKind == kCheaperAtFirst ? std::clamp<int>(left, 0, count) : 0;
    analytics::reportPurchase(std::to_string(id), count, cheaper * row->quotaPrice + (count - cheaper) * row->price);
    if (row->limitKind != 0 && limit) {
      limit->bought = static_cast<uint16_t>(std::clamp<int>(limit->bought + count, 0, quota));
    }
  }
  addRewardByItemId({{.kind = kind, .id = id, .count = count, .uid = uid}});
}
void Recv_NET_GS_SHOP_LOAD_LIMIT(Net::Reader& in) {
  for (const _t_shop_info_limit& limit : in.Records<_t_shop_info_limit>(in.U16())) {
    g_player.InitShopBuyItemLimit(limit);
  }
}

// A hero for exchange points, which are an item.
void Recv_NET_GS_SHOP_HEROEXCHANGE(Net::Reader& in) {
  constexpr uint16_t kPoints = 1;
  const uint16_t id = in.U16();
  const uint64_t uid = in.U64(), skill = in.U64();
  const uint16_t left = in.U16();
  g_player.PutHero(Data::CHero::CreateDropHero(id, uid), skill);
  if (const Data::CItem* points = g_player.GetItemById(kPoints)) g_player.SetPile(points->uid, left);
}

void Recv_NET_GS_SHOP_SPECIAL_TITLE(Net::Reader& in) {
  Data::g_arena.SpecialTitleData = in.Records<_SSpecialTitleData>(in.U8());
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
