#pragma once

#include <string>

#include "peer/World.h"

namespace peer {

// The first winners of the noble houses are known by name.
void renameFirstWinner(World& world, const std::string& before, const std::string& now);

}  // namespace peer
