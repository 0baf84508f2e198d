#pragma once

#include "Classes/Base/Popups.h"
#include "Classes/Data/ActivityTables.h"
#include "Classes/Extern/RowList.h"

// The treasure hunt is a board event with draws, which bring the player prizes and points (see CJianghuXunbaoLayer).
// The sum of his points is his score. This file has the rewards that he gets in addition to the prizes: for his score,
// and for his rank among all players.
namespace Halvorn {

// Returns the table row of the current treasure hunt. Returns null until the server has sent the player's state in this
// hunt.
const _SLotteryActivityData* findTreasureHunt();

// Returns whether the player can claim a reward for his score.
bool hasClaimableScoreReward();

// Popup with the rewards for the player's score. He can claim each reward once.
class CJianghuScoreRewardLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/Active/JianghuScoreRewardLayer.layout"};
  void onNodeLoaded() override;
  void updateLayer() override;

 private:
  engine::Ref<engine::Node> makeRow(int rewardIndex);
  void claim(int rewardIndex);

  Part<engine::Layer> m_pScrollLayer{this, "m_pScrollLayer"};  // placeholder of rewardRows_
  engine::Ref<RowList> rewardRows_;
};

// Popup with the rewards for the players with the highest scores. They get these rewards when the treasure hunt ends.
class CJianghuRankRewardLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/Active/JianghuRankRewardLayer.layout"};
  void onNodeLoaded() override;

 private:
  Part<engine::Layer> m_pScrollLayer{this, "m_pScrollLayer"};  // placeholder of rewardRows_
  engine::Ref<RowList> rewardRows_;                            // null without a treasure hunt
};

}  // namespace Halvorn
