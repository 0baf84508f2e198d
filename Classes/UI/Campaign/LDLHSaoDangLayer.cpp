#include "Classes/UI/Campaign/LDLHSaoDangLayer.h"

#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Player.h"

namespace Halvorn {

CLDLHSaoDangLayer* g_pLDLHSaoDangLayer = nullptr;

CLDLHSaoDangLayer::CLDLHSaoDangLayer() : open_(g_pLDLHSaoDangLayer, this) {
  onClick("OnBtn_SaoDang_Click", &CLDLHSaoDangLayer::OnBtn_SaoDang_Click);
}

void CLDLHSaoDangLayer::Initialize(size_t dungeon) {
  const auto& river = *Data::EventDungeons::of(Data::PVE_LDLH);
  sweep_ = GameNet::DungeonSweep::of(river, dungeon);
  Data::g_player.dungeonSweep.mark = sweep_.dungeon;
  const SHuoDongBaseData* row = river.row(dungeon);
  m_Name->setText(formatText("%s %d-%d", row ? row->name : "", river.progress(dungeon) + 1, river.stages(dungeon)));
  updateLayer();
}

void CLDLHSaoDangLayer::onExit() {
  Data::g_player.dungeonSweep.mark = 0;
  CGameLayer::onExit();
}

void CLDLHSaoDangLayer::updateLayer() {
  constexpr uint32_t kSweep = 1830, kClose = 667;
  m_NodeSweepFinish->setVisible(finished_);
  m_pHint->setVisible(!finished_);
  m_BtnSaoDang->setTitle(GameString(finished_ ? kClose : kSweep));
  const auto& drops = Data::g_player.rewardDrops;
  for (size_t i = 0; finished_ && i < finds_.size() && i < drops.size(); ++i)
    showThing(finds_[i], Thing::dropped(drops[i].kind, drops[i].id, drops[i].count, drops[i].uid));
}

void CLDLHSaoDangLayer::OnBtn_SaoDang_Click() {
  if (busy()) return;
  if (finished_) return close();
  click();
  GameNet::Send_NET_GS_TASK_SWEEP_START(sweep_);
}

void CLDLHSaoDangLayer::SendFinish() { GameNet::Send_NET_GS_TASK_SWEEP_END(sweep_); }

void CLDLHSaoDangLayer::finish() {
  finished_ = true;
  updateLayer();
}

}  // namespace Halvorn
