#pragma once

#include "Classes/Base/Popups.h"
#include "Classes/Extern/RowList.h"
#include "Classes/GameLogic/State/Guild.h"
#include "engine/Button.h"
#include "engine/Label.h"

namespace Halvorn {

class CGHMemberItemLayer : public CGameLayer {
 public:
  CGHMemberItemLayer();
  void Initialize(const Data::GuildMember& member);

 private:
  Part<engine::Node> own{this, "own"};
  Part<engine::Label> m_pTtfPosition{this, "m_pTtfPosition"};
  Part<engine::Label> m_pTtfName{this, "m_pTtfName"};
  Part<engine::Label> m_pTtfLevel{this, "m_pTtfLevel"};
  Part<engine::Label> m_pTtfContribution{this, "m_pTtfContribution"};
  Part<engine::Label> m_pTtfJuyiNum{this, "m_pTtfJuyiNum"};
  Part<engine::Label> m_pTtfStatus{this, "m_pTtfStatus"};
  Part<engine::Button> m_pBtnTask{this, "m_pBtnTask"};
  uint32_t role_ = 0;
};

// Everybody in the guild. Officers and the leader rule over the others from here.
class CGHMemberListLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/gh/GHMemberListLayer.layout"};

  CGHMemberListLayer();
  void onNodeLoaded() override;
  void updateLayer() override;
  void requestData() override;

 private:
  void OnBtn_Quit_Click();

  Part<engine::Label> m_pTtfGHName{this, "m_pTtfGHName"};
  Part<engine::Label> m_pTtfGHLevel{this, "m_pTtfGHLevel"};
  Part<engine::Label> m_pTtfGHMemberNum{this, "m_pTtfGHMemberNum"};
  Part<engine::Layer> m_pListLayer{this, "m_pListLayer"};
  Part<engine::Label> m_lbProhibitTip1{this, "m_lbProhibitTip1"};
  Part<engine::Button> m_pBtnQuit{this, "m_pBtnQuit"};
  Part<engine::Button> m_pBtnManage{this, "m_pBtnManage"};
  Part<engine::Button> m_pBtnBecomeManage{this, "m_pBtnBecomeManage"};
  engine::Ref<RowList> rows_;
};
}  // namespace Halvorn
