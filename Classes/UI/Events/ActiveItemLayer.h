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

// Content of a CActiveItemLayer: a goal of a race or of the invitations, and its rewards.
struct ActivityGoal {
  std::string title;
  std::array<Goods, 4> rewards{};
  std::string progressCaption;
  std::string progress;  // for example "3/10"
  std::string note;      // small text below the rewards

  bool isClaimed = false;
  bool isClaimable = false;
  std::function<void()> claim;
};

// Row of a list in the activity centre. It shows a goal, and a button with which the player claims the rewards.
class CActiveItemLayer : public CGameLayer {
 public:
  CActiveItemLayer();
  void show(const ActivityGoal& goal);

 private:
  Part<engine::Label> m_pLabelReward{this, "m_pLabelReward"};              // title of the goal
  Parts<engine::Node, 4> rewards_{this, "m_pSpriteGoods", 1};              // m_pSpriteGoods1 to m_pSpriteGoods4
  Part<engine::Label> m_pLabelLeftNumTitle{this, "m_pLabelLeftNumTitle"};  // caption of the progress
  Part<engine::Label> m_pLabelLeftNum{this, "m_pLabelLeftNum"};            // progress
  Part<engine::Label> m_pLabelFirst{this, "m_pLabelFirst"};                // note

  // The button for claiming the rewards, or the stamp that replaces it afterwards.
  Part<engine::Button> m_pSpriteBtn{this, "m_pSpriteBtn"};
  Part<engine::Sprite> m_pLabelReceived{this, "m_pLabelReceived"};

  std::function<void()> claim_ = [] {};
};

// Creates a CActiveItemLayer for a RowList.
engine::Ref<engine::Node> makeActivityGoalRow(const ActivityGoal& goal);

}  // namespace Halvorn
