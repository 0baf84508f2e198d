#include <random>

#include "Classes/GameLogic/State/Arena.h"
#include "Classes/GameLogic/State/Battle.h"
#include "Classes/GameLogic/State/Guild.h"
#include "Classes/UI/Battle/BattleField.h"
#include "Classes/UI/Battle/BattleLayer.h"
#include "Classes/UI/Battle/BattleTeams.h"
#include "peer/Columns.h"
#include "peer/areas/Arena.h"
#include "peer/areas/Guilds.h"
#include "tests/game/GameTest.h"
#include "tests/world/PlayedWorld.h"

namespace Halvorn {
namespace {

using Data::g_player;

// Notes what it is told, and answers that every animation takes a second.
struct Notes : BattleView {
  std::string text;
  std::vector<engine::Point> way;
  float arrival = 0;                     // of what was thrown, after the attack has begun
  float clock = 0, stood = 0, left = 0;  // when the fighter was done, and when it went somewhere

  void note(const std::string& what, FighterId who) {
    text += what + (who.side == Side::Left ? ":L" : ":R") + std::to_string(who.place) + " ";
  }
  float animate(FighterId who, const std::string& animation) override {
    note(animation, who);
    return 1;
  }
  void stand(FighterId) override { stood = clock; }
  void moveTo(FighterId who, engine::Point place, float) override {
    note("to", who);
    left = clock;
    way.push_back(place);
  }
  void playSkillSound(FighterId, int) override {}
  void playEffectAt(FighterId who, const std::string& effect, float) override { note(effect, who); }
  void throwAt(FighterId, FighterId target, float delay, float seconds) override {
    note("throw", target);
    arrival = delay + seconds;
  }
  void playAttackSound(FighterId) override {}
  void logAction(FighterId, const Data::BattleAction&, int) override {}
  void showHit(FighterId who, const Data::BattleTarget&) override { note("hit", who); }
  void showGain(FighterId who, int, bool) override { note("gain", who); }
  void clearNumbers() override {}
  void showLife(FighterId, int, int) override {}
  void showEnergy(FighterId, int, int) override {}
  void hurt(FighterId) override {}
  void die(FighterId who) override { note("dead", who); }
  void dieStanding(FighterId who) override { note("withers", who); }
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
    int32_t actorLifeChange = 0;
  };
  static Data::CBattleData record(const Act& act) {
    Data::CBattleData record{};
    record.totalRounds = 1;
    record.rounds[0].count = 1;
    Data::BattleAction& action = record.rounds[0].actions[0];
    action.head.slot = act.actor;
    action.head.actorLifeChange = act.actorLifeChange;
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
    for (float seconds = 0; !playback.hasEnded() && seconds < 60; seconds += 1 / 60.0f) {
      notes.clock = seconds;
      playback.step(1 / 60.0f);
    }
    EXPECT_TRUE(playback.hasEnded()) << c.what;
    if (!c.way.empty()) {
      EXPECT_NEAR(notes.left - notes.stood, 0.25f, 0.03f) << c.what << ", a breath before the way back";
    }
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
    for (int steps = 0; !playback.hasEnded() && steps < 600; ++steps) {
      playback.step(0.1f);
    }
    EXPECT_EQ(playback.fighter(playback.fighterIdOf(slot)).life, slot == 0 ? 70 : 100);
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
    return engine::Object::livingCount();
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
                       .actorLifeChange = upTo(4) ? 0 : upTo(200) - 100,
                       .targets = static_cast<int8_t>(random()),
                       .states = {}};
        for (size_t slot = 0; slot < 16; ++slot) {
          action.head.states[slot] = static_cast<uint32_t>(random() & random() & random());
        }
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

TEST_F(BattlePlaybackTest, FightersSoundLikeWhoTheyAre) {
  const struct {
    int hero, icon;
    std::string blow, death;
  } cases[] = {{1, 1, "skill5", "hero_0"},       {4, 4, "skill5", "hero_0"},        {8, 8, "skill8", "hero_1"},
               {9, 9, "skill12", "hero_2"},      {0, 3, "partner_attack_10", ""},  // a monster
               {0, 12, "partner_attack_10", ""}, {13, 13, "partner_attack_13", ""}, {18, 22, "partner_attack_12", ""}};
  for (const auto& [hero, icon, blow, death] : cases) {
    const Fighter fighter{.heroId = hero, .icon = icon};
    const std::string file = "sound/battle_effect/" + blow + ".mp3";
    EXPECT_EQ(attackSound(fighter), file);
    EXPECT_TRUE(engine::files::exists(file));
    EXPECT_EQ(deathSound(fighter), death.empty() ? "" : "sound/death/" + death + ".mp3");
  }
}

// What the player sees of a fight is what the servers have decided: each fighter ends with the life that he has there,
// the robbed one, too, of whom only the search has told the level.
class FightsOfTheServers : public BattlePlaybackTest {
 protected:
  void enter(uint16_t level, uint8_t race, const std::vector<uint16_t>& partners) {
    world_.emplace(level, race);
    peer::Role& role = *world_->role;
    role.level = level;
    role.arenaEnergy = 1000;
    field(role, partners);
    peer::Guild& guild = addGuild(world_->world, "听潮阁", role.id);
    guild.camp = 5;
    world_->logIn();
    hear(world_->told());
    ASSERT_EQ(g_player.level, level);
  }
  static void field(peer::Role& role, const std::vector<uint16_t>& partners) {
    int16_t place = 1;
    for (peer::Hero& hero : role.heroes) {
      hero.attributes[3] = static_cast<uint16_t>(10 * role.level);  // vigour: they last for a while
      if (hero.position != 0)
        hero.position = std::ranges::count(partners, hero.id) ? place++ : peer::Hero::kOutsideLineup;
    }
  }
  // Another player of the same level, a little stronger, who poisons everybody.
  uint32_t addPoisoner(const std::vector<uint16_t>& partners) {
    constexpr uint16_t kPoisonsAll = 127;
    peer::Role& role = makeRole(world_->world, "another", {.name = "毒手", .race = 3});
    role.level = world_->role->level;
    field(role, partners);
    role.heroes.front().attributes[3] = static_cast<uint16_t>(20 * role.level);
    role.heroes.front().arenaSkills[0] = role.skills.emplace_back(role.newUid(), kPoisonsAll).uid;
    return role.id;
  }
  // The teams as they are when the record has come.
  BattleTeams hear(const std::vector<peer::Packet>& packets) {
    BattleTeams teams{};
    for (const peer::Packet& packet : packets) {
      process(packet.main, packet.sub, peer::Body().raw(packet.body));
      if (packet.main == 8 && packet.sub == 3) teams = readTeams(Data::g_battle.against());
    }
    return teams;
  }

  template <class Decide, class Ask>
  void compare(const std::string& what, const Decide& decide, const Ask& ask) {
    world_->wait(120);  // until the next one is due
    peer::Random& luck = world_->world.random;
    const peer::Random same = luck;
    const peer::FoughtBattle truth = decide();
    luck = same;
    const BattleTeams teams = hear(ask());
    Notes notes;
    BattlePlayback playback(notes);
    playback.start(Data::g_BattleData, teams.left, teams.right, teams.leftIsFirst);
    for (int steps = 0; !playback.hasEnded() && steps < 10000; ++steps) {
      playback.step(0.25f);
    }
    EXPECT_EQ(+Data::g_BattleData.result, +truth.record.stars) << what;
    for (const Side side : {Side::Left, Side::Right}) {
      for (const peer::Fighter& fighter : side == Side::Left ? truth.own : truth.opponents) {
        const FighterId who = playback.fighterIdOf(fighter.slot);
        ASSERT_EQ(who.side, side) << what;
        ASSERT_EQ(playback.fighter(who).maxLife, fighter.fullLife) << what << ", " << who.place;
        EXPECT_EQ(playback.fighter(who).life, fighter.life) << what << ", " << who.place;
        const int level = playback.fighter(who).level;
        if (side == Side::Right && who.place > 0 && level == 0) continue;  // nobody tells it of a player's partners
        EXPECT_EQ(level, fighter.level) << what << ", " << who.place;
      }
    }
    for (const auto& round : truth.record.rounds) {
      for (const auto& action : round) {
        secondSideWithers_ |= action.actorLifeChange < 0 && action.slot >= 8;
      }
    }
    while (g_pBattleLayer->isPlaying()) {
      g_pBattleLayer->updateBattle(0.25f);
    }
  }

  void fightMonsters(const peer::Encounter& encounter) {
    compare(
        "mission " + std::to_string(encounter.mission),
        [&] { return simulateFight(world_->world, *world_->role, encounter, world_->world.random); },
        [&] { return world_->fight(encounter); });
  }
  void challenge(uint32_t rival) {
    constexpr uint32_t kLast = 300;  // only who has a better place can be challenged
    world_->role->state<peer::Arena>().rank = kLast + 1;
    if (peer::Role* role = world_->world.roles.find(rival)) role->state<peer::Arena>().rank = kLast;
    const peer::Role& other = *world_->world.player(rival);
    compare(
        "duel with " + std::to_string(rival), [&] { return fightDuel(world_->world, *world_->role, other); },
        [&] { return world_->ask(10, 4, peer::Body().u32(rival)); });
  }
  void fightInSeason() {
    hear(world_->ask(2, 84, peer::Body().u8(0)));
    const std::string name = GameNet::textOf(Data::g_arena.crossPlayerInfo.name);
    const auto players = world_->world.players();
    const auto rival = std::ranges::find(players, name, &peer::Role::name);
    ASSERT_NE(rival, players.end());
    Data::g_battle.mPVPBattleType = Data::BattleState::BetweenServers;
    compare(
        "season's duel with " + name,
        [&] { return fightDuel(world_->world, *world_->role, **rival, {.maxOwnHeroes = 3, .maxOpponents = 3}); },
        [&] { return world_->ask(2, 84, peer::Body().u8(1)); });
  }
  void rob() {
    hear(world_->ask(25, 5, peer::Body().u8(1)));
    const GameNet::_SCConvoyTeamInfo escort = Data::g_guild.ConvoyTeamInfo;
    ASSERT_NE(escort.id, 0u);
    Data::g_battle.queue = {};  // the season's last duel may wait there
    Data::g_battle.queue.add(Data::Robbery{escort});
    Data::g_battle.queue.startNext();
    hear(world_->ask(25, 5, peer::Body().u8(1)));  // the next one is looked for meanwhile
    const peer::Role& owner = *world_->world.player(escort.id);
    compare(
        "robbery of " + std::to_string(escort.id),
        [&] { return fightDuel(world_->world, *world_->role, owner, {.maxOpponents = 1, .isStrongerFirst = false}); },
        [&] { return world_->ask(25, 6, peer::Body().u32(escort.id)); });
  }

  std::optional<PlayedWorld> world_;
  bool secondSideWithers_ = false;  // somebody there has lost life by a state
};

TEST_F(FightsOfTheServers, EndAsTheyWereDecided) {
  const struct {
    uint16_t level;
    uint8_t race;
    std::vector<uint16_t> partners;
  } players[] = {{12, 3, {10}}, {45, 1, {10, 12, 13}}, {95, 2, {11, 12, 13, 14}}};
  for (const auto& [level, race, partners] : players) {
    SCOPED_TRACE(level);
    enter(level, race, partners);
    for (const int chapter : {1, 3, 5}) {
      for (const int mission : missionsOf(world_->world, chapter)) {
        fightMonsters({peer::Encounter::Story, chapter, mission});
      }
      const peer::Row& row = world_->world.tables["StoryBaseData"][chapter];
      fightMonsters({peer::Encounter::StoryBoss, chapter, row.number(peer::StoryColumn::BossMission)});
    }
    for (uint32_t rival = 1; rival < 300; rival += 23) {
      challenge(rival);
    }
    const uint32_t poisoner = addPoisoner(partners);
    for (int i = 0; i < 10; ++i) {
      challenge(poisoner);
    }
    for (int i = 0; i < 3; ++i) {
      rob();
    }
    hear(world_->ask(2, 82));
    for (int i = 0; i < 3; ++i) {
      fightInSeason();
    }
  }
  EXPECT_TRUE(secondSideWithers_);
}

}  // namespace
}  // namespace Halvorn
