#include "Classes/UI/Arena/ChallengeShopLayer.h"

#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Requests/Shop.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t sureToRefresh = 769, refresh = 993;
}

const GoodsShop kHonourShop{.goods = [] { return &g_player.GetHonourSJMBParam(); },
                            .request = [](const GoodsShop::Goods& goods) { return buyStack(17, goods); },
                            .event = "荣誉商品兑换",
                            .requestAll = GameNet::buyAllOfHonourShop,
                            .eventOfAll = "荣誉商店兑换所有"};

}  // namespace

CChallengeShopLayer::CChallengeShopLayer() {
  onClick("OnBtn_ShopRefresh_Click", &CChallengeShopLayer::OnBtn_ShopRefresh_Click);
  onClick("OnBtn_BuyAll_Click", &CChallengeShopLayer::OnBtn_BuyAll_Click);
}

void CChallengeShopLayer::onNodeLoaded() { goods_ = goodsList(m_pShopContain, kHonourShop); }

void CChallengeShopLayer::requestData() { GameNet::requestGoods(GameNet::GoodsOf::HonourShop); }

void CChallengeShopLayer::updateLayer() {
  m_ShopTips->setText(std::to_string(g_player.honour));
  shrinkToWidth(m_ShopTips, 90);
  goods_->setCount(kHonourShop.rows());
  empty->setVisible(goods_->count() == 0);
}

void CChallengeShopLayer::OnBtn_ShopRefresh_Click() {
  constexpr int kOfArena = 2;
  if (isWaitingForReply()) return;
  playClickSound();
  const int price = tables().refreshCostByCount.GetRefreshCostByCount(kOfArena, g_player.honourShopRefreshes + 1);
  if (price < 1) return ShowSystemTips("error");
  showConfirmationBox({.text = gameText(texts::sureToRefresh, price), .title = GameString(texts::refresh), .yes = [] {
                         if (GameNet::refreshHonourShop()) report("荣誉商店刷新");
                       }});
}

void CChallengeShopLayer::OnBtn_BuyAll_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  kHonourShop.offerAll();
}

}  // namespace Halvorn
