#include "Classes/UI/Arena/ChallengeShopLayer.h"

#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Requests/Shop.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t sureToBuyAll = 713, sureToRefresh = 769, littleHonour = 770, refresh = 993, buyAll = 1010;
}

const GoodsShop kHonourShop{.goods = [] { return &g_player.GetHonourSJMBParam(); },
                            .request = [](const GoodsShop::Goods& goods) { return buyStack(17, goods); },
                            .event = "荣誉商品兑换"};

void buyAll() {
  int64_t total = 0;
  for (const GoodsShop::Goods& goods : g_player.GetHonourSJMBParam())
    if (goods.currency == GoodsShop::Honour && goods.stock != 0) total += goods.price;
  if (g_player.honour < total) return tip(texts::littleHonour);
  if (GameNet::buyAllOfHonourShop()) report("荣誉商店兑换所有");
}

}  // namespace

CChallengeShopLayer::CChallengeShopLayer() {
  onClick("OnBtn_ShopRefresh_Click", &CChallengeShopLayer::OnBtn_ShopRefresh_Click);
  onClick("OnBtn_BuyAll_Click", &CChallengeShopLayer::OnBtn_BuyAll_Click);
}

void CChallengeShopLayer::onNodeLoaded() { goods_ = goodsList(m_pShopContain, kHonourShop); }

void CChallengeShopLayer::askServer() { GameNet::askForGoods(GameNet::GoodsOf::HonourShop); }

void CChallengeShopLayer::updateLayer() {
  m_ShopTips->setText(std::to_string(g_player.honour));
  fitWidth(m_ShopTips, 90);
  goods_->setCount(kHonourShop.rows());
  empty->setVisible(goods_->count() == 0);
}

void CChallengeShopLayer::OnBtn_ShopRefresh_Click() {
  constexpr int kOfArena = 2;
  if (busy()) return;
  click();
  const int price = tables().refreshCostByCount.GetRefreshCostByCount(kOfArena, g_player.honourShopRefreshes + 1);
  if (price < 1) return ShowSystemTips("error");
  QuickBuyTips({.text = gameText(texts::sureToRefresh, price), .title = GameString(texts::refresh), .yes = [] {
                  if (GameNet::refreshHonourShop()) report("荣誉商店刷新");
                }});
}

void CChallengeShopLayer::OnBtn_BuyAll_Click() {
  if (busy()) return;
  click();
  if (!kHonourShop.hasGoods()) return;
  QuickBuyTips({.text = GameString(texts::sureToBuyAll), .title = GameString(texts::buyAll), .yes = buyAll});
}

}  // namespace Halvorn
