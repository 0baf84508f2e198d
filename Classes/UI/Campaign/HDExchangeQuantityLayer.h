#pragma once

#include <cstdint>

#include "Classes/Base/Popups.h"
#include "engine/Label.h"

namespace Halvorn {

struct HeraldryExchangeData;

// Popup in which the player chooses how often to make an exchange of heraldry for items.
class CHDExchangeQuantityLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/hd/HDExchangeQuantityLayer.layout"};

  CHDExchangeQuantityLayer();
  void Initialize(const HeraldryExchangeData& exchange, int maxCount);
  void updateLayer() override;

 private:
  void onCountChosen(int newCount);
  void setCount(int count);
  int64_t totalPrice() const;
  bool hasEnoughHeraldry() const;
  void OnBtn_Exchange_Click();

  const HeraldryExchangeData* exchange_ = nullptr;
  int maxCount_ = 1;
  int count_ = 1;

  Part<engine::Label> m_ExchangeQuantity{this, "m_ExchangeQuantity"};
  Part<engine::Label> m_TipsText{this, "m_TipsText"};                   // price and items
  Part<engine::Node> m_ExchangeLimitTips{this, "m_ExchangeLimitTips"};  // "too little heraldry"
};

}  // namespace Halvorn
