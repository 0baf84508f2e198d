#include "peer/Fight.h"

#include <algorithm>
#include <cmath>

namespace peer {
namespace {

constexpr size_t kMostRounds = 15;  // undecided by then is lost
constexpr int kBlockChance = 30;
constexpr int kHalvingDefence = 100;   // so much defence halves the harm
constexpr int kCriticalPercent = 180;  // of the usual harm
constexpr int kMostChance = 75;        // whatever somebody has

// Of a blow that is as sure as its target is nimble.
constexpr int kMissChance = 10, kLeastMissChance = 2;

// Clients play every blow, and the next battle waits for them: each is harder than the one before, so that a fight
// comes to its end, and none takes so much that the first few decide.
constexpr float kFury = 1.1f, kMostFury = 100;
constexpr int kLeastBlows = 8;  // of both sides

// Of a blow, in attacks: the more fighters, the longer a round takes. Lives grow faster than attacks.
float forceAt(int level, size_t fighters) {
  return static_cast<float>(fighters) * (1.1f + static_cast<float>(level) / 120);
}

// Columns of SkillBaseData, and what stands there.
enum Column : size_t { Power = 4, EffectKind = 17, Aim = 19, InnerForce = 20, Chance = 23, Rage = 30, States = 41 };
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

// What a value is worth in percent: the less, the higher the level.
int chanceBy(float value, int level) { return static_cast<int>(100 * value / static_cast<float>(8 * (10 + level))); }

// Of blows that hit hard by so much force, or are kept from it by so much toughness. Clients show it beside the value.
float hardShareBy(float value, int level) { return value / static_cast<float>(200 * level); }

// Of the harm that so much armour, blocking or resistance keeps off.
float shareBy(float value) {
  value = std::max(value, 0.0f);
  return value / (kHalvingDefence + value);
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
  // `isPlayers`: the actor is on the side of the player for whom the record is.
  Turn(Fighter& actor, Side& friends, Side& foes, bool isPlayers, float fury, const Tables& tables, Random& random)
      : isPlayers_(isPlayers),
        fury_(fury),
        actor_(actor),
        friends_(friends),
        foes_(foes),
        skills_(tables["SkillBaseData"]),
        states_(tables["StateBaseData"]),
        random_(random) {}

  FightRecord::Action play() {
    action_.slot = actor_.slot;
    actor_.recover();
    const auto before = actor_.states;
    if (const Row* skill = chooseSkill()) {
      cast(*skill);
    } else {
      strike(*oneOf(living(foes_)), {.inner = actor_.hasInnerForce});
    }
    if (isPlayers_) {
      action_.ownChange = actor_.fullLife * changeOf(states_, actor_, Properties::Life) / 100;
      actor_.change(action_.ownChange);
    }
    for (size_t id = 1; id < before.size(); ++id)
      actor_.states[id] -= before[id] > 0;
    return action_;
  }

 private:
  // The first that comes off. Each has its own chance and takes its own rage.
  const Row* chooseSkill() {
    for (const int id : actor_.skills) {
      const Row& skill = skills_[id];
      if (!random_.chance(skill.number(Chance)) || !isOfUse(skill)) continue;
      actor_.energy -= skill.number(Rage);
      action_.skill = static_cast<uint16_t>(id);
      return &skill;
    }
    return nullptr;
  }

  bool isOfUse(const Row& skill) const {
    const auto wounded = [](const Fighter& fighter) { return fighter.lives() && fighter.life < fighter.fullLife; };
    const int effect = skill.number(EffectKind);
    if (skill.number(Rage) > actor_.energy) return false;
    if (effect == Healing) return std::ranges::any_of(friends_, wounded);
    return effect != Help || actor_.states[static_cast<size_t>(skill.number(States))] == 0;
  }

  // Whoever stands in front is hit more often.
  Fighter* oneOf(const std::vector<Fighter*>& targets) {
    return std::min(random_.oneOf(targets), random_.oneOf(targets), [](auto* a, auto* b) { return a->slot < b->slot; });
  }

  std::vector<Fighter*> targetsOf(const Row& skill) {
    const int aim = skill.number(Aim);
    if (aim == Oneself) return {&actor_};
    std::vector<Fighter*> targets = living(aim == AllFriends ? friends_ : foes_);
    if (aim == OneFoe) return {oneOf(targets)};
    const size_t most = aim == ThreeFoes ? 3 : targets.size();
    while (targets.size() > most)
      targets.erase(targets.begin() + random_.between(0, static_cast<int>(targets.size()) - 1));
    return targets;
  }

  void cast(const Row& skill) {
    const int effect = skill.number(EffectKind), power = skill.number(Power);
    const std::vector<Fighter*> targets = targetsOf(skill);
    for (Fighter* target : targets) {
      const Blow blow{.percent = power,
                      .further = lossOf(skill, *target),
                      .inner = skill.number(InnerForce) != 0,
                      .targets = static_cast<int>(targets.size())};
      if (effect == Damage && !strike(*target, blow)) continue;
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

  // Clients show the loss of life by a state only on the player's side. Others lose it at once, all of it.
  int lossOf(const Row& skill, const Fighter& target) const {
    const Row& state = states_[skill.number(States)];
    const bool loses = isPlayers_ && state.number(Property) == Properties::Life;
    return loses ? -state.number(Percent) * skill.number(States + 1) * target.fullLife / 100 : 0;
  }

  struct Blow {
    int percent = 100;
    int further = 0;     // loss of life
    bool inner = false;  // against which armour and shields don't help
    int targets = 1;
  };

  bool strike(Fighter& target, const Blow& blow) {
    const int level = std::max(actor_.level, target.level);
    const auto edge = [&](float own, float other) { return chanceBy(own - other, level); };
    const Properties &own = actor_.properties, &others = target.properties;
    const int miss = kMissChance + edge(others[Properties::Dodging], own[Properties::Hitting]) +
                     changeOf(states_, target, Properties::Dodging);
    if (random_.chance(std::clamp(miss, kLeastMissChance, kMostChance))) {
      change(target, 0, FightRecord::Target::Missed);
      return false;
    }
    const bool critical = random_.happens(hardShareBy(own[Properties::Critical], actor_.level) -
                                          hardShareBy(others[Properties::Toughness], target.level));
    const float harder = critical ? kCriticalPercent / 100.0f + own[Properties::CriticalForce] : 1;
    const int low = actor_.value(Properties::LowAttack);
    const int attack = random_.between(low, std::max(low, actor_.value(Properties::HighAttack)));
    const int percent = (100 + changeOf(states_, actor_, Properties::HighAttack)) * blow.percent / 100;
    // Whoever has the higher level has an edge besides.
    const float ahead = static_cast<float>(10 + actor_.level) / static_cast<float>(10 + target.level);
    const float force = ahead * static_cast<float>(attack) * forceAt(level, friends_.size() + foes_.size()) *
                        static_cast<float>(percent) / 100;
    const float harm = force * harder * sufferedBy(target, blow.inner) + static_cast<float>(blow.further);
    const int loss = std::max(static_cast<int>(fury_ * std::min(harm, mostHarm(blow))), 1);
    change(target, -loss, critical ? FightRecord::Target::Critical : 0);
    return true;
  }

  // Of the lives of the whole other team: so much that both sides have had their blows before it falls.
  float mostHarm(const Blow& blow) const {
    float lives = 0;
    for (const Fighter& foe : foes_)
      lives += static_cast<float>(foe.fullLife);
    const auto own = static_cast<float>(friends_.size()), others = static_cast<float>(foes_.size());
    return lives * (own + others) / own / static_cast<float>(kLeastBlows * blow.targets);
  }

  // The share that gets through to him.
  float sufferedBy(const Fighter& target, bool inner) {
    const auto through = [&](Properties::Index property) {
      const auto percent = static_cast<float>(100 + changeOf(states_, target, property));
      return 1 - shareBy(target.properties[property] * percent / 100);
    };
    const float rest = 1 - std::clamp(target.properties[Properties::HarmShare], 0.0f, kMostChance / 100.0f);
    if (inner) return rest * through(Properties::Resistance);
    return rest * through(Properties::Defence) * (random_.chance(kBlockChance) ? through(Properties::Block) : 1);
  }

  void change(Fighter& target, int by, uint8_t flags) {
    target.change(by);
    action_.targets.push_back({target.slot, flags, by});
  }

  const bool isPlayers_;
  const float fury_;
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

// A piece of each kind, the best that its level allows.
void dress(const Table& equipment, Properties& properties, int level) {
  constexpr int kKinds = 10, kAnyRace = 4;
  std::array<const Row*, kKinds + 1> best{};
  for (const Row& piece : equipment) {
    const Row*& known = best[static_cast<size_t>(std::clamp(piece.number(4), 0, kKinds))];
    const bool fits = piece.number(3) == kAnyRace && piece.number(7) <= level;
    if (fits && (!known || piece.number(7) > known->number(7))) known = &piece;
  }
  for (const Row* piece : best) {
    if (!piece) continue;
    for (size_t attribute = 0; attribute < 4; ++attribute)
      properties[attribute] += static_cast<float>(mostStat(*piece)) / 2;
    for (const size_t column : {20, 22})
      properties[static_cast<size_t>(piece->number(column))] += static_cast<float>(piece->number(column + 1));
  }
}

}  // namespace

int mostStat(const Row& piece) { return 5 + piece.number(7); }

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

void addGifts(Properties& properties, const Row& hero) {
  // Clients show them in whole numbers.
  const auto attribute = [&](int index) { return std::trunc(properties[static_cast<size_t>(index)]); };
  const float outer = attribute(0), agility = attribute(1), inner = attribute(2), vigour = attribute(3);
  const float force = attribute(std::clamp(hero.number(7), 1, 3) - 1);
  properties[Properties::Block] += outer;
  properties[Properties::Hitting] += std::trunc(6 * outer / 10);
  properties[Properties::Critical] += agility;
  properties[Properties::Dodging] += std::trunc(agility / 5);
  properties[Properties::Resistance] += inner;
  properties[Properties::Life] += 10 * vigour;
  properties[Properties::Toughness] += vigour;
  properties[Properties::LowAttack] += std::trunc(force / 2);
  properties[Properties::HighAttack] += force;
}

void addBonuses(Properties& properties) {
  constexpr Properties::Index kRaised[] = {Properties::Life,       Properties::Energy,    Properties::Defence,
                                           Properties::Resistance, Properties::Hitting,   Properties::Dodging,
                                           Properties::Critical,   Properties::Toughness, Properties::Block};
  size_t bonus = Properties::FirstBonus;
  for (const Properties::Index raised : kRaised)
    properties[raised] *= 1 + properties[bonus++];
}

void addShares(Properties& properties, int level) {
  properties[Properties::DefenceShare] += shareBy(properties[Properties::Defence]);
  properties[Properties::BlockShare] += shareBy(properties[Properties::Block]);
  properties[Properties::ResistanceShare] += shareBy(properties[Properties::Resistance]);
  properties[Properties::CriticalShare] += hardShareBy(properties[Properties::Critical], level);
}

Fighter::Fighter(uint8_t place, uint16_t templateId, int itsLevel, const Properties& strength,
                 std::vector<int> knownSkills)
    : slot(place),
      id(templateId),
      level(itsLevel),
      properties(strength),
      life(value(Properties::Life)),
      fullLife(life),
      energy(value(Properties::Energy)),
      skills(std::move(knownSkills)) {}

void Fighter::change(int by) { life = std::clamp(life + by, 0, fullLife); }

void Fighter::raise(Properties::Index property, int percent) {
  properties[property] *= 1 + static_cast<float>(percent) / 100;
  if (property == Properties::Life) life = fullLife = value(property);
}

void Fighter::recover() {
  const auto breath = static_cast<int>(std::sqrt(std::max(properties[2], 0.0f)));
  energy = std::min(energy + breath, std::max(energy, value(Properties::Energy)));
}

Fighter monsterFighter(const Tables& tables, uint8_t slot, int id, double heroes, double strength) {
  constexpr int kModel = 1;
  const Row &monster = tables["MonsterBaseData"][id], &model = tables["HeroBaseData"][kModel];
  const int level = std::max(monster.number(12), 1);
  Properties properties = heroProperties(model, level);
  dress(tables["EquipBaseData"], properties, level);
  addGifts(properties, model);
  if (const int percent = monster.number(13)) strength *= percent / 100.0;  // stronger than its level says
  properties[Properties::Life] *= static_cast<float>(strength * heroes);
  // Who fights for several can hit all of his foes at once.
  for (const auto property : {Properties::LowAttack, Properties::HighAttack})
    properties[property] *= static_cast<float>(strength * std::sqrt(heroes));
  return {slot, static_cast<uint16_t>(id), level, properties, monster.numbers(5, 5)};
}

FightRecord fight(Side& heroes, Side& monsters, const Tables& tables, Random& random) {
  FightRecord record;
  const auto isOver = [&] { return living(heroes).empty() || living(monsters).empty(); };
  float fury = 1;
  const auto act = [&](Side& side, Side& others, size_t index, FightRecord::Round& round) {
    if (index >= side.size() || !side[index].lives() || isOver()) return;
    if (int& dazed = side[index].states[kDazed]; dazed > 0) {
      --dazed;
      return;
    }
    round.push_back(Turn(side[index], side, others, &side == &heroes, fury, tables, random).play());
    fury = std::min(fury * kFury, kMostFury);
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
