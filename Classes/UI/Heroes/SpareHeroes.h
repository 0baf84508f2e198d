#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "Classes/GameLogic/Hero.h"

// Rules about the heroes that the player can give away: sell them, or use them up for another hero.
namespace Halvorn {

// Returns whether the hero always has the player's level, and never gets experience of his own. This is so for the lead
// hero and for the partners whom every player has from the start. Further heroes with the id of a partner are
// *duplicates*, which have levels of their own.
bool sharesPlayersLevel(const Data::CHero& hero);

// Returns whether the hero is *spare*: he isn't in the lineup, and doesn't share the player's level. Only spare heroes
// can be given away.
bool isSpare(const Data::CHero& hero);

// --- Reasons to keep a spare hero

// Returns whether the hero has evolved, or has a spirit level. This would be lost with him.
bool isTrained(const Data::CHero& hero);
// Returns whether the hero has more than a few levels. They cost much more silver than he sells for, and only a power
// transfer gives them to another hero.
bool hasGrown(const Data::CHero& hero);
// Returns whether the hero has one of the higher qualities.
bool isRare(const Data::CHero& hero);

// Returns whether the hero is trained, has a high level, or is needed for the breakthrough of a partner. The last
// reason depends on the other heroes that the player gives away at the same time. `givenUids` contains their uids and
// his.
bool isWorthKeeping(const Data::CHero& hero, const std::vector<uint64_t>& givenUids);

// Returns a warning for the player, who is about to give these heroes away. The warning has a line for each reason to
// keep some of them, with their names. Returns "" if there is no reason.
//
// The caller can add a reason of its own. `hasOwnReason` returns whether this reason applies to a hero, and
// `ownReasonText` is the text of its line, with a placeholder for the names.
std::string formatLossWarning(const std::vector<uint64_t>& givenUids, uint32_t ownReasonText,
                              const std::function<bool(const Data::CHero&)>& hasOwnReason);

}  // namespace Halvorn
