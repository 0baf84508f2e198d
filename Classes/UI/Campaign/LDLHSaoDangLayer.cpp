#include "Classes/UI/Campaign/LDLHSaoDangLayer.h"

#include <algorithm>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Player.h"

namespace Halvorn {

CLDLHSaoDangLayer::CLDLHSaoDangLayer() { onClick("OnBtn_SaoDang_Click", &CLDLHSaoDangLayer::OnBtn_SaoDang_Click); }

void CLDLHSaoDangLayer::Initialize(size_t dungeon) {
  const auto& river = *Data::EventDungeons::of(Data::PVE_LDLH);
  sweep_ = GameNet::DungeonSweep::of(river, dungeon);
  const SHuoDongBaseData* row = river.row(dungeon);
  m_Name->setText(formatText("%s %d-%d", row ? row->name : "", river.progress(dungeon) + 1, river.stages(dungeon)));
}

void CLDLHSaoDangLayer::updateLayer() {
  constexpr uint32_t kSweep = 1121, kClose = 667;
  m_NodeSweepFinish->setVisible(finished_);
  m_BtnSaoDang->setTitle(GameString(finished_ ? kClose : kSweep));
}

void CLDLHSaoDangLayer::OnBtn_SaoDang_Click() {
  if (busy()) return;
  if (finished_) return close();
  click();
  GameNet::Send_NET_GS_TASK_SWEEP_START(sweep_);
}

// Shows what was found there and then: the list goes on to serve others.
void CLDLHSaoDangLayer::finish() {
  constexpr uint32_t kNothing = 1743;
  constexpr float kSpace = 76;
  finished_ = true;
  const auto& drops = Data::g_player.rewardDrops;
  const size_t shown = std::min(drops.size(), finds_.size());
  for (size_t i = 0; i < shown; ++i) {
    showThing(finds_[i], Thing::dropped(drops[i].kind, drops[i].id, drops[i].count, drops[i].uid));
    finds_[i]->setPosition(240 + kSpace * (static_cast<float>(i) - static_cast<float>(shown - 1) / 2), finds_[i]->y());
  }
  m_pHint->setText(shown == 0 ? GameString(kNothing) : "");
  updateLayer();
}

}  // namespace Halvorn
