// The busiest moment of a battle on its page, updated and drawn, against handing the same triangles to SDL in one call:
// two full teams, a skill on everybody, numbers over every head, states and a full log.
#include "Classes/UI/Battle/BattleField.h"
#include "Classes/UI/Battle/BattleLayer.h"
#include "bench/GameStage.h"

using namespace Halvorn;

namespace {

Team team(Side side) {
  Team team;
  for (size_t place = 0; place < team.size(); ++place) {
    Fighter& fighter = team[place];
    fighter.present = true;
    fighter.name = "落霞镇的侠客";
    fighter.level = 100;
    fighter.heroId = side == Side::Left ? 1 : 0;
    fighter.icon = side == Side::Left ? 10 + static_cast<int>(place) % 6 : 1 + static_cast<int>(place);
    fighter.home = {side == Side::Left ? 100.0f : 380.0f, 180 + 40 * static_cast<float>(place)};
    fighter.life = fighter.maxLife = 100;
  }
  return team;
}

void showBattle() {
  Game::OpenInterface(Page::Battle);
  const auto log = engine::make<BattleLog>(engine::Size{440, 178});
  for (int line = 0; line < 12; ++line) {
    log->add({{"[3]", colours::orange}, {"李云", colours::magenta}, {"身形一闪，一剑刺向"}, {"黑背狼", colours::cyan}});
  }
  engine::Node* content = g_pBattleLayer->find("m_ContentLayer");
  content->removeAllChildren();
  content->addChild(log);

  const auto field = engine::make<BattleField>([](FighterId, const Data::BattleAction&, int) {});
  g_pBattleLayer->find("m_FightLayer")->addChild(field);
  BattlePlayback playback(*field);
  playback.start({}, team(Side::Left), team(Side::Right), true);
  field->enter(playback);
  for (int frame = 0; frame < 60; ++frame) {  // until all have appeared
    engine::director().step(1.0f / 60);
  }

  const auto everybody = [](const auto& meet) {
    for (const Side side : {Side::Left, Side::Right}) {
      for (int place = 0; place < kFightersOnASide; ++place) {
        meet(FighterId{side, place});
      }
    }
  };
  everybody([&](FighterId who) {
    field->showStates(who, 0b111);
    field->showHit(who, {.slot = 0, .flags = 1, .value = -12345});
  });
  // For as long as is measured: the next one comes when the last has gone.
  const auto strike = [everybody, raw = field.get()] {
    everybody([&](FighterId who) { raw->playEffectAt(who, "sword", 0); });
  };
  field->run(engine::act::forever(engine::act::sequence(engine::act::call(strike), engine::act::delay(1))));
}

}  // namespace

int main() { return measureGame(1.5, "The busiest frame of a battle", showBattle); }
