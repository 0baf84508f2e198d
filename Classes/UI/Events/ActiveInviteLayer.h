#pragma once

#include "Classes/Base/GameLayer.h"
#include "Classes/Extern/RowList.h"
#include "engine/Label.h"
#include "engine/TextInput.h"

namespace Halvorn {

// The player's invitation code, the one of whoever has invited the player, and what both bring.
class CActiveInviteLayer : public CGameLayer {
 public:
  CActiveInviteLayer();
  void onNodeLoaded() override;
  void updateLayer() override;

 private:
  void placeLines();
  void OnBtn_Ok_Click();
  void OnBtn_Share_Click();

  Part<engine::Node> m_pBtnShare{this, "m_pBtnShare"}, friends{this, "friends"};
  Part<engine::Label> m_pInviteCode{this, "m_pInviteCode"};
  Part<engine::Label> m_pTtfFriendProcess{this, "m_pTtfFriendProcess"};
  Part<engine::Node> m_pInvitedCodeNode{this, "m_pInvitedCodeNode"};
  Part<engine::EditBox> code{this, "code"};
  Part<engine::Layer> list{this, "list"};
  engine::Ref<RowList> awards_;
};

}  // namespace Halvorn
