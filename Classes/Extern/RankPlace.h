#pragma once

#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// Shows a player's rank in a ranking: as a medal for the ranks 1 to 3, and as a number for all others.
void showRank(const engine::Ref<engine::Sprite>& medal, const engine::Ref<engine::Label>& number, int64_t rank);

}  // namespace Halvorn
