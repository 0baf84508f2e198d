#pragma once

#include "Classes/Base/Popups.h"
#include "Classes/Data/ActivityTables.h"
#include "Classes/Extern/RowList.h"

// What else the treasure hunt gives, besides the things that are drawn.
namespace Halvorn {

const _SLotteryActivityData* huntOf(int activity);
const _SLotteryScoreAward* scoreAwardOfHunt();  // of the one that the server has told of

// Rewards for the score, each to be claimed once.
class CJianghuScoreRewardLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/Active/JianghuScoreRewardLayer.layout"};
  void onNodeLoaded() override;
  void updateLayer() override;

 private:
  engine::Ref<engine::Node> makeRow(int index);
  void claim(int index);

  Part<engine::Layer> m_pScrollLayer{this, "m_pScrollLayer"};
  engine::Ref<RowList> steps_;
};

// What the best will get in the end.
class CJianghuRankRewardLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/Active/JianghuRankRewardLayer.layout"};
  void onNodeLoaded() override;

 private:
  Part<engine::Layer> m_pScrollLayer{this, "m_pScrollLayer"};
  engine::Ref<RowList> ranges_;
};

}  // namespace Halvorn
