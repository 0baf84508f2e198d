#pragma once

#include <deque>

#include "Classes/Extern/RowList.h"
#include "Classes/Extern/Things.h"
#include "Classes/UI/Events/BoardEvent.h"

namespace Halvorn {

// One thing for up to two others.
class CMerchantItem : public CGameLayer {
 public:
  CMerchantItem();
  // Dimmed when the player cannot have it now; a tap then says why.
  void Initialize(const _SMerchantConfigData& offer, bool dimmed, std::function<void()> exchange);

 private:
  std::deque<Part<engine::Node>> slots_;
  Part<engine::Button> m_pBtn_Exchange{this, "m_pBtn_Exchange"};
  std::function<void()> exchange_ = [] {};
};

// The travelling merchant barters, a limited number of times in all.
class CMerchantLayer : public CBoardEvent {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/Active/MerchantLayer.layout"};

  CMerchantLayer();
  void onNodeLoaded() override;
  void updateLayer() override;

 private:
  void build() override;
  void updateTime() override;
  engine::Ref<engine::Node> makeRow(int index);
  void exchange(const _SMerchantConfigData& offer);
  int64_t exchangesLeft() const;

  Part<engine::Label> m_pRetainNum{this, "m_pRetainNum"};
  Part<engine::Layer> m_pContainer{this, "m_pContainer"};
  engine::Ref<RowList> offers_;
  bool wasOver_ = false;
};

void showExchangeTips(const Thing& product);  // none for what could not be had

}  // namespace Halvorn
