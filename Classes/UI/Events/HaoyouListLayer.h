#pragma once

#include "Classes/Base/GameLayer.h"
#include "Classes/Extern/RowList.h"
#include "Classes/GameLogic/Records.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// The page with the invited players: those who have entered the invitation code of the signed-in player. The list is
// sorted by level, and a button reverses its order.
class CHaoyouListLayer : public CGameLayer {
 public:
  CHaoyouListLayer();
  void onNodeLoaded() override;
  void onEnter() override;
  void updateLayer() override;

 private:
  engine::Ref<engine::Node> makeRow(int index) const;
  void showFromTop();
  void OnBtn_SortUp_Click();

  Part<engine::Layer> mRoleListLayer{this, "mRoleListLayer"};  // placeholder of the list
  Part<engine::Sprite> m_pSort{this, "m_pSort"};               // text on the button that changes the order
  Part<engine::Node> empty{this, "empty"};                     // shown if the player has invited nobody

  engine::Ref<RowList> players_;
  bool isAscending_ = false;  // lowest level first
};

// A row of CHaoyouListLayer: an invited player, and the day on which he entered the code.
class CHaoyouListItem : public CGameLayer {
 public:
  // Shows the invited player.
  void SetHaoyouInfoFromServer(const GameNet::_str_invitation_info& player);

 private:
  Part<engine::Label> m_pRoleName{this, "m_pRoleName"};
  Part<engine::Label> m_pLevel{this, "m_pLevel"};
  Part<engine::Label> m_pInviteTime{this, "m_pInviteTime"};
};

}  // namespace Halvorn
