#pragma once

#include <array>

#include "Classes/Base/Popups.h"
#include "Classes/Requests/Heroes.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

constexpr int kMostSilverTrainings = 500;

// Cultivates a partner once or ten times, in one of four modes. Ticks say which results the player wants to have.
class CMercenaryOptSetting : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/wj/MercenaryOptSetting.layout"};
  CMercenaryOptSetting();
  void Initialize(uint64_t hero, int mode);
  void updateLayer() override;

 private:
  static constexpr size_t kOptions = 5;
  void OnBtn_Option_Click(engine::Node* box);
  void train(bool ten);
  bool canPay(int64_t price, int times) const;  // a tip says why not

  uint64_t hero_ = 0;
  int mode_ = 1;
  std::array<bool, kOptions> options_{};  // the first one wants at least two of the others
  Parts<engine::CheckBox, kOptions> boxes_{this, "m_pItemNode_", 1};
  Part<engine::Label> m_lbMercenaryPYOTitle{this, "m_lbMercenaryPYOTitle"}, m_pText_Tip{this, "m_pText_Tip"};
  Part<engine::Label> losses{this, "losses"};
  Part<engine::Label> m_pSliverOneCostLabel{this, "m_pSliverOneCostLabel"};
  Part<engine::Label> m_pSliverTenCostLabel{this, "m_pSliverTenCostLabel"};
  Part<engine::Sprite> coinOne{this, "coinOne"}, coinTen{this, "coinTen"};
};

}  // namespace Halvorn
