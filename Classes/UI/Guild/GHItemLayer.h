#pragma once

#include "Classes/Base/GameLayer.h"
#include "Classes/GameLogic/Records.h"
#include "engine/Button.h"
#include "engine/Label.h"

namespace Halvorn {

// A guild in a list: among those that can be joined (GHItemNewLayer.layout), or with its place among the best
// (GHItemLayer.layout).
class CGHItemLayer : public CGameLayer {
 public:
  static constexpr const char* kJoinable = "layout/gh/GHItemNewLayer.layout";
  static constexpr const char* kRanked = "layout/gh/GHItemLayer.layout";

  CGHItemLayer();
  void Initialize(const GameNet::_SociatyInfo& guild, int place = 0);

 private:
  void OnBtn_Join_Click();

  Part<engine::Label> m_pTtfGhID{this, "m_pTtfGhID"};
  Part<engine::Label> m_pTtfGhLevel{this, "m_pTtfGhLevel"};
  Part<engine::Label> m_pTtfGhName{this, "m_pTtfGhName"};
  Part<engine::Label> m_pTtfMemberNum{this, "m_pTtfMemberNum"};
  Part<engine::Label> m_pTtfCondition{this, "m_pTtfCondition"};
  Part<engine::Label> m_pTtfAnnounce{this, "m_pTtfAnnounce"};
  Part<engine::Label> m_pTtfRank{this, "m_pTtfRank"};
  uint32_t id_ = 0, joinBattleValue_ = 0;
};

}  // namespace Halvorn
