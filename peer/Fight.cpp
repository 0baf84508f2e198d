#include "peer/Fight.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "peer/Columns.h"
#include "peer/Things.h"

namespace peer {
namespace {

using Team = std::vector<Fighter>;

// --- The length of a fight ---
//
// Clients play back every attack, and the next battle has to wait for the end of the playback. So all fights should
// take about equally long, whoever takes part. For this purpose, all damage in a fight is multiplied by a *force*.

// Number of attacks that should decide a fight, of both teams together. A real fight takes about two attacks more,
// because the last attack on each fighter does more damage than he has life.
constexpr float kAttacks = 8.2f;

// The same number for the teams of new players: the lead hero and at most one partner. It is lower, because an attack
// that misses delays such a small team more than others. Otherwise, its longest fights would take too long.
constexpr size_t kSmallTeam = 2;
constexpr float kAttacksOfSmallTeam = 7.4f;

// The force is multiplied by this factor after each turn, until it has grown by the limit. The growth ends long fights.
// It is slow enough that the last attack alone doesn't decide them.
constexpr float kForceGrowth = 1.14f;
constexpr float kMaxForceGrowth = 100;

constexpr size_t kMaxRounds = 15;
constexpr size_t kMaxActionsPerRound = 16;  // clients have no room for more

// --- The effects of properties ---

// The highest chance that an attack misses: without the effect of states, and with it.
constexpr float kMaxMissShareWithoutStates = 0.4f;
constexpr float kMaxMissShare = 0.75f;

// The highest part of the damage that a fighter can avoid with the property AvoidedDamage.
constexpr float kMaxAvoidedDamage = 0.75f;

// The chance that an attack with outer force is blocked.
constexpr float kBlockedShare = 0.5f;

// The additional damage of critical hits, as a fraction of the damage. The property CriticalForce increases it.
constexpr float kCriticalForce = 0.8f;

// Toughness that doesn't reduce the damage of attacks, because every hero has it from the beginning.
constexpr float kIgnoredToughness = 50;

// Highest damage of an attack. It must fit into a signed number of 32 bits.
constexpr float kMaxDamage = 1e9f;

// --- Skills and states ---

// Values of SkillColumn::EffectKind.
enum EffectKind { Damage = 1, Healing = 2, Help = 3, Hindrance = 4 };

// Values of SkillColumn::Target.
enum SkillTarget { OneOpponent = 1, ThreeOpponents = 2, AllOpponents = 3, OwnTeam = 4, Oneself = 5 };

// Id of the state in which a fighter loses his turns.
constexpr size_t kDazed = 1;

// Returns the change of a property by all states of a fighter, as a positive or negative fraction.
float changeByStates(const Table& states, const Fighter& fighter, int property) {
  int percent = 0;
  for (size_t id = 1; id < fighter.states.size(); ++id) {
    const Row& state = states[static_cast<int>(id)];
    const bool isActive = fighter.states[id] > 0;
    if (isActive && state.number(StateColumn::Property) == property) percent += state.number(StateColumn::Amount);
  }
  return static_cast<float>(percent) / 100;
}

// Returns the fighter's states as the record stores them.
uint32_t stateBits(const Fighter& fighter) {
  uint32_t bits = 0;
  for (size_t id = 1; id < fighter.states.size(); ++id) {
    if (fighter.states[id] > 0) bits |= uint32_t{1} << (id - 1);
  }
  return bits;
}

std::vector<Fighter*> living(Team& team) {
  std::vector<Fighter*> result;
  for (Fighter& fighter : team) {
    if (fighter.isAlive()) result.push_back(&fighter);
  }
  return result;
}

// --- Attacks ---

// Returns the damage of an attack that is neither blocked nor critical. `attack` is the attacker's value, from
// LowAttack to HighAttack.
float normalDamage(float attack, const Fighter& attacker, const Fighter& target, bool hasInnerForce,
                   const Table& states) {
  const auto protection = hasInnerForce ? Properties::Resistance : Properties::Defence;
  const float protectionValue = target.properties[protection] * (1 + changeByStates(states, target, protection));
  const float levelAdvantage = static_cast<float>(10 + attacker.level) / static_cast<float>(10 + target.level);
  const float avoided = std::clamp(target.properties[Properties::AvoidedDamage], 0.0f, kMaxAvoidedDamage);
  return attack * levelAdvantage * (1 - avoided) * (1 - defenceShare(protectionValue));
}

// Returns the chance that an attack misses. It depends on the target's dodging and the attacker's hitting.
float missShare(const Fighter& attacker, const Fighter& target, const Table& states) {
  const float dodging = std::max(target.properties[Properties::Dodging], 0.0f);
  const float hitting = std::max(attacker.properties[Properties::Hitting], 1.0f);
  const float share = kMaxMissShareWithoutStates * dodging / (dodging + hitting);
  return std::min(share + changeByStates(states, target, Properties::Dodging), kMaxMissShare);
}

// Returns the average damage of an attack without a skill. Critical hits aren't taken into account.
float averageDamage(const Fighter& attacker, const Fighter& target, const Table& states) {
  const bool hasInnerForce = attacker.hasInnerForce;
  const float attack = (attacker.properties[Properties::LowAttack] + attacker.properties[Properties::HighAttack]) / 2;
  const float blocked = hasInnerForce ? 0 : kBlockedShare * blockShare(target.properties[Properties::Block]);
  return normalDamage(attack, attacker, target, hasInnerForce, states) * (1 - blocked) *
         (1 - missShare(attacker, target, states));
}

// Returns the number of rounds that a team would need to defeat another one if the force was always 1.
float roundsToDefeat(const Team& team, const Team& opponents, const Table& states) {
  float life = 0;
  float damagePerRound = 0;
  for (const Fighter& opponent : opponents) {
    life += static_cast<float>(opponent.life);
    for (const Fighter& fighter : team) {
      damagePerRound += averageDamage(fighter, opponent, states) / static_cast<float>(opponents.size());
    }
  }
  return life / std::max(damagePerRound, 1.0f);
}

// Returns the force of the first turn.
float initialForce(const Team& heroes, const Team& opponents, const Table& states) {
  // Number of attacks with force 1 that would decide the fight.
  const float rounds = std::min(roundsToDefeat(heroes, opponents, states), roundsToDefeat(opponents, heroes, states));
  const float neededAttacks = rounds * static_cast<float>(heroes.size() + opponents.size());

  // Sum of the forces of all attacks in a fight that begins with force 1 and has the intended length.
  const float attacks = heroes.size() <= kSmallTeam ? kAttacksOfSmallTeam : kAttacks;
  const float sumOfForces = (std::pow(kForceGrowth, attacks) - 1) / (kForceGrowth - 1);
  return neededAttacks / sumOfForces;
}

// --- A turn ---

// The turn of one fighter, the *actor*. He tries his skills in their order, and uses the first one that succeeds. If
// none does, he makes a plain attack, which is an attack without a skill. After a skill that causes no damage, he makes
// a plain attack, too, except after a skill that dazes.
class Turn {
 public:
  // `isPlayersTeam` says whether the actor belongs to the team of the player to whom the record is sent.
  Turn(Fighter& actor, Team& team, Team& opponents, bool isPlayersTeam, float force, const Tables& tables,
       Random& random)
      : isPlayersTeam_(isPlayersTeam),
        force_(force),
        actor_(actor),
        team_(team),
        opponents_(opponents),
        skills_(tables["SkillBaseData"]),
        states_(tables["StateBaseData"]),
        random_(random) {}

  // Plays the turn, and returns its actions.
  FightRecord::Round play() {
    actor_.recoverEnergy();
    const auto statesBefore = actor_.states;

    const Row* skill = chooseSkill();
    if (skill) useSkill(*skill);
    if (!skill || allowsAttack(*skill)) {
      beginAction(kPlainAttack);
      strike(*chooseTarget(living(opponents_)), {.hasInnerForce = actor_.hasInnerForce});
    }

    if (isPlayersTeam_) applyLifeChangeByStates();

    // A turn of each state is over. States that the actor has received during this turn keep all their turns.
    for (size_t id = 1; id < statesBefore.size(); ++id) {
      if (statesBefore[id] > 0) --actor_.states[id];
    }
    recordStates();
    return std::move(actions_);
  }

 private:
  static constexpr int kPlainAttack = 0;  // skill id of a plain attack

  struct Attack {
    float strength = 1;        // factor compared with a plain attack
    int additionalDamage = 0;  // nothing reduces it
    bool hasInnerForce = false;
  };

  // --- Skills ---

  // Returns the skill that the actor uses in this turn, or null, and subtracts its cost.
  const Row* chooseSkill() {
    for (const int id : actor_.skills) {
      const Row& skill = skills_[id];
      const bool succeeds = random_.percentChance(skill.number(SkillColumn::Chance));
      if (!succeeds || !isUseful(skill)) continue;

      actor_.energy -= skill.number(SkillColumn::Cost);
      return &skill;
    }
    return nullptr;
  }

  // Returns whether the actor can pay for the skill and it can have an effect. A skill that only dazes needs an
  // opponent whom it can daze. A skill that helps is useless as long as the actor has its state.
  bool isUseful(const Row& skill) const {
    if (skill.number(SkillColumn::Cost) > actor_.energy) return false;

    if (onlyDazes(skill)) {
      return std::ranges::any_of(opponents_,
                                 [](const Fighter& opponent) { return opponent.isAlive() && canBeDazed(opponent); });
    }
    if (skill.number(SkillColumn::EffectKind) == Help) {
      const auto state = static_cast<size_t>(skill.number(SkillColumn::States));
      return actor_.states[state] == 0;
    }
    return true;
  }

  // Returns whether the actor makes a plain attack after this skill.
  static bool allowsAttack(const Row& skill) {
    return skill.number(SkillColumn::EffectKind) != Damage && !onlyDazes(skill);
  }
  static bool onlyDazes(const Row& skill) {
    return skill.number(SkillColumn::EffectKind) == Hindrance && skill.number(SkillColumn::States) == kDazed;
  }
  static bool canBeDazed(const Fighter& fighter) { return !fighter.isImmuneToDaze && fighter.states[kDazed] == 0; }

  // Chooses one of several fighters at random. Those with lower slots stand in front, and are chosen more often.
  Fighter* chooseTarget(const std::vector<Fighter*>& fighters) {
    Fighter* first = random_.oneOf(fighters);
    Fighter* second = random_.oneOf(fighters);
    return first->slot < second->slot ? first : second;
  }

  std::vector<Fighter*> chooseTargets(const Row& skill) {
    constexpr size_t kThree = 3;
    const int target = skill.number(SkillColumn::Target);
    if (target == Oneself) return {&actor_};

    std::vector<Fighter*> targets = living(target == OwnTeam ? team_ : opponents_);
    if (onlyDazes(skill)) std::erase_if(targets, [](const Fighter* fighter) { return !canBeDazed(*fighter); });
    if (target == OneOpponent) return {chooseTarget(targets)};

    while (target == ThreeOpponents && targets.size() > kThree) {
      targets.erase(targets.begin() + random_.between(0, static_cast<int>(targets.size()) - 1));
    }
    return targets;
  }

  void useSkill(const Row& skill) {
    const int effect = skill.number(SkillColumn::EffectKind);
    std::vector<Fighter*> targets = chooseTargets(skill);
    beginAction(skill.number(SkillColumn::Id));
    if (effect == Damage) {
      targets = strikeAll(targets, skill);
    } else {
      // The record also contains the targets of skills that don't heal, with a change of 0.
      for (Fighter* target : targets) {
        changeLife(*target, effect == Healing ? healedLife(skill, *target) : 0);
      }
    }

    // Fighters whom the attack has missed get no states.
    for (Fighter* target : targets) {
      addStates(skill, *target);
    }
    recordStates();
  }

  // Attacks several fighters, who share the damage of the skill. Returns those who were hit.
  std::vector<Fighter*> strikeAll(const std::vector<Fighter*>& targets, const Row& skill) {
    const float strength =
        static_cast<float>(skill.number(SkillColumn::Power)) / static_cast<float>(100 * targets.size());
    std::vector<Fighter*> hitTargets;
    for (Fighter* target : targets) {
      const bool isHit = strike(*target, {.strength = strength,
                                          .additionalDamage = damageByState(skill, *target),
                                          .hasInnerForce = skill.number(SkillColumn::InnerForce) != 0});
      if (isHit) hitTargets.push_back(target);
    }
    return hitTargets;
  }

  // Returns the life that a target gets from a healing skill. Several targets don't share it: each gets the full
  // amount.
  static int healedLife(const Row& skill, const Fighter& target) {
    const int lostLife = target.fullLife - target.life;
    return std::min(target.fullLife * skill.number(SkillColumn::Power) / 100, lostLife);
  }

  // --- States ---

  // Gives a target the states of a skill. If the skill is an attack, the actor himself gets those states that
  // strengthen.
  void addStates(const Row& skill, Fighter& target) {
    const bool isAttack = skill.number(SkillColumn::EffectKind) == Damage;
    for (size_t offset = 0; SkillColumn::States + offset < SkillColumn::StatesEnd; offset += SkillColumn::StateWidth) {
      const int id = skill.number(SkillColumn::States + offset);
      if (id == 0) return;

      const bool strengthens = states_[id].number(StateColumn::Amount) > 0;
      Fighter& fighter = isAttack && strengthens ? actor_ : target;
      if (id == kDazed && fighter.isImmuneToDaze) continue;
      if (fighter.isAlive()) fighter.states[static_cast<size_t>(id)] = skill.number(SkillColumn::StateTurns + offset);
    }
  }

  // Some states, such as poison, cost life with each turn. Clients show such a loss only for the player's team. So only
  // this team loses the life turn by turn. The other team loses all of it at once, as additional damage of the attack.

  // Returns the additional damage of a player's attack: the life that the skill's state would cost the target in all
  // its turns. The result is at most half the damage of a plain attack. Otherwise, weak heroes could defeat very strong
  // opponents with poison.
  int damageByState(const Row& skill, const Fighter& target) const {
    const Row& state = states_[skill.number(SkillColumn::States)];
    const bool costsLife = state.number(StateColumn::Property) == Properties::Life;
    if (!isPlayersTeam_ || !costsLife) return 0;

    const int percentPerTurn = -state.number(StateColumn::Amount);
    const int lostLife = percentPerTurn * skill.number(SkillColumn::StateTurns) * target.fullLife / 100;
    const int limit = static_cast<int>(averageDamage(actor_, target, states_) * force_ / 2);
    return std::min(lostLife, limit);
  }

  // Changes the actor's life by his states, and records this in his last action.
  void applyLifeChangeByStates() {
    const float share = changeByStates(states_, actor_, Properties::Life);
    const int lifeChange = static_cast<int>(share * static_cast<float>(actor_.fullLife));
    actions_.back().actorLifeChange = lifeChange;
    actor_.changeLife(lifeChange);
  }

  // --- Attacks ---

  // Attacks a target, and returns whether the attack has hit.
  bool strike(Fighter& target, const Attack& attack) {
    if (random_.happens(missShare(actor_, target, states_))) {
      changeLife(target, 0, FightRecord::Target::Missed);
      return false;
    }

    // This chance can be greater than 1 or negative. Then it has further effects on the damage.
    const float criticalChance = criticalShare(actor_.properties[Properties::Critical], actor_.level) -
                                 toughnessShare(target.properties[Properties::Toughness], target.level);
    const bool isCritical = random_.happens(criticalChance);
    const int damage = drawDamage(target, attack, criticalChance, isCritical);
    changeLife(target, -damage, isCritical ? FightRecord::Target::Critical : 0);
    return true;
  }

  int drawDamage(const Fighter& target, const Attack& attack, float criticalChance, bool isCritical) {
    const int lowest = actor_.value(Properties::LowAttack);
    const int highest = std::max(lowest, actor_.value(Properties::HighAttack));
    const auto attackValue = static_cast<float>(random_.between(lowest, highest));
    float damage = normalDamage(attackValue, actor_, target, attack.hasInnerForce, states_) * force_ * attack.strength;
    damage *= 1 + changeByStates(states_, actor_, Properties::HighAttack);

    // A critical chance above 100 percent increases the additional damage of critical hits.
    if (isCritical) {
      const float criticalForce = kCriticalForce + actor_.properties[Properties::CriticalForce];
      damage *= 1 + criticalForce * std::max(criticalChance, 1.0f);
    }

    // A negative critical chance means that the target has more toughness than it needs to prevent all critical hits.
    // The surplus reduces the damage.
    const float surplusToughness = -criticalChance - toughnessShare(kIgnoredToughness, target.level);
    damage /= 1 + std::max(surplusToughness, 0.0f);

    const bool isBlocked = !attack.hasInnerForce && random_.happens(kBlockedShare);
    if (isBlocked) damage *= 1 - blockShare(target.properties[Properties::Block]);

    damage += static_cast<float>(attack.additionalDamage);
    return static_cast<int>(std::clamp(damage, 1.0f, kMaxDamage));
  }

  // --- The record ---

  void beginAction(int skill) { actions_.push_back({.slot = actor_.slot, .skill = static_cast<uint16_t>(skill)}); }

  // Changes the life of a target, and records this as a part of the current action.
  void changeLife(Fighter& target, int lifeChange, uint8_t flags = 0) {
    target.changeLife(lifeChange);
    actions_.back().targets.push_back({target.slot, flags, lifeChange});
  }

  // Stores the states of all living fighters in the current action.
  void recordStates() {
    for (const Team* team : {&team_, &opponents_}) {
      for (const Fighter& fighter : *team) {
        if (fighter.isAlive()) actions_.back().states[fighter.slot] = stateBits(fighter);
      }
    }
  }

  const bool isPlayersTeam_;
  const float force_;
  Fighter& actor_;
  Team& team_;
  Team& opponents_;
  const Table& skills_;
  const Table& states_;
  Random& random_;
  FightRecord::Round actions_;
};

// --- The fight ---

// Plays a fight turn by turn, and records it.
class Simulation {
 public:
  Simulation(Team& heroes, Team& opponents, const Tables& tables, Random& random)
      : heroes_(heroes),
        opponents_(opponents),
        tables_(tables),
        random_(random),
        initialForce_(initialForce(heroes, opponents, tables["StateBaseData"])) {}

  FightRecord run() {
    const size_t turnsOfTeam = std::max(heroes_.size(), opponents_.size());
    for (size_t round = 0; !isOver() && round < kMaxRounds; ++round) {
      for (size_t i = 0; i < turnsOfTeam; ++i) {
        playTurn(heroes_, opponents_, i);
        playTurn(opponents_, heroes_, i);
      }
      endRound();
    }
    record_.stars = stars();
    return std::move(record_);
  }

 private:
  bool isOver() const { return living(heroes_).empty() || living(opponents_).empty(); }

  // Plays the turn of the fighter with this index in his team, if there is one and he can act.
  void playTurn(Team& team, Team& opponents, size_t index) {
    if (index >= team.size() || !team[index].isAlive() || isOver()) return;

    Fighter& fighter = team[index];
    int& dazedTurns = fighter.states[kDazed];
    fighter.isImmuneToDaze = dazedTurns > 0;
    if (dazedTurns > 0) {
      --dazedTurns;
      return;
    }

    const bool isPlayersTeam = &team == &heroes_;
    const float force = initialForce_ * forceGrowth_;
    const auto actions = Turn(fighter, team, opponents, isPlayersTeam, force, tables_, random_).play();

    const bool isRoundFull = round_.size() + actions.size() > kMaxActionsPerRound;
    if (isRoundFull) endRound();
    round_.insert(round_.end(), actions.begin(), actions.end());
    forceGrowth_ = std::min(forceGrowth_ * kForceGrowth, kMaxForceGrowth);
  }

  // Adds the current round to the record, unless it is empty, and begins the next one.
  void endRound() {
    if (!round_.empty()) record_.rounds.push_back(std::exchange(round_, {}));
  }

  uint8_t stars() const {
    const size_t survivors = living(heroes_).size();
    const bool isWon = survivors > 0 && living(opponents_).empty();
    if (!isWon) return 0;

    const size_t losses = heroes_.size() - survivors;
    if (losses == 0) return 3;
    return losses == 1 ? 2 : 1;
  }

  Team& heroes_;
  Team& opponents_;
  const Tables& tables_;
  Random& random_;
  const float initialForce_;
  float forceGrowth_ = 1;
  FightRecord::Round round_;
  FightRecord record_;
};

// --- Monsters ---

// Adds the effects of the usual equipment at a level: the best piece of each kind that all character classes can wear.
// Crowns are left out, because only lead heroes can wear them. Besides, the resistance of a crown would make inner
// force weaker than outer force against all monsters.
void addEquipmentOfLevel(Properties& properties, const Table& equipment, int level) {
  constexpr int kKinds = 10, kCrown = 5, kAnyRace = 4;
  std::array<const Row*, kKinds + 1> bestPieces{};  // the index is the kind
  for (const Row& piece : equipment) {
    const int kind = piece.number(EquipmentColumn::Type);
    const int levelLimit = piece.number(EquipmentColumn::LevelLimit);
    const bool isForAllClasses = piece.number(EquipmentColumn::RaceLimit) == kAnyRace;
    if (kind == kCrown || !isForAllClasses || levelLimit > level) continue;

    const Row*& best = bestPieces[static_cast<size_t>(std::clamp(kind, 0, kKinds))];
    if (!best || levelLimit > best->number(EquipmentColumn::LevelLimit)) best = &piece;
  }

  for (const Row* piece : bestPieces) {
    if (!piece) continue;

    const float averageStat = static_cast<float>(highestStat(*piece)) / 2;
    for (const auto attribute :
         {Properties::Strength, Properties::Agility, Properties::Intelligence, Properties::Stamina}) {
      properties[attribute] += averageStat;
    }
    for (size_t i = 0; i < 2; ++i) {
      const int property = piece->number(EquipmentColumn::BaseProperties + EquipmentColumn::BasePropertyWidth * i);
      const int value = piece->number(EquipmentColumn::BaseValues + EquipmentColumn::BasePropertyWidth * i);
      properties[static_cast<size_t>(property)] += static_cast<float>(value);
    }
  }
}

}  // namespace

// --- Fighters ---

Fighter::Fighter(uint8_t fighterSlot, uint16_t tableId, int fighterLevel, const Properties& fighterProperties,
                 std::vector<int> skillIds)
    : slot(fighterSlot),
      id(tableId),
      level(fighterLevel),
      properties(fighterProperties),
      life(value(Properties::Life)),
      fullLife(life),
      skills(std::move(skillIds)),
      energy(value(Properties::Energy)) {}

void Fighter::changeLife(int lifeChange) { life = std::clamp(life + lifeChange, 0, fullLife); }

void Fighter::increaseProperty(Properties::Index property, int percent) {
  properties[property] *= 1 + static_cast<float>(percent) / 100;
  if (property == Properties::Life) {
    fullLife = value(Properties::Life);
    life = fullLife;
  }
}

void Fighter::recoverEnergy() {
  const float intelligence = std::max(properties[Properties::Intelligence], 0.0f);
  const auto recoveredEnergy = static_cast<int>(std::sqrt(intelligence));

  // The energy rises up to the fighter's property, but never falls here.
  const int limit = std::max(energy, value(Properties::Energy));
  energy = std::min(energy + recoveredEnergy, limit);
}

Fighter makeMonster(const Tables& tables, uint8_t slot, int id, double heroCount, double strength) {
  // Id of the hero whose properties all monsters have.
  constexpr int kModelHero = 1;
  const Row& model = tables["HeroBaseData"][kModelHero];
  const Row& monster = tables["MonsterBaseData"][id];
  const int level = std::max(monster.number(MonsterColumn::Level), 1);
  Properties properties = heroProperties(model, level);
  addEquipmentOfLevel(properties, tables["EquipBaseData"], level);
  addAttributeEffects(properties, model);

  const int strengthPercent = monster.number(MonsterColumn::Strength);
  if (strengthPercent != 0) strength *= strengthPercent / 100.0;
  properties[Properties::Life] *= static_cast<float>(strength * heroCount);

  // When one of several heroes falls, the others attack without him. But a monster that is as strong as several heroes
  // attacks with its full strength until the end. So its attack grows less than its life.
  const auto attackFactor = static_cast<float>(strength * std::sqrt(heroCount));
  properties[Properties::LowAttack] *= attackFactor;
  properties[Properties::HighAttack] *= attackFactor;

  constexpr size_t kMaxSkills = 5;
  return {slot, static_cast<uint16_t>(id), level, properties,
          monster.nonZeroNumbers(MonsterColumn::Skills, kMaxSkills)};
}

FightRecord fight(std::vector<Fighter>& heroes, std::vector<Fighter>& opponents, const Tables& tables, Random& random) {
  return Simulation(heroes, opponents, tables, random).run();
}

}  // namespace peer
