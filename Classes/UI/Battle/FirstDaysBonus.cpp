#include "Classes/UI/Battle/FirstDaysBonus.h"

#include <algorithm>
#include <optional>

#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/State/Events.h"

namespace Halvorn {
namespace {

// Returns whether today is a day of the player's first week, and has this bonus.
bool runsInFirstWeek(FirstDaysBonus bonus) { return Data::g_events.ServerBufId == bonus; }
// Returns whether today is a day of the player's first week as a VIP, and has this bonus.
bool runsInFirstVipWeek(FirstDaysBonus bonus) { return Data::g_events.OpenVipBufId == bonus; }

// Returns the table's number for the bonus: a price for QuickBattleBonus, and a multiplier for all others. Returns
// nothing if the bonus doesn't run today.
std::optional<int> findBonusValue(FirstDaysBonus bonus) {
  if (!runsInFirstWeek(bonus) && !runsInFirstVipWeek(bonus)) return std::nullopt;

  // A day can belong to the player's first week and to his first week as a VIP. The number of the first week then
  // counts for both.
  const auto& table = tables().newCharGiftData;
  const auto* row = table.GetSNewCharGiftDataByDays(Data::g_events.NewCharDays);
  if (!row) row = table.GetSNewCharGiftDataByDays(Data::g_events.OpenVipDays);
  if (!row) return std::nullopt;
  return row->multiplier;  // a price for QuickBattleBonus
}

}  // namespace

int bonusMultiplier(FirstDaysBonus bonus) {
  const int multiplier = std::max(findBonusValue(bonus).value_or(1), 1);

  // If the player's first week and his first week as a VIP have the same bonus today, its multiplier counts twice.
  const bool countsTwice = runsInFirstWeek(bonus) && runsInFirstVipWeek(bonus);
  return countsTwice ? multiplier * multiplier : multiplier;
}

int quickBattlePrice(int usualPrice) { return findBonusValue(QuickBattleBonus).value_or(usualPrice); }

}  // namespace Halvorn
