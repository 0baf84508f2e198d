#pragma once

#include "Classes/Base/GameLayer.h"
#include "Classes/Extern/RowList.h"
#include "Classes/GameLogic/Records.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// Whom the player has invited, by level.
class CHaoyouListLayer : public CGameLayer {
 public:
  CHaoyouListLayer();
  void onNodeLoaded() override;
  void onEnter() override;
  void updateLayer() override;

 private:
  void OnBtn_SortUp_Click();
  void begin(bool isAscending);

  bool isAscending_ = false;
  Part<engine::Layer> mRoleListLayer{this, "mRoleListLayer"};
  Part<engine::Sprite> m_pSort{this, "m_pSort"};
  Part<engine::Node> empty{this, "empty"};
  engine::Ref<RowList> players_;
};

class CHaoyouListItem : public CGameLayer {
 public:
  void SetHaoyouInfoFromServer(const GameNet::_str_invitation_info& player);

 private:
  Part<engine::Label> m_pRoleName{this, "m_pRoleName"};
  Part<engine::Label> m_pLevel{this, "m_pLevel"};
  Part<engine::Label> m_pInviteTime{this, "m_pInviteTime"};
};

}  // namespace Halvorn
