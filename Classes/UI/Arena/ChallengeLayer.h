#pragma once

#include "Classes/UI/Arena/ChallengeItemLayer.h"

namespace Halvorn {

// The arena: the player's own place and what it is worth, and who can be challenged for a better one.
class CChallengeLayer : public CGameLayer {
 public:
  CChallengeLayer();
  void onNodeLoaded() override;
  void onEnter() override;
  void updateLayer() override;
  void requestData() override;

  void OnBtn_BuyTime_Click();

 private:
  void UpdataMyInfo();
  void OnBtn_Update_Click();
  void OnBtn_Duihuan_Click();
  void OnBtn_Lunjian_Click();

  Part<engine::Node> m_MyHead{this, "m_MyHead"};
  Part<engine::Label> m_MyName{this, "m_MyName"}, m_MyLevel{this, "m_MyLevel"}, m_MyRank{this, "m_MyRank"},
      m_MyZhanli{this, "m_MyZhanli"}, m_pChallengeTimes{this, "m_pChallengeTimes"};
  Part<engine::Node> award{this, "award"}, best{this, "best"};
  Parts<engine::Sprite, 3> awardIcons_{this, "m_MyReward"};
  Parts<engine::Label, 3> awards_{this, "m_MyRewardCount"};
  Part<engine::Layer> m_ChallengeListLayer{this, "m_ChallengeListLayer"};
  engine::Ref<CChallengeListTableView> opponents_;
};

}  // namespace Halvorn
