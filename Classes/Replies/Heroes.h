#pragma once

#include <vector>

#include "Classes/Base/Tips.h"

namespace Halvorn::GameNet {

// For handlers of replies: shows how the request has changed the properties of a hero, followed by `furtherLines`.
//
// The request's context must contain the former properties (see HeroSnapshot). Otherwise, this function shows only
// `furtherLines`. The new properties have arrived in another message, which the server sends before the reply.
void showHeroChanges(const std::vector<TipLine>& furtherLines = {});

}  // namespace Halvorn::GameNet
