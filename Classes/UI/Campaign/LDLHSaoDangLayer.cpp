#include "Classes/UI/Campaign/LDLHSaoDangLayer.h"

#include <algorithm>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/MoreArrows.h"
#include "Classes/Extern/Strip.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/UI/Battle/BattleRewards.h"

namespace Halvorn {

CLDLHSaoDangLayer::CLDLHSaoDangLayer() { onClick("OnBtn_SaoDang_Click", &CLDLHSaoDangLayer::OnBtn_SaoDang_Click); }

void CLDLHSaoDangLayer::Initialize(size_t dungeon) {
  const auto& river = *Data::EventDungeons::of(Data::PVE_RUSH_RIVER);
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
  if (isWaitingForReply()) return;
  if (finished_) return close();
  playClickSound();
  GameNet::Send_NET_GS_TASK_SWEEP_START(sweep_);
}

// Shows what was found there and then: the list goes on to serve others.
void CLDLHSaoDangLayer::finish() {
  constexpr float kCell = 76;
  finished_ = true;
  const auto finds = Strip::createAt(m_pFinds, kCell, [drops = Data::g_player.rewardDrops](int index, bool) {
    const GameNet::_t_SDropItemInfo& drop = drops[static_cast<size_t>(index)];
    const auto cell = engine::Node::create(), place = engine::Node::create();
    place->setPosition(kCell / 2, kCell / 2);
    place->setScale(0.84f);
    showThing(place, Thing::fromRecord(drop.kind, drop.id, drop.count, drop.uid));
    cell->addChild(place);
    return cell;
  });
  const int count = static_cast<int>(Data::g_player.rewardDrops.size());
  finds->setCount(count);
  finds->setX(finds->x() + std::max(finds->size().width - kCell * static_cast<float>(count), 0.0f) / 2);
  addScrollArrows(*finds);

  int experience = 0, silver = 0;
  for (int mission = sweep_.firstMission; mission <= sweep_.lastMission; ++mission) {
    const auto* row = tables().missionBaseDataList.GetMissionBaseByID(mission);
    if (!row) continue;
    experience += row->experience;
    silver += row->silver;
  }
  m_pHint->setText(experienceLine(experience).front().text + "　" + silverLine(silver).front().text);
  if (count > 0) m_pHint->setY(358);  // below them
  updateLayer();
}

}  // namespace Halvorn
