#pragma once

#include "Classes/Base/Popups.h"
#include "Classes/Extern/Things.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/ScrollView.h"

namespace Halvorn {

// What an item is, and for the player's own the place where it is used.
class CToolInfoLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/dj/ToolnfoLayer.layout", .fadeInSeconds = 0.3f};

  CToolInfoLayer();
  void Initialize(const Thing& item);
  void updateLayer() override;

 private:
  void OnBtn_Use_Click();
  void OnBtn_UseMore_Click();
  void use(int32_t most, int merges);

  Part<engine::Node> mGoodsImg{this, "mGoodsImg"};
  Part<engine::Label> mTTFGoodsName{this, "mTTFGoodsName"};
  Part<engine::ScrollView> mGoodsInfo{this, "mGoodsInfo"};
  Part<engine::Label> m_pNum{this, "m_pNum"};
  Part<engine::Label> m_pRaceName{this, "m_pRaceName"};
  Part<engine::Button> m_pBtnUse{this, "m_pBtnUse"};
  Part<engine::Button> m_pBtnUseMore{this, "m_pBtnUseMore"};
  Part<engine::Button> m_pBtnJinjie{this, "m_pBtnJinjie"};
  Part<engine::Button> m_pBtnClosed2{this, "m_pBtnClosed2"};
  Thing item_;
};

}  // namespace Halvorn
