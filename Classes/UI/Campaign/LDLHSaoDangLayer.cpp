#include "Classes/UI/Campaign/LDLHSaoDangLayer.h"

#include <algorithm>
#include <string>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/MoreArrows.h"
#include "Classes/Extern/Strip.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/UI/Battle/BattleRewards.h"

namespace Halvorn {
namespace {

namespace texts {
constexpr uint32_t sweep = 1121, okay = 667;
}

constexpr float kDropWidth = 76;

// Creates the icon of a drop, in the middle of a cell.
engine::Ref<engine::Node> makeDropCell(const GameNet::_t_SDropItemInfo& drop) {
  constexpr float kIconScale = 0.84f;
  const auto holder = engine::Node::create();
  holder->setPosition(kDropWidth / 2, kDropWidth / 2);
  holder->setScale(kIconScale);
  showThing(holder, Thing::fromRecord(drop.kind, drop.id, drop.count, drop.uid));

  const auto cell = engine::Node::create();
  cell->addChild(holder);
  return cell;
}

// Returns the text of a line that consists of a single text, such as those about experience and silver.
std::string textOf(const LogLine& line) { return line.front().text; }

}  // namespace

CLDLHSaoDangLayer::CLDLHSaoDangLayer() { onClick("OnBtn_SaoDang_Click", &CLDLHSaoDangLayer::OnBtn_SaoDang_Click); }

void CLDLHSaoDangLayer::Initialize(size_t dungeon) {
  const auto& river = *Data::EventDungeons::of(Data::PVE_RUSH_RIVER);
  sweep_ = GameNet::DungeonSweep::of(river, dungeon);

  const SHuoDongBaseData* row = river.row(dungeon);
  const char* name = row ? row->name : "";
  const int firstStage = river.progress(dungeon) + 1;
  const int lastStage = river.stages(dungeon);
  m_Name->setText(formatText("%s %d-%d", name, firstStage, lastStage));
}

void CLDLHSaoDangLayer::updateLayer() {
  m_NodeSweepFinish->setVisible(isFinished_);
  m_BtnSaoDang->setTitle(GameString(isFinished_ ? texts::okay : texts::sweep));
}

// Starts the sweep, or closes the popup after the sweep. A sweep takes two requests. The first one, which is sent here,
// only asks whether the sweep is possible. The handler of its reply requests the rewards. When the rewards have
// arrived, showRewards is called.
void CLDLHSaoDangLayer::OnBtn_SaoDang_Click() {
  if (isWaitingForReply()) return;
  if (isFinished_) return close();
  playClickSound();
  GameNet::Send_NET_GS_TASK_SWEEP_START(sweep_);
}

void CLDLHSaoDangLayer::showRewards() {
  isFinished_ = true;
  showDrops();
  showExperienceAndSilver();
  updateLayer();
}

void CLDLHSaoDangLayer::showDrops() {
  // The list needs its own copy of the drops, because it creates cells while the player scrolls. By then,
  // g_player.rewardDrops can contain the drops of other battles.
  const auto dropList = Strip::createAt(m_pFinds, kDropWidth, [drops = Data::g_player.rewardDrops](int index, bool) {
    return makeDropCell(drops[static_cast<size_t>(index)]);
  });
  const auto count = static_cast<int>(Data::g_player.rewardDrops.size());
  dropList->setCount(count);

  // Centres the drops if they don't fill the list.
  const float emptyWidth = dropList->size().width - kDropWidth * static_cast<float>(count);
  dropList->setX(dropList->x() + std::max(emptyWidth, 0.0f) / 2);
  addScrollArrows(*dropList);
}

// Shows the experience and the silver of the swept missions, whose ids are consecutive. The client adds them up itself,
// because the server's reply doesn't contain them.
void CLDLHSaoDangLayer::showExperienceAndSilver() {
  constexpr float kYBelowDrops = 358;
  int experience = 0;
  int silver = 0;
  for (int missionId = sweep_.firstMission; missionId <= sweep_.lastMission; ++missionId) {
    const auto* mission = tables().missionBaseDataList.GetMissionBaseByID(missionId);
    if (!mission) continue;
    experience += mission->experience;
    silver += mission->silver;
  }
  m_pHint->setText(textOf(experienceLine(experience)) + "　" + textOf(silverLine(silver)));

  const bool hasDrops = !Data::g_player.rewardDrops.empty();
  if (hasDrops) m_pHint->setY(kYBelowDrops);
}

}  // namespace Halvorn
