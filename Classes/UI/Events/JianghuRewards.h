#pragma once

#include "Classes/Base/Popups.h"
#include "Classes/Data/ActivityTables.h"
#include "Classes/Extern/RowList.h"

// The treasure hunt's rewards for the player's score and for his rank. He gets them in addition to the prizes that he
// draws (see CJianghuXunbaoLayer).
namespace Halvorn {

// Returns the table row of the current treasure hunt. Returns null until the server has sent the state of the hunt.
const _SLotteryActivityData* findTreasureHunt();

// Returns whether the player can claim a reward for his score.
bool hasClaimableScoreReward();

// The popup with the rewards for the player's score. He can claim each once.
class CJianghuScoreRewardLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/Active/JianghuScoreRewardLayer.layout"};
  void onNodeLoaded() override;
  void updateLayer() override;

 private:
  engine::Ref<engine::Node> makeRow(int index);
  void claim(int index);

  Part<engine::Layer> m_pScrollLayer{this, "m_pScrollLayer"};  // placeholder of the list
  engine::Ref<RowList> rewards_;
};

// The popup with the rewards for the best players. They get them when the treasure hunt ends.
class CJianghuRankRewardLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/Active/JianghuRankRewardLayer.layout"};
  void onNodeLoaded() override;

 private:
  Part<engine::Layer> m_pScrollLayer{this, "m_pScrollLayer"};  // placeholder of the list
  engine::Ref<RowList> rewards_;                               // null without a treasure hunt
};

}  // namespace Halvorn
