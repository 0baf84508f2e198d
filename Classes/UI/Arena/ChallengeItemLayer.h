#pragma once

#include <cstdint>
#include <functional>

#include "Classes/Base/GameLayer.h"
#include "Classes/Extern/HeroPictures.h"
#include "Classes/Extern/RowList.h"
#include "Classes/GameLogic/Records.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// --- Lists of players ---

// Kinds of lists that a CChallengeListTableView can show. Data::g_arena has the players.
enum class PlayerList {
  Opponents,  // players whom the player can challenge in the arena, and the player himself
  Best,       // the best players of the arena
  Season      // the best players of the season between servers
};

// A list of players. It takes the place of a placeholder:
//
//   opponents_ = CChallengeListTableView::createAt(m_ChallengeListLayer, PlayerList::Opponents);
//   opponents_->updateItems();
class CChallengeListTableView : public RowList {
 public:
  static engine::Ref<CChallengeListTableView> createAt(const engine::Ref<engine::Node>& placeholder, PlayerList list);
  CChallengeListTableView(engine::Size window, PlayerList list);

  // Shows the present players of the list.
  void updateItems();

  // Scrolls the opponents until the player himself is the last one in the window. The opponents above him have better
  // ranks.
  void scrollToPlayer();

 private:
  PlayerList list_;
};

// Row of a list of players. Call the function for the kind of the list.
class CChallengeItemLayer : public CGameLayer {
 public:
  CChallengeItemLayer();
  void showOpponent(const GameNet::_t_SRankInfo& player);
  void showBest(const GameNet::_t_SRankInfo& player);
  void showInSeasonRanking(const GameNet::_PVPRankInfo& player);

 private:
  template <class Player>
  void showRankedPlayer(const Player& player, uint32_t roleId);
  void OnBtn_Click();
  void OnInfo_Click();

  GameNet::_t_SRankInfo opponent_{};      // only for opponents
  std::function<void()> requestDetails_;  // requests the player's lead hero

  Part<engine::Node> own{this, "own"};  // background for the player himself

  // The part of the row for opponents, with a button that challenges the opponent.
  Part<engine::Node> m_ChallengeRankLayer{this, "m_ChallengeRankLayer"};
  Part<engine::Node> m_pNodeNew{this, "m_pNodeNew"};  // contains the head
  Part<engine::Label> m_pNameNew{this, "m_pNameNew"};
  Part<engine::Label> m_pLevelNew{this, "m_pLevelNew"};
  Part<engine::Label> m_pRank{this, "m_pRank"};
  Part<engine::Label> m_pZhanliNew{this, "m_pZhanliNew"};  // combat power
  Parts<engine::Sprite, 3> rewardIcons_{this, "m_pReward"};
  Parts<engine::Label, 3> rewardAmounts_{this, "m_pRewardCount"};
  Part<engine::Node> m_pBtn{this, "m_pBtn"};
  Part<engine::Node> thatIsYou{this, "thatIsYou"};  // in place of the button, for the player himself

  // The part of the row for rankings.
  Part<engine::Node> ranked{this, "ranked"};
  Part<engine::Sprite> m_pSpriteRank{this, "m_pSpriteRank"};  // medal for the ranks 1 to 3
  Part<engine::Label> m_pBmfRank{this, "m_pBmfRank"};         // number for the other ranks
  Part<engine::Node> m_pNode{this, "m_pNode"};                // contains the head
  Part<engine::Label> m_pName{this, "m_pName"};
  Part<engine::Label> m_pLevel{this, "m_pLevel"};
  Part<engine::Label> m_pZhanli{this, "m_pZhanli"};  // combat power
  Part<engine::Label> m_pSign{this, "m_pSign"};      // signature, only in the arena's ranking

  // Only in the ranking of the season.
  Part<engine::Label> m_plbServer{this, "m_plbServer"};
  Part<engine::Label> m_plbCrossParty{this, "m_plbCrossParty"};  // group
};

// --- Parts of a row that the arena's page also shows for the player himself ---

// Shows the daily reward for a rank in the arena: honour, silver and ingots. Currencies that the rank doesn't bring are
// left out. Returns whether there is a reward.
bool showDailyReward(uint32_t rank, const Parts<engine::Sprite, 3>& icons, const Parts<engine::Label, 3>& amounts);

// Shows a glow on the head of a player who has the special title of the arena's best player.
void showTitleGlow(const engine::Ref<engine::Node>& head, uint32_t roleId);

}  // namespace Halvorn
