#include "Classes/UI/Arena/CrossFightPlayerInfoLayer.h"

#include <algorithm>
#include <string>

#include "Classes/Base/Pages.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Extern/HeroPictures.h"
#include "Classes/GameLogic/State/Arena.h"
#include "Classes/GameLogic/State/Battle.h"
#include "Classes/NetWork/GameNet.h"
#include "Classes/UI/Hub/HubPopups.h"

namespace Halvorn {
namespace {

// Returns a text that says from which server a player comes. Returns "" if the login server's list lacks the server.
std::string originText(uint32_t serverNumber) {
  constexpr uint32_t kFrom = 1534;
  const auto& servers = GameNet::g_gsServerList;
  const auto server = std::ranges::find_if(
      servers, [=](const GameNet::_SGameServerInfo& candidate) { return candidate.number == serverNumber; });
  return server == servers.end() ? "" : GameString(kFrom) + GameNet::textOf(server->name);
}

}  // namespace

CCrossFightPlayerInfoLayer::CCrossFightPlayerInfoLayer() {
  // The cross in the corner leads to the duel, too, because the player can't cancel an announced duel.
  for (const char* button : {"OnBtn_Touch_Click", "OnBtn_Close_Click"}) {
    onClick(button, [this](engine::Node*) {
      playClickSound();
      End();
    });
  }
}

void CCrossFightPlayerInfoLayer::onEnter() {
  constexpr float kSecondsUntilDuel = 5;
  CGameLayer::onEnter();
  scheduleOnce("duel", kSecondsUntilDuel, [this](float) { End(); });
}

// Adds the duel to the queue. This happens here because the duel must take place, no matter how the popup closes: the
// server has counted the attempt already.
void CCrossFightPlayerInfoLayer::onExit() {
  queueSeasonDuel();
  CGameLayer::onExit();
}

void CCrossFightPlayerInfoLayer::updateLayer() {
  constexpr int kLowestVeiledLevel = 20;
  constexpr float kNameWidth = 174;
  const GameNet::SeasonOpponent& opponent = Data::g_arena.crossPlayerInfo;
  const bool isVeiled = opponent.level >= kLowestVeiledLevel;
  m_pPlayerName->setVisible(!isVeiled);
  m_pLevel->setVisible(!isVeiled);
  m_pWar->setVisible(!isVeiled);
  m_pWarInfo->setVisible(!isVeiled);
  veiled->setVisible(isVeiled);

  m_pPlayerName->setText(GameNet::textOf(opponent.name));
  shrinkToWidth(m_pPlayerName, kNameWidth);
  m_pLevel->setText(formatText("Lv.%d", opponent.level));
  m_pWarInfo->setText(std::to_string(opponent.combatPower));
  const HeroLook noHead;
  showHead(m_pIconNode, isVeiled ? noHead : HeroLook::of(opponent.heroes[0].id));
  m_pServerId->setText(originText(opponent.serverId));
}

// Closes this popup and the popup of the season, and opens the battle page.
void CCrossFightPlayerInfoLayer::End() {
  const engine::Ref<engine::Node> keptAlive(this);
  removeFromParent();
  closeSeasonPopup();
  Game::OpenInterface(Page::Battle);
}

void queueSeasonDuel() {
  const GameNet::SeasonOpponent& opponent = Data::g_arena.crossPlayerInfo;
  Data::g_battle.queue.add(Data::SeasonDuel{.opponent = GameNet::textOf(opponent.name), .level = opponent.level});
}

}  // namespace Halvorn
