/*
 * Runs battle records through BattlePlayback without a screen and checks what it asks of its view.
 * A test builds a record, hands it to start together with two teams, and then calls step with
 * slices of game time until hasEnded. Meanwhile the playback calls back into Notes, which turns
 * the main calls into one line of text that a test can compare as a whole.
 */
#include <gtest/gtest.h>

#include <random>

#include "Classes/Data/GameDataManager.h"
#include "Classes/UI/Battle/BattlePlayback.h"
#include "engine/Files.h"

using namespace Halvorn;

namespace {

// Notes what it is told, and answers that every animation takes a second.
struct Notes : BattleView {
  std::string text;
  int hits = 0, deaths = 0;

  // The trailing space separates the entries, so every expected text ends with one, as in
  // "attack:L0 ".
  void note(const char* what, FighterId who) {
    text += what + std::string(who.side == Side::Left ? "L" : "R") + std::to_string(who.place) + " ";
  }
  float animate(FighterId who, const std::string& animation) override {
    note((animation + ":").c_str(), who);
    return 1;
  }
  void stand(FighterId) override {}
  void moveTo(FighterId who, engine::Point place, float) override {
    note("to:", who);
    // Only moveTo sets this, so the point of the last leap survives the way home.
    landing = place;
  }
  void moveHome(FighterId who, float) override { note("home:", who); }
  engine::Point home(FighterId who) const override { return {who.side == Side::Left ? 100.0f : 400.0f, 300}; }
  engine::Point centre() const override { return {250, 300}; }
  void announceSkill(FighterId, int) override {}
  void castOn(FighterId, const std::string&, float) override {}
  void strike(FighterId) override {}
  void tell(FighterId, const Data::BattleAction&, int) override {}
  void showHit(FighterId who, const Data::BattleTarget&) override {
    ++hits;
    note("hit:", who);
  }
  void showGain(FighterId, int, bool) override {}
  void clearNumbers() override {}
  // Checked at each call, so the random records below also test that extreme amounts keep life
  // between 0 and its maximum.
  void showLife(FighterId, int life, int maxLife) override {
    EXPECT_GE(life, 0);
    EXPECT_LE(life, std::max(maxLife, 0));
  }
  void hurt(FighterId) override {}
  void die(FighterId who) override {
    ++deaths;
    note("dead:", who);
  }
  void useRage(int) override {}
  void showStates(FighterId, uint32_t) override {}

  engine::Point landing;
};

class BattlePlaybackTest : public testing::Test {
 protected:
  static void SetUpTestSuite() {
    engine::files::setRoots({HALVORN_CONTENT_DIR});
    CGameDataManager::StaticInit();
    CGameDataManager::Instance->InitAllData();
  }

  // Fills the places from 0 upwards; the others keep their default values.
  static Team team(int fighters, int life = 100) {
    Team result;
    for (int i = 0; i < fighters; ++i) {
      result[static_cast<size_t>(i)] = {.present = true, .landing = {50, 10}, .life = life, .maxLife = 100};
    }
    return result;
  }
  static Data::CBattleData oneAction(uint8_t actor, int8_t targets, Data::BattleTarget target) {
    Data::CBattleData record{};
    record.storedRounds = record.totalRounds = 1;
    record.rounds[0].count = 1;
    record.rounds[0].actions[0].head.slot = actor;
    record.rounds[0].actions[0].head.targets = targets;
    record.rounds[0].actions[0].targets[0] = target;
    return record;
  }
  // How long it takes to its end, in seconds of the game.
  float play(float limit = 60) {
    float seconds = 0;
    // The limit turns a playback that never ends into a failed expectation instead of a hanging
    // test.
    for (; !playback_.hasEnded() && seconds < limit; seconds += 1 / 60.0f)
      playback_.step(1 / 60.0f);
    EXPECT_TRUE(playback_.hasEnded());
    return seconds;
  }

  // Must stay above playback_: members are initialised in the order of their declaration, and the
  // playback reports to this object.
  Notes notes_;
  BattlePlayback playback_{notes_};
};

TEST_F(BattlePlaybackTest, LeapsStrikesAndReturnsOnEitherSide) {
  struct Case {
    uint8_t actor, target;
    bool leftIsFirst;
    const char* course;
    engine::Point landing;
  };
  // Slot 8 is place 0 of the second team. The landing offset {50, 10} is mirrored by side: 400 -
  // 50 = 350 before the right fighter, 100 + 50 = 150 before the left one, and 300 - 10 = 290 for
  // both.
  const Case cases[] = {
      {0, 8, true, "jumping:L0 to:L0 attack:L0 hit:R0 home:L0 ", {350, 290}},
      {8, 0, true, "jumping:R0 to:R0 attack:R0 hit:L0 home:R0 ", {150, 290}},
      {8, 0, false, "jumping:L0 to:L0 attack:L0 hit:R0 home:L0 ", {350, 290}},
  };
  for (const Case& c : cases) {
    notes_ = {};
    playback_.start(oneAction(c.actor, 1, {c.target, 0, -10}), team(1), team(1), c.leftIsFirst);
    play();
    EXPECT_EQ(notes_.text, c.course);
    EXPECT_EQ(notes_.landing, c.landing);
  }
}

TEST_F(BattlePlaybackTest, StrikesFromItsPlaceWhenNobodyIsLeftToLeapAt) {
  // Slot 9 is place 1 of the second team, which has a fighter only at place 0.
  playback_.start(oneAction(0, 1, {9, 0, -10}), team(1), team(1), true);
  play();
  EXPECT_EQ(notes_.text, "attack:L0 ");
}

TEST_F(BattlePlaybackTest, ShowsOnlyTheHitOfAStateThatHeals) {
  // The actor is its own target, and ownChange below repeats the same 5 points, yet neither an
  // attack nor a second hit may appear.
  auto record = oneAction(0, 1, {0, 0, 5});
  record.rounds[0].actions[0].head.ownChange = 5;
  playback_.start(record, team(1, 50), team(1), true);
  play();
  EXPECT_EQ(notes_.text, "hit:L0 ");
}

TEST_F(BattlePlaybackTest, ComesToTheEndOfAnyRecord) {
  // The fixed seed lets a failing battle be repeated by its number.
  std::mt19937 random(7);
  const auto upTo = [&](int most) { return static_cast<int>(random() % static_cast<unsigned>(most + 1)); };
  for (int battle = 0; battle < 1000; ++battle) {
    Data::CBattleData record{};
    record.totalRounds = static_cast<uint8_t>(upTo(6));
    // Twenty of the battles claim the most rounds that a byte can hold.
    if (battle % 50 == 0) record.totalRounds = 255;
    for (auto& round : record.rounds) {
      round.count = static_cast<uint8_t>(upTo(20));
      for (auto& action : round.actions) {
        // Slots may belong to no fighter, and the number of targets may be negative. One action in
        // three has a skill, from 95 to 135.
        action.head = {.slot = static_cast<uint8_t>(random()),
                       .skillId = static_cast<uint16_t>(upTo(2) ? 0 : 95 + upTo(40)),
                       .ownChange = upTo(4) ? 0 : upTo(200) - 100,
                       .targets = static_cast<int8_t>(random()),
                       .states = {}};
        for (auto& target : action.targets) {
          target = {static_cast<uint8_t>(random()), static_cast<uint8_t>(random()), static_cast<int32_t>(random())};
        }
      }
    }
    playback_.start(record, team(upTo(8), upTo(100)), team(upTo(8), upTo(100)), upTo(1));
    int frames = 0;
    // Counts frames rather than seconds; 200000 steps of 0.25 are 50000 seconds of the game.
    while (!playback_.hasEnded() && ++frames < 200000)
      playback_.step(0.25f);
    ASSERT_TRUE(playback_.hasEnded()) << "battle " << battle;
  }
}

}  // namespace
