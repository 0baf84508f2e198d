#pragma once

#include <deque>
#include <vector>

#include "Classes/Base/Popups.h"
#include "Classes/Extern/RowList.h"
#include "Classes/GameLogic/Records.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// The treasure hunt: draws for things that lie around, each of which also counts for a ranking.
class CJianghuXunbaoLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/Active/JianghuXunbaoLayer.layout"};

  CJianghuXunbaoLayer();
  void onNodeLoaded() override;
  void Initialize(int) {}  // there is only one hunt
  void updateLayer() override;
  void requestData() override;

  void openResultLayer();  // with what has been drawn

 private:
  enum Draws { One = 1, Ten = 10 };
  void drawLots(Draws draws);
  void showSeveral(const std::vector<GameNet::_RewardBase>& prizes);
  engine::Ref<engine::Node> makeRow(int index);
  void dismiss();

  Part<engine::Label> m_pTtfMyScore{this, "m_pTtfMyScore"}, m_pTtfMyRank{this, "m_pTtfMyRank"};
  Part<engine::Node> m_pRewardNode{this, "m_pRewardNode"};
  Part<engine::Node> m_pRedPoint{this, "m_pRedPoint"};  // a score reward waits
  Part<engine::Label> m_pTtfCostOne{this, "m_pTtfCostOne"}, m_pTtfCostTen{this, "m_pTtfCostTen"};
  Part<engine::Layer> m_pScrollLayer{this, "m_pScrollLayer"};
  engine::Ref<RowList> ranks_;

  Part<engine::Node> m_pResultLayer{this, "m_pResultLayer"};
  Part<engine::Sprite> m_pLight{this, "m_pLight"};
  Part<engine::Button> m_pBtnContinue{this, "m_pBtnContinue"};
  Part<engine::Label> m_pTtfCostContinue{this, "m_pTtfCostContinue"};
  std::deque<Part<engine::Node>> slots_;  // ten, and one for a single prize
  std::vector<engine::Point> homes_;      // where the slots lie
  bool animated_ = false;                 // the prizes are still on their way
  Draws last_ = One;
};
}  // namespace Halvorn
