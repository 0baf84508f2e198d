#pragma once

#include <array>
#include <cstdint>
#include <string>

#include "Classes/GameLogic/Hero.h"
#include "engine/Geometry.h"

namespace Halvorn {

// A side of the battlefield. The player's team is always on the left.
enum class Side { Left, Right };

constexpr int kFightersOnASide = 8;

// Identifies a fighter in the current battle.
struct FighterId {
  Side side;
  int place;  // index in the team
  bool operator==(const FighterId&) const = default;
};

// A hero or monster in a battle. It contains everything that the battle shows, so that changes of the player's lineup
// don't affect the current battle.
struct Fighter {
  bool present = false;  // false if the team has no fighter at this place
  std::string name;
  int level = 0;  // 0 if unknown

  // --- Figure and weapon ---
  int heroId = 0;         // id in the hero table, 0 for a monster
  int icon = 0;           // SHeroBaseData::icon or SMonsterBaseData::picture
  int reincarnation = 0;  // number of the lead hero's reincarnations
  float height = 100;     // height of the figure, in points

  // Kind of weapon. The battle log describes attacks with each kind in other sentences. Lead heroes have the weapon of
  // their character class: 1 sword, 2 sabre, 3 zither. All other fighters have kOtherWeapon.
  static constexpr int kOtherWeapon = 4;
  int weapon = kOtherWeapon;

  // --- Position on the battlefield ---
  engine::Point home;      // the fighter returns here after each attack
  bool isCrowded = false;  // whether teammates stand close by

  // --- Attacks ---
  bool leaps = true;                                 // whether plain attacks begin with a leap to the target
  engine::Point landing;                             // distance from the target at which the fighter lands after a leap
  std::string attackAnimation = "attack";            // animation of plain attacks
  std::array<uint16_t, Data::kHeroSkills> skills{};  // skill ids, 0 for an empty slot

  // --- Life and energy ---
  //
  // During the battle, BattlePlayback updates the life of all fighters. It updates the energy only for the player's
  // lead hero, because no other fighter has an energy bar.
  int life = 0;
  int maxLife = 0;
  int energy = 0;
  int maxEnergy = 0;
  int lifeGain = 0;    // life gained each round
  int energyGain = 0;  // energy gained each round
};

// Highest icon number of a lead hero. Partners have higher ones.
constexpr int kLastLeadIcon = 9;

using Team = std::array<Fighter, kFightersOnASide>;

// --- Size of the figures ---

// Scale of all figures. With a larger scale, the names above the heads would cover the feet of the fighters behind.
constexpr float kFigureScale = 0.88f;

// Highest y position of a head on the battlefield. Higher up, the name and the bars above the head would overlap the
// buttons of the page.
constexpr float kHighestHead = 575;

// --- Sounds ---

// Returns the sound file of the fighter's plain attacks.
std::string attackSound(const Fighter& fighter);
// Returns the sound file of the fighter's death, or an empty string if he dies in silence.
std::string deathSound(const Fighter& fighter);

}  // namespace Halvorn
