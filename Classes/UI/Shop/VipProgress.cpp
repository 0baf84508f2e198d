/*
 * Computes the progress to the next VIP level from the player's recharge total and the table row
 * of that level, and writes it to the bar and the texts.
 */
#include "Classes/UI/Shop/VipProgress.h"

#include <algorithm>
#include <string>

#include "Classes/Core/Strings.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"

namespace Halvorn {

void CVipProgress::updateLayer() {
  const int level = Data::g_player.vipLevel;
  const bool isHighest = level >= MAX_VIP_CLASS;
  // At the highest level both labels show the same level.
  const int nextLevel = isHighest ? level : level + 1;

  // If the table lacks the next level, the bar is full, as if the player had recharged enough.
  const auto* nextLevelRow = tables().vipInfoData.getVipDetailInfo(static_cast<uint32_t>(nextLevel));
  const int recharged = Data::g_player.rechargeTotal;
  const int required = nextLevelRow ? nextLevelRow->recharge : recharged;
  const int missing = std::max(required - recharged, 0);
  // With 300 of 500 recharged, the fraction is 0.6, the bar stands at 60 and 200 are missing. A
  // requirement of 0 counts as reached, which avoids a division by zero.
  const float fraction = required > 0 ? static_cast<float>(recharged) / static_cast<float>(required) : 1;

  m_pCurVipLevel->setText(formatText("VIP%d", level));
  m_pTargetVipLevel->setText(formatText("VIP%d", nextLevel));
  m_pVipBar->setPercent(isHighest ? 100 : 100 * std::clamp(fraction, 0.0f, 1.0f));
  total->setText(formatText("%d/%d", recharged, required));

  nextLevelSentence->setVisible(!isHighest);
  highestLevelText->setVisible(isHighest);
  m_pTips1->setText(std::to_string(missing));
  m_pTips2->setText(formatText("VIP%d", nextLevel));
}

}  // namespace Halvorn
