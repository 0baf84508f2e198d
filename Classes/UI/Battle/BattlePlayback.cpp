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

// The actor releases projectiles and effects after this part of his animation.
constexpr float kPartBeforeRelease = 1.0f / 3;

constexpr float kSecondsToShowGains = 1;    // before a round's first action
constexpr float kSecondsToShowDamage = 1;   // or healing
constexpr float kPauseAfterAttack = 0.25f;  // seconds, after plain attacks only
constexpr float kSecondsToReturn = 0.2f;    // from the target

// Returns the skill that the actor uses, or null for a plain attack.
const SKillBaseData* skillOf(const Data::BattleAction& action) {
  return action.head.skillId ? tables().skillBaseData.GetSkillBaseDataByID(action.head.skillId) : nullptr;
}

bool hasEffect(const SKillBaseData& skill) {
  const std::string_view effect = skill.effect;
  return !effect.empty() && effect != "0";
}

bool affectsOpponents(const SKillBaseData& skill) {
  // Values of SKillBaseData::target: 1 means one opponent, and 3 all opponents. No skill has 6 or 7, so their exact
  // meaning is unknown.
  constexpr int kOpponents[] = {1, 3, 6, 7};
  return std::ranges::find(kOpponents, skill.target) != std::end(kOpponents);
}

// Returns the seconds for which the player can look at a team before the first round. The pause is longer if the team
// has a passive skill, which works without being used. It is longest if such a skill affects opponents.
float openingPause(const Team& team) {
  constexpr float kWithoutPassiveSkill = 0.5f, kWithPassiveSkill = 1.25f, kWithSkillAgainstOpponents = 2;
  constexpr int kPassive = 1;  // value of SKillBaseData::subType
  float pause = kWithoutPassiveSkill;
  for (const Fighter& fighter : team) {
    for (const uint16_t skillId : fighter.skills) {
      const auto* skill = skillId ? tables().skillBaseData.GetSkillBaseDataByID(skillId) : nullptr;
      const bool isPassive = skill && skill->subType == kPassive;
      if (isPassive) pause = std::max(pause, affectsOpponents(*skill) ? kWithSkillAgainstOpponents : kWithPassiveSkill);
    }
  }
  return pause;
}

}  // namespace

void BattlePlayback::start(const Data::CBattleData& record, Team left, Team right, bool leftIsFirst,
                           bool beginsWithPause) {
  record_ = record;
  record_.totalRounds = std::min<uint8_t>(record.totalRounds, static_cast<uint8_t>(record.rounds.size()));
  teams_ = {std::move(left), std::move(right)};
  leftIsFirst_ = leftIsFirst;
  roundIndex_ = 0;
  isRunning_ = true;
  hasEnded_ = false;
  openingSecondsLeft_ = beginsWithPause ? openingPause(teams_[0]) + openingPause(teams_[1]) : 0;
}

FighterId BattlePlayback::fighterIdOf(int slot) const {
  // The remainders turn any slot into a valid one, because a damaged record can contain slots above 15.
  const bool isInFirstTeam = slot % (2 * kFightersOnASide) < kFightersOnASide;
  const bool isOnLeft = isInFirstTeam ? leftIsFirst_ : !leftIsFirst_;
  return {isOnLeft ? Side::Left : Side::Right, slot % kFightersOnASide};
}

const Data::BattleAction& BattlePlayback::action() const { return record_.rounds[roundIndex_].actions[actionIndex_]; }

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
  actionIndex_ = 0;
  while (roundIndex_ < record_.totalRounds && record_.rounds[roundIndex_].count == 0) {
    ++roundIndex_;
  }
  if (roundIndex_ >= record_.totalRounds) {
    hasEnded_ = true;
    return;
  }
  gainLifeAndEnergy();
  beginAction();
}

// Gives the living fighters the life and energy that they gain each round.
void BattlePlayback::gainLifeAndEnergy() {
  gainSecondsLeft_ = kSecondsToShowGains;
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

// Ends the current action. Then begins the next action of the round, or the next round if there is none.
void BattlePlayback::endAction() {
  if (isActorDying_) view_.dieStanding(actor());
  view_.clearNumbers();

  const Data::BattleRound& round = record_.rounds[roundIndex_];
  const size_t actionCount = std::min<size_t>(round.count, round.actions.size());
  ++actionIndex_;
  if (actionIndex_ < actionCount) return beginAction();

  ++roundIndex_;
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

// Lets the actor leap to his target, or attack at once if he needs no leap.
void BattlePlayback::beginAttack() {
  // An action can also mean that a state heals the actor. He doesn't attack then, and only the healing is shown.
  const bool isHealedByState = action().head.actorLifeChange > 0;
  // In a damaged record, the actor can be dead or missing.
  const bool canAttack = !isHealedByState && isAlive(actor());
  if (!canAttack) {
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

// Lets the actor leap towards `target`, and land a little in front of it.
void BattlePlayback::leapTo(engine::Point target) {
  const engine::Point distance = fighter(actor()).landing;
  const float forward = actor().side == Side::Left ? 1.0f : -1.0f;
  const engine::Point landing = target - engine::Point{forward * distance.x, distance.y};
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

// Returns whether the actor has leapt right to his only target. If he has several targets, he leaps to the middle of
// the battlefield instead.
bool BattlePlayback::touchesAllTargets() const { return hasLeapt_ && targets().size() == 1; }

// Begins a plain attack. Its damage is shown in the middle of the actor's animation.
void BattlePlayback::attackWithoutSkill() {
  actorSecondsLeft_ = view_.animate(actor(), fighter(actor()).attackAnimation);
  targetSecondsLeft_ = actorSecondsLeft_ / 2;
  if (hasLeapt_) {
    showsBlows_ = !touchesAllTargets();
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
  showsBlows_ = !hasEffect(skill) && !touchesAllTargets();

  // The attack lasts as long as the actor's animation, and longer for each target that shows the skill's effect.
  float attackSeconds = animationSeconds;
  if (hasEffect(skill)) {
    const float secondsPerEffect = animationSeconds * 2 / 3;
    for (const Data::BattleTarget& target : targets()) {
      view_.playEffectAt(fighterIdOf(target.slot), skill.effect, animationSeconds * kPartBeforeRelease);
      attackSeconds += secondsPerEffect;
    }
  }

  // The damage is shown in the middle of the attack, but at the latest when the actor's animation ends.
  targetSecondsLeft_ = std::min(attackSeconds / 2, animationSeconds);
}

// Lets the actor stand still after the attack.
void BattlePlayback::pause() {
  // If a state such as poison has just killed the actor, he still stands, because he dies at the end of the action.
  const bool isStanding = isAlive(actor()) || isActorDying_;
  if (isStanding) view_.stand(actor());
  actorPhase_ = ActorPhase::Pausing;
  const bool hasUsedSkill = action().head.skillId != 0;
  actorSecondsLeft_ = hasUsedSkill ? 0 : kPauseAfterAttack;
}

void BattlePlayback::returnHome() {
  if (!hasLeapt_) {
    actorPhase_ = ActorPhase::Done;
    return;
  }
  actorPhase_ = ActorPhase::Returning;
  actorSecondsLeft_ = kSecondsToReturn;
  view_.moveTo(actor(), fighter(actor()).home, kSecondsToReturn);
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
  targetSecondsLeft_ = kSecondsToShowDamage;

  const SKillBaseData* skill = skillOf(action());
  const int round = static_cast<int>(roundIndex_) + 1;
  view_.logAction(actor(), action(), round);
  if (!skill) {
    view_.playAttackSound(actor());
  } else if (actor() == kLeadHero) {
    changeLeadHeroEnergy(-skill->cost);
  }

  // Skills that help or hinder cause states, but neither damage nor healing.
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
