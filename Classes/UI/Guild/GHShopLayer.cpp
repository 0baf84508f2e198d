#include "Classes/UI/Guild/GHShopLayer.h"

#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/United.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Shop/HDSJMBItemLayer.h"

namespace Halvorn {
namespace {

const GoodsShop kGuildShop{
    .goods = [] { return &Data::g_player.GetUnitedSJMBParam(); },
    .request =
        [](const GoodsShop::Goods& goods) {
          return GameNet::Request(21, 14, 4).U16(goods.goodsId).U16(1).Send(GameNet::Wait::SpinnerAfterSecond);
        },
    .event = "公会商店购买"};

}  // namespace

void CGHShopLayer::onNodeLoaded() { goods_ = goodsList(m_pShopContain, kGuildShop); }

void CGHShopLayer::requestData() {
  GameNet::Request(21, 13).Send(GameNet::Wait::SpinnerAfterSecond, GameNet::ScreenRefresh{});
}

void CGHShopLayer::updateLayer() {
  constexpr int kRowsAboveNote = 2;
  m_ShopTips->setText(std::to_string(Data::g_united.contribution));
  goods_->setCount(kGuildShop.rows());
  note->setVisible(goods_->count() <= kRowsAboveNote);
}

}  // namespace Halvorn
