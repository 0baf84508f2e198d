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
constexpr uint32_t tooLittle = 552, noneLeft = 555, price = 556;
}

}  // namespace

CHDExchangeQuantityLayer::CHDExchangeQuantityLayer() {
  const auto change = [this](const char* button, auto count) {
    onClick(button, [this, count](engine::Node*) {
      playClickSound();
      choose(count());
    });
  };
  change("OnBtn_DownCount_Click", [this] { return count_ - 1; });
  change("OnBtn_UpCount_Click", [this] { return count_ + 1; });
  change("OnBtn_Max_Click", [this] { return most_; });
  onClick("OnBtn_Exchange_Click", &CHDExchangeQuantityLayer::OnBtn_Exchange_Click);
}

void CHDExchangeQuantityLayer::Initialize(const HeraldryExchangeData& goods, int most) {
  goods_ = &goods;
  most_ = most;
  choose(1);
}

void CHDExchangeQuantityLayer::choose(int count) {
  count_ = std::clamp(count, 1, most_);
  updateLayer();
}

void CHDExchangeQuantityLayer::updateLayer() {
  if (!goods_) return;
  const std::string name = lookOf({Thing::Item, goods_->item}).name;
  m_ExchangeQuantity->setText(formatText("%d", count_));
  m_TipsText->setText(gameText(texts::price, goods_->price * count_, name + "*", goods_->count * count_));
  m_ExchangeLimitTips->setVisible(!canPay());
}

bool CHDExchangeQuantityLayer::canPay() const {
  return static_cast<int64_t>(Data::g_player.heraldry) >= int64_t{goods_->price} * count_;
}

void CHDExchangeQuantityLayer::OnBtn_Exchange_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  if (!canPay()) return showTip(texts::tooLittle);
  if (heraldryExchangesLeft(*goods_) <= 0) return showTip(texts::noneLeft);
  GameNet::Send_NET_GS_Heraldry_Exchange(static_cast<uint8_t>(goods_->id), static_cast<uint8_t>(count_));
}

}  // namespace Halvorn
