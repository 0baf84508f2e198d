#include "Classes/UI/Arena/CrossFightPlayerInfoLayer.h"

#include <algorithm>

#include "Classes/Base/Pages.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Extern/HeroPictures.h"
#include "Classes/GameLogic/State/Arena.h"
#include "Classes/GameLogic/State/Battle.h"
#include "Classes/NetWork/GameNet.h"
#include "Classes/UI/Hub/HubButtons.h"

namespace Halvorn {
namespace {

constexpr uint32_t kFrom = 1534;

}  // namespace

CCrossFightPlayerInfoLayer::CCrossFightPlayerInfoLayer() {
  // Nobody misses the fight because he has closed the card.
  for (const char* button : {"OnBtn_Touch_Click", "OnBtn_Close_Click"}) {
    onClick(button, [this](engine::Node*) {
      playClickSound();
      End();
    });
  }
}

void CCrossFightPlayerInfoLayer::onEnter() {
  constexpr float kUntilTheFight = 5;
  CGameLayer::onEnter();
  scheduleOnce("the fight", kUntilTheFight, [this](float) { End(); });
}

// The server has announced the fight: it is due however the card goes.
void CCrossFightPlayerInfoLayer::onExit() {
  awaitSeasonDuel();
  CGameLayer::onExit();
}

void awaitSeasonDuel() {
  const GameNet::SeasonOpponent& opponent = Data::g_arena.crossPlayerInfo;
  Data::g_battle.queue.add(Data::SeasonDuel{.opponent = GameNet::textOf(opponent.name), .level = opponent.level});
}

void CCrossFightPlayerInfoLayer::updateLayer() {
  constexpr int kVeiledFrom = 20;
  const GameNet::SeasonOpponent& opponent = Data::g_arena.crossPlayerInfo;
  const bool isVeiled = opponent.level >= kVeiledFrom;
  for (const auto& label : {m_pPlayerName, m_pLevel, m_pWar, m_pWarInfo}) {
    label->setVisible(!isVeiled);
  }
  veiled->setVisible(isVeiled);
  m_pPlayerName->setText(GameNet::textOf(opponent.name));
  shrinkToWidth(m_pPlayerName, 174);
  m_pLevel->setText(formatText("Lv.%d", +opponent.level));
  m_pWarInfo->setText(std::to_string(+opponent.combatPower));
  showHead(m_pIconNode, isVeiled ? HeroLook{} : HeroLook::of(opponent.heroes[0].id));
  const auto server = std::ranges::find_if(GameNet::g_gsServerList,
                                           [&](const auto& known) { return known.number == opponent.serverId; });
  m_pServerId->setText(server == GameNet::g_gsServerList.end() ? ""
                                                               : GameString(kFrom) + GameNet::textOf(server->name));
}

void CCrossFightPlayerInfoLayer::End() {
  const engine::Ref<engine::Node> keepAlive(this);
  removeFromParent();
  closeCrossRealm();
  Game::OpenInterface(Page::Battle);
}

}  // namespace Halvorn
