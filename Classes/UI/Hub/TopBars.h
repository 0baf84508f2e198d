#pragma once

#include <string>

#include "Classes/Base/Bars.h"
#include "engine/BitmapLabel.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// A line of news running over the top of the screen; between the news, hints for players.
class CMainTopLayer : public CGameLayer {
 public:
  CMainTopLayer();
  void update(float) override;

 private:
  void choose();  // what runs next
  bool chooseFound();
  void chooseHint();
  void start(const std::string& text);

  // The text ends where the line is; what somebody has found, and how many of it, follow in the colour of its quality.
  Part<engine::Label> mRunLightLabel{this, "mRunLightLabel"};
  Part<engine::Label> mRunLightLabel2{this, "mRunLightLabel2"};
  Part<engine::Label> mRunLightLabel3{this, "mRunLightLabel3"};
  float x_ = 480;
  int hint_ = 0;
  std::string lastNews_;  // of the server; they run once more after others have run
  bool newsRan_ = true;
};

// What the player can spend, and the title of the page.
class CMainTopLayerX : public CurrencyBar {
 public:
  CMainTopLayerX();
  void UpdateRoleInfo() override;
  void updateLabelInfo(int titleText) override;
  void updateBgAndPosition(bool compact) override;

 private:
  Part<engine::Label> mRoleName{this, "mRoleName"};
  Part<engine::Label> mYuanBao{this, "mYuanBao"};
  Part<engine::Label> mSilver{this, "mSilver"};
  Part<engine::BitmapLabel> mVipLevel{this, "mVipLevel"};
  Part<engine::Label> m_lb_FuncName{this, "m_lb_FuncName"};
  Part<engine::Sprite> m_pSpriteBg{this, "m_pSpriteBg"};
  Part<engine::Node> m_pNode{this, "m_pNode"};
  Part<engine::Sprite> m_pSpritePlus{this, "m_pSpritePlus"};
  Part<engine::Button> m_pBtnAddIngots{this, "m_pBtnAddIngots"};
};

}  // namespace Halvorn
