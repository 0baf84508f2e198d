#include "Classes/UI/Guild/GHBusinessAttackLayer.h"

#include <algorithm>

#include "Classes/Base/RootScene.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Battle.h"
#include "Classes/GameLogic/State/Guild.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Guild/ChooseMapLayer.h"
#include "Classes/UI/Guild/GHBusinessReportLayer.h"
#include "Classes/UI/Guild/GHBusinessSearchSelectMapLayer.h"
#include "engine/Device.h"

namespace Halvorn {
namespace {

using Data::g_guild, Data::g_player;

namespace texts {
constexpr uint32_t usedUp = 1383, nobody = 1392, tooOld = 1402, noReports = 1420;
}

// Those that are ordered already wait for their turn.
int robberiesLeft() { return std::max(g_player.robberiesLeft - Data::g_battle.queue.countWaiting<Data::Robbery>(), 0); }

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

void CGHBusinessAttackLayer::requestData() { GameNet::Request(25, 10).Send(); }

void CGHBusinessAttackLayer::updateLayer() {
  m_pLb_LeftCnt->setText(std::to_string(robberiesLeft()));
  setShown(start, stage_ == Stage::Start);
  setShown(searching, stage_ == Stage::Searching);
  setShown(m_pLayer_groupInfo, stage_ == Stage::Found);
  if (stage_ != Stage::Found) return;
  m_pSp_MapIcon->setPicture(mapPicture(g_guild.ConvoyTeamInfo.mapId));
  m_pLb_Fight->setText(std::to_string(battleValue_));
  for (size_t i = 0; i < places_.size(); ++i) {
    const auto& member = g_guild.ConvoyTeamInfo.members[i];
    setShown(places_[i], member.roleId != 0 && member.heroIcon != 0);
    places_[i]->show(member);
  }
}

void CGHBusinessAttackLayer::setStage(Stage stage) {
  stage_ = stage;
  updateLayer();
}

void CGHBusinessAttackLayer::OnBtn_Searching_Click() {
  playClickSound();
  if (robberiesLeft() == 0) return showTip(texts::usedUp);
  openPopup<CGHBusinessSearchSelectMapLayer>(
      CGHBusinessSearchSelectMapLayer::Purpose{.kind = TradeKind::Escort, .isOpen = isMapOpen, .chosen = [](int map) {
                                                 if (auto* page = findOpenScreen<CGHBusinessAttackLayer>())
                                                   page->search(map);
                                               }});
}

void CGHBusinessAttackLayer::search(int map) {
  constexpr float kSeconds = 3, kLongest = 10, kTurn = 2, kRadius = 40;
  setStage(Stage::Searching);
  circle_->start(m_pSp_Searching, kTurn, {239, 397}, kRadius);
  scheduleOnce("search", kSeconds, [map](float) { GameNet::Request(25, 5, 1).U8(static_cast<uint8_t>(map)).Send(); });
  scheduleOnce("no answer", kLongest, [this](float) { found(0); });
}

void CGHBusinessAttackLayer::found(uint32_t combatPower) {
  unschedule("no answer");
  battleValue_ = combatPower;
  foundAt_ = engine::steadyClock();
  if (combatPower == 0) showTip(texts::nobody);
  circle_->end();
  setStage(combatPower > 0 ? Stage::Found : Stage::Start);
  ignoreRepeatedTaps();
}

void CGHBusinessAttackLayer::OnBtn_Battle_Click() {
  constexpr double kLongest = 300;  // seconds
  playClickSound();
  const bool isThere =
      std::ranges::any_of(g_guild.ConvoyTeamInfo.members, [](const auto& member) { return member.roleId != 0; });
  const uint32_t refusal = !isThere                                      ? texts::nobody
                           : robberiesLeft() == 0                        ? texts::usedUp
                           : engine::steadyClock() - foundAt_ > kLongest ? texts::tooOld
                                                                         : 0;
  if (refusal != 0) {
    setStage(Stage::Start);
    return showTip(refusal);
  }
  Data::g_battle.queue.add(Data::Robbery{g_guild.ConvoyTeamInfo});
  Game::g_RootScene->ClosePopups();
  Game::OpenInterface(Page::Battle);
}

}  // namespace Halvorn
