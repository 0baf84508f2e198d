#pragma once

#include <cstdint>

#include "Classes/Base/Popups.h"
#include "Classes/NetWork/Request.h"
#include "engine/Button.h"
#include "engine/Label.h"

namespace Halvorn {

// Popup of the season, a week of duels between players of several servers. The player signs up here, and begins his
// duels. Further buttons open the season's shop, its ranking and the results of his duels.
//
// The popup looks like a page: it covers the hub, but not the bars, and has a title in the currency bar.
class CCrossRealmLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/ywd/CrossRealmLayer.layout", .parent = PopupPlace::BarNode};
  // Opens the popup, unless it is open already.
  static void open();

  CCrossRealmLayer();
  void onNodeLoaded() override;
  void onEnter() override;
  void onExit() override;
  void updateLayer() override;
  void requestData() override;

 private:
  void showPhase();
  void showPlayerStatus();
  void showNextReward();

  void clickAndRequest(uint8_t subId, GameNet::Wait wait = GameNet::Wait::SpinnerAfterSecond);
  void OnBtn_HonourShop_Click();
  void OnBtn_NumberOne_Click();
  void OnBtn_SighUp_Click();
  void OnBtn_RefreshRole_Click();
  void OnBtn_BFight_Click();
  void OnBtn_FightLog_Click();

  GlobalScreenPointer<CCrossRealmLayer> globalPointer_;

  Part<engine::Label> m_plbTimes{this, "m_plbTimes"};        // phase of the season
  Part<engine::Node> me{this, "me"};                         // contains the lead hero's figure
  Part<engine::Label> m_pTheGrade{this, "m_pTheGrade"};      // group and grade, see SeasonTables.h
  Part<engine::Label> m_lbLeftTimes{this, "m_lbLeftTimes"};  // duels left today

  // Shown to a player who doesn't take part: the rules, and the button that signs him up.
  Part<engine::Node> rules{this, "rules"};
  Part<engine::Button> m_pBtnSignUp{this, "m_pBtnSignUp"};

  // Shown to a player who takes part: the button that begins a duel, and his rank and score.
  Part<engine::Button> m_pBtnBeginFight{this, "m_pBtnBeginFight"};
  Part<engine::Node> place{this, "place"};  // contains the rank, the score and the next reward
  Part<engine::Label> m_plbCurrentRank{this, "m_plbCurrentRank"};
  Part<engine::Label> m_plbScore{this, "m_plbScore"};

  // The next reward for the score, with up to two items.
  Part<engine::Node> nextGift{this, "nextGift"};  // heading
  Part<engine::Label> m_pGift{this, "m_pGift"};   // name of the reward, and the required score
  Part<engine::Node> gift0{this, "gift0"};        // contains the icon of the first item
  Part<engine::Node> gift1{this, "gift1"};        // contains the icon of the second item
};
extern CCrossRealmLayer* g_pCrossRealmLayer;  // the open popup, or null

}  // namespace Halvorn
