#pragma once

#include <functional>

#include "Classes/Extern/RowList.h"
#include "Classes/Extern/Things.h"
#include "Classes/UI/Events/BoardEvent.h"

namespace Halvorn {

// A row in the list of the merchant's offers: one or two things that the player gives, and one that he gets for them.
class CMerchantItem : public CGameLayer {
 public:
  CMerchantItem();
  // `onExchange` is called after a tap on the button. The button looks disabled if the player can't make the exchange
  // now, but it still works, so that `onExchange` can show the reason.
  void Initialize(const _SMerchantConfigData& offer, bool canExchange, std::function<void()> onExchange);

 private:
  Parts<engine::Node, 3> things_{this, "m_pCostItem0", 1};  // the last one is what the player gets
  Part<engine::Button> m_pBtn_Exchange{this, "m_pBtn_Exchange"};
  std::function<void()> onExchange_ = [] {};
};

// The popup of the travelling merchant, a board event: the player exchanges goods for other goods. The number of his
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
  Part<engine::Layer> m_pContainer{this, "m_pContainer"};  // placeholder of the list
  engine::Ref<RowList> offers_;
  bool hasShownEnd_ = false;  // whether all offers look disabled since the end of the event
};

// Shows that an exchange has succeeded, and what the player has received. The second line is missing if the client
// doesn't know the thing.
void showExchangeTips(const Thing& received);

}  // namespace Halvorn
