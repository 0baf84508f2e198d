#include "Classes/UI/Battle/FirstDaysBonus.h"

#include <algorithm>
#include <optional>

#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/State/Events.h"

namespace Halvorn {
namespace {

bool isPlayerBonus(FirstDaysBonus bonus) { return Data::g_events.ServerBufId == bonus; }
bool isVipBonus(FirstDaysBonus bonus) { return Data::g_events.OpenVipBufId == bonus; }

// Returns the value of a bonus from the table, or nothing if the bonus doesn't run today. If today belongs to both
// weeks, the value is always that of the player's first week.
std::optional<int> findBonusValue(FirstDaysBonus bonus) {
  if (!isPlayerBonus(bonus) && !isVipBonus(bonus)) return std::nullopt;

  const auto& table = tables().newCharGiftData;
  const auto* row = table.GetSNewCharGiftDataByDays(Data::g_events.NewCharDays);
  if (!row) row = table.GetSNewCharGiftDataByDays(Data::g_events.OpenVipDays);
  if (!row) return std::nullopt;
  return row->multiplier;
}

}  // namespace

int bonusMultiplier(FirstDaysBonus bonus) {
  const int multiplier = std::max(findBonusValue(bonus).value_or(1), 1);
  const bool countsTwice = isPlayerBonus(bonus) && isVipBonus(bonus);
  return countsTwice ? multiplier * multiplier : multiplier;
}

int quickBattlePrice(int usualPrice) { return findBonusValue(QuickBattleBonus).value_or(usualPrice); }

}  // namespace Halvorn
