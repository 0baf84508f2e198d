// Measures frames of the battle page at the busiest moment of a battle: two full teams, with an effect, a number and
// states on each fighter, and a full log.
#include "Classes/UI/Battle/BattleField.h"
#include "Classes/UI/Battle/BattleLayer.h"
#include "bench/GameFrames.h"

using namespace Halvorn;

namespace {

// Returns a team of eight fighters: heroes on the left side, monsters on the right one.
Team makeTeam(Side side) {
  constexpr int kFirstPartnerIcon = 10, kPartnerIcons = 6, kFirstMonsterIcon = 1;
  const bool isLeft = side == Side::Left;
  Team team;
  for (size_t i = 0; i < team.size(); ++i) {
    const int place = static_cast<int>(i);
    Fighter& fighter = team[i];
    fighter.present = true;
    fighter.name = "落霞镇的侠客";
    fighter.level = 100;
    fighter.heroId = isLeft ? 1 : 0;  // 0 for a monster
    fighter.icon = isLeft ? kFirstPartnerIcon + place % kPartnerIcons : kFirstMonsterIcon + place;
    fighter.home = {isLeft ? 100.0f : 380.0f, 180 + 40 * static_cast<float>(place)};
    fighter.life = 100;
    fighter.maxLife = 100;
  }
  return team;
}

void forEachFighter(const auto& function) {
  for (const Side side : {Side::Left, Side::Right}) {
    for (int place = 0; place < kFightersOnASide; ++place) {
      function(FighterId{side, place});
    }
  }
}

void showFullLog() {
  const auto log = engine::make<BattleLog>(engine::Size{440, 178});
  for (int line = 0; line < 12; ++line) {
    log->add({{"[3]", colours::orange}, {"李云", colours::magenta}, {"身形一闪，一剑刺向"}, {"黑背狼", colours::cyan}});
  }
  engine::Node* content = g_pBattleLayer->find("m_ContentLayer");
  content->removeAllChildren();
  content->addChild(log);
}

void showBattle() {
  Game::OpenInterface(Page::Battle);
  showFullLog();

  const auto ignoreLogEntry = [](FighterId, const Data::BattleAction&, int) {};
  const auto field = engine::make<BattleField>(ignoreLogEntry);
  g_pBattleLayer->find("m_FightLayer")->addChild(field);

  BattlePlayback playback(*field);
  const Data::CBattleData emptyRecord{};
  constexpr bool kLeftIsFirst = true;
  playback.start(emptyRecord, makeTeam(Side::Left), makeTeam(Side::Right), kLeftIsFirst);
  field->enter(playback);
  runFrames(60);  // waits until all fighters have appeared

  forEachFighter([&](FighterId fighter) {
    constexpr uint32_t kThreeStates = 0b111;
    constexpr uint8_t kCriticalHit = 1;
    field->showStates(fighter, kThreeStates);
    field->showHit(fighter, {.slot = 0, .flags = kCriticalHit, .value = -12345});
  });

  // Shows an effect on each fighter. An effect ends within a second, so this is repeated every second. That way,
  // effects are visible during the whole measurement.
  const auto playEffects = [rawField = field.get()] {
    forEachFighter([&](FighterId fighter) { rawField->playEffectAt(fighter, "sword", 0); });
  };
  field->run(engine::act::forever(engine::act::sequence(engine::act::call(playEffects), engine::act::delay(1))));
}

}  // namespace

int main() { return checkGameFrames(1.5, "The busiest frame of a battle", showBattle); }
