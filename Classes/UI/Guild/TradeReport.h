#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "Classes/GameLogic/Records.h"
#include "Classes/UI/Guild/Trade.h"

namespace Halvorn {

// The report of a finished escort or herb trip.
struct TradeReport {
  uint16_t heroId = 0;
  TradeKind kind = TradeKind::Escort;
  uint32_t duration = 0;  // seconds

  // Level of the hero's trade skill before the trip and after it.
  uint8_t formerSkillLevel = 0;
  uint8_t newSkillLevel = 0;

  std::vector<GameNet::_RewardBase> rewards;

  // Attacks of other players on the escort, separated by "|". A successful robbery has the form "NAME#ROLE ID#1#LOOT".
  // An attack that the heroes have repelled has the form "NAME#ROLE ID#0#".
  std::string attacks;
};

// Returns the report as a text. If it is too long for the popups, leaves out the last lines.
std::string formatReport(const TradeReport& report);

}  // namespace Halvorn
