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

// Returns whether the hero is trained, has grown, or is needed for the breakthrough of a partner. The last reason
// depends on the heroes that are given away together with him: `givenUids` contains them all, and him.
bool isWorthKeeping(const Data::CHero& hero, const std::vector<uint64_t>& givenUids);

// Returns a warning for the player before he gives these heroes away, or "" if none of them is worth keeping. The text
// has a line for each reason, with the names of the heroes.
//
// The caller can add a reason of its own: heroes for whom only `hasOwnReason` returns true are in a line with the text
// `ownReasonText`, in which the names replace the placeholder.
std::string formatLossWarning(const std::vector<uint64_t>& givenUids, uint32_t ownReasonText,
                              const std::function<bool(const Data::CHero&)>& hasOwnReason);

}  // namespace Halvorn
