#include "peer/Fight.h"

#include <algorithm>

namespace peer {
namespace {

constexpr size_t kMostRounds = 15;  // undecided by then is lost
constexpr int kSkillChance = 35;
constexpr int kMissChance = 8;
constexpr int kCriticalChance = 12;
constexpr int kHalvingDefence = 100;  // so much defence halves the harm
constexpr int kForce = 3;             // of a blow, in attacks: some four or five between equals

// Columns of SkillBaseData, and what stands there.
enum Column : size_t { Power = 4, EffectKind = 17, Aim = 19, Rage = 30, States = 41 };
enum Effect { Damage = 1, Healing = 2, Help = 3 };  // 4 hinders
enum Aims { OneFoe = 1, ThreeFoes, AllFoes, AllFriends, Oneself };

// Columns of StateBaseData: what a state changes, and by how much.
enum StateColumn : size_t { Property = 13, Percent = 14 };
constexpr size_t kDazed = 1;

// What the states of a fighter add to a property, in percent.
int changeOf(const Table& states, const Fighter& fighter, int property) {
  int percent = 0;
  for (size_t id = 1; id < fighter.states.size(); ++id) {
    const Row& state = states[static_cast<int>(id)];
    if (fighter.states[id] > 0 && state.number(Property) == property) percent += state.number(Percent);
  }
  return percent;
}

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
  Turn(Fighter& actor, Side& friends, Side& foes, const Tables& tables, Random& random)
      : actor_(actor),
        friends_(friends),
        foes_(foes),
        skills_(tables["SkillBaseData"]),
        states_(tables["StateBaseData"]),
        random_(random) {}

  FightRecord::Action play() {
    action_.slot = actor_.slot;
    const auto before = actor_.states;
    if (const Row* skill = chooseSkill()) {
      cast(*skill);
    } else {
      strike(*random_.oneOf(living(foes_)), 100, 0);
    }
    if (actor_.slot < kSecondSide) {
      action_.ownChange = actor_.fullLife * changeOf(states_, actor_, Properties::Life) / 100;
      actor_.change(action_.ownChange);
    }
    for (size_t id = 1; id < before.size(); ++id)
      actor_.states[id] -= before[id] > 0;
    return action_;
  }

 private:
  const Row* chooseSkill() {
    if (actor_.skills.empty() || !random_.chance(kSkillChance)) return nullptr;
    const int id = random_.oneOf(actor_.skills);
    const Row& skill = skills_[id];
    const int cost = skill.number(Rage);
    if (cost > actor_.energy) return nullptr;
    const auto wounded = [](const Fighter& fighter) { return fighter.lives() && fighter.life < fighter.fullLife; };
    const auto inForce = [&] { return actor_.states[static_cast<size_t>(skill.number(States))] > 0; };
    const int effect = skill.number(EffectKind);
    if (effect == Healing && std::ranges::none_of(friends_, wounded)) return nullptr;
    if (effect == Help && inForce()) return nullptr;
    actor_.energy -= cost;
    action_.skill = static_cast<uint16_t>(id);
    return &skill;
  }

  std::vector<Fighter*> targetsOf(const Row& skill) {
    const int aim = skill.number(Aim);
    if (aim == Oneself) return {&actor_};
    std::vector<Fighter*> targets = living(aim == AllFriends ? friends_ : foes_);
    const size_t most = aim == OneFoe ? 1 : aim == ThreeFoes ? 3 : targets.size();
    while (targets.size() > most)
      targets.erase(targets.begin() + random_.between(0, static_cast<int>(targets.size()) - 1));
    return targets;
  }

  void cast(const Row& skill) {
    const int effect = skill.number(EffectKind), power = skill.number(Power);
    for (Fighter* target : targetsOf(skill)) {
      if (effect == Damage && !strike(*target, power, lossOf(skill, *target))) continue;
      if (effect != Damage) change(*target, effect == Healing ? target->fullLife * power / 100 : 0, 0);
      for (size_t column = States; column < States + 10; column += 2) {
        const int id = skill.number(column);
        if (id == 0) break;
        // With a blow comes harm for who is hit, and strength for who strikes.
        Fighter& holder = effect == Damage && states_[id].number(Percent) > 0 ? actor_ : *target;
        if (holder.lives()) holder.states[static_cast<size_t>(id)] = skill.number(column + 1);
      }
    }
  }

  // Clients show the loss of life by a state only on the side of the heroes. Others lose it at once, all of it.
  int lossOf(const Row& skill, const Fighter& target) const {
    const Row& state = states_[skill.number(States)];
    const bool loses = target.slot >= kSecondSide && state.number(Property) == Properties::Life;
    return loses ? -state.number(Percent) * skill.number(States + 1) * target.fullLife / 100 : 0;
  }

  bool strike(Fighter& target, int percent, int further) {
    if (random_.chance(kMissChance + changeOf(states_, target, Properties::Dodging))) {
      change(target, 0, FightRecord::Target::Missed);
      return false;
    }
    const bool critical = random_.chance(kCriticalChance);
    const int force = random_.between(actor_.lowAttack, actor_.highAttack) * kForce * (critical ? 2 : 1) *
                      (100 + changeOf(states_, actor_, Properties::HighAttack)) / 100;
    const int defence = target.defence * (100 + changeOf(states_, target, Properties::Defence)) / 100;
    const int harm = force * percent / (kHalvingDefence + defence) + further;
    change(target, -std::max(harm, 1), critical ? FightRecord::Target::Critical : 0);
    return true;
  }

  void change(Fighter& target, int by, uint8_t flags) {
    target.change(by);
    action_.targets.push_back({target.slot, flags, by});
  }

  static constexpr uint8_t kSecondSide = 8;  // its first slot

  Fighter& actor_;
  Side& friends_;
  Side& foes_;
  const Table &skills_, &states_;
  Random& random_;
  FightRecord::Action action_;
};

// A bit for each state; clients show a picture for it.
uint32_t maskOf(const Fighter& fighter) {
  uint32_t mask = 0;
  for (size_t id = 1; id < fighter.states.size(); ++id)
    mask |= static_cast<uint32_t>(fighter.states[id] > 0) << (id - 1);
  return mask;
}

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
  if (const int percent = monster.number(13)) strength *= percent / 100.0;  // stronger than its level says
  for (float& property : properties)
    property *= static_cast<float>(strength);
  return {slot, static_cast<uint16_t>(id), properties, monster.numbers(5, 5)};
}

FightRecord fight(Side& heroes, Side& monsters, const Tables& tables, Random& random) {
  FightRecord record;
  const auto isOver = [&] { return living(heroes).empty() || living(monsters).empty(); };
  const auto act = [&](Side& side, Side& others, size_t index, FightRecord::Round& round) {
    if (index >= side.size() || !side[index].lives() || isOver()) return;
    if (int& dazed = side[index].states[kDazed]; dazed > 0) {
      --dazed;
      return;
    }
    round.push_back(Turn(side[index], side, others, tables, random).play());
    for (const Side* both : {&heroes, &monsters}) {
      for (const Fighter& fighter : *both) {
        if (fighter.lives()) round.back().states[fighter.slot] = maskOf(fighter);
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
