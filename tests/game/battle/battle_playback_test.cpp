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
#include "tests/game/battle/BattleReplies.h"
#include "tests/world/PlayedWorld.h"

namespace Halvorn {
namespace {

using Data::g_player;

// Stores the events of a battle as text, such as "attack:L0 hit:R1 ". L0 is the first fighter on the left side. Every
// animation takes one second.
struct EventLog : BattleView {
  std::string events;
  std::vector<engine::Point> destinations;  // destinations of all movements

  // Seconds between the beginning of the last plain attack and the arrival of its projectile.
  float projectileSeconds = 0;

  float clock = 0;  // seconds, set by the test
  float lastStandTime = 0, lastMoveTime = 0;

  void add(const std::string& event, FighterId who) {
    const char* side = who.side == Side::Left ? ":L" : ":R";
    events += event + side + std::to_string(who.place) + " ";
  }
  float animate(FighterId who, const std::string& animation) override {
    add(animation, who);
    return 1;
  }
  void stand(FighterId) override { lastStandTime = clock; }
  void moveTo(FighterId who, engine::Point place, float) override {
    add("move", who);
    lastMoveTime = clock;
    destinations.push_back(place);
  }
  void playSkillSound(FighterId, int) override {}
  void playEffectAt(FighterId who, const std::string& effect, float) override { add(effect, who); }
  void throwAt(FighterId, FighterId target, float delay, float seconds) override {
    add("projectile", target);
    projectileSeconds = delay + seconds;
  }
  void playAttackSound(FighterId) override {}
  void logAction(FighterId, const Data::BattleAction&, int) override {}
  void showHit(FighterId who, const Data::BattleTarget&) override { add("hit", who); }
  void showGain(FighterId who, int, bool) override { add("gain", who); }
  void clearNumbers() override {}
  void showLife(FighterId, int, int) override {}
  void showEnergy(FighterId, int, int) override {}
  void hurt(FighterId) override {}
  void die(FighterId who) override { add("die", who); }
  void dieStanding(FighterId who) override { add("dieStanding", who); }
  void showStates(FighterId, uint32_t) override {}
};

constexpr engine::Point kLeftHome{100, 300}, kRightHome{400, 300}, kCentre{251, 313};
constexpr engine::Point kLanding{50, 10};  // distance to the target after a leap
constexpr int kFullLife = 100;

Team team(Side side, int fighters, int life = kFullLife) {
  Team result;
  for (int i = 0; i < fighters; ++i) {
    Fighter& fighter = result[static_cast<size_t>(i)];
    fighter.present = true;
    fighter.icon = 1;
    fighter.home = side == Side::Left ? kLeftHome : kRightHome;
    fighter.landing = kLanding;
    fighter.life = life;
    fighter.maxLife = kFullLife;
  }
  return result;
}

// The first slot of each team in a record.
constexpr uint8_t kFirstTeam = 0, kSecondTeam = 8;

Data::BattleTarget changeLife(int slot, int32_t change) {
  return {.slot = static_cast<uint8_t>(slot), .flags = 0, .value = change};
}

class BattlePlaybackTest : public GameTest {
 protected:
  struct Action {
    uint8_t actor;  // slot
    std::vector<Data::BattleTarget> targets;
    int32_t actorLifeChange = 0;  // life change caused by a state
  };
  // Returns the record of a battle with a single action.
  static Data::CBattleData recordOf(const Action& action) {
    Data::CBattleData record{};
    record.totalRounds = 1;
    record.rounds[0].count = 1;
    Data::BattleAction& stored = record.rounds[0].actions[0];
    stored.head.slot = action.actor;
    stored.head.actorLifeChange = action.actorLifeChange;
    stored.head.targets = static_cast<int8_t>(action.targets.size());
    std::ranges::copy(action.targets, stored.targets.begin());
    return record;
  }
};

TEST_F(BattlePlaybackTest, ShowsTheEventsOfAnActionInOrder) {
  using Points = std::vector<engine::Point>;
  // By default, the left side has the slots of the first team.
  const auto expectEvents = [](const char* label, const Action& action, const std::string& events,
                               const Points& destinations = {}, bool leftIsFirst = true) {
    SCOPED_TRACE(label);
    EventLog log;
    BattlePlayback playback(log);
    playback.start(recordOf(action), team(Side::Left, 2), team(Side::Right, 2), leftIsFirst);
    for (float seconds = 0; !playback.hasEnded() && seconds < 60; seconds += 1 / 60.0f) {
      log.clock = seconds;
      playback.step(1 / 60.0f);
    }
    EXPECT_TRUE(playback.hasEnded());
    if (!destinations.empty()) {
      EXPECT_NEAR(log.lastMoveTime - log.lastStandTime, 0.25f, 0.03f) << "the actor pauses before he returns";
    }
    EXPECT_EQ(log.events, events);
    EXPECT_EQ(log.destinations, destinations);
  };
  const Action firstTeamAttacks = {kFirstTeam, {changeLife(kSecondTeam, -10)}};
  const Action secondTeamAttacks = {kSecondTeam, {changeLife(kFirstTeam, -10)}};
  const Points toRightAndBack = {kRightHome - kLanding, kLeftHome};
  const Points toLeftAndBack = {{kLeftHome.x + kLanding.x, kLeftHome.y - kLanding.y}, kRightHome};

  expectEvents("attack from the left", firstTeamAttacks, "jumping:L0 move:L0 attack:L0 hit:R0 move:L0 ",
               toRightAndBack);
  expectEvents("attack from the right", secondTeamAttacks, "jumping:R0 move:R0 attack:R0 hit:L0 move:R0 ",
               toLeftAndBack);
  expectEvents("attack by the second team, which is on the left", secondTeamAttacks,
               "jumping:L0 move:L0 attack:L0 hit:R0 move:L0 ", toRightAndBack, false);
  expectEvents("attack on several targets",
               {kFirstTeam, {changeLife(kSecondTeam, -10), changeLife(kSecondTeam + 1, -kFullLife)}},
               "jumping:L0 move:L0 attack:L0 hit:R0 blow:R0 hit:R1 blow:R1 die:R1 move:L0 ",
               {kCentre - kLanding, kLeftHome});
  expectEvents("attack on an empty place", {kFirstTeam, {changeLife(kSecondTeam + 4, -10)}}, "attack:L0 ");
  expectEvents("attack from an empty place", {kFirstTeam + 5, {changeLife(kSecondTeam, -10)}}, "hit:R0 ");
  expectEvents("state that heals the actor", {kFirstTeam, {changeLife(kFirstTeam, 5)}, 5}, "hit:L0 ");
  expectEvents("state that kills the actor", {kFirstTeam, {changeLife(kSecondTeam, -10)}, -kFullLife},
               "jumping:L0 move:L0 attack:L0 hit:R0 move:L0 dieStanding:L0 ", toRightAndBack);
}

TEST_F(BattlePlaybackTest, ShowsTheHitWhenTheProjectileArrives) {
  EventLog log;
  BattlePlayback playback(log);
  Team left = team(Side::Left, 1);
  left[0].leaps = false;
  const Action attack = {kFirstTeam, {changeLife(kSecondTeam + 1, -10)}};
  playback.start(recordOf(attack), left, team(Side::Right, 2), true);
  float attackTime = 0, hitTime = 0;
  for (float now = 0; !playback.hasEnded() && now < 60; now += 0.01f) {
    playback.step(0.01f);
    if (attackTime == 0 && !log.events.empty()) attackTime = now;
    if (hitTime == 0 && log.events.find("hit") != std::string::npos) hitTime = now;
  }
  EXPECT_EQ(log.events, "attack:L0 projectile:R1 hit:R1 ");
  EXPECT_NEAR(hitTime - attackTime, log.projectileSeconds, 0.03f);
}

TEST_F(BattlePlaybackTest, StatesTakeLifeOnlyFromThePlayersTeam) {
  EventLog log;
  BattlePlayback playback(log);
  for (const uint8_t actor : {kFirstTeam, kSecondTeam}) {
    const bool isPlayersTeam = actor == kFirstTeam;
    const uint8_t target = isPlayersTeam ? kSecondTeam : kFirstTeam;
    const Action action = {.actor = actor, .targets = {changeLife(target, 0)}, .actorLifeChange = -30};
    playback.start(recordOf(action), team(Side::Left, 1), team(Side::Right, 1), true);
    for (int steps = 0; !playback.hasEnded() && steps < 600; ++steps) {
      playback.step(0.1f);
    }
    const int life = playback.fighter(playback.fighterIdOf(actor)).life;
    EXPECT_EQ(life, isPlayersTeam ? kFullLife - 30 : kFullLife);
  }
}

TEST_F(BattlePlaybackTest, OnlyTheLivingGainLifeEachRound) {
  EventLog log;
  BattlePlayback playback(log);
  Team left = team(Side::Left, 2);
  left[0].life = kFullLife - 5;
  left[0].lifeGain = left[1].lifeGain = 10;
  left[1].life = 0;
  playback.start(recordOf({kFirstTeam, {}}), left, {}, true);
  playback.step(0.1f);
  EXPECT_EQ(log.events, "gain:L0 ");
  EXPECT_EQ(playback.fighter({Side::Left, 0}).life, kFullLife);
  EXPECT_EQ(playback.fighter({Side::Left, 1}).life, 0);
}

// The next battle can't begin before this one has ended.
TEST_F(BattlePlaybackTest, ReachesTheEndOfDamagedRecordsWithoutLeaks) {
  constexpr int kBattles = 1000, kLeakCheckBegin = 500;  // the first battles load all pictures
  std::mt19937 random(7);
  const auto upTo = [&](int highest) { return static_cast<int>(random() % static_cast<unsigned>(highest + 1)); };
  const auto field = engine::make<BattleField>([](FighterId, const Data::BattleAction&, int) {});
  root()->addChild(field);
  BattlePlayback playback(*field);
  const auto playToEnd = [&](const Data::CBattleData& record, Team left, Team right) {
    playback.start(record, std::move(left), std::move(right), upTo(1), upTo(1));
    field->enter(playback);
    for (int steps = 0; !playback.hasEnded() && steps < 20000; ++steps) {
      playback.step(0.25f);
      // Some animations and effects end between two drawn frames.
      const bool isDrawn = steps % 64 == 0;
      if (isDrawn) engine::director().step(0.25f);
    }
    return playback.hasEnded();
  };
  const auto countObjectsWithEmptyField = [&] {
    EXPECT_TRUE(playToEnd({}, {}, {}));
    run(2);
    return engine::Object::livingCount();
  };
  int objectsBefore = 0;

  for (int battle = 0; battle < kBattles; ++battle) {
    SCOPED_TRACE(battle);
    if (battle == kLeakCheckBegin) objectsBefore = countObjectsWithEmptyField();
    const bool hasManyRounds = battle % 100 == 0;
    Data::CBattleData record{};
    record.totalRounds = static_cast<uint8_t>(hasManyRounds ? 255 : upTo(3));
    for (auto& round : record.rounds) {
      round.count = static_cast<uint8_t>(upTo(hasManyRounds ? 1 : 20));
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
    ASSERT_TRUE(playToEnd(record, team(Side::Left, upTo(8), upTo(100)), team(Side::Right, upTo(8), upTo(100))));
  }
  EXPECT_EQ(countObjectsWithEmptyField(), objectsBefore);
  field->removeFromParent();
}

TEST_F(BattlePlaybackTest, FightersHaveSoundsOfTheirOwn) {
  constexpr int kMonster = 0;
  const struct {
    int heroId, icon;
    std::string attack, death;
  } cases[] = {{1, 1, "skill5", "hero_0"},
               {4, 4, "skill5", "hero_0"},
               {8, 8, "skill8", "hero_1"},
               {9, 9, "skill12", "hero_2"},
               {kMonster, 3, "partner_attack_10", ""},
               {kMonster, 12, "partner_attack_10", ""},
               {13, 13, "partner_attack_13", ""},
               {18, 22, "partner_attack_12", ""}};
  for (const auto& [heroId, icon, attack, death] : cases) {
    SCOPED_TRACE(icon);
    const Fighter fighter{.heroId = heroId, .icon = icon};
    const std::string attackFile = "sound/battle_effect/" + attack + ".mp3";
    EXPECT_EQ(attackSound(fighter), attackFile);
    EXPECT_TRUE(engine::files::exists(attackFile));
    EXPECT_EQ(deathSound(fighter), death.empty() ? "" : "sound/death/" + death + ".mp3");
  }
}

// Lets a test server decide battles, and compares them with what the client plays back.
class ServerBattles : public BattlePlaybackTest {
 protected:
  static constexpr size_t kVigour = 3;  // index of the attribute that gives life

  // Starts a new world, and signs in a player with these partners in his lineup.
  void enter(uint16_t level, uint8_t race, const std::vector<uint16_t>& partners) {
    world_.emplace(level, race);
    peer::Role& role = *world_->role;
    role.level = level;
    role.arenaEnergy = 1000;
    setLineup(role, partners);
    peer::Guild& guild = addGuild(world_->world, "听潮阁", role.id);
    guild.camp = 5;
    world_->logIn();
    receiveAll(world_->newMessages());
    ASSERT_EQ(g_player.level, level);
  }
  static void setLineup(peer::Role& role, const std::vector<uint16_t>& partners) {
    int16_t place = 1;
    for (peer::Hero& hero : role.heroes) {
      hero.attributes[kVigour] = static_cast<uint16_t>(10 * role.level);  // so that the battles last for some rounds
      const bool isLeadHero = hero.position == 0;
      if (isLeadHero) continue;
      const bool isChosen = std::ranges::count(partners, hero.id) > 0;
      hero.position = isChosen ? place++ : peer::Hero::kOutsideLineup;
    }
  }
  // Adds a player who has the same level, is a little stronger, and poisons all opponents. Returns his role id.
  uint32_t addPoisoner(const std::vector<uint16_t>& partners) {
    constexpr uint16_t kPoisonsAll = 127;  // skill
    constexpr uint8_t kZitherPlayer = 3;
    peer::Role& role = makeRole(world_->world, "another", {.name = "毒手", .race = kZitherPlayer});
    role.level = world_->role->level;
    setLineup(role, partners);
    role.heroes.front().attributes[kVigour] = static_cast<uint16_t>(20 * role.level);
    role.heroes.front().arenaSkills[0] = role.skills.emplace_back(role.newUid(), kPoisonsAll).uid;
    return role.id;
  }
  // Returns the teams as they are when the record of a battle arrives.
  BattleTeams receiveAll(const std::vector<peer::Packet>& packets) {
    BattleTeams teams{};
    for (const peer::Packet& packet : packets) {
      process(packet.main, packet.sub, peer::Body().raw(packet.body));
      const bool isRecord = packet.main == 8 && packet.sub == BattleReply::Record;
      if (isRecord) teams = readTeams(Data::g_battle.against());
    }
    return teams;
  }

  // Compares a battle as the server decides it with its playback. `decide` returns the battle, and `request` returns
  // the packets that the client receives for the same battle.
  template <class Decide, class Request>
  void compare(const std::string& label, const Decide& decide, const Request& request) {
    SCOPED_TRACE(label);
    constexpr int kSecondsUntilNextBattle = 120;
    world_->wait(kSecondsUntilNextBattle);
    peer::Random& random = world_->world.random;
    const peer::Random sameRandom = random;
    const peer::FoughtBattle decided = decide();
    random = sameRandom;
    const BattleTeams teams = receiveAll(request());

    EventLog log;
    BattlePlayback playback(log);
    playback.start(Data::g_BattleData, teams.left, teams.right, teams.leftIsFirst);
    for (int steps = 0; !playback.hasEnded() && steps < 10000; ++steps) {
      playback.step(0.25f);
    }
    EXPECT_EQ(+Data::g_BattleData.result, +decided.record.stars);
    for (const Side side : {Side::Left, Side::Right}) {
      for (const peer::Fighter& fighter : side == Side::Left ? decided.own : decided.opponents) {
        const FighterId id = playback.fighterIdOf(fighter.slot);
        const Fighter& shown = playback.fighter(id);
        ASSERT_EQ(id.side, side);
        ASSERT_EQ(shown.maxLife, fighter.fullLife) << "place " << id.place;
        EXPECT_EQ(shown.life, fighter.life) << "place " << id.place;

        // The server doesn't send the levels of another player's partners.
        const bool isLevelUnknown = side == Side::Right && id.place > 0 && shown.level == 0;
        if (isLevelUnknown) continue;
        EXPECT_EQ(shown.level, fighter.level) << "place " << id.place;
      }
    }
    for (const auto& round : decided.record.rounds) {
      for (const auto& action : round) {
        hasSecondTeamLostLifeByState_ |= action.actorLifeChange < 0 && action.slot >= kSecondTeam;
      }
    }
    while (g_pBattleLayer->isPlaying()) {
      g_pBattleLayer->updateBattle(0.25f);
    }
  }

  void compareMonsterBattle(const peer::Encounter& encounter) {
    compare(
        "mission " + std::to_string(encounter.mission),
        [&] { return simulateFight(world_->world, *world_->role, encounter, world_->world.random); },
        [&] { return world_->fight(encounter); });
  }
  void compareArenaDuel(uint32_t opponentId) {
    constexpr uint32_t kOpponentRank = 300;  // the player can only challenge opponents with a better rank
    world_->role->state<peer::Arena>().rank = kOpponentRank + 1;
    if (peer::Role* role = world_->world.roles.find(opponentId)) role->state<peer::Arena>().rank = kOpponentRank;
    const peer::Role& opponent = *world_->world.player(opponentId);
    compare(
        "duel with " + std::to_string(opponentId), [&] { return fightDuel(world_->world, *world_->role, opponent); },
        [&] { return world_->request({10, kArenaDuel}, peer::Body().u32(opponentId)); });
  }
  void compareSeasonDuel() {
    enum Step : uint8_t { FindOpponent = 0, Fight = 1 };
    receiveAll(world_->request({2, kSeasonDuel}, peer::Body().u8(FindOpponent)));
    const std::string name = GameNet::textOf(Data::g_arena.crossPlayerInfo.name);
    const auto players = world_->world.players();
    const auto opponent = std::ranges::find(players, name, &peer::Role::name);
    ASSERT_NE(opponent, players.end());
    Data::g_battle.mPVPBattleType = Data::BattleState::BetweenServers;
    compare(
        "season duel with " + name,
        [&] { return fightDuel(world_->world, *world_->role, **opponent, {.maxOwnHeroes = 3, .maxOpponents = 3}); },
        [&] { return world_->request({2, kSeasonDuel}, peer::Body().u8(Fight)); });
  }
  void compareRobbery() {
    const auto findEscort = [&] { receiveAll(world_->request({25, kFindEscort}, peer::Body().u8(1))); };
    findEscort();
    const GameNet::_SCConvoyTeamInfo escort = Data::g_guild.ConvoyTeamInfo;
    ASSERT_NE(escort.id, 0u);
    Data::g_battle.queue = {};  // the last season duel may still be in the queue
    Data::g_battle.queue.add(Data::Robbery{escort});
    Data::g_battle.queue.startNext();
    findEscort();  // the player can search again before the robbery begins
    const peer::Role& owner = *world_->world.player(escort.id);
    compare(
        "robbery of " + std::to_string(escort.id),
        [&] { return fightDuel(world_->world, *world_->role, owner, {.maxOpponents = 1, .isStrongerFirst = false}); },
        [&] { return world_->request({25, kRobEscort}, peer::Body().u32(escort.id)); });
  }

  // Sub ids of requests. The main ids are 10 for the arena, 2 for the season and 25 for the trade.
  static constexpr uint8_t kArenaDuel = 4, kJoinSeason = 82, kSeasonDuel = 84, kFindEscort = 5, kRobEscort = 6;

  std::optional<PlayedWorld> world_;
  bool hasSecondTeamLostLifeByState_ = false;  // true if any battle had such a loss
};

TEST_F(ServerBattles, EndInThePlaybackAsTheServerHasDecided) {
  const struct {
    uint16_t level;
    uint8_t race;
    std::vector<uint16_t> partners;
  } players[] = {{12, 3, {10}}, {45, 1, {10, 12, 13}}, {95, 2, {11, 12, 13, 14}}};
  for (const auto& [level, race, partners] : players) {
    SCOPED_TRACE("player of level " + std::to_string(level));
    enter(level, race, partners);
    for (const int chapter : {1, 3, 5}) {
      for (const int mission : missionsOf(world_->world, chapter)) {
        compareMonsterBattle({peer::Encounter::Story, chapter, mission});
      }
      const peer::Row& row = world_->world.tables["StoryBaseData"][chapter];
      const int bossMission = row.number(peer::StoryColumn::BossMission);
      compareMonsterBattle({peer::Encounter::StoryBoss, chapter, bossMission});
    }
    for (uint32_t opponentId = 1; opponentId < 300; opponentId += 23) {
      compareArenaDuel(opponentId);
    }
    const uint32_t poisonerId = addPoisoner(partners);
    for (int i = 0; i < 10; ++i) {
      compareArenaDuel(poisonerId);
    }
    for (int i = 0; i < 3; ++i) {
      compareRobbery();
    }
    receiveAll(world_->request({2, kJoinSeason}));
    for (int i = 0; i < 3; ++i) {
      compareSeasonDuel();
    }
  }
  EXPECT_TRUE(hasSecondTeamLostLifeByState_) << "otherwise, the comparison has missed a special case";
}

}  // namespace
}  // namespace Halvorn
