#include "Classes/UI/Shop/HDSJMBItemLayer.h"

#include <tuple>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Extern/Things.h"

namespace Halvorn {
namespace {

namespace texts {
constexpr uint32_t left = 866, piece = 867, points = 1487;
}

std::string priceOf(const GoodsShop::Goods& goods, const GoodsShop::Money& money) {
  std::string price = std::to_string(goods.price);
  if (!money.picture) price = GameString(texts::points) + (":" + price);
  if (money.byPiece) price += std::string("/") + GameString(texts::piece);
  return price;
}

// Whatever is left of them.
bool isSame(const GoodsShop::Goods& one, const GoodsShop::Goods& other) {
  const auto key = [](const GoodsShop::Goods& goods) {
    return std::tuple(+goods.goodsId, +goods.type, +goods.id, +goods.currency, +goods.price);
  };
  return key(one) == key(other);
}

}  // namespace

CGoodsLayer::CGoodsLayer() { onClick("OnBtn_Buy_Click", &CGoodsLayer::OnBtn_Buy_Click); }

void CGoodsLayer::Initialize(const GoodsShop& shop, size_t index) {
  shop_ = &shop;
  index_ = index;
  const GoodsShop::Goods* goods = shop.at(index);
  setVisible(goods != nullptr);
  if (!goods) return;
  shown_ = *goods;
  const bool isThere = GoodsShop::isKnown(*goods);
  m_pFull->setVisible(isThere);
  m_pEmpty->setVisible(!isThere);
  if (!isThere) return;

  const bool isSold = goods->stock == 0;
  const GoodsShop::Money& money = GoodsShop::moneyOf(*goods);
  const Thing thing = Thing::dropped(goods->type, goods->id, money.byPiece ? 1 : goods->stock);
  const ThingLook look = lookOf(thing);
  m_pGoodsName->setText(look.name);
  m_pGoodsName->setColor(colourOf(look));
  fitWidth(m_pGoodsName, 122);
  showThing(m_Icon, thing);
  m_PNum->setText(money.byPiece && !isSold ? gameText(texts::left, goods->stock) : "");
  const bool isCheaper = goods->discount >= 1 && goods->discount <= 9;
  m_pDiscount->setVisible(isCheaper && !isSold);
  if (isCheaper) m_pDiscount->setPicture(formatText("texture/picture/discount_0%d.png", +goods->discount));

  // Icon and price stand in the middle together.
  const float icon = money.picture ? 28 : 0;
  m_pPriceIcon->setVisible(money.picture != nullptr);
  if (money.picture) m_pPriceIcon->setPicture(money.picture);
  m_pCost->setText(priceOf(*goods, money));
  fitWidth(m_pCost, 122 - icon);
  const float left = (size().width - icon - m_pCost->size().width * m_pCost->scaleX()) / 2;
  m_pPriceIcon->setX(left + icon / 2 - 2);
  m_pCost->setX(left + icon);

  m_pBtnBuy->setVisible(!isSold);
  m_pSaled->setVisible(isSold);
}

void CGoodsLayer::OnBtn_Buy_Click() {
  const GoodsShop::Goods* goods = shop_->at(index_);
  if (busy() || !goods || !isSame(*goods, shown_)) return;
  click();
  shop_->buy(*goods);
}

void CHDSJMBItemLayer::Initialize(const GoodsShop& shop, size_t first) {
  for (size_t i = 0; i < goods_.size(); ++i)
    goods_[i]->Initialize(shop, first + i);
}

engine::Ref<RowList> goodsList(const engine::Ref<engine::Node>& place, const GoodsShop& shop) {
  return RowList::over(place, [&shop](int row) {
    const auto goods = readScreen<CHDSJMBItemLayer>("layout/hd/HDSJMBItemLayer.layout");
    if (goods) goods->Initialize(shop, 3 * static_cast<size_t>(row));
    return goods;
  });
}

}  // namespace Halvorn
