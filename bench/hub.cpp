// Measures frames of the hub with open panels and all markers, for a player who has unlocked everything.
#include "Classes/GameLogic/Player.h"
#include "Classes/UI/Hub/MainLayer.h"
#include "bench/GameFrames.h"
#include "engine/Button.h"

using namespace Halvorn;

namespace {

void showHub() {
  auto& player = Data::g_player;
  player.name = "青崖客";
  player.race = 1;
  player.sex = 1;
  player.level = Data::kHighestLevel;
  player.mails[1] = {};  // an unread mail

  constexpr int kHeroId = 1, kHeroUid = 1;
  auto leadHero = Data::CHero::CreateDropHero(kHeroId, kHeroUid, player.level);
  leadHero->position = 0;
  // Some functions of the hub need combat power, which this strength gives.
  leadHero->properties = {};
  leadHero->properties[Data::PROPERTY_STRENGTH] = 2000;
  player.initializeHeroDisplayList(*player.Put(std::move(leadHero)));

  Game::OpenInterface(Page::Hub);
  dynamic_cast<engine::Button&>(*g_pMainLayer->find("panelToggle")).click();
  runFrames(60);  // waits until the panel is open
}

}  // namespace

int main() { return checkGameFrames(1.5, "The hub", showHub); }
