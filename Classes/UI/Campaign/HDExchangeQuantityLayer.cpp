/*
 * Lets the player pick a number of exchanges and sends it as one request. Each change of the
 * number goes through setCount, which keeps it in range and redraws the price, the items and the
 * warning. Initialize must come before a tap on the exchange button, whose handler uses exchange_
 * without a null check.
 */
#include "Classes/UI/Campaign/HDExchangeQuantityLayer.h"

#include <algorithm>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/EventTables.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/Requests/Adventures.h"
#include "Classes/UI/Campaign/HDExchangeLayer.h"

namespace Halvorn {
namespace {

namespace texts {
constexpr uint32_t tooLittleHeraldry = 552, noExchangesLeft = 555, priceAndItems = 556;
}

}  // namespace

CHDExchangeQuantityLayer::CHDExchangeQuantityLayer() {
  onClick("OnBtn_DownCount_Click", [this](engine::Node*) { onCountChosen(count_ - 1); });
  onClick("OnBtn_UpCount_Click", [this](engine::Node*) { onCountChosen(count_ + 1); });
  onClick("OnBtn_Max_Click", [this](engine::Node*) { onCountChosen(maxCount_); });
  onClick("OnBtn_Exchange_Click", &CHDExchangeQuantityLayer::OnBtn_Exchange_Click);
}

// Keeps just the address of the exchange, so the table row must outlive the popup. maxCount must
// be at least 1, or the range for std::clamp in setCount is invalid.
void CHDExchangeQuantityLayer::Initialize(const HeraldryExchangeData& exchange, int maxCount) {
  exchange_ = &exchange;
  maxCount_ = maxCount;
  setCount(1);
}

void CHDExchangeQuantityLayer::onCountChosen(int newCount) {
  playClickSound();
  setCount(newCount);
}

void CHDExchangeQuantityLayer::setCount(int count) {
  // With a maximum of 5, a tap on "up" at 5 asks for 6 and stays at 5.
  count_ = std::clamp(count, 1, maxCount_);
  updateLayer();
}

void CHDExchangeQuantityLayer::updateLayer() {
  if (!exchange_) return;
  const int itemCount = exchange_->count * count_;
  const std::string itemName = lookOf({.kind = Thing::Item, .id = exchange_->item}).name;
  m_ExchangeQuantity->setText(formatText("%d", count_));
  m_TipsText->setText(gameText(texts::priceAndItems, totalPrice(), itemName + "*", itemCount));
  m_ExchangeLimitTips->setVisible(!hasEnoughHeraldry());
}

// Widened before the multiplication, so that a large price can't overflow an int.
int64_t CHDExchangeQuantityLayer::totalPrice() const { return int64_t{exchange_->price} * count_; }

bool CHDExchangeQuantityLayer::hasEnoughHeraldry() const { return int64_t{Data::g_player.heraldry} >= totalPrice(); }

void CHDExchangeQuantityLayer::OnBtn_Exchange_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  if (!hasEnoughHeraldry()) return showTip(texts::tooLittleHeraldry);
  if (heraldryExchangesLeft(*exchange_) <= 0) return showTip(texts::noExchangesLeft);
  // The count fits into a byte, because maxExchanges limits maxCount_ to 255.
  GameNet::Send_NET_GS_Heraldry_Exchange(static_cast<uint8_t>(exchange_->id), static_cast<uint8_t>(count_));
}

}  // namespace Halvorn
