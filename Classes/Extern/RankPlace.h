#pragma once

#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// The place in a ranking: a medal for the first three, for all others the number.
void showPlace(const engine::Ref<engine::Sprite>& medal, const engine::Ref<engine::Label>& number, int64_t place);

}  // namespace Halvorn
