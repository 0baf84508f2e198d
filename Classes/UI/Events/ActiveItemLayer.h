#pragma once

#include <array>
#include <functional>
#include <string>

#include "Classes/Base/GameLayer.h"
#include "Classes/Data/Goods.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// A goal of the activity centre with its rewards, as a CActiveItemLayer shows it. The goals of the races and of the
// invitations have this form.
struct ActivityGoal {
  std::string title;
  std::array<Goods, 4> rewards{};
  std::string progressCaption;
  std::string progress;
  std::string note;  // small text below the rewards

  bool isClaimed = false;
  bool isClaimable = false;
  std::function<void()> claim;
};

// A row with a goal. The player can claim the rewards in it.
class CActiveItemLayer : public CGameLayer {
 public:
  CActiveItemLayer();
  void show(const ActivityGoal& goal);

 private:
  Part<engine::Label> m_pLabelReward{this, "m_pLabelReward"};  // title of the goal
  Parts<engine::Node, 4> rewards_{this, "m_pSpriteGoods", 1};
  Part<engine::Label> m_pLabelLeftNumTitle{this, "m_pLabelLeftNumTitle"};  // caption of the progress
  Part<engine::Label> m_pLabelLeftNum{this, "m_pLabelLeftNum"};            // progress
  Part<engine::Label> m_pLabelFirst{this, "m_pLabelFirst"};                // note

  // The button for claiming the rewards, or the stamp that replaces it afterwards.
  Part<engine::Button> m_pSpriteBtn{this, "m_pSpriteBtn"};
  Part<engine::Sprite> m_pLabelReceived{this, "m_pLabelReceived"};

  std::function<void()> claim_ = [] {};
};

// Creates a row for a RowList.
engine::Ref<engine::Node> makeActivityGoalRow(const ActivityGoal& goal);

}  // namespace Halvorn
