#pragma once

#include <cstdint>

#include "Classes/Base/Popups.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Records.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/ScrollView.h"

namespace Halvorn {

std::vector<Thing> thingsIn(const GameNet::_SDBMail& mail);

// A mail: what it says, and what comes with it.
class CMailInfoLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/GnMailInfoLayer.layout", .tag = 3001};

  CMailInfoLayer();
  void Initialize(uint32_t mail);
  void updateLayer() override;

 private:
  void showGoods(const std::vector<Thing>& things);
  void OnBtn_Get_Click();

  uint32_t mail_ = 0;
  Part<engine::Label> mMailTitle{this, "mMailTitle"}, mMailInfo{this, "mMailInfo"};
  Part<engine::Node> m_pSpriteTitleBG{this, "m_pSpriteTitleBG"};
  Part<engine::Node> p_arrowLeft{this, "p_arrowLeft"}, p_arrowRight{this, "p_arrowRight"};
  Part<engine::ScrollView> goods{this, "goods"};
  Part<engine::Button> mBtnGet{this, "mBtnGet"}, mBtnReturn{this, "mBtnReturn"};
};

}  // namespace Halvorn
