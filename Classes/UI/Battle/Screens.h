#pragma once

namespace Halvorn {

void registerBattleScreens();

}  // namespace Halvorn
