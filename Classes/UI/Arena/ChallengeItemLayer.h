#pragma once

#include "Classes/Base/GameLayer.h"
#include "Classes/Extern/HeroPictures.h"
#include "Classes/Extern/RowList.h"
#include "Classes/GameLogic/Records.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// A list of players over a layer of the layout: whom the player can challenge in the arena, the best of it, or the best
// of the season between servers.
//
//   rivals_ = CChallengeListTableView::createAt(m_ChallengeListLayer, PlayerList::Opponents);
//   rivals_->updateItems();  // shows whom the last reply has brought
enum class PlayerList { Opponents, Best, Season };

class CChallengeListTableView : public RowList {
 public:
  static engine::Ref<CChallengeListTableView> createAt(const engine::Ref<engine::Node>& placeholder, PlayerList list);
  CChallengeListTableView(engine::Size window, PlayerList list);

  void updateItems();
  void showOwn();  // among the opponents: those below can be beaten

 private:
  PlayerList list_;
};

// One of them.
class CChallengeItemLayer : public CGameLayer {
 public:
  CChallengeItemLayer();
  void showOpponent(const GameNet::_t_SRankInfo& player);
  void showBest(const GameNet::_t_SRankInfo& player);
  void showOfSeason(const GameNet::_PVPRankInfo& player);

 private:
  void showGround(uint32_t roleId);
  void OnBtn_Click();
  void OnInfo_Click();

  GameNet::_t_SRankInfo opponent_{};
  std::function<void()> askDetails_;

  Part<engine::Node> own{this, "own"}, m_ChallengeRankLayer{this, "m_ChallengeRankLayer"}, ranked{this, "ranked"};
  // With a button to challenge
  Part<engine::Node> m_pNodeNew{this, "m_pNodeNew"};
  Part<engine::Label> m_pNameNew{this, "m_pNameNew"}, m_pLevelNew{this, "m_pLevelNew"}, m_pRank{this, "m_pRank"},
      m_pZhanliNew{this, "m_pZhanliNew"};
  Part<engine::Node> m_pBtn{this, "m_pBtn"}, thatIsYou{this, "thatIsYou"};
  Parts<engine::Sprite, 3> awardIcons_{this, "m_pReward"};
  Parts<engine::Label, 3> awards_{this, "m_pRewardCount"};
  // In a list of the best
  Part<engine::Node> m_pNode{this, "m_pNode"};
  Part<engine::Sprite> m_pSpriteRank{this, "m_pSpriteRank"};
  Part<engine::Label> m_pName{this, "m_pName"}, m_pLevel{this, "m_pLevel"}, m_pZhanli{this, "m_pZhanli"},
      m_pBmfRank{this, "m_pBmfRank"}, m_pSign{this, "m_pSign"}, m_plbServer{this, "m_plbServer"},
      m_plbCrossParty{this, "m_plbCrossParty"};
};

// Shows what a place in the arena brings each day: honour, silver and ingots, as far as there is any of them. False,
// and nothing to see, when there is none.
bool showRankAward(uint32_t rank, const Parts<engine::Sprite, 3>& icons, const Parts<engine::Label, 3>& amounts);

// The glow round the head of a player with the special title.
void showTitleGlow(const engine::Ref<engine::Node>& head, uint32_t roleId);

}  // namespace Halvorn
