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

  // Starts the playback of a battle. The player's team is always on the left.
  //
  // `leftIsFirst` says whether the left team has the slots 0 to 7 in the record, and the right team the slots 8 to 15,
  // or the other way round. `beginsWithPause` says whether the player can look at the teams before the first round.
  void start(const Data::CBattleData& record, Team left, Team right, bool leftIsFirst, bool beginsWithPause = false);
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

  // These functions return the current action, the fighter who acts, and the targets of the action.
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
  void leapTo(engine::Point target);
  void attack();
  bool touchesAllTargets() const;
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

  size_t roundIndex_ = 0;   // current round in the record
  size_t actionIndex_ = 0;  // current action in the round

  // Seconds until the first round begins. Negative once it has begun.
  float openingSecondsLeft_ = 0;
  // Seconds until the first action of the round. Until then, the fighters' gains of life and energy are shown.
  float gainSecondsLeft_ = 0;

  // Progress of the current action.
  ActorPhase actorPhase_ = ActorPhase::Done;
  TargetPhase targetPhase_ = TargetPhase::Done;
  float actorSecondsLeft_ = 0;   // seconds until the actor's next phase
  float targetSecondsLeft_ = 0;  // seconds until the targets' next phase
  bool hasLeapt_ = false;
  // Whether each target that loses life shows the effect "blow". Without this effect, the player would see nothing hit
  // some of the targets: neither the actor, nor a projectile, nor the effect of a skill.
  bool showsBlows_ = false;
  // Whether the actor has lost the rest of his life by a state, such as poison. His death is shown at the end of the
  // action.
  bool isActorDying_ = false;
};

}  // namespace Halvorn
