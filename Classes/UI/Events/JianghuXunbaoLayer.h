#pragma once

#include <array>
#include <vector>

#include "Classes/Base/Popups.h"
#include "Classes/Extern/RowList.h"
#include "Classes/GameLogic/Records.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// The popup of the treasure hunt, a board event in which the player pays for draws. Each draw gives him a prize and
// points. The popup shows the players with the most points, and after a draw the prizes.
class CJianghuXunbaoLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/Active/JianghuXunbaoLayer.layout"};

  CJianghuXunbaoLayer();
  // Ignores the id of the board event, because there is only one treasure hunt at a time.
  void Initialize(int) {}
  void onNodeLoaded() override;
  void updateLayer() override;
  void requestData() override;

  // Shows the prizes in g_events.LotteryRewardArray, and empties that list.
  void openResultLayer();

 private:
  enum Draws { OneDraw, TenDraws };

  engine::Ref<engine::Node> makeRankingRow(int index);
  void drawLots(Draws draws);

  void hidePrizes();
  void showOnePrize(const GameNet::_RewardBase& prize);
  void showTenPrizes(const std::vector<GameNet::_RewardBase>& prizes);
  void blockResultButtons(float seconds);
  void closeResult();

  // The player's state, and the ranking
  Part<engine::Label> m_pTtfMyScore{this, "m_pTtfMyScore"};
  Part<engine::Label> m_pTtfMyRank{this, "m_pTtfMyRank"};
  Part<engine::Node> m_pRedPoint{this, "m_pRedPoint"};         // marker of a claimable reward for his score
  Part<engine::Layer> m_pScrollLayer{this, "m_pScrollLayer"};  // placeholder of the ranking
  engine::Ref<RowList> ranking_;

  // The main prize, and the prices
  Part<engine::Node> m_pRewardNode{this, "m_pRewardNode"};
  Part<engine::Label> m_pTtfCostOne{this, "m_pTtfCostOne"};
  Part<engine::Label> m_pTtfCostTen{this, "m_pTtfCostTen"};

  // The result of the last draws, which covers everything else. The player can close it, or draw again.
  Part<engine::Node> m_pResultLayer{this, "m_pResultLayer"};
  Part<engine::Sprite> m_pLight{this, "m_pLight"};
  Parts<engine::Node, 10> prizeSlots_{this, "m_pNode"};
  Part<engine::Node> m_pNode10{this, "m_pNode10"};  // slot in the middle, for a single prize
  Part<engine::Button> m_pBtnContinue{this, "m_pBtnContinue"};
  Part<engine::Label> m_pTtfCostContinue{this, "m_pTtfCostContinue"};
  std::array<engine::Point, 10> prizePositions_;  // positions of the ten slots
  Draws lastDraws_ = OneDraw;
  bool areResultButtonsBlocked_ = false;  // true while the prizes move
};

}  // namespace Halvorn
