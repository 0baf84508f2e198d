#pragma once

#include <cstdint>

#include "Classes/Base/Popups.h"
#include "Classes/Extern/RowList.h"
#include "Classes/GameLogic/State/Guild.h"
#include "engine/Button.h"
#include "engine/Label.h"

namespace Halvorn {

// A row of CGHMemberListLayer: a member of the guild.
class CGHMemberItemLayer : public CGameLayer {
 public:
  CGHMemberItemLayer();
  void Initialize(const Data::GuildMember& member);

 private:
  void showStatus(int hoursAway);

  Part<engine::Node> own{this, "own"};  // background of the player's row

  Part<engine::Label> m_pTtfPosition{this, "m_pTtfPosition"};  // post in the guild
  Part<engine::Label> m_pTtfName{this, "m_pTtfName"};
  Part<engine::Label> m_pTtfLevel{this, "m_pTtfLevel"};
  Part<engine::Label> m_pTtfContribution{this, "m_pTtfContribution"};
  // Highest tier of the member's check-ins today.
  Part<engine::Label> m_pTtfJuyiNum{this, "m_pTtfJuyiNum"};
  // Says that the member is online, or how long he has been offline.
  Part<engine::Label> m_pTtfStatus{this, "m_pTtfStatus"};

  // Opens CGHMemberSetLayer, in which officers and the leader manage the member.
  Part<engine::Button> m_pBtnTask{this, "m_pBtnTask"};
  uint32_t roleId_ = 0;
};

// Popup with the members of the player's guild. The player can leave the guild here. Officers and the leader can manage
// the guild and its members.
class CGHMemberListLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/gh/GHMemberListLayer.layout"};

  CGHMemberListLayer();
  void onNodeLoaded() override;
  void updateLayer() override;
  void requestData() override;

 private:
  void showGuild();
  void showButtons();
  void OnBtn_Quit_Click();
  void OnBtn_Manage_Click();
  void OnBtn_BecomeManage_Click();

  // The guild's name, level and number of members.
  Part<engine::Label> m_pTtfGHName{this, "m_pTtfGHName"};
  Part<engine::Label> m_pTtfGHLevel{this, "m_pTtfGHLevel"};
  Part<engine::Label> m_pTtfGHMemberNum{this, "m_pTtfGHMemberNum"};

  Part<engine::Layer> m_pListLayer{this, "m_pListLayer"};
  engine::Ref<RowList> members_;

  // Tells officers and the leader to use the button in a member's row.
  Part<engine::Label> m_lbProhibitTip1{this, "m_lbProhibitTip1"};

  // Buttons to leave the guild, to manage it, and to become its leader.
  Part<engine::Button> m_pBtnQuit{this, "m_pBtnQuit"};
  Part<engine::Button> m_pBtnManage{this, "m_pBtnManage"};
  Part<engine::Button> m_pBtnBecomeManage{this, "m_pBtnBecomeManage"};
};

}  // namespace Halvorn
