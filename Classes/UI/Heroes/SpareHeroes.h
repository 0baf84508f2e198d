#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "Classes/GameLogic/Hero.h"

// Rules about the heroes that the player can give away. A hero is given away when the player sells him, and when a
// power transfer or a breakthrough of another hero consumes him.
namespace Halvorn {

// Returns whether the hero always has the player's level, so that he can't gain experience. This is so for the lead
// hero and for the partners whom every player has from the start.
//
// The player can own further heroes with the id of such a partner. They are the partner's *duplicates*, and have levels
// of their own.
bool sharesPlayersLevel(const Data::CHero& hero);

// Returns whether the hero is *spare*, which means that the player can give him away. The heroes of the lineup and
// those that share the player's level aren't spare.
bool isSpare(const Data::CHero& hero);

// Returns whether the hero has one of the higher qualities.
bool isRare(const Data::CHero& hero);

// --- Reasons to keep a spare hero ---

// Returns whether the player has invested in the hero: the hero has evolved, his primordial spirit has been fed, or his
// level is above 10. The levels cost much more silver than he sells for, and only a power transfer gives his experience
// to another hero.
bool isTrained(const Data::CHero& hero);

// Returns whether the hero is trained, or a partner needs him for the next breakthrough.
//
// A breakthrough consumes duplicates, so the partner needs the hero only if too few other duplicates remain. Therefore
// `givenAwayUids` contains the uids of all heroes that the player is about to give away, including this one.
bool isWorthKeeping(const Data::CHero& hero, const std::vector<uint64_t>& givenAwayUids);

// A reason to keep a hero that applies only on one page.
struct FurtherReason {
  uint32_t text;  // text id; the text has a placeholder for the heroes' names
  std::function<bool(const Data::CHero&)> appliesTo;
};

// Returns a warning for the player, who is about to give these heroes away. It names the heroes that the player may
// want to keep, in one line for each reason. A hero with several reasons appears only once. Returns "" if there is no
// such hero.
std::string formatLossWarning(const std::vector<uint64_t>& givenAwayUids, const FurtherReason& furtherReason);

}  // namespace Halvorn
