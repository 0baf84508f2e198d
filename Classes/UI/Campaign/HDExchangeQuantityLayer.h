#pragma once

#include "Classes/Base/Popups.h"
#include "engine/Label.h"

namespace Halvorn {

struct HeraldryExchangeData;

// How many of the goods the player wants for heraldry.
class CHDExchangeQuantityLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/hd/HDExchangeQuantityLayer.layout"};

  CHDExchangeQuantityLayer();
  void Initialize(const HeraldryExchangeData& goods, int most);
  void updateLayer() override;

 private:
  void choose(int count);
  bool canPay() const;
  void OnBtn_Exchange_Click();

  Part<engine::Label> m_TipsText{this, "m_TipsText"};
  Part<engine::Label> m_ExchangeQuantity{this, "m_ExchangeQuantity"};
  Part<engine::Node> m_ExchangeLimitTips{this, "m_ExchangeLimitTips"};
  const HeraldryExchangeData* goods_ = nullptr;
  int most_ = 1, count_ = 1;
};

}  // namespace Halvorn
