#include "Classes/UI/Shop/VipProgress.h"

#include <algorithm>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Strings.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"

namespace Halvorn {

void CVipProgress::updateLayer() {
  const int current = Data::g_player.vipLevel;
  const bool isHighest = current >= MAX_VIP_CLASS;
  const int next = isHighest ? current : current + 1;
  const int recharged = Data::g_player.rechargeTotal;
  const auto* row = tables().vipInfoData.getVipDetailInfo(static_cast<uint32_t>(next));
  const int needed = row ? row->recharge : recharged;
  setShown(further, !isHighest);
  setShown(highest, isHighest);
  m_pTips1->setText(std::to_string(std::max(needed - recharged, 0)));
  m_pTips2->setText(formatText("VIP%d", next));
  m_pCurVipLevel->setText(formatText("VIP%d", current));
  m_pTargetVipLevel->setText(formatText("VIP%d", next));
  const float share = needed > 0 ? static_cast<float>(recharged) / static_cast<float>(needed) : 1;
  m_pVipBar->setPercent(isHighest ? 100 : 100 * std::clamp(share, 0.0f, 1.0f));
  total->setText(formatText("%d/%d", recharged, needed));
}

}  // namespace Halvorn
