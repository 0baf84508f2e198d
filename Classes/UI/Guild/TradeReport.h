#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "Classes/GameLogic/Records.h"
#include "Classes/UI/Guild/Trade.h"

namespace Halvorn {

// The report of a finished escort or herb trip.
struct TradeReport {
  uint16_t hero = 0;  // hero id
  TradeKind kind = TradeKind::Escort;
  uint32_t seconds = 0;  // duration of the trip

  // Level of the hero's trade skill before the trip and after it.
  uint8_t former = 0;
  uint8_t level = 0;

  std::vector<GameNet::_RewardBase> rewards;

  // Other players' attempts to rob the escort, as the server sends them: "ROBBER#ROLE ID#1#LOOT" after a successful
  // robbery, and "ROBBER#ROLE ID#0#" after one that the heroes have repelled. A "|" separates two attempts.
  std::string attacks;
};

// Returns the report as a text, with as many lines as the screens have room for.
std::string formatReport(const TradeReport& report);

}  // namespace Halvorn
