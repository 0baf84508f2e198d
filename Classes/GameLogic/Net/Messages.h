#pragma once

namespace Halvorn::GameNet {

// Registers the handlers of every area; the list of the areas that have any stands in Messages.cpp.
void initializeMessages();

}  // namespace Halvorn::GameNet
