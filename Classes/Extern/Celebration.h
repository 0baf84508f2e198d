#pragma once

#include "engine/Node.h"

namespace Halvorn {

// Plays the animation of a victory on a result screen: the title grows for a moment, and light and stars pulse behind
// it.
//
// The nodes are found by their names in the layout: the title is m_pSuccessTitle, the light is m_pColorLight, and the
// stars are m_pTitleStart0 to m_pTitleStart2. A layout may lack some of them.
void playVictoryAnimation(const engine::Node& screen);

}  // namespace Halvorn
