#pragma once

#include "Classes/Extern/TableViewBaseLayer.h"

namespace Halvorn {

// Adds arrows that show where a list continues outside its window: one at each end of a horizontal list, and one at the
// lower edge of a vertical list. An arrow is visible only while the player can scroll in its direction.
void addScrollArrows(UIExt::CTableViewBaseLayer& list);

// Adds an arrow to the lower edge of a long text. The arrow is visible only while the player can scroll down. Further
// calls for the same text do nothing.
void addScrollArrow(engine::ScrollView& text);

}  // namespace Halvorn
