#include "Classes/UI/Arena/CrossRealmHumanShopLayer.h"

#include "Classes/Base/ScreenTools.h"
#include "Classes/GameLogic/State/Arena.h"
#include "Classes/NetWork/Request.h"

namespace Halvorn {
namespace {

using GameNet::Request, GameNet::Wait;

enum SeasonRequest : uint8_t { ListGoods = 85, BuyGoods = 86 };

// Buys one piece of an offer. `goodsId` is the number of the offer, and `id` is the id of the goods in it.
bool requestPurchase(const GoodsShop::Offer& goods) {
  return Request(2, BuyGoods, 6).U16(goods.goodsId).U32(goods.id).Send(Wait::SpinnerAfterSecond);
}

const GoodsShop kSeasonShop{
    .goods = [] { return &Data::g_arena.CrossShop; }, .request = requestPurchase, .event = "跨服战商店购买"};

}  // namespace

void CCrossRealmHumanShopLayer::onNodeLoaded() { goods_ = createGoodsList(m_pShopContainLayer, kSeasonShop); }

void CCrossRealmHumanShopLayer::requestData() {
  Request(2, ListGoods).Send(Wait::SpinnerAfterSecond, GameNet::ScreenRefresh{});
}

void CCrossRealmHumanShopLayer::updateLayer() {
  constexpr uint32_t kPointsText = 1502;
  const uint32_t points = Data::g_arena.PVPInfo.points;
  setText(m_ShopTips, kPointsText, points);
  goods_->setCount(kSeasonShop.rows());
  empty->setVisible(goods_->count() == 0);
}

}  // namespace Halvorn
