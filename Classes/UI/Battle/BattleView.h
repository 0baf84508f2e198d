#pragma once

#include <cstdint>
#include <string>

#include "Classes/GameLogic/BattleRecord.h"
#include "Classes/UI/Battle/Fighter.h"

namespace Halvorn {

// These functions decode BattleTarget::flags.
constexpr bool isCriticalHit(const Data::BattleTarget& target) { return (target.flags & 1) != 0; }
constexpr bool isMiss(const Data::BattleTarget& target) { return (target.flags & 8) != 0; }

// Receives the events of a battle from BattlePlayback, and shows them. All times are in seconds.
//
// A fighter attacks with a skill, or without one in a *plain attack*. A *state* is an effect that stays on a fighter
// for some time, such as poison.
class BattleView {
 public:
  virtual ~BattleView() = default;

  // --- Movements of the figures ---

  // Starts an animation of the fighter's figure, and returns its duration. BattlePlayback waits for this time, and not
  // for the figure, so that the battle also continues while nothing is drawn.
  virtual float animate(FighterId who, const std::string& animation) = 0;
  // Ends the fighter's attack: the figure stands still again.
  virtual void stand(FighterId who) = 0;
  virtual void moveTo(FighterId who, engine::Point position, float seconds) = 0;

  // --- Attacks ---

  // Writes an action into the battle log. Called when the effects of the action are shown. `round` counts from 1.
  virtual void logAction(FighterId who, const Data::BattleAction& action, int round) = 0;

  // Plays the sound of a skill.
  virtual void playSkillSound(FighterId who, int skillId) = 0;
  // Plays the sound of a plain attack.
  virtual void playAttackSound(FighterId who) = 0;

  // Plays an effect at the target, such as a burst of light. `effect` is the name of its skeleton.
  virtual void playEffectAt(FighterId target, const std::string& effect, float secondsUntilStart) = 0;
  // Shows the projectile of a plain attack, which flies from the fighter's hand to the target.
  virtual void throwAt(FighterId who, FighterId target, float secondsUntilRelease, float flightSeconds) = 0;

  // --- Numbers above the heads ---

  // Shows what an attack has done to the fighter: the damage, the healing or a miss.
  virtual void showHit(FighterId who, const Data::BattleTarget& hit) = 0;

  // Shows how much life (`isLife`) or energy (`!isLife`) the fighter gains at the beginning of a round.
  virtual void showGain(FighterId who, int value, bool isLife) = 0;
  // Names for the values of `isLife` in calls of showGain.
  static constexpr bool kLife = true, kEnergy = false;

  // Removes the numbers of all fighters.
  virtual void clearNumbers() = 0;

  // --- Condition of the fighters ---

  virtual void showLife(FighterId who, int life, int maxLife) = 0;
  virtual void showEnergy(FighterId who, int energy, int maxEnergy) = 0;
  // Shows the icons of the fighter's states. Bit n of the mask stands for icon n + 1.
  virtual void showStates(FighterId who, uint32_t mask) = 0;

  // Shows the pain of a fighter who has lost life in an attack, and is still alive.
  virtual void hurt(FighterId who) = 0;
  // Shows the death of a fighter who has lost all of his life in an attack: he falls.
  virtual void die(FighterId who) = 0;
  // Shows the death of a fighter who has lost all of his life by a state, such as poison: he stays on his feet.
  virtual void dieStanding(FighterId who) = 0;
};

}  // namespace Halvorn
