#pragma once

#include <filesystem>
#include <string>
#include <string_view>

#include "peer/World.h"

// New roles, and the rules for names.
namespace peer {

// The player's choices for a new role.
struct Character {
  std::string name;
  uint8_t sex = 1;   // 0 female, 1 male
  uint8_t race = 1;  // character class

  // Id of the partner who begins in the lineup, beside the lead hero.
  uint16_t partner = kLastLeadHero + 1;
};

// Returns whether a text can be the name of a player or a guild. It must have 4 to `maxSize` bytes of valid UTF-8,
// without spaces and other invisible characters.
bool isValidName(std::string_view name, size_t maxSize = 18);

// Creates a role with the lead hero of its character class, all partners, and everything that the areas give to new
// roles.
Role& makeRole(World& world, const std::string& account, const Character& character);

// Prepares the account "tour" (password "tour123"), with which developers and tests log in to see a certain state of
// the game. Creates the account and its role if they don't exist. Then applies the JSON merge patch in the file `patch`
// to the role. Only the field "world" of the patch isn't for the role, but for the state that all roles share. Throws
// with a text for the user if the file or a change is invalid.
void prepareTour(World& world, const std::filesystem::path& patch);

}  // namespace peer
