#pragma once

#include "Classes/Extern/TableViewBaseLayer.h"

namespace Halvorn {

// Adds arrows that show where a list continues outside its window: one at each end of a horizontal list, and one at the
// lower edge of a vertical list. An arrow is visible only while the player can scroll on in its direction.
void addMoreArrows(UIExt::CTableViewBaseLayer& list);

// Adds the same arrow to the lower edge of a long text. Further calls do nothing.
void addMoreArrow(engine::ScrollView& text);

}  // namespace Halvorn
