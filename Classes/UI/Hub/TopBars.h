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
  void update(float dt) override;

 private:
  void choose();  // what runs next

  Part<engine::Label> mRunLightLabel{this, "mRunLightLabel"};
  Part<engine::Label> mRunLightLabel2{this, "mRunLightLabel2"};
  Part<engine::Label> mRunLightLabel3{this, "mRunLightLabel3"};  // text, object, count
  float x_ = 480;
  size_t hint_ = 0;
  std::string lastNews_;
  bool newsWaits_ = false;  // the last news come again after others went before them
};

// What the player can spend, and the title of the page.
class CMainTopLayerX : public CurrencyBar {
 public:
  void UpdateRoleInfo() override;
  void updateLabelInfo(int titleText) override;
  void updateBgAndPosition(bool compact) override;

 private:
  Part<engine::Label> mRoleName{this, "mRoleName"};
  Part<engine::Label> mYuanBao{this, "mYuanBao"};
  Part<engine::Label> mSilver{this, "mSilver"};
  Part<engine::Label> m_lb_FuncName{this, "m_lb_FuncName"};
  Part<engine::Node> m_pNode{this, "m_pNode"};
  Part<engine::Node> m_pSpritePlus{this, "m_pSpritePlus"};
  Part<engine::Node> m_pBtnAddIngots{this, "m_pBtnAddIngots"};
};

}  // namespace Halvorn
