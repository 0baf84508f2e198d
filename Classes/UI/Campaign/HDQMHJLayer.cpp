#include "Classes/UI/Campaign/HDQMHJLayer.h"

#include <utility>

#include "Classes/Base/Popups.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Extern/ChildNodes.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Dungeons.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Campaign.h"
#include "Classes/NetWork/Request.h"
#include "Classes/Requests/Adventures.h"
#include "Classes/Requests/Battle.h"
#include "Classes/UI/Campaign/DreamlandEndLayer.h"
#include "Classes/UI/Campaign/DreamlandPowersLayer.h"
#include "Classes/UI/Campaign/DreamlandRankLayer.h"
#include "Classes/UI/Campaign/Missions.h"
#include "engine/Button.h"

namespace Halvorn {
namespace {

using Data::DreamlandRun;

namespace texts {
constexpr uint32_t stage = 205, noRunLeft = 261, runs = 516;
}

constexpr int kLevel = 30;

const GameNet::_SDreamlandInfo& offer() { return Data::g_campaign.dreamlandOffer; }

}  // namespace

CHDQMHJLayer* g_pQMHJLayer = nullptr;

CHDQMHJLayer::CHDQMHJLayer() : EventPage(kLevel), globalPointer_(g_pQMHJLayer, this) {
  // An answer that got lost would leave nothing to choose from.
  schedule("offer", [this](float) { requestData(); }, {.interval = 3});
  onClick("OnBtn_Easy_Click", [this](engine::Node*) { fight(0); });
  onClick("OnBtn_Middle_Click", [this](engine::Node*) { fight(1); });
  onClick("OnBtn_Hard_Click", [this](engine::Node*) { fight(2); });
  onClick("OnBtn_Ext_Click", [](engine::Node*) {
    playClickSound();
    openPopup<DreamlandPowersLayer>();
  });
  onClick("OnBtn_Rank_Click", [](engine::Node*) {
    if (isWaitingForReply()) return;
    playClickSound();
    openPopup<DreamlandRankLayer>();
  });
}

bool CHDQMHJLayer::mayEnter() {
  if (DreamlandRun::runsEnded() < DreamlandRun::kRuns) return true;
  showTip(texts::noRunLeft);
  return false;
}

void CHDQMHJLayer::requestData() {
  if (!isInside() || isWaitingForReply()) return;
  // A lost connection can have taken along how a fight ended.
  if (DreamlandRun::runsEnded() >= DreamlandRun::kRuns) return showPicture();
  if (offer().stage != DreamlandRun::stagesWon() + 1) Send_NET_GS_DREAMLAND_BATTLE_PREVIEW();
}

void CHDQMHJLayer::FailedAndReset() {
  showPicture();
  updateLayer();
}

void CHDQMHJLayer::updateLayer() {
  m_pRuns->setText(formatText("%s%d/%d", GameString(texts::runs), DreamlandRun::runsEnded(), DreamlandRun::kRuns));
  m_pStage->setText(
      formatText("%s%d/%d", GameString(texts::stage), DreamlandRun::stagesWon() + 1, DreamlandRun::kStages));
  m_pPoints->setText(formatText("%d", Data::g_player.dreamlandSoulPoints));
  if (std::exchange(stage_, offer().stage) != offer().stage) ignoreRepeatedTaps();  // others stand there now
  for (size_t choice = 0; choice < std::size(offer().choices); ++choice) {
    showChoice(choice);
  }
}

void CHDQMHJLayer::showChoice(size_t choice) {
  engine::Node* row = find(formatText("choice%d", choice));
  if (!row) return;
  const GameNet::_SDreamlandInfo::Choice& offered = offer().choices[choice];
  if (auto* fight = findChild<engine::Button>(*row, "fight")) fight->setEnabled(offer().stage > 0);
  if (offer().stage == 0) return;  // the last one stays until the next is known
  if (auto* head = findChild<engine::Sprite>(*row, "head")) showEnemy(*head, offered.missionId);
  setChildText(*row, "name", missionName(offered.missionId));
  setChildText(*row, "enemy", enemyName(offered.missionId));
  const bool hasReward = offered.rewardId > 0;
  showThing(engine::Ref<engine::Node>(row->find("reward")),
            {hasReward ? int32_t{offered.rewardKind} : int32_t{Thing::None}, offered.rewardId, 1});
}

void CHDQMHJLayer::fight(size_t choice) {
  if (isWaitingForReply() || offer().stage == 0) return;
  playClickSound();
  if (canLineupFight()) GameNet::Send_NET_GS_DREAMLAND_BATTLE_ENTER(offer().stage, offer().choices[choice].missionId);
}

void endDreamlandRun() {
  const int won = Data::DreamlandRun::stagesWon(), points = std::exchange(Data::g_campaign.iAllJingHunValue, 0);
  Data::g_campaign.iIncJingHunValue = 0;
  Data::g_campaign.dreamlandOffer = {};
  Data::DreamlandRun::end();
  if (g_pQMHJLayer) g_pQMHJLayer->FailedAndReset();
  openPopup<DreamlandEndLayer>(won, points);
}

bool Send_NET_GS_DREAMLAND_BATTLE_PREVIEW() {
  const int next = Data::DreamlandRun::stagesWon() + 1;
  if (next > Data::DreamlandRun::kStages) {
    endDreamlandRun();
    return false;
  }
  Data::g_campaign.dreamlandOffer = {};
  return GameNet::Request(8, 9, 2).U16(static_cast<uint16_t>(next)).Send();
}

}  // namespace Halvorn
