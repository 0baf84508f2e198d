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

// Decides which players a CChallengeListTableView shows.
enum class PlayerList {
  Opponents,  // players whom the player can challenge in the arena, and the player himself
  Season      // best players of the season, a week of duels between servers
};

// List of the players in Data::g_arena. Like any RowList, it takes the place of a placeholder:
//
//   opponents_ = CChallengeListTableView::createAt(m_ChallengeListLayer, PlayerList::Opponents);
//   opponents_->updateItems();
class CChallengeListTableView : public RowList {
 public:
  static engine::Ref<CChallengeListTableView> createAt(const engine::Ref<engine::Node>& placeholder, PlayerList list);
  CChallengeListTableView(engine::Size window, PlayerList list);

  // Shows the players that Data::g_arena has now.
  void updateItems();

  // Scrolls the list of opponents until the player himself is in the last row of the window. The rows above him have
  // the opponents with better ranks.
  void scrollToPlayer();

 private:
  PlayerList list_;
};

// Row of a list of players.
class CChallengeItemLayer : public CGameLayer {
 public:
  CChallengeItemLayer();

  // Each of these functions fills the row for a different list.
  void showOpponent(const GameNet::_t_SRankInfo& player);
  void showInArenaRanking(const GameNet::_t_SRankInfo& player);
  void showInSeasonRanking(const GameNet::_PVPRankInfo& player);

 private:
  template <class Player>
  void showRankedPlayer(const Player& player, uint32_t roleId);
  void OnBtn_Click();
  void OnInfo_Click();

  GameNet::_t_SRankInfo opponent_{};      // set by showOpponent
  std::function<void()> requestDetails_;  // requests the player's lead hero, whom a popup then shows

  Part<engine::Node> own{this, "own"};  // background of the row with the player himself

  // Shown by showOpponent. The first node contains the others.
  Part<engine::Node> m_ChallengeRankLayer{this, "m_ChallengeRankLayer"};
  Part<engine::Node> m_pNodeNew{this, "m_pNodeNew"};  // contains the head
  Part<engine::Label> m_pNameNew{this, "m_pNameNew"};
  Part<engine::Label> m_pLevelNew{this, "m_pLevelNew"};
  Part<engine::Label> m_pRank{this, "m_pRank"};
  Part<engine::Label> m_pZhanliNew{this, "m_pZhanliNew"};  // combat power
  Parts<engine::Sprite, 3> rewardIcons_{this, "m_pReward"};
  Parts<engine::Label, 3> rewardAmounts_{this, "m_pRewardCount"};
  Part<engine::Node> m_pBtn{this, "m_pBtn"};        // challenges the opponent
  Part<engine::Node> thatIsYou{this, "thatIsYou"};  // replaces m_pBtn for the player himself

  // Shown for a player in one of the two rankings. The first node contains the others.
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

// --- Rewards and heads, shown by the rows and by the arena's page ---

// Shows the daily reward for a rank in the arena. It consists of up to three currencies: honour, silver and ingots.
// Returns false and shows nothing if the rank has no reward.
bool showDailyReward(uint32_t rank, const Parts<engine::Sprite, 3>& icons, const Parts<engine::Label, 3>& amounts);

// Shows the head of a player's lead hero. It glows if the player has the title of the arena's best player. `roleId` is
// 0 for a player of another server.
void showPlayerHead(const engine::Ref<engine::Node>& holder, const HeroLook& leadHero, uint32_t roleId);

}  // namespace Halvorn
