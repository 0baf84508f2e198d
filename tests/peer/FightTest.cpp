#include "peer/Fight.h"

#include <algorithm>
#include <map>

#include "peer/Columns.h"
#include "peer/World.h"
#include "tests/peer/PeerTest.h"

namespace {

using peer::Fighter;
using peer::FightRecord;
using peer::Properties;

constexpr uint8_t kFirstHeroSlot = 0, kFirstMonsterSlot = 8;
constexpr int kHeroId = 1, kMonsterId = 1001;

// Ids of skills in SkillBaseData. The dazing attack also causes damage.
constexpr int kDazingSkill = 116, kDazingAttack = 148, kHealingSong = 120;

// Fixture for fights between heroes and monsters of level 40. All of them have the properties of the same hero, which
// the tests change.
class Fight : public testing::Test {
 protected:
  static constexpr int kLevel = 40;

  Properties usualProperties() const {
    const peer::Row& row = tables_["HeroBaseData"][kHeroId];
    Properties properties = peer::heroProperties(row, kLevel);
    peer::addAttributeEffects(properties, row);
    return properties;
  }
  // Returns the properties of a fighter whose life and attack are so many times as high as usual.
  Properties propertiesTimes(double factor) const {
    Properties properties = usualProperties();
    for (const auto property : {Properties::Life, Properties::LowAttack, Properties::HighAttack}) {
      properties[property] *= static_cast<float>(factor);
    }
    return properties;
  }
  // Returns the properties with an increase of one of them.
  static Properties raised(Properties properties, Properties::Index property, float increase) {
    properties[property] += increase;
    return properties;
  }

  static Fighter heroFighter(uint8_t slot, const Properties& properties, std::vector<int> skills = {}) {
    return {slot, kHeroId, kLevel, properties, std::move(skills)};
  }
  static Fighter monsterFighter(uint8_t slot, const Properties& properties, std::vector<int> skills = {}) {
    return {slot, kMonsterId, kLevel, properties, std::move(skills)};
  }
  // Returns the value of Critical that a hero needs for this chance of a critical hit. His chance is the value divided
  // by 50 times his level, minus 30 percent.
  static constexpr float criticalValueForChance(float chance) { return (chance + 0.3f) * 50 * kLevel; }

  // Returns a team of six heroes with the same skills.
  std::vector<Fighter> sixHeroes(const std::vector<int>& skills) const {
    std::vector<Fighter> heroes;
    for (uint8_t slot = 0; slot < 6; ++slot) {
      heroes.push_back(heroFighter(slot, usualProperties(), skills));
    }
    return heroes;
  }

  // Returns how often a hero wins against a monster.
  int winsPer100Fights(const Properties& own, const Properties& monster, const std::vector<int>& monsterSkills = {}) {
    constexpr int kFights = 1000;
    int victories = 0;
    for (int i = 0; i < kFights; ++i) {
      std::vector<Fighter> heroes{heroFighter(kFirstHeroSlot, own)};
      std::vector<Fighter> monsters{monsterFighter(kFirstMonsterSlot, monster, monsterSkills)};
      const FightRecord record = peer::fight(heroes, monsters, tables_, random_);
      if (record.stars > 0) ++victories;
    }
    return 100 * victories / kFights;
  }

  // Returns the value of the attribute that raises a hero's attack. Each character class has its own one.
  static float attackAttribute(const peer::Row& hero, const Properties& properties) {
    constexpr Properties::Index kAttributes[] = {Properties::Strength, Properties::Agility, Properties::Intelligence};
    const int characterClass = hero.number(peer::HeroColumn::Race);
    return properties[kAttributes[characterClass - 1]];
  }

  // Returns the percentage of critical hits among the hits of a hero in many fights.
  double percentageOfCriticalHits(const Properties& own, const Properties& monster) {
    int hits = 0, criticalHits = 0;
    for (int i = 0; i < 300; ++i) {
      std::vector<Fighter> heroes{heroFighter(kFirstHeroSlot, own)};
      std::vector<Fighter> monsters{monsterFighter(kFirstMonsterSlot, monster)};
      const FightRecord record = peer::fight(heroes, monsters, tables_, random_);
      for (const auto& round : record.rounds) {
        const FightRecord::Action& action = round.front();
        if (action.slot != kFirstHeroSlot) continue;  // only the hero's attacks count
        for (const auto& target : action.targets) {
          if (target.flags & FightRecord::Target::Missed) continue;
          ++hits;
          if (target.flags & FightRecord::Target::Critical) ++criticalHits;
        }
      }
    }
    return 100.0 * criticalHits / hits;
  }

  // Lets heroes fight until a fight begins with the healing song. Returns this action.
  FightRecord::Action fightUntilHealingSong(const std::vector<Fighter>& heroes) {
    FightRecord::Action firstAction;
    for (int fight = 0; fight < 20 && firstAction.skill != kHealingSong; ++fight) {
      std::vector<Fighter> team = heroes, monsters{monsterFighter(kFirstMonsterSlot, usualProperties())};
      firstAction = peer::fight(team, monsters, tables_, random_).rounds.front().front();
    }
    EXPECT_EQ(firstAction.skill, kHealingSong);
    return firstAction;
  }

  // Numbers of rounds in which a monster was dazed.
  struct DazedRounds {
    int all = 0, dazed = 0, dazedAgain = 0;  // `dazedAgain` are those directly after another dazed round
  };
  // Lets heroes daze a strong monster as often as possible, in 100 fights.
  DazedRounds dazeMonster() {
    // Heroes can have five skills. Here, each of them dazes.
    const std::vector<int> skills = {kDazingAttack, kDazingSkill, kDazingAttack, kDazingAttack, kDazingAttack};
    DazedRounds result;
    for (int i = 0; i < 100; ++i) {
      std::vector<Fighter> heroes = sixHeroes(skills);
      std::vector<Fighter> monsters{monsterFighter(kFirstMonsterSlot, propertiesTimes(5))};  // survives many rounds
      FightRecord record = peer::fight(heroes, monsters, tables_, random_);
      record.rounds.pop_back();  // the fight can end in the middle of the last round
      bool wasDazed = false;     // in the round before
      for (const FightRecord::Round& round : record.rounds) {
        const bool isDazed = std::ranges::count(round, kFirstMonsterSlot, &FightRecord::Action::slot) == 0;
        ++result.all;
        if (isDazed) ++result.dazed;
        if (isDazed && wasDazed) ++result.dazedAgain;
        wasDazed = isDazed;
      }
    }
    return result;
  }
  // Returns how often the dazing skill has hit a fighter in a round. The skill has only one target.
  static int timesDazed(uint8_t slot, const FightRecord::Round& round) {
    return static_cast<int>(std::ranges::count_if(round, [slot](const FightRecord::Action& action) {
      return action.skill == kDazingSkill && action.targets.front().slot == slot;
    }));
  }

  const peer::Tables tables_{kContentFolder};
  peer::Random random_{1};
};

// --- Properties ---

// Each property is tested with a suitable monster: hitting, for example, with one that dodges. The numbers of wins are
// per 100 fights, and chance changes them by about two. How many wins a property must add depends on the monster and on
// the size of the increase.
TEST_F(Fight, BetterPropertiesWinMoreFights) {
  constexpr int kFewWins = 34;
  const auto winsWithMore = [&](Properties::Index property, float increase, const Properties& monster) {
    return winsPer100Fights(raised(usualProperties(), property, increase), monster);
  };
  const Properties strongMonster = propertiesTimes(1.2);
  const int winsAgainstStrong = winsPer100Fights(usualProperties(), strongMonster);
  EXPECT_LE(winsAgainstStrong, kFewWins) << "The monster must be strong enough to show the improvements.";
  EXPECT_GE(winsWithMore(Properties::Defence, 350, strongMonster), winsAgainstStrong + 20);
  EXPECT_GE(winsWithMore(Properties::Critical, 5000, strongMonster), winsAgainstStrong + 20);
  EXPECT_GE(winsWithMore(Properties::Dodging, 350, strongMonster), winsAgainstStrong + 20);

  const Properties equalMonster = usualProperties();
  const int winsAgainstEqual = winsPer100Fights(usualProperties(), equalMonster);
  EXPECT_GE(winsWithMore(Properties::Block, 1000, equalMonster), winsAgainstEqual + 6);

  const Properties dodgingMonster = raised(usualProperties(), Properties::Dodging, 300);
  const int winsAgainstDodging = winsPer100Fights(usualProperties(), dodgingMonster);
  EXPECT_LE(winsAgainstDodging, kFewWins) << "The monster must dodge often enough to show the improvement.";
  EXPECT_GE(winsWithMore(Properties::Hitting, 900, dodgingMonster), winsAgainstDodging + 11);

  const Properties criticalMonster = raised(propertiesTimes(1.1), Properties::Critical, 5000);
  const int winsAgainstCritical = winsPer100Fights(usualProperties(), criticalMonster);
  EXPECT_GE(winsWithMore(Properties::Toughness, 5000, criticalMonster), winsAgainstCritical + 16);
}

// Players can train their heroes' critical hits and toughness for months. So an increase must still have an effect if
// the value is very high already, and even if each hit of the hero is a critical one.
TEST_F(Fight, CriticalHitsAndToughnessHaveNoLimit) {
  constexpr float kCertain = 1;  // chance of 100 percent
  constexpr float kHighCriticalValue = criticalValueForChance(kCertain), kHighToughness = 1800;
  constexpr float kFurtherTraining = 1800;
  constexpr int kClearlyMore = 20;  // chance changes the number of wins only by about two
  struct Case {
    const char* name;
    Properties::Index property;
    float highValue;
  };
  const Properties strongMonster = propertiesTimes(1.5);
  for (const auto& [name, property, highValue] : {Case{"critical hits", Properties::Critical, kHighCriticalValue},
                                                  Case{"toughness", Properties::Toughness, kHighToughness}}) {
    Properties own = usualProperties();
    own[property] = highValue;
    const int winsWithHighValue = winsPer100Fights(own, strongMonster);
    own[property] = highValue + kFurtherTraining;
    EXPECT_GE(winsPer100Fights(own, strongMonster), winsWithHighValue + kClearlyMore) << name;
  }
}

TEST_F(Fight, ResistanceProtectsAgainstInnerForce) {
  const std::vector<int> monsterSkills = {149, 147, 127, 165};  // all of them use inner force
  const Properties strongMonster = propertiesTimes(1.3);
  constexpr float kMuchResistance = 300;
  constexpr int kClearlyMore = 15;  // chance changes the number of wins only by about two
  const int usualWins = winsPer100Fights(usualProperties(), strongMonster, monsterSkills);
  const Properties resistant = raised(usualProperties(), Properties::Resistance, kMuchResistance);
  EXPECT_GT(winsPer100Fights(resistant, strongMonster, monsterSkills), usualWins + kClearlyMore);
}

TEST_F(Fight, CriticalHitsAreAsFrequentAsClientsShow) {
  constexpr float kChance = 0.25f;
  Properties own = usualProperties(), monster = propertiesTimes(10);  // the monster survives many hits
  own[Properties::Critical] = criticalValueForChance(kChance);
  monster[Properties::Toughness] = 0;  // otherwise, it would reduce the chance
  Properties shownByClients = own;
  peer::addShares(shownByClients, kLevel);  // calculates the shown chance
  EXPECT_NEAR(shownByClients[Properties::CriticalChance], kChance, 0.0001);
  EXPECT_NEAR(percentageOfCriticalHits(own, monster), 100 * kChance, 5);
}

// A hero has four attributes. Stamina raises his life. Another attribute, such as the strength of a swordsman, raises
// his lowest and his highest attack.
TEST_F(Fight, AttributesRaiseTheLifeAndTheDamage) {
  for (const peer::Row& row : tables_["HeroBaseData"]) {
    for (const int level : {1, 4, 40, 100}) {
      SCOPED_TRACE(row.text(peer::HeroColumn::Name) + " at level " + std::to_string(level));
      Properties properties = peer::heroProperties(row, level);
      peer::addAttributeEffects(properties, row);
      EXPECT_GE(properties[Properties::Life], 10 * std::trunc(properties[Properties::Stamina]))
          << "The life must include ten points for each whole point of stamina.";
      EXPECT_GE(properties[Properties::HighAttack], std::trunc(attackAttribute(row, properties)))
          << "The attack must include one point for each whole point of the hero's attack attribute.";
      EXPECT_GE(properties[Properties::HighAttack], properties[Properties::LowAttack])
          << "The attribute must not raise the lowest attack above the highest one.";
    }
  }
}

// --- Skills ---

TEST_F(Fight, SkillsInTheFirstSlotsAreUsedMoreOften) {
  constexpr int kFights = 1000;
  constexpr int kChanceOfFirstSkill = 35;                // percent, from its table row
  const std::vector<int> skills = {104, 100, 131, 133};  // by slot
  std::map<int, int> fightsBegunWith;                    // keys are skills
  for (int i = 0; i < kFights; ++i) {
    std::vector<Fighter> heroes{heroFighter(kFirstHeroSlot, usualProperties(), skills)};
    std::vector<Fighter> monsters{monsterFighter(kFirstMonsterSlot, usualProperties())};
    const FightRecord record = peer::fight(heroes, monsters, tables_, random_);
    ++fightsBegunWith[record.rounds.front().front().skill];
  }
  EXPECT_NEAR(fightsBegunWith[skills[0]], kFights * kChanceOfFirstSkill / 100, 50)
      << "The first skill must be used as often as its row says.";
  EXPECT_GT(fightsBegunWith[skills[0]], fightsBegunWith[skills[1]]);
  EXPECT_GT(fightsBegunWith[skills[1]], fightsBegunWith[skills[2]]);
  EXPECT_GT(fightsBegunWith[skills[2]], fightsBegunWith[skills[3]]);
}

// Fixture for fights in which one fighter has a skill. He fights against three opponents.
class SkillEffects : public Fight {
 protected:
  enum Effect { Damage = 1, Healing = 2 };
  enum State { Dazed = 1, Poisoned = 2, Bleeding = 3 };

  // Sums over the turns of a fighter in several fights.
  struct Turns {
    int count = 0;
    int targets = 0;
    double lifeChange = 0;  // change of the targets' life

    double meanTargets() const { return static_cast<double>(targets) / count; }
    double meanLifeChangeOfTargets() const { return lifeChange / count; }
  };
  // The first turns of a fighter with a skill. He uses it only in some of them.
  struct FirstTurns {
    Turns withSkill, withPlainAttack;
  };

  // Takes most of the chance out of the fights, so that the average damage is precise: the fighter's attacks have a
  // fixed strength and are never critical, and his opponents don't dodge.
  SkillEffects() {
    ownProperties_[Properties::LowAttack] = ownProperties_[Properties::HighAttack];
    ownProperties_[Properties::Critical] = 0;
    otherProperties_[Properties::Dodging] = 0;
  }

  static int effectOf(const peer::Row& skill) { return skill.number(peer::SkillColumn::EffectKind); }

  // Returns a fighter with the skill. If the skill heals, he is wounded.
  Fighter fighterWith(const peer::Row& skill, uint8_t slot) {
    Fighter fighter = heroFighter(slot, ownProperties_, {skill.number(peer::SkillColumn::Id)});
    fighter.hasInnerForce = skill.number(peer::SkillColumn::InnerForce) != 0;
    if (effectOf(skill) == Healing) fighter.life = fighter.fullLife / 5;
    return fighter;
  }
  std::vector<Fighter> threeOpponents(uint8_t firstSlot) {
    std::vector<Fighter> opponents;
    for (const uint8_t offset : {0, 1, 2}) {
      opponents.push_back(heroFighter(firstSlot + offset, otherProperties_));
    }
    return opponents;
  }

  // Lets a hero or a monster with the skill fight many times, and returns the results of his first turns. Also checks
  // which skills leave him time for a plain attack in the same turn.
  FirstTurns fightWithSkill(const peer::Row& skill, bool isMonster) {
    constexpr int kFights = 400;
    const uint8_t ownSlot = isMonster ? kFirstMonsterSlot : kFirstHeroSlot;
    const uint8_t firstOpponentSlot = isMonster ? kFirstHeroSlot : kFirstMonsterSlot;
    const bool dazes = skill.number(peer::SkillColumn::States) == Dazed;
    const bool leavesTimeForAttack = effectOf(skill) != Damage && !dazes;
    FirstTurns result;
    for (int i = 0; i < kFights; ++i) {
      std::vector<Fighter> own{fighterWith(skill, ownSlot)};
      std::vector<Fighter> opponents = threeOpponents(firstOpponentSlot);
      const FightRecord record =
          isMonster ? peer::fight(opponents, own, tables_, random_) : peer::fight(own, opponents, tables_, random_);
      const FightRecord::Round& round = record.rounds.front();
      const auto action = std::ranges::find(round, ownSlot, &FightRecord::Action::slot);
      const bool usesSkill = action->skill != 0;
      Turns& turns = usesSkill ? result.withSkill : result.withPlainAttack;
      ++turns.count;
      turns.targets += static_cast<int>(action->targets.size());
      for (const auto& target : action->targets) {
        turns.lifeChange += target.change;
      }

      const auto next = action + 1;
      const bool alsoAttacks = next != round.end() && next->slot == ownSlot && next->skill == 0;
      EXPECT_EQ(alsoAttacks, usesSkill && leavesTimeForAttack)
          << "A plain attack must follow exactly those skills that neither cause damage nor daze.";
    }
    return result;
  }

  // Returns the additional damage by poison or bleeding, in the unit of a plain attack.
  //
  // Poison and bleeding cost life in each turn. But if a hero causes them, his target loses all this life at once: at
  // most half the damage of a plain attack. In these fights, each target loses this maximum.
  static double damageByPoison(const peer::Row& skill, bool isMonster, double targets) {
    const int state = skill.number(peer::SkillColumn::States);
    const bool costsLifeAtOnce = !isMonster && (state == Poisoned || state == Bleeding);
    return costsLifeAtOnce ? 0.5 * targets : 0;
  }

  Properties ownProperties_ = usualProperties(), otherProperties_ = usualProperties();
};

// In many fights, heroes and monsters use each skill. The table has the damage as a multiple of a plain attack's
// damage, and the healing as a part of the full life.
TEST_F(SkillEffects, AverageDamageAndHealingAreThoseOfTheTable) {
  for (const peer::Row& skill : tables_["SkillBaseData"]) {
    const double power = skill.number(peer::SkillColumn::Power) / 100.0;
    for (const bool isMonster : {false, true}) {
      SCOPED_TRACE(skill.text(peer::SkillColumn::Name) + " " + skill.text(peer::SkillColumn::Id) +
                   (isMonster ? " of a monster" : " of a hero"));
      const auto [withSkill, withPlainAttack] = fightWithSkill(skill, isMonster);
      const double change = withSkill.meanLifeChangeOfTargets();
      if (effectOf(skill) == Damage) {
        const double damage = power + damageByPoison(skill, isMonster, withSkill.meanTargets());
        const double tolerance = damage / 15;  // because of chance
        EXPECT_NEAR(change / withPlainAttack.meanLifeChangeOfTargets(), damage, tolerance);
      }
      if (effectOf(skill) == Healing) {
        EXPECT_NEAR(change, power * ownProperties_[Properties::Life], 2);
      }
    }
  }
}

TEST_F(Fight, HealingIsAtMostTheLostLife) {
  const Fighter healer = heroFighter(0, usualProperties(), {kHealingSong});
  Fighter wounded = heroFighter(1, usualProperties());
  const int lostLife = wounded.fullLife / 100;  // much less than the song can heal
  wounded.changeLife(-lostLife);
  const FightRecord::Action song = fightUntilHealingSong({healer, wounded});
  ASSERT_EQ(song.targets.size(), 2u);
  EXPECT_EQ(song.targets[0].change, 0) << "The healer has all his life.";
  EXPECT_EQ(song.targets[1].change, lostLife);
}

// If a fighter could be dazed in each round, weak heroes could defeat everybody.
TEST_F(Fight, DazedFighterActsAtLeastEverySecondRound) {
  const DazedRounds rounds = dazeMonster();
  EXPECT_EQ(rounds.dazedAgain, 0) << "The monster must act in the next round after it was dazed.";
  EXPECT_GT(rounds.dazed, rounds.all / 4) << "The heroes must often daze the monster.";
}

TEST_F(Fight, FightersAreDazedAtMostOnceInARound) {
  constexpr uint8_t kMonsterSlots[] = {kFirstMonsterSlot, kFirstMonsterSlot + 1};
  const Properties strongMonster = propertiesTimes(5);  // survives many rounds
  int dazedMonsters = 0;
  for (int i = 0; i < 20; ++i) {
    std::vector<Fighter> heroes = sixHeroes({kDazingSkill});
    std::vector<Fighter> monsters{monsterFighter(kMonsterSlots[0], strongMonster),
                                  monsterFighter(kMonsterSlots[1], strongMonster)};
    for (const auto& round : peer::fight(heroes, monsters, tables_, random_).rounds) {
      for (const uint8_t slot : kMonsterSlots) {
        EXPECT_LE(timesDazed(slot, round), 1) << "The heroes must not daze a monster again in the same round.";
        dazedMonsters += timesDazed(slot, round);
      }
    }
  }
  EXPECT_GT(dazedMonsters, 0) << "The heroes must daze a monster in some rounds.";
}

// --- The record ---

// All fighters only heal one another, so the fight ends only because the server limits the number of its rounds.
TEST_F(Fight, ClientsHaveRoomForTheLongestFight) {
  constexpr size_t kMaxRounds = 40, kMaxActionsPerRound = 16;  // in the memory of clients
  const std::vector<int> skills(4, kHealingSong);
  Properties harmless = usualProperties();
  harmless[Properties::LowAttack] = harmless[Properties::HighAttack] = 0;
  std::vector<Fighter> heroes, monsters;
  for (uint8_t slot = 0; slot < 8; ++slot) {
    heroes.push_back(heroFighter(slot, harmless, skills));
    monsters.push_back(monsterFighter(slot + kFirstMonsterSlot, harmless, skills));
  }
  const FightRecord record = peer::fight(heroes, monsters, tables_, random_);
  EXPECT_EQ(record.stars, 0) << "Nobody can win, because nobody causes damage.";
  EXPECT_LE(record.rounds.size(), kMaxRounds);
  for (const auto& round : record.rounds) {
    EXPECT_LE(round.size(), kMaxActionsPerRound);
    EXPECT_GT(round.size(), 0u) << "An empty round would only take up room.";
  }
}

}  // namespace
