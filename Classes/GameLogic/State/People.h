#pragma once

#include <vector>

#include "Classes/GameLogic/Records.h"

namespace Halvorn::Data {

struct PeopleState {
  GameNet::_SDetailPlayerInfo DetailPlayerInfo{};  // the player that was asked for last
  int32_t iActivateCode = 0;                       // gift codes can be redeemed
  std::vector<GameNet::_SSpecialTitleData> SpecialTitleData;
};
inline PeopleState g_people;

}  // namespace Halvorn::Data
