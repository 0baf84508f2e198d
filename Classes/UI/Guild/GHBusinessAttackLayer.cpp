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

// Names of timers.
constexpr const char* kSearchTimer = "search";
constexpr const char* kNoReplyTimer = "no answer";

// Returns how many further robberies the player can begin today. The server's number still includes the robberies that
// wait in the battle queue.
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
  m_pLb_Fight->setText(std::to_string(combatPower_));
  for (size_t i = 0; i < places_.size(); ++i) {
    const auto& member = escort.members[i];
    const bool isTaken = member.roleId != 0 && member.heroIcon != 0;
    setShown(places_[i], isTaken);
    places_[i]->show(member);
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

  const auto searchOnMap = [](int mapId) {
    if (auto* popup = findOpenScreen<CGHBusinessAttackLayer>()) popup->search(mapId);
  };
  openPopup<CGHBusinessSearchSelectMapLayer>(CGHBusinessSearchSelectMapLayer::Purpose{
      .kind = TradeKind::Escort, .isMapOpen = isMapOpenForEscorts, .onMapChosen = searchOnMap});
}

// Shows the search for a few seconds, and only then sends the request.
void CGHBusinessAttackLayer::search(int mapId) {
  constexpr float kSecondsBeforeRequest = 3, kLongestSearch = 10;
  constexpr float kSecondsPerTurn = 2, kRadius = 40;
  constexpr engine::Point kCentre{239, 397};
  setPhase(Phase::Searching);
  circle_->start(m_pSp_Searching, kSecondsPerTurn, kCentre, kRadius);

  const auto sendRequest = [mapId](float) {
    Request(25, RobberyRequest::Search, 1).U8(static_cast<uint8_t>(mapId)).Send();
  };
  constexpr uint32_t kNoEscort = 0;
  scheduleOnce(kSearchTimer, kSecondsBeforeRequest, sendRequest);
  scheduleOnce(kNoReplyTimer, kLongestSearch, [this](float) { found(kNoEscort); });
}

void CGHBusinessAttackLayer::found(uint32_t combatPower) {
  const bool isEscortFound = combatPower > 0;
  unschedule(kNoReplyTimer);
  combatPower_ = combatPower;
  foundAt_ = engine::steadyClock();
  if (!isEscortFound) showTip(texts::noEscortFound);
  circle_->end();
  setPhase(isEscortFound ? Phase::EscortFound : Phase::BeforeSearch);
  ignoreRepeatedTaps();
}

// --- The robbery ---

// Returns the text that says why the player can't rob the found escort, or 0 if he can.
uint32_t CGHBusinessAttackLayer::reasonAgainstRobbery() const {
  constexpr double kSecondsUntilTooFarAway = 300;
  const auto isTaken = [](const auto& member) { return member.roleId != 0; };
  const bool hasMembers = std::ranges::any_of(g_guild.ConvoyTeamInfo.members, isTaken);
  if (!hasMembers) return texts::noEscortFound;
  if (robberiesLeft() == 0) return texts::noRobberiesLeft;
  const double secondsSinceSearch = engine::steadyClock() - foundAt_;
  return secondsSinceSearch > kSecondsUntilTooFarAway ? texts::escortTooFarAway : 0;
}

void CGHBusinessAttackLayer::OnBtn_Battle_Click() {
  playClickSound();
  if (const uint32_t reason = reasonAgainstRobbery()) {
    setPhase(Phase::BeforeSearch);
    return showTip(reason);
  }
  Data::g_battle.queue.add(Data::Robbery{g_guild.ConvoyTeamInfo});
  Game::g_RootScene->ClosePopups();
  Game::OpenInterface(Page::Battle);
}

}  // namespace Halvorn
