#include "Classes/UI/Battle/BattlePlayback.h"

#include <algorithm>
#include <iterator>
#include <string_view>

#include "Classes/Core/Sums.h"
#include "Classes/Data/GameDataManager.h"

namespace Halvorn {
namespace {

constexpr FighterId kLeadHero{Side::Left, 0};

// The actor leaps to the middle of the battlefield if he attacks several targets.
constexpr engine::Point kMiddle{251, 313};

// Part of the actor's animation after which a projectile or an effect leaves him.
constexpr float kPartBeforeRelease = 1.0f / 3;

constexpr float kGainSeconds = 1;       // gains at the beginning of a round
constexpr float kNumbersSeconds = 1;    // numbers for damage and healing
constexpr float kPauseSeconds = 0.25f;  // pause after a plain attack
constexpr float kReturnSeconds = 0.2f;  // way back from a target

// Returns the skill that the actor uses, or null for a plain attack.
const SKillBaseData* skillOf(const Data::BattleAction& action) {
  return action.head.skillId ? tables().skillBaseData.GetSkillBaseDataByID(action.head.skillId) : nullptr;
}

bool hasEffect(const SKillBaseData& skill) {
  const std::string_view effect = skill.effect;
  return !effect.empty() && effect != "0";
}

bool affectsOpponents(const SKillBaseData& skill) {
  // Values of SKillBaseData::target: one opponent, all opponents, and two unknown ones that no skill has.
  constexpr int kOpponents[] = {1, 3, 6, 7};
  return std::ranges::find(kOpponents, skill.target) != std::end(kOpponents);
}

// Returns the seconds for which the player can look at a team before the first round. The pause is longer if the team
// has a passive skill, which works without being used. It is longest if such a skill affects opponents.
float openingPause(const Team& team) {
  constexpr int kPassive = 1;  // value of SKillBaseData::subType
  bool hasPassiveSkill = false;
  bool hasPassiveSkillAgainstOpponents = false;
  for (const Fighter& fighter : team) {
    for (const uint16_t skillId : fighter.skills) {
      const auto* skill = skillId ? tables().skillBaseData.GetSkillBaseDataByID(skillId) : nullptr;
      const bool isPassive = skill && skill->subType == kPassive;
      if (!isPassive) continue;
      hasPassiveSkill = true;
      if (affectsOpponents(*skill)) hasPassiveSkillAgainstOpponents = true;
    }
  }

  if (hasPassiveSkillAgainstOpponents) return 2;
  return hasPassiveSkill ? 1.25f : 0.5f;
}

}  // namespace

void BattlePlayback::start(const Data::CBattleData& record, Team left, Team right, bool leftIsFirst, bool pausesFirst) {
  record_ = record;
  record_.totalRounds = std::min<uint8_t>(record.totalRounds, static_cast<uint8_t>(record.rounds.size()));
  teams_ = {std::move(left), std::move(right)};
  leftIsFirst_ = leftIsFirst;
  round_ = 0;
  isRunning_ = true;
  hasEnded_ = false;
  openingSecondsLeft_ = pausesFirst ? openingPause(teams_[0]) + openingPause(teams_[1]) : 0;
}

FighterId BattlePlayback::fighterIdOf(int slot) const {
  // The remainders turn any slot into a valid one, because a damaged record can contain slots above 15.
  const bool isInFirstTeam = slot % (2 * kFightersOnASide) < kFightersOnASide;
  const bool isOnLeft = isInFirstTeam ? leftIsFirst_ : !leftIsFirst_;
  return {isOnLeft ? Side::Left : Side::Right, slot % kFightersOnASide};
}

const Data::BattleAction& BattlePlayback::action() const { return record_.rounds[round_].actions[action_]; }

std::span<const Data::BattleTarget> BattlePlayback::targets() const {
  return std::span(action().targets).first(static_cast<size_t>(action().targetCount()));
}

void BattlePlayback::step(float dt) {
  if (!isRunning_ || hasEnded_) return;

  const bool isBeforeFirstRound = openingSecondsLeft_ >= 0;
  if (isBeforeFirstRound) {
    openingSecondsLeft_ -= dt;
    if (openingSecondsLeft_ < 0) beginRound();
    return;
  }
  const bool isShowingGains = gainSecondsLeft_ > 0;
  if (isShowingGains) {
    gainSecondsLeft_ -= dt;
    if (gainSecondsLeft_ <= 0) view_.clearNumbers();
    return;
  }

  actorSecondsLeft_ -= dt;
  if (actorSecondsLeft_ <= 0) beginNextActorPhase();
  targetSecondsLeft_ -= dt;
  if (targetSecondsLeft_ <= 0) beginNextTargetPhase();

  const bool isActionOver = actorPhase_ == ActorPhase::Done && targetPhase_ == TargetPhase::Done;
  if (isActionOver) endAction();
}

// --- Rounds and actions ---

// Begins the next round that has any actions. Ends the battle if there is none.
void BattlePlayback::beginRound() {
  action_ = 0;
  while (round_ < record_.totalRounds && record_.rounds[round_].count == 0) {
    ++round_;
  }
  if (round_ >= record_.totalRounds) {
    hasEnded_ = true;
    return;
  }
  gainLifeAndEnergy();
  beginAction();
}

// Gives the living fighters the life and energy that they gain each round.
void BattlePlayback::gainLifeAndEnergy() {
  gainSecondsLeft_ = kGainSeconds;
  for (const Side side : {Side::Left, Side::Right}) {
    for (int place = 0; place < kFightersOnASide; ++place) {
      const FighterId who{side, place};
      if (!isAlive(who)) continue;

      const Fighter& fighter = this->fighter(who);
      if (fighter.lifeGain > 0) {
        view_.showGain(who, fighter.lifeGain, BattleView::kLife);
        changeLife(who, fighter.lifeGain);
      }
      if (fighter.energyGain > 0) {
        view_.showGain(who, fighter.energyGain, BattleView::kEnergy);
        if (who == kLeadHero) changeLeadHeroEnergy(fighter.energyGain);
      }
    }
  }
}

void BattlePlayback::beginAction() {
  actorPhase_ = ActorPhase::Beginning;
  targetPhase_ = TargetPhase::Waiting;
  actorSecondsLeft_ = 0;
  targetSecondsLeft_ = 0;
  hasLeapt_ = false;
  showsBlows_ = false;
  isActorDying_ = false;
}

// Ends the current action, and begins the next one of the round or the next round.
void BattlePlayback::endAction() {
  if (isActorDying_) view_.dieStanding(actor());
  view_.clearNumbers();

  const Data::BattleRound& round = record_.rounds[round_];
  const size_t actionCount = std::min<size_t>(round.count, round.actions.size());
  ++action_;
  if (action_ < actionCount) return beginAction();

  ++round_;
  beginRound();
}

// --- The actor ---

void BattlePlayback::beginNextActorPhase() {
  switch (actorPhase_) {
    case ActorPhase::Beginning:
      beginAttack();
      break;
    case ActorPhase::Leaping:
      attack();
      break;
    case ActorPhase::Attacking:
      pause();
      break;
    case ActorPhase::Pausing:
      returnHome();
      break;
    case ActorPhase::Returning:
      actorPhase_ = ActorPhase::Done;
      break;
    case ActorPhase::Done:
      break;
  }
}

// Lets the actor leap to his target. If the attack needs no leap, begins it at once.
void BattlePlayback::beginAttack() {
  // If the action is the healing of the actor by a state, he doesn't move, and only its effects are shown. A damaged
  // record can also contain an action of a fighter who is dead or doesn't exist, and he can't move either.
  const bool isHealedByState = action().head.actorLifeChange > 0;
  if (isHealedByState || !isAlive(actor())) {
    actorPhase_ = ActorPhase::Done;
    return showEffects();
  }

  const Data::BattleTarget* livingTarget = findLivingTarget();
  if (!isLeapingAttack() || !livingTarget) return attack();

  const bool hasSeveralTargets = targets().size() > 1;
  leapTo(hasSeveralTargets ? kMiddle : fighter(fighterIdOf(livingTarget->slot)).home);
}

// Returns whether the current attack begins with a leap to the target.
bool BattlePlayback::isLeapingAttack() const {
  const SKillBaseData* skill = skillOf(action());
  const bool usuallyLeaps = skill ? skill->leaps == 1 : fighter(actor()).leaps;
  const bool isLeapForbidden = action().head.targets < 0;  // see BattleActionHead::targets
  return usuallyLeaps && !isLeapForbidden;
}

// Returns the first target of the action who is alive, or null.
const Data::BattleTarget* BattlePlayback::findLivingTarget() const {
  for (const Data::BattleTarget& target : targets()) {
    if (isAlive(fighterIdOf(target.slot))) return &target;
  }
  return nullptr;
}

// Lets the actor leap to a position in front of `goal`.
void BattlePlayback::leapTo(engine::Point goal) {
  const engine::Point distanceToGoal = fighter(actor()).landing;
  const float forward = actor().side == Side::Left ? 1.0f : -1.0f;
  const engine::Point landing = goal - engine::Point{forward * distanceToGoal.x, distanceToGoal.y};
  actorPhase_ = ActorPhase::Leaping;
  actorSecondsLeft_ = view_.animate(actor(), "jumping");
  view_.moveTo(actor(), landing, actorSecondsLeft_);
  hasLeapt_ = true;
}

void BattlePlayback::attack() {
  actorPhase_ = ActorPhase::Attacking;
  const SKillBaseData* skill = skillOf(action());
  if (skill) {
    useSkill(*skill);
  } else {
    attackWithoutSkill();
  }
}

// Begins a plain attack. Its damage is shown in the middle of the actor's animation.
void BattlePlayback::attackWithoutSkill() {
  actorSecondsLeft_ = view_.animate(actor(), fighter(actor()).attackAnimation);
  targetSecondsLeft_ = actorSecondsLeft_ / 2;
  if (hasLeapt_) {
    const bool touchesAllTargets = targets().size() == 1;
    showsBlows_ = !touchesAllTargets;
    return;
  }

  // An actor who hasn't leapt throws a projectile at each target. It arrives when the damage is shown.
  const float secondsUntilRelease = actorSecondsLeft_ * kPartBeforeRelease;
  const float flightSeconds = targetSecondsLeft_ - secondsUntilRelease;
  for (const Data::BattleTarget& target : targets()) {
    const FighterId targetId = fighterIdOf(target.slot);
    if (isAlive(targetId)) view_.throwAt(actor(), targetId, secondsUntilRelease, flightSeconds);
  }
}

void BattlePlayback::useSkill(const SKillBaseData& skill) {
  view_.playSkillSound(actor(), skill.id);
  const float animationSeconds = view_.animate(actor(), skill.animation);
  actorSecondsLeft_ = animationSeconds;
  const bool touchesAllTargets = hasLeapt_ && targets().size() == 1;
  showsBlows_ = !touchesAllTargets && !hasEffect(skill);

  // The damage is shown in the middle of the attack. The effect at each target makes the attack longer, but the damage
  // appears at the latest when the actor's animation ends.
  float attackSeconds = animationSeconds;
  if (hasEffect(skill)) {
    for (const Data::BattleTarget& target : targets()) {
      view_.playEffectAt(fighterIdOf(target.slot), skill.effect, animationSeconds * kPartBeforeRelease);
      attackSeconds += animationSeconds * 2 / 3;
    }
  }
  targetSecondsLeft_ = std::min(attackSeconds / 2, animationSeconds);
}

// Lets the actor stand still after the attack. He does so even if a state has just taken the rest of his life, because
// his death is shown only at the end of the action.
void BattlePlayback::pause() {
  if (isAlive(actor()) || isActorDying_) view_.stand(actor());
  actorPhase_ = ActorPhase::Pausing;
  const bool hasUsedSkill = action().head.skillId != 0;
  actorSecondsLeft_ = hasUsedSkill ? 0 : kPauseSeconds;
}

void BattlePlayback::returnHome() {
  if (!hasLeapt_) {
    actorPhase_ = ActorPhase::Done;
    return;
  }
  actorPhase_ = ActorPhase::Returning;
  actorSecondsLeft_ = kReturnSeconds;
  view_.moveTo(actor(), fighter(actor()).home, kReturnSeconds);
}

// --- The targets ---

void BattlePlayback::beginNextTargetPhase() {
  const bool hasAttackBegun = actorPhase_ >= ActorPhase::Attacking;
  if (targetPhase_ == TargetPhase::Waiting && hasAttackBegun) {
    showEffects();
  } else if (targetPhase_ == TargetPhase::ShowingNumbers) {
    showStates();
    targetPhase_ = TargetPhase::Done;
  }
}

// Shows the effects of the action: the damage or healing of its targets, and the energy and life that the actor loses.
void BattlePlayback::showEffects() {
  targetPhase_ = TargetPhase::ShowingNumbers;
  targetSecondsLeft_ = kNumbersSeconds;

  const SKillBaseData* skill = skillOf(action());
  const int round = static_cast<int>(round_) + 1;
  view_.logAction(actor(), action(), round);
  if (!skill) view_.playAttackSound(actor());
  if (skill && actor() == kLeadHero) changeLeadHeroEnergy(-skill->cost);

  enum EffectKind { Help = 3, Hindrance = 4 };  // values of SKillBaseData::effectKind
  const bool onlyCausesStates = skill && (skill->effectKind == Help || skill->effectKind == Hindrance);
  if (!onlyCausesStates) {
    for (const Data::BattleTarget& target : targets()) {
      if (isAlive(fighterIdOf(target.slot))) showEffectOn(target);
    }
  }
  takeLifeByState();
}

void BattlePlayback::showEffectOn(const Data::BattleTarget& target) {
  const FighterId who = fighterIdOf(target.slot);
  const bool isDamage = target.value < 0;
  view_.showHit(who, target);
  if (isDamage && showsBlows_) view_.playEffectAt(who, "blow", 0);

  changeLife(who, target.value);
  if (!isAlive(who)) {
    view_.die(who);
  } else if (isDamage) {
    view_.hurt(who);
  }
}

// Takes the life that the actor loses by a state, such as poison. Does this only for the player's team: if an opponent
// loses life by a state, the server includes the loss in the damage of the attacks on him.
void BattlePlayback::takeLifeByState() {
  const int lifeChange = action().head.actorLifeChange;
  if (lifeChange >= 0 || actor().side != Side::Left || !isAlive(actor())) return;
  changeLife(actor(), lifeChange);
  isActorDying_ = !isAlive(actor());
}

void BattlePlayback::showStates() {
  for (int slot = 0; slot < 2 * kFightersOnASide; ++slot) {
    view_.showStates(fighterIdOf(slot), action().head.states[static_cast<size_t>(slot)]);
  }
}

// --- Life and energy ---

void BattlePlayback::changeLife(FighterId who, int change) {
  Fighter& fighter = fighterAt(who);
  fighter.life = clampedSum(fighter.life, change, fighter.maxLife);
  view_.showLife(who, fighter.life, fighter.maxLife);
}

void BattlePlayback::changeLeadHeroEnergy(int change) {
  Fighter& leadHero = fighterAt(kLeadHero);
  leadHero.energy = clampedSum(leadHero.energy, change, leadHero.maxEnergy);
  view_.showEnergy(kLeadHero, leadHero.energy, leadHero.maxEnergy);
}

}  // namespace Halvorn
