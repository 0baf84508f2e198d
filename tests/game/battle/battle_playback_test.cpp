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

// Writes the events of a battle into a text instead of showing them. Every animation takes one second. All times are in
// seconds.
class EventLog : public BattleView {
 public:
  // Plays the battle to its end, or for `longestTime`.
  void play(BattlePlayback& playback, float step, float longestTime = 60) {
    for (clock_ = 0; !playback.hasEnded() && clock_ < longestTime; clock_ += step) {
      playback.step(step);
    }
  }

  // All events in their order, such as "attack:L0 hit:R1 ". L0 is the first fighter on the left side.
  std::string events;
  // Points to which fighters have leapt.
  std::vector<engine::Point> destinations;
  // Seconds from the beginning of the last plain attack until its projectile arrives, according to the playback's call
  // of throwAt().
  float projectileTime = 0;

  // Returns the time from the first event of one kind to the first one of another kind.
  float timeBetween(const std::string& earlier, const std::string& later) const {
    return firstTimes_.at(later) - firstTimes_.at(earlier);
  }
  // Returns the time between the end of the last attack and the last movement.
  float pauseBeforeLastMove() const { return lastMoveTime_ - lastStandTime_; }

  // --- Called by the playback

  float animate(FighterId who, const std::string& animation) override {
    add(animation, who);
    return 1;
  }
  void stand(FighterId) override { lastStandTime_ = clock_; }
  void moveTo(FighterId who, engine::Point destination, float) override {
    add("move", who);
    lastMoveTime_ = clock_;
    destinations.push_back(destination);
  }
  void playSkillSound(FighterId, int) override {}
  void playEffectAt(FighterId who, const std::string& effect, float) override { add(effect, who); }
  void throwAt(FighterId, FighterId target, float secondsUntilRelease, float flightSeconds) override {
    add("projectile", target);
    projectileTime = secondsUntilRelease + flightSeconds;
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

 private:
  void add(const std::string& event, FighterId who) {
    const std::string entry = event + (who.side == Side::Left ? ":L" : ":R") + std::to_string(who.place);
    events += entry + " ";
    firstTimes_.try_emplace(entry, clock_);
  }

  float clock_ = 0;                          // time since the beginning of the battle
  std::map<std::string, float> firstTimes_;  // time of the first event of each kind
  float lastStandTime_ = 0;
  float lastMoveTime_ = 0;
};

constexpr engine::Point kLeftHome{100, 300}, kRightHome{400, 300};  // home of all fighters on this side
constexpr engine::Point kMiddle{251, 313};                          // middle of the battlefield
constexpr engine::Point kLanding{50, 10};                           // distance from the target after a leap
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

// Returns the record of a target whose life an action changes.
Data::BattleTarget target(int slot, int32_t lifeChange) {
  return {.slot = static_cast<uint8_t>(slot), .flags = 0, .value = lifeChange};
}

class BattlePlaybackTest : public GameTest {
 protected:
  struct Action {
    uint8_t actor;  // slot of the fighter who acts
    std::vector<Data::BattleTarget> targets;
    int32_t actorLifeChange = 0;  // for example by poison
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
  // Returns the record of a battle with a single round, in which nobody attacks.
  static Data::CBattleData recordOfPeacefulRound() { return recordOf({.actor = kFirstTeam, .targets = {}}); }
  // Returns the record of a shot by the first fighter on the left side at the second one on the right side.
  static Data::CBattleData recordOfShot() {
    return recordOf({.actor = kFirstTeam, .targets = {target(kSecondTeam + 1, -10)}});
  }
  static constexpr bool kLeftIsFirst = true;  // the player's team has the first slots

  // Plays an attack by one of two fighters. Poison takes life from him in the same turn. Returns his life after that.
  enum class Poisoned { PlayersHero, Opponent };
  static int lifeAfterPoison(Poisoned poisoned, int lossByPoison) {
    constexpr int kNoDamage = 0;
    const bool isHero = poisoned == Poisoned::PlayersHero;
    const uint8_t attacker = isHero ? kFirstTeam : kSecondTeam, attacked = isHero ? kSecondTeam : kFirstTeam;
    const Action attack = {
        .actor = attacker, .targets = {target(attacked, kNoDamage)}, .actorLifeChange = -lossByPoison};

    EventLog log;
    BattlePlayback playback(log);
    playback.start(recordOf(attack), team(Side::Left, 1), team(Side::Right, 1), kLeftIsFirst);
    log.play(playback, 0.1f);
    return playback.fighter(playback.fighterIdOf(attacker)).life;
  }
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
      EXPECT_NEAR(log.pauseBeforeLastMove(), 0.25f, 0.03f) << "the actor must pause before he returns";
    }
    EXPECT_EQ(log.events, events);
    EXPECT_EQ(log.destinations, destinations);
  }
}

// In the log, L0 is the shooter on the left side, and R1 his target on the right side.
TEST_F(BattlePlaybackTest, HitIsShownWhenTheProjectileArrives) {
  constexpr float kTolerance = 0.03f;  // seconds
  Team left = team(Side::Left, 1);
  left[0].leaps = false;  // so he shoots from his place

  EventLog log;
  BattlePlayback playback(log);
  playback.start(recordOfShot(), left, team(Side::Right, 2), kLeftIsFirst);
  log.play(playback, 0.01f);
  EXPECT_EQ(log.events, "attack:L0 projectile:R1 hit:R1 ");
  EXPECT_NEAR(log.timeBetween("attack:L0", "hit:R1"), log.projectileTime, kTolerance)
      << "the hit must come after the time that the playback has set for the projectile";
}

// If an opponent loses life by poison, the server adds this loss to the damage of the next attack on him.
TEST_F(BattlePlaybackTest, LossByPoisonIsSubtractedOnlyInThePlayersTeam) {
  constexpr int kLoss = 30;
  EXPECT_EQ(lifeAfterPoison(Poisoned::PlayersHero, kLoss), kFullLife - kLoss);
  EXPECT_EQ(lifeAfterPoison(Poisoned::Opponent, kLoss), kFullLife) << "otherwise, he would lose this life twice";
}

TEST_F(BattlePlaybackTest, OnlyTheLivingGainLifeEachRound) {
  constexpr int kGain = 10;
  constexpr int kWounded = 0, kDead = 1;  // places on the left side
  Team left = team(Side::Left, 2);
  left[kWounded].life = kFullLife - kGain / 2;
  left[kDead].life = 0;
  left[kWounded].lifeGain = left[kDead].lifeGain = kGain;

  EventLog log;
  BattlePlayback playback(log);
  playback.start(recordOfPeacefulRound(), left, {}, kLeftIsFirst);
  playback.step(0.1f);
  const auto lifeOf = [&](int place) { return playback.fighter({Side::Left, place}).life; };
  EXPECT_EQ(log.events, "gain:L0 ") << "only the wounded fighter on the left side, L0, gains life";
  EXPECT_EQ(lifeOf(kWounded), kFullLife) << "nobody gets more than his full life";
  EXPECT_EQ(lifeOf(kDead), 0) << "a gain would revive him";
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

// Returns a record with random actions. If it has many rounds, each round has at most one action.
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
  std::mt19937 random(7);
  const auto field = engine::make<BattleField>([](FighterId, const Data::BattleAction&, int) {});
  root()->addChild(field);
  BattlePlayback playback(*field);

  // Plays a battle. Returns whether it has ended within 5000 seconds.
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
  const auto play500DamagedBattles = [&] {
    for (int battle = 0; battle < 500; ++battle) {
      SCOPED_TRACE("battle " + std::to_string(battle));
      const bool hasManyRounds = battle % 100 == 0;
      const Data::CBattleData record = damagedRecord(random, hasManyRounds);
      const auto randomTeam = [&](Side side) {
        const int life = upTo(random, 100);
        return team(side, upTo(random, 8), life);
      };
      ASSERT_TRUE(playToEnd(record, randomTeam(Side::Left), randomTeam(Side::Right)));
    }
  };
  const auto countObjectsWithEmptyField = [&] {
    EXPECT_TRUE(playToEnd({}, {}, {}));
    run(2);
    return engine::Object::livingCount();
  };

  play500DamagedBattles();  // loads all pictures, which then stay in memory
  const int objectsBefore = countObjectsWithEmptyField();
  play500DamagedBattles();
  EXPECT_EQ(countObjectsWithEmptyField(), objectsBefore) << "no object of a battle may remain";
  field->removeFromParent();
}

class FighterSounds : public GameTest {
 protected:
  // Expects sound files with these names. `death` can be kSilentDeath.
  static void expectSounds(const Fighter& fighter, const std::string& attack, const std::string& death) {
    const std::string attackFile = "sound/battle_effect/" + attack + ".mp3";
    EXPECT_EQ(attackSound(fighter), attackFile);
    EXPECT_TRUE(engine::files::exists(attackFile));
    EXPECT_EQ(deathSound(fighter), death.empty() ? "" : "sound/death/" + death + ".mp3");
  }
  static constexpr const char* kSilentDeath = "";

  static void expectSoundsOfHero(int icon, const std::string& attack, const std::string& death) {
    constexpr int kAnyHero = 1;
    expectSounds({.heroId = kAnyHero, .icon = icon}, attack, death);
  }
};

// The number of a hero's icon decides his sounds. Each breakthrough of a lead hero adds 3 to this number.
TEST_F(FighterSounds, LeadHeroKeepsTheSoundsOfHisClassAfterBreakthroughs) {
  const struct {
    const char* characterClass;
    int firstIcon;
    const char *attack, *death;  // names of the sounds
  } cases[] = {{"swordsman", 1, "skill5", "hero_0"},
               {"sabre fighter", 2, "skill8", "hero_1"},
               {"zither player", 3, "skill12", "hero_2"}};
  for (const auto& [characterClass, firstIcon, attack, death] : cases) {
    for (int breakthroughs = 0; breakthroughs <= 2; ++breakthroughs) {
      SCOPED_TRACE(formatText("%s after %d breakthroughs", characterClass, breakthroughs));
      expectSoundsOfHero(firstIcon + 3 * breakthroughs, attack, death);
    }
  }
}

// A breakthrough adds 10 to the number of a partner's icon.
TEST_F(FighterSounds, PartnersWithTheIcons12And13KeepTheirOwnAttackSoundsAfterABreakthrough) {
  expectSoundsOfHero(12, "partner_attack_12", kSilentDeath);
  expectSoundsOfHero(13, "partner_attack_13", kSilentDeath);
  expectSoundsOfHero(12 + 10, "partner_attack_12", kSilentDeath);
  expectSoundsOfHero(13 + 10, "partner_attack_13", kSilentDeath);
}

TEST_F(FighterSounds, MonstersShareAnAttackSoundEvenIfTheyLookLikeHeroes) {
  constexpr int kMonster = 0;                          // heroId of all monsters
  constexpr int kLeadHeroIcon = 3, kPartnerIcon = 12;  // heroes with these icons have other sounds
  constexpr const char* kSharedAttackSound = "partner_attack_10";
  expectSounds({.heroId = kMonster, .icon = kLeadHeroIcon}, kSharedAttackSound, kSilentDeath);
  expectSounds({.heroId = kMonster, .icon = kPartnerIcon}, kSharedAttackSound, kSilentDeath);
}

// Lets a test server decide battles, and compares them with what the client plays back.
class ServerBattles : public BattlePlaybackTest {
 protected:
  static constexpr size_t kVigour = 3;  // index of the attribute that gives life
  enum CharacterClass : uint8_t { Swordsman = 1, SabreFighter = 2, ZitherPlayer = 3 };

  struct Player {
    uint16_t level;
    CharacterClass characterClass;
    std::vector<uint16_t> partnerIds;
  };
  // Lets three players fight, each in a new world.
  template <class Fight>
  void forPlayersOfThreeLevels(const Fight& fight) {
    const Player players[] = {{.level = 12, .characterClass = ZitherPlayer, .partnerIds = {10}},
                              {.level = 45, .characterClass = Swordsman, .partnerIds = {10, 12, 13}},
                              {.level = 95, .characterClass = SabreFighter, .partnerIds = {11, 12, 13, 14}}};
    for (const Player& player : players) {
      SCOPED_TRACE("player of level " + std::to_string(player.level));
      enter(player);
      fight();
    }
  }
  // Starts a new world, and signs in a player with his partners in the lineup. He can fight duels and robberies.
  void enter(const Player& player) {
    const uint16_t level = player.level;
    partnerIds_ = player.partnerIds;
    world_.emplace(level, player.characterClass);
    peer::Role& role = *world_->role;
    role.level = level;
    role.arenaEnergy = 1000;
    setLineup(role, partnerIds_);

    constexpr int kCampLevel = 5;  // high enough for robberies
    addGuild(world_->world, "听潮阁", role.id).camp = kCampLevel;

    world_->logIn();
    receiveAll(world_->newMessages());
    ASSERT_EQ(g_player.level, level);
  }
  // Fills the lineup with the lead hero and these partners. Gives all heroes much life, so that the battles last for
  // some rounds.
  static void setLineup(peer::Role& role, const std::vector<uint16_t>& partners) {
    int16_t nextSlot = 1;
    for (peer::Hero& hero : role.heroes) {
      hero.attributes[kVigour] = static_cast<uint16_t>(10 * role.level);
      const bool isLeadHero = hero.position == 0;
      if (isLeadHero) continue;
      const bool isChosen = std::ranges::count(partners, hero.id) > 0;
      hero.position = isChosen ? nextSlot++ : peer::Hero::kOutsideLineup;
    }
  }
  // Adds an opponent of the same level whose skill poisons all heroes of the player. Returns his role id.
  uint32_t addPoisoningOpponent() {
    constexpr uint16_t kPoisonsAll = 127;  // skill
    peer::Role& role = makeRole(world_->world, "another", {.name = "毒手", .race = ZitherPlayer});
    role.level = world_->role->level;
    setLineup(role, partnerIds_);
    const uint64_t skillUid = role.newUid();
    role.skills.emplace_back(skillUid, kPoisonsAll);

    // In a duel, the stronger team is the first one. So the opponent gets more life than the player, who must be in the
    // second team.
    peer::Hero& leadHero = role.heroes.front();
    leadHero.attributes[kVigour] = static_cast<uint16_t>(20 * role.level);
    leadHero.arenaSkills[0] = skillUid;
    return role.id;
  }
  // Passes the packets to the client. Stores the teams of a battle as soon as its record arrives, because the messages
  // after it can raise the levels of the player's heroes.
  void receiveAll(const std::vector<peer::Packet>& packets) {
    for (const peer::Packet& packet : packets) {
      process(packet.main, packet.sub, peer::Body().raw(packet.body));
      if (idOf(packet) == message::FightRounds) teams_ = readTeams(Data::g_battle.against());
    }
  }

  // Lets the server decide the same battle twice, with the same random numbers. `simulate` returns the battle, and
  // `request` returns the packets that the client receives for it. Expects that the playback of these packets has the
  // same result as the simulation, and leaves the same life to each fighter.
  template <class Simulate, class Request>
  void comparePlayback(const std::string& label, const Simulate& simulate, const Request& request) {
    SCOPED_TRACE(label);
    constexpr int kSecondsUntilNextBattle = 120;
    world_->wait(kSecondsUntilNextBattle);
    peer::Random& random = world_->world.random;
    const peer::Random randomBefore = random;
    const peer::FoughtBattle simulated = simulate();
    random = randomBefore;
    teams_ = {};
    receiveAll(request());

    constexpr float kLongestBattle = 2500;  // seconds
    EventLog log;
    BattlePlayback playback(log);
    playback.start(Data::g_BattleData, teams_.left, teams_.right, teams_.leftIsFirst);
    log.play(playback, 0.25f, kLongestBattle);
    EXPECT_EQ(int{Data::g_BattleData.result}, int{simulated.record.stars});
    compareTeam(playback, Side::Left, simulated.own);
    compareTeam(playback, Side::Right, simulated.opponents);
    checkForPoison(simulated.record);

    // The battle page plays the same record. It must finish before the next battle.
    while (g_pBattleLayer->isPlaying()) {
      g_pBattleLayer->updateBattle(0.25f);
    }
  }
  static void compareTeam(const BattlePlayback& playback, Side side, const std::vector<peer::Fighter>& simulated) {
    for (const peer::Fighter& fighter : simulated) {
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
  // Sets hasPoisonOccurred_ if poison has taken life from the second team in this battle.
  void checkForPoison(const peer::FightRecord& record) {
    for (const auto& round : record.rounds) {
      for (const auto& action : round) {
        const bool isInSecondTeam = action.slot >= kSecondTeam;
        if (isInSecondTeam && action.actorLifeChange < 0) hasPoisonOccurred_ = true;
      }
    }
  }

  // These functions call comparePlayback for battles of one kind.
  void checkPlaybackOfMonsterBattle(const peer::Encounter& encounter) {
    comparePlayback(
        "mission " + std::to_string(encounter.mission),
        [&] { return simulateFight(world_->world, *world_->role, encounter, world_->world.random); },
        [&] { return world_->fight(encounter); });
  }
  void checkPlaybackOfMissionsAndBoss(int chapter) {
    for (const int mission : missionsOf(world_->world, chapter)) {
      checkPlaybackOfMonsterBattle({peer::Encounter::Story, chapter, mission});
    }
    const peer::Row& row = world_->world.tables["StoryBaseData"][chapter];
    const int bossMission = row.number(peer::StoryColumn::BossMission);
    checkPlaybackOfMonsterBattle({peer::Encounter::StoryBoss, chapter, bossMission});
  }
  void checkPlaybackOfArenaDuel(uint32_t opponentId) {
    constexpr uint32_t kOpponentRank = 300;  // the player can only challenge opponents with a better rank
    world_->role->state<peer::Arena>().rank = kOpponentRank + 1;
    if (peer::Role* role = world_->world.roles.find(opponentId)) role->state<peer::Arena>().rank = kOpponentRank;
    const peer::Role& opponent = *world_->world.player(opponentId);
    comparePlayback(
        "duel with " + std::to_string(opponentId), [&] { return fightDuel(world_->world, *world_->role, opponent); },
        [&] { return world_->request(message::Challenge, peer::Body().u32(opponentId)); });
  }
  void checkPlaybackOfSeasonDuel() {
    enum Step : uint8_t { FindOpponent = 0, Fight = 1 };
    receiveAll(world_->request(message::StartDuel, peer::Body().u8(FindOpponent)));
    const std::string name = GameNet::textOf(Data::g_arena.crossPlayerInfo.name);
    const auto players = world_->world.players();
    const auto found = std::ranges::find(players, name, &peer::Role::name);
    ASSERT_NE(found, players.end());
    const peer::Role& opponent = **found;
    Data::g_battle.mPVPBattleType = Data::BattleState::BetweenServers;
    comparePlayback(
        "season duel with " + name,
        [&] { return fightDuel(world_->world, *world_->role, opponent, {.maxOwnHeroes = 3, .maxOpponents = 3}); },
        [&] { return world_->request(message::StartDuel, peer::Body().u8(Fight)); });
  }
  void checkPlaybackOfRobbery() {
    constexpr uint8_t kMap = 1;
    const auto searchEscort = [&] { receiveAll(world_->request(message::SearchEscort, peer::Body().u8(kMap))); };
    searchEscort();
    const GameNet::_SCConvoyTeamInfo escort = Data::g_guild.ConvoyTeamInfo;
    ASSERT_NE(escort.id, 0u);
    Data::g_battle.queue.add(Data::Robbery{escort});
    Data::g_battle.queue.startNext();
    searchEscort();  // the player can find another escort before the robbery begins
    const peer::Role& owner = *world_->world.player(escort.id);
    comparePlayback(
        "robbery of " + std::to_string(escort.id),
        [&] { return fightDuel(world_->world, *world_->role, owner, {.maxOpponents = 1, .isStrongerFirst = false}); },
        [&] { return world_->request(message::RobEscort, peer::Body().u32(escort.id)); });
  }

  std::optional<PlayedWorld> world_;
  std::vector<uint16_t> partnerIds_;  // the player's partners in the lineup
  BattleTeams teams_{};               // teams of the last battle
  // Whether poison has taken life from the second team in any battle so far.
  bool hasPoisonOccurred_ = false;
};

// Each check compares the result of a battle and the life of all fighters at its end.
TEST_F(ServerBattles, PlaybackOfMissionsEndsAsTheServerHasDecided) {
  forPlayersOfThreeLevels([this] {
    for (const int chapter : {1, 3, 5}) {  // battles in all chapters would take too long
      checkPlaybackOfMissionsAndBoss(chapter);
    }
  });
}

TEST_F(ServerBattles, PlaybackOfArenaDuelsEndsAsTheServerHasDecided) {
  constexpr uint32_t kBots = 300, kStep = 23;  // duels with all bots would take too long
  forPlayersOfThreeLevels([this] {
    for (uint32_t botId = 1; botId < kBots; botId += kStep) {
      checkPlaybackOfArenaDuel(botId);
    }
  });
}

TEST_F(ServerBattles, PlaybackOfDuelsWithPoisonEndsAsTheServerHasDecided) {
  forPlayersOfThreeLevels([this] {
    const uint32_t opponentId = addPoisoningOpponent();
    for (int duel = 0; duel < 10; ++duel) {
      checkPlaybackOfArenaDuel(opponentId);
    }
  });
  EXPECT_TRUE(hasPoisonOccurred_) << "without poison, this test has checked nothing, so it needs other opponents";
}

// Each check compares the result of a robbery and the life of all fighters at its end.
TEST_F(ServerBattles, PlaybackOfRobberiesEndsAsTheServerHasDecided) {
  forPlayersOfThreeLevels([this] {
    for (int robbery = 0; robbery < 3; ++robbery) {
      checkPlaybackOfRobbery();
    }
  });
}

TEST_F(ServerBattles, PlaybackOfSeasonDuelsEndsAsTheServerHasDecided) {
  forPlayersOfThreeLevels([this] {
    receiveAll(world_->request(message::JoinSeason));
    for (int duel = 0; duel < 3; ++duel) {
      checkPlaybackOfSeasonDuel();
    }
  });
}

}  // namespace
}  // namespace Halvorn
