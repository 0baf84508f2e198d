#pragma once

#include <vector>

#include "Classes/Base/Tips.h"

namespace Halvorn::GameNet {

// Shows how a hero's properties have changed through the request that is being answered, followed by `furtherLines`.
// The request's context contains the former properties (see HeroBefore). Without them, shows only `furtherLines`.
//
// The server sends the new properties in another message, which arrives before the reply.
void showHeroChanges(const std::vector<TipLine>& furtherLines = {});

}  // namespace Halvorn::GameNet
