#pragma once

#include <cstdint>
#include <string>

#include "Classes/GameLogic/BattleRecord.h"
#include "Classes/UI/Battle/Fighter.h"

namespace Halvorn {

// These functions decode the flags of a target.
constexpr bool isCriticalHit(const Data::BattleTarget& target) { return (target.flags & 1) != 0; }
constexpr bool isMiss(const Data::BattleTarget& target) { return (target.flags & 8) != 0; }

// Receives the events of a battle from BattlePlayback, and shows them. All times are in seconds.
class BattleView {
 public:
  virtual ~BattleView() = default;

  // --- Movements of the figures ---

  // Starts an animation of the fighter's figure, and returns its duration. The playback waits for this time, and not
  // for the animation itself. So a battle also continues while nothing is drawn.
  virtual float animate(FighterId who, const std::string& animation) = 0;
  // Ends the fighter's attack: the figure stands still again.
  virtual void stand(FighterId who) = 0;
  virtual void moveTo(FighterId who, engine::Point position, float seconds) = 0;

  // --- Attacks ---

  // Reports an action as soon as its effects are shown. `round` counts from 1.
  virtual void tell(FighterId who, const Data::BattleAction& action, int round) = 0;
  // Plays the sound of a skill.
  virtual void announceSkill(FighterId who, int skillId) = 0;
  // Plays the sound of an attack without a skill.
  virtual void strike(FighterId who) = 0;

  // Plays an effect at the target. `effect` is the name of its skeleton.
  virtual void castOn(FighterId target, const std::string& effect, float delay) = 0;
  // Shows the projectile of an attack without a skill. It leaves the fighter's hand after `delay`, and flies for
  // `seconds`.
  virtual void throwAt(FighterId who, FighterId target, float delay, float seconds) = 0;

  // --- Numbers above the heads ---

  // Shows the damage or healing of a target, or a miss.
  virtual void showHit(FighterId target, const Data::BattleTarget& hit) = 0;
  // Shows the life or energy that the fighter gains at the beginning of a round.
  virtual void showGain(FighterId who, int value, bool isLife) = 0;
  static constexpr bool kLife = true;     // argument of showGain
  static constexpr bool kEnergy = false;  // argument of showGain
  // Removes the numbers of all fighters.
  virtual void clearNumbers() = 0;

  // --- Condition of the fighters ---

  virtual void showLife(FighterId who, int life, int maxLife) = 0;
  virtual void showRage(FighterId who, int energy, int maxEnergy) = 0;
  // Shows the icons of the fighter's states. Bit n stands for icon n + 1.
  virtual void showStates(FighterId who, uint32_t mask) = 0;

  // Shows that the fighter has lost some of his life, or all of it.
  virtual void hurt(FighterId who) = 0;
  virtual void die(FighterId who) = 0;
  // Shows the death of a fighter who has lost all of his life by a state, such as poison.
  virtual void wither(FighterId who) = 0;
};

}  // namespace Halvorn
