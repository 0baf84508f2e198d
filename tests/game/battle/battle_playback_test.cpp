#include <map>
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
  std::vector<engine::Point> destinations;
  // Seconds between the beginning of the last plain attack and the arrival of its projectile.
  float projectileSeconds = 0;

  float clock = 0;                          // seconds since the beginning
  std::map<std::string, float> firstTimes;  // by event
  float lastStandTime = 0, lastMoveTime = 0;

  // Plays the battle to its end, or for `longestTime`.
  void play(BattlePlayback& playback, float step, float longestTime = 60) {
    for (clock = 0; !playback.hasEnded() && clock < longestTime; clock += step) {
      playback.step(step);
    }
  }

  void add(const std::string& event, FighterId who) {
    const std::string entry = event + (who.side == Side::Left ? ":L" : ":R") + std::to_string(who.place);
    events += entry + " ";
    firstTimes.try_emplace(entry, clock);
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

constexpr engine::Point kLeftHome{100, 300}, kRightHome{400, 300};
constexpr engine::Point kMiddle{251, 313};  // middle of the battlefield
constexpr engine::Point kLanding{50, 10};   // distance to the target after a leap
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

// First slot of each team in a record.
constexpr uint8_t kFirstTeam = 0, kSecondTeam = 8;

// Returns the target of an action that changes his life.
Data::BattleTarget target(int slot, int32_t lifeChange) {
  return {.slot = static_cast<uint8_t>(slot), .flags = 0, .value = lifeChange};
}

class BattlePlaybackTest : public GameTest {
 protected:
  struct Action {
    uint8_t actor;  // slot
    std::vector<Data::BattleTarget> targets;
    int32_t actorLifeChange = 0;  // caused by a state such as poison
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
  static constexpr bool kLeftIsFirst = true;  // the player's team has the first slots
};

TEST_F(BattlePlaybackTest, EventsOfAnActionAreShownInOrder) {
  using Points = std::vector<engine::Point>;
  const Action firstTeamAttacks = {kFirstTeam, {target(kSecondTeam, -10)}};
  const Action secondTeamAttacks = {kSecondTeam, {target(kFirstTeam, -10)}};
  const engine::Point landingFromRight{-kLanding.x, kLanding.y};
  const Points toRightAndBack = {kRightHome - kLanding, kLeftHome};
  const Points toLeftAndBack = {kLeftHome - landingFromRight, kRightHome};
  const struct {
    const char* label;
    Action action;
    std::string events;
    Points destinations = {};
    bool leftIsFirst = kLeftIsFirst;
  } cases[] = {
      {"attack from the left", firstTeamAttacks, "jumping:L0 move:L0 attack:L0 hit:R0 move:L0 ", toRightAndBack},
      {"attack from the right", secondTeamAttacks, "jumping:R0 move:R0 attack:R0 hit:L0 move:R0 ", toLeftAndBack},
      {"attack by the second team, which is on the left", secondTeamAttacks,
       "jumping:L0 move:L0 attack:L0 hit:R0 move:L0 ", toRightAndBack, !kLeftIsFirst},
      {"attack on several targets",
       {kFirstTeam, {target(kSecondTeam, -10), target(kSecondTeam + 1, -kFullLife)}},
       "jumping:L0 move:L0 attack:L0 hit:R0 blow:R0 hit:R1 blow:R1 die:R1 move:L0 ",
       {kMiddle - kLanding, kLeftHome}},
      {"attack on an empty place", {kFirstTeam, {target(kSecondTeam + 4, -10)}}, "attack:L0 "},
      {"attack from an empty place", {kFirstTeam + 5, {target(kSecondTeam, -10)}}, "hit:R0 "},
      {"state that heals the actor", {kFirstTeam, {target(kFirstTeam, 5)}, 5}, "hit:L0 "},
      {"state that kills the actor",
       {kFirstTeam, {target(kSecondTeam, -10)}, -kFullLife},
       "jumping:L0 move:L0 attack:L0 hit:R0 move:L0 dieStanding:L0 ",
       toRightAndBack},
  };
  for (const auto& [label, action, events, destinations, leftIsFirst] : cases) {
    SCOPED_TRACE(label);
    EventLog log;
    BattlePlayback playback(log);
    playback.start(recordOf(action), team(Side::Left, 2), team(Side::Right, 2), leftIsFirst);
    log.play(playback, 1 / 60.0f);
    EXPECT_TRUE(playback.hasEnded());
    const bool hasLeapt = !destinations.empty();
    if (hasLeapt) {
      EXPECT_NEAR(log.lastMoveTime - log.lastStandTime, 0.25f, 0.03f) << "the actor pauses before he returns";
    }
    EXPECT_EQ(log.events, events);
    EXPECT_EQ(log.destinations, destinations);
  }
}

TEST_F(BattlePlaybackTest, HitIsShownWhenTheProjectileArrives) {
  EventLog log;
  BattlePlayback playback(log);
  Team left = team(Side::Left, 1);
  left[0].leaps = false;
  const Action attack = {kFirstTeam, {target(kSecondTeam + 1, -10)}};
  playback.start(recordOf(attack), left, team(Side::Right, 2), kLeftIsFirst);
  log.play(playback, 0.01f);
  EXPECT_EQ(log.events, "attack:L0 projectile:R1 hit:R1 ");
  EXPECT_NEAR(log.firstTimes["hit:R1"] - log.firstTimes["attack:L0"], log.projectileSeconds, 0.03f);
}

TEST_F(BattlePlaybackTest, StatesTakeLifeOnlyFromThePlayersTeam) {
  constexpr int kLoss = 30;
  const auto lifeAfterLoss = [](uint8_t actor, uint8_t opponent) {
    EventLog log;
    BattlePlayback playback(log);
    const Action action = {.actor = actor, .targets = {target(opponent, 0)}, .actorLifeChange = -kLoss};
    playback.start(recordOf(action), team(Side::Left, 1), team(Side::Right, 1), kLeftIsFirst);
    log.play(playback, 0.1f);
    return playback.fighter(playback.fighterIdOf(actor)).life;
  };
  EXPECT_EQ(lifeAfterLoss(kFirstTeam, kSecondTeam), kFullLife - kLoss);
  EXPECT_EQ(lifeAfterLoss(kSecondTeam, kFirstTeam), kFullLife) << "the damage of attacks already includes the loss";
}

TEST_F(BattlePlaybackTest, OnlyTheLivingGainLifeEachRound) {
  EventLog log;
  BattlePlayback playback(log);
  Team left = team(Side::Left, 2);
  left[0].life = kFullLife - 5;
  left[1].life = 0;
  left[0].lifeGain = left[1].lifeGain = 10;
  playback.start(recordOf({kFirstTeam, {}}), left, {}, kLeftIsFirst);
  playback.step(0.1f);
  EXPECT_EQ(log.events, "gain:L0 ");
  EXPECT_EQ(playback.fighter({Side::Left, 0}).life, kFullLife);
  EXPECT_EQ(playback.fighter({Side::Left, 1}).life, 0);
}

// Returns a random number from 0 to `highest`.
int upTo(std::mt19937& random, int highest) { return static_cast<int>(random() % static_cast<unsigned>(highest + 1)); }

// Returns an action with random bytes. Most of its slots and numbers are invalid.
Data::BattleAction damagedAction(std::mt19937& random) {
  constexpr int kLowestSkill = 95, kHighestSkill = 135;  // many of these exist
  Data::BattleAction action{};
  action.head.slot = static_cast<uint8_t>(random());
  const bool hasSkill = upTo(random, 2) == 0;
  if (hasSkill) {
    action.head.skillId = static_cast<uint16_t>(kLowestSkill + upTo(random, kHighestSkill - kLowestSkill));
  }
  const bool hasLifeChange = upTo(random, 4) == 0;
  if (hasLifeChange) action.head.actorLifeChange = upTo(random, 200) - 100;
  action.head.targets = static_cast<int8_t>(random());
  for (size_t slot = 0; slot < 16; ++slot) {
    action.head.states[slot] = static_cast<uint32_t>(random() & random() & random());  // few states at once
  }
  for (auto& effect : action.targets) {
    effect = {static_cast<uint8_t>(random()), static_cast<uint8_t>(random()), static_cast<int32_t>(random())};
  }
  return action;
}

Data::CBattleData damagedRecord(std::mt19937& random, bool hasManyRounds) {
  Data::CBattleData record{};
  record.totalRounds = static_cast<uint8_t>(hasManyRounds ? 255 : upTo(random, 3));
  for (auto& round : record.rounds) {
    round.count = static_cast<uint8_t>(upTo(random, hasManyRounds ? 1 : 20));
    for (auto& action : round.actions) {
      action = damagedAction(random);
    }
  }
  return record;
}

// If the playback of a record never ended, the next battle couldn't begin.
TEST_F(BattlePlaybackTest, DamagedRecordsReachTheirEndWithoutLeaks) {
  constexpr int kBattles = 1000, kLeakCheckBegin = 500;  // the first battles load all pictures
  std::mt19937 random(7);
  const auto field = engine::make<BattleField>([](FighterId, const Data::BattleAction&, int) {});
  root()->addChild(field);
  BattlePlayback playback(*field);
  const auto playToEnd = [&](const Data::CBattleData& record, Team left, Team right) {
    const bool pausesFirst = upTo(random, 1) == 1;
    const bool leftIsFirst = upTo(random, 1) == 1;
    playback.start(record, std::move(left), std::move(right), leftIsFirst, pausesFirst);
    field->enter(playback);
    for (int steps = 0; !playback.hasEnded() && steps < 20000; ++steps) {
      playback.step(0.25f);
      // Only some frames are drawn, so some animations and effects end between two drawn frames.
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
    SCOPED_TRACE("battle " + std::to_string(battle));
    if (battle == kLeakCheckBegin) objectsBefore = countObjectsWithEmptyField();
    const bool hasManyRounds = battle % 100 == 0;
    const Data::CBattleData record = damagedRecord(random, hasManyRounds);
    const auto randomTeam = [&](Side side) {
      const int life = upTo(random, 100);
      return team(side, upTo(random, 8), life);
    };
    ASSERT_TRUE(playToEnd(record, randomTeam(Side::Left), randomTeam(Side::Right)));
  }
  EXPECT_EQ(countObjectsWithEmptyField(), objectsBefore);
  field->removeFromParent();
}

TEST_F(BattlePlaybackTest, SoundsDependOnTheFighter) {
  constexpr int kMonster = 0;
  const struct {
    const char* label;
    int heroId, icon;
    std::string attack, death;
  } cases[] = {{"swordsman", 1, 1, "skill5", "hero_0"},
               {"swordsman after a breakthrough", 4, 4, "skill5", "hero_0"},
               {"sabre fighter after two breakthroughs", 8, 8, "skill8", "hero_1"},
               {"zither player after two breakthroughs", 9, 9, "skill12", "hero_2"},
               {"monster with the icon of a lead hero", kMonster, 3, "partner_attack_10", ""},
               {"monster with the icon of a partner", kMonster, 12, "partner_attack_10", ""},
               {"partner", 13, 13, "partner_attack_13", ""},
               {"partner after a breakthrough", 18, 22, "partner_attack_12", ""}};
  for (const auto& [label, heroId, icon, attack, death] : cases) {
    SCOPED_TRACE(label);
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
  void enter(uint16_t level, uint8_t characterClass, const std::vector<uint16_t>& partners) {
    constexpr int kCampLevel = 5;  // opens the map for robberies
    world_.emplace(level, characterClass);
    peer::Role& role = *world_->role;
    role.level = level;
    role.arenaEnergy = 1000;
    setLineup(role, partners);
    addGuild(world_->world, "听潮阁", role.id).camp = kCampLevel;
    world_->logIn();
    receiveAll(world_->newMessages());
    ASSERT_EQ(g_player.level, level);
  }
  static void setLineup(peer::Role& role, const std::vector<uint16_t>& partners) {
    int16_t nextSlot = 1;
    for (peer::Hero& hero : role.heroes) {
      hero.attributes[kVigour] = static_cast<uint16_t>(10 * role.level);  // so that the battles last for some rounds
      const bool isLeadHero = hero.position == 0;
      if (isLeadHero) continue;
      const bool isChosen = std::ranges::count(partners, hero.id) > 0;
      hero.position = isChosen ? nextSlot++ : peer::Hero::kOutsideLineup;
    }
  }
  // Adds a player of the same level who poisons all opponents. He is a little stronger than the player, so his team is
  // the first one in duels. Returns his role id.
  uint32_t addPoisoner(const std::vector<uint16_t>& partners) {
    constexpr uint16_t kPoisonsAll = 127;  // skill
    constexpr uint8_t kZitherPlayer = 3;
    peer::Role& role = makeRole(world_->world, "another", {.name = "毒手", .race = kZitherPlayer});
    role.level = world_->role->level;
    setLineup(role, partners);
    const uint64_t skillUid = role.newUid();
    role.skills.emplace_back(skillUid, kPoisonsAll);
    peer::Hero& leadHero = role.heroes.front();
    leadHero.attributes[kVigour] = static_cast<uint16_t>(20 * role.level);
    leadHero.arenaSkills[0] = skillUid;
    return role.id;
  }
  // Passes the packets to the client. When the record of a battle arrives, stores the teams as they are then.
  void receiveAll(const std::vector<peer::Packet>& packets) {
    for (const peer::Packet& packet : packets) {
      process(packet.main, packet.sub, peer::Body().raw(packet.body));
      if (idOf(packet) == message::FightRounds) teams_ = readTeams(Data::g_battle.against());
    }
  }

  // Plays a battle back, and expects the result and the remaining life that the server has decided. `decide` returns
  // the battle without any messages. `request` returns the packets that the client receives for the same battle.
  template <class Decide, class Request>
  void compare(const std::string& label, const Decide& decide, const Request& request) {
    SCOPED_TRACE(label);
    constexpr int kSecondsUntilNextBattle = 120;
    world_->wait(kSecondsUntilNextBattle);
    peer::Random& random = world_->world.random;
    const peer::Random sameRandom = random;
    const peer::FoughtBattle decided = decide();
    random = sameRandom;
    teams_ = {};
    receiveAll(request());

    constexpr float kLongestBattle = 2500;  // seconds
    EventLog log;
    BattlePlayback playback(log);
    playback.start(Data::g_BattleData, teams_.left, teams_.right, teams_.leftIsFirst);
    log.play(playback, 0.25f, kLongestBattle);
    EXPECT_EQ(int{Data::g_BattleData.result}, int{decided.record.stars});
    compareTeam(playback, Side::Left, decided.own);
    compareTeam(playback, Side::Right, decided.opponents);

    for (const auto& round : decided.record.rounds) {
      for (const auto& action : round) {
        const bool isInSecondTeam = action.slot >= kSecondTeam;
        if (isInSecondTeam && action.actorLifeChange < 0) hasStateHurtSecondTeam_ = true;
      }
    }
    while (g_pBattleLayer->isPlaying()) {  // the battle page plays the same record
      g_pBattleLayer->updateBattle(0.25f);
    }
  }
  static void compareTeam(const BattlePlayback& playback, Side side, const std::vector<peer::Fighter>& decided) {
    for (const peer::Fighter& fighter : decided) {
      const FighterId id = playback.fighterIdOf(fighter.slot);
      SCOPED_TRACE("place " + std::to_string(id.place));
      const Fighter& shown = playback.fighter(id);
      ASSERT_EQ(id.side, side);
      ASSERT_EQ(shown.maxLife, fighter.fullLife);
      EXPECT_EQ(shown.life, fighter.life);

      // The server doesn't send the levels of another player's partners.
      const bool isLevelUnknown = side == Side::Right && id.place > 0 && shown.level == 0;
      if (isLevelUnknown) continue;
      EXPECT_EQ(shown.level, fighter.level);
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
        [&] { return world_->request(message::Challenge, peer::Body().u32(opponentId)); });
  }
  void compareSeasonDuel() {
    enum Step : uint8_t { FindOpponent = 0, Fight = 1 };
    receiveAll(world_->request(message::StartDuel, peer::Body().u8(FindOpponent)));
    const std::string name = GameNet::textOf(Data::g_arena.crossPlayerInfo.name);
    const auto players = world_->world.players();
    const auto found = std::ranges::find(players, name, &peer::Role::name);
    ASSERT_NE(found, players.end());
    const peer::Role& opponent = **found;
    Data::g_battle.mPVPBattleType = Data::BattleState::BetweenServers;
    compare(
        "season duel with " + name,
        [&] { return fightDuel(world_->world, *world_->role, opponent, {.maxOwnHeroes = 3, .maxOpponents = 3}); },
        [&] { return world_->request(message::StartDuel, peer::Body().u8(Fight)); });
  }
  void compareRobbery() {
    constexpr uint8_t kMap = 1;
    const auto searchEscort = [&] { receiveAll(world_->request(message::SearchEscort, peer::Body().u8(kMap))); };
    searchEscort();
    const GameNet::_SCConvoyTeamInfo escort = Data::g_guild.ConvoyTeamInfo;
    ASSERT_NE(escort.id, 0u);
    Data::g_battle.queue = {};  // the last season duel may still be in the queue
    Data::g_battle.queue.add(Data::Robbery{escort});
    Data::g_battle.queue.startNext();
    searchEscort();  // the player can find another escort before the robbery begins
    const peer::Role& owner = *world_->world.player(escort.id);
    compare(
        "robbery of " + std::to_string(escort.id),
        [&] { return fightDuel(world_->world, *world_->role, owner, {.maxOpponents = 1, .isStrongerFirst = false}); },
        [&] { return world_->request(message::RobEscort, peer::Body().u32(escort.id)); });
  }

  std::optional<PlayedWorld> world_;
  BattleTeams teams_{};  // teams of the last battle
  // Whether any battle so far had a state, such as poison, that took life from a fighter of the second team.
  bool hasStateHurtSecondTeam_ = false;
};

TEST_F(ServerBattles, PlaybackEndsAsTheServerHasDecided) {
  const struct {
    uint16_t level;
    uint8_t characterClass;
    std::vector<uint16_t> partners;
  } players[] = {{12, 3, {10}}, {45, 1, {10, 12, 13}}, {95, 2, {11, 12, 13, 14}}};
  for (const auto& [level, characterClass, partners] : players) {
    SCOPED_TRACE("player of level " + std::to_string(level));
    enter(level, characterClass, partners);
    for (const int chapter : {1, 3, 5}) {
      for (const int mission : missionsOf(world_->world, chapter)) {
        compareMonsterBattle({peer::Encounter::Story, chapter, mission});
      }
      const peer::Row& row = world_->world.tables["StoryBaseData"][chapter];
      const int bossMission = row.number(peer::StoryColumn::BossMission);
      compareMonsterBattle({peer::Encounter::StoryBoss, chapter, bossMission});
    }
    for (uint32_t botId = 1; botId < 300; botId += 23) {
      compareArenaDuel(botId);
    }
    const uint32_t poisonerId = addPoisoner(partners);
    for (int i = 0; i < 10; ++i) {
      compareArenaDuel(poisonerId);
    }
    for (int i = 0; i < 3; ++i) {
      compareRobbery();
    }
    receiveAll(world_->request(message::JoinSeason));
    for (int i = 0; i < 3; ++i) {
      compareSeasonDuel();
    }
  }
  EXPECT_TRUE(hasStateHurtSecondTeam_) << "the battles must also cover a poisoned player in the second team";
}

}  // namespace
}  // namespace Halvorn
