#pragma once

#include <array>
#include <cstddef>
#include <span>

#include "Classes/GameLogic/BattleRecord.h"
#include "Classes/UI/Battle/BattleView.h"
#include "Classes/UI/Battle/Fighter.h"

namespace Halvorn {

struct SKillBaseData;

// Plays back the record of a battle: decides when each event is shown, and calls a BattleView for it. The playback
// always reaches the end of the record, even if the record is damaged.
class BattlePlayback {
 public:
  explicit BattlePlayback(BattleView& view) : view_(view) {}

  // Starts the playback of a battle.
  //
  // `leftIsFirst` says whether the player's team, which is always on the left, has the slots 0 to 7 in the record. If
  // `pausesFirst` is true, the first round begins after a pause, in which the player can look at the teams.
  void start(const Data::CBattleData& record, Team left, Team right, bool leftIsFirst, bool pausesFirst = false);
  void stop() { isRunning_ = false; }

  // Continues the playback by `dt` seconds.
  void step(float dt);
  // Returns whether the last action is over.
  bool hasEnded() const { return hasEnded_; }

  const Data::CBattleData& record() const { return record_; }
  // Returns the fighter with his present life and energy. If the team has no fighter at this place, returns one who
  // isn't `present`.
  const Fighter& fighter(FighterId who) const {
    return teams_[static_cast<size_t>(who.side)][static_cast<size_t>(who.place)];
  }
  // Returns the id of the fighter who has this slot in the record.
  FighterId fighterIdOf(int slot) const;

 private:
  // The phases of an action. The actor (the fighter who acts) and the targets go through their phases side by side.
  enum class ActorPhase { Beginning, Leaping, Attacking, Pausing, Returning, Done };
  enum class TargetPhase { Waiting, ShowingNumbers, Done };

  // Returns the fighter, so that the caller can change his life and energy.
  Fighter& fighterAt(FighterId who) { return teams_[static_cast<size_t>(who.side)][static_cast<size_t>(who.place)]; }
  bool isAlive(FighterId who) const { return fighter(who).present && fighter(who).life > 0; }

  // These functions return the current action, the fighter who acts, and the targets.
  const Data::BattleAction& action() const;
  FighterId actor() const { return fighterIdOf(action().head.slot); }
  std::span<const Data::BattleTarget> targets() const;

  void beginRound();
  void gainLifeAndEnergy();
  void beginAction();
  void endAction();

  void beginNextActorPhase();
  void beginAttack();
  bool isLeapingAttack() const;
  const Data::BattleTarget* findLivingTarget() const;
  void leapTo(engine::Point goal);
  void attack();
  void attackWithoutSkill();
  void useSkill(const SKillBaseData& skill);
  void pause();
  void returnHome();

  void beginNextTargetPhase();
  void showEffects();
  void showEffectOn(const Data::BattleTarget& target);
  void takeLifeByState();
  void showStates();

  void changeLife(FighterId who, int change);
  void changeLeadHeroEnergy(int change);

  BattleView& view_;

  Data::CBattleData record_{};
  std::array<Team, 2> teams_;  // indexed by side
  bool leftIsFirst_ = true;
  bool isRunning_ = false;
  bool hasEnded_ = false;

  // Index of the current round in the record, and of the current action in the round.
  size_t round_ = 0;
  size_t action_ = 0;

  // Seconds until the first round begins. Negative once it has begun.
  float openingSecondsLeft_ = 0;
  // Seconds until the first action of the round. In this time, the gains of life and energy are shown.
  float gainSecondsLeft_ = 0;

  // The current action.
  ActorPhase actorPhase_ = ActorPhase::Done;
  TargetPhase targetPhase_ = TargetPhase::Done;
  float actorSecondsLeft_ = 0;   // seconds until the actor's next phase
  float targetSecondsLeft_ = 0;  // seconds until the targets' next phase
  bool hasLeapt_ = false;
  // Whether the effect "blow" is shown at each target that loses life. This is so if nothing else seems to hit some of
  // the targets: neither the actor, nor a projectile, nor the effect of a skill.
  bool showsBlows_ = false;
  // Whether the actor has lost the rest of his life by a state, such as poison. His death is shown at the end of the
  // action.
  bool isActorDying_ = false;
};

}  // namespace Halvorn
