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

// Popup of the treasure hunt, a board event in which the player pays for draws. Each draw brings him a prize and
// points. The popup shows the players with the most points. After one draw, or after ten, it also shows the prizes.
class CJianghuXunbaoLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/Active/JianghuXunbaoLayer.layout"};

  CJianghuXunbaoLayer();
  // Receives the id of the board event when the popup opens. The popup ignores this id, because only one treasure hunt
  // runs at a time.
  void Initialize(int) {}
  void onNodeLoaded() override;
  void updateLayer() override;
  void requestData() override;

  // Shows the prizes of the player's last draws. The function takes them from g_events.LotteryRewardArray, which is
  // empty afterwards.
  void openResultLayer();

 private:
  enum Draws { OneDraw, TenDraws };  // draws per payment

  void showPrices();
  engine::Ref<engine::Node> makeRankingRow(int index);
  void requestDraws(Draws draws);

  void hidePrizes();
  void showSinglePrize(const GameNet::_RewardBase& prize);
  void showSeveralPrizes(const std::vector<GameNet::_RewardBase>& prizes);
  void blockResultButtons(float seconds);
  void closeResult();

  // The player's state, and the ranking
  Part<engine::Label> m_pTtfMyScore{this, "m_pTtfMyScore"};
  Part<engine::Label> m_pTtfMyRank{this, "m_pTtfMyRank"};
  Part<engine::Node> m_pRedPoint{this, "m_pRedPoint"};         // marker of a claimable reward for his score
  Part<engine::Layer> m_pScrollLayer{this, "m_pScrollLayer"};  // placeholder of ranking_
  engine::Ref<RowList> ranking_;

  // The main prize, and the prices
  Part<engine::Node> m_pRewardNode{this, "m_pRewardNode"};
  Part<engine::Label> m_pTtfCostOne{this, "m_pTtfCostOne"};
  Part<engine::Label> m_pTtfCostTen{this, "m_pTtfCostTen"};

  // The result of the last draws, which covers everything else. The player can close it, or repeat the draws.
  Part<engine::Node> m_pResultLayer{this, "m_pResultLayer"};
  Part<engine::Sprite> m_pLight{this, "m_pLight"};              // turning rays behind the prizes
  Part<engine::Node> m_pNode10{this, "m_pNode10"};              // slot in the middle, for a single prize
  Parts<engine::Node, 10> prizeSlots_{this, "m_pNode"};         // slots for the prizes of ten draws
  std::array<engine::Point, 10> slotPositions_;                 // positions of prizeSlots_ in the layout
  Part<engine::Button> m_pBtnContinue{this, "m_pBtnContinue"};  // repeats lastDraws_
  Part<engine::Label> m_pTtfCostContinue{this, "m_pTtfCostContinue"};
  Draws lastDraws_ = OneDraw;
  bool areResultButtonsBlocked_ = false;
};

}  // namespace Halvorn
