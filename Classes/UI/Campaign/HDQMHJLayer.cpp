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
#include "Classes/Requests/Battle.h"
#include "Classes/UI/Campaign/DreamlandEndLayer.h"
#include "Classes/UI/Campaign/DreamlandPowersLayer.h"
#include "Classes/UI/Campaign/DreamlandRankLayer.h"
#include "Classes/UI/Campaign/Missions.h"
#include "engine/Button.h"

namespace Halvorn {
namespace {

using Data::DreamlandRun;

enum BattleRequest : uint8_t { OfferDreamlandStage = 9 };

namespace texts {
constexpr uint32_t stage = 205, noRunsLeft = 261, runsToday = 516;
}

constexpr int kRequiredLevel = 30;

const GameNet::_SDreamlandInfo& offer() { return Data::g_campaign.dreamlandOffer; }
bool hasOffer() { return offer().stage != 0; }

bool areRunsLeft() { return DreamlandRun::runsEnded() < DreamlandRun::kRuns; }

}  // namespace

CHDQMHJLayer* g_pQMHJLayer = nullptr;

CHDQMHJLayer::CHDQMHJLayer() : AdventureTab(kRequiredLevel), globalPointer_(g_pQMHJLayer, this) {
  // If the reply with the next offer is lost, the player can't continue. So requestData is called regularly, and
  // repeats the request if the offer is missing.
  constexpr float kSecondsBetweenChecks = 3;
  schedule("offer", [this](float) { requestData(); }, {.interval = kSecondsBetweenChecks});

  onClick("OnBtn_Easy_Click", [this](engine::Node*) { startBattle(0); });
  onClick("OnBtn_Middle_Click", [this](engine::Node*) { startBattle(1); });
  onClick("OnBtn_Hard_Click", [this](engine::Node*) { startBattle(2); });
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

bool CHDQMHJLayer::requireEntry() {
  if (areRunsLeft()) return true;
  showTip(texts::noRunsLeft);
  return false;
}

void CHDQMHJLayer::requestData() {
  if (!isEntered() || isWaitingForReply()) return;

  // Usually, FailedAndReset has already shown the entrance. But if the connection was lost, the client may learn only
  // from the next login that a defeat has ended the last run.
  if (!areRunsLeft()) return showEntrance();

  const int nextStage = DreamlandRun::stagesWon() + 1;
  if (offer().stage != nextStage) Send_NET_GS_DREAMLAND_BATTLE_PREVIEW();
}

void CHDQMHJLayer::FailedAndReset() {
  showEntrance();
  updateLayer();
}

void CHDQMHJLayer::updateLayer() {
  const int nextStage = DreamlandRun::stagesWon() + 1;
  m_pRuns->setText(formatText("%s%d/%d", GameString(texts::runsToday), DreamlandRun::runsEnded(), DreamlandRun::kRuns));
  m_pStage->setText(formatText("%s%d/%d", GameString(texts::stage), nextStage, DreamlandRun::kStages));
  m_pPoints->setText(formatText("%d", Data::g_player.dreamlandSoulPoints));

  // With a new offer, the buttons start different battles. A quick second tap would start a battle that the player
  // hasn't seen yet, and a defeat would end his run.
  const bool hasOfferChanged = shownStage_ != offer().stage;
  shownStage_ = offer().stage;
  if (hasOfferChanged) ignoreRepeatedTaps();

  for (size_t i = 0; i < std::size(offer().choices); ++i) {
    showBattle(i);
  }
}

// Shows one of the three battles. Without an offer, only disables its button: the row keeps showing the last battle
// until the next offer arrives.
void CHDQMHJLayer::showBattle(size_t index) {
  engine::Node* row = find(formatText("choice%d", index));
  if (!row) return;
  if (auto* button = findChild<engine::Button>(*row, "fight")) button->setEnabled(hasOffer());
  if (!hasOffer()) return;

  const GameNet::_SDreamlandInfo::Choice& battle = offer().choices[index];
  if (auto* head = findChild<engine::Sprite>(*row, "head")) showMainMonsterHead(*head, battle.missionId);
  setChildText(*row, "name", missionName(battle.missionId));
  setChildText(*row, "enemy", mainMonsterName(battle.missionId));

  const bool hasReward = battle.rewardId > 0;
  const Thing reward = hasReward ? Thing{.kind = battle.rewardKind, .id = battle.rewardId} : Thing{};
  showThing(engine::Ref<engine::Node>(row->find("reward")), reward);
}

void CHDQMHJLayer::startBattle(size_t index) {
  if (isWaitingForReply() || !hasOffer()) return;
  playClickSound();
  if (!requireDifferentHeroes()) return;
  GameNet::Send_NET_GS_DREAMLAND_BATTLE_ENTER(offer().stage, offer().choices[index].missionId);
}

// --- The run ---

bool Send_NET_GS_DREAMLAND_BATTLE_PREVIEW() {
  const int nextStage = DreamlandRun::stagesWon() + 1;
  if (nextStage > DreamlandRun::kStages) {
    endDreamlandRun();
    return false;
  }
  Data::g_campaign.dreamlandOffer = {};  // without an offer, no battle can start
  return GameNet::Request(8, OfferDreamlandStage, 2).U16(static_cast<uint16_t>(nextStage)).Send();
}

void endDreamlandRun() {
  auto& campaign = Data::g_campaign;
  const int stagesWon = DreamlandRun::stagesWon();
  const int soulPointsOfRun = std::exchange(campaign.iAllJingHunValue, 0);
  campaign.iIncJingHunValue = 0;  // soul points from the last stage
  campaign.dreamlandOffer = {};
  DreamlandRun::end();

  if (g_pQMHJLayer) g_pQMHJLayer->FailedAndReset();
  openPopup<DreamlandEndLayer>(stagesWon, soulPointsOfRun);
}

}  // namespace Halvorn
