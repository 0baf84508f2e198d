#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "Classes/GameLogic/Hero.h"

// Rules about the heroes that the player can give away. The player gives a hero away by selling him, or by letting a
// power transfer or a breakthrough consume him.
namespace Halvorn {

// Returns whether the hero always has the player's level, so that he can't gain experience. This is so for the lead
// hero and for the partners whom every player has from the start.
//
// The player can own further heroes with the same id as such a partner. They are the partner's *duplicates*, and have
// levels of their own.
bool sharesPlayersLevel(const Data::CHero& hero);

// Returns whether the hero is *spare*, which means that the player can give him away. The heroes of the lineup and
// those that share the player's level aren't spare.
bool isSpare(const Data::CHero& hero);

// Returns whether the hero has a high quality.
bool isRare(const Data::CHero& hero);

// --- Reasons to keep a spare hero ---

// Returns whether the player has invested in the hero: the hero has evolved, his primordial spirit has been fed, or his
// level is above 10. Such levels cost much more silver than the player gets for the hero in a sale.
bool isTrained(const Data::CHero& hero);

// Returns whether the hero is trained, or a partner needs him for the next breakthrough. `givenAwayUids` contains the
// uids of all heroes that the player is about to give away, including this one.
//
// A breakthrough consumes some duplicates of the partner. So he needs a duplicate only if the player would otherwise
// keep too few of them.
bool isWorthKeeping(const Data::CHero& hero, const std::vector<uint64_t>& givenAwayUids);

// A reason to keep a hero besides those of isWorthKeeping. Each caller of formatLossWarning has one of its own.
struct FurtherReason {
  uint32_t text;  // id of a text with a placeholder for the heroes' names
  std::function<bool(const Data::CHero&)> appliesTo;
};

// Returns a warning for the player, who is about to give these heroes away. The warning names the heroes that he may
// want to keep, with a line for each reason. A hero with several reasons appears only once. Returns "" if the player
// has no reason to keep any of the heroes.
std::string formatLossWarning(const std::vector<uint64_t>& givenAwayUids, const FurtherReason& furtherReason);

}  // namespace Halvorn
