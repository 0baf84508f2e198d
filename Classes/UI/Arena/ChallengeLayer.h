#pragma once

#include "Classes/UI/Arena/ChallengeItemLayer.h"

namespace Halvorn {

// Page of the arena, in which the players of a server compete for ranks. It shows the player's own rank with its daily
// reward, and the opponents whom he can challenge for a better rank.
class CChallengeLayer : public CGameLayer {
 public:
  CChallengeLayer();
  void onNodeLoaded() override;
  void onEnter() override;
  void updateLayer() override;
  void requestData() override;

  // Asks whether the player wants to buy further attempts for ingots.
  void OnBtn_BuyTime_Click();

 private:
  void UpdataMyInfo();
  void OnBtn_Update_Click();   // requests other opponents
  void OnBtn_Duihuan_Click();  // opens the shop
  void OnBtn_Lunjian_Click();  // opens the ranking

  // The player himself.
  Part<engine::Node> m_MyHead{this, "m_MyHead"};
  Part<engine::Label> m_MyName{this, "m_MyName"};
  Part<engine::Label> m_MyLevel{this, "m_MyLevel"};
  Part<engine::Label> m_MyRank{this, "m_MyRank"};
  Part<engine::Label> m_MyZhanli{this, "m_MyZhanli"};                // combat power
  Part<engine::Label> m_pChallengeTimes{this, "m_pChallengeTimes"};  // attempts left

  // The daily reward for the player's rank.
  Part<engine::Node> award{this, "award"};  // heading
  Parts<engine::Sprite, 3> rewardIcons_{this, "m_MyReward"};
  Parts<engine::Label, 3> rewardAmounts_{this, "m_MyRewardCount"};

  Part<engine::Layer> m_ChallengeListLayer{this, "m_ChallengeListLayer"};  // placeholder of opponents_
  engine::Ref<CChallengeListTableView> opponents_;
  // Text that nobody has a better rank than the player. Shown if he is the only player in the list.
  Part<engine::Node> best{this, "best"};
};

}  // namespace Halvorn
