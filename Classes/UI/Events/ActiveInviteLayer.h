#pragma once

#include "Classes/Base/GameLayer.h"
#include "Classes/Extern/RowList.h"
#include "engine/Label.h"
#include "engine/TextInput.h"

namespace Halvorn {

// The invitations, a tab of the activity centre. A player gives others his invitation code, which is his role id. A new
// player can enter the code of the player who has invited him, and both are rewarded.
class CActiveInviteLayer : public CGameLayer {
 public:
  CActiveInviteLayer();
  void onNodeLoaded() override;
  void updateLayer() override;

 private:
  void showInvitedCount();
  void arrangeLines();
  void OnBtn_Ok_Click();
  void OnBtn_Share_Click();

  // Line with the player's own code. In spite of its name, m_pBtnShare is the whole line, not only its button.
  Part<engine::Node> m_pBtnShare{this, "m_pBtnShare"};
  Part<engine::Label> m_pInviteCode{this, "m_pInviteCode"};

  // Line with the number of players whom the player has invited.
  Part<engine::Node> friends{this, "friends"};
  Part<engine::Label> m_pTtfFriendProcess{this, "m_pTtfFriendProcess"};

  // Line in which a new player enters a code.
  Part<engine::Node> m_pInvitedCodeNode{this, "m_pInvitedCodeNode"};
  Part<engine::EditBox> code{this, "code"};

  Part<engine::Layer> list{this, "list"};  // placeholder of `rewards_`
  engine::Ref<RowList> rewards_;
};

}  // namespace Halvorn
