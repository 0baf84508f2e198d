/*
 * Fills one slot of a shop's list and passes taps on its button to the shop. Initialize chooses
 * one of three states: hidden if the shop has no such slot, the empty panel if the offer can't be
 * shown, or the full panel, which showGoods and showPrice fill. It also keeps a copy of the offer,
 * which OnBtn_Buy_Click later compares with the shop's current one.
 */
#include "Classes/UI/Shop/GoodsLayer.h"

#include <string>

#include "Classes/Base/Pictures.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Extern/Things.h"

namespace Halvorn {
namespace {

namespace texts {
constexpr uint32_t piecesLeft = 866, piece = 867, seasonPoints = 1487;
}

constexpr float kTextWidth = 122;

// Returns the text of the price: "100", or "100/件" if the goods are sold one by one. Only season points have no
// picture, so a price in season points begins with their name. This name isn't the one in
// CurrencyInfo::nameText.
std::string priceText(const GoodsShop::Offer& offer) {
  const GoodsShop::CurrencyInfo& currency = GoodsShop::currencyOf(offer);
  std::string text;
  if (!currency.picture) text = GameString(texts::seasonPoints) + std::string(":");
  text += std::to_string(offer.price);
  if (currency.sellsSinglePieces) text += std::string("/") + GameString(texts::piece);
  return text;
}

}  // namespace

CGoodsLayer::CGoodsLayer() { onClick("OnBtn_Buy_Click", &CGoodsLayer::OnBtn_Buy_Click); }

void CGoodsLayer::Initialize(const GoodsShop& shop, size_t slot) {
  shop_ = &shop;
  slot_ = slot;
  const GoodsShop::Offer* offer = shop.findOffer(slot);
  setVisible(offer != nullptr);
  if (!offer) return;

  shownOffer_ = *offer;
  const bool hasGoods = GoodsShop::canShow(*offer);
  m_pFull->setVisible(hasGoods);
  m_pEmpty->setVisible(!hasGoods);
  if (!hasGoods) return;

  const bool isSoldOut = offer->stock == 0;
  m_pBtnBuy->setVisible(!isSoldOut);
  m_pSaled->setVisible(isSoldOut);
  showGoods(*offer);
  showPrice(*offer);
}

void CGoodsLayer::showGoods(const GoodsShop::Offer& offer) {
  const bool sellsSinglePieces = GoodsShop::currencyOf(offer).sellsSinglePieces;
  // The count that belongs to one purchase. A stock of 5 gives 5 if it is sold at once, and 1 if
  // it is sold by the piece, where m_PNum shows the 5 instead.
  const int soldAtOnce = sellsSinglePieces ? 1 : offer.stock;
  const Thing goods = Thing::fromRecord(offer.type, offer.id, soldAtOnce);
  showThing(m_Icon, goods);

  const ThingLook look = lookOf(goods);
  m_pGoodsName->setText(look.name);
  m_pGoodsName->setColor(nameColor(look));
  shrinkToWidth(m_pGoodsName, kTextWidth);

  const bool showsStock = sellsSinglePieces && offer.stock > 0;
  m_PNum->setText(showsStock ? gameText(texts::piecesLeft, offer.stock) : "");
}

void CGoodsLayer::showPrice(const GoodsShop::Offer& offer) {
  const bool hasDiscount = offer.discount >= 1 && offer.discount <= 9;  // tenths of the usual price
  m_pDiscount->setVisible(hasDiscount && offer.stock > 0);
  if (hasDiscount) m_pDiscount->setPicture(formatText(g_szTemplateDiscountIconFile, offer.discount));

  constexpr float kPictureWidth = 28;
  const char* currencyPicture = GoodsShop::currencyOf(offer).picture;
  const float pictureWidth = currencyPicture ? kPictureWidth : 0;
  m_pPriceIcon->setVisible(currencyPicture != nullptr);
  if (currencyPicture) m_pPriceIcon->setPicture(currencyPicture);
  m_pCost->setText(priceText(offer));
  // Beside a picture, the price has 122 - 28 = 94 units of width. Without one, it has all 122.
  shrinkToWidth(m_pCost, kTextWidth - pictureWidth);

  // The picture and the price are centred together.
  constexpr float kGap = 2;
  // The width depends on the new text and its scale, so this must come after setText and
  // shrinkToWidth.
  const float priceWidth = m_pCost->size().width * m_pCost->scaleX();
  const float left = (size().width - pictureWidth - priceWidth) / 2;
  m_pPriceIcon->setX(left + pictureWidth / 2 - kGap);
  m_pCost->setX(left + pictureWidth);
}

void CGoodsLayer::OnBtn_Buy_Click() {
  if (isWaitingForReply()) return;

  const GoodsShop::Offer* offer = shop_->findOffer(slot_);
  const bool isStillOffered = offer && GoodsShop::isSame(*offer, shownOffer_);
  // The slot may be gone by now, or hold another offer. A changed stock alone doesn't stop the
  // tap, because isSame ignores it. The shop gets the current record and checks its stock.
  if (!isStillOffered) return;

  playClickSound();
  shop_->buy(*offer);
}

}  // namespace Halvorn
