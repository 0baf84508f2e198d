#include "Classes/UI/Arena/CrossRealmHumanShopLayer.h"

#include "Classes/Base/ScreenTools.h"
#include "Classes/GameLogic/State/Arena.h"
#include "Classes/NetWork/Request.h"

namespace Halvorn {
namespace {

constexpr uint32_t kPoints = 1502;

const GoodsShop kSeasonShop{
    .goods = [] { return &Data::g_arena.CrossShop; },
    .request =
        [](const GoodsShop::Goods& goods) {
          return GameNet::Request(2, 86, 6).U16(goods.goodsId).U32(goods.id).Send(GameNet::Wait::SpinnerAfterSecond);
        },
    .event = "跨服战商店购买"};

}  // namespace

CCrossRealmHumanShopLayer::CCrossRealmHumanShopLayer() {}

void CCrossRealmHumanShopLayer::onNodeLoaded() { goods_ = goodsList(m_pShopContainLayer, kSeasonShop); }

void CCrossRealmHumanShopLayer::requestData() {
  GameNet::Request(2, 85).Send(GameNet::Wait::SpinnerAfterSecond, GameNet::ScreenRefresh{});
}

void CCrossRealmHumanShopLayer::updateLayer() {
  setText(m_ShopTips, kPoints, +Data::g_arena.PVPInfo.points);
  goods_->setCount(kSeasonShop.rows());
  empty->setVisible(goods_->count() == 0);
}

}  // namespace Halvorn
