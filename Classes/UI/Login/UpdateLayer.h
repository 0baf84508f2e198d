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
  const Binding& binding() const override;
  void Initialize(void*) override;

  void setUpdateInfo(const std::string& size, const std::string& description, const std::string& url,
                     const std::string& version);

 private:
  void OnBtn_Update_Click();
  void OnBtn_Close_Click();

  engine::Ref<engine::NineSlice> m_pSpriteBG, m_p9SpriteFG;
  engine::Ref<engine::Label> m_pTtfFileSize, m_lbProhibitTips;
  engine::Ref<engine::Button> m_BtnDown;
  std::string url_, version_;
};

}  // namespace Halvorn
