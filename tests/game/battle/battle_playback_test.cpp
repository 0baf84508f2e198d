#include <random>

#include "Classes/UI/Battle/BattleField.h"
#include "tests/game/GameTest.h"

namespace Halvorn {
namespace {

// Notes what it is told, and answers that every animation takes a second.
struct Notes : BattleView {
  std::string text;
  std::vector<engine::Point> way;
  float arrival = 0;  // of what was thrown, after the attack has begun

  void note(const std::string& what, FighterId who) {
    text += what + (who.side == Side::Left ? ":L" : ":R") + std::to_string(who.place) + " ";
  }
  float animate(FighterId who, const std::string& animation) override {
    note(animation, who);
    return 1;
  }
  void stand(FighterId) override {}
  void moveTo(FighterId who, engine::Point place, float) override {
    note("to", who);
    way.push_back(place);
  }
  void announceSkill(FighterId, int) override {}
  void castOn(FighterId who, const std::string& effect, float) override { note(effect, who); }
  void throwAt(FighterId, FighterId target, float delay, float seconds) override {
    note("throw", target);
    arrival = delay + seconds;
  }
  void strike(FighterId) override {}
  void tell(FighterId, const Data::BattleAction&, int) override {}
  void showHit(FighterId who, const Data::BattleTarget&) override { note("hit", who); }
  void showGain(FighterId who, int, bool) override { note("gain", who); }
  void clearNumbers() override {}
  void showLife(FighterId, int, int) override {}
  void showRage(FighterId, int, int) override {}
  void hurt(FighterId) override {}
  void die(FighterId who) override { note("dead", who); }
  void wither(FighterId who) override { note("withers", who); }
  void showStates(FighterId, uint32_t) override {}
};

constexpr engine::Point kLeftHome{100, 300}, kRightHome{400, 300}, kCentre{251, 313};

Team team(Side side, int fighters, int life = 100) {
  Team result;
  for (int i = 0; i < fighters; ++i) {
    Fighter& fighter = result[static_cast<size_t>(i)];
    fighter.present = true;
    fighter.icon = 1;
    fighter.home = side == Side::Left ? kLeftHome : kRightHome;
    fighter.landing = {50, 10};
    fighter.life = life;
    fighter.maxLife = 100;
  }
  return result;
}

class BattlePlaybackTest : public GameTest {
 protected:
  struct Act {
    uint8_t actor;
    std::vector<Data::BattleTarget> targets;
    int32_t ownChange = 0;
  };
  static Data::CBattleData record(const Act& act) {
    Data::CBattleData record{};
    record.totalRounds = 1;
    record.rounds[0].count = 1;
    Data::BattleAction& action = record.rounds[0].actions[0];
    action.head.slot = act.actor;
    action.head.ownChange = act.ownChange;
    action.head.targets = static_cast<int8_t>(act.targets.size());
    std::ranges::copy(act.targets, action.targets.begin());
    return record;
  }
};

TEST_F(BattlePlaybackTest, ShowsEachActionInItsOrder) {
  struct Case {
    const char* what;
    Act act;
    bool leftIsFirst;
    std::string course;
    std::vector<engine::Point> way;
  };
  const Case cases[] = {
      {"from the left", {0, {{8, 0, -10}}}, true, "jumping:L0 to:L0 attack:L0 hit:R0 to:L0 ", {{350, 290}, kLeftHome}},
      {"from the right",
       {8, {{0, 0, -10}}},
       true,
       "jumping:R0 to:R0 attack:R0 hit:L0 to:R0 ",
       {{150, 290}, kRightHome}},
      {"with the second slots",
       {8, {{0, 0, -10}}},
       false,
       "jumping:L0 to:L0 attack:L0 hit:R0 to:L0 ",
       {{350, 290}, kLeftHome}},
      {"on several",
       {0, {{8, 0, -10}, {9, 0, -100}}},
       true,
       "jumping:L0 to:L0 attack:L0 hit:R0 blow:R0 hit:R1 blow:R1 dead:R1 to:L0 ",
       {kCentre - engine::Point{50, 10}, kLeftHome}},
      {"on nobody who is there", {0, {{12, 0, -10}}}, true, "attack:L0 ", {}},
      {"by nobody who is there", {5, {{8, 0, -10}}}, true, "hit:R0 ", {}},
      {"a state that heals", {0, {{0, 0, 5}}, 5}, true, "hit:L0 ", {}},
      {"a state that kills",
       {0, {{8, 0, -10}}, -100},
       true,
       "jumping:L0 to:L0 attack:L0 hit:R0 to:L0 withers:L0 ",
       {{350, 290}, kLeftHome}},
  };
  for (const Case& c : cases) {
    Notes notes;
    BattlePlayback playback(notes);
    playback.start(record(c.act), team(Side::Left, 2), team(Side::Right, 2), c.leftIsFirst);
    for (float seconds = 0; !playback.hasEnded() && seconds < 60; seconds += 1 / 60.0f)
      playback.step(1 / 60.0f);
    EXPECT_TRUE(playback.hasEnded()) << c.what;
    EXPECT_EQ(notes.text, c.course) << c.what;
    EXPECT_EQ(notes.way, c.way) << c.what;
  }
}

TEST_F(BattlePlaybackTest, WhatIsThrownArrivesWithTheHit) {
  Notes notes;
  BattlePlayback playback(notes);
  Team left = team(Side::Left, 1);
  left[0].leaps = false;
  playback.start(record({0, {{9, 0, -10}}}), left, team(Side::Right, 2), true);
  float begun = 0, hit = 0;
  for (float now = 0; !playback.hasEnded() && now < 60; now += 0.01f) {
    playback.step(0.01f);
    if (begun == 0 && !notes.text.empty()) begun = now;
    if (hit == 0 && notes.text.find("hit") != std::string::npos) hit = now;
  }
  EXPECT_EQ(notes.text, "attack:L0 throw:R1 hit:R1 ");
  EXPECT_NEAR(hit - begun, notes.arrival, 0.03f);
}

TEST_F(BattlePlaybackTest, AStateWeakensItsBearerOnTheLeftAlone) {
  Notes notes;
  BattlePlayback playback(notes);
  for (const uint8_t slot : {0, 8}) {
    const auto target = static_cast<uint8_t>(8 - slot);
    playback.start(record({slot, {{target, 0, 0}}, -30}), team(Side::Left, 1), team(Side::Right, 1), true);
    for (int steps = 0; !playback.hasEnded() && steps < 600; ++steps)
      playback.step(0.1f);
    EXPECT_EQ(playback.fighter(playback.fighterOf(slot)).life, slot == 0 ? 70 : 100);
  }
}

TEST_F(BattlePlaybackTest, OnlyTheLivingRegenerate) {
  Notes notes;
  BattlePlayback playback(notes);
  Team left = team(Side::Left, 2);
  left[0].life = 95;
  left[0].lifeGain = left[1].lifeGain = 10;
  left[1].life = 0;
  playback.start(record({0, {}}), left, {}, true);
  playback.step(0.1f);
  EXPECT_EQ(notes.text, "gain:L0 ");
  EXPECT_EQ(playback.fighter({Side::Left, 0}).life, 100);
  EXPECT_EQ(playback.fighter({Side::Left, 1}).life, 0);
}

// Whatever the record says, the next battle waits for its end.
TEST_F(BattlePlaybackTest, ComesToTheEndOfAnyRecordAndLeavesNothingBehind) {
  std::mt19937 random(7);
  const auto upTo = [&](int most) { return static_cast<int>(random() % static_cast<unsigned>(most + 1)); };
  const auto field = engine::make<BattleField>([](FighterId, const Data::BattleAction&, int) {});
  root()->addChild(field);
  BattlePlayback playback(*field);
  const auto play = [&](const Data::CBattleData& battle, Team left, Team right) {
    playback.start(battle, std::move(left), std::move(right), upTo(1), upTo(1));
    field->enter(playback);
    for (int steps = 0; !playback.hasEnded() && steps < 20000; ++steps) {
      playback.step(0.25f);
      // The page is drawn now and then; what has ended in between must not mind.
      if (steps % 64 == 0) engine::director().step(0.25f);
    }
    return playback.hasEnded();
  };
  // Everything that is on stage once the field is empty.
  const auto living = [&] {
    EXPECT_TRUE(play({}, {}, {}));
    run(2);
    return engine::Object::living();
  };
  int before = 0;

  for (int battle = 0; battle < 1000; ++battle) {
    if (battle == 500) before = living();  // by then all pictures are loaded
    Data::CBattleData record{};
    record.totalRounds = static_cast<uint8_t>(battle % 100 == 0 ? 255 : upTo(3));
    for (auto& round : record.rounds) {
      round.count = static_cast<uint8_t>(upTo(battle % 100 == 0 ? 1 : 20));
      for (auto& action : round.actions) {
        action.head = {.slot = static_cast<uint8_t>(random()),
                       .skillId = static_cast<uint16_t>(upTo(2) ? 0 : 95 + upTo(40)),
                       .ownChange = upTo(4) ? 0 : upTo(200) - 100,
                       .targets = static_cast<int8_t>(random()),
                       .states = {}};
        for (size_t slot = 0; slot < 16; ++slot)
          action.head.states[slot] = static_cast<uint32_t>(random() & random() & random());
        for (auto& target : action.targets) {
          target = {static_cast<uint8_t>(random()), static_cast<uint8_t>(random()), static_cast<int32_t>(random())};
        }
      }
    }
    ASSERT_TRUE(play(record, team(Side::Left, upTo(8), upTo(100)), team(Side::Right, upTo(8), upTo(100))))
        << "battle " << battle;
  }
  EXPECT_EQ(living(), before);
  field->removeFromParent();
}

}  // namespace
}  // namespace Halvorn
