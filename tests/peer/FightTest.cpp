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

// Fights without a client: two heroes of level 40, each with what the test gives him.
class Fights : public testing::Test {
 protected:
  static constexpr int kLevel = 40;

  Properties hero(double force = 1) const {
    const peer::Row& row = tables_["HeroBaseData"][1];
    Properties properties = peer::heroProperties(row, kLevel);
    peer::addAttributeEffects(properties, row);
    for (const auto property : {Properties::Life, Properties::LowAttack, Properties::HighAttack}) {
      properties[property] *= static_cast<float>(force);
    }
    return properties;
  }
  // In percent.
  int wins(const Properties& own, const Properties& others, const std::vector<int>& skills = {}) {
    constexpr int kFights = 1000;
    int won = 0;
    for (int i = 0; i < kFights; ++i) {
      std::vector<Fighter> heroes{{0, 1, kLevel, own, {}}}, monsters{{8, 1001, kLevel, others, skills}};
      won += peer::fight(heroes, monsters, tables_, random_).stars > 0;
    }
    return 100 * won / kFights;
  }

  const peer::Tables tables_{kContentFolder};
  peer::Random random_{1};
};

TEST_F(Fights, AreWonByWhatHeroesCollect) {
  const Properties foe = hero(1.2);
  const int without = wins(hero(), foe);
  EXPECT_LT(without, 35);
  for (const auto& [property, value] :
       {std::pair{Properties::Defence, 350}, {Properties::Critical, 5000}, {Properties::Dodging, 350}}) {
    Properties better = hero();
    better[property] += static_cast<float>(value);
    EXPECT_GE(wins(better, foe), without + 20) << "won by property " << property;
  }
  Properties shielded = hero();
  const int bare = wins(shielded, hero());
  shielded[Properties::Block] += 1000;
  EXPECT_GT(wins(shielded, hero()), bare + 5) << "who blocks suffers less";

  Properties nimble = hero(), sure = hero(), tough = hero(), fierce = hero(1.1);
  nimble[Properties::Dodging] += 300;
  const int dodged = wins(sure, nimble);
  EXPECT_LT(dodged, 35);
  sure[Properties::Hitting] += 900;
  EXPECT_GT(wins(sure, nimble), dodged + 10) << "who hits better is not dodged";
  fierce[Properties::Critical] += 5000;
  const int before = wins(tough, fierce);
  tough[Properties::Toughness] += 5000;
  EXPECT_GT(wins(tough, fierce), before + 15) << "who is tough is seldom hit hard";
}

// Training and gems go on for months.
TEST_F(Fights, AreWonByWhatIsBeyondCertainToo) {
  constexpr float kCertain = (1 + 0.3f) * 50 * kLevel, kMore = 1800;
  for (const auto& [property, trained] : {std::pair{Properties::Critical, kCertain}, {Properties::Toughness, kMore}}) {
    Properties own = hero();
    own[property] = trained;
    const int before = wins(own, hero(1.5));
    own[property] += kMore;
    EXPECT_GE(wins(own, hero(1.5)), before + 20) << "property " << property;
  }
}

TEST_F(Fights, HaveInnerForceThatOnlyResistanceKeepsOff) {
  const std::vector<int> inner = {149, 147, 127, 165};
  Properties resistant = hero();
  const Properties foe = hero(1.3);
  const int before = wins(resistant, foe, inner);
  resistant[Properties::Resistance] += 300;
  EXPECT_GT(wins(resistant, foe, inner), before + 15);
}

TEST_F(Fights, BeginWithTheFirstSkill) {
  std::map<int, int> first;
  for (int i = 0; i < 1000; ++i) {
    std::vector<Fighter> heroes{{0, 1, kLevel, hero(), {104, 100, 131, 133}}}, monsters{{8, 1001, kLevel, hero(), {}}};
    const FightRecord record = peer::fight(heroes, monsters, tables_, random_);
    ++first[record.rounds.front().front().skill];
  }
  EXPECT_NEAR(first[104], 350, 50) << "its own chance";
  EXPECT_GT(first[104], first[100]);
  EXPECT_GT(first[100], first[131]);
  EXPECT_GT(first[131], first[133]);
}

// What a page shows beside the value.
TEST_F(Fights, KeepToTheChanceThatIsShown) {
  Properties sure = hero(), tough = hero(10);
  tough[Properties::Toughness] = 0;
  sure[Properties::Critical] = (0.25f + 0.3f) * 50 * kLevel;
  peer::addShares(sure, kLevel);
  EXPECT_NEAR(sure[Properties::CriticalShare], 0.25, 0.0001);
  int blows = 0, hard = 0;
  for (int i = 0; i < 300; ++i) {
    std::vector<Fighter> heroes{{0, 1, kLevel, sure, {}}}, monsters{{8, 1001, kLevel, tough, {}}};
    const FightRecord record = peer::fight(heroes, monsters, tables_, random_);
    for (const auto& round : record.rounds) {
      for (const auto& target : round.front().targets) {
        if (round.front().slot != 0 || target.flags & FightRecord::Target::Missed) continue;
        ++blows;
        hard += target.flags & FightRecord::Target::Critical;
      }
    }
  }
  EXPECT_NEAR(100.0 * hard / blows, 25, 5) << "of " << blows;
}

// A skill's number is the share of a plain blow of the same hero, however many it hits, or of their lives. Whom the
// player poisons loses at once what it costs him, at the most half a blow more.
TEST_F(Fights, HaveSkillsThatDoWhatTheySay) {
  enum Effects { Damage = 1, Healing };
  constexpr int kDazed = 1, kPoisoned = 2, kBleeding = 3, kFights = 400;
  Properties steady = hero(), target = hero();
  steady[Properties::LowAttack] = steady[Properties::HighAttack];
  steady[Properties::Critical] = target[Properties::Dodging] = 0;
  for (const peer::Row& skill : tables_["SkillBaseData"]) {
    for (const uint8_t caster : {0, 8}) {
      const int id = skill.number(peer::SkillColumn::Id), effect = skill.number(peer::SkillColumn::EffectKind),
                state = skill.number(peer::SkillColumn::States);
      SCOPED_TRACE(skill.text(peer::SkillColumn::Name) + " " + std::to_string(id) +
                   (caster ? " of a monster" : " of a hero"));
      struct Sum {
        double change = 0;
        int times = 0, targets = 0;
        double mean() const { return change / times; }
      } plain, cast;
      for (int i = 0; i < kFights; ++i) {
        std::vector<Fighter> one{{caster, 1, kLevel, steady, {id}}}, three;
        for (const uint8_t slot : {0, 1, 2}) {
          three.emplace_back(8 - caster + slot, 1, kLevel, target, std::vector<int>{});
        }
        one.front().hasInnerForce = skill.number(peer::SkillColumn::InnerForce) != 0;
        if (effect == Healing) {  // the wounds of whom it is for
          for (Fighter& wounded : one) {
            wounded.life = wounded.fullLife / 5;
          }
        }
        const auto record =
            caster ? peer::fight(three, one, tables_, random_) : peer::fight(one, three, tables_, random_);
        const auto& round = record.rounds.front();
        const auto turn = std::ranges::find(round, caster, &FightRecord::Action::slot);
        Sum& sum = turn->skill ? cast : plain;
        for (const auto& hit : turn->targets) {
          sum.change += hit.change;
        }
        sum.targets += static_cast<int>(turn->targets.size());
        ++sum.times;
        const bool strikesToo = turn + 1 != round.end() && (turn + 1)->slot == caster && (turn + 1)->skill == 0;
        EXPECT_EQ(strikesToo, turn->skill && effect != Damage && state != kDazed);
      }
      const double share = skill.number(peer::SkillColumn::Power) / 100.0;
      if (effect == Damage) {
        const bool costsLife = caster == 0 && (state == kPoisoned || state == kBleeding);
        const double further = costsLife ? 0.5 * cast.targets / cast.times : 0;
        EXPECT_NEAR(cast.mean() / plain.mean() / (share + further), 1, 1 / 15.0);
      } else if (effect == Healing) {
        EXPECT_NEAR(cast.mean(), share * target[Properties::Life], 2);
      }
    }
  }
}

TEST_F(Fights, TellOnlyOfLifeThatHadBeenLost) {
  constexpr int kSong = 120;
  int songs = 0;
  for (int i = 0; i < 20; ++i) {
    std::vector<Fighter> heroes{{0, 1, kLevel, hero(), {kSong}}, {1, 1, kLevel, hero(), {}}},
        monsters{{8, 1001, kLevel, hero(), {}}};
    const int lost = heroes.back().life / 100;
    heroes.back().changeLife(-lost);
    const auto first = peer::fight(heroes, monsters, tables_, random_).rounds.front().front();
    if (first.skill != kSong) continue;
    ++songs;
    ASSERT_EQ(first.targets.size(), 2u);
    EXPECT_EQ(first.targets[0].change, 0);
    EXPECT_EQ(first.targets[1].change, lost);
  }
  EXPECT_GT(songs, 0);
}

// Else somebody weak beats anybody, who never comes to strike.
TEST_F(Fights, LeaveWhoIsDazedEverySecondTurn) {
  constexpr int kBoulder = 148, kGlare = 116;
  int turns = 0, dazed = 0;
  for (int i = 0; i < 100; ++i) {
    std::vector<Fighter> heroes, monsters{{8, 1001, kLevel, hero(5), {}}};
    for (uint8_t slot = 0; slot < 6; ++slot) {
      heroes.emplace_back(slot, 1, kLevel, hero(), std::vector<int>{kBoulder, kGlare, kBoulder, kBoulder, kBoulder});
    }
    bool hasActed = true;
    const FightRecord record = peer::fight(heroes, monsters, tables_, random_);
    for (size_t round = 0; round + 1 < record.rounds.size(); ++round) {
      const bool acts = std::ranges::count(record.rounds[round], 8, &FightRecord::Action::slot) > 0;
      EXPECT_TRUE(acts || hasActed);
      hasActed = acts;
      ++turns;
      dazed += !acts;
    }
  }
  EXPECT_GT(dazed, turns / 4);
}

TEST_F(Fights, DazeNobodyWhoIsDazedAlready) {
  constexpr int kGlare = 116;
  int dazed = 0;
  for (int i = 0; i < 20; ++i) {
    std::vector<Fighter> heroes, monsters{{8, 1001, kLevel, hero(5), {}}, {9, 1001, kLevel, hero(5), {}}};
    for (uint8_t slot = 0; slot < 6; ++slot) {
      heroes.emplace_back(slot, 1, kLevel, hero(), std::vector<int>{kGlare});
    }
    for (const auto& round : peer::fight(heroes, monsters, tables_, random_).rounds) {
      for (const uint8_t foe : {8, 9}) {
        const auto count = std::ranges::count_if(round, [&](const FightRecord::Action& action) {
          return action.skill == kGlare && action.targets.front().slot == foe;
        });
        EXPECT_LE(count, 1);
        dazed += static_cast<int>(count);
      }
    }
  }
  EXPECT_GT(dazed, 0);
}

// However many take part: clients have room for sixteen actions of a round, and for forty rounds.
TEST_F(Fights, FitIntoTheirRecord) {
  constexpr int kSong = 120;
  std::vector<Fighter> heroes, monsters;
  Properties tired = hero();
  tired[Properties::LowAttack] = tired[Properties::HighAttack] = 0;
  for (uint8_t slot = 0; slot < 8; ++slot) {
    heroes.emplace_back(slot, 1, kLevel, tired, std::vector<int>{kSong, kSong, kSong, kSong});
    monsters.emplace_back(slot + 8, 1001, kLevel, tired, std::vector<int>{kSong, kSong, kSong, kSong});
  }
  const FightRecord record = peer::fight(heroes, monsters, tables_, random_);
  EXPECT_EQ(record.stars, 0);
  EXPECT_LE(record.rounds.size(), 40u);
  for (const auto& round : record.rounds) {
    EXPECT_LE(round.size(), 16u);
    EXPECT_GT(round.size(), 0u);
  }
}

// As clients break the attributes down.
TEST_F(Fights, CountWhatAttributesPromise) {
  for (const peer::Row& row : tables_["HeroBaseData"]) {
    for (const int level : {1, 4, 40, 100}) {
      Properties properties = peer::heroProperties(row, level);
      peer::addAttributeEffects(properties, row);
      const auto race = static_cast<size_t>(row.number(peer::HeroColumn::Race) - 1);
      const std::string who = row.text(peer::HeroColumn::Name) + " at level " + std::to_string(level);
      EXPECT_GE(properties[Properties::Life], 10 * std::trunc(properties[3])) << who;
      EXPECT_GE(properties[Properties::HighAttack], std::trunc(properties[race])) << who;
      EXPECT_GE(properties[Properties::HighAttack], properties[Properties::LowAttack]) << who;
    }
  }
}

}  // namespace
