#include "Classes/UI/Shop/GoodsLayer.h"

#include "Classes/Base/Pictures.h"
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
  const Thing thing = Thing::fromRecord(goods->type, goods->id, money.byPiece ? 1 : goods->stock);
  const ThingLook look = lookOf(thing);
  m_pGoodsName->setText(look.name);
  m_pGoodsName->setColor(nameColor(look));
  shrinkToWidth(m_pGoodsName, 122);
  showThing(m_Icon, thing);
  m_PNum->setText(money.byPiece && !isSold ? gameText(texts::left, goods->stock) : "");
  const bool isCheaper = goods->discount >= 1 && goods->discount <= 9;
  m_pDiscount->setVisible(isCheaper && !isSold);
  if (isCheaper) m_pDiscount->setPicture(formatText(g_szTemplateDiscountIconFile, +goods->discount));

  // Icon and price stand in the middle together.
  const float icon = money.picture ? 28 : 0;
  m_pPriceIcon->setVisible(money.picture != nullptr);
  if (money.picture) m_pPriceIcon->setPicture(money.picture);
  m_pCost->setText(priceOf(*goods, money));
  shrinkToWidth(m_pCost, 122 - icon);
  const float left = (size().width - icon - m_pCost->size().width * m_pCost->scaleX()) / 2;
  m_pPriceIcon->setX(left + icon / 2 - 2);
  m_pCost->setX(left + icon);

  m_pBtnBuy->setVisible(!isSold);
  m_pSaled->setVisible(isSold);
}

void CGoodsLayer::OnBtn_Buy_Click() {
  const GoodsShop::Goods* goods = shop_->at(index_);
  if (isWaitingForReply() || !goods || !GoodsShop::isSame(*goods, shown_)) return;
  playClickSound();
  shop_->buy(*goods);
}

}  // namespace Halvorn
