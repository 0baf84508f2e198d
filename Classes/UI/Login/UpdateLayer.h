#pragma once

#include <string>

#include "Classes/Base/GameLayer.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// Page for a player whose version of the app is too old. It shows the size and the description of the new version. The
// player can only download it or quit the game.
class CUpdateLayer : public CGameLayer {
 public:
  CUpdateLayer();
  void onNodeLoaded() override;

 private:
  void setUpdateInfo(const std::string& size, const std::string& description, const std::string& url,
                     const std::string& version);
  void showDescription(const std::string& description);
  void OnBtn_Update_Click();  // downloads the new version
  void OnBtn_Close_Click();   // quits the game

  // Backgrounds of the page and of the description.
  Part<engine::NineSlice> m_pSpriteBG{this, "m_pSpriteBG"};
  Part<engine::NineSlice> m_p9SpriteFG{this, "m_p9SpriteFG"};

  Part<engine::Label> m_lbProhibitTips{this, "m_lbProhibitTips"};  // says that the version is too old
  Part<engine::Label> m_pTtfFileSize{this, "m_pTtfFileSize"};
  Part<engine::Button> m_BtnDown{this, "m_BtnDown"};

  // The new version.
  std::string url_;
  std::string version_;
};

}  // namespace Halvorn
