#pragma once

#include "Classes/Extern/TableViewBaseLayer.h"

namespace Halvorn {

// Arrows at both ends of a list that lies on its side, or one below a list of rows: each shows as long as there is more
// behind it.
void addMoreArrows(UIExt::CTableViewBaseLayer& list);

// One at the lower edge of a text, as long as there is more of it below.
void addMoreArrow(engine::ScrollView& text);

}  // namespace Halvorn
