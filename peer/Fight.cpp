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
// Clients play back every attack, and the player's next battle has to wait for the end of the playback. So all fights
// should take about equally long, whoever takes part. For this purpose, all damage in a fight is multiplied by a
// *damage factor*. It is high if the fighters have much life compared with their attacks.

// Number of attacks by both teams together after which one team should be defeated. A real fight takes about two
// attacks more, because the last attack on each fighter usually does more damage than he has life.
constexpr float kIntendedAttacks = 8.2f;

// The intended number of attacks if the player's team is small: the lead hero and at most one partner. An attack that
// misses delays such a team more than others. So with the usual number, its longest fights would take too long.
constexpr size_t kMaxSizeOfSmallTeam = 2;
constexpr float kIntendedAttacksOfSmallTeam = 7.4f;

// The damage factor is multiplied by this number after each turn, so that long fights come to an end. With a much
// higher number, the last attack alone would decide the fight.
constexpr float kGrowthPerTurn = 1.14f;
// The damage factor can become at most this many times as high as in the first turn.
constexpr float kMaxGrowth = 100;

constexpr size_t kMaxRounds = 15;
constexpr size_t kMaxActionsPerRound = 16;  // clients have no room for more

// --- The effects of properties ---

// The highest chance that an attack misses: without the effect of the target's states, and with it.
constexpr float kMaxMissChanceWithoutStates = 0.4f;
constexpr float kMaxMissChance = 0.75f;

// The highest part of the damage that a fighter can avoid with the property AvoidedDamage.
constexpr float kMaxAvoidedDamage = 0.75f;

// The chance that an attack with outer force is blocked. It is the same for all fighters: the property Block decides
// how much damage a blocked attack loses.
constexpr float kBlockChance = 0.5f;

// The additional damage of critical hits, as a fraction of the damage. The property CriticalDamage increases it.
constexpr float kAddedCriticalDamage = 0.8f;

// Points of Toughness that don't reduce the damage of attacks, because every hero has them from the beginning.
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

// Returns the change of a property by all states of a fighter together, as a fraction: -0.2 stands for 20 percent less.
float changeByStates(const Table& stateTable, const Fighter& fighter, int property) {
  int percent = 0;
  for (size_t id = 1; id < fighter.states.size(); ++id) {
    const Row& state = stateTable[static_cast<int>(id)];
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

std::vector<Fighter*> livingFighters(Team& team) {
  std::vector<Fighter*> result;
  for (Fighter& fighter : team) {
    if (fighter.isAlive()) result.push_back(&fighter);
  }
  return result;
}

// --- Attacks ---

// Returns the damage of an attack that is neither blocked nor critical. `attackValue` is a number from the attacker's
// LowAttack to his HighAttack.
float normalDamage(float attackValue, const Fighter& attacker, const Fighter& target, bool hasInnerForce,
                   const Table& stateTable) {
  const auto property = hasInnerForce ? Properties::Resistance : Properties::Defence;
  const float protection = target.properties[property] * (1 + changeByStates(stateTable, target, property));

  constexpr int kAddedLevels = 10;  // so that a single level matters less at the beginning of the game
  const float levelAdvantage =
      static_cast<float>(kAddedLevels + attacker.level) / static_cast<float>(kAddedLevels + target.level);
  const float avoidedPart = std::clamp(target.properties[Properties::AvoidedDamage], 0.0f, kMaxAvoidedDamage);
  return attackValue * levelAdvantage * (1 - avoidedPart) * (1 - defenceShare(protection));
}

// Returns the chance that an attack misses. It depends on the target's dodging and the attacker's hitting. A state that
// changes the dodging by 15 percent adds 0.15 to the chance.
float missChance(const Fighter& attacker, const Fighter& target, const Table& stateTable) {
  const float dodging = std::max(target.properties[Properties::Dodging], 0.0f);
  const float hitting = std::max(attacker.properties[Properties::Hitting], 1.0f);
  const float chanceWithoutStates = kMaxMissChanceWithoutStates * dodging / (dodging + hitting);
  return std::min(chanceWithoutStates + changeByStates(stateTable, target, Properties::Dodging), kMaxMissChance);
}

// Returns the average damage of an attack without a skill. Critical hits aren't taken into account.
float averageDamage(const Fighter& attacker, const Fighter& target, const Table& stateTable) {
  const bool hasInnerForce = attacker.hasInnerForce;
  const float averageAttack =
      (attacker.properties[Properties::LowAttack] + attacker.properties[Properties::HighAttack]) / 2;
  const float blockedPart = hasInnerForce ? 0 : kBlockChance * blockShare(target.properties[Properties::Block]);
  return normalDamage(averageAttack, attacker, target, hasInnerForce, stateTable) * (1 - blockedPart) *
         (1 - missChance(attacker, target, stateTable));
}

// Returns the number of rounds that a team would need to defeat another one if the damage factor was always 1.
float roundsToDefeat(const Team& team, const Team& opponents, const Table& stateTable) {
  float life = 0;
  float damagePerRound = 0;
  for (const Fighter& opponent : opponents) {
    life += static_cast<float>(opponent.life);
    for (const Fighter& fighter : team) {
      // A fighter attacks once in each round, and each opponent is equally likely to be his target.
      damagePerRound += averageDamage(fighter, opponent, stateTable) / static_cast<float>(opponents.size());
    }
  }
  return life / std::max(damagePerRound, 1.0f);
}

// Returns the damage factor of the first turn. It is chosen so that the fight has the intended length.
float initialDamageFactor(const Team& heroes, const Team& opponents, const Table& stateTable) {
  // If the damage factor was always 1, the fight would take this many rounds and attacks.
  const float rounds =
      std::min(roundsToDefeat(heroes, opponents, stateTable), roundsToDefeat(opponents, heroes, stateTable));
  const float attacksAtFactor1 = rounds * static_cast<float>(heroes.size() + opponents.size());

  // The intended number of attacks must do the same damage together. Their damage factors grow from attack to attack.
  // If the first factor was 1, the sum of all factors would be this geometric series.
  const bool isSmallTeam = heroes.size() <= kMaxSizeOfSmallTeam;
  const float intendedAttacks = isSmallTeam ? kIntendedAttacksOfSmallTeam : kIntendedAttacks;
  const float sumOfFactors = (std::pow(kGrowthPerTurn, intendedAttacks) - 1) / (kGrowthPerTurn - 1);
  return attacksAtFactor1 / sumOfFactors;
}

// --- A turn ---

// The turn of one fighter, the *actor*. He tries his skills in their order, and uses the first one that succeeds. If
// none does, he makes a plain attack, which is an attack without a skill. After a skill that causes no damage, he makes
// a plain attack, too, except after a skill that dazes.
class Turn {
 public:
  // `isPlayersTeam` says whether the actor belongs to the team of the player to whom the record is sent.
  Turn(Fighter& actor, Team& team, Team& opponents, bool isPlayersTeam, float damageFactor, const Tables& tables,
       Random& random)
      : isPlayersTeam_(isPlayersTeam),
        damageFactor_(damageFactor),
        actor_(actor),
        team_(team),
        opponents_(opponents),
        skillTable_(tables["SkillBaseData"]),
        stateTable_(tables["StateBaseData"]),
        random_(random) {}

  // Plays the turn, and returns its actions.
  FightRecord::Round play() {
    actor_.recoverEnergy();
    const auto statesBefore = actor_.states;

    const Row* skill = chooseSkill();
    if (skill) useSkill(*skill);
    if (!skill || isFollowedByAttack(*skill)) makePlainAttack();

    // The other team has already lost the life that its states cost: see damageByState().
    if (isPlayersTeam_) applyLifeChangeByStates();

    // Each state that the actor had before this turn lasts one turn less now. New states keep all their turns.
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

  // Returns the skill that the actor uses in this turn, or null.
  const Row* chooseSkill() {
    for (const int id : actor_.skills) {
      const Row& skill = skillTable_[id];
      const bool succeeds = random_.percentChance(skill.number(SkillColumn::Chance));
      if (succeeds && canUse(skill)) return &skill;
    }
    return nullptr;
  }

  // Returns whether the actor can pay for the skill and it can have an effect. A skill that only dazes needs an
  // opponent whom it can daze. A skill that helps is useless as long as the actor has its state.
  bool canUse(const Row& skill) const {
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

  // Returns whether the actor makes a plain attack after this skill, in the same turn.
  static bool isFollowedByAttack(const Row& skill) {
    return skill.number(SkillColumn::EffectKind) != Damage && !onlyDazes(skill);
  }
  // Returns whether a skill dazes its targets without causing damage.
  static bool onlyDazes(const Row& skill) {
    return skill.number(SkillColumn::EffectKind) == Hindrance && skill.number(SkillColumn::States) == kDazed;
  }
  static bool canBeDazed(const Fighter& fighter) { return !fighter.isImmuneToDaze && fighter.states[kDazed] == 0; }

  // Draws two of the fighters at random, and returns the one with the lower slot. So fighters with low slots, who stand
  // in front, are attacked more often.
  Fighter* chooseTarget(const std::vector<Fighter*>& fighters) {
    Fighter* first = random_.oneOf(fighters);
    Fighter* second = random_.oneOf(fighters);
    return first->slot < second->slot ? first : second;
  }

  // Returns the fighters on whom the actor uses a skill.
  std::vector<Fighter*> chooseTargets(const Row& skill) {
    const int target = skill.number(SkillColumn::Target);
    if (target == Oneself) return {&actor_};

    std::vector<Fighter*> targets = livingFighters(target == OwnTeam ? team_ : opponents_);
    if (onlyDazes(skill)) std::erase_if(targets, [](const Fighter* fighter) { return !canBeDazed(*fighter); });
    if (target == OneOpponent) return {chooseTarget(targets)};

    if (target == ThreeOpponents) {
      constexpr size_t kMaxTargets = 3;
      while (targets.size() > kMaxTargets) {
        targets.erase(targets.begin() + random_.between(0, static_cast<int>(targets.size()) - 1));
      }
    }
    return targets;
  }

  // Pays for a skill, and lets it act on its targets.
  void useSkill(const Row& skill) {
    actor_.energy -= skill.number(SkillColumn::Cost);
    std::vector<Fighter*> targets = chooseTargets(skill);
    beginAction(skill.number(SkillColumn::Id));

    const int effect = skill.number(SkillColumn::EffectKind);
    if (effect == Damage) {
      // Fighters whom the attack misses get no states, either.
      targets = strikeAll(targets, skill);
    } else {
      // The record must contain the targets of all skills. If the skill doesn't heal, their life changes by 0.
      for (Fighter* target : targets) {
        changeLife(*target, effect == Healing ? healedLife(skill, *target) : 0);
      }
    }

    for (Fighter* target : targets) {
      addStates(skill, *target);
    }
    recordStates();
  }

  // Attacks several fighters, who share the damage of the skill. Returns those who were hit.
  std::vector<Fighter*> strikeAll(const std::vector<Fighter*>& targets, const Row& skill) {
    const float strengthPerTarget =
        static_cast<float>(skill.number(SkillColumn::Power)) / static_cast<float>(100 * targets.size());
    std::vector<Fighter*> hitTargets;
    for (Fighter* target : targets) {
      const bool isHit = strike(*target, {.strength = strengthPerTarget,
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

  // Gives a target the states of a skill. But if an attack has a state that strengthens a fighter, such as more
  // defence, the actor himself gets this state.
  void addStates(const Row& skill, Fighter& target) {
    constexpr size_t kMaxStates = 5;
    const bool isAttack = skill.number(SkillColumn::EffectKind) == Damage;
    for (size_t i = 0; i < kMaxStates; ++i) {
      const size_t offset = SkillColumn::StateWidth * i;
      const int id = skill.number(SkillColumn::States + offset);
      if (id == 0) return;

      const bool strengthens = stateTable_[id].number(StateColumn::Amount) > 0;
      Fighter& receiver = isAttack && strengthens ? actor_ : target;
      if (id == kDazed && receiver.isImmuneToDaze) continue;
      if (receiver.isAlive()) receiver.states[static_cast<size_t>(id)] = skill.number(SkillColumn::StateTurns + offset);
    }
  }

  // Some states, such as poison, cost life in each turn. Clients show such a loss only for the player's team. So only
  // this team loses the life turn by turn. The other team loses all of it at once, as additional damage of the attack.

  // Returns the additional damage of an attack by the player's team: the life that the skill's state would cost the
  // target in all its turns. The result is at most half the damage of a plain attack. Otherwise, weak heroes could
  // defeat very strong opponents with poison.
  int damageByState(const Row& skill, const Fighter& target) const {
    const Row& state = stateTable_[skill.number(SkillColumn::States)];
    const bool costsLife = state.number(StateColumn::Property) == Properties::Life;
    if (!isPlayersTeam_ || !costsLife) return 0;

    const int lostPercentPerTurn = -state.number(StateColumn::Amount);
    const int lostLife = lostPercentPerTurn * skill.number(SkillColumn::StateTurns) * target.fullLife / 100;
    const float damageOfPlainAttack = averageDamage(actor_, target, stateTable_) * damageFactor_;
    return std::min(lostLife, static_cast<int>(damageOfPlainAttack / 2));
  }

  // Subtracts the life that the actor's states cost him in this turn, and records this in his last action.
  void applyLifeChangeByStates() {
    const float changedPart = changeByStates(stateTable_, actor_, Properties::Life);
    const int lifeChange = static_cast<int>(changedPart * static_cast<float>(actor_.fullLife));
    actions_.back().actorLifeChange = lifeChange;
    actor_.changeLife(lifeChange);
  }

  // --- Attacks ---

  void makePlainAttack() {
    beginAction(kPlainAttack);
    Fighter* target = chooseTarget(livingFighters(opponents_));
    strike(*target, {.hasInnerForce = actor_.hasInnerForce});
  }

  // Attacks a target, and returns whether the attack has hit.
  bool strike(Fighter& target, const Attack& attack) {
    if (random_.happens(missChance(actor_, target, stateTable_))) {
      changeLife(target, 0, FightRecord::Target::Missed);
      return false;
    }

    // The chance can be greater than 1 or negative. Then it changes the damage: see factorOfCriticalHit() and
    // divisorByToughness().
    const float criticalChance = baseCriticalChance(actor_.properties[Properties::Critical], actor_.level) -
                                 criticalChanceReduction(target.properties[Properties::Toughness], target.level);
    const bool isCritical = random_.happens(criticalChance);
    const int damage = drawDamage(target, attack, criticalChance, isCritical);
    changeLife(target, -damage, isCritical ? FightRecord::Target::Critical : 0);
    return true;
  }

  // Returns the factor by which a critical hit increases the damage. A chance above 100 percent increases it further.
  float factorOfCriticalHit(float criticalChance) const {
    const float addedDamage = kAddedCriticalDamage + actor_.properties[Properties::CriticalDamage];
    return 1 + addedDamage * std::max(criticalChance, 1.0f);
  }

  // Returns the number by which the target's toughness divides the damage. First of all, toughness prevents critical
  // hits. If the chance of a critical hit is negative, some toughness is left over, and only this rest reduces the
  // damage.
  static float divisorByToughness(const Fighter& target, float criticalChance) {
    const float surplus = -criticalChance - criticalChanceReduction(kIgnoredToughness, target.level);
    return 1 + std::max(surplus, 0.0f);
  }

  // Returns the damage of an attack that has hit. It is partly random.
  int drawDamage(const Fighter& target, const Attack& attack, float criticalChance, bool isCritical) {
    const int lowest = actor_.value(Properties::LowAttack);
    const int highest = std::max(lowest, actor_.value(Properties::HighAttack));
    const auto attackValue = static_cast<float>(random_.between(lowest, highest));
    float damage = normalDamage(attackValue, actor_, target, attack.hasInnerForce, stateTable_);
    damage *= damageFactor_;
    damage *= attack.strength;

    // In the table of states, HighAttack stands for all attack values.
    damage *= 1 + changeByStates(stateTable_, actor_, Properties::HighAttack);

    if (isCritical) damage *= factorOfCriticalHit(criticalChance);
    damage /= divisorByToughness(target, criticalChance);

    const bool isBlocked = !attack.hasInnerForce && random_.happens(kBlockChance);
    if (isBlocked) damage *= 1 - blockShare(target.properties[Properties::Block]);

    damage += static_cast<float>(attack.additionalDamage);
    return static_cast<int>(std::clamp(damage, 1.0f, kMaxDamage));
  }

  // --- The record ---

  void beginAction(int skillId) { actions_.push_back({.slot = actor_.slot, .skill = static_cast<uint16_t>(skillId)}); }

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
  const float damageFactor_;
  Fighter& actor_;
  Team& team_;
  Team& opponents_;
  const Table& skillTable_;
  const Table& stateTable_;
  Random& random_;
  FightRecord::Round actions_;
};

// --- The fight ---

// Plays a fight turn by turn, and records it. In each round, every fighter has one turn. The fighters of both teams act
// alternately.
class Simulation {
 public:
  Simulation(Team& heroes, Team& opponents, const Tables& tables, Random& random)
      : heroes_(heroes),
        opponents_(opponents),
        tables_(tables),
        random_(random),
        initialDamageFactor_(initialDamageFactor(heroes, opponents, tables["StateBaseData"])) {}

  FightRecord run() {
    const size_t largerTeamSize = std::max(heroes_.size(), opponents_.size());
    for (size_t round = 0; !isOver() && round < kMaxRounds; ++round) {
      for (size_t i = 0; i < largerTeamSize; ++i) {
        playTurn(heroes_, opponents_, i);
        playTurn(opponents_, heroes_, i);
      }
      endRecordedRound();
    }
    record_.stars = stars();
    return std::move(record_);
  }

 private:
  bool isOver() const { return livingFighters(heroes_).empty() || livingFighters(opponents_).empty(); }

  // Plays the turn of the fighter with this index in his team, if there is one and he can act.
  void playTurn(Team& team, Team& opponents, size_t index) {
    if (index >= team.size() || !team[index].isAlive() || isOver()) return;
    Fighter& fighter = team[index];
    if (skipTurnIfDazed(fighter)) return;

    const bool isPlayersTeam = &team == &heroes_;
    const float damageFactor = initialDamageFactor_ * growth_;
    record(Turn(fighter, team, opponents, isPlayersTeam, damageFactor, tables_, random_).play());
    growth_ = std::min(growth_ * kGrowthPerTurn, kMaxGrowth);
  }

  // If the fighter is dazed, takes this turn away from him and returns true. Then he can't be dazed again until his
  // next turn, so that he can act at least every second time.
  static bool skipTurnIfDazed(Fighter& fighter) {
    int& dazedTurns = fighter.states[kDazed];
    const bool isDazed = dazedTurns > 0;
    fighter.isImmuneToDaze = isDazed;
    if (isDazed) --dazedTurns;
    return isDazed;
  }

  // Adds the actions of a turn to the record. A round with too many actions for clients is recorded as two rounds.
  void record(const FightRecord::Round& actions) {
    const bool isRoundFull = recordedRound_.size() + actions.size() > kMaxActionsPerRound;
    if (isRoundFull) endRecordedRound();
    recordedRound_.insert(recordedRound_.end(), actions.begin(), actions.end());
  }

  // Adds the current round to the record, unless it is empty, and begins the next one.
  void endRecordedRound() {
    if (!recordedRound_.empty()) record_.rounds.push_back(std::exchange(recordedRound_, {}));
  }

  // Returns the result of the fight, see FightRecord::stars.
  uint8_t stars() const {
    const size_t survivors = livingFighters(heroes_).size();
    const bool isWon = survivors > 0 && livingFighters(opponents_).empty();
    if (!isWon) return 0;

    const size_t losses = heroes_.size() - survivors;
    if (losses == 0) return 3;
    return losses == 1 ? 2 : 1;
  }

  Team& heroes_;  // the player's team
  Team& opponents_;
  const Tables& tables_;
  Random& random_;
  const float initialDamageFactor_;
  float growth_ = 1;  // present damage factor / initial one
  FightRecord::Round recordedRound_;
  FightRecord record_;
};

// --- Monsters ---

// Returns the usual equipment of a level: the best piece of each kind that all character classes can wear. Crowns are
// left out, because their resistance would make inner force weaker than outer force against all monsters.
std::vector<const Row*> usualEquipment(const Table& equipment, int level) {
  constexpr int kKinds = 10, kCrown = 5, kAllClasses = 4;
  std::array<const Row*, kKinds + 1> bestPieces{};  // by kind
  for (const Row& piece : equipment) {
    const int kind = std::clamp(piece.number(EquipmentColumn::Type), 0, kKinds);
    const int levelLimit = piece.number(EquipmentColumn::LevelLimit);
    const bool isForAllClasses = piece.number(EquipmentColumn::RaceLimit) == kAllClasses;
    if (kind == kCrown || !isForAllClasses || levelLimit > level) continue;

    const Row*& bestPiece = bestPieces[static_cast<size_t>(kind)];
    const bool isBetter = !bestPiece || levelLimit > bestPiece->number(EquipmentColumn::LevelLimit);
    if (isBetter) bestPiece = &piece;
  }

  std::vector<const Row*> pieces(bestPieces.begin(), bestPieces.end());
  std::erase(pieces, nullptr);  // kinds without a piece
  return pieces;
}

// Adds the effects of a piece of equipment without enhancement and with average stats.
void addPiece(Properties& properties, const Row& piece) {
  const float averageStat = static_cast<float>(highestStat(piece)) / 2;
  for (const auto attribute :
       {Properties::Strength, Properties::Agility, Properties::Intelligence, Properties::Stamina}) {
    properties[attribute] += averageStat;
  }

  constexpr size_t kMainProperties = 2;
  for (size_t i = 0; i < kMainProperties; ++i) {
    const int property = piece.number(EquipmentColumn::BaseProperties + EquipmentColumn::BasePropertyWidth * i);
    const int value = piece.number(EquipmentColumn::BaseValues + EquipmentColumn::BasePropertyWidth * i);
    properties[static_cast<size_t>(property)] += static_cast<float>(value);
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

  // The property Energy limits the energy. But if the fighter has more already, he keeps it.
  const int limit = std::max(energy, value(Properties::Energy));
  energy = std::min(energy + recoveredEnergy, limit);
}

Fighter makeMonster(const Tables& tables, uint8_t slot, int id, double heroCount, double strength) {
  constexpr int kModelHero = 1;  // the properties of all monsters are based on this hero
  const Row& model = tables["HeroBaseData"][kModelHero];
  const Row& monster = tables["MonsterBaseData"][id];
  const int level = std::max(monster.number(MonsterColumn::Level), 1);
  Properties properties = heroProperties(model, level);
  for (const Row* piece : usualEquipment(tables["EquipBaseData"], level)) {
    addPiece(properties, *piece);
  }
  addAttributeEffects(properties, model);

  // The table has 0 for monsters of the usual strength.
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
