#pragma once

#include "Classes/Base/Popups.h"
#include "Classes/NetWork/Request.h"
#include "engine/Button.h"
#include "engine/Label.h"

namespace Halvorn {

// The season of duels between servers: the player's place in it, the fights, and the ways to all that belongs to it. It
// lies over the hub, below its bars.
class CCrossRealmLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/ywd/CrossRealmLayer.layout", .parent = PopupPlace::BarNode};
  static void open();  // unless it is open

  CCrossRealmLayer();
  void onNodeLoaded() override;
  void onEnter() override;
  void onExit() override;
  void updateLayer() override;
  void requestData() override;

 private:
  void showPlace();
  void showLevelReward();
  void ask(uint8_t subId, GameNet::Wait wait = GameNet::Wait::SpinnerAfterSecond);
  void OnBtn_NumberOne_Click();
  void OnBtn_SighUp_Click();
  void OnBtn_RefreshRole_Click();
  void OnBtn_BFight_Click();
  void OnBtn_FightLog_Click();

  GlobalScreenPointer<CCrossRealmLayer> globalPointer_;
  Part<engine::Label> m_plbTimes{this, "m_plbTimes"}, m_pTheGrade{this, "m_pTheGrade"},
      m_plbCurrentRank{this, "m_plbCurrentRank"}, m_plbScore{this, "m_plbScore"}, m_pGift{this, "m_pGift"},
      m_lbLeftTimes{this, "m_lbLeftTimes"};
  Part<engine::Node> rules{this, "rules"}, place{this, "place"}, nextGift{this, "nextGift"}, gift0{this, "gift0"},
      gift1{this, "gift1"}, me{this, "me"};
  Part<engine::Button> m_pBtnSignUp{this, "m_pBtnSignUp"}, m_pBtnBeginFight{this, "m_pBtnBeginFight"};
};
extern CCrossRealmLayer* g_pCrossRealmLayer;

}  // namespace Halvorn
