/*
 * Connects the general goods list to the guild's shop. kGuildShop supplies the offers and the
 * purchase request, while the popup requests the goods and redraws contribution and rows from the
 * shared state.
 */
#include "Classes/UI/Guild/GHShopLayer.h"

#include "Classes/Base/ScreenTools.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/United.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Guild/GuildRequests.h"
#include "Classes/UI/Shop/HDSJMBItemLayer.h"

namespace Halvorn {
namespace {

using GameNet::Request, GameNet::Wait;

// The 4 is the size of the body in bytes, two U16 values, and must change with them.
bool requestPurchase(const GoodsShop::Offer& goods) {
  constexpr uint16_t kCount = 1;
  return Request(21, GuildRequest::BuyGoods, 4).U16(goods.goodsId).U16(kCount).Send(Wait::SpinnerAfterSecond);
}

// The offers are looked up at each call, because g_player may not be constructed yet when this
// constant is initialized.
const GoodsShop kGuildShop{
    .goods = [] { return &Data::g_player.GetUnitedSJMBParam(); }, .request = requestPurchase, .event = "公会商店购买"};

}  // namespace

void CGHShopLayer::onNodeLoaded() { goods_ = createGoodsList(m_pShopContain, kGuildShop); }

void CGHShopLayer::requestData() {
  Request(21, GuildRequest::ShopGoods).Send(Wait::SpinnerAfterSecond, GameNet::ScreenRefresh{});
}

void CGHShopLayer::updateLayer() {
  constexpr int kMostRowsAboveNote = 2;
  m_ShopTips->setText(std::to_string(Data::g_united.contribution));
  goods_->setCount(kGuildShop.rows());
  const bool hasRoomForNote = goods_->count() <= kMostRowsAboveNote;
  setShown(note, hasRoomForNote);
}

}  // namespace Halvorn
