#pragma once

#include <vector>

#include "Classes/Base/Tips.h"

namespace Halvorn::GameNet {

// What the request that is being answered has changed in its hero (HeroSnapshot), and what there is to tell besides.
// The server has counted his properties anew before.
void showHeroChanges(const std::vector<TipLine>& besides = {});

}  // namespace Halvorn::GameNet
