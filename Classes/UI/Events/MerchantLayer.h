#pragma once

#include <functional>

#include "Classes/Extern/RowList.h"
#include "Classes/Extern/Things.h"
#include "Classes/UI/Events/BoardEvent.h"

namespace Halvorn {

// Row in the list of the merchant's offers: one or two things that the player gives, and one that he gets for them.
class CMerchantItem : public CGameLayer {
 public:
  CMerchantItem();
  // `onExchange` is called after a tap on the button. If the player can't make the exchange now, the button looks
  // disabled. A tap still works then, so that `onExchange` can show the reason.
  void Initialize(const _SMerchantConfigData& offer, bool canExchange, std::function<void()> onExchange);

 private:
  Parts<engine::Node, 3> things_{this, "m_pCostItem0", 1};  // the player gives the first two, and gets the third
  Part<engine::Button> m_pBtn_Exchange{this, "m_pBtn_Exchange"};
  std::function<void()> onExchange_ = [] {};
};

// Popup of the travelling merchant, a board event in which the player exchanges goods for other goods. The number of
// exchanges is limited.
class CMerchantLayer : public CBoardEvent {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/Active/MerchantLayer.layout"};

  CMerchantLayer();
  void onNodeLoaded() override;
  void updateLayer() override;

 private:
  void onInitialized() override;
  void updateTime() override;
  engine::Ref<engine::Node> makeRow(int index);
  void exchange(const _SMerchantConfigData& offer);
  int64_t exchangesLeft() const;

  Part<engine::Label> m_pRetainNum{this, "m_pRetainNum"};  // exchanges left
  Part<engine::Layer> m_pContainer{this, "m_pContainer"};  // placeholder of offerRows_
  engine::Ref<RowList> offerRows_;
  bool isEndShown_ = false;  // whether the popup shows that the event is over
};

// Shows a tip after a successful exchange. Its second line says what the player has received. This line is missing if
// the client doesn't know the thing.
void showExchangeTips(const Thing& received);

}  // namespace Halvorn
