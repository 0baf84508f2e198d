#pragma once

#include <cstdint>

#include "Classes/Base/GameLayer.h"
#include "Classes/GameLogic/Records.h"
#include "engine/Label.h"

namespace Halvorn {

// A guild, as a row of a list. There are two kinds of rows, each with its own layout: for the guilds that the player
// can join, and for the ranking of guilds.
class CGHItemLayer : public CGameLayer {
 public:
  static constexpr const char* kJoinable = "layout/gh/GHItemNewLayer.layout";
  static constexpr const char* kRanked = "layout/gh/GHItemLayer.layout";

  CGHItemLayer();
  // `rank` is the guild's rank in the ranking, or 0 for a guild that the player can join.
  void Initialize(const GameNet::_SociatyInfo& guild, int rank = 0);

 private:
  void OnBtn_Join_Click();

  Part<engine::Label> m_pTtfRank{this, "m_pTtfRank"};
  Part<engine::Label> m_pTtfGhID{this, "m_pTtfGhID"};
  Part<engine::Label> m_pTtfGhName{this, "m_pTtfGhName"};
  Part<engine::Label> m_pTtfGhLevel{this, "m_pTtfGhLevel"};
  Part<engine::Label> m_pTtfMemberNum{this, "m_pTtfMemberNum"};
  Part<engine::Label> m_pTtfAnnounce{this, "m_pTtfAnnounce"};

  // Combat power that the lead hero of a new member needs.
  Part<engine::Label> m_pTtfCondition{this, "m_pTtfCondition"};

  uint32_t guildId_ = 0;
  uint32_t requiredCombatPower_ = 0;
};

}  // namespace Halvorn
