#include "Classes/UI/Guild/GHBusinessAttackLayer.h"

#include <algorithm>

#include "Classes/Base/RootScene.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Battle.h"
#include "Classes/GameLogic/State/Guild.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Guild/GHBusinessReportLayer.h"
#include "Classes/UI/Guild/GHBusinessSearchSelectMapLayer.h"
#include "Classes/UI/Guild/GuildRequests.h"
#include "Classes/UI/Guild/Trade.h"
#include "engine/Device.h"

namespace Halvorn {
namespace {

using Data::g_guild, Data::g_player;
using GameNet::Request;

namespace texts {
constexpr uint32_t noRobberiesLeft = 1383, noEscortFound = 1392, escortTooFarAway = 1402, noReports = 1420;
}

// Name of the timer that ends the search if the server doesn't reply.
constexpr const char* kNoReplyTimer = "no reply";

// Returns how many further robberies the player can begin today. Subtracts those that wait in the battle queue, because
// the server counts a robbery only when its battle begins.
int robberiesLeft() {
  const int waitingRobberies = Data::g_battle.queue.countWaiting<Data::Robbery>();
  return std::max(g_player.robberiesLeft - waitingRobberies, 0);
}

}  // namespace

CGHBusinessAttackLayer::CGHBusinessAttackLayer() {
  onClick("OnBtn_Searching_Click", &CGHBusinessAttackLayer::OnBtn_Searching_Click);
  onClick("OnBtn_Battle_Click", &CGHBusinessAttackLayer::OnBtn_Battle_Click);
  onClick("OnBtn_ShowLog_Click", [](engine::Node*) {
    playClickSound();
    if (g_guild.PlunderReports.empty()) return showTip(texts::noReports);
    openPopup<CGHBusinessReportLayer>();
  });
}

void CGHBusinessAttackLayer::onExit() {
  circle_->end();
  CGameLayer::onExit();
}

void CGHBusinessAttackLayer::requestData() { Request(25, RobberyRequest::RobberiesLeft).Send(); }

void CGHBusinessAttackLayer::updateLayer() {
  m_pLb_LeftCnt->setText(std::to_string(robberiesLeft()));
  setShown(start, phase_ == Phase::BeforeSearch);
  setShown(searching, phase_ == Phase::Searching);
  setShown(m_pLayer_groupInfo, phase_ == Phase::EscortFound);
  if (phase_ == Phase::EscortFound) showFoundEscort();
}

void CGHBusinessAttackLayer::showFoundEscort() {
  const Escort& escort = g_guild.ConvoyTeamInfo;
  m_pSp_MapIcon->setPicture(mapPicture(escort.mapId));
  m_pLb_Fight->setText(std::to_string(defenderCombatPower_));
  for (size_t i = 0; i < places_.size(); ++i) {
    setShown(places_[i], isPlaceTaken(escort.members[i]));
    places_[i]->show(escort.members[i]);
  }
}

void CGHBusinessAttackLayer::setPhase(Phase phase) {
  phase_ = phase;
  updateLayer();
}

// --- The search ---

void CGHBusinessAttackLayer::OnBtn_Searching_Click() {
  playClickSound();
  if (robberiesLeft() == 0) return showTip(texts::noRobberiesLeft);

  // This popup may have closed by the time the player chooses a map, so the function doesn't use `this`.
  const auto searchOnMap = [](int mapId) {
    if (auto* popup = findOpenScreen<CGHBusinessAttackLayer>()) popup->search(mapId);
  };
  openPopup<CGHBusinessSearchSelectMapLayer>(CGHBusinessSearchSelectMapLayer::Purpose{
      .kind = TradeKind::Escort, .isMapOpen = isMapOpenForEscorts, .onMapChosen = searchOnMap});
}

// Plays an animation, and sends the request only after three seconds, so that the player sees the search. If there is
// no reply, the search ends after ten seconds without an escort.
void CGHBusinessAttackLayer::search(int mapId) {
  constexpr float kSecondsPerTurn = 2, kRadius = 40;
  constexpr engine::Point kCentre{239, 397};
  setPhase(Phase::Searching);
  circle_->start(m_pSp_Searching, kSecondsPerTurn, kCentre, kRadius);

  constexpr float kSecondsUntilRequest = 3, kSecondsUntilEnd = 10;
  constexpr uint32_t kNoEscort = 0;
  const auto sendRequest = [mapId](float) {
    Request(25, RobberyRequest::Search, 1).U8(static_cast<uint8_t>(mapId)).Send();
  };
  scheduleOnce("search", kSecondsUntilRequest, sendRequest);
  scheduleOnce(kNoReplyTimer, kSecondsUntilEnd, [this](float) { onSearchEnded(kNoEscort); });
}

void CGHBusinessAttackLayer::onSearchEnded(uint32_t defenderCombatPower) {
  const bool isEscortFound = defenderCombatPower > 0;
  defenderCombatPower_ = defenderCombatPower;
  searchEnd_ = engine::steadyClock();
  unschedule(kNoReplyTimer);
  circle_->end();
  if (!isEscortFound) showTip(texts::noEscortFound);
  setPhase(isEscortFound ? Phase::EscortFound : Phase::BeforeSearch);

  // Other buttons have appeared, and the player may still be tapping without having seen them.
  ignoreRepeatedTaps();
}

// --- The robbery ---

// Returns the id of the text that says why the player can't rob the found escort, or 0 if he can.
uint32_t CGHBusinessAttackLayer::obstacleTextId() const {
  const auto isPlayer = [](const GameNet::_SConvoyMember& member) { return member.roleId != 0; };
  const bool hasMembers = std::ranges::any_of(g_guild.ConvoyTeamInfo.members, isPlayer);
  if (!hasMembers) return texts::noEscortFound;
  if (robberiesLeft() == 0) return texts::noRobberiesLeft;

  constexpr double kSecondsInReach = 300;
  const double secondsSinceSearch = engine::steadyClock() - searchEnd_;
  return secondsSinceSearch > kSecondsInReach ? texts::escortTooFarAway : 0;
}

void CGHBusinessAttackLayer::OnBtn_Battle_Click() {
  playClickSound();
  const uint32_t obstacle = obstacleTextId();
  if (obstacle != 0) {
    setPhase(Phase::BeforeSearch);
    return showTip(obstacle);
  }
  Data::g_battle.queue.add(Data::Robbery{g_guild.ConvoyTeamInfo});
  Game::g_RootScene->ClosePopups();
  Game::OpenInterface(Page::Battle);
}

}  // namespace Halvorn
