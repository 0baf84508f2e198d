#include "peer/Fight.h"

#include <algorithm>

namespace peer {
namespace {

constexpr size_t kMostRounds = 15;  // undecided by then is lost
constexpr int kSkillChance = 35;
constexpr int kMissChance = 8;
constexpr int kCriticalChance = 12;
constexpr int kHalvingDefence = 100;  // so much defence halves the harm
constexpr int kStateChance = 30;
constexpr int kStateTurns = 2;
constexpr int kForce = 3;  // of a blow, in attacks: some four or five between equals

// Of a skill; others play without any numbers.
enum Effect { Damage = 1, Healing = 2 };
int effectOf(const Row& skill) { return skill.number(17); }

// Clients show a picture for each.
constexpr uint32_t kStunned = 1, kPoisoned = 2;

using Side = std::vector<Fighter>;

std::vector<Fighter*> living(Side& side) {
  std::vector<Fighter*> result;
  for (Fighter& fighter : side) {
    if (fighter.lives()) result.push_back(&fighter);
  }
  return result;
}

class Turn {
 public:
  Turn(Fighter& actor, Side& friends, Side& foes, const Table& skills, Random& random)
      : actor_(actor), friends_(friends), foes_(foes), skills_(skills), random_(random) {}

  FightRecord::Action play() {
    action_.slot = actor_.slot;
    const Row* skill = chooseSkill();
    if (!skill) {
      strike(*random_.oneOf(living(foes_)), 100);
    } else if (effectOf(*skill) == Healing) {
      for (Fighter* ally : living(friends_))
        change(*ally, ally->fullLife * random_.between(15, 25) / 100, 0);
    } else {
      castOnFoes();
    }
    sufferPoison();
    return action_;
  }

 private:
  const Row* chooseSkill() {
    if (actor_.skills.empty() || !random_.chance(kSkillChance)) return nullptr;
    const int id = random_.oneOf(actor_.skills);
    const Row& skill = skills_[id];
    const int cost = skill.number(30);
    if (cost > actor_.energy) return nullptr;
    const auto wounded = [](const Fighter& fighter) { return fighter.lives() && fighter.life < fighter.fullLife; };
    const bool useful =
        effectOf(skill) == Damage || (effectOf(skill) == Healing && std::ranges::any_of(friends_, wounded));
    if (!useful) return nullptr;
    actor_.energy -= cost;
    action_.skill = static_cast<uint16_t>(id);
    return &skill;
  }

  // On any number of them, the weaker on each the more there are.
  void castOnFoes() {
    std::vector<Fighter*> targets = living(foes_);
    targets.resize(random_.between(1, static_cast<int>(targets.size())));
    for (Fighter* target : targets) {
      const bool hit = strike(*target, 60 + 80 / static_cast<int>(targets.size()));
      if (!hit || !target->lives() || !random_.chance(kStateChance)) continue;
      // Clients show the loss of life by poison only on the side of the heroes.
      (target->slot < 8 ? target->poisoned : target->stunned) = kStateTurns;
    }
  }

  bool strike(Fighter& target, int percent) {
    if (random_.chance(kMissChance)) {
      change(target, 0, FightRecord::Target::Missed);
      return false;
    }
    const bool critical = random_.chance(kCriticalChance);
    const int force = random_.between(actor_.lowAttack, actor_.highAttack) * kForce * (critical ? 2 : 1);
    const int harm = force * percent / (kHalvingDefence + target.defence);
    change(target, -std::max(harm, 1), critical ? FightRecord::Target::Critical : 0);
    return true;
  }

  void change(Fighter& target, int by, uint8_t flags) {
    target.change(by);
    action_.targets.push_back({target.slot, flags, by});
  }

  void sufferPoison() {
    if (actor_.poisoned == 0) return;
    --actor_.poisoned;
    action_.ownChange = -std::max(actor_.fullLife / 20, 1);
    actor_.change(action_.ownChange);
  }

  Fighter& actor_;
  Side& friends_;
  Side& foes_;
  const Table& skills_;
  Random& random_;
  FightRecord::Action action_;
};

uint8_t starsFor(Side& heroes, Side& monsters) {
  if (living(heroes).empty() || !living(monsters).empty()) return 0;
  const size_t fallen = heroes.size() - living(heroes).size();
  return fallen == 0 ? 3 : fallen == 1 ? 2 : 1;
}

}  // namespace

Properties heroProperties(const Row& hero, int level) {
  constexpr size_t kFirst = 11,
                   kGiven = 16;  // columns: of each property the start and what a level adds, in hundredths
  Properties properties{};
  for (size_t i = 0; i < kGiven; ++i) {
    const double start = hero.decimal(kFirst + 2 * i), growth = hero.decimal(kFirst + 1 + 2 * i);
    properties[i] = static_cast<float>((start + growth * (level - 1)) / 100);
  }
  return properties;
}

void addShares(Properties& properties) {
  const float defence = std::max(properties[Properties::Defence], 0.0f);
  properties[Properties::Shield] += defence / (kHalvingDefence + defence);
  properties[Properties::Critical] += kCriticalChance / 100.0f;
}

Fighter::Fighter(uint8_t place, uint16_t templateId, const Properties& properties, std::vector<int> knownSkills)
    : slot(place),
      id(templateId),
      life(static_cast<int>(properties[Properties::Life])),
      fullLife(life),
      energy(static_cast<int>(properties[Properties::Energy])),
      lowAttack(static_cast<int>(properties[Properties::LowAttack])),
      highAttack(static_cast<int>(properties[Properties::HighAttack])),
      defence(static_cast<int>(properties[Properties::Defence])),
      skills(std::move(knownSkills)) {}

void Fighter::change(int by) { life = std::clamp(life + by, 0, fullLife); }

Fighter monsterFighter(const Tables& tables, uint8_t slot, int id, double strength) {
  constexpr int kModel = 1;
  const Row& monster = tables["MonsterBaseData"][id];
  Properties properties = heroProperties(tables["HeroBaseData"][kModel], std::max(monster.number(12), 1));
  for (float& property : properties)
    property *= static_cast<float>(strength);
  return {slot, static_cast<uint16_t>(id), properties, monster.numbers(5, 5)};
}

FightRecord fight(Side& heroes, Side& monsters, const Table& skills, Random& random) {
  FightRecord record;
  const auto isOver = [&] { return living(heroes).empty() || living(monsters).empty(); };
  const auto act = [&](Side& side, Side& others, size_t index, FightRecord::Round& round) {
    if (index >= side.size() || !side[index].lives() || isOver()) return;
    if (side[index].stunned > 0) {
      --side[index].stunned;
      return;
    }
    round.push_back(Turn(side[index], side, others, skills, random).play());
    for (const Side* both : {&heroes, &monsters}) {
      for (const Fighter& fighter : *both) {
        if (!fighter.lives()) continue;
        round.back().states[fighter.slot] = (fighter.stunned ? kStunned : 0) | (fighter.poisoned ? kPoisoned : 0);
      }
    }
  };
  while (!isOver() && record.rounds.size() < kMostRounds) {
    FightRecord::Round round;
    for (size_t i = 0; i < std::max(heroes.size(), monsters.size()); ++i) {
      act(heroes, monsters, i, round);
      act(monsters, heroes, i, round);
    }
    if (!round.empty()) record.rounds.push_back(std::move(round));
  }
  record.stars = starsFor(heroes, monsters);
  return record;
}

}  // namespace peer
