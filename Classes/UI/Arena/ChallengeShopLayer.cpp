/*
 * Fills the honour shop popup and handles its two buttons. One GoodsShop description serves both
 * the list and the purchase of everything, so they work on the same goods. onNodeLoaded creates
 * the list, and updateLayer then sets its row count from the player's current data. A refresh is
 * paid for only after a confirmation box.
 */
#include "Classes/UI/Arena/ChallengeShopLayer.h"

#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Requests/Shop.h"

namespace Halvorn {
namespace {

using Data::g_player;

enum ShopRequest : uint8_t { BuyHonourGoods = 17 };

namespace texts {
constexpr uint32_t otherGoods = 993, sureToPay = 769;
}

const GoodsShop kHonourShop{
    .goods = [] { return &g_player.GetHonourSJMBParam(); },
    .request = [](const GoodsShop::Offer& goods) { return buyWholeStock(BuyHonourGoods, goods); },
    .event = "荣誉商品兑换",
    .requestAll = GameNet::buyAllOfHonourShop,
    .eventOfAll = "荣誉商店兑换所有"};

// Pays for the replacement of the goods.
void refreshGoods() {
  // The event is reported only if the call returns true, so a refresh that wasn't sent isn't
  // counted.
  const bool isSent = GameNet::refreshHonourShop();
  if (isSent) report("荣誉商店刷新");
}

}  // namespace

CChallengeShopLayer::CChallengeShopLayer() {
  onClick("OnBtn_ShopRefresh_Click", &CChallengeShopLayer::OnBtn_ShopRefresh_Click);
  onClick("OnBtn_BuyAll_Click", &CChallengeShopLayer::OnBtn_BuyAll_Click);
}

void CChallengeShopLayer::onNodeLoaded() { goods_ = createGoodsList(m_pShopContain, kHonourShop); }

void CChallengeShopLayer::requestData() { GameNet::requestGoods(GameNet::GoodsOf::HonourShop); }

void CChallengeShopLayer::updateLayer() {
  constexpr float kHonourWidth = 90;
  m_ShopTips->setText(std::to_string(g_player.honour));
  shrinkToWidth(m_ShopTips, kHonourWidth);
  // Must precede the next line, which reads the count back from the list.
  goods_->setCount(kHonourShop.rows());
  empty->setVisible(goods_->count() == 0);
}

// Asks the player whether he wants to pay for other goods.
void CChallengeShopLayer::OnBtn_ShopRefresh_Click() {
  constexpr int kArenaShop = 2;  // number of the shop in the table of prices
  if (isWaitingForReply()) return;
  playClickSound();

  // Prices are looked up by the number of the coming refresh, counted from 1: after 2 refreshes,
  // the price for 3 applies.
  const int nextRefresh = g_player.honourShopRefreshes + 1;
  const int price = tables().refreshCostByCount.GetRefreshCostByCount(kArenaShop, nextRefresh);
  if (price < 1) return ShowSystemTips("error");  // the table has no price for this refresh
  showConfirmationBox(
      {.text = gameText(texts::sureToPay, price), .title = GameString(texts::otherGoods), .yes = refreshGoods});
}

void CChallengeShopLayer::OnBtn_BuyAll_Click() {
  // While a reply is pending, the tap is dropped without a sound.
  if (isWaitingForReply()) return;
  playClickSound();
  kHonourShop.askToBuyAll();
}

}  // namespace Halvorn
