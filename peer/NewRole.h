#pragma once

#include <filesystem>
#include <string>
#include <string_view>

#include "peer/World.h"

namespace peer {

struct Character {
  std::string name;
  uint8_t sex = 1;
  uint8_t race = 1;
  uint16_t partner = kLastLeadHero + 1;  // who stands beside the lead hero
};

// Whether a player may call himself so, or a guild: a few whole characters, and no blanks.
bool isFitForName(std::string_view name, size_t longest = 18);

// With the lead hero of its race, every partner there is, and what the areas give to beginners.
Role& makeRole(World& world, const std::string& account, const Character& character);

// Gives the account "tour", password "tour123", a new role if it has none, and applies the JSON merge patch in the file
// to it. What stands there below "world" changes what all roles share. Throws with a text for the user.
void prepareTour(World& world, const std::filesystem::path& patch);

}  // namespace peer
