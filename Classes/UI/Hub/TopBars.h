#pragma once

#include <string>

#include "Classes/Base/Bars.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// A line of news running over the top of the screen; between the news, hints for players.
class CMainTopLayer : public CGameLayer {
 public:
  CMainTopLayer();
  const Binding& binding() const override;
  void update(float dt) override;

 private:
  void choose();  // what runs next

  engine::Ref<engine::Label> mRunLightLabel, mRunLightLabel2, mRunLightLabel3;  // text, object, count
  float x_ = 480;
  size_t hint_ = 0;
  std::string lastNews_;
  bool newsWaits_ = false;  // the last news come again after others went before them
};

// What the player can spend, and the title of the page.
class CMainTopLayerX : public CurrencyBar {
 public:
  const Binding& binding() const override;
  void UpdateRoleInfo() override;
  void updateLabelInfo(int titleText) override;
  void updateBgAndPosition(bool compact) override;

 private:
  engine::Ref<engine::Label> mRoleName, mYuanBao, mSilver, m_lb_FuncName;
  engine::Ref<engine::Node> m_pNode, m_pSpritePlus, m_pBtnAddIngots;
};

}  // namespace Halvorn
