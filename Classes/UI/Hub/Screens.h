#pragma once

namespace Halvorn {

void registerHubScreens();

}  // namespace Halvorn
