// The hub of a player who has everything, with its bars, open panels and markers, updated and drawn, against handing
// the same triangles to SDL in one call.
#include "Classes/GameLogic/Player.h"
#include "Classes/UI/Hub/MainLayer.h"
#include "bench/GameStage.h"
#include "engine/Button.h"

using namespace Halvorn;

namespace {

void showHub() {
  auto& player = Data::g_player;
  player.name = "青崖客";
  player.race = player.sex = 1;
  player.level = Data::kHighestLevel;
  player.mails[1] = {};
  auto lead = Data::CHero::CreateDropHero(1, 1, player.level);
  lead->position = 0;
  lead->properties = {2000};
  player.initializeHeroDisplayList(*player.Put(std::move(lead)));

  Game::OpenInterface(Page::Hub);
  dynamic_cast<engine::Button&>(*g_pMainLayer->find("panelToggle")).click();
  for (int frame = 0; frame < 60; ++frame) {
    engine::director().step(1.0f / 60);
  }
}

}  // namespace

int main() { return measureGame(1.5, "The hub", showHub); }
