#include "peer/Fight.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "peer/Columns.h"

namespace peer {
namespace {

// --- How long a fight takes ---

// Clients play every blow, and the next battle waits for them. So all blows of a fight have one force, by which so many
// of them decide it, whoever they are. With what is wasted on the fallen it takes about two more.
constexpr float kBlows = 8.2f;  // of both sides
// A newcomer has one partner at the most. Each miss holds the two up, so that their longest fights would go on for
// longer than those of others.
constexpr size_t kFew = 2;
constexpr float kBlowsOfFew = 7.4f;
// Each blow is so much harder than the one before: no fight goes on for long, and the last blow does not decide alone.
constexpr float kFury = 1.14f, kMostFury = 100;
constexpr size_t kMostRounds = 15;   // undecided by then is lost
constexpr size_t kMostActions = 16;  // of a round, for which clients have room

// --- What values are worth ---

constexpr float kHalvingDefence = 100;  // so much armour or resistance halves the harm
constexpr float kHalvingBlock = 400;    // and so much blocking that of a blow that is blocked
constexpr float kBlockedShare = 0.5f;   // of the blows without inner force
constexpr float kMissedShare = 0.4f;    // at the most, but for what states add
constexpr float kMostShare = 0.75f;     // whatever somebody has
constexpr float kCriticalForce = 0.8f;  // beyond the usual harm
constexpr float kBornCritical = 0.3f;   // all are born with so much more than counts
constexpr float kBornToughness = 50;    // and with so much, which softens no blow
constexpr float kMostHarm = 1e9f;       // that clients can count

// Of the harm that so much of a value keeps off.
float keptOffBy(float value, float halving) {
  value = std::max(value, 0.0f);
  return value / (halving + value);
}

// Of blows that hit hard, or are kept from it by the toughness of the other.
float shareAt(int level, float value) { return value / static_cast<float>(50 * level); }
float criticalShare(float value, int level) { return std::max(shareAt(level, value) - kBornCritical, 0.0f); }

// --- Skills and states ---

// What stands in the columns of skills.
enum Effect { Damage = 1, Healing = 2, Help = 3, Hindrance = 4 };
enum Aims { OneFoe = 1, ThreeFoes, AllFoes, AllFriends, Oneself };
constexpr size_t kDazed = 1;  // a state

// What the states of a fighter add to a property.
float changeOf(const Table& states, const Fighter& fighter, int property) {
  int percent = 0;
  for (size_t id = 1; id < fighter.states.size(); ++id) {
    const Row& state = states[static_cast<int>(id)];
    if (fighter.states[id] > 0 && state.number(StateColumn::Property) == property) {
      percent += state.number(StateColumn::Amount);
    }
  }
  return static_cast<float>(percent) / 100;
}

// A bit for each state; clients show a picture for it.
uint32_t maskOf(const Fighter& fighter) {
  uint32_t mask = 0;
  for (size_t id = 1; id < fighter.states.size(); ++id) {
    mask |= static_cast<uint32_t>(fighter.states[id] > 0) << (id - 1);
  }
  return mask;
}

using Side = std::vector<Fighter>;

std::vector<Fighter*> living(Side& side) {
  std::vector<Fighter*> result;
  for (Fighter& fighter : side) {
    if (fighter.lives()) result.push_back(&fighter);
  }
  return result;
}

// --- Blows ---

// What a blow with so much attack does to somebody who neither blocks it nor is hit hard. Inner force is kept off by
// resistance, any other by armour. Whoever has the higher level has an edge besides.
float harmOf(float attack, const Fighter& actor, const Fighter& target, bool inner, const Table& states) {
  const auto guard = inner ? Properties::Resistance : Properties::Defence;
  const float value = target.properties[guard] * (1 + changeOf(states, target, guard));
  const float ahead = static_cast<float>(10 + actor.level) / static_cast<float>(10 + target.level);
  const float unharmed = std::clamp(target.properties[Properties::HarmShare], 0.0f, kMostShare);
  return attack * ahead * (1 - unharmed) * (1 - keptOffBy(value, kHalvingDefence));
}

// The nimbler the target is, for how sure the blow is.
float missShare(const Fighter& actor, const Fighter& target, const Table& states) {
  const float dodging = std::max(target.properties[Properties::Dodging], 0.0f);
  const float hitting = std::max(actor.properties[Properties::Hitting], 1.0f);
  const float share = kMissedShare * dodging / (dodging + hitting);
  return std::min(share + changeOf(states, target, Properties::Dodging), kMostShare);
}

float blockedBy(const Fighter& target) { return keptOffBy(target.properties[Properties::Block], kHalvingBlock); }

// What a plain blow does on average.
float plainHarm(const Fighter& actor, const Fighter& target, const Table& states) {
  const float attack = (actor.properties[Properties::LowAttack] + actor.properties[Properties::HighAttack]) / 2;
  const float blocked = actor.hasInnerForce ? 0 : kBlockedShare * blockedBy(target);
  return harmOf(attack, actor, target, actor.hasInnerForce, states) * (1 - blocked) *
         (1 - missShare(actor, target, states));
}

// How many rounds of plain blows one side takes to fell the other.
float roundsToFell(const Side& side, const Side& others, const Table& states) {
  float lives = 0, harm = 0;
  for (const Fighter& other : others) {
    lives += static_cast<float>(other.life);
    for (const Fighter& own : side) {
      harm += plainHarm(own, other, states) / static_cast<float>(others.size());
    }
  }
  return lives / std::max(harm, 1.0f);
}

// Of the first blow.
float forceBetween(const Side& heroes, const Side& monsters, const Table& states) {
  const float rounds = std::min(roundsToFell(heroes, monsters, states), roundsToFell(monsters, heroes, states));
  const float most = heroes.size() <= kFew ? kBlowsOfFew : kBlows;
  const float blows = (std::pow(kFury, most) - 1) / (kFury - 1);  // as hard as the first one
  return rounds * static_cast<float>(heroes.size() + monsters.size()) / blows;
}

// --- A turn ---

// A fighter uses the first of his skills that comes off, or strikes plainly. After a skill that heals, helps or hinders
// he strikes as well; only who dazes has had his turn.
class Turn {
 public:
  // `isPlayers`: the actor is on the side of the player for whom the record is.
  Turn(Fighter& actor, Side& friends, Side& foes, bool isPlayers, float force, const Tables& tables, Random& random)
      : isPlayers_(isPlayers),
        force_(force),
        actor_(actor),
        friends_(friends),
        foes_(foes),
        skills_(tables["SkillBaseData"]),
        states_(tables["StateBaseData"]),
        random_(random) {}

  FightRecord::Round play() {
    actor_.recover();
    const auto before = actor_.states;
    const Row* skill = chooseSkill();
    if (skill) cast(*skill);
    if (!skill || leavesTimeToStrike(*skill)) {
      begin(0);
      strike(*oneOf(living(foes_)), {.inner = actor_.hasInnerForce});
    }
    suffer();
    for (size_t id = 1; id < before.size(); ++id) {
      actor_.states[id] -= before[id] > 0;
    }
    tellStates();
    return std::move(actions_);
  }

 private:
  struct Blow {
    float share = 1;     // of a plain one
    int further = 0;     // loss of life
    bool inner = false;  // against which armour and shields don't help
  };

  // Each has its own chance and takes its own rage.
  const Row* chooseSkill() {
    for (const int id : actor_.skills) {
      const Row& skill = skills_[id];
      if (!random_.chance(skill.number(SkillColumn::Chance)) || !isOfUse(skill)) continue;
      actor_.energy -= skill.number(SkillColumn::Rage);
      return &skill;
    }
    return nullptr;
  }
  bool isOfUse(const Row& skill) const {
    if (skill.number(SkillColumn::Rage) > actor_.energy) return false;
    if (onlyDazes(skill)) {
      return std::ranges::any_of(foes_, [](const Fighter& foe) { return foe.lives() && canBeDazed(foe); });
    }
    return skill.number(SkillColumn::EffectKind) != Help ||
           actor_.states[static_cast<size_t>(skill.number(SkillColumn::States))] == 0;
  }
  static bool leavesTimeToStrike(const Row& skill) {
    return skill.number(SkillColumn::EffectKind) != Damage && !onlyDazes(skill);
  }
  static bool onlyDazes(const Row& skill) {
    return skill.number(SkillColumn::EffectKind) == Hindrance && skill.number(SkillColumn::States) == kDazed;
  }
  static bool canBeDazed(const Fighter& foe) { return !foe.isOnGuard && foe.states[kDazed] == 0; }

  // Whoever stands in front is hit more often.
  Fighter* oneOf(const std::vector<Fighter*>& targets) {
    return std::min(random_.oneOf(targets), random_.oneOf(targets), [](auto* a, auto* b) { return a->slot < b->slot; });
  }
  std::vector<Fighter*> targetsOf(const Row& skill) {
    const int aim = skill.number(SkillColumn::Aim);
    if (aim == Oneself) return {&actor_};
    std::vector<Fighter*> targets = living(aim == AllFriends ? friends_ : foes_);
    if (onlyDazes(skill)) std::erase_if(targets, [](const Fighter* foe) { return !canBeDazed(*foe); });
    if (aim == OneFoe) return {oneOf(targets)};
    const size_t most = aim == ThreeFoes ? 3 : targets.size();
    while (targets.size() > most) {
      targets.erase(targets.begin() + random_.between(0, static_cast<int>(targets.size()) - 1));
    }
    return targets;
  }

  // Those who are hit share the harm that the skill promises. Healing is for each of them.
  void cast(const Row& skill) {
    const int effect = skill.number(SkillColumn::EffectKind), power = skill.number(SkillColumn::Power);
    std::vector<Fighter*> targets = targetsOf(skill);
    const float share = static_cast<float>(power) / static_cast<float>(100 * targets.size());
    begin(skill.number(SkillColumn::Id));
    std::erase_if(targets, [&](Fighter* target) {
      if (effect == Damage) {
        return !strike(
            *target,
            {.share = share, .further = lossOf(skill, *target), .inner = skill.number(SkillColumn::InnerForce) != 0});
      }
      const int healed = std::min(target->fullLife * power / 100, target->fullLife - target->life);
      change(*target, effect == Healing ? healed : 0, 0);
      return false;
    });
    for (Fighter* target : targets) {
      leaveStates(skill, *target);
    }
    tellStates();
  }
  // With a blow comes harm for who is hit, and strength for who strikes.
  void leaveStates(const Row& skill, Fighter& target) {
    for (size_t column = SkillColumn::States; column < SkillColumn::States + 10 && skill.number(column) != 0;
         column += 2) {
      const int id = skill.number(column);
      Fighter& holder = skill.number(SkillColumn::EffectKind) == Damage && states_[id].number(StateColumn::Amount) > 0
                            ? actor_
                            : target;
      if (id == kDazed && holder.isOnGuard) continue;
      if (holder.lives()) holder.states[static_cast<size_t>(id)] = skill.number(column + 1);
    }
  }
  // Clients show the loss of life by a state only on the player's side. Others lose it at once, all of it: but no more
  // than by half a blow, or it would fell whoever is far too strong for who causes it.
  int lossOf(const Row& skill, const Fighter& target) const {
    const Row& state = states_[skill.number(SkillColumn::States)];
    if (!isPlayers_ || state.number(StateColumn::Property) != Properties::Life) return 0;
    const int loss = -state.number(StateColumn::Amount) * skill.number(SkillColumn::States + 1) * target.fullLife / 100;
    return std::min(loss, static_cast<int>(plainHarm(actor_, target, states_) * force_ / 2));
  }
  void suffer() {
    if (!isPlayers_) return;
    const float share = changeOf(states_, actor_, Properties::Life);
    actions_.back().actorLifeChange = static_cast<int>(share * static_cast<float>(actor_.fullLife));
    actor_.change(actions_.back().actorLifeChange);
  }

  // Tells whether it has hit.
  bool strike(Fighter& target, const Blow& blow) {
    if (random_.happens(missShare(actor_, target, states_))) {
      change(target, 0, FightRecord::Target::Missed);
      return false;
    }
    const Properties& own = actor_.properties;
    const float chance = criticalShare(own[Properties::Critical], actor_.level) -
                         shareAt(target.level, target.properties[Properties::Toughness]);
    const bool critical = random_.happens(chance);
    const int low = actor_.value(Properties::LowAttack);
    const int attack = random_.between(low, std::max(low, actor_.value(Properties::HighAttack)));
    float harm = harmOf(static_cast<float>(attack), actor_, target, blow.inner, states_) * force_ * blow.share;
    harm *= 1 + changeOf(states_, actor_, Properties::HighAttack);
    // What a chance has above certain makes such blows harder. Toughness that keeps off more than all of them softens
    // the others.
    if (critical) harm *= 1 + (kCriticalForce + own[Properties::CriticalForce]) * std::max(chance, 1.0f);
    harm /= 1 + std::max(-chance - shareAt(target.level, kBornToughness), 0.0f);
    if (!blow.inner && random_.happens(kBlockedShare)) harm *= 1 - blockedBy(target);
    harm = std::clamp(harm + static_cast<float>(blow.further), 1.0f, kMostHarm);
    change(target, -static_cast<int>(harm), critical ? FightRecord::Target::Critical : 0);
    return true;
  }

  // What clients are told.
  void begin(int skill) { actions_.push_back({.slot = actor_.slot, .skill = static_cast<uint16_t>(skill)}); }
  void change(Fighter& target, int by, uint8_t flags) {
    target.change(by);
    actions_.back().targets.push_back({target.slot, flags, by});
  }
  void tellStates() {
    for (const Side* side : {&friends_, &foes_}) {
      for (const Fighter& fighter : *side) {
        if (fighter.lives()) actions_.back().states[fighter.slot] = maskOf(fighter);
      }
    }
  }

  const bool isPlayers_;
  const float force_;
  Fighter& actor_;
  Side& friends_;
  Side& foes_;
  const Table &skills_, &states_;
  Random& random_;
  FightRecord::Round actions_;
};

uint8_t starsFor(Side& heroes, Side& monsters) {
  if (living(heroes).empty() || !living(monsters).empty()) return 0;
  const size_t fallen = heroes.size() - living(heroes).size();
  return fallen == 0 ? 3 : fallen == 1 ? 2 : 1;
}

// A piece of each kind, the best that its level allows. But no crown: only lead heroes have one, and against its
// resistance inner force would be worth less than other blows.
void dress(const Table& equipment, Properties& properties, int level) {
  constexpr int kKinds = 10, kCrown = 5, kAnyRace = 4;
  constexpr int kFirst = EquipmentColumn::BaseProperties;
  std::array<const Row*, kKinds + 1> best{};
  for (const Row& piece : equipment) {
    const Row*& known = best[static_cast<size_t>(std::clamp(piece.number(EquipmentColumn::Type), 0, kKinds))];
    const bool fits = piece.number(EquipmentColumn::Type) != kCrown &&
                      piece.number(EquipmentColumn::RaceLimit) == kAnyRace &&
                      piece.number(EquipmentColumn::LevelLimit) <= level;
    if (fits && (!known || piece.number(EquipmentColumn::LevelLimit) > known->number(EquipmentColumn::LevelLimit))) {
      known = &piece;
    }
  }
  for (const Row* piece : best) {
    if (!piece) continue;
    for (size_t attribute = 0; attribute < 4; ++attribute) {
      properties[attribute] += static_cast<float>(mostStat(*piece)) / 2;
    }
    for (const size_t column : {kFirst, kFirst + 2}) {
      properties[static_cast<size_t>(piece->number(column))] += static_cast<float>(piece->number(column + 1));
    }
  }
}

}  // namespace

int mostStat(const Row& piece) { return 5 + piece.number(EquipmentColumn::LevelLimit); }
int wearingLevel(const Row& piece) { return piece.number(EquipmentColumn::LevelLimit) - 10; }

Properties heroProperties(const Row& hero, int level) {
  constexpr size_t kGiven = 16;
  Properties properties{};
  for (size_t i = 0; i < kGiven; ++i) {
    const double start = hero.decimal(HeroColumn::Properties + 2 * i),
                 growth = hero.decimal(HeroColumn::Properties + 1 + 2 * i);
    properties[i] = static_cast<float>((start + growth * (level - 1)) / 100);
  }
  return properties;
}

void addGifts(Properties& properties, const Row& hero) {
  // Clients show them in whole numbers.
  const auto attribute = [&](int index) { return std::trunc(properties[static_cast<size_t>(index)]); };
  const float outer = attribute(0), agility = attribute(1), inner = attribute(2), vigour = attribute(3);
  const float force = attribute(std::clamp(hero.number(HeroColumn::Race), 1, 3) - 1);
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
  for (const Properties::Index raised : kRaised) {
    properties[raised] *= 1 + properties[bonus++];
  }
}

void addShares(Properties& properties, int level) {
  properties[Properties::DefenceShare] += keptOffBy(properties[Properties::Defence], kHalvingDefence);
  properties[Properties::BlockShare] += keptOffBy(properties[Properties::Block], kHalvingBlock);
  properties[Properties::ResistanceShare] += keptOffBy(properties[Properties::Resistance], kHalvingDefence);
  properties[Properties::CriticalShare] += criticalShare(properties[Properties::Critical], level);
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
  const int level = std::max(monster.number(MonsterColumn::Level), 1);
  Properties properties = heroProperties(model, level);
  dress(tables["EquipBaseData"], properties, level);
  addGifts(properties, model);
  if (const int percent = monster.number(MonsterColumn::Strength)) {
    strength *= percent / 100.0;  // stronger than its level says
  }
  properties[Properties::Life] *= static_cast<float>(strength * heroes);
  // Several fall one after another, and their blows with them: his go on to the end.
  for (const auto property : {Properties::LowAttack, Properties::HighAttack}) {
    properties[property] *= static_cast<float>(strength * std::sqrt(heroes));
  }
  return {slot, static_cast<uint16_t>(id), level, properties, monster.numbers(MonsterColumn::Skills, 5)};
}

FightRecord fight(Side& heroes, Side& monsters, const Tables& tables, Random& random) {
  FightRecord record;
  FightRecord::Round round;
  const float first = forceBetween(heroes, monsters, tables["StateBaseData"]);
  float fury = 1;
  const auto isOver = [&] { return living(heroes).empty() || living(monsters).empty(); };
  const auto endRound = [&] {
    if (!round.empty()) record.rounds.push_back(std::exchange(round, {}));
  };
  const auto act = [&](Side& side, Side& others, size_t index) {
    if (index >= side.size() || !side[index].lives() || isOver()) return;
    if (int& dazed = side[index].states[kDazed]; dazed > 0) {
      --dazed;
      side[index].isOnGuard = true;
      return;
    }
    side[index].isOnGuard = false;
    const auto actions = Turn(side[index], side, others, &side == &heroes, first * fury, tables, random).play();
    if (round.size() + actions.size() > kMostActions) endRound();
    round.insert(round.end(), actions.begin(), actions.end());
    fury = std::min(fury * kFury, kMostFury);
  };
  for (size_t played = 0; !isOver() && played < kMostRounds; ++played) {
    for (size_t i = 0; i < std::max(heroes.size(), monsters.size()); ++i) {
      act(heroes, monsters, i);
      act(monsters, heroes, i);
    }
    endRound();
  }
  record.stars = starsFor(heroes, monsters);
  return record;
}

}  // namespace peer
