#pragma once

#include <array>
#include <functional>
#include <string>

#include "Classes/Base/GameLayer.h"
#include "Classes/Data/Goods.h"
#include "Classes/Requests/Activities.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// One goal of the activity centre, and its reward.
struct Activity {
  std::string goal;
  std::array<Goods, 4> rewards{};
  std::string progressTitle, progress;  // places left, or players invited
  std::string note;                     // who was first, or what it is about
  bool claimed = false, claimable = false;
  std::function<void()> claim;
};

class CActiveItemLayer : public CGameLayer {
 public:
  CActiveItemLayer();
  void show(const Activity& activity);

 private:
  Part<engine::Label> m_pLabelReward{this, "m_pLabelReward"};
  Parts<engine::Node, 4> goods_{this, "m_pSpriteGoods", 1};
  Part<engine::Label> m_pLabelLeftNumTitle{this, "m_pLabelLeftNumTitle"};
  Part<engine::Label> m_pLabelLeftNum{this, "m_pLabelLeftNum"};
  Part<engine::Label> m_pLabelFirst{this, "m_pLabelFirst"};
  Part<engine::Button> m_pSpriteBtn{this, "m_pSpriteBtn"};
  Part<engine::Sprite> m_pLabelReceived{this, "m_pLabelReceived"};
  std::function<void()> claim_ = [] {};
};

// Rows for a RowList. There is none for a row that the table lacks.
int raceGoals(GameNet::Race race);
engine::Ref<engine::Node> raceGoal(GameNet::Race race, int goal);
engine::Ref<engine::Node> inviteAward(int award);

}  // namespace Halvorn
