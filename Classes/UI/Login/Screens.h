#pragma once

namespace Halvorn {

void registerLoginScreens();

}  // namespace Halvorn
