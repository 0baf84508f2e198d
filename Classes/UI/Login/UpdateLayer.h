#pragma once

#include <string>

#include "Classes/Base/GameLayer.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// There is a newer app package: tells its size and what is new. The player can fetch it or quit.
class CUpdateLayer : public CGameLayer {
 public:
  CUpdateLayer();
  void onNodeLoaded() override;

 private:
  void setUpdateInfo(const std::string& size, const std::string& description, const std::string& url,
                     const std::string& version);
  void OnBtn_Update_Click();
  void OnBtn_Close_Click();

  Part<engine::NineSlice> m_pSpriteBG{this, "m_pSpriteBG"};
  Part<engine::NineSlice> m_p9SpriteFG{this, "m_p9SpriteFG"};
  Part<engine::Label> m_pTtfFileSize{this, "m_pTtfFileSize"};
  Part<engine::Label> m_lbProhibitTips{this, "m_lbProhibitTips"};
  Part<engine::Button> m_BtnDown{this, "m_BtnDown"};
  std::string url_, version_;
};

}  // namespace Halvorn
