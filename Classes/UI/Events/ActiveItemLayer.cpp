/*
 * Builds a list row from a goal: it shows the goal's texts and rewards, and keeps its claim
 * function for a later tap on the button.
 */
#include "Classes/UI/Events/ActiveItemLayer.h"

#include "Classes/Base/ScreenTools.h"
#include "Classes/Extern/Things.h"

namespace Halvorn {

CActiveItemLayer::CActiveItemLayer() {
  onClick("OnBtn_Get_Click", [this](engine::Node*) {
    if (isWaitingForReply()) return;
    playClickSound();
    claim_();
  });
}

void CActiveItemLayer::show(const ActivityGoal& goal) {
  m_pLabelReward->setText(goal.title);
  for (size_t i = 0; i < rewards_.size(); ++i) {
    showReward(rewards_[i], Thing::of(goal.rewards[i]));
  }
  m_pLabelLeftNumTitle->setText(goal.progressCaption);
  m_pLabelLeftNum->setText(goal.progress);
  m_pLabelFirst->setText(goal.note);

  // A goal that is neither claimed nor claimable keeps its button visible, but disabled.
  m_pSpriteBtn->setVisible(!goal.isClaimed);
  m_pSpriteBtn->setEnabled(goal.isClaimable);
  m_pLabelReceived->setVisible(goal.isClaimed);
  // This replaces the default that does nothing, so a claimable goal must bring its own function.
  claim_ = goal.claim;
}

engine::Ref<engine::Node> makeActivityGoalRow(const ActivityGoal& goal) {
  const auto row = createFromLayout<CActiveItemLayer>("layout/Active/ActiveItem.layout");
  row->show(goal);
  return row;
}

}  // namespace Halvorn
