#include "Classes/UI/Battle/BattlePlayback.h"

#include <algorithm>

#include "Classes/Core/Sums.h"
#include "Classes/Data/GameDataManager.h"

namespace Halvorn {
namespace {

constexpr float kRecovery = 1;    // of life and energy, when a round begins
constexpr float kHitShown = 1;    // how long numbers stay
constexpr float kBreath = 0.25f;  // after a plain attack, before the way back
constexpr float kWayBack = 0.2f;
constexpr float kRelease = 1.0f / 3;  // of an attack's animation, when what works from afar leaves the hand
constexpr int kFirstTeamSlots = 8;
constexpr engine::Point kCentre{251, 313};  // where an attack on several targets lands
constexpr FighterId kLead{Side::Left, 0};

const SKillBaseData* skillOf(const Data::BattleAction& action) {
  return action.head.skillId ? tables().skillBaseData.GetSkillBaseDataByID(action.head.skillId) : nullptr;
}

// How long a team is looked at before the first round: longer when somebody has a skill that works by itself, and
// longer still when others feel it.
float openingPause(const Team& team) {
  constexpr float kGlance = 0.25f, kLook = 1;
  constexpr int kWorksByItself = 1;
  bool works = false, isFelt = false;
  for (const Fighter& fighter : team) {
    for (const uint16_t id : fighter.skills) {
      const auto* skill = id ? tables().skillBaseData.GetSkillBaseDataByID(id) : nullptr;
      if (!skill || skill->subType != kWorksByItself) continue;
      works = true;
      isFelt |= skill->target == 7 || skill->target == 6 || skill->target == 3 || skill->target == 1;
    }
  }
  return (works ? kLook : kGlance) + (isFelt ? kLook : kGlance);
}

bool hasEffect(const SKillBaseData& skill) { return skill.effect[0] && std::string_view(skill.effect) != "0"; }

}  // namespace

void BattlePlayback::start(const Data::CBattleData& record, Team left, Team right, bool leftIsFirst, bool pausesFirst) {
  record_ = record;
  record_.totalRounds = std::min<uint8_t>(record.totalRounds, static_cast<uint8_t>(record.rounds.size()));
  teams_ = {std::move(left), std::move(right)};
  leftIsFirst_ = leftIsFirst;
  round_ = 0;
  running_ = true;
  ended_ = false;
  opening_ = pausesFirst ? openingPause(teams_[0]) + openingPause(teams_[1]) : 0;
}

FighterId BattlePlayback::fighterOf(int slot) const {
  const bool first = slot % (2 * kFirstTeamSlots) < kFirstTeamSlots;
  return {first == leftIsFirst_ ? Side::Left : Side::Right, slot % kFirstTeamSlots};
}

const Data::BattleAction& BattlePlayback::action() const { return record_.rounds[round_].actions[action_]; }

std::vector<FighterId> BattlePlayback::targets() const {
  std::vector<FighterId> result;
  for (int i = 0; i < action().targetCount(); ++i) {
    result.push_back(fighterOf(action().targets[static_cast<size_t>(i)].slot));
  }
  return result;
}

// --- Rounds and actions ---

void BattlePlayback::beginRound() {
  action_ = 0;
  for (; round_ < record_.totalRounds && record_.rounds[round_].count == 0; ++round_) {
  }
  if (round_ >= record_.totalRounds) {
    ended_ = true;
    return;
  }
  recover();
  beginAction();
}

// The living gain what each round gives them.
void BattlePlayback::recover() {
  recovering_ = kRecovery;
  for (const Side side : {Side::Left, Side::Right}) {
    for (int place = 0; place < kFightersOnASide; ++place) {
      const FighterId who{side, place};
      if (!isAlive(who)) continue;
      Fighter& fighter = fighterAt(who);
      if (fighter.lifeGain > 0) {
        fighter.life = clampedSum(fighter.life, fighter.lifeGain, fighter.maxLife);
        view_.showGain(who, fighter.lifeGain, true);
        view_.showLife(who, fighter.life, fighter.maxLife);
      }
      if (fighter.energyGain <= 0) continue;
      view_.showGain(who, fighter.energyGain, false);
      if (who == kLead) changeRage(fighter.energyGain);
    }
  }
}

void BattlePlayback::changeRage(int by) {
  Fighter& lead = fighterAt(kLead);
  lead.rage = clampedSum(lead.rage, by, lead.maxRage);
  view_.showRage(kLead, lead.rage, lead.maxRage);
}

void BattlePlayback::beginAction() {
  move_ = Move::Begin;
  hit_ = Hit::Waiting;
  moveLeft_ = hitLeft_ = 0;
  leapt_ = withers_ = false;
  isReached_ = true;
}

void BattlePlayback::endAction() {
  if (withers_) view_.wither(actor());
  view_.clearNumbers();
  const size_t actions = std::min<size_t>(record_.rounds[round_].count, record_.rounds[round_].actions.size());
  if (++action_ < actions) return beginAction();
  ++round_;
  beginRound();
}

void BattlePlayback::step(float dt) {
  if (!running_ || ended_) return;
  if (opening_ >= 0) {
    opening_ -= dt;
    if (opening_ < 0) beginRound();
    return;
  }
  if (recovering_ > 0) {
    recovering_ -= dt;
    if (recovering_ <= 0) view_.clearNumbers();
    return;
  }

  moveLeft_ -= dt;
  if (moveLeft_ <= 0) {
    switch (move_) {
      case Move::Begin:
        begin();
        break;
      case Move::Leaping:
        strike();
        break;
      case Move::Striking:
        rest();
        break;
      case Move::Resting:
        comeBack();
        break;
      case Move::Returning:
        move_ = Move::Done;
        break;
      case Move::Done:
        break;
    }
  }
  hitLeft_ -= dt;
  if (hitLeft_ <= 0 && hit_ == Hit::Waiting && move_ >= Move::Striking) {
    showAction();
  } else if (hitLeft_ <= 0 && hit_ == Hit::Showing) {
    for (int slot = 0; slot < 2 * kFirstTeamSlots; ++slot) {
      view_.showStates(fighterOf(slot), action().head.states[static_cast<size_t>(slot)]);
    }
    hit_ = Hit::Done;
  }
  if (move_ == Move::Done && hit_ == Hit::Done) endAction();
}

// --- The actor ---

void BattlePlayback::begin() {
  const FighterId actor = this->actor();
  // A state that changes the actor's life is all that is seen of the action; so it is with somebody who is not there.
  if (action().head.actorLifeChange > 0 || !isAlive(actor)) {
    move_ = Move::Done;
    return showAction();
  }
  const SKillBaseData* skill = skillOf(action());
  const std::vector<FighterId> everybody = targets();
  const auto target = std::ranges::find_if(everybody, [&](FighterId who) { return isAlive(who); });
  // Whoever has nobody left to leap at strikes from where it stands, and so does who is told to by a negative count.
  const bool mayLeap = action().head.targets > 0 && target != everybody.end();
  const bool leaps = (skill ? skill->leaps == 1 : fighter(actor).leaps) && mayLeap;
  if (!leaps) return strike();

  const engine::Point goal = everybody.size() > 1 ? kCentre : fighter(*target).home;
  const float direction = actor.side == Side::Left ? 1.0f : -1.0f;
  const engine::Point landing = fighter(actor).landing;
  move_ = Move::Leaping;
  moveLeft_ = view_.animate(actor, "jumping");
  view_.moveTo(actor, goal - engine::Point{direction * landing.x, landing.y}, moveLeft_);
  leapt_ = true;
}

void BattlePlayback::strike() {
  const FighterId actor = this->actor();
  const SKillBaseData* skill = skillOf(action());
  move_ = Move::Striking;
  isReached_ = leapt_ && action().targetCount() == 1;
  if (!skill) {
    moveLeft_ = view_.animate(actor, fighter(actor).attackAnimation);
    hitLeft_ = moveLeft_ / 2;
    if (leapt_) return;
    isReached_ = true;
    for (const FighterId target : targets()) {
      if (isAlive(target)) view_.throwAt(actor, target, moveLeft_ * kRelease, hitLeft_ - moveLeft_ * kRelease);
    }
    return;
  }
  view_.announceSkill(actor, skill->id);
  moveLeft_ = view_.animate(actor, skill->animation);
  float whole = moveLeft_;
  if (hasEffect(*skill)) {
    isReached_ = true;
    for (const FighterId target : targets()) {
      view_.castOn(target, skill->effect, moveLeft_ * kRelease);
      whole += moveLeft_ * 2 / 3;
    }
  }
  hitLeft_ = std::min(whole / 2, moveLeft_);
}

void BattlePlayback::rest() {
  if (isAlive(actor()) || withers_) view_.stand(actor());
  move_ = Move::Resting;
  moveLeft_ = action().head.skillId ? 0 : kBreath;
}

void BattlePlayback::comeBack() {
  move_ = leapt_ ? Move::Returning : Move::Done;
  if (!leapt_) return;
  moveLeft_ = kWayBack;
  view_.moveTo(actor(), fighter(actor()).home, kWayBack);
}

// --- The targets ---

void BattlePlayback::showAction() {
  hit_ = Hit::Showing;
  hitLeft_ = kHitShown;
  const Data::BattleAction& now = action();
  const FighterId actor = this->actor();
  const SKillBaseData* skill = skillOf(now);
  view_.tell(actor, now, static_cast<int>(round_) + 1);
  if (!skill) view_.strike(actor);
  if (skill && actor == kLead) changeRage(-skill->cost);

  const bool silent = skill && (skill->effectKind == 3 || skill->effectKind == 4);
  const std::vector<FighterId> everybody = targets();
  for (size_t i = 0; i < everybody.size() && !silent; ++i) {
    if (!isAlive(everybody[i])) continue;
    view_.showHit(everybody[i], now.targets[i]);
    if (!isReached_ && now.targets[i].value < 0) view_.castOn(everybody[i], "blow", 0);
    if (!change(everybody[i], now.targets[i].value)) {
      view_.die(everybody[i]);
    } else if (now.targets[i].value < 0) {
      view_.hurt(everybody[i]);
    }
  }
  // What a state takes from the others the record tells as blows.
  if (now.head.actorLifeChange < 0 && actor.side == Side::Left && isAlive(actor)) {
    withers_ = !change(actor, now.head.actorLifeChange);
  }
}

bool BattlePlayback::change(FighterId who, int value) {
  Fighter& fighter = fighterAt(who);
  fighter.life = clampedSum(fighter.life, value, fighter.maxLife);
  view_.showLife(who, fighter.life, fighter.maxLife);
  return fighter.life > 0;
}

}  // namespace Halvorn
