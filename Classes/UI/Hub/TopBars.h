#pragma once

#include <string>

#include "Classes/Base/Bars.h"
#include "engine/BitmapLabel.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

// The two bars at the top of the screen.
namespace Halvorn {

// The news line: texts that run from right to left, one after the other. They are announcements of the server, or hints
// for players if there is no announcement.
class CMainTopLayer : public CGameLayer {
 public:
  CMainTopLayer();
  void update(float) override;

 private:
  void startNextText();
  void startValuableFind();
  void startHint();
  void startText(const std::string& text);

  // The running text. If it announces a player's valuable find, two labels follow it: the object's name in the colour
  // of its quality, and the number of objects.
  Part<engine::Label> mRunLightLabel{this, "mRunLightLabel"};
  Part<engine::Label> mRunLightLabel2{this, "mRunLightLabel2"};
  Part<engine::Label> mRunLightLabel3{this, "mRunLightLabel3"};
  float textEnd_ = 480;  // x coordinate of the text's right end

  int lastHintId_ = 0;  // 0 before the first hint

  std::string lastNews_;  // the server's last news
  // Whether the news runs once more after the next hint, because other announcements have run since.
  bool mustRepeatNews_ = false;
};

// The currency bar: the title of the page, and the player's name, VIP level, ingots and silver.
class CMainTopLayerX : public CurrencyBar {
 public:
  CMainTopLayerX();
  void UpdateRoleInfo() override;
  void updateLabelInfo(int titleText) override;
  void updateBgAndPosition(bool isCompact) override;

 private:
  Part<engine::Label> m_lb_FuncName{this, "m_lb_FuncName"};  // title of the page
  Part<engine::Label> mRoleName{this, "mRoleName"};
  Part<engine::BitmapLabel> mVipLevel{this, "mVipLevel"};
  Part<engine::Label> mYuanBao{this, "mYuanBao"};  // ingots
  Part<engine::Label> mSilver{this, "mSilver"};

  // Button that opens the recharges, and the plus sign on it.
  Part<engine::Button> m_pBtnAddIngots{this, "m_pBtnAddIngots"};
  Part<engine::Sprite> m_pSpritePlus{this, "m_pSpritePlus"};

  Part<engine::Sprite> m_pSpriteBg{this, "m_pSpriteBg"};
  Part<engine::Node> m_pNode{this, "m_pNode"};  // contains all labels
};

}  // namespace Halvorn
