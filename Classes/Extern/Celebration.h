#pragma once

#include "engine/Node.h"

namespace Halvorn {

// The title of a victory leaps, and light and stars pulse behind it: what the screen's layout calls m_pSuccessTitle,
// m_pColorLight and m_pTitleStart0 to 2.
void celebrate(const engine::Node& screen);

}  // namespace Halvorn
