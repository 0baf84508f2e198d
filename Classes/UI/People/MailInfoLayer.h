#pragma once

#include <cstdint>
#include <vector>

#include "Classes/Base/Popups.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Records.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/ScrollView.h"

namespace Halvorn {

// Returns the attachments of a mail: currencies and objects.
std::vector<Thing> attachmentsOf(const GameNet::_SDBMail& mail);

// Popup with the text of a mail, and with its attachments until the player has claimed them.
class CMailInfoLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/GnMailInfoLayer.layout", .tag = 3001};

  CMailInfoLayer();
  void Initialize(uint32_t mailId);
  void updateLayer() override;

 private:
  void showAttachments(const std::vector<Thing>& attachments);
  void hideAttachments();
  void OnBtn_Get_Click();

  uint32_t mailId_ = 0;

  Part<engine::Label> mMailTitle{this, "mMailTitle"};
  Part<engine::Node> m_pSpriteTitleBG{this, "m_pSpriteTitleBG"};  // background of the title
  Part<engine::Label> mMailInfo{this, "mMailInfo"};               // text

  // The attachments, in a row that the player can scroll. The arrows show that there are more than fit.
  Part<engine::ScrollView> goods{this, "goods"};
  Part<engine::Node> p_arrowLeft{this, "p_arrowLeft"};
  Part<engine::Node> p_arrowRight{this, "p_arrowRight"};

  Part<engine::Button> mBtnGet{this, "mBtnGet"};  // claims the attachments
  Part<engine::Button> mBtnReturn{this, "mBtnReturn"};
};

}  // namespace Halvorn
